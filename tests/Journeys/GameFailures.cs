/*
 * Drives the whole game without a window against a running server, makes chosen requests fail, and
 * checks what both players are left with. Most of the theories take the same path: sign up two
 * players, Start, Strike to arm the fault, one action through Do or Play, Recover, then assertions
 * on the reloaded game and on the friend's side of the server. Strike and Recover share isStruck
 * and isTold, so Strike has to be armed before the action and Recover has to follow it. The
 * remaining tests set Line.Choose themselves to fail, hold or merely observe requests at a precise
 * moment.
 */
using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>
/// Begins and ends games with trouble for one of the requests. In the end both players must have the game once, or
/// neither, and the other one must have heard of it.
/// </summary>
public sealed class GameFailures(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// For Lost and AnswerLost the first five matching requests fail and the sixth gets through, so
    /// the game has to keep repeating without a restart. The other troubles strike one request and
    /// then cut the whole line.
    /// </summary>
    const int Losses = 5;

    static readonly Trouble[] troubles =
        [Trouble.Lost, Trouble.AnswerLost, Trouble.KilledBefore, Trouble.KilledAfter, Trouble.Away];

    /// <summary>
    /// xUnit builds a new instance of this class for each test case, so the game and the two flags
    /// below start fresh, while the server is shared by the fixture. Tests therefore sign up new
    /// players instead of reusing any.
    /// </summary>
    readonly GameWithoutWindow game = new(server);
    /// <summary>
    /// Written by the line's callback while WaitUntil polls them, hence volatile. isStruck means
    /// the chosen request has met its fault; isTold means a request ending in "message" was let
    /// through. Nothing resets them, so Strike can serve only once per test.
    /// </summary>
    volatile bool isStruck, isTold;

    public static TheoryData<string, Trouble> Beginning =>
        Table("PUT gameBlob", "PUT gameListBlob", "PUT inboxBlob", "POST message");

    /// <summary>
    /// The names are matched against the end of a request, so "gameBlob" does not also strike one
    /// ending in "gameListBlob".
    /// </summary>
    public static TheoryData<string, Trouble> Ending =>
        Table("PUT gameListBlob", "DELETE gameBlob", "PUT inboxBlob", "POST message");

    public static TheoryData<string, Trouble> Telling => Table("PUT inboxBlob", "POST message");

    public static TheoryData<string, Trouble> Taking => Table("PUT gameListBlob", "PUT inboxBlob", "POST message");

    static GameManager Games => GameManager.Instance;
    /// <summary>
    /// Looked up anew at each access, so assertions after Recover see the list of the last start
    /// and not one kept from before.
    /// </summary>
    static IReadOnlyList<GameListEntry> Listed => GameListManager.Instance.GameList;

    public void Dispose() => game.Dispose();

    [Theory, MemberData(nameof(Beginning))]
    public async Task A_new_game_reaches_both_players(string request, Trouble trouble)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Start(me);
        Strike(request, trouble);
        // Do runs one frame and does not wait for the creation to finish; Recover does the
        // waiting.
        game.Do(() => Games.CreateNewGame(friend.Id, "Mia", ""));
        Recover(me, trouble);

        var entry = Assert.Single(Listed);
        // Compares the whole inbox, so an invitation delivered twice by a repeated request fails
        // the test just as a missing one does.
        Assert.Equal([$"CommandType-AddGame:UniqueID-{entry.UniqueID}:SourceUserID-{me.Id}"],
            (await friend.Inbox()).Commands);
        Assert.Equal(GameType.REGULAR_UNSENT, Assert.Single(Games.GetYourTurnGames()).Data.GameType);
    }

    [Theory, MemberData(nameof(Ending))]
    public async Task An_ended_game_is_over_for_both_players(string request, Trouble trouble)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        // The friend's side of the game is played by RawGame directly, and before Start, so that
        // my game finds the round when it loads.
        var round = new RawGame(friend, me);
        await round.Begin();
        Start(me);
        Strike(request, trouble);
        // Play waits for the task and rethrows its exception, so the deletion has to complete
        // normally even though one of its requests is struck.
        game.Play(() => GameListManager.Instance.DeleteGame(round.Id, isGameAlreadyDeleted: false));
        Recover(me, trouble);

        Assert.Empty(Listed);
        Assert.Null(await round.Stored());
        // Commands carry the id without its prefix: "game_abc" would appear as "abc".
        Assert.Equal([$"CommandType-DeleteGame:UniqueID-{round.Id["game_".Length..]}:SourceUserID-{me.Id}"],
            (await friend.Inbox()).Commands);
    }

    [Theory, MemberData(nameof(Telling))]
    public async Task A_block_holds_for_both_players(string request, Trouble trouble)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(friend, me);
        await round.Begin();
        Start(me);
        Strike(request, trouble);
        game.Do(() => FriendManager.Instance.Block(friend.Id));
        Recover(me, trouble);
        // isTold only proves that some message went out. A block also ends the shared game, so the
        // remaining errands are finished before the friend's inbox is read.
        game.FinishErrands();

        Assert.Equal([friend.Id], FriendManager.Instance.GetAllBlockedPlayerIds());
        Assert.Empty(Listed);
        Assert.Null(await round.Stored());
        // Contains instead of an exact list, because the end of the game may leave its own command
        // beside this one.
        Assert.Contains((await friend.Inbox()).Commands, command => command.StartsWith("CommandType-BlockedBy:"));
    }

    [Theory, MemberData(nameof(Taking))]
    public async Task A_drawing_that_was_taken_is_a_game_of_both_players(string request, Trouble trouble)
    {
        var (me, drawer) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(drawer, me);
        await round.Offer();
        Start(me);
        Strike(request, trouble);
        game.Do(() => GameAssignmentHandler.Instance.AssignCurrentPlayerToGame(
            round.Id, new() { PlayerID = drawer.Id }, GameSource.QUICKMATCH));
        Recover(me, trouble);
        game.FinishErrands();

        // Assert.Single is evaluated first, so Listed[0] is reached only when there is exactly one
        // entry.
        Assert.Equal((round.Id, drawer.Id), (Assert.Single(Listed).GameID, Listed[0].Creator));
        Assert.Equal(me.Id, (await round.Stored())!.Players[1].PlayerId);
        Assert.Contains(
            (await drawer.Inbox()).Commands, command => command.StartsWith("CommandType-UpdateAndReassignGame:"));
    }

    /// <summary>
    /// A power cut between a request and the note of it would leave the other player with half of the truth.
    /// </summary>
    [Theory]
    [InlineData("PUT gameBlob", ErrandKind.BeginGame)]
    [InlineData("PUT gameBlob", ErrandKind.TellOfGame)]
    [InlineData("PUT gameListBlob", ErrandKind.EndGame)]
    [InlineData("PUT blockList", ErrandKind.TellOfBlock)]
    public async Task What_others_have_to_hear_of_is_on_the_disk_before_it_happens(string request, ErrandKind kind)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(friend, me);
        await round.Begin();
        await round.Draw(friend);
        Start(me);
        // Null until the request has been seen, then whether the note was on the disk at that
        // moment.
        bool? isNoted = null;
        game.Line.Choose = asked =>
        {
            // Runs while the request is being made, so the file shows what was saved before it.
            // Because of ??= only the first match counts; a note written later cannot turn false
            // into true. Nothing is made to fail here, as the callback returns null for all
            // requests.
            if (asked.StartsWith(request.Split(' ')[0]) && asked.Contains(request.Split(' ')[1]))
                isNoted ??= File.ReadAllText(Path.Combine(Engine.DataFolder, "preferences.json")).Contains($"{kind}");
            return null;
        };
        game.Do(() =>
        {
            _ = Begin();
            // Whatever does not wait for the disk is out before the frame ends.
            Thread.Sleep(200);
        });
        Assert.True(game.Host.WaitUntil(() => isNoted != null));
        Assert.True(isNoted);

        // The task is dropped by the caller, since only the order of note and request matters.
        // TellOfGame needs the round in the cache, which is why it was begun and drawn before
        // Start.
        Task Begin() => kind switch
        {
            ErrandKind.BeginGame => Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH),
            ErrandKind.TellOfGame => Games.PassTurn(Games.GetGameFromCache(round.Id)!),
            ErrandKind.EndGame => GameListManager.Instance.DeleteGame(round.Id, isGameAlreadyDeleted: false),
            _ => FriendManager.Instance.Block(friend.Id),
        };
    }

    /// <summary>Earlier versions kept no errands: the next start of the turn was their second try.</summary>
    [Fact]
    public async Task A_game_whose_invitation_an_earlier_version_has_lost_reaches_the_other_player()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Start(me);
        // Builds by hand the state to be healed: a list entry and a stored game, with no errand
        // and no command in the friend's inbox.
        var entry = GameListManager.Instance.AddGame(me.Id, friend.Id, $"unsent{me.Id}", updateIfExists: false);
        var data = new GameData(entry.GameID)
        {
            Creator = me.Id,
            CurrentPlayer = TurnPlayer.PlayerOne,
            GameMode = GameMode.MODE_WORD_SELECTION,
            GameType = GameType.REGULAR_UNSENT,
            Players = [new() { PlayerId = me.Id }, new() { PlayerId = friend.Id }],
        };
        game.Play(() => BlobManager.SaveGameBlob(new(data, new(me.Id), entry.GameID, create: true)));
        game.Play(GameListManager.Instance.SaveBlob);
        Start(me);
        // Guards the premise: the restart alone has sent nothing, so the command found at the end
        // must come from starting the turn.
        Assert.Empty((await friend.Inbox()).Commands);
        game.Do(() => Games.StartYourTurnGame(entry.GameID, friend.Id, "Mia", ""));
        Assert.True(game.Host.WaitUntil(() => Shows("WordMenu/Words/Word0")));
        game.FinishErrands();
        Assert.Equal([$"CommandType-AddGame:UniqueID-{entry.UniqueID}:SourceUserID-{me.Id}"],
            (await friend.Inbox()).Commands);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task An_ended_game_does_not_come_back_by_its_old_invitation(bool isRestarted)
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(friend, me);
        await round.Begin();
        // Set before Start, because loading clears the inbox. With the DELETE cut, the old
        // invitation stays on the server and can be read again after the game has ended.
        game.Line.Choose = request => request.StartsWith("DELETE") && request.EndsWith("inboxBlob") ? Fault.Cut : null;
        Start(me);
        game.Play(() => GameListManager.Instance.DeleteGame(round.Id, isGameAlreadyDeleted: false));
        game.Host.Advance(5);
        // With the restart, knowledge of the ended game has to survive outside memory; without it,
        // the running program has to remember. The DELETE still fails during this second start.
        if (isRestarted) Start(me);
        game.Line.Choose = _ => null;
        game.Host.Advance(60);
        game.Do(() => GameManager.RefreshGames(true));
        game.Host.Advance(5);
        Assert.Empty(Listed);
    }

    [Fact]
    public async Task A_refresh_that_lacks_only_the_wallet_is_repeated()
    {
        var me = await server.SignUp();
        Start(me);
        // Bought after Start, so the first load cannot have brought the new count already.
        await me.Act("on_purchase/bombs", "bombs_3", "0");
        game.Line.Choose = request =>
            request.StartsWith("GET") && request.Contains("securePlayerBlob") ? Fault.Cut : null;
        game.Do(() => GameManager.RefreshGames(true));
        game.Host.Advance(5);
        game.Line.Choose = _ => null;
        // RefreshGames is not called again: the bombs can arrive only if the game itself repeats
        // the part that failed.
        game.Host.Advance(60);
        Assert.Equal(8, PlayerManager.Instance.Bombs);
    }

    /// <summary>The chosen word cannot be saved while the new game is still being made known.</summary>
    [Fact]
    public async Task A_new_game_is_not_thrown_away_under_the_pen()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Start(me);
        // Counts the lookups of the friend. The first times out, the second has its answer held,
        // and later ones pass. From the second on, PUTs of the game fail, so the chosen word
        // cannot be saved, while a PUT made before that goes through.
        var asked = 0;
        game.Line.Choose = request =>
        {
            if (request.StartsWith("PUT") && request.EndsWith("gameBlob")) return asked > 1 ? Fault.Error : null;
            if (!request.Contains($"finderDoc/ownerId/{friend.Id}") || ++asked > 2) return null;
            game.Host.IsCallHeld = asked == 2;
            return asked == 1 ? Fault.TimedOut : Fault.AnswerHeld;
        };
        game.Do(() => Games.CreateNewGame(friend.Id, "Mia", ""));
        // Waits for both conditions, so that the word is clicked exactly while the second lookup
        // is still unanswered.
        Assert.True(game.Host.WaitUntil(() => asked == 2 && Shows("WordMenu/Words/Word0")));
        game.Click("WordMenu/Words/Word0");
        game.LetGo();
        game.Host.Advance(5);
        game.Line.Choose = _ => null;
        game.Host.Advance(10);
        // The game must still be listed after the failed save, and the friend must have been
        // invited once, not once per attempt.
        Assert.Equal(friend.Id, Assert.Single(Listed).OpponentID);
        Assert.Single((await friend.Inbox()).Commands);
    }

    [Fact]
    public async Task An_offered_copy_of_a_drawing_keeps_its_word_however_quick_the_opponent_is()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Start(me);
        game.Do(() => _ = Open());
        game.Click("WordMenu/Words/Word0");
        Assert.True(game.Host.WaitUntil(() => !Shows("WordSelectPopup") && !Shows("DandGCoverPopup")));
        game.Host.Drag(0.1, new(200, 700), new(800, 700));
        var round = Games.GameCache.Values.Single();
        // Kept before sending, because the round itself is overwritten below.
        var word = round.Data.CurrentWord;
        game.Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => round is { IsPlayerTurn: false, IsStored: true }));
        // Stands for an opponent who moves on before the copies are made: copies taken from the
        // live round now would carry "OTHER" and the guessing mode.
        game.Do(() => (round.Data.CurrentWord, round.GameMode) = ("OTHER", GameMode.MODE_GUESSING));
        // Three is the round plus two copies.
        Assert.True(game.Host.WaitUntil(() => Games.GameCache.Count == 3, 30));
        Assert.All(Games.GameCache.Values.Where(copy => copy != round),
            copy => Assert.Equal((word, GameMode.MODE_PLAYBACK), (copy.Data.CurrentWord, copy.GameMode)));

        async Task Open()
        {
            var info = await Games.CreateGame(friend.Id, GameType.REGULAR, GameSource.QUICKMATCH);
            await Games.OnGameAvailable(info, "Mia", createGameClones: true);
        }
    }

    [Fact]
    public async Task The_end_of_a_game_disturbs_only_who_is_in_it()
    {
        var (me, mia, finn) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        var round = new RawGame(mia, me);
        await round.Begin();
        await round.Draw(mia);
        Start(me);
        game.Do(() => Games.StartYourTurnGame(round.Id, mia.Id, "Mia", ""));
        Assert.True(game.Host.WaitUntil(() => Shows("GuessingScreen")));
        game.Do(() => GameStateManager.Home());
        game.Do(() => Games.CreateNewGame(finn.Id, "Finn", ""));
        Assert.True(game.Host.WaitUntil(() => Shows("DrawingScreen")));
        var newest = GameListManager.Instance.GetGameIdWithPlayer(finn.Id)!;
        // The order matters: mia's game ends first, while finn's is open on the drawing screen,
        // and must not raise the popup. Then finn's ends and must.
        foreach (var (other, id) in new[] { (mia, round.Id), (finn, newest) })
        {
            await GamesJourney.Tell(other, me, "DeleteGame", id["game_".Length..]);
            game.Do(() => GameManager.RefreshGames(false));
            Assert.True(game.Host.WaitUntil(() => !GameListManager.Instance.IsGameExists(id)));
            game.Host.Advance(1);
            Assert.Equal(other == finn, Shows("GameAlreadyDeleted"));
        }
        // The turn is over with it, nothing comes in front of it, and also the back key leads home.
        Assert.Equal((true, false), (GameStateManager.Instance.Current<GameStateHome>(), Shows("WordSelectPopup")));
        // Shown while GameAlreadyDeleted is still open. The assertion after Escape expects it to
        // have waited behind and to appear only once the first is closed.
        game.Do(() => PopupManager.Instance.Show("generic_info", ["Drawing sent!", "Okay"]));
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        Assert.Equal((false, true), (Shows("GameAlreadyDeleted"), Shows("GenericInfoPopup")));
    }

    /// <summary>It gives way to a game that cannot be opened, and there is nothing left to do on it.</summary>
    [Fact]
    public async Task Nobody_is_left_on_a_drawing_that_was_sent()
    {
        var (me, mia) = (await server.SignUp(), await server.SignUp());
        Start(me);
        game.Do(() => Games.CreateNewGame(mia.Id, "Mia", ""));
        game.Click("WordMenu/Words/Word0");
        Assert.True(game.Host.WaitUntil(() => !Shows("WordSelectPopup") && !Shows("DandGCoverPopup")));
        game.Host.Drag(0.1, new(200, 700), new(800, 700));
        // A second game arrives in the middle of the drawing, so that there is one to go on to
        // after sending.
        var round = new RawGame(mia, me);
        await round.Begin();
        await round.Draw(mia);
        game.Do(() => GameManager.RefreshGames(false));
        Assert.True(game.Host.WaitUntil(() => Listed.Count == 2));
        game.Click("SendButton/SendButton");
        Assert.True(game.Host.WaitUntil(() => Shows("GenericInfoPopup")));
        // Set only after the drawing was sent, so that just the opening of the next game fails.
        game.Line.Choose = request => request.StartsWith("GET") && request.Contains("drawingBlob") ? Fault.Error : null;
        game.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        Assert.True(game.Host.WaitUntil(() => Shows("InvalidTxBlobUpdatePopup"), 60));
        game.Host.Press(Key.Escape);
        Assert.True(game.Host.WaitUntil(GameStateManager.Instance.Current<GameStateHome>));
    }

    /// <summary>
    /// Pairs each request with each of the five troubles: four requests give 20 cases, two give 10.
    /// </summary>
    static TheoryData<string, Trouble> Table(params string[] requests) =>
        [.. requests.SelectMany(request => troubles.Select(trouble => (request, trouble)))];

    /// <summary>
    /// Fails the test if loading fails, so the line has to let the loading requests through.
    /// Tutorials are marked completed before the home screen is entered.
    /// </summary>
    void Start(Player me)
    {
        Assert.True(game.Start(me));
        BackEndWatch.Start(game.Line.Address);
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        Engine.Post(() => GameStateManager.Home());
        game.Host.Advance(1);
    }

    /// <summary>
    /// Call it after Start, as the requests of loading could otherwise use up the fault. The
    /// request is "METHOD end", split at the space.
    /// </summary>
    void Strike(string request, Trouble trouble)
    {
        var (method, end) = (request.Split(' ')[0], request.Split(' ')[1]);
        var losses = Losses;
        game.Line.Choose = asked =>
        {
            // After a kill or while away nothing gets through any more, whatever the request,
            // until Recover replaces this callback.
            if (isStruck && trouble is not (Trouble.Lost or Trouble.AnswerLost)) return Fault.Cut;
            // The countdown comes last in the condition, so only matching requests use it up: 5
            // becomes 4, 3, 2, 1, 0, which are five hits, and then -1 lets the sixth pass.
            var isMeant = asked.StartsWith(method) && asked.EndsWith(end) && Interlocked.Decrement(ref losses) >= 0;
            if (!isMeant)
            {
                isTold |= asked.EndsWith("message");
                return null;
            }
            isStruck = true;
            // KilledBefore and KilledAfter differ only in this fault; Recover treats them alike.
            return trouble is Trouble.AnswerLost or Trouble.KilledAfter ? Fault.AnswerLost : Fault.Cut;
        };
    }

    /// <summary>
    /// Brings the game from the struck request to a state that can be checked. Lost and AnswerLost
    /// must heal by repeating, Away once the line is mended, and the killed ones by a new start.
    /// </summary>
    void Recover(Player me, Trouble trouble)
    {
        Assert.True(game.Host.WaitUntil(() => isStruck, 30));
        var isKilled = trouble is Trouble.KilledBefore or Trouble.KilledAfter;
        if (isKilled) Scene.Load(Bootstrap.StageName);
        // What the kit still repeats for a dead program must not get through.
        if (isKilled || trouble == Trouble.Away) game.Host.Advance(60);
        // Comes before the restart, since Start demands that everything loads.
        if (isKilled || trouble == Trouble.Away) Mend();
        if (isKilled) Start(me);
        Assert.True(game.Host.WaitUntil(() => isTold, 120));
        game.Host.Advance(5);
        // What counts is what the next start finds.
        Start(me);

        // Has to go on watching for the message, because the callback it replaces was the one that
        // set isTold.
        void Mend() => game.Line.Choose = asked =>
        {
            isTold |= asked.EndsWith("message");
            return null;
        };
    }
}
