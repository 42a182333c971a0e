/*
 * Drives the game without a window against a running server and sets faults on its line to see
 * what a start survives. Invite stores a game and its inbox line as another player's game would,
 * Line.Choose picks a fault or null for each request, and Start tells whether loading succeeded.
 * What was kept is then read from GameManager or asked of the server. A choice stays in force
 * until the next one is set, so a test that wants a working line again has to set it back.
 */
using Backend.Tests;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>From a session to everything loaded, with a line that fails in every way at every record.</summary>
public sealed class StartUpJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    /// <summary>Somebody else's first game with the player, as that one's game would store it.</summary>
    static async Task Invite(Player from, Player to, string id)
    {
        // The game is stored before the inbox line that names it, so whoever reads the line finds
        // the game. CurrentPlayer 2 is the second of the Players, the invited one, which is why
        // the game counts among his turns.
        await from.Save("gameBlob", $$"""
            {"Creator":{{from.Id}},"CurrentPlayer":2,"GameId":"game_{{id}}","GameMode":"MODE_PLAYBACK","CurrentWord":"CAT","Players":[{"PlayerId":{{from.Id}}},{"PlayerId":{{to.Id}}}]}
            """);
        await from.Save(
            "inboxBlob", $$"""{"Creator":{{to.Id}},"Commands":"CommandType-AddGame:UniqueID-{{id}}:SourceUserID-1"}""");
    }

    [Fact]
    public void Who_cannot_begin_because_the_disk_is_full_is_told_so()
    {
        var screen = new PlayingHere(game.Host);
        server.FillDisk();
        Assert.True(game.Host.WaitUntil(() => GameWithoutWindow.Shows("LoadingScreen")
            && screen.Texts("LoadingScreen/Error") is [var reason] && reason == Texts.T("Disk_Full"), 60));
        // Nothing starts the game anew here: once the disk has room, the loading screen has to go
        // by itself.
        server.EmptyDisk();
        Assert.True(game.Host.WaitUntil(() => !GameWithoutWindow.Shows("LoadingScreen"), 60));
    }

    [Theory]
    [InlineData(Fault.AnswerHeld)]
    [InlineData(Fault.Error)]
    public async Task Nobody_waits_for_the_list_of_whom_he_has_blocked(Fault fault)
    {
        // The pest has a game with the player and the bore has none, so the late list has to work
        // on a game that is already loaded as well as on one that is just being created.
        var (me, pest, bore) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        await Invite(pest, me, $"pest{fault}");
        await GamesJourney.Tell(await server.SignUp(), me, "BlockedBy", $"{me.Id}_block");
        var blocked = Player.Base64($$"""
            [{"playerId":{{pest.Id}},"isGameDataDeleted":true},{"playerId":{{bore.Id}},"isGameDataDeleted":true}]
            """);
        await me.Send("POST", $"storage/v1/app/1/blob/blockList/user/{me.Id}",
            $$$"""{"payload":{"ttl":0,"value":"{{{blocked}}}"}}""");
        // The first letter is left out so that both blockList and BlockList are caught. A held
        // answer also needs IsCallHeld, which LetGo below is there to end.
        game.Line.Choose = request =>
        {
            if (!request.Contains("lockList")) return null;
            game.Host.IsCallHeld = fault == Fault.AnswerHeld;
            return fault;
        };
        var began = Engine.RealTime;
        Assert.True(game.Start(me));
        Assert.InRange(Engine.RealTime - began, 0, 5);
        // The list has not come through yet, so the pest's game is still offered, and a game with
        // the bore can still be begun.
        Assert.Single(GameManager.Instance.GetYourTurnGames());
        game.ReachHome();
        game.Do(() => GameManager.Instance.CreateNewGame(bore.Id, "", ""));
        Assert.True(game.Host.WaitUntil(() => GameWithoutWindow.Shows("WordSelectPopup")));
        // From here the list can arrive. The pest's game has to vanish from the turns, and the
        // open choice of a word for the bore has to end in the popup about a deleted game.
        game.Line.Choose = _ => null;
        game.LetGo();
        Assert.True(game.Host.WaitUntil(() => !GameManager.Instance.GetYourTurnGames().Any()));
        Assert.True(PopupManager.Instance.IsPopUpActive("gameAlreadyDeleted"));
    }

    /// <summary>The line by which he would have heard of it may have come later than his games.</summary>
    [Fact]
    public async Task What_others_do_while_a_player_is_still_loading_is_there_when_he_comes_home()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        await Invite(friend, me, "early");
        var isLate = false;
        // The second invitation is stored just when the game asks for its games, after loading has
        // begun. Wait holds that request back until the invitation is complete, and isLate keeps
        // later requests from inviting again.
        game.Line.Choose = request =>
        {
            if (isLate || !request.Contains("multiGameBlob")) return null;
            isLate = true;
            Invite(friend, me, "late").Wait();
            return null;
        };
        Assert.True(game.Start(me));
        game.ReachHome();
        Assert.True(isLate);
        Assert.True(game.Host.WaitUntil(() => GameManager.Instance.GetYourTurnGames().Count() == 2));
    }

    [Fact]
    public async Task Whatever_fails_at_the_start_nothing_stored_is_lost()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        await Invite(friend, me, "first");
        Assert.True(game.Start(me));
        Assert.Equal(["game_first"], GameManager.Instance.GetYourTurnGames().Select(round => round.GameId));
        game.Host.Advance(0.1); // nobody waits for the inbox to be emptied
        Assert.Equal("",
            (await me.Call("GET", "blob/inboxBlob")).Entry("inbox", me.Id)["data"]!["blob"]!.GetValue<string>());

        await Invite(friend, me, "second");
        var (list, inbox) = (await Stored("gameListBlob"), await Stored("inboxBlob"));
        // Five paths with five faults make 25 starts. Each has to fail and leave the inbox as it
        // was, since its line is the only hint at the second game.
        foreach (var path in new[] { "gameListBlob", "inboxBlob", "assignments", "multiGameBlob", "b" })
        foreach (var fault in new[] { Fault.Error, Fault.TimedOut, Fault.Damaged, Fault.AnswerLost, Fault.Cut })
        {
            // The end of the request is compared, so the path b also catches those that end in
            // Blob.
            game.Line.Choose = request => !request.Contains("cvis") && request.EndsWith(path, StringComparison.Ordinal)
                ? fault
                : null;
            Assert.False(game.Start(me), $"{fault} {path}");
            Assert.Equal(inbox, await Stored("inboxBlob"));
        }
        // A slow line is no failure: the start has to succeed and take in the second game, which
        // changes the stored list.
        game.Line.Choose = _ => Fault.Slow;
        Assert.True(game.Start(me));
        game.Line.Choose = _ => null;
        Assert.Equal(["game_first", "game_second"],
            GameManager.Instance.GetYourTurnGames().Select(round => round.GameId).Order());
        Assert.NotEqual(list, await Stored("gameListBlob"));

        // This goes through the player and not through the game's line, so it still reads the
        // inbox while the inbox fault is in force.
        async Task<string> Stored(string record) => (await me.Call("GET", "blob/" + record)).Decoded;
    }
}
