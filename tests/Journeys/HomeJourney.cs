/*
 * Checks the home screen in a game without a window: the search for an opponent, the cards of the
 * games, notices, nudges and the ending of games. Somebody makes a named player by running the
 * game as him, so the others are made before Start runs it as the player himself. Begin, DrawFor
 * and AnswerWithDrawing bring a game into the state a test needs, and Cards reads what the list
 * then shows. Opponents move on the server past the game, which learns of it through a refresh.
 * Faults and held requests are set before the step that meets them.
 */
using System.Globalization;
using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The home screen: finding an opponent, the list of games, nudging and ending them.</summary>
public sealed class HomeJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Takes the home screen from the stack, so it can be read while another screen covers it.
    /// Entries without a game id only propose a new game and are left out. The order is that of the
    /// list, and several tests rely on it.
    /// </summary>
    static IEnumerable<(string, TurnMenuType)> Cards =>
        GameStateManager.GetHomeScreenFromStack()!.HomeTabPage.TurnsMenu.Items
        .Where(item => item.GameId != "").Select(item => (item.PlayerName, item.MenuType));

    [Fact]
    public async Task The_search_tells_why_there_is_no_game_and_starts_one_where_it_can()
    {
        var blocked = await Somebody("Blocked");
        // The number goes into the document that the search reads. No fifty games exist, the
        // figure alone makes this player count as too busy.
        var busy = await Somebody("Busy", games: 50);
        // Gives this player a verified mail address straight in the database. The search by
        // address then has somebody to find, and must give the same complaint as the search by
        // name.
        RunningServer.Sql(server.DataFile, $"""
            INSERT INTO people (id, email, verified) VALUES (1, 'busy@example.org', 1);
            UPDATE accounts SET person = 1 WHERE player = {busy.Id}
            """);
        await Somebody("Free");
        var me = await Start();
        game.Play(() => FriendManager.Instance.Block(blocked.Id));
        OpenSearch();
        // Fetched once and read after each search, as the popup stays open through the whole
        // table.
        var message = Scene.Current.Find("StartGameSearchPopup/Window/Box/Text")!.Get<TextGraphic>()!;
        // A blocked player gives the same answer as a name that nobody has, so the search does not
        // tell that he exists. The last two rows are invitations pasted into the field, which must
        // be recognized as such and not looked up as names.
        foreach (var (typed, complaint) in new[]
        {
            ("", "start_game_search_hint"), ("PLAYER_" + me.Id, "Search_Own_Break"), ("Nobody", "Search_No_Results"),
            ("Blocked", "Search_No_Results"), ("Busy", "Search_Too_Many_Games"),
            ("Busy@example.org", "Search_Too_Many_Games"), ("nobody@example.org", "Search_No_Results"),
            ("Draw with me! https://192.168.1.20:8891/key", "Search_Invitation"),
            ("./Pictaro.Desktop --server 192.168.1.20:8891/Q_6gyOJW0b7U9sdLNJq3dF", "Search_Invitation"),
        })
        {
            Search(typed);
            Assert.Equal(Texts.T(complaint), message.Text);
            // One more letter makes the complaint outdated, so the hint has to come back at once,
            // without a new search.
            game.Host.Type("x");
            Assert.Equal(Texts.T("start_game_search_hint"), message.Text);
        }
        // Without a connection nobody learns that a name can't be found, nor from a busy server.
        game.Line.Choose = _ => Fault.Cut;
        Search("free");
        game.Host.Advance(1);
        // After a second without a connection the search is still under way. Had it taken the cut
        // for an empty result, the indicator would be gone and a complaint would stand there.
        Assert.True(Shows("LoadingIndicatorPopup/Card"));
        game.Host.Advance(19);
        var asked = 0;
        // The counter rises only for a POST to finderDoc, because the conditions before it are
        // checked first. The first passes, the second fails, the third passes and so on, as with a
        // server that is too busy for some requests.
        game.Line.Choose = request => request.StartsWith("POST") && request.EndsWith("finderDoc") && ++asked % 2 == 0
            ? Fault.Error
            : null;
        // The search typed 20 seconds ago is finished without being entered again. It was "free"
        // and finds "Free", so case does not matter.
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingScreen"), 30));
        game.Do(() => GameStateManager.Home());
        Assert.Equal([("Free", TurnMenuType.YOUR_TURN)], Cards);

        // Bots have no documents, but whoever plays with one knows it by its name.
        var bot = BotManager.Instance.NextActiveBot!.BotMetaData;
        // The search for a bot's name needs a game with it first, since there is no document to be
        // found.
        game.Play(() => GameManager.Instance.CreateGame(bot.ID, GameType.BOT, GameSource.SEARCH));
        OpenSearch();
        Search(bot.Name.ToLowerInvariant());
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingScreen")));

        void OpenSearch()
        {
            game.Click("StartGameButton");
            game.Click("StartGamePopup/Window/Box/SearchButton");
        }

        void Search(string name)
        {
            // The field keeps its text from the search before, so all of it is selected and
            // deleted before the new name is typed.
            game.Host.Press(Key.A, control: true);
            game.Host.Press(Key.Backspace);
            game.Host.Type(name);
            game.Host.Press(Key.Enter);
            game.Host.Advance(0.3);
        }
    }

    [Fact]
    public async Task What_happens_behind_another_screen_is_in_the_list_afterwards()
    {
        var (ann, ben) = (await Somebody("Ann"), await Somebody("Ben"));
        var me = await Start();
        await Begin(ann, me, "ann", myTurn: false);
        Assert.Equal([("Ann", TurnMenuType.THEIR_TURN)], Cards);

        // It is Ann's turn, so the loading screen leads to the one for nudging, and this covers
        // the home screen while Ben's game arrives.
        game.Do(() => GameStateManager.ShowGameLoadingScreen("game_ann", "Ann"));
        Assert.True(game.Host.WaitUntil(() => Shows("GameNudgeScreen")));
        await Begin(ben, me, "ben", myTurn: true);
        game.Click("GameNudgeScreen/Nudge");
        // Both changes were made behind the other screen: Ben's new game stands first, as it is
        // the player's turn, and Ann's card has its button switched off by the nudge.
        Assert.Equal([("Ben", TurnMenuType.YOUR_TURN), ("Ann", TurnMenuType.THEIR_TURN)], Cards);
        Assert.False(Scene.Current.Find("Card_Ann/Button")!.Get<PushButton>()!.Interactable);
        // Loaded anew from the server, so that the time of the nudge is known to be stored and not
        // just set in the game.
        Assert.True(
            game.Play(() => GameManager.Instance.LoadGame(ann.Id, "game_ann", force: true)).Data.LastNudgeTime > 0);

        // A picture leads to its player, and not into the game as the rest of the card does. News that come under the
        // pressed button take no click away.
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsAnyPopUpActive()));
        // The two pictures sit at different paths, because a card on which the player can move has
        // a face and one on which he waits has none.
        foreach (var picture in new[] { "Card_Ben/Face/Picture", "Card_Ann/Picture" })
        {
            game.Host.Advance(0.5);
            var (x, y) = HeadlessHost.Centre(Scene.Current.Find(picture)!);
            // Down and up are fed one by one, so that a refresh fits in between. This input counts
            // y from the other end than HeadlessHost does, hence the subtraction from the height.
            PointerInput.Feed(PointerAction.Down, new(x, CanvasRoot.Height - y));
            game.Do(() => GameManager.RefreshGames(false));
            game.Host.Advance(1);
            PointerInput.Feed(PointerAction.Up, new(x, CanvasRoot.Height - y));
            Assert.True(GameStateManager.Instance.Current<GameStateProfile>());
            game.Click("ProfileScreen/Top/Back");
        }

        // Blocking takes Ben's game off the list at once, although it was the player's turn in it.
        game.Play(() => FriendManager.Instance.Block(ben.Id));
        Assert.Equal([("Ann", TurnMenuType.THEIR_TURN)], Cards);

        // Nor does he hear of what Ben has sent before.
        var center = Pictaro.App.Game.Cvk.Notifications.Center;
        var sender = new Dictionary<string, string> { ["sender"] = ben.Id.ToString(CultureInfo.InvariantCulture) };
        game.Do(() => center.Schedule(new("Ben has drawn something for you", "") { UserData = sender }, default));
        // Waits until the notice has been dealt with in one way or the other. Looking for the
        // toast right away would also succeed while the notice was still waiting.
        Assert.True(game.Host.WaitUntil(() => !center.Due.Any() || Shows("Notice/Toast")));
        Assert.False(Shows("Notice/Toast"));

        // What had to make way before it could be read comes again.
        game.Do(() => center.Schedule(new("Ann has drawn something for you", ""), default));
        Assert.True(game.Host.WaitUntil(() => Shows("Notice/Toast")));
        // Any popup will do to drive the toast away. Once it is closed, the same notice has to
        // appear again without being scheduled anew.
        game.Do(() => PopupManager.Instance.Show("generic_info", ["?", "!"]));
        Assert.True(game.Host.WaitUntil(() => !Shows("Notice/Toast")));
        game.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        Assert.True(game.Host.WaitUntil(() => Shows("Notice/Toast")));
    }

    /// <summary>Any notice may be quicker than the turn it speaks of, or come after the answer.</summary>
    [Fact]
    public async Task Nobody_is_said_to_wait_for_a_player_who_has_answered()
    {
        // The moves leave the game with Olga to answer, so a nudge from her is already out of date
        // when it arrives.
        var (olga, me) = (await Somebody("Olga"), await server.SignUp());
        var round = new RawGame(olga, me);
        await round.Begin();
        await round.Draw(olga);
        await round.Guess(me);
        await round.Draw(me);
        Assert.True(game.Start(me));
        game.ReachHome();
        // Kept in a variable but counted anew at each Any(), so the waits below see notices come
        // and go.
        var due = Pictaro.App.Game.Cvk.Notifications.Center.Due;
        await Notify("nudge");
        // First waits for the notice to arrive and then for it to leave. Without the first wait
        // the second would be over at once, before anything had come.
        Assert.True(game.Host.WaitUntil(due.Any));
        Assert.True(game.Host.WaitUntil(() => !due.Any() || Shows("Notice/Toast")));
        Assert.False(Shows("Notice/Toast"));

        await round.Guess(olga);
        await round.Draw(olga);
        await Notify("drawing_sent");
        // The counterpart to the nudge: now Olga has drawn and the turn is the player's, so her
        // notice must be shown.
        Assert.True(game.Host.WaitUntil(() => Shows("Notice/Toast")));

        // A reminder leads whoever comes back by a click on it to his turn.
        await LeaveAndHear(() =>
        {
            var toast = Scene.Current.Find("Notice/Toast")!;
            var (x, y) = HeadlessHost.Centre(toast);
            game.Host.Advance(1);
            // The pointer is put on the toast before the window gets the focus back, as with
            // somebody who returns by clicking on it. The toast must not vanish at his return
            // before the click.
            game.Host.Move(x, y);
            game.Host.SetFocused(true);
            game.Host.Advance(1);
            game.Host.Click(toast);
            Assert.True(game.Host.WaitUntil(() => Shows("GuessingScreen")));
            game.Do(() => GameStateManager.Home());
            // Takes the pointer off the toast's place, because a toast under the pointer does not
            // leave.
            game.Host.Move(500, 900);
            return Task.CompletedTask;
        });

        // It stays until he comes back, but not when he has answered at another computer, and not when she is suspended.
        await LeaveAndHear(async () =>
        {
            // News does not wait behind it. The same again would be left out so soon.
            await server.Pass(200);
            await Notify("nudge");
            // The nudge takes the reminder's place for a while, and then the reminder returns.
            Assert.True(game.Host.WaitUntil(() => !Reminds()));
            // The window may start again by itself just then.
            Assert.True(game.Host.WaitUntil(Reminds, 60));
            // He answers elsewhere, so the reminder on this screen has lost its reason and must go
            // with the refresh, while the window is still without focus.
            await round.Guess(me);
            await round.Draw(me);
            game.Do(() => GameManager.RefreshGames(false));
        });
        // Makes it the player's turn again, or there would be no reminder whose end the suspension
        // could cause.
        await round.Guess(olga);
        await round.Draw(olga);
        await LeaveAndHear(() => server.SendAsHost("POST", $"reports/{olga.Id}/suspend"));

        // Brings the game up to date with the focus, takes the focus away and jumps nine hours
        // ahead in a single step, after which the reminder must show. The given action has to end
        // it, and five more seconds make sure that it does not return.
        async Task LeaveAndHear(Func<Task> end)
        {
            game.Host.SetFocused(true);
            Assert.True(game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false)));
            game.Host.SetFocused(false);
            game.Host.Step(9 * 3600);
            Assert.True(game.Host.WaitUntil(Reminds, 60));
            await end();
            Assert.True(game.Host.WaitUntil(() => !Shows("Notice/Toast")));
            game.Host.Advance(5);
            Assert.False(Shows("Notice/Toast"));
        }

        // Looks for the words and not just for a toast, because other notices use the same place.
        bool Reminds() => new PlayingHere(game.Host).Says("Notice/Toast", "Olga is waiting for you");

        async Task Notify(string experiment)
        {
            var body = $$$"""{"experiment":{"assignments":[{"experiment":"new_px_pn_{{{experiment}}}"}]}}""";
            // The game has first to say where it takes notices.
            while ((await olga.Call("POST", $"push_notification/app/1/userId/{me.Id}", body)).Status != 200)
                game.Host.Advance(0.1);
        }
    }

    /// <summary>
    /// The drawing is sent, but the home screen was built before that. Going to a profile first
    /// reaches home by another way than the popup does, and the card must still say that Nell is to
    /// move.
    /// </summary>
    [Fact]
    public async Task A_drawing_that_was_sent_is_not_to_be_drawn_again_on_whatever_way_its_player_comes_home()
    {
        var (nell, _) = await AnswerWithDrawing("Nell");
        game.Do(() => GameStateManager.GoToProfileOf(nell.Id));
        game.Do(() => GameStateManager.Home());
        Assert.Equal([("Nell", TurnMenuType.THEIR_TURN)], Cards);
    }

    [Fact]
    public async Task Whoever_answers_while_the_player_looks_for_his_next_game_is_offered_first()
    {
        var (olaf, round) = await AnswerWithDrawing("Olaf");
        var popup = (NextPlayersPopup)PopupManager.Instance.GetPopupById("next_players")!;
        // Olaf has not answered yet, so he is not the one to go on with. The first card is asked
        // by name again later, when he has moved.
        Assert.NotEqual("Card_Olaf", popup.TurnsMenu.Inside.Children[0].Name);
        await round.Guess(olaf);
        await round.Draw(olaf);
        game.Do(() => GameManager.RefreshGames(false));
        // The open popup has to sort itself anew after the refresh, without being closed and shown
        // again.
        Assert.True(game.Host.WaitUntil(() => popup.TurnsMenu.Inside.Children[0].Name == "Card_Olaf"));

        // A game takes the place of the proposal to begin one.
        var proposed = popup.TurnsMenu.Items.First(item => item.GameId == "").PlayerId;
        game.Play(() => GameManager.Instance.CreateGame(proposed, GameType.BOT, GameSource.SEARCH));
        game.Host.Advance(2);
        // Exactly one entry may be left for this player, and it must have a game id. Two would
        // mean that the game was added beside the proposal.
        Assert.NotEqual("", Assert.Single(popup.TurnsMenu.Items, item => item.PlayerId == proposed).GameId);
    }

    [Fact]
    public async Task A_new_game_has_its_card_as_soon_as_the_name_of_the_opponent_has_come()
    {
        var tess = await Somebody("Tess");
        await Start();
        // Holds the request for Tess's document, from which her name comes. It is set before the
        // game is created, since that is what sends it.
        game.HoldNext(request => request.Contains($"finderDoc/ownerId/{tess.Id}/"));
        game.Play(() => GameManager.Instance.CreateGame(tess.Id, GameType.REGULAR, GameSource.SEARCH));
        // Leaving for the shop and returning shows the list again while the name is still missing.
        game.Do(() => GameStateManager.GoToShop(Pictaro.Economy.StoreProductType.BOMB));
        game.Do(() => GameStateManager.Home());
        // Makes sure that the request is really on hold before the list is found empty. Otherwise
        // the list might be empty only because nothing had been asked yet.
        Assert.True(game.Host.WaitUntil(() => game.Line.Delivered.IsCompleted));
        Assert.Empty(Cards);
        game.LetGo();
        game.FinishErrands();
        game.Host.Advance(0.5);
        Assert.Equal([("Tess", TurnMenuType.YOUR_TURN)], Cards);
    }

    [Fact]
    public async Task A_game_that_comes_while_the_hand_is_on_its_way_to_another_card_waits_until_it_rests()
    {
        var (first, second, third) = (await Somebody("First"), await Somebody("Second"), await Somebody("Third"));
        var me = await Start();
        await Begin(first, me, "first", myTurn: true);
        game.Host.Advance(1);
        var steps = 0;
        // The pointer moves at each check while the second game arrives, so the hand is still on
        // its way when the list is refreshed.
        await Begin(second, me, "second", myTurn: true, meanwhile: Tremble);
        game.Host.Advance(0.2);
        Assert.Equal([("First", TurnMenuType.YOUR_TURN)], Cards);
        // At most half a second more after the 0.2 seconds of rest: the card is held back, but not
        // for long.
        Assert.True(game.Host.WaitUntil(() => Cards.Count() == 2, 0.5));
        game.Host.Step();
        // He has not seen it yet.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("Card_Second/Face/Button")!);
        // The new card has been there for a single step. A click on it now was aimed at what lay
        // there before and must open nothing.
        game.Host.Click(x, y);
        game.Host.Advance(1);
        Assert.False(PopupManager.Instance.IsAnyPopUpActive());
        Assert.Equal(2, Cards.Count());

        // A hand that trembles never rests.
        await Begin(third, me, "third", myTurn: true, meanwhile: Tremble);
        // Trembles on during the wait, and the card has to come nevertheless. If only complete
        // rest counted, this would run into the limit.
        Assert.True(game.Host.WaitUntil(() =>
        {
            Tremble();
            return Cards.Count() == 3;
        }));

        // Goes to and fro between 500 and 501, as the remainder of the counter is 0 and 1 in turn.
        // It is the smallest movement that is still one.
        void Tremble() => game.Host.Move(500 + steps++ % 2, 900);
    }

    [Fact]
    public async Task Who_waits_for_a_move_is_led_home_by_it_once_the_hand_rests()
    {
        var runa = await Somebody("Runa");
        await Begin(runa, await Start(), "awaited", myTurn: false);
        game.Do(() => GameStateManager.ShowGameLoadingScreen("game_awaited", "Runa"));
        Assert.True(game.Host.WaitUntil(() => Shows("GameNudgeScreen")));
        // Changed in the cache, as if Runa's move had just arrived. The player has the second
        // seat, since she began the game, so the turn is now his.
        game.Do(() => GameManager.Instance.GetGameFromCache("game_awaited")!.Data.CurrentPlayer = TurnPlayer.PlayerTwo);
        // A hundred steps to the right, one unit each. As long as the pointer moves the screen has
        // to stay, so that it does not change under a hand about to click.
        for (var x = 0; x < 100; x++)
        {
            game.Host.Move(x, 900);
            game.Host.Step();
        }
        Assert.True(Shows("GameNudgeScreen"));
        Assert.True(game.Host.WaitUntil(() => !Shows("GameNudgeScreen")));
    }

    [Fact]
    public async Task A_game_that_is_over_leaves_home_and_a_notice_leads_to_its_sender_without_one()
    {
        var vera = await Somebody("Vera");
        var me = await Start();
        await Begin(vera, me, "over", myTurn: true);
        // Deletes only the stored game and tells nobody, so the card is still there. The click on
        // it is what finds out.
        game.Play(() => BlobManager.DeleteGameBlob(vera.Id, "game_over"));
        game.Click("Card_Vera/Face/Button");
        game.Click("GameAlreadyDeleted/Window/Box/Buttons/Button");
        game.Host.Advance(1);
        Assert.Empty(Cards);

        // The sender has no game with the player any more, so the notice can lead only to her
        // profile, from which a new game is begun at the end.
        var sender = new Dictionary<string, string> { ["sender"] = vera.Id.ToString(CultureInfo.InvariantCulture) };
        game.Do(() => Pictaro.App.Game.Cvk.Notifications.Center.Schedule(
            new("Vera plays Pictaro too", "How about a game?") { UserData = sender }, default));

        // Whoever clicks just when it comes has aimed at what it covers.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("Home/TopBar/Chips/Coins")!);
        Assert.True(game.Host.WaitUntil(() => Shows("Notice/Toast")));
        // The toast covers the coins in the top bar and has only just come. This click must reach
        // what lies beneath it and open the shop.
        game.Host.Click(x, y);
        Assert.True(game.Host.WaitUntil(() => Shows("ShopScreen")));

        // Nor does it leave while somebody is on his way to it, or reads it with his hand there.
        game.Host.Advance(4.5);
        // The pointer moves for 150 steps and then rests on the toast for two seconds. Both must
        // put off its end, which would otherwise fall into this time after the 4.5 seconds before.
        for (var step = 0; step < 150; step++)
        {
            game.Host.Move(300 + step, 900);
            game.Host.Step();
        }
        (x, y) = HeadlessHost.Centre(Scene.Current.Find("Notice/Toast")!);
        game.Host.Move(x, y);
        game.Host.Advance(2);
        game.Host.Click(Scene.Current.Find("Notice/Toast")!);
        game.Click("ProfileScreen/StartGame");
        Assert.True(game.Host.WaitUntil(() => Shows("WordSelectPopup")));
    }

    [Fact]
    public async Task The_loading_screen_never_stays()
    {
        var cleo = await Somebody("Cleo");
        await Begin(cleo, await Start(), "undrawn", myTurn: true);
        // Three ways in which no guess can begin: the game does not exist, its drawing does not
        // arrive in time, or the server has none, because Begin stores only the game. Each must
        // end at home, and only the last two with an error message.
        foreach (var (gameId, fault) in new (string, Fault?)[]
        {
            ("game_gone", null),
            ("game_undrawn", Fault.TimedOut),
            ("game_undrawn", null),
        })
        {
            game.Line.Choose = request => request.Contains("drawingBlob") ? fault : null;
            game.Do(() => GameStateManager.ShowGameLoadingScreen(gameId, "Cleo"));
            Assert.True(game.Host.WaitUntil(GameStateManager.Instance.Current<GameStateHome>, 60), gameId);
            // Closing tells whether the message was there, and at the same time clears it away for
            // the next row.
            Assert.Equal(gameId != "game_gone", PopupManager.Instance.CloseActivePopup("invalid_tx_blob_update"));
        }
    }

    [Fact]
    public async Task Whoever_stays_after_all_goes_on_waiting_for_the_line()
    {
        var doris = await Somebody("Doris");
        await Begin(doris, await Start(), "waiting", myTurn: false);
        // Holds the deletion, so that the game is waiting for the server when the connection goes.
        game.HoldNext(request => request.Contains("on_game_delete"));
        game.Click("Card_Doris/Delete");
        game.Click("DeleteGamePopup/Window/Box/Buttons/End");
        BackEndWatch.IsCutOff = true;
        Assert.True(game.Host.WaitUntil(() => Shows("NoInternetConnection")));
        game.Host.Press(Key.Escape);
        game.Click("ExitGamePopup/Window/Box/Buttons/Stay");
        game.Host.Advance(2);
        // Two seconds after the choice to stay, the question must not be back. The game goes on
        // waiting for the line instead of asking about leaving again.
        Assert.False(Shows("ExitGamePopup"));
        BackEndWatch.IsCutOff = false;
        // Released at the end, so that no held request is left when the game is disposed of.
        game.LetGo();
    }

    [Fact]
    public async Task A_game_ends_for_both_or_for_neither()
    {
        var dora = await Somebody("Dora");
        var me = await Start();
        await Begin(dora, me, "ended", myTurn: false);
        // The same game is ended twice. The first attempt fails and has to leave everything in
        // place, or there would be no card for the second one, which succeeds.
        foreach (var fault in new Fault?[] { Fault.Error, null })
        {
            game.Line.Choose = request => request.Contains("on_game_delete") ? fault : null;
            game.Click("Card_Dora/Delete");
            Assert.True(game.Host.WaitUntil(() => Shows("DeleteGamePopup")));
            Assert.Contains("Dora", Scene.Current.Find("DeleteGamePopup/Window/Box/Text")!.Get<TextGraphic>()!.Text);
            game.Click("DeleteGamePopup/Window/Box/Buttons/End");
            // The game may try again for a while before it gives up, so this wait is far longer
            // than the usual ones.
            Assert.True(game.Host.WaitUntil(() => !Shows("LoadingIndicatorPopup"), 120));
            Assert.Equal(fault != null, PopupManager.Instance.CloseActivePopup("invalid_tx_blob_update"));
            game.Host.Advance(0.5);
            Assert.Equal(fault != null, Cards.Any());
            // The opponent's inbox is the proof: it stays empty after the failure and holds a
            // single command after the success. The command names the game without its prefix, so
            // "game_ended" is "ended".
            string[] told = fault == null ? [$"CommandType-DeleteGame:UniqueID-ended:SourceUserID-{me.Id}"] : [];
            Assert.Equal(told, (await dora.Inbox()).Commands);
        }
    }

    /// <summary>
    /// Hanna's answer is heard of while the question is open, Ida's only when End is pressed. Jana
    /// has guessed but not drawn, so it is not the player's turn and his wish to end the game
    /// stands. For Kira the first five loads of the game are cut, and her drawing must still save
    /// it.
    /// </summary>
    [Theory]
    [InlineData("Hanna", true, true)]
    [InlineData("Ida", true, false)]
    [InlineData("Jana", false, false)]
    [InlineData("Kira", true, false, 5)]
    public async Task What_the_player_has_waited_for_is_not_deleted_when_it_comes(
        string name, bool hasDrawn, bool isHeardOf, int lost = 0)
    {
        var (friend, round) = await DrawFor(name);
        game.Click($"Card_{name}/Delete");
        Assert.True(game.Host.WaitUntil(() => Shows("DeleteGamePopup")));
        // The friend moves while the question is open, so the game decides about an outdated state
        // unless it looks at the server once more.
        await round.Guess(friend);
        if (hasDrawn) await round.Draw(friend);
        // The counter falls only for a GET of the gameBlob. From 5 the values 5 to 1 are cut and
        // the sixth load passes. With 0 nothing is cut.
        game.Line.Choose = request =>
            request.StartsWith("GET") && request.Contains("gameBlob") && lost-- > 0 ? Fault.Cut : null;
        if (isHeardOf) game.Do(() => GameManager.RefreshGames(false));
        else game.Click("DeleteGamePopup/Window/Box/Buttons/End");
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsAnyPopUpActive()));
        game.Host.Advance(1);
        Assert.Equal(hasDrawn ? [(name, TurnMenuType.YOUR_TURN)] : [], Cards);
    }

    /// <summary>
    /// The moves go on at another computer while the question is open here. Maja: she has drawn,
    /// then the player guesses and is to draw next. Nele: he has drawn, then she guesses and draws
    /// and he does both as well, so she is to move. In both cases the game has advanced since he
    /// was asked, and End must leave it alone.
    /// </summary>
    [Theory]
    [InlineData("Maja", 1, 2, TurnMenuType.YOUR_TURN)]
    [InlineData("Nele", 3, 7, TurnMenuType.THEIR_TURN)]
    public async Task A_game_in_which_the_player_goes_on_at_another_computer_is_not_deleted(
        string name, int asked, int ended, TurnMenuType shown)
    {
        var friend = await Somebody(name);
        var me = await Start();
        var round = new RawGame(friend, me);
        await round.Begin();
        for (var step = 0; step < asked; step++) await Go(step);
        game.Do(() => GameManager.RefreshGames(false));
        game.Click($"Card_{name}/Delete");
        Assert.True(game.Host.WaitUntil(() => Shows("DeleteGamePopup")));
        for (var step = asked; step < ended; step++) await Go(step);
        game.Click("DeleteGamePopup/Window/Box/Buttons/End");
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsAnyPopUpActive()));
        Assert.NotNull(await round.Stored());
        Assert.Equal([(name, shown)], Cards);

        // The moves repeat in fours, beginning with the friend's drawing. Step 4 gives 0 again, so
        // the friend draws once more after having guessed.
        Task Go(int step) => (step % 4) switch
        {
            0 => round.Draw(friend),
            1 => round.Guess(me),
            2 => round.Draw(me),
            _ => round.Guess(friend),
        };
    }

    /// <summary>Who has only guessed is nudged all the same, and a nudge that gets lost can be sent again.</summary>
    [Theory]
    [InlineData("Karl", false, null)]
    [InlineData("Lena", true, null)]
    [InlineData("Mona", false, Fault.Error)]
    public async Task Only_who_lets_the_player_wait_is_nudged(string name, bool hasDrawn, Fault? fault)
    {
        // The friend's moves are not refreshed here, so the card still offers a nudge in all three
        // cases. The check has to happen after the click. Karl is nudged, Lena has drawn and
        // becomes the player's turn, and for Mona the nudge cannot be stored.
        var (friend, round) = await DrawFor(name);
        await round.Guess(friend);
        if (hasDrawn) await round.Draw(friend);
        // Counts the notices sent. In the case with the fault it must stay at zero, as nobody may
        // be told of a nudge that was not stored.
        var pushes = 0;
        game.Line.Choose = request =>
        {
            if (request.Contains("push_notification")) pushes++;
            return request.StartsWith("PUT") && request.EndsWith("gameBlob") ? fault : null;
        };
        game.Click($"Card_{name}/Button");
        game.Host.Advance(3);
        game.Line.Choose = _ => null;
        var isNudged = !hasDrawn && fault == null;
        Assert.Equal((isNudged ? 1 : 0, isNudged), (pushes, (await round.Stored())!.LastNudgeTime > 0));
        // A nudge that was stored cannot be repeated for now. One that failed must not block the
        // next attempt.
        Assert.Equal(!isNudged, GameManager.Instance.CanOpponentBeNudged(round.Id));
        Assert.Equal([(name, hasDrawn ? TurnMenuType.YOUR_TURN : TurnMenuType.THEIR_TURN)], Cards);
    }

    [Fact]
    public async Task A_nudge_leaves_the_words_that_its_opponent_has_just_bought()
    {
        var (friend, round) = await DrawFor("Nora");
        await round.Guess(friend);
        game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false));
        // Bought after the last refresh, so the game's own copy does not have these words. If the
        // nudge stored that copy as it is, they would be lost.
        await round.ChangeWords(friend, "1,2,3");
        game.Click("Card_Nora/Button");
        game.Host.Advance(3);
        var stored = (await round.Stored())!;
        Assert.True(stored.LastNudgeTime > 0);
        // The friend has the second seat, as DrawFor lets the player begin, hence index 1.
        Assert.Equal("1,2,3", stored.Players[1].RegularWordOptions);
    }

    /// <summary>Or the next nudge would store the game as it was, and he would have to guess again.</summary>
    [Fact]
    public async Task A_nudge_that_fails_leaves_what_its_opponent_has_done_meanwhile()
    {
        // The first attempt to store the nudge is held open, the friend guesses, the game loads
        // this newer state, and only then the attempt fails. What is undone after the failure must
        // be the nudge alone and not the whole game, or the older state would come back.
        var (friend, round) = await DrawFor("Rosa");
        var failure = new TaskCompletionSource();
        game.Line.Choose = request =>
        {
            if (!request.StartsWith("PUT") || !request.EndsWith("gameBlob")) return null;
            // Tells the host that a call is being held, as the next line blocks until the test
            // gives the sign. It is evaluated at each request, so later ones are not marked as
            // held.
            game.Host.IsCallHeld = !failure.Task.IsCompleted;
            failure.Task.Wait();
            return Fault.Error;
        };
        game.Click("Card_Rosa/Button");
        game.Host.Advance(1);
        await round.Guess(friend);
        game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false));
        // Given only after the newer state has been loaded. Earlier, the failure would be over
        // before there was anything for it to overwrite.
        failure.SetResult();
        game.Host.IsCallHeld = false;
        game.Host.Advance(5);
        game.Line.Choose = _ => null;
        game.Click("Card_Rosa/Button");
        game.Host.Advance(3);
        var stored = (await round.Stored())!;
        // The word selection is what follows the friend's guess. It must survive the second nudge,
        // which this time is stored.
        Assert.Equal((GameMode.MODE_WORD_SELECTION, true), (stored.GameMode, stored.LastNudgeTime > 0));
    }

    [Fact]
    public async Task While_one_nudge_is_being_stored_another_player_can_be_nudged()
    {
        var (nina, paul) = (await Somebody("Nina"), await Somebody("Paul"));
        var me = await Start();
        await Begin(nina, me, "nina", myTurn: false);
        await Begin(paul, me, "paul", myTurn: false);
        // Keeps Nina's nudge in the middle of being stored. Paul's must be accepted nevertheless,
        // which shows in his no longer being open to a nudge.
        game.HoldNext(request => request.StartsWith("PUT") && request.EndsWith("gameBlob"));
        game.Click("Card_Nina/Button");
        game.Click("Card_Paul/Button");
        Assert.False(GameManager.Instance.CanOpponentBeNudged("game_paul"));
        game.LetGo();
    }

    [Fact]
    public async Task A_game_whose_first_word_is_not_chosen_can_be_ended_but_not_nudged()
    {
        // An empty word stands for a game whose first player is still choosing. The card has to
        // appear, with a way to end the game but with the nudge switched off.
        await Begin(await Somebody("Finn"), await Start(), "wordless", myTurn: false, word: "");
        Assert.Equal([("Finn", TurnMenuType.THEIR_TURN)], Cards);
        Assert.True(Shows("Card_Finn/Delete"));
        Assert.False(Scene.Current.Find("Card_Finn/Button")!.Get<PushButton>()!.Interactable);
    }

    [Fact]
    public async Task A_card_can_be_ended_whose_game_has_gone_without_a_word()
    {
        var edda = await Somebody("Edda");
        await Begin(edda, await Start(), "gone", myTurn: false);
        // Only the stored game is deleted, and no message tells of it. The list keeps its entry
        // even after all games are loaded, and the card must still let itself be ended.
        game.Do(() => BlobManager.DeleteGameBlob(edda.Id, "game_gone"));
        game.Host.Advance(1);
        game.Play(() => GameManager.Instance.LoadAllGameBlobs());
        game.Click("Card_Edda/Delete");
        game.Click("DeleteGamePopup/Window/Box/Buttons/End");
        Assert.True(game.Host.WaitUntil(() => !Cards.Any()));
    }

    [Fact]
    public async Task The_opponent_hears_of_a_move_although_the_connection_goes_right_after_it()
    {
        var gerd = await Somebody("Gerd");
        await Begin(gerd, await Start(), "moved", myTurn: false);
        BackEndWatch.Start(game.Line.Address);
        // Cuts the line before the opponent is told, so that the message fails at first. It must
        // be kept and sent later without a new call of TellOpponent.
        game.Line.Choose = _ => Fault.Cut;
        game.Do(() => GameManager.TellOpponent(GameManager.Instance.GameCache["game_moved"]));
        game.Host.Advance(60);
        // Set as soon as the message is tried again. The request is let through, and no other one
        // is counted.
        var isTold = false;
        game.Line.Choose = request =>
        {
            if (request.EndsWith("conversation/message")) isTold = true;
            return null;
        };
        Assert.True(game.Host.WaitUntil(() => isTold, 60));
    }

    [Fact]
    public async Task A_tutorial_that_begins_during_a_drag_keeps_its_button_in_sight()
    {
        // Eight games make the list long enough to scroll. These players are made before Start, as
        // each of them takes over the running game for a moment.
        var others = new List<Player>();
        for (var card = 0; card < 8; card++) others.Add(await Somebody("Fritz" + card));
        var forger = await Somebody("Fred");
        var me = await Start();
        foreach (var other in others) await Begin(other, me, $"long{other.Id}", myTurn: true);
        await Begin(forger, me, "forged", myTurn: false);
        // However many invite the player, his table does not fill up by that, whatever their records say.
        Assert.Equal(0, GameManager.Instance.GetNumberOfTotalGames());
        var tutorials = FTUEManager.Instance;
        // Marks this tutorial as done before the next one is shown, so that the two do not get in
        // each other's way.
        tutorials.SetFTUECompleted("art_book_unlock");
        game.Do(() => tutorials.ShowFTUE("art_book_start_game"));
        // Pulls the list up for two seconds while the tutorial is beginning. If the list kept
        // scrolling, the button would be out of sight and the click below would miss it.
        game.Host.Drag(2, new(540, 1600), new(540, 200));
        game.Host.Advance(1);
        game.Click("StartGameButton");
        Assert.True(tutorials.CheckFTUECompleted("art_book_start_game"));
    }

    [Fact]
    public async Task No_card_tells_how_a_drawing_was_guessed_before_that_was_watched()
    {
        var (me, ben) = (await server.SignUp(), await Somebody("Benedict"));
        var turns = new RawGame(ben, me);
        await turns.Begin();
        await turns.Draw(ben);
        await turns.Guess(me);
        await turns.Draw(me);
        await turns.Guess(ben);
        // Looks twice, after Benedict has only guessed and after he has drawn as well. The streak
        // must read 2 both times, as a higher or lower number would betray how his guess went.
        await Look();
        await turns.Draw(ben);
        await Look();

        async Task Look()
        {
            // Signs in again for each look, so the card is built from what the server has and not
            // from an earlier run.
            Assert.True(game.Start(await me.SignedInAgain()));
            game.ReachHome();
            Assert.Equal(2, GameStateManager.GetHomeScreenFromStack()!.HomeTabPage.TurnsMenu.Items.First().StreakLength);
        }
    }

    /// <summary>
    /// The first row moves the last card to the front, the second moves the first card to the end,
    /// and in both the default comes to lie in the middle. The others keep their order around the
    /// ring. A single card stays where it is.
    /// </summary>
    [Theory]
    [InlineData("Matchme,Recommendation,Referral", "Referral,Matchme,Recommendation")]
    [InlineData("Referral,Event,Matchme", "Event,Matchme,Referral")]
    [InlineData("Matchme", "Matchme")]
    public void The_default_card_is_at_neither_end(string given, string shown) =>
        Assert.Equal(shown.Split(','), HomeTabPage.UpdateCarouselSortOrder(given.Split(','), "Matchme"));

    async Task<Player> Start()
    {
        var me = await server.SignUp();
        Assert.True(game.Start(me));
        game.ReachHome();
        return me;
    }

    /// <summary>
    /// Gives a player a name that the search can find. The document is written by the game itself,
    /// which therefore has to run as him for a moment and replaces whoever was playing. Call it
    /// before Start, or the test goes on as the wrong player.
    /// </summary>
    async Task<Player> Somebody(string name, int games = 0)
    {
        var player = await server.SignUp();
        Assert.True(game.Start(player));
        var document = new Dictionary<string, object?> { ["playerName"] = name, ["numOfActiveTurns"] = games };
        Assert.True(game.Play(() => FinderManager.Instance.UpdateSelfPlayerDocument(document)));
        return player;
    }

    /// <summary>The player has guessed what somebody of this name has drawn, drawn for him, and is asked who is next.</summary>
    async Task<(Player Friend, RawGame Round)> AnswerWithDrawing(string name)
    {
        // The friend comes first, because Somebody leaves the game running as him. The player's
        // own start must be the later one.
        var friend = await Somebody(name);
        var me = await server.SignUp();
        var round = new RawGame(friend, me);
        await round.Begin();
        await round.Draw(friend);
        await round.Guess(me);
        Assert.True(game.Start(me));
        game.ReachHome();
        Assert.Equal([(name, TurnMenuType.YOUR_TURN)], Cards);
        game.Do(() => GameManager.Instance.StartYourTurnGame(round.Id, friend.Id, name, ""));
        game.Click("WordSelectPopup/Window/Box/WordMenu/Words/Word0");
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsAnyPopUpActive()));
        game.Host.Advance(0.5);
        // A single stroke across the canvas, so that there is a drawing to send.
        game.Host.Drag(0.2, new(200, 700), new(800, 700));
        game.Click("SendButton/SendButton");
        game.Click("DrawingSentPopup/Window/Box/Buttons/Okay");
        Assert.True(game.Host.WaitUntil(() => Shows("NextPlayersPopup")));
        return (friend, round);
    }

    /// <summary>The player has sent a drawing to somebody of this name, who has not answered yet.</summary>
    async Task<(Player Friend, RawGame Round)> DrawFor(string name)
    {
        // Evaluated from left to right: the friend is made first, and then the game is started as
        // the player. The other way round it would run as the friend.
        var (friend, me) = (await Somebody(name), await Start());
        var round = new RawGame(me, friend);
        await round.Begin();
        await round.Draw(me);
        // The round was begun on the server past the game, so the player's own list does not
        // contain it. It is entered by hand, without the prefix of the id, and saved, before the
        // refresh can make a card of it.
        game.Do(() => GameListManager.Instance.AddGame(me.Id, friend.Id, round.Id["game_".Length..], false));
        game.Play(() => GameListManager.Instance.SaveBlob());
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => Shows($"Card_{name}/Delete")));
        return (friend, round);
    }

    /// <summary>The other one has begun a game, and the player has heard of it.</summary>
    async Task Begin(
        Player other, Player me, string id, bool myTurn, string word = "CAT", Action? meanwhile = null)
    {
        // The one who begins has the first seat, so the turn belongs to the player when the number
        // is 2. The game is stored before he is told, or his refresh would find an entry without a
        // game.
        var round = GamesJourney.Round(other, me, id, myTurn ? 2 : 1, nameof(GameMode.MODE_GUESSING));
        await other.Save("gameBlob", round.Replace("CAT", word));
        await GamesJourney.Tell(other, me, "AddGame", id);
        var isRefreshed = false;
        // Attached to the manager of the running game, so Start must have been called before. A
        // refresh that ends without the new game leaves the flag false, and the wait goes on.
        GameManager.Instance.OnGamesRefreshed += (_, _) =>
            isRefreshed = GameListManager.Instance.IsGameExists("game_" + id);
        // Posted and not waited for, so that the loop below runs while the refresh is under way
        // and meanwhile can act in between, for instance by moving the pointer.
        Engine.Post(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() =>
        {
            meanwhile?.Invoke();
            return isRefreshed;
        }));
    }
}
