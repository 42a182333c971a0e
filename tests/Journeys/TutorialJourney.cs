/*
 * Leads a newcomer through the tutorials, in a game that runs inside the test process without a
 * window. TutorialJourney plays one whole round and obeys the lessons, with a few clumsy clicks in
 * between; TutorialDetours leaves the path at one point in each test. Both change the server's
 * settings before they create the game. Hear waits until the tutorial layer shows the text of a
 * key, and Follow then clicks the target. The tests mix the player's clicks with direct calls to
 * the game's managers, which go through game.Do where they change something.
 */
using Backend.Tests;
using Pictaro.Economy;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>Somebody who has never played, and does only what the pencil tells him.</summary>
public sealed class TutorialJourney : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game;

    public TutorialJourney(RunningServer server)
    {
        server.Edit(("ftueStartTimestamp", 0), ("dx_autostart_onoff", true), ("turns_autostart_onoff", true));
        game = new(server);
    }

    /// <summary>
    /// Created at the first use and then kept, so the whole test acts through one player.
    /// </summary>
    Playing Player => field ??= new PlayingHere(game.Host);

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_first_player_is_led_through_a_whole_round()
    {
        const string next = "IntroFTUEPopup/Window/Box/Buttons/Next";
        Player.Click(next);
        // The other half of a double click turns no page.
        Player.Do("click " + next);
        // The popup has three pages. The first click turned one and the hasty second must turn
        // none, so two are left; had it counted, the last click here would find no button.
        for (var page = 1; page < 3; page++) Player.Click(next);
        // The back key leads nobody out of a lesson.
        Hear("intro_ftue_step1");
        Player.Do("key Escape");
        // Hears the same text again, which shows that the lesson has survived the Escape key.
        Follow("intro_ftue_step1", "StartGameButton");
        Follow("intro_ftue_step2", "QuickGameButton");

        // A quick match begins with either.
        var beginsWithGuess = Player.WaitForAny("GuessingScreen", "DrawingScreen") == "GuessingScreen";
        // After a guess the choice of a word follows, so both lessons come in one go. Whoever
        // draws first has to go home and wait for the bot's answer before he can learn to guess.
        if (beginsWithGuess) LearnToGuess();
        LearnToDraw();
        Follow("homescreen_step0");
        Follow("homescreen_step1");
        if (!beginsWithGuess)
        {
            // Single also fails if the quick match has left more than one such game.
            var opponent = GameManager.Instance.GetBotGames()
                .Single(round => round.Data.GameSource == GameSource.QUICKMATCH);
            var card = "TurnsList/Card_" + FriendManager.Instance.GetFacebookFriendCachedName(opponent.OpponentId);
            Player.WaitUntil(() => Player.Says(card, Texts.T("Game_Watch")), "the bot's answer");
            Player.Click(card + "/Face/Button");
            // Here the streak is explained before the guess, so LearnToGuess finds it completed
            // and does not wait for it again.
            Follow("streak_ftue_step0");
            LearnToGuess();
            Player.Do("wait WordSelectPopup 60");
        }
        string[] all =
            ["intro_ftue", "word_select_ftue", "drawing_ftue", "next_players_ftue", "homescreen", "guessing_ftue", "streak_ftue"];
        Assert.All(all, tutorial => Assert.True(FTUEManager.Instance.CheckFTUECompleted(tutorial), tutorial));
    }

    void LearnToGuess()
    {
        Hear("guessing_ftue_step0");
        // The replay must not run on behind the text. Hear does not click, so the lesson is still
        // open at this point.
        Assert.Equal(0, Scene.Current.FindComponent<DrawingPlaybackHandler>()!.Progress);
        Follow("guessing_ftue_step0");
        var bombs = PlayerManager.Instance.Bombs;
        Follow("guessing_ftue_step1", "BombButton");
        Player.Do("gone FTUELayer");
        // The bomb used in the lesson must not be taken from the player's own.
        Assert.Equal(bombs, PlayerManager.Instance.Bombs);
        // The bot's word is known to nobody in the test, so it is read from the tile rack.
        Player.Spell(Scene.Current.Find("TileRack")!.Get<TileRackHandler>()!.TileRackModel.Word.ToUpperInvariant());
        if (!FTUEManager.Instance.CheckFTUECompleted("streak_ftue")) Follow("streak_ftue_step0");
    }

    void LearnToDraw()
    {
        // What is lit up can be used at once.
        Hear("word_select_ftue_step0");
        Player.ChooseWord();
        // Some try the pencil before it is explained.
        Player.Do("click ToolsHorizontalLayoutGroup/Pencil");
        Follow("drawing_ftue_step0", "ToolsHorizontalLayoutGroup/Pencil");
        Follow("drawing_ftue_step1", "PencilMenu/Face/Size_Medium");
        // The click on the medium size must reach the menu through the lesson, and not only turn
        // its page.
        Assert.Equal(1, Scene.Current.FindComponent<DrawingToolsMenu>()!.selectedPencilIndex);
        Follow("drawing_ftue_step2", "ToolsHorizontalLayoutGroup/Color");
        // With that in the hand the first line would not be seen.
        Player.Click("ToolsHorizontalLayoutGroup/Eraser");
        Hear("drawing_ftue_step3");
        Player.Draw();
        // The eraser was picked last, so this holds only if the stroke was drawn with the pencil
        // after all.
        Assert.True(Scene.Current.FindComponent<DrawingHandler>()!.HasDrawing);
        // Nobody is praised between two strokes, and whoever draws on while he is loses none.
        Player.Do("wait 1");
        Assert.False(GameWithoutWindow.Shows("FTUELayer"));
        // Nor for an empty sheet.
        Player.Click("ToolsHorizontalLayoutGroup/Undo");
        // Long enough for praise that the undone stroke had already set off to appear.
        Player.Do("wait 3");
        Assert.False(GameWithoutWindow.Shows("FTUELayer"));
        Player.Draw();
        // Both ways out, the button and the back key, are tried and declined; the lesson has to go
        // on afterwards.
        Player.Click("DrawingScreen/Header/Back");
        Player.Click("ContinueLaterPopup/Window/Box/Buttons/Stay");
        Player.Do("key Escape");
        Player.Click("ExitGamePopup/Window/Box/Buttons/Stay");
        Player.Do("gone ExitGamePopup");
        // Counted from here on, so earlier strokes do not matter. One stroke brings the praise and
        // one is drawn during it: 2, or 1 if the praise swallowed the second.
        var lines = 0;
        Scene.Current.FindComponent<DrawingHandler>()!.DrawingRecorderCallback +=
            command => lines += command.Type == DrawingCommandType.PenDown ? 1 : 0;
        Player.Draw();
        Hear("drawing_ftue_step4");
        Player.Draw();
        Assert.Equal(2, lines);
        Player.Do("gone FTUELayer");
        Player.Send();
        Follow("next_players_ftue_step0");
        Player.GoHome();
    }

    /// <summary>Clicks what is pointed at, or anywhere.</summary>
    void Follow(string text, string target = "540 60")
    {
        Hear(text);
        Player.Do("click " + target);
    }

    void Hear(string text)
    {
        Player.WaitUntil(() => Player.Says("FTUELayer", Texts.T(text)), text);
        // Gives the lesson a moment before it is clicked. The Hear of TutorialDetours has no such
        // pause, so a test there adds it where needed.
        Player.Do("wait 0.7");
    }
}

