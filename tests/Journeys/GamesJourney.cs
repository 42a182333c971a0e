/*
 * Plays whole games between one client, run in the test process without a window, and other
 * players who are only accounts sending requests to the same server. A test calls Start or
 * StartRound first, because the managers it then asks hold the session of the player signed in
 * there. It steers the connection through game.Line.Choose, which is given a request as text and
 * returns a Fault or null, and lifts that rule again before checking what became of the game.
 * Moves of the others are written as raw records by Round and Tell, and ComeBack or RefreshGames
 * makes the client fetch them. Expected results are read both from the client's managers and from
 * the server, since many cases are about the two disagreeing.
 */
using System.Text;
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>Games with another player, who takes part by requests of his own.</summary>
public sealed class GamesJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// xUnit builds the class anew for each test case but shares the server among them. Tests
    /// therefore sign up new players instead of relying on an empty server, and may use short game
    /// ids such as "one".
    /// </summary>
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    static GameManager Games => GameManager.Instance;

    /// <summary>
    /// Called a second time, it signs up another player and the client goes on as that one. The
    /// first then remains as somebody who has been through a real start, which the test about the
    /// opponent of a new game uses for its friend.
    /// </summary>
    async Task<Player> Start()
    {
        var me = await server.SignUp();
        Assert.True(game.Start(me));
        Engine.Post(() => GameStateManager.Home());
        return me;
    }

    static string Text(string base64) => Encoding.UTF8.GetString(Convert.FromBase64String(base64));

    [Fact]
    public async Task A_new_game_reaches_both_players_once_whatever_the_line_loses()
    {
        var me = await Start();
        // The null comes first as the undisturbed case, so five runs for each of the three records
        // make fifteen games. Each has a friend of its own, since a game with the same friend
        // would already exist in the next run.
        var faults = new Fault?[] { null, Fault.AnswerLost, Fault.TimedOut, Fault.Cut, Fault.Error };
        foreach (var record in new[] { "gameBlob", "gameListBlob", "inboxBlob" })
        foreach (var fault in faults)
        {
            var friend = await server.SignUp();
            // A lost connection more often than a request repeats itself.
            var left = fault is Fault.Cut or Fault.AnswerLost ? 5 : 2;
            game.Line.Choose = request =>
                request.StartsWith("PUT") && request.Contains(record) && Interlocked.Decrement(ref left) >= 0
                    ? fault
                    : null;
            var created = game.Play(async () =>
            {
                var info = await Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH);
                await Games.OnGameAvailable(info, "Friend");
                return info;
            });
            game.Line.Choose = _ => null;
            game.FinishErrands();

            var id = created.GameListEntry!.UniqueID;
            // A repeated request must not repeat the invitation: after a lost answer the server
            // may already have stored what the client sends again.
            Assert.Equal([$"CommandType-AddGame:UniqueID-{id}:SourceUserID-{me.Id}"], (await friend.Inbox()).Commands);
            var stored = (await me.Call("GET", "blob/gameListBlob")).Entry("gamelist", me.Id)["data"]!["blob"]!.GetValue<string>();
            // Splitting at the id gives one piece more than there are occurrences, so 2 means that
            // the game is listed exactly once; a doubled entry would give 3.
            Assert.Equal(2, Text(stored).Split(id).Length);
            // The game was asked for as REGULAR but is stored as REGULAR_UNSENT. Tests that send a
            // first turn by hand set REGULAR themselves before they save it.
            Assert.Equal(GameType.REGULAR_UNSENT,
                game.Play(() => Games.LoadGame(me.Id, "game_" + id, force: true)).Data.GameType);
        }
    }

    [Fact]
    public async Task A_game_whose_creator_was_cut_off_still_reaches_the_other_player()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        // There is no count here, so no attempt to write the invitation succeeds until the rule is
        // lifted, however often it is repeated.
        game.Line.Choose = request => request.StartsWith("PUT") && request.Contains("inboxBlob") ? Fault.Cut : null;
        var created = game.Play(() => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.Line.Choose = _ => null;
        Assert.Empty((await friend.Inbox()).Commands);
        // The same player starts again, as after a crash. What is still owed to the friend has to
        // be found again from what was kept, and FinishErrands then delivers it.
        Assert.True(game.Start(me));
        game.FinishErrands();
        Assert.Single((await friend.Inbox()).Commands);
        Assert.True(game.Play(() => Games.StartGame(created.GameListEntry!.GameID)).IsValid);
    }

    /// <summary>He would find himself waiting for somebody who may never draw.</summary>
    [Fact]
    public async Task Whoever_begins_just_when_his_friend_has_begun_may_draw()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        await new RawGame(friend, me).Begin();
        // Holding this request stops the refresh halfway: the friend's game is already in the
        // list, but its record has not arrived. StartGame is called in just that gap, and the held
        // request is released only after the check.
        game.HoldNext(request => request.Contains("multiGameBlob"));
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => GameListManager.Instance.IsGameExists(friend.Id)));
        var begun = game.Play(() => Games.StartGame(friend.Id, true, GameType.REGULAR, GameSource.SEARCH));
        Assert.True(begun!.IsPlayerTurn);
        game.LetGo();
    }

    [Fact]
    public async Task The_opponent_of_a_new_game_is_asked_for_until_the_server_answers()
    {
        var friend = await Start();
        await Start();
        game.Line.Choose = request => request.StartsWith("GET") && request.Contains("finderDoc")
            ? Fault.TimedOut
            : null;
        var created = game.Play(() => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.Line.Choose = _ => null;
        // Without an answer about the opponent there is no menu item for the game. OnGameAvailable
        // is then started without waiting for it, and the item has to appear without any further
        // call from the test.
        Assert.Null(TurnsMenuItem.Of(created.GameBlob!, Games.StartYourTurnGame));
        game.Do(() => Games.OnGameAvailable(created, "Friend"));
        Assert.True(game.Host.WaitUntil(() => TurnsMenuItem.Of(created.GameBlob!, Games.StartYourTurnGame) != null));
    }

    [Fact]
    public async Task No_game_begins_with_somebody_who_has_left_for_good()
    {
        await Start();
        // The number 77 comes from no SignUp in this test.
        var created = game.Play(() => Games.CreateGame(77, GameType.REGULAR, GameSource.SEARCH));
        // Neither valid nor unfinished: the attempt is over, with nothing left to be completed
        // later, and so the list must stay empty as well.
        Assert.Equal((false, false), (created.IsUnfinished, created.IsValid));
        Assert.Empty(GameListManager.Instance.GameList);
    }

    [Fact]
    public async Task A_drawing_is_offered_in_its_language_and_forgotten_when_nobody_takes_it_in_time()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        var played = game.Play(() => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        // Set on the source only, so that finding it in the clone proves that it was carried over.
        played.GameBlob!.Data.WordLanguage = "de";
        // Whoever plays with all bots goes on with one when he looks for somebody new.
        played.GameBlob.Data.CurrentStreak = 3;
        var offered = game.Play(() => Games.CreateGameClone(played.GameBlob, played.PlayerDrawingBlob!, timeToLive: 60));
        Assert.Equal("de", offered.GameBlob!.Data.WordLanguage);
        // The steps add up, so their order matters. At 0 seconds both games are there; 61 seconds
        // exceed the 60 the offer lives, which leaves one; the last start, with no more time
        // passed, shows that the expired offer does not come back.
        foreach (var (seconds, games) in new[] { (0, 2), (61, 1), (0, 1) })
        {
            await server.Send("POST", $"clock/advance/{seconds}");
            // Starting again makes the client build its list afresh, instead of counting what it
            // still holds from before the clock moved.
            Assert.True(game.Start(me));
            Assert.Equal(games, GameListManager.Instance.GameList.Count);
        }
    }

    [Fact]
    public async Task Whoever_opens_the_turn_of_another_leaves_no_trace_and_gets_his_own_when_it_comes_meanwhile()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        var created = game.Play(() => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.FinishErrands();
        var round = created.GameBlob!;
        // Hands the turn to the friend and stores it, so that what is opened next is somebody
        // else's turn.
        round.SwitchTurn();
        round.UpdateGameMode();
        Assert.False(game.Play(() => Games.SaveGame(round)).HasError);

        var opened = game.Play(() => Games.StartGame(round.GameId));
        var guess = opened.GameListEntry!.GuessTrackKey;
        var stored = await me.Call("GET", $"blob/guessingBlob/guessingKey/{guess}/ownerId/{me.Id}");
        // An entry without data means that no guess was stored under the key the client got on
        // opening. Had opening written one, the friend's own turn would already have a trace of
        // it.
        Assert.Null(stored.Entry(guess, me.Id)["data"]);
        Assert.Equal(GameMode.MODE_PLAYBACK, round.GameMode);

        // A second switch between two players brings the turn back. It happens after opened was
        // obtained, so OnGameAvailable must go by the round as it is now and lead to drawing, not
        // by the situation in which the game was asked for.
        round.SwitchTurn();
        round.GameMode = GameMode.MODE_WORD_SELECTION;
        game.Do(() => Games.OnGameAvailable(opened, "Friend"));
        Assert.True(game.Host.WaitUntil(() => GameStateManager.Instance.Current<GameStateDrawing>()));
    }

    [Fact]
    public async Task Whoever_is_led_home_while_a_game_is_asked_for_is_not_left_before_its_two_players()
    {
        await Start();
        var friend = await server.SignUp();
        var round = game.Play(() => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH)).GameBlob!;
        game.FinishErrands();
        // The drawing fails for as long as the rule stands, so the start of the game cannot finish
        // and its popup is still up after three seconds. Going home has to end the waiting by
        // itself.
        game.Line.Choose = request => request.StartsWith("GET") && request.Contains("drawingBlob") ? Fault.Error : null;
        // Begins somewhere other than home, so that the later call of Home is a real change of
        // state.
        game.Do(GameStateManager.GoToSettingScreen);
        game.Do(() => Games.StartYourTurnGame(round.GameId, friend.Id, "Friend", ""));
        game.Host.Advance(3);
        Assert.True(PopupManager.Instance.IsPopUpActive("starting_game"));
        game.Do(() => GameStateManager.Home());
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsAnyPopUpActive()));
        Assert.True(GameStateManager.Instance.Current<GameStateHome>());
    }

    /// <summary>
    /// Builds the record of a game as its creator would store it. The id comes without its "game_"
    /// prefix, and turn counts from 1: 1 is the creator, 2 the second player. With two dollar signs
    /// only doubled braces are filled in, and single ones remain part of the JSON.
    /// </summary>
    internal static string Round(Player creator, Player second, string id, int turn, string mode, int reward = 1) => $$"""
        {"Creator":{{creator.Id}},"CurrentPlayer":{{turn}},"CurrentWordReward":{{reward}},"CurrentWord":"CAT","GameId":"game_{{id}}","GameMode":"{{mode}}","LastMoveTime":5,"Players":[{"PlayerId":{{creator.Id}}},{"PlayerId":{{second.Id}}}]}
        """;

    /// <summary>
    /// Puts one command into the inbox of the receiver, under the sender's own login. SourceUserID
    /// names the receiver here, whoever sends, so the client cannot tell a friend from a stranger
    /// by that text.
    /// </summary>
    internal static Task<Answer> Tell(Player from, Player to, string command, string id) =>
        from.Save("inboxBlob",
            $$"""{"Creator":{{to.Id}},"Commands":"CommandType-{{command}}:UniqueID-{{id}}:SourceUserID-{{to.Id}}"}""");

    /// <summary>
    /// The friend's game stays in each case; what differs is the drawing that ends up in it. 00 has
    /// none, 01 moves [1, 2, 3] over, 02 does so although an empty drawing is there, and 03 keeps
    /// the [4, 5] that it finds.
    /// </summary>
    [Theory]
    [InlineData("00", false)]
    [InlineData("01", true)]
    [InlineData("02", true, new byte[0])]
    [InlineData("03", true, new byte[] { 4, 5 })]
    public async Task Of_two_games_that_both_have_begun_one_goes_on(
        string id, bool haveCrossed, byte[]? drawnThere = null)
    {
        var (me, friend) = (await Start(), await server.SignUp());
        const string undrawn = """{"GameType":3,""";
        // Round starts with a brace, and so does the prefix. Cutting off the first character joins
        // the two into one object.
        var answer = await friend.Save("gameBlob", undrawn + Round(friend, me, id, 1, "MODE_WORD_SELECTION")[1..]);
        await Tell(friend, me, "AddGame", id);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => Games.GetGameFromCache("game_" + id) != null));

        // Nobody waits for somebody who has drawn nothing.
        var mine = game.Play(() => Games.StartGame(friend.Id, true, GameType.REGULAR, GameSource.SEARCH))!;
        Assert.True(mine is { IsGameCreated: true, IsValid: true });
        game.FinishErrands();
        if (haveCrossed)
        {
            mine.PlayerDrawingBlob!.Data.MergeFrom([1, 2, 3]);
            // The drawing is stored before the turn that refers to it, so that nobody is given a
            // turn whose drawing is not there yet.
            game.Play(() => BlobManager.SaveDrawingBlob(mine.PlayerDrawingBlob));
            mine.GameBlob!.SwitchTurn();
            (mine.GameBlob.GameMode, mine.GameBlob.Data.GameType) = (GameMode.MODE_PLAYBACK, GameType.REGULAR);
            game.Play(() => Games.SaveTurn(mine.GameBlob));
        }
        // The friend has drawn now. His second save replaces the first, and therefore carries the
        // version that the first one returned.
        await friend.Save("gameBlob", Round(friend, me, id, 2, "MODE_PLAYBACK"), answer.Cas("game_" + id, friend.Id));
        if (drawnThere != null)
        {
            // Whoever has only opened the turn has left an empty one.
            var there = new DrawingBlob(new(me.Id), "drawing_" + id, create: true);
            there.Data.MergeFrom(drawnThere);
            game.Play(() => BlobManager.SaveDrawingBlob(there));
        }
        // The server is too busy to hand out the drawing that has to move, and then to take it. Nobody asks for another
        // refresh.
        var (refusedLoads, refusedSaves) = (1, 6);
        // The method is compared before the count goes down, so loads use up only the one refusal
        // of loads and saves only their six. Afterwards both pass, and a move that is tried often
        // enough succeeds.
        game.Line.Choose = request => !request.Contains("drawingBlob") ? null
            : request.StartsWith("GET") && Interlocked.Decrement(ref refusedLoads) >= 0 ? Fault.TimedOut
            : request.StartsWith("PUT") && Interlocked.Decrement(ref refusedSaves) >= 0 ? Fault.TimedOut
            : null;
        game.Do(() => GameManager.RefreshGames(false));
        // Allows more time than usual, since the refused requests have to be repeated first. The
        // game of the player's own may go only once its drawing has been taken over.
        Assert.True(game.Host.WaitUntil(() => !GameListManager.Instance.IsGameExists(mine.GameBlob!.GameId), 60));
        Assert.Equal("game_" + id, GameListManager.Instance.GetGameIdWithPlayer(friend.Id));
        // With create, a missing drawing gives an empty one instead of an error, which is what 00
        // expects.
        var waiting = game.Play(() => BlobManager.LoadDrawingBlob(new(me.Id), "drawing_" + id, create: true));
        var expected = drawnThere is { Length: > 0 } ? drawnThere : haveCrossed ? [1, 2, 3] : [];
        Assert.Equal(expected, waiting.Data.DrawingData ?? []);
    }

    [Fact]
    public async Task A_game_that_its_creator_is_about_to_end_leads_to_the_one_in_its_place()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        var mine = game.Play(() => Games.StartGame(friend.Id, true, GameType.REGULAR, GameSource.SEARCH))!.GameBlob!;
        game.FinishErrands();
        mine.SwitchTurn();
        (mine.GameMode, mine.Data.GameType) = (GameMode.MODE_PLAYBACK, GameType.REGULAR);
        game.Play(() => Games.SaveTurn(mine));

        // His drawing is gone already, and the rest of his game follows.
        await friend.Save("gameBlob", Round(friend, me, "zz", 2, "MODE_PLAYBACK"));
        await Tell(friend, me, "AddGame", "zz");
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => Games.GetGameFromCache("game_zz") != null));
        game.Do(() => Games.StartYourTurnGame("game_zz", friend.Id, "Mia", ""));
        // In the player's own game the turn has passed to the friend, so being led there ends at
        // the nudge screen and not in a turn.
        Assert.True(game.Host.WaitUntil(() => GameWithoutWindow.Shows("GameNudgeScreen")));
    }

    /// <summary>An earlier version, at another computer, may have brought it back into the list.</summary>
    [Fact]
    public async Task A_listed_game_that_is_gone_keeps_nobody_from_the_next_with_the_same_friend()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        // Only the list gets this entry; no record of the game is stored. The first attempt to
        // play meets it and reports the game as deleted, and after that window is closed the
        // second must reach the choice of words.
        GameListManager.Instance.AddGame(me.Id, friend.Id, "gone", updateIfExists: false);
        game.Do(() => Games.CreateNewGame(friend.Id, "Mia", ""));
        game.Click("GameAlreadyDeleted/Window/Box/Buttons/Button");
        game.Do(() => Games.CreateNewGame(friend.Id, "Mia", ""));
        Assert.True(game.Host.WaitUntil(() => GameWithoutWindow.Shows("WordSelectPopup")));
    }

    [Fact]
    public async Task What_others_do_shows_when_the_player_comes_back_to_the_window()
    {
        var (me, friend, stranger) = (await Start(), await server.SignUp(), await server.SignUp());
        Games.GameLoaded = true;
        await friend.Save("gameBlob", Round(friend, me, "one", 2, "MODE_PLAYBACK"));
        await Tell(friend, me, "AddGame", "one");
        ComeBack();
        Assert.Equal(["game_one"], Games.GetYourTurnGames().Select(round => round.GameId));
        // Being invited is not yet playing: the count stays at 0, and the player keeps his own
        // name although the command named him as its source.
        Assert.Equal((0, "player_" + me.Id),
            (PlayerManager.Instance.NumGamesPlayed, PlayerManager.Instance.PlayerName));

        // Whoever plays second has nothing to watch yet, and guesses at once.
        var turn = game.Play(() => Games.StartGame("game_one"));
        Assert.Equal((GameMode.MODE_GUESSING, true, true),
            (turn.GameMode, turn.OpponentDrawingBlob is { DoesNotExist: true }, turn.HasValidPlayerGuessBlob));

        // A turn that cannot be loaded does not leave the player waiting.
        game.Line.Choose = request => request.Contains("drawingBlob") ? Fault.TimedOut : null;
        Engine.Post(() => Games.StartYourTurnGame("game_one", friend.Id, "Friend", ""));
        Assert.True(game.Host.WaitUntil(() => PopupManager.Instance.IsPopUpActive("invalid_tx_blob_update"), 30));
        game.Line.Choose = _ => null;

        // Nobody else ends a game or takes it over, whatever name he gives; and a step that is not stored yet is not
        // lost when another game brings news.
        turn.GameBlob!.Data.CurrentWordReward = 7;
        // Both commands concern a game in which the stranger does not play. Game one must stay in
        // the list, with the friend as its creator, after they have been read.
        await Tell(stranger, me, "DeleteGame", "one");
        await Tell(stranger, me, "UpdateAndReassignGame", "one");
        await friend.Save("gameBlob", Round(friend, me, "two", 1, "MODE_GUESSING"));
        await Tell(friend, me, "AddGame", "two");
        ComeBack();
        Assert.Equal([("game_one", friend.Id), ("game_two", friend.Id)],
            GameListManager.Instance.GameList.Select(entry => (entry.GameID, entry.Creator)));
        Assert.Equal((7, 1), (Games.GameCache["game_one"].Data.CurrentWordReward, Games.GetTheirTurnGames().Count()));
        // The unsaved step must also still be storable, so the refresh may not have left the round
        // with a version the server refuses.
        Assert.False(game.Play(() => Games.SaveTurn(turn.GameBlob)).HasError);

        // What cannot be loaded at once comes by itself.
        await Tell(friend, me, "DeleteGame", "one");
        game.Line.Choose = request => request.Contains("inboxBlob") ? Fault.TimedOut : null;
        ComeBack();
        game.Line.Choose = _ => null;
        // No second ComeBack is made here: the client has to ask for the inbox again on its own.
        Assert.True(game.Host.WaitUntil(() => !GameListManager.Instance.IsGameExists("game_one")));
        Assert.Equal(["game_two"], GameListManager.Instance.GameList.Select(entry => entry.GameID));
        game.Host.Advance(0.5);
        // Commands that have been carried out leave the inbox, or they would be carried out again
        // at the next refresh.
        Assert.Empty((await me.Inbox()).Commands);
    }

    [Fact]
    public async Task No_game_is_lost_from_a_list_that_cannot_be_saved_or_that_another_copy_has_changed()
    {
        var (me, friend) = (await Start(), await server.SignUp());
        Games.GameLoaded = true;
        await friend.Save("gameBlob", Round(friend, me, "kept", 2, "MODE_PLAYBACK"));
        await Tell(friend, me, "AddGame", "kept");
        // The game arrives while the list cannot be stored. After the restart it must still turn
        // up, so the invitation may not be lost before the list that replaces it is saved.
        game.Line.Choose = request => request.StartsWith("PUT") && request.Contains("gameListBlob")
            ? Fault.Error
            : null;
        ComeBack();
        game.Line.Choose = _ => null;
        Assert.True(game.Start(me));
        Assert.Equal(["game_kept"], GameListManager.Instance.GameList.Select(entry => entry.GameID));

        game.Play(async () =>
        {
            // A second copy is loaded, extended and saved, which leaves the client's own list
            // behind the server's. Creating a game then has to add to the newer list instead of
            // writing over it, so all three games are expected.
            var copy = await BlobManager.LoadGameListBlob(new(new(me.Id), create: true));
            copy.AddGame(me.Id, friend.Id, "elsewhere", updateIfExists: false);
            return await BlobManager.SaveGameListBlob(copy);
        });
        var created = game.Play(() => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.FinishErrands();
        var stored = game.Play(() => BlobManager.LoadGameListBlob(new(new(me.Id), create: true)));
        Assert.Equal(["game_kept", "game_elsewhere", created.GameListEntry!.GameID],
            stored.Data.GameList.Select(entry => entry.GameID));
    }

    /// <summary>A game of a friend's in which it is the player's turn.</summary>
    async Task<(Player Me, Player Friend, GameBlob Round)> StartRound(string id, string mode = "MODE_WORD_SELECTION")
    {
        var (me, friend) = (await Start(), await server.SignUp());
        Games.GameLoaded = true;
        await friend.Save("gameBlob", Round(friend, me, id, 2, mode));
        await Tell(friend, me, "AddGame", id);
        ComeBack();
        // This is the object in the client's cache, not a copy. What a test changes in it is what
        // the client goes on with.
        return (me, friend, Games.GameCache["game_" + id]);
    }

    /// <summary>
    /// Ends the player's turn in memory only; the caller has to save it. The time of the last move
    /// goes from the 5 written by Round to 6, so the passed round is the later one.
    /// </summary>
    static void Pass(GameBlob round)
    {
        round.SwitchTurn();
        round.UpdateGameMode();
        round.Data.LastMoveTime++;
    }

    /// <summary>The invitation may have been read before the game was ended here.</summary>
    [Fact]
    public async Task Nobody_is_led_back_into_a_game_that_he_is_ending()
    {
        var (me, friend, round) = await StartRound("ending");
        game.HoldNext(request => request.StartsWith("DELETE"));
        game.Do(() => GameListManager.Instance.DeleteGame(round.GameId, isGameAlreadyDeleted: false));
        // Only once the request is held is the deletion known to be under way. The invitation is
        // then read in the time between the decision to end the game and the server's answer.
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        await Tell(friend, me, "AddGame", "ending");
        game.Play(() => Games.BringUpToDate(withOwnRecords: false));
        Assert.False(GameListManager.Instance.IsGameExists(round.GameId));
        game.LetGo();
    }

    /// <summary>He lit one here as the line went, and another one at his other computer, in the same guess.</summary>
    [Fact]
    public async Task What_was_bombed_at_two_computers_is_in_the_turn()
    {
        var (_, _, here) = await StartRound("bombed", "MODE_GUESSING");
        GameBlob Load() => game.Play(() => BlobManager.LoadGameBlob(here.Owner, here.GameId, create: false));
        // Loaded from the server as a second copy and saved first, so the round held here is out
        // of date when its turn comes. Its save must join the places: 0 from there and 2 from
        // here, not 2 alone.
        var there = Load();
        there.Data.AddBombedPlaces([0]);
        Assert.False(game.Play(() => Games.SaveTurn(there)).HasError);
        here.Data.AddBombedPlaces([2]);
        Assert.False(game.Play(() => Games.SaveTurn(here)).HasError);
        Assert.Equal([0, 2], Load().Data.GetBombedPlaces().Order());
    }

    /// <summary>With the longest names, these are more than the server takes at once.</summary>
    [Fact]
    public async Task Games_that_others_have_begun_keep_nobody_from_his_own()
    {
        var (me, friend, _) = await StartRound("own");
        // None of these has a record on the server. At 100 characters each, 700 ids come to 70,000
        // characters, and the one real game is added after them, so it is missing if only a first
        // portion is asked for.
        for (var i = 0; i < 700; i++)
            GameListManager.Instance.AddGame(friend.Id, me.Id, $"{i}".PadLeft(100, 'x'), updateIfExists: false);
        await friend.Save("gameBlob", Round(friend, me, "last", 2, "MODE_PLAYBACK"));
        GameListManager.Instance.AddGame(friend.Id, me.Id, "last", updateIfExists: false);
        // An empty text means that no error was reported.
        Assert.Equal("", game.Play(() => Games.LoadAllGameBlobs()));
        Assert.True(Games.GameCache["game_last"].IsKnown);
    }

    [Theory]
    [InlineData("multiGameBlob")]
    [InlineData("gameBlob")]
    public async Task One_unanswered_request_locks_no_game(string lost)
    {
        var (_, _, round) = await StartRound("locked" + lost);
        // The slash and the end of the path tell the two cases apart: one loses the refresh of all
        // games, the other the save of a turn. Reading a single game continues with its id and is
        // not affected.
        game.Line.Choose = request => request.EndsWith("/" + lost) ? Fault.TimedOut : null;
        ComeBack();
        round.Data.CurrentWord = "DOG";
        // The outcome is not checked, because the save fails in one of the two cases. In both, the
        // word must survive the refresh that follows, and the game must still open.
        game.Play(() => Games.SaveTurn(round));
        game.Line.Choose = _ => null;
        ComeBack();
        Assert.Equal("DOG", round.Data.CurrentWord);
        Assert.True(game.Play(() => Games.StartGame(round.GameId)).IsValid);
    }

    [Fact]
    public async Task A_late_refresh_does_not_undo_a_sent_turn_and_what_has_come_meanwhile_follows_it()
    {
        var (me, friend, round) = await StartRound("late");
        game.HoldNext(request => request.Contains("multiGameBlob"));
        game.Do(() => GameManager.RefreshGames(false));
        // The server has answered by now, with the game as it was before the turn; only the
        // delivery is held back. Passing the turn any earlier would let the answer already contain
        // it.
        Assert.True(game.Host.WaitUntil(() => game.Line.Delivered.IsCompleted));
        Pass(round);
        Assert.False(game.Play(() => Games.SaveTurn(round)).HasError);
        await friend.Save("gameBlob", Round(friend, me, "next", 2, "MODE_PLAYBACK"));
        await Tell(friend, me, "AddGame", "next");
        game.Do(() => GameManager.RefreshGames(false));

        var isUndone = false;
        // Collects over all refreshes. A turn that was undone by one and restored by the next
        // would not show in a single check at the end.
        Games.OnGamesRefreshed += (_, _) => isUndone |= round.IsPlayerTurn;
        game.LetGo();
        Assert.True(game.Host.WaitUntil(() => GameListManager.Instance.IsGameExists("game_next")));
        Assert.False(isUndone);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_lost_answer_neither_hides_nor_erases_the_turn_that_follows(bool isRefreshed)
    {
        var id = "lost" + isRefreshed;
        var (me, friend, round) = await StartRound(id);
        // The server stores the turn but the client hears of a failure, so from here on it holds a
        // version older than the stored one.
        game.Line.Choose = request => request.EndsWith("/gameBlob") ? Fault.AnswerLost : null;
        Pass(round);
        Assert.True(game.Play(() => Games.SaveTurn(round)).HasError);
        game.Line.Choose = _ => null;
        var read = $"blob/gameBlob/gameId/{round.GameId}/ownerId/{friend.Id}";
        var sent = (await friend.Call("GET", read)).Cas(round.GameId, friend.Id);
        var his = (await friend.Save("gameBlob", Round(friend, me, id, 2, "MODE_PLAYBACK", reward: 2), sent))
            .Cas(round.GameId, friend.Id);

        // Two ways of finding out: a refresh, or sending the same turn again. The second has to
        // succeed without writing, since the friend has already answered the turn.
        if (isRefreshed) ComeBack();
        else Assert.False(game.Play(() => Games.SaveTurn(round)).HasError);
        Assert.Equal((true, 2), (round.IsPlayerTurn, round.Data.CurrentWordReward));
        // An unchanged version proves that nothing was written over the friend's answer.
        Assert.Equal(his, (await friend.Call("GET", read)).Cas(round.GameId, friend.Id));
    }

    [Fact]
    public async Task New_words_outlive_a_nudge_though_two_saves_meet_it()
    {
        var (me, friend, round) = await StartRound("nudged");
        var read = $"blob/gameBlob/gameId/{round.GameId}/ownerId/{friend.Id}";
        var version = (await friend.Call("GET", read)).Cas(round.GameId, friend.Id);
        // Stored anew by the friend, the record has a version that the client does not know, so
        // both saves below are refused at first and must read it again.
        await friend.Save("gameBlob", Round(friend, me, "nudged", 2, "MODE_WORD_SELECTION"), version);
        var (reads, writes) = (0, 0);
        // The second save reads the game before the first one has written it again, and hears of it afterwards.
        game.Line.Choose = request =>
        {
            if (!request.Contains("blob/gameBlob")) return null;
            // Writes 1 and 2 are the first attempts of the two saves, and write 3 is the first to
            // follow a new read. It waits until the second read has been answered, so that this
            // answer is certain to be out of date.
            if (request.StartsWith("PUT") && Interlocked.Increment(ref writes) == 3)
                SpinWait.SpinUntil(() => game.Line.Delivered.IsCompleted);
            if (!request.StartsWith("GET") || Interlocked.Increment(ref reads) != 2) return null;
            // HoldNext sets a rule of its own and would replace this one, so the rule marks the
            // call as held itself.
            game.Host.IsCallHeld = true;
            return Fault.AnswerHeld;
        };
        round.Data.UpdateCurrentPlayerRegularWordChoices([1, 2, 3]);
        Task<Outcome[]> saves = null!;
        game.Do(() => saves = Task.WhenAll(Games.SaveTurn(round), Games.SaveTurn(round)));
        // One save has finished at this point while the other still waits for its old answer.
        // Releasing it earlier would lose the order that is being tested.
        Assert.True(game.Host.WaitUntil(() => round.IsStored));
        game.LetGo();
        Assert.True(game.Host.WaitUntil(() => saves.IsCompleted));
        Assert.All(await saves, outcome => Assert.False(outcome.HasError));
        Assert.Equal([1, 2, 3], round.Data.GetCurrentPlayerRegularWordOptions());
    }

    [Fact]
    public async Task A_record_streak_is_published_and_a_list_of_games_outlives_their_removal()
    {
        var (me, friend, round) = await StartRound("streak");
        Engine.Post(() =>
        {
            // No guess of his own has led to the first.
            foreach (var streak in new[] { 5000, 2 }) PlayerManager.Instance.UpdateOverallLongestStreak(streak);
            Pictaro.Social.FinderManager.Instance.UpdateSelfProgress();
        });
        game.Host.Advance(1);
        var document = await friend.Call("GET", $"blob/finderDoc/ownerId/{me.Id}/version/0");
        // The 5000 must not be published, nor keep the 2 that comes after it from counting.
        Assert.Equal(2, (int)document.Json["data"]!["longestStreak"]!);
        // Removing a game changes the list while these ids are being gone through, so they must
        // not be a live view of it.
        foreach (var gameId in GameListManager.Instance.GetGameIdsForPlayerIds([friend.Id]))
            GameListManager.Instance.RemoveGame(gameId);
        Assert.Empty(GameListManager.Instance.GameList);
        // The round is still in hand after its game has left the list. Saving it must not bring it
        // back among the games to play.
        game.Play(() => Games.SaveTurn(round));
        Assert.Empty(Games.GetYourTurnGames());
    }

    /// <summary>
    /// Minimises and restores the window and waits for the refresh this causes. It listens before
    /// the window changes, lest a quick refresh be missed, and gives half a second for what
    /// follows. A refresh counts even when its requests fail, so it can be called with a fault in
    /// force.
    /// </summary>
    void ComeBack()
    {
        var refreshed = 0;
        GamesRefreshed count = (_, _) => refreshed++;
        Games.OnGamesRefreshed += count;
        game.Host.SetMinimised(true);
        game.Host.SetMinimised(false);
        Assert.True(game.Host.WaitUntil(() => refreshed > 0));
        game.Host.Advance(0.5);
        Games.OnGamesRefreshed -= count;
    }
}
