/*
 * Plays the drawing turn in a game without a window, against one server that the tests share. A
 * test opens with Begin, which signs up a new player, reaches home and has NewGame open the list
 * of words against a new friend; Click, Draw and WaitForCover then take the turn onward. RawGame
 * and a second copy of a round act for the opponent or another computer. Trouble comes through
 * game.Line.Choose, which spoils chosen calls, and game.HoldNext, which stops one until LetGo.
 * Coins are compared both in the game and at the server, and Dispose puts the server right for the
 * next test.
 */
using System.Text;
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The turn of drawing, played by clicks: what words cost, and the ways out of it.</summary>
public sealed class DrawingJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game = new(server);
    /// <summary>
    /// Set by Begin, and friend anew by each NewGame, so neither can be used before.
    /// </summary>
    Player me = null!, friend = null!;

    public void Dispose()
    {
        game.Dispose();
        // A test may have left the server with other prices, and one that has failed without room for the next.
        server.EmptyDisk();
        server.Edit();
    }

    /// <summary>
    /// The newest round in the cache, looked up afresh at each use. Once another game has begun it
    /// is a different one, so a test that still needs the old round or its id must keep it in a
    /// variable first.
    /// </summary>
    static GameBlob Round => GameManager.Instance.GameCache.Values.MaxBy(round => round.Data.CreationTime)!;

    /// <summary>
    /// The words in the order of their rows, so Offered(...)[1] is the word under "Words/Word1".
    /// The popup must be there already.
    /// </summary>
    static string[] Offered(string popup) =>
    [
        .. Scene.Current.Find(popup)!.GetAllBelow<WordItem>(false).Select(row => row.Word.WordText),
    ];

    /// <summary>
    /// Asks the button itself, so it tells what the player can do and not what the game has stored.
    /// </summary>
    static bool CanSend() => Scene.Current.Find("SendButton/SendButton")!.Get<CvSelectable>()!.IsInteractable();

    [Fact]
    public async Task Only_a_drawing_can_be_sent_and_who_closes_the_window_does_not_lose_it()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Assert.False(CanSend());
        WaitForCover();
        // A click on what is just leaving, or has just gone, leaves no dot.
        for (var clicks = 0; clicks < 8; clicks++)
        {
            // The eight clicks go from x = 540 to 820 in steps of 40. One that fell through to the
            // paper would leave a dot, and a dot would make the drawing fit to send.
            game.Host.Click(540 + clicks * 40, 900);
            Assert.False(CanSend());
        }
        game.Host.Advance(1);
        // A double click opens the widths, and does not close them at once.
        Click("ToolsHorizontalLayoutGroup/Eraser");
        game.Host.Click(Scene.Current.Find("ToolsHorizontalLayoutGroup/Eraser")!);
        Assert.True(Shows("DrawingToolbar/EraserMenu"));
        // A stroke with the eraser closes the widths but is no drawing, so "Send" must stay shut.
        // The stroke with the pencil below opens it.
        game.Host.Drag(0.2, new(200, 300), new(800, 300));
        Assert.False(CanSend() || Shows("DrawingToolbar/EraserMenu"));
        Click("ToolsHorizontalLayoutGroup/Pencil");
        game.Host.Drag(0.2, new(200, 400), new(800, 400));
        Assert.True(CanSend());
        game.Host.CloseWindow();
        Assert.True(Engine.IsQuitting);
        // The computer's clock was wrong then.
        foreach (var kept in Directory.GetFiles(
            Path.Combine(Engine.DataFolder, "turns"), "*", SearchOption.AllDirectories))
            File.SetLastWriteTimeUtc(kept, new(2025, 1, 1));

        // The kept turn must be found although its files now bear an old time, so their age by the
        // computer's clock may not decide whether a drawing is restored.
        Assert.True(game.Start(me));
        game.ReachHome();
        game.Host.Step(60);
        OpenAgain();
        Assert.True(CanSend());
    }

    [Fact]
    public async Task Who_draws_while_the_disk_is_full_can_go_on_later_and_is_asked_before_the_window_closes()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        // A file in the place of the folder refuses as a full disk does.
        var folder = Path.Combine(Engine.DataFolder, "turns");
        // A file cannot be written where a folder of that name stands, so the folder has to go
        // first.
        if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        File.WriteAllText(folder, "");
        Draw(400);
        Click("DrawingScreen/Header/Back");
        Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        // Nothing could be written, so this drawing can come from memory alone. It is left and
        // opened within one run of the game.
        OpenAgain();
        Assert.True(CanSend());
        Click("DrawingScreen/Header/Back");
        Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        // By a double click.
        game.Host.CloseWindow();
        game.Host.CloseWindow();
        // Closing now would lose the drawing, so the player is asked. The second click of a double
        // click must not count as his answer.
        Assert.False(Engine.IsQuitting);
        Click("ExitGamePopup/Window/Box/Buttons/Stay");

        // With the obstacle gone the drawing can be kept after all, so the window closes without a
        // question and exactly one file is left behind.
        File.Delete(folder);
        game.Host.CloseWindow();
        Assert.True(Engine.IsQuitting);
        Assert.Single(Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
    }

    /// <summary>Either its file is damaged, or the game has gone on at another computer and come round again.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task What_was_begun_and_is_of_no_use_costs_nobody_the_game(bool isDamaged)
    {
        // The kept drawing is made useless in one of two ways. In both the next start must offer
        // words for the turn, and not fail on what it finds.
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        var kept = Directory.GetFiles(Path.Combine(Engine.DataFolder, "turns"), "*", SearchOption.AllDirectories);
        // Single makes sure that one file was kept; its content is replaced by 100 bytes that are
        // not what the game wrote.
        if (isDamaged) File.WriteAllBytes(Assert.Single(kept), [.. Enumerable.Repeat((byte)0xFF, 100)]);
        else await GoOnElsewhere(Round.GameId);

        Assert.True(game.Start(me));
        game.ReachHome();
        var round = Round;
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.GameId, round.OpponentId, "Friend", ""));
        Assert.True(game.Host.WaitUntil(() => Shows("WordSelectPopup")));
    }

    async Task GoOnElsewhere(string gameId)
    {
        // Reads the stored round, moves its last move 60 seconds on and saves it with the "cas"
        // that came with it, so that the server accepts the change. The drawing kept here then
        // belongs to an older state of the same game.
        var answer = await me.Call("GET", $"blob/gameBlob/gameId/{gameId}/ownerId/{me.Id}");
        var stored = answer.Entry(gameId, me.Id)["data"]!;
        var record = new GameData(gameId);
        record.MergeFrom(stored["blob"]!.GetValue<string>());
        record.LastMoveTime += 60;
        var text = Encoding.UTF8.GetString(Convert.FromBase64String(record.ToStringData()));
        Assert.Equal(200, (await me.Save("gameBlob", text, stored["cas"])).Status);
    }

    [Fact]
    public async Task Who_has_not_heard_that_the_opponent_was_quicker_guesses_first_and_is_not_paid_yet()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        // The friend begins a game of his own with the same player and draws in it first, but the
        // player's program has not heard of it when he presses "Send".
        var quicker = new RawGame(friend, me);
        await quicker.Begin();
        await quicker.Draw(friend);
        Click("SendButton/SendButton");
        Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        Assert.True(game.Host.WaitUntil(() => Shows("GuessingScreen")));
        // His drawing was put off by the other game, so no experience may have been given for it
        // yet.
        Assert.Equal(0, PlayerManager.Instance.PlayerXP);
    }

    /// <summary>Which of the two games goes on is chance.</summary>
    [Fact]
    public async Task No_drawing_is_said_to_be_sent_whose_game_gave_way_while_it_was_on_its_way()
    {
        await Begin();
        // Two drawings in other games come first, so that the payment for the next one reaches
        // level 2, as is checked at the end.
        await DrawElsewhere(2);
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        // Kept now, because Round may be the friend's game by the time of the check.
        var sent = Round.GameId;
        // Stops the payment on its way, which leaves time for the friend to begin and draw before
        // the sending goes on.
        game.HoldNext(request => request.Contains("on_draw"));
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        var quicker = new RawGame(friend, me);
        await quicker.Begin();
        await quicker.Draw(friend);
        game.LetGo();
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup") || Shows("GenericInfoPopup")));
        // Either game may survive. What must hold is that the two sides agree: the popup is shown
        // if the sent game still exists, and not shown if it does not.
        Assert.Equal(GameListManager.Instance.IsGameExists(sent), Shows("DrawingSentPopup"));
        // It was paid either way, and that was enough for the next level.
        Assert.Equal(2, WordManager.Instance.CurrentLevel);
    }

    /// <summary>The program may be killed as soon as it is there.</summary>
    [Fact]
    public async Task A_first_drawing_counts_before_it_is_known_whether_the_opponent_was_quicker()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        var isPaid = false;
        // The condition is asked of each request. It remembers that "on_draw" has gone by, and
        // holds the first request for an "inboxBlob" from then on, so a hold before the payment is
        // not possible.
        game.HoldNext(request => (isPaid |= request.Contains("on_draw")) && request.Contains("inboxBlob"));
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        game.Host.Advance(0.3);
        // Read from the server while the other call is still held. If the program were killed at
        // this point, the count of one drawing would already be stored.
        var stored = game.Play(() => BlobManager.LoadPlayerBlob(new(me.Id), create: false));
        Assert.Equal(1, stored.Data.GameProgressData.NumDrawings);
    }

    [Fact]
    public async Task A_drawing_that_arrives_after_all_counts_though_its_player_was_told_that_it_failed()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        var isPaid = false;
        // From the payment on, the server carries out requests for the game but its answers are
        // lost. The game therefore reports a failure for a drawing that has in truth arrived.
        game.Line.Choose = request =>
        {
            isPaid |= request.Contains("on_draw");
            return isPaid && request.Contains("gameBlob") ? Fault.AnswerLost : null;
        };
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => Shows("InvalidTxBlobUpdatePopup"), 60));
        game.Line.Choose = _ => null;
        Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Button");
        AssertHome();
        game.Host.Advance(5);
        await NewGame();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup")));
        // One for the drawing that was said to have failed and one for the drawing just sent. A
        // count of 1 would mean that the first was forgotten.
        Assert.Equal(2, PlayerManager.Instance.NumDrawings);
    }

    /// <summary>Whatever the server thinks of drawings until he is there.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_drawing_that_was_put_off_goes_on_in_the_game_of_a_quicker_opponent(bool isRefused)
    {
        // The player pays for a special word, draws it and leaves, while the friend has begun and
        // drawn in a game of his own. The friend's game stays, and the drawing has to move there
        // with its words, its payment and its strokes.
        var player = new PlayingHere(game.Host);
        await Begin();
        player.Click("SpecialCategory/Buttons/Open");
        player.Click("SpecialWordSelectPopup/Window/Box/WordMenu/Words/Word0");
        player.WaitForCover();
        player.Draw();
        // Kept to compare later: the words offered in the game that gives way must turn up in the
        // one that stays.
        var words = Round.Data.GetCurrentPlayerRegularWordOptions();
        var quicker = new RawGame(friend, me);
        await quicker.Begin();
        await quicker.Draw(friend);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => GameManager.Instance.GetGameFromCache(quicker.Id) != null));

        // While isRefused is true, saving a drawing fails; the first request with "on_guess" turns
        // it off for good. In the other case it is false from the start and nothing is refused, so
        // the drawing may arrive before the guess.
        game.Line.Choose = request =>
        {
            isRefused &= !request.Contains("on_guess");
            return isRefused && request.StartsWith("PUT") && request.Contains("drawingBlob") ? Fault.Error : null;
        };
        player.Click("Header/Back");
        player.Click("Buttons/Leave");
        game.Host.Advance(15);
        // The game that gave way is no longer among his turns, and the one that stayed is there
        // once.
        Assert.Equal([quicker.Id], GameManager.Instance.GetYourTurnGames().Select(round => round.GameId));
        game.Do(() => GameManager.Instance.StartYourTurnGame(quicker.Id, friend.Id, "Friend", ""));
        player.WaitForGuess();
        player.Spell(RawGame.Word);
        player.CollectUntil("DandGCoverPopup");
        // One that was begun at another computer takes them away from nobody.
        game.Play(() => GameManager.Instance.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => GameListManager.Instance.GameList.Count == 1));
        Assert.Equal(words, GameManager.Instance.GameCache[quicker.Id].Data.GetCurrentPlayerRegularWordOptions());
        // He draws the word that he has paid for, so the next ones cost as much.
        Assert.True(GameManager.Instance.GameCache[quicker.Id].Data.IsSpecialWord);
        // The full price of 5 is due again. The payment went into the word he draws, so it must
        // not be left over as a credit as well.
        Assert.Equal(5, PlayerManager.Instance.StillDue(5, PlayerManager.SpecialCategorySelected));
        player.Do("gone DandGCoverPopup");
        player.Click("SendButton/SendButton");
        player.Do("wait DrawingSentPopup 60");
        var sent = await quicker.StoredDrawing(me);
        Assert.NotEmpty(sent);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => GameListManager.Instance.GameList.Count == 1));
        // A later refresh must not send or replace the drawing a second time.
        Assert.Equal(sent, await quicker.StoredDrawing(me));
    }

    [Fact]
    public async Task A_game_that_gives_way_while_it_is_opened_stays_away()
    {
        await Begin();
        var mine = Round.GameId;
        Click("Header/Back");
        Click("Buttons/Leave");
        AssertHome();
        var quicker = new RawGame(friend, me);
        await quicker.Begin();
        // Holds the answer about his own game while that game is being opened. By the time it is
        // let go, the game has given way, and the late answer must not bring it back.
        game.HoldNext(request => request.StartsWith("GET") && request.Contains(mine));
        game.Do(() => GameManager.Instance.CreateNewGame(friend.Id, "Friend", ""));
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        await quicker.Draw(friend);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => !GameListManager.Instance.IsGameExists(mine)));
        game.LetGo();
        // The assertion stands inside the condition so that it is checked each time the condition
        // is asked. A game that came back for a moment would be missed by one check at the end.
        Assert.True(game.Host.WaitUntil(() =>
        {
            Assert.False(GameListManager.Instance.IsGameExists(mine));
            return Shows("GuessingScreen");
        }));
    }

    [Fact]
    public async Task A_drawing_that_was_paid_in_a_game_which_gave_way_is_sent_again_without_a_promise()
    {
        var player = new PlayingHere(game.Host);
        await Begin();
        player.ChooseWord();
        player.Draw();
        player.Click("SendButton/SendButton");
        player.Do("wait DrawingSentPopup 60");
        var experience = PlayerManager.Instance.PlayerXP;
        // The popup promises just what he has, since this drawing is his first source of
        // experience.
        Assert.Equal([$"+{experience}"], player.Texts("DrawingSentPopup/Window/Box/Reward"));
        player.Click("Buttons/Okay");
        player.CollectUntil("NextPlayersPopup");
        player.GoHome();

        // Kept before the friend's games arrive, as Round may be one of those afterwards.
        var mine = Round.GameId;
        // A game that gives way to his is not shown to him, however long the friend takes to end it.
        var slower = new RawGame(friend, me, "zzz");
        await slower.Begin();
        await slower.Draw(friend);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => GameManager.Instance.GetGameFromCache(slower.Id) != null));
        Assert.Empty(GameManager.Instance.GetYourTurnGames());
        await slower.Delete(friend);
        await GamesJourney.Tell(friend, me, "DeleteGame", slower.Id["game_".Length..]);
        // The third argument settles which game stays: the one made with "zzz" gave way to his,
        // and his gives way to this one made with "000".
        var quicker = new RawGame(friend, me, "000");
        await quicker.Begin();
        await quicker.Draw(friend);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => !GameListManager.Instance.IsGameExists(mine)));
        game.Do(() => GameManager.Instance.StartYourTurnGame(quicker.Id, friend.Id, "Friend", ""));
        player.WaitForGuess();
        player.Spell(RawGame.Word);
        player.CollectUntil("DandGCoverPopup");
        player.Do("gone DandGCoverPopup");
        // Read again after the guess, which may have brought experience of its own. The comparison
        // below is then about the sending alone.
        experience = PlayerManager.Instance.PlayerXP;
        player.Click("SendButton/SendButton");
        player.Do("wait DrawingSentPopup 60");
        Assert.Equal(experience, PlayerManager.Instance.PlayerXP);
        // The drawing goes out a second time, but it and its game were counted the first time, so
        // both counts stay at 1.
        Assert.Equal((1, 1), (PlayerManager.Instance.NumDrawings, PlayerManager.Instance.NumGamesPlayed));
        Assert.False(player.Shows("DrawingSentPopup/Window/Box/Reward"));
    }

    [Fact]
    public async Task Music_that_was_off_at_the_start_can_be_switched_on_and_ends_with_the_first_turn()
    {
        // Switched off before the game starts. The action given to Begin runs at home, before the
        // new game is made, so the switch is tried while the music of the menu belongs there.
        VFXManager.Instance.ToggleMusic(false);
        await Begin(() =>
        {
            Click("Home/TopBar/Settings");
            Click("Music/Switch");
            Assert.True(VFXManager.Instance.IsMenuMusicPlaying());
            Click("SettingScreen/Top/Back");
        });
        game.Host.Advance(1);
        Assert.False(VFXManager.Instance.IsMenuMusicPlaying());
    }

    [Theory]
    [InlineData("WordMenu/Words/Word1", 0.15f, 5)]
    [InlineData("SpecialCategory/Buttons/Open", 0.15f, 5)]
    [InlineData("WordMenu/Words/Word1", 0.8f, 2)]
    [InlineData("WordMenu/Words/Word1", 1.3f, 2)]
    public async Task Whoever_still_clicks_when_the_words_come_neither_chooses_one_nor_pays(
        string part, float pause, int clicks)
    {
        await Begin();
        game.Host.Advance(1);
        var coins = PlayerManager.Instance.Coins;
        // The place is taken while the list is open, because the clicks begin before it is there
        // again.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("WordSelectPopup/Window/Box/" + part)!);
        game.Host.Press(Key.Escape);
        Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        game.Host.Advance(1);
        var round = Round;
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.GameId, round.OpponentId, "Friend", ""));
        game.Host.Step();
        // Clicks at the same place until the list has been there after the given number of clicks.
        // The count goes down just when Shows is true, so clicks before the list appears are not
        // taken off: with 5 and 0.15 the last ones fall about 0.75 seconds into it.
        Assert.True(game.Host.WaitUntil(() =>
        {
            game.Host.Click(x, y);
            game.Host.Advance(pause);
            return Shows("WordSelectPopup") && --clicks == 0;
        }));
        game.Host.Advance(1);
        // The list is still on top: no word was taken, and the special words were not opened by a
        // click meant for the screen before.
        Assert.Equal("WordSelectPopup", PopupManager.Instance.Top?.Object.Name);
        AssertCoins(coins);
        var header = Scene.Current.Find("Header/NewWord")!.Parent!.GetAllBelow<TextGraphic>(false);
        Assert.DoesNotContain(header, text => text.Text == Spelling.Of(Offered("WordSelectPopup")[1]));
        // A click after a second of rest works, so the list was not simply dead.
        Click("WordSelectPopup/Window/Box/" + part);
        Assert.True(game.Host.WaitUntil(() => !Shows("WordSelectPopup")));
    }

    [Fact]
    public async Task Whoever_clicks_on_a_word_before_it_has_quite_come_gets_it_by_the_next_click()
    {
        await Begin();
        // At 0.3 seconds the list does not take a click yet, and at 0.7 it does. The early click
        // must neither choose the word nor put off the next one.
        game.Host.Advance(0.3);
        var word = Scene.Current.Find("WordSelectPopup/Window/Box/WordMenu/Words/Word1")!;
        game.Host.Click(word);
        game.Host.Advance(0.4);
        Assert.True(Shows("WordSelectPopup"));
        game.Host.Click(word);
        Assert.True(game.Host.WaitUntil(() => !Shows("WordSelectPopup")));
    }

    [Fact]
    public async Task Whoever_clicks_before_new_words_can_be_bought_buys_none_by_the_next_click()
    {
        await Begin();
        var coins = PlayerManager.Instance.Coins;
        // The first click comes after 0.2 seconds and the second 1.2 seconds later. Neither may
        // buy, for the second belongs to an impatient hand. After two quiet seconds the same
        // button does sell.
        for (var click = 0; click < 2; click++)
        {
            game.Host.Advance(0.2 + click);
            game.Host.Click(Scene.Current.Find("Refresh/NewWords")!);
        }
        game.Host.Advance(2);
        AssertCoins(coins);
        Click("Refresh/NewWords");
        Assert.True(game.Host.WaitUntil(() => PlayerManager.Instance.Coins < coins));
    }

    [Theory]
    [InlineData(6, 0.15)]
    [InlineData(2, 0.9)]
    public async Task Whoever_goes_on_clicking_on_Later_stays_at_home(int clicks, double pause)
    {
        await Begin();
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        // The popup goes away with the first click, so the place of its button has to be known
        // beforehand. Six clicks at 0.15 seconds try a quick hand, two at 0.9 a slow one.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("ContinueLaterPopup/Window/Box/Buttons/Leave")!);
        for (var click = 0; click < clicks; click++)
        {
            game.Host.Click(x, y);
            game.Host.Advance(pause);
        }
        game.Host.Advance(2);
        Assert.True(GameStateManager.Instance.Current<GameStateHome>());
        // Now the same place leads away from home. So there was something under the earlier
        // clicks, and they were held off on purpose.
        game.Host.Click(x, y);
        Assert.True(game.Host.WaitUntil(() => !GameStateManager.Instance.Current<GameStateHome>()));
    }

    /// <summary>To get on, where "Send" comes to lie.</summary>
    [Fact]
    public async Task Whoever_presses_on_the_cover_sends_no_drawing()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        Click("DrawingScreen/Header/Back");
        Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        Assert.True(game.Host.WaitUntil(() => Shows("HomeScreen")));
        var round = Round;
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.GameId, round.OpponentId, "Friend", ""));
        // Returns once the cover no longer counts as active, and 0.3 seconds later the click still
        // falls into its leaving. Such a click must not reach "Send".
        WaitForCover();
        game.Host.Advance(0.3);
        game.Host.Click(Scene.Current.Find("SendButton/SendButton")!);
        game.Host.Advance(3);
        Assert.True(GameStateDrawing.OnTop?.DrawingScreenView.drawingHandler.HasDrawing);
        Assert.False(Shows("DrawingSentPopup"));
    }

    /// <summary>The list of words lay below that button.</summary>
    [Fact]
    public async Task Whoever_presses_Stay_twice_keeps_his_drawing()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        var word = Round.Data.CurrentWord;
        Click("Header/NewWord");
        Click("WordSelectPopup/Back");
        game.Host.Advance(1);
        // The second click comes 0.8 seconds after the first, when the popup is gone and the list
        // below might take it. The list has to close as well, and the word and the strokes must
        // stay.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("ContinueLaterPopup/Window/Box/Buttons/Stay")!);
        for (var click = 0; click < 2; click++)
        {
            game.Host.Click(x, y);
            game.Host.Advance(0.8);
        }
        game.Host.Advance(2);
        Assert.False(Shows("WordSelectPopup"));
        Assert.Equal(word, Round.Data.CurrentWord);
        Assert.True(GameStateDrawing.OnTop?.DrawingScreenView.drawingHandler.HasDrawing);
    }

    [Fact]
    public async Task A_day_can_be_left_without_special_words()
    {
        // Builds a list with an empty entry first and then the days 1 to 31, each with category 0,
        // so that whatever the day of the month, it has no special words.
        server.Edit(("dayCategoryMapping", "[{}," + string.Join(',', Enumerable.Range(1, 31)
            .Select(day => $$"""{\"day\":{{day}},\"category_id\":0}""")) + "]"));
        // Switched on, so that the missing category comes from the list of days and not from the
        // switch.
        server.SwitchOn("new_px_special_word_category");
        await Begin();
        Assert.True(Shows("WordSelectPopup/Window/Box/WordMenu"));
        Assert.False(Shows("SpecialCategory"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Other_words_are_paid_once_and_the_chosen_one_is_sent(bool isListPaid)
    {
        // With "Variant1" opening the special words is what costs; with "Variant2" they can be
        // looked at, and the chosen word is paid by "Buy". Both must end at the same sum.
        server.EditVariant("new_px_special_word_selection", isListPaid ? "Variant1" : "Variant2");
        await Begin();
        var coins = PlayerManager.Instance.Coins;
        var first = Offered("WordSelectPopup");
        // The key presses the arrow: there is no drawing yet to which it could lead back.
        game.Host.Press(Key.Escape);
        Assert.True(Shows("ContinueLaterPopup"));
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        Assert.True(Shows("WordSelectPopup") && !Shows("ContinueLaterPopup"));

        // The answers to the first five requests for new words are lost, though the server has
        // heard them. The count goes down just for these requests. The game asks again, and still
        // the price of 5 may be taken once.
        var lost = 5;
        game.Line.Choose = request => request.Contains("on_words_refresh") && lost-- > 0 ? Fault.AnswerLost : null;
        Click("Refresh/NewWords");
        Assert.True(game.Host.WaitUntil(() => !Offered("WordSelectPopup").SequenceEqual(first)));
        var bought = Offered("WordSelectPopup");
        AssertCoins(coins - 5);

        // The special words can be left again, and bring the same list back.
        Click("SpecialCategory/Buttons/Open");
        Click("SpecialWordSelectPopup/Window/Lid/Close");
        game.Host.Advance(1);
        Assert.Equal(bought, Offered("WordSelectPopup"));
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word1");
        Draw(400);
        Assert.Equal(bought[1], Round.Data.CurrentWord);

        // The same word again leads back to the drawing.
        Click("Header/NewWord");
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word1");
        game.Host.Advance(1);
        Assert.True(GameStateDrawing.OnTop?.DrawingScreenView.drawingHandler.HasDrawing);

        Click("Header/NewWord");
        Click("SpecialCategory/Buttons/Open");
        Assert.True(game.Host.WaitUntil(() => Shows("SpecialWordSelectPopup")));
        var firstPage = Offered("SpecialWordSelectPopup");
        // The second page must show other words, so a word from it also checks that the page in
        // view is the one chosen from.
        Click("Pages/Next");
        var special = Offered("SpecialWordSelectPopup")[0];
        Assert.DoesNotContain(special, firstPage);
        Click("SpecialWordSelectPopup/Window/Box/WordMenu/Words/Word0");
        if (!isListPaid) Click("Buttons/Buy");
        Draw(600);
        // Five for the new list and five for the special word.
        AssertCoins(coins - 10);

        // What was paid for stays until the turn is over, also when the player goes away.
        Click("Header/NewWord");
        Click("SpecialCategory/Buttons/Open");
        Assert.True(game.Host.WaitUntil(() => Shows("SpecialWordSelectPopup")));
        Assert.Equal(firstPage, Offered("SpecialWordSelectPopup"));
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        game.Host.Press(Key.Escape);
        Click("Header/Back");
        Click("Buttons/Leave");
        AssertHome();
        // A fresh start of the game, after which the word, its kind and the payment must all come
        // back.
        Assert.True(game.Start(me));
        game.ReachHome();
        OpenAgain();
        Assert.Equal((special, true), (Round.Data.CurrentWord, Round.Data.IsSpecialWord));
        AssertCoins(coins - 10);

        Click("SendButton/SendButton");
        var pressed = Engine.Time;
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup")));
        // The praise comes about four seconds after the press. Click waits before it presses, so
        // the time is taken after it has returned.
        Assert.InRange(Engine.Time - pressed, 3.9, 4.3);
        var sent = new DrawingParser();
        var key = Round.Data.Players[0].DrawingKey!;
        sent.SetBuffer(game.Play(() => BlobManager.LoadDrawingBlob(new(me.Id), key, create: false)).DrawingTrack);
        sent.ReadCommands();
        Assert.Equal((special, true), (sent.DrawingWord, Round.Data.IsSpecialWord));
        // The stored position is counted from below the header and four times as fine as the
        // screen: a stroke at y = 600 is stored as 4 * (600 - header). Single also shows that the
        // stroke at 400, drawn for the word before, is not in it.
        Assert.Equal(4 * (600 - PhaseHeader.Height),
            sent.DrawingCommands.Single(c => c.Type == DrawingCommandType.PenDown).PenPosition.Y);
        Assert.Equal(sent.CoinReward, PlayerManager.Instance.PlayerXP);
    }

    [Fact]
    public async Task The_same_word_in_another_language_leads_back_to_the_drawing()
    {
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word1");
        Draw(400);
        // The list now shows French words, so the game cannot know the drawn word by its shown
        // text. Choosing the same row must still count as the same word and keep the strokes.
        using var language = new InLanguage("fr");
        Assert.True(game.Start(me));
        game.ReachHome();
        OpenAgain();
        Click("Header/NewWord");
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word1");
        game.Host.Advance(1);
        Assert.True(GameStateDrawing.OnTop?.DrawingScreenView.drawingHandler.HasDrawing);
    }

    [Fact]
    public async Task Nobody_pays_another_price_than_he_has_read()
    {
        server.Edit();
        await Begin();
        // The server's greeting would tell of each new price within three seconds.
        game.Line.Choose = request => request == "GET " ? Fault.Error : null;
        var (coins, first) = (PlayerManager.Instance.Coins, Offered("WordSelectPopup"));
        server.Edit(("wordlist_shuffle_fee", 60));
        Click("Refresh/NewWords");
        Assert.True(game.Host.WaitUntil(() => Shows("PriceChangedPopup")));
        Assert.Equal([Texts.T("Price_Changed_Text", 60)],
            new PlayingHere(game.Host).Texts("PriceChangedPopup/Window/Box/Text"));
        // The key declines the new price. Nothing has been bought, and declining is no failure to
        // be reported.
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        Assert.False(Shows("InvalidTxBlobUpdatePopup"));
        Assert.Equal(first, Offered("WordSelectPopup"));
        AssertCoins(coins);

        // By now the list has the new price.
        server.Edit(("wordlist_shuffle_fee", 30));
        Click("Refresh/NewWords");
        Click("PriceChangedPopup/Window/Box/Buttons/Buy");
        Assert.True(game.Host.WaitUntil(() => !Offered("WordSelectPopup").SequenceEqual(first)));
        AssertCoins(coins - 30);
        game.Host.Advance(2);
        Click("Refresh/NewWords");
        Assert.True(game.Host.WaitUntil(() => PlayerManager.Instance.Coins == coins - 60));
        // Nobody has read them who clicks on at once, and he buys no others, however his hand trembles.
        for (var click = 0; click < 5; click++)
        {
            // The button is looked for at each click, and every other click lands 70 to the right,
            // so that small movements of the hand are tried too.
            game.Host.Advance(0.15);
            var (x, y) = HeadlessHost.Centre(Scene.Current.Find("Refresh/NewWords")!);
            game.Host.Click(x + click % 2 * 70, y);
        }
        game.Host.Advance(1);
        AssertCoins(coins - 60);

        // Nobody can agree to what he cannot pay.
        server.Edit(("wordlist_shuffle_fee", 600));
        game.Host.Advance(1);
        Click("Refresh/NewWords");
        // He is asked about 600, agrees and lands in the shop, since he does not have that much.
        // The question must be gone by then, or it would lie over the shop.
        Assert.True(game.Host.WaitUntil(() => Shows("PriceChangedPopup")));
        Click("PriceChangedPopup/Window/Box/Buttons/Buy");
        Assert.True(game.Host.WaitUntil(() => Shows("ShopScreen")));
        Assert.False(PopupManager.Instance.IsAnyPopUpActive());
        game.Host.Press(Key.Escape);
        Assert.True(game.Host.WaitUntil(() => Shows("WordSelectPopup")));

        // What was too dear is offered anew when it costs less.
        server.Edit(("wordlist_shuffle_fee", 20));
        game.Host.Advance(1);
        Click("Refresh/NewWords");
        // The game still goes by the price of 600 and turns him away, but it then learns of 20, as
        // the button shows.
        Assert.True(game.Host.WaitUntil(() => Shows("NotEnoughCurrencyPopup")));
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        Assert.Contains("20", new PlayingHere(game.Host).Texts("Refresh/NewWords"));
        Click("Refresh/NewWords");
        // 30, 30 and 20 make 80.
        Assert.True(game.Host.WaitUntil(() => PlayerManager.Instance.Coins == coins - 80));
        // Nor does a second press buy others, however calm.
        game.Host.Advance(1.2);
        game.Host.Click(Scene.Current.Find("Refresh/NewWords")!);
        game.Host.Advance(1);
        AssertCoins(coins - 80);
    }

    [Fact]
    public async Task A_special_word_that_was_too_dear_can_be_had_when_it_costs_less()
    {
        const string buy = "SpecialWordBuyPopup/Window/Box/Buttons/Buy";
        server.EditVariant("new_px_special_word_selection", "Variant2");
        await Begin();
        game.Line.Choose = request => request == "GET " ? Fault.Error : null;
        var coins = PlayerManager.Instance.Coins;
        Click("SpecialCategory/Buttons/Open");
        Click("SpecialWordSelectPopup/Window/Box/WordMenu/Words/Word0");
        // Four coins in the game alone are one too few for the price of 5, so he is turned away at
        // first. The server still has the full sum.
        PlayerManager.Instance.SecurePlayerBlob.Data.Coins.Count = 4;
        server.Edit(("special_cat_fee", 3));
        Click(buy);
        Click("NotEnoughCurrencyPopup/Window/Lid/Close");
        game.Host.Advance(1);
        // The price is now 3, which four coins can pay.
        Click(buy);
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsPopUpActive("special_word_buy")));
        // The game again shows the server's sum less 3, so the answer to the purchase has replaced
        // the four coins set above.
        AssertCoins(coins - 3);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_full_disk_is_told_and_takes_no_drawing(bool isFullBefore)
    {
        server.Edit();
        // Given to Begin, the disk fills before the new game is made, and nothing of that game can
        // be stored. In the other case the game is there and its sending meets the full disk.
        if (isFullBefore) await Begin(server.FillDisk);
        else await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(600);
        if (!isFullBefore) server.FillDisk();
        Click("SendButton/SendButton");
        // Waits up to 600 steps of 0.25 seconds, or 150 seconds, since the game may try several
        // times before it gives up.
        for (var i = 0; i < 600 && !Shows("InvalidTxBlobUpdatePopup"); i++) game.Host.Step(0.25);
        server.EmptyDisk();
        Assert.Equal([$"{Texts.T("Disk_Full")} {Texts.T("Drawing_Not_Sent")}"],
            new PlayingHere(game.Host).Texts("InvalidTxBlobUpdatePopup/Window/Box/Text"));
        // The drawing is still there after the message, and with room on the disk the same one can
        // be sent.
        Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Stay");
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup")));
    }

    [Fact]
    public async Task Nobody_is_praised_for_a_drawing_whose_game_the_opponent_has_just_ended()
    {
        server.Edit();
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(600);
        var round = Round;
        Click("SendButton/SendButton");
        // Waits for the moment when the turn has passed on and is stored, but the praise is not
        // shown yet. The friend ends the game in just this gap.
        Assert.True(game.Host.WaitUntil(() => round is { IsPlayerTurn: false, IsStored: true }));
        game.Host.Advance(0.1);
        Assert.Equal(1, PlayerManager.Instance.NumDrawings);
        await GamesJourney.Tell(friend, me, "DeleteGame", round.GameId["game_".Length..]);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => Shows("GameAlreadyDeleted")));
        // Looks thirty times in six seconds, longer than the praise would take to appear, so that
        // one which came and went is noticed too.
        for (var i = 0; i < 30; i++)
        {
            game.Host.Advance(0.2);
            Assert.False(Shows("DrawingSentPopup"));
        }
        // The drawing was sent before the game ended, so its experience stays.
        Assert.Equal((4, true), (PlayerManager.Instance.PlayerXP, Shows("GameAlreadyDeleted")));
        game.Host.Press(Key.Escape);
        AssertHome();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Who_was_elsewhere_finds_the_drawing_again_unless_the_game_has_gone_on(bool hasMoved)
    {
        server.Edit();
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(600);
        // A second game of the same player takes over, and this one is interrupted by a popup.
        using var elsewhere = await SocialJourney.Open(me, server);
        Assert.True(game.Host.WaitUntil(() => Shows("MultiDevicePlayPopup")));
        if (hasMoved)
        {
            // Passes the turn on as the other computer would. The copy is given the Cas of the
            // round so that the save is accepted.
            var copy = Round.Copy();
            copy.SwitchTurn();
            copy.Cas = Round.Cas;
            Assert.False(game.Play(() => BlobManager.SaveGameBlob(copy)).HasError);
        }
        Click("MultiDevicePlayPopup/Window/Box/Buttons/Button");
        game.ReachHome();
        // The kept drawing may be offered just while the turn is still his. If the game has moved
        // on, there is nothing to open and the test ends.
        Assert.Equal(!hasMoved, Round.IsPlayerTurn);
        if (hasMoved) return;
        OpenAgain();
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup")));
    }

    [Theory]
    [InlineData("on_draw", Fault.Error)]
    [InlineData("drawingBlob", Fault.Error)]
    [InlineData("gameBlob", Fault.Error)]
    public async Task Whoever_stays_after_a_failure_sends_the_same_drawing_and_is_paid_once(string failing, Fault fault)
    {
        server.Edit();
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(600);
        // One of the three saves of a sending fails each time: the payment, the drawing or the
        // game. The failure lasts until Choose is set again, so repeated tries do not help either.
        game.Line.Choose = request => request.StartsWith("PUT") && request.EndsWith(failing) ? fault : null;
        Click("SendButton/SendButton");
        for (var i = 0; i < 600 && !Shows("InvalidTxBlobUpdatePopup"); i++) game.Host.Step(0.25);
        game.Line.Choose = _ => null;
        // Wherever it broke off, the turn must still be his, or he could not send again.
        Assert.True(Round.IsPlayerTurn);
        Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Stay");
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup")));

        var stored = game.Play(() => BlobManager.LoadGameBlob(new(me.Id), Round.GameId, create: false));
        Assert.Equal((false, GameMode.MODE_PLAYBACK), (stored.IsPlayerTurn, stored.GameMode));
        // Four in the game and four at the server. Where the payment had gone through before the
        // failure, a second one would make it eight.
        Assert.Equal((4, 4), (PlayerManager.Instance.PlayerXP, (await me.Wallet())["XP"]!.GetValue<int>()));
    }

    [Fact]
    public async Task A_video_brings_new_words_for_no_coins_and_then_has_to_wait()
    {
        server.Edit(("ad_start_level", 1));
        await Begin();
        var coins = PlayerManager.Instance.Coins;
        var first = Offered("WordSelectPopup");
        // Whoever just misses the free button of the special words has bought nothing.
        Click("SpecialCategory/Name");
        game.Host.Advance(2);
        Assert.False(Shows("SpecialWordSelectPopup"));
        Click("Refresh/NewWordsAd");
        Assert.True(game.Host.WaitUntil(() => Shows("FullScreenAd")));
        game.Host.Advance(0.5);
        // The film has to last by the server's clock as well as by that of the game, so both are
        // moved on.
        await server.Pass(5);
        Assert.True(game.Host.WaitUntil(() => !Offered("WordSelectPopup").SequenceEqual(first), 30));
        AssertCoins(coins);

        // A second film straight after the first is not to be had. A message says so, and no film
        // opens.
        Click("Refresh/NewWordsAd");
        Assert.True(Shows("WordSelectPopup/Toast"));
        game.Host.Advance(2);
        Assert.False(Shows("FullScreenAd"));
    }

    /// <summary>The player hears of the end while he is paying, with coins or a film, or only by it.</summary>
    [Theory]
    [InlineData("Refresh/NewWords", "on_words_refresh", 5, true)]
    [InlineData("Refresh/NewWords", "on_words_refresh", 5, false)]
    [InlineData("SpecialCategory/Buttons/Open", "on_special_category_select", 5, true)]
    [InlineData("Refresh/NewWordsAd", "on_rewarded_ad_watched", 0, true)]
    [InlineData("SpecialCategory/Buttons/OpenAd", "on_rewarded_ad_watched", 0, true)]
    [InlineData("SpecialCategory/Buttons/OpenAd", "on_rewarded_ad_watched", 0, false)]
    public async Task What_comes_after_the_end_of_the_game_opens_nothing_and_stays_paid(
        string button, string request, int price, bool isHeardOf)
    {
        server.Edit(("ad_start_level", 1));
        await Begin();
        var (coins, over) = (PlayerManager.Instance.Coins, Round.GameId);
        // The game is gone from the server but nobody tells this program, which finds out by its
        // own purchase. In the other case the purchase is held while the friend's message arrives.
        if (!isHeardOf) game.Play(() => BlobManager.DeleteGameBlob(me.Id, over));
        if (isHeardOf) game.HoldNext(asked => asked.Contains(request));
        Click(button);
        game.Host.Advance(0.5);
        if (price == 0) await server.Pass(5);
        if (isHeardOf)
        {
            Until(() => game.Host.IsCallHeld);
            await GamesJourney.Tell(friend, me, "DeleteGame", over["game_".Length..]);
            game.Do(() => GameManager.RefreshGames(false));
        }
        Until(() => Shows("GameAlreadyDeleted"));
        game.LetGo();
        game.Host.Advance(2);
        game.Host.Press(Key.Escape);
        AssertHome();
        // The payment stands though the game is over, and what it bought is carried over to the
        // next game. A film costs no coins, so there the price is 0.
        AssertCoins(coins - price);

        await NewGame();
        var first = Offered("WordSelectPopup");
        if (price > 0) Assert.Equal("0", Scene.Current.Find(button)!.GetAllBelow<TextGraphic>().Last().Text);
        // In the new game the same button opens what was paid for, and the sum stays as it was.
        Click(button);
        Until(() => Shows("SpecialWordSelectPopup") || !Offered("WordSelectPopup").SequenceEqual(first));
        AssertCoins(coins - price);
        // The credit is used up by now, so the full price of 5 is due the next time.
        Assert.Equal(5, PlayerManager.Instance.StillDue(5, request));
        // A film has not paid for special words twice.
        Assert.Equal(5, PlayerManager.Instance.StillDue(5, PlayerManager.SpecialCategorySelected));

        void Until(Func<bool> condition)
        {
            for (var i = 0; i < 200 && !condition(); i++) game.Host.Step(0.1);
            Assert.True(condition());
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Words_of_a_game_that_ended_while_the_player_was_away_stay_paid(bool isElsewhere)
    {
        server.Edit();
        await Begin();
        var (coins, over) = (PlayerManager.Instance.Coins, Round.GameId);
        // The sum before the first purchase is kept in coins. BuyWords expects ten less after both
        // of its calls, so the second one, in the new game, must have cost nothing.
        BuyWords();
        game.Play(() => BlobManager.DeleteGameBlob(me.Id, over));
        game.Host.CloseWindow();
        await GamesJourney.Tell(friend, me, "DeleteGame", over["game_".Length..]);

        // Another computer knows only what the server does.
        if (isElsewhere) Engine.Prefs.DeleteAllOf(me.Id);
        Assert.True(game.Start(me));
        game.ReachHome();
        Assert.Empty(GameListManager.Instance.GameList);
        await NewGame();
        BuyWords();

        void BuyWords()
        {
            var first = Offered("WordSelectPopup");
            Click("Refresh/NewWords");
            Assert.True(game.Host.WaitUntil(() => !Offered("WordSelectPopup").SequenceEqual(first)));
            Click("SpecialCategory/Buttons/Open");
            Assert.True(game.Host.WaitUntil(() => Shows("SpecialWordSelectPopup")));
            AssertCoins(coins - 10);
        }
    }

    /// <summary>
    /// The line is gone while he sends. He begins the same turn elsewhere, and pays for other words there. Or he has
    /// paid for them here, drawn none, and was only nudged since.
    /// </summary>
    [Theory]
    [InlineData("goes out", true)]
    [InlineData("is known before", true)]
    [InlineData("goes out at the next start", true)]
    [InlineData("was only half done", true)]
    [InlineData("goes out", false)]
    [InlineData("goes out at the next start", false)]
    public async Task Words_of_a_turn_that_another_computer_ends_stay_paid(string drawing, bool isElsewhere)
    {
        server.Edit();
        await Begin();
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(600);
        var (drawn, isCut, tries) = (Round.Data.CurrentWord, true, 0);
        // Cuts the line for saving a drawing as long as isCut is true, and counts the tries. The
        // test waits for the first of them, so it knows that the sending was under way.
        game.Line.Choose = request =>
        {
            if (!isCut || !request.StartsWith("PUT") || !request.EndsWith("drawingBlob")) return null;
            tries++;
            return Fault.Cut;
        };
        var isSent = drawing != "was only half done";
        if (isSent) Click("SendButton/SendButton");
        else game.Do(() => GameStateManager.Home());
        Assert.True(game.Host.WaitUntil(() => tries > 0 || !isSent));

        // The same turn as another computer would leave it: words paid, the list renewed and, if
        // isElsewhere, another word chosen. It gets the Cas of the round so that the server takes
        // it as the next state.
        var there = Round.Copy();
        there.Cas = Round.Cas;
        if (isElsewhere) (there.Data.CurrentWord, there.Data.IsSpecialWord) = ("HOOK", true);
        there.Data.AddPaidWordOptions(["hook"]);
        there.Data.ClearCurrentPlayerRegularWordChoices();
        there.Data.Players[0].HasRefreshedWords = true;
        Assert.False(game.Play(() => BlobManager.SaveGameBlob(there)).HasError);
        // Lets the program learn of the other state before the line is back. In the remaining
        // cases it meets that state while sending, or at the next start.
        if (drawing == "is known before" || !isSent)
            Assert.True(game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false)));
        if (drawing == "goes out at the next start") game.Host.CloseWindow();
        isCut = false;
        if (Engine.IsQuitting)
        {
            Assert.True(game.Start(me));
            game.ReachHome();
        }
        if (!isSent)
        {
            var player = new PlayingHere(game.Host);
            // He may look at it, and leave it once more.
            for (var i = 0; i < 2; i++)
            {
                // Going home and opening the turn twice must neither use up nor double what was
                // paid.
                game.Do(() => GameStateManager.Home());
                game.Do(() => GameManager.Instance.StartYourTurnGame(there.GameId, friend.Id, "Friend", ""));
                player.WaitForCover();
            }
            player.Click("SendButton/SendButton");
        }
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingSentPopup"), 60));

        var stored = game.Play(() => BlobManager.LoadGameBlob(new(me.Id), there.GameId, create: false));
        // The word that was drawn here wins over the one chosen elsewhere, and is stored as no
        // special word.
        Assert.Equal((drawn, false, false), (stored.Data.CurrentWord, stored.Data.IsSpecialWord, stored.IsPlayerTurn));
        // Words paid for elsewhere are no use to this drawing, so both payments are kept as credit
        // and 0 is due. Paid within the turn that was sent, they are used up and the full 5 is
        // due.
        var due = isElsewhere ? 0 : 5;
        Assert.Equal((due, due), (PlayerManager.Instance.StillDue(5, PlayerManager.WordsRefreshed),
            PlayerManager.Instance.StillDue(5, PlayerManager.SpecialCategorySelected)));
    }

    [Fact]
    public async Task Whoever_hears_while_he_sends_that_the_game_is_over_is_told_once_and_still_has_what_he_paid()
    {
        server.Edit();
        await Begin();
        var coins = PlayerManager.Instance.Coins;
        Click("SpecialCategory/Buttons/Open");
        Click("SpecialWordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(400);
        // Holds the payment while the news arrives that the game is over. When it is let go he is
        // at home, and its late answer may open nothing there.
        game.HoldNext(request => request.Contains("on_draw"));
        Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        await GamesJourney.Tell(friend, me, "DeleteGame", Round.GameId["game_".Length..]);
        game.Do(() => GameManager.RefreshGames(false));
        Click("GameAlreadyDeleted/Window/Box/Buttons/Button");
        AssertHome();
        game.LetGo();
        game.Host.Advance(5);
        AssertHome();

        await NewGame();
        Click("SpecialCategory/Buttons/Open");
        Assert.True(game.Host.WaitUntil(() => Shows("SpecialWordSelectPopup")));
        // The special words were paid in the lost game, so opening them in the new one leaves the
        // sum at five less.
        AssertCoins(coins - 5);
    }

    [Fact]
    public async Task Every_way_out_leads_on_and_takes_the_popups_away()
    {
        server.Edit();
        await Begin();
        var offered = Offered("WordSelectPopup");
        // One coin in the game is too few for new words, which leads to the popup whose way out is
        // tried next.
        PlayerManager.Instance.SecurePlayerBlob.Data.Coins.Count = 1;
        Click("Refresh/NewWords");
        Click("NotEnoughCurrencyPopup/Window/Lid/Close");
        Click("WordSelectPopup/Back");
        Click("Buttons/Stay");
        Click("WordSelectPopup/Back");
        Click("Buttons/Leave");
        AssertHome();

        // Leaving brings no new words. From one drawing to the next no screens pile up.
        var waiting = Round;
        await NewGame();
        SendAnything();
        Click("NextPlayersMenu/Content", card => card.GetAllBelow<PushButton>(false).First().Object);
        Assert.True(game.Host.WaitUntil(() => Shows("WordSelectPopup")));
        // The card leads to the game that was left, and its list must be the one offered before.
        Assert.Equal(offered, Offered("WordSelectPopup"));
        // Hidden screens are looked for too, so that a left drawing screen still lying below would
        // be found.
        Assert.Single(CanvasRoot.Root.GetAllBelow<DrawingScreen>(true));
        SendAnything();
        game.Host.Press(Key.Escape);
        AssertHome();
        Assert.False(waiting.IsPlayerTurn);
    }

    async Task Begin(Action? beforeGame = null)
    {
        me = await server.SignUp();
        Assert.True(game.Start(me));
        // The tutorials are marked as done before home is reached, so that none of them stands in
        // the way of the clicks.
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
        await NewGame(beforeGame);
    }

    async Task DrawElsewhere(int times)
    {
        var other = await server.SignUp();
        for (; times > 0; times--)
        {
            // Played against somebody else, so that the rounds do not meet the one with the
            // friend.
            var round = new RawGame(me, other);
            await round.Begin();
            await round.Draw(me);
        }
    }

    async Task NewGame(Action? before = null)
    {
        friend = await server.SignUp();
        await friend.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{friend.Id}},"playerName":"Friend{{friend.Id}}"}""");
        // Comes after the friend is signed up and stored, so that a disk filled here hits the new
        // game and not its preparation.
        before?.Invoke();
        Engine.Post(() => GameManager.Instance.CreateNewGame(friend.Id, "Friend", ""));
        Assert.True(game.Host.WaitUntil(() => Shows("WordSelectPopup")));
    }

    void SendAnything()
    {
        Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Draw(600);
        Click("SendButton/SendButton");
        Click("DrawingSentPopup/Window/Box/Buttons/Okay");
        game.Host.Advance(0.5);
    }

    /// <summary>Begins as soon as the cover makes way, and not only when it has gone.</summary>
    void Draw(float y)
    {
        WaitForCover();
        // One level stroke from x = 200 to 800. The height tells one drawing from another.
        game.Host.Drag(0.2, new(200, y), new(800, y));
    }

    /// <summary>The turn that was left.</summary>
    void OpenAgain()
    {
        var round = Round;
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.GameId, round.OpponentId, "Friend", ""));
        WaitForCover();
        // Until he has seen what is there.
        game.Host.Advance(0.8);
    }

    void WaitForCover()
    {
        // The cover has to be seen before its going can be waited for; otherwise the second wait
        // would be over at once when the cover has not come yet. Call this before it has come and
        // gone.
        Assert.True(game.Host.WaitUntil(() => PopupManager.Instance.IsPopUpActive("d_and_g_cover")));
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsPopUpActive("d_and_g_cover")));
    }

    void Click(string path, Func<SceneObject, SceneObject>? part = null)
    {
        Assert.True(game.Host.WaitUntil(() => Shows(path)), path);
        // A popup that has just appeared does not take clicks yet, so half a second passes first.
        // The place is looked up after that, when it has settled. The path is the message if it
        // never shows.
        game.Host.Advance(0.5);
        var found = Scene.Current.Find(path)!;
        game.Host.Click(part?.Invoke(found) ?? found);
    }

    void AssertHome()
    {
        game.Host.Advance(0.5);
        Assert.True(GameStateManager.Instance.Current<GameStateHome>());
        Assert.False(PopupManager.Instance.IsAnyPopUpActive());
    }

    void AssertCoins(long coins)
    {
        // Compares what the game shows with what the server has stored, so a price taken on one
        // side alone is noticed.
        Assert.Equal(coins, PlayerManager.Instance.Coins);
        Assert.Equal(coins, game.Play(() => BlobManager.LoadSecurePlayerBlob(new(me.Id))).Data.Coins.Count);
    }
}