/// <summary>On a back end of their own, or the first player would be matched with these.</summary>
public sealed class TutorialDetours : IClassFixture<RunningServer>, IDisposable
{
    readonly RunningServer server;
    readonly GameWithoutWindow game;
    readonly PlayingHere player;

    /// <summary>
    /// Every test here starts with the introduction open on its first page, and has to read it,
    /// close it or restart the game.
    /// </summary>
    public TutorialDetours(RunningServer server)
    {
        this.server = server;
        server.Edit(("ftueStartTimestamp", 0), RunningServer.ArtBook);
        game = new(server);
        player = new(game.Host);
        player.Do("wait IntroFTUEPopup 60");
    }

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Connecting only adds the sign-in and its reward. Either way the introduction begins again
    /// with all three pages.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whoever_closed_the_game_at_once_is_led_on_from_the_login_screen(bool connects)
    {
        game.Restart();
        player.Click("LoginScreen/Guest");
        player.Click("GuestLoginFTUEPopup/Window/Box/Buttons/" + (connects ? "Connect" : "Guest"));
        if (connects)
        {
            player.SignIn("New", "Newcomer");
            player.Click("RewardPopup/Window/Box/Buttons/Collect");
        }
        for (var page = 0; page < 3; page++) player.Click("IntroFTUEPopup/Window/Box/Buttons/Next");
        Hear("intro_ftue_step1");
    }

    [Fact]
    public void Whoever_leaves_at_the_last_word_has_heard_the_introduction()
    {
        for (var page = 0; page < 3; page++) player.Click("IntroFTUEPopup/Window/Box/Buttons/Next");
        Hear("intro_ftue_step1");
        player.Do("wait 0.7");
        player.Click("StartGameButton");
        Hear("intro_ftue_step2");
        // Escape is ignored in the first step of this lesson, but here it may end it. The
        // introduction counts as heard although the quick game was never chosen.
        player.Do("key Escape");
        player.Do("wait 1");
        Assert.True(FTUEManager.Instance.CheckFTUECompleted("intro_ftue"));
    }

    [Fact]
    public void Whoever_plays_before_the_introduction_has_come_is_not_disturbed_by_it()
    {
        game.Restart();
        player.Click("LoginScreen/Guest");
        player.Click("GuestLoginFTUEPopup/Window/Box/Buttons/Guest");
        player.WaitUntil(() => GameWithoutWindow.Shows("StartGameButton"), "home");
        // Called directly as soon as the home screen is there, to be ahead of the introduction.
        game.Do(QuickMatchManager.Instance.SearchForQuickMatch);
        // The question for a name may come before the match. It is declined, and the next line
        // waits for the match itself; if that is already there, it returns at once.
        if (player.WaitForAny("GuessingScreen", "WordSelectPopup", "EditUsernamePopup") == "EditUsernamePopup")
            player.Click("EditUsernamePopup/Window/Box/Buttons/Back");
        player.WaitForAny("GuessingScreen", "WordSelectPopup");
        Assert.False(GameWithoutWindow.Shows("IntroFTUEPopup"));
        game.Do(FTUEManager.Instance.AbortFTUE);
        game.Do(() => GameStateManager.Home());
        // The introduction was only put off: it has to come at the next visit to the home screen.
        player.Do("wait IntroFTUEPopup");
    }

    [Fact]
    public void Whoever_meets_the_robot_before_he_has_been_home_again_is_shown_its_card()
    {
        game.Do(() => FTUEManager.Instance.SetFTUECompleted("intro_ftue"));
        game.Do(() => FTUEManager.Instance.SetFTUECompleted("next_players_ftue"));
        game.Do(() => PopupManager.Instance.CloseActivePopup("intro_ftue"));
        // Leaves the home screen first, so that the event's popup is met somewhere else.
        player.Click("Home/TopBar/Settings");
        player.Do("wait SettingScreen");
        game.Do(() => PopupManager.Instance.Show("solo_mode_motd", ["SOLO_MODE"]));
        player.Click("SoloEventMotdPopup/Window/Box/Buttons/Okay");
        Hear("solo_mode_intro_step0");
    }

    /// <summary>The lesson begins a moment after the popup, which may be closed by then.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_first_badge_is_explained_to_whoever_stays_to_look_at_it(bool isInAHurry)
    {
        game.Do(FTUEManager.Instance.AbortFTUE);
        game.Do(() => PopupManager.Instance.CloseActivePopup("intro_ftue"));
        // The category exists because the constructor has added the art book to the server's
        // settings.
        var animals = ArtBookManager.Instance.GetCategoryById(1)!;
        game.Do(() => ArtBookTierRewardPopup.Open(new(animals.ID, 0, animals.Tiers[1], [])));
        if (!isInAHurry)
        {
            Hear("art_book_badge_step0");
            return;
        }
        player.Click("ArtBookTierRewardPopup/Window/Box/Buttons/Collect");
        // Another popup now stands where the badge was. A lesson that started late would show up
        // within the two seconds.
        game.Do(() => PopupManager.Instance.Show("exitGame"));
        player.Do("wait 2");
        Assert.False(FTUEManager.Instance.IsFTUEActive());
    }

    [Fact]
    public async Task Whoever_first_plays_with_a_person_is_asked_for_his_name()
    {
        game.Do(() => FTUEManager.Instance.SetFTUECompleted("intro_ftue"));
        game.Do(() => PopupManager.Instance.CloseActivePopup("intro_ftue"));
        // Without a name of his own the player is called by the general word for You. The same
        // call has to give the new name at the end.
        Assert.Equal(Texts.T("Player_You"), FriendManager.Instance.NameOf(LambdaService.PlayerId, ""));
        var friend = await server.SignUp();
        game.Do(() => GameManager.Instance.CreateNewGame(friend.Id, "Ben", ""));
        player.Do("wait EditUsernamePopup");
        player.Do("text Wanda");
        player.Click("Buttons/Save");
        // The new game goes on to the choice of a word only after the name has been saved.
        player.Do("wait WordSelectPopup 60");
        Assert.Equal("Wanda", FriendManager.Instance.NameOf(LambdaService.PlayerId, ""));
    }

    void Hear(string text) => player.WaitUntil(() => player.Says("FTUELayer", Texts.T(text)), text);
}
