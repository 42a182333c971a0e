/*
 * Plays the game without a window against a running server, while friends and strangers act on the
 * same server through plain requests. It covers blocks, inbox commands, live signals, player
 * searches and the player's own document. Another player first stores something, such as a game or
 * an inbox command, and may then send a signal that makes the game look. The tests advance the
 * game's host through Play, Do and WaitUntil, and use game.Line to fail, hold or forge single
 * requests. What the game believes is then compared with what the server holds, often after
 * another start.
 */
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;
using Backend.Tests;
using Pictaro.Economy;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;

namespace Journeys.Tests;

/// <summary>What the player has to do with others, who take part by requests of their own.</summary>
public sealed class SocialJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    static FriendManager Friends => FriendManager.Instance;
    static FinderManager Finder => FinderManager.Instance;

    /// <summary>
    /// Leaves a command in the receiver's inbox without any signal, so a running game does not hear
    /// of it by this alone. Both ids in the text are the receiver's; who sent it follows from the
    /// account that makes the request.
    /// </summary>
    static Task<Answer> Tell(Player from, Player to, string command, string id) =>
        from.Save("inboxBlob",
            $$"""{"Creator":{{to.Id}},"Commands":"CommandType-{{command}}:UniqueID-{{id}}:SourceUserID-{{to.Id}}"}""");

    static async Task PlayWith(Player from, Player to, string id)
    {
        // The game is stored before the command that names it, so whoever reads the inbox finds
        // the game there. An id of "pest" gives "game_pest".
        await from.Save("gameBlob", $$"""{"Creator":{{from.Id}},"CurrentPlayer":2,"GameId":"game_{{id}}","GameMode":"MODE_PLAYBACK","CurrentWord":"CAT","Players":[{"PlayerId":{{from.Id}}},{"PlayerId":{{to.Id}}}]}""");
        await Tell(from, to, "AddGame", id);
    }

    /// <summary>
    /// Joining brings the receiver into the conversation, and the message then reaches him live.
    /// False means that the server refused one of the two; after a refused join no message is sent.
    /// </summary>
    async Task<bool> Signal(Player from, Player to, string conversation, string type)
    {
        var joined = await from.Send("POST", "conversation/join",
            $$"""{"id":"{{conversation}}","accessType":"private","ttl":99,"subscribers":["{{to.Id}}"]}""");
        // The space between the last two braces is needed: in this kind of string two in a row
        // would be read as the end of an inserted value.
        return joined.Status == 200 && (await from.Send("POST", "conversation/message", $$"""{"id":"{{conversation}}","text":"","meta":{"MessageType":"{{type}}"} }""")).Status == 200;
    }

    /// <summary>As another game does it.</summary>
    async Task Block(Player from, Player to)
    {
        // The command has to be stored first, because the signal only makes the game read its
        // inbox. The conversation is named after both players, as in "12_block_34", blocker first.
        await Tell(from, to, "BlockedBy", $"{to.Id}_block");
        Assert.True(await Signal(from, to, $"{from.Id}_block_{to.Id}", "BlockedMe"));
    }

    async Task UnBlock(Player from, Player to)
    {
        await Tell(from, to, "UnBlockedBy", $"{to.Id}_unBlock");
        Assert.True(await Signal(from, to, $"{from.Id}_unBlock_{to.Id}", "UnBlockedMe"));
    }

    /// <summary>
    /// Built anew at each call, so a test can compare it before and after without holding an old
    /// list.
    /// </summary>
    static string[] Games => [.. GameListManager.Instance.GameList.Select(entry => entry.GameID)];

    [Fact]
    public async Task A_flood_of_signals_is_one_refresh_and_then_another()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Assert.True(game.Start(me));
        game.ReachHome();
        // Whoever comes in has a look by himself.
        game.Host.Advance(3);
        var requests = new List<string>();
        game.Line.Choose = request =>
        {
            // Requests may come from other threads, hence the lock. Returning null lets the
            // request through untouched.
            lock (requests) requests.Add(request);
            return null;
        };
        await PlayWith(friend, me, "flood");
        // All signals come in one step of the game, each from a different sender, so they cannot
        // be merged by sender.
        game.Do(() =>
        {
            for (var sender = 1; sender <= 20_000; sender++)
                ConversationManager.Instance.HandleChatMessageReceived(null, new("x", new(
                    1, new(sender), default, "", new() { ["MessageType"] = "GameUpdate" })));
        });
        Assert.True(game.Host.WaitUntil(() => Games.Contains("game_flood")));
        // Leaves time for the second refresh, and for any third one that should not come.
        game.Host.Advance(5);
        // The first signal starts a refresh, and all that come while it runs add up to one more:
        // 20,000 signals, two looks into the inbox.
        Assert.Equal(2, requests.Count(request => request.Contains("inboxBlob") && request.StartsWith("GET")));
        Assert.InRange(requests.Count, 2, 200);
    }

    [Fact]
    public async Task A_block_that_was_taken_back_does_not_return_where_it_is_stored_late()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Assert.True(game.Start(me));
        game.ReachHome();
        // The other computer has heard of both by then.
        var isStoredThere = false;
        game.Line.Choose = request =>
        {
            // Acts on the first attempt to store the list and then lets that request go on. By
            // then the stored list is another one with another cas, so the game is writing on
            // outdated knowledge.
            if (isStoredThere || !request.StartsWith("PUT") || !request.Contains("opponentBlockList")) return null;
            isStoredThere = true;
            RunningServer.Sql(server.DataFile, $"""
                UPDATE records SET value = '' WHERE owner = {me.Id} AND name = 'inbox';
                UPDATE records SET value = ',', cas = 999 WHERE owner = {me.Id} AND name = 'opponentBlockListData'
                """);
            return null;
        };
        await Block(friend, me);
        Assert.True(game.Host.WaitUntil(() => isStoredThere));
        game.Host.Advance(5);
        // The game must give way to the stored list instead of putting its own older block back.
        Assert.False(Friends.IsFriendBlocked(friend.Id));

        // A block that really is new counts again, so the friend has not been exempted for good.
        await Block(friend, me);
        Assert.True(game.Host.WaitUntil(() => Friends.IsFriendBlocked(friend.Id)));
    }

    [Fact]
    public async Task Blocks_end_games_and_stay_whoever_else_writes()
    {
        var (me, pest, other, liar) =
            (await server.SignUp(), await server.SignUp(), await server.SignUp(), await server.SignUp());
        await PlayWith(pest, me, "pest");
        await PlayWith(other, me, "other");
        // The liar has no part in this game, and his command must not remove it: both games are
        // listed after the start.
        await Tell(liar, me, "DeleteGame", "other");
        Assert.True(game.Start(me));
        Assert.True(game.Host.WaitUntil(() => Pictaro.App.Game.Cvk.Palvin.IsAuthenticated));
        Assert.Equal(["game_other", "game_pest"], Games.Order());

        // Another copy of the game blocks somebody in the meantime.
        Assert.True(game.Play(async () =>
        {
            // Writes past FriendManager, which therefore knows nothing of 77 when it stores its
            // own block next. That save has to keep 77.
            var copy = await BlobManager.Instance.LoadBlob(new BlockListBlob(new(me.Id), create: true));
            copy.Data.AddPlayerId(77, true);
            return !(await BlobManager.Instance.SaveBlob(copy)).HasError;
        }));
        Assert.True(game.Play(() => Friends.Block(pest.Id)));
        Assert.Equal(["game_other"], Games);
        // An id of 0 counts as blocked, although nobody has put it on a list.
        Assert.Equal((true, true, true, false),
            (Friends.IsFriendBlocked(pest.Id), Friends.IsFriendBlocked(77), Friends.IsFriendBlocked(0),
                Friends.IsFriendBlocked(other.Id)));
        // Pest is told by a later errand, not by the time Block has returned, so that must be
        // finished before his inbox is read.
        game.FinishErrands();
        Assert.True(await IsToldOfBlock(pest));

        // Nobody speaks of a block for somebody else.
        Assert.False(await Signal(liar, me, $"{other.Id}_block_{me.Id}", "BlockedMe"));
        Assert.False(await Signal(liar, me, "game_other", "BlockedMe"));
        // The server lets this one pass, but with no command in the inbox it blocks nobody, as the
        // check on the liar below shows.
        Assert.True(await Signal(liar, me, "anything", "BlockedMe"));
        await Block(other, me);
        Assert.True(game.Host.WaitUntil(() => Friends.IsFriendBlocked(other.Id) && Games.Length == 0));
        Assert.False(Friends.IsFriendBlocked(liar.Id));
        // Another copy hears that he takes it back, and this one only that he has blocked again.
        Assert.True(game.Play(async () =>
        {
            var copy = await BlobManager.Instance.LoadBlob(new OpponentBlockListBlob(new(me.Id), create: true));
            copy.Data.RemovePlayerId(other.Id);
            return !(await BlobManager.Instance.SaveBlob(copy)).HasError;
        }));
        await Block(other, me);
        game.Host.Advance(5);
        // Sent without a signal, so it is the next start that finds it in the inbox.
        await Tell(liar, me, "BlockedBy", "x");

        Assert.True(game.Start(me));
        // First those the player has blocked himself, 77 and pest, then those who have blocked
        // him.
        Assert.Equal([77, pest.Id, other.Id, liar.Id], Friends.GetAllBlockedPlayerIds());
        Assert.True(game.Play(() => Friends.UnBlock(pest.Id)));
        // Signals sent before the live connection is back would have no listener.
        Assert.True(game.Host.WaitUntil(() => Pictaro.App.Game.Cvk.Palvin.IsAuthenticated));
        // He changes his mind faster than his signals are heeded.
        await UnBlock(other, me);
        await Block(other, me);
        await UnBlock(other, me);
        await Block(other, me);
        // Both signals of a kind look alike, so what counts is the last word in the inbox, here a
        // block.
        game.Host.Advance(5);
        Assert.True(Friends.IsFriendBlocked(other.Id));
        await UnBlock(other, me);
        Assert.True(game.Host.WaitUntil(() => !Friends.IsFriendBlocked(other.Id)));
        // Another start shows that the lists were stored like this, and not just remembered.
        Assert.True(game.Start(me));
        Assert.Equal([77, liar.Id], Friends.GetAllBlockedPlayerIds());
    }

    [Fact]
    public async Task Of_a_block_that_was_taken_back_while_the_game_was_closed_nothing_is_left()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        await PlayWith(friend, me, "since");
        Assert.True(game.Start(me));
        // Both commands wait in the inbox together and are read in one go at the next start. The
        // block must not take effect on the way, or the game would be gone.
        await Tell(friend, me, "BlockedBy", "x");
        await Tell(friend, me, "UnBlockedBy", "x");
        Assert.True(game.Start(me));
        Assert.Equal(["game_since"], Games);
        Assert.Empty(Friends.GetAllBlockedPlayerIds());

        await Tell(friend, me, "BlockedBy", "x");
        Assert.True(game.Start(me));
        Assert.Equal([friend.Id], Friends.GetAllBlockedPlayerIds());
        await Tell(friend, me, "UnBlockedBy", "x");
        // The start goes on without the list.
        game.Line.Choose = request => request.Contains("opponentBlockList") ? Fault.Error : null;
        Assert.True(game.Start(me));
        game.Line.Choose = _ => null;
        // The unblock must have survived the failed start, or the friend would stay blocked here.
        Assert.True(game.Start(me));
        Assert.Empty(Friends.GetAllBlockedPlayerIds());
    }

    /// <summary>Either the request that stores the block has trouble, or the one that tells of it.</summary>
    [Theory]
    [InlineData("blockList", Fault.Cut, false, true)]
    [InlineData("blockList", Fault.AnswerLost, false, true)]
    [InlineData("blockList", Fault.Cut, true, false)]
    [InlineData("blockList", Fault.AnswerLost, true, true)]
    [InlineData("inboxBlob", Fault.Cut, false, true)]
    [InlineData("inboxBlob", Fault.Error, true, true)]
    public async Task A_block_holds_on_both_sides_or_on_none(string record, Fault fault, bool isKilled, bool isStored)
    {
        // Each case strikes one request and says whether the game dies with it. Only a block that
        // was cut off on its way and then lost with the game is stored nowhere; if just the answer
        // is lost, the server has it, and the next start must go on to tell the other player.
        var (me, pest) = (await server.SignUp(), await server.SignUp());
        await PlayWith(pest, me, $"pest{pest.Id}");
        Assert.True(game.Start(me));
        var isStruck = false;
        game.Line.Choose = request =>
        {
            // One request is struck. After that a killed game gets nothing through, as it would if
            // it were gone, while a living one may try again.
            if (isStruck) return isKilled ? Fault.Cut : null;
            if (!request.StartsWith("PUT") || !request.Contains(record)) return null;
            isStruck = true;
            return fault;
        };
        if (isKilled)
        {
            // Started without waiting for its end, since the scene is replaced in the middle of
            // it.
            game.Do(() => Friends.Block(pest.Id));
            Assert.True(game.Host.WaitUntil(() => isStruck));
            Scene.Load(Bootstrap.StageName);
        }
        else
        {
            Assert.True(game.Play(() => Friends.Block(pest.Id)));
            Assert.Empty(Games);
        }
        game.Host.Advance(1);
        game.Line.Choose = _ => null;
        if (isKilled) Assert.True(game.Start(me));
        // Time for the game to catch up on telling the other player.
        game.Host.Advance(10);

        // Both sides must agree, whichever way it went. For a cut request and a killed game that
        // is (false, false).
        Assert.Equal((isStored, isStored), (Friends.IsFriendBlocked(pest.Id), await IsToldOfBlock(pest)));
        // Blocking again must work from either state and leave a single entry.
        Assert.True(game.Play(() => Friends.Block(pest.Id)));
        Assert.True(game.Start(me));
        Assert.Equal([pest.Id], Friends.GetAllBlockedPlayerIds());
        Assert.Empty(Games);
        Assert.True(await IsToldOfBlock(pest));
    }

    [Fact]
    public async Task A_block_that_has_landed_counts_though_no_answer_comes_back()
    {
        var (me, pest) = (await server.SignUp(), await server.SignUp());
        Assert.True(game.Start(me));
        // Every save of the list loses its answer, the repeated ones too, so success has to be
        // found out in some other way than from the answer. The comparison heeds case, so
        // "opponentBlockList" is not struck.
        game.Line.Choose = request =>
            request.StartsWith("PUT") && request.Contains("blockList") ? Fault.AnswerLost : null;
        Assert.True(game.Play(() => Friends.Block(pest.Id)));
        Assert.True(game.Play(() => Friends.UnBlock(pest.Id)));
        Assert.False(Friends.IsFriendBlocked(pest.Id));
    }

    /// <summary>By the last word in his inbox.</summary>
    static async Task<bool> IsToldOfBlock(Player player)
    {
        var inbox = (await player.Call("GET", "blob/inboxBlob")).Entry("inbox", player.Id)["data"];
        // Each command is encoded by itself, and "LA==" stands between them. A missing or empty
        // inbox gives an empty text.
        var commands = string.Concat((inbox?["blob"]?.GetValue<string>() ?? "").Split("LA==")
            .Select(command => Encoding.UTF8.GetString(Convert.FromBase64String(command))));
        // The dash keeps "-BlockedBy" from being found inside "-UnBlockedBy". With neither there
        // both positions are -1, and the answer is false.
        return commands.LastIndexOf("-BlockedBy") > commands.LastIndexOf("-UnBlockedBy");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_search_undoes_what_could_not_be_saved_of_another_player(bool isByName)
    {
        var other = await server.SignUp();
        var name = "Drawer" + other.Id;
        await other.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{other.Id}},"playerName":"{{name}}","quickMatchGameID":"waiting"}""");
        Assert.True(game.Start(await server.SignUp()));
        // The game must know the document first, as there is nothing to change or undo otherwise.
        game.Play(() => Finder.LoadPlayerDocument(other.Id, getUpdatedDoc: true));
        game.Line.Choose = request => request.StartsWith("PUT") && request.Contains("finderDoc") ? Fault.Error : null;
        var known = Finder.GetPlayerDetails(other.Id)!;
        // The save fails and is reported as failed, which leaves it to the next search to bring
        // back the stored value.
        Assert.False(game.Play(() => Finder.UpdateOtherPlayerDocument(known, new() { ["quickMatchGameID"] = "" })));
        game.Line.Choose = _ => null;
        if (isByName) game.Play(() => Finder.LoadPlayerDocumentByPlayerName(name, getUpdatedDoc: true));
        else game.Play(Finder.LoadOpponentDocuments);
        // The server still holds "waiting", so that is what must be shown, whether the search was
        // by name or for all opponents.
        Assert.Equal("waiting", Finder.GetPlayerDetails(other.Id)!.QuickMatchGameID);
    }

    [Fact]
    public async Task A_false_server_makes_nobody_known_who_was_not_asked_for()
    {
        const long opponent = 20_000_900_000;
        Assert.True(game.Start(await server.SignUp()));
        Finder.AddPlayer(opponent);
        var known = Finder.GetOpponentPlayerIDs();
        var next = opponent;
        // Each refresh is answered with yet another id nobody asked for: 20,000,900,001, then 002,
        // then 003. Three dollar signs are used so that the two closing braces of the JSON can
        // stand as they are.
        game.Line.Forge = request => request == "POST px-lambda:release-1/blob/finderDoc"
            ? $$$"""{"data":{"matches":[{"playerID":{{{++next}}}}]}}"""
            : null;
        for (var refresh = 0; refresh < 3; refresh++) game.Play(Finder.LoadOpponentDocuments);
        // A game that took the answers at their word would have grown by three players.
        Assert.Equal(known, Finder.GetOpponentPlayerIDs());
    }

    [Fact]
    public async Task The_own_document_keeps_the_changes_of_every_writer()
    {
        var me = await server.SignUp();
        Assert.True(game.Start(me));
        game.Host.Advance(2); // the start itself brings the document up to date
        Assert.True(
            game.Play(() => Finder.UpdateSelfPlayerDocument(new() { ["playerName"] = "Doris" + me.Id, ["XP"] = 5 })));

        // Whoever has added a member in one place alone is told.
        game.Play(() => Finder.UpdateSelfPlayerDocument(new() { ["shoeSize"] = 38 }));
        Assert.Contains(game.TakeErrors(), error => error.Contains("shoeSize"));

        // Another copy adds a level; a save of this one is lost on its way, and what it carried arrives with a later
        // one.
        int saved;
        do
        {
            var other = await Read();
            other["level"] = 9;
            // A save has to name the version it is based on. If the game has written since the
            // reading, the server answers 409, and the loop reads again.
            other["version"] = (int)other["_version"]!;
            saved = (await me.Call("PUT", "blob/finderDoc", other.ToJsonString())).Status;
        }
        while (saved == 409);
        Assert.Equal(200, saved);
        game.Line.Choose = request => request.StartsWith("PUT") && request.EndsWith("finderDoc") ? Fault.Cut : null;
        Assert.False(game.Play(() => Finder.UpdateSelfPlayerDocument(new() { ["drawingsCount"] = 3 })));
        game.Line.Choose = _ => null;
        // Names XP alone; the lost drawingsCount must go along with it, and the level of the other
        // copy must not be overwritten.
        Assert.True(game.Play(() => Finder.UpdateSelfPlayerDocument(new() { ["XP"] = 6 })));
        var stored = await Read();
        // One value from each writer: the name from the first save, XP from the last, the level
        // from the other copy, and the 3 from the save that was cut.
        Assert.Equal(("Doris" + me.Id, 6, 9, 3),
            ((string)stored["playerName"]!, (int)stored["XP"]!, (int)stored["level"]!, (int)stored["drawingsCount"]!));

        async Task<JsonNode> Read() =>
            (await me.Call("GET", $"blob/finderDoc/ownerId/{me.Id}/version/0")).Json["data"]!;
    }

    [Fact]
    public async Task Searches_tell_nobody_found_from_no_answer()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Assert.Equal(200,
            (await friend.Call("PUT", "blob/finderDoc",
                $$"""{"playerID":{{friend.Id}},"playerName":"Zelda{{friend.Id}}","level":3,"drawingsCount":5}""")).Status);
        await PlayWith(friend, me, "zelda");
        Assert.True(game.Start(me));
        Assert.Equal((3, "Title_2"), (Finder.GetPlayerDetails(friend.Id)!.PlayerLevel,
            PlayerTitleManager.Instance.GetTitleLocValue(friend.Id)));
        Assert.Equal([friend.Id], Finder.GetOpponentPlayerIDs());

        // A full name is found whatever its case, and the next search finds a part from the middle
        // of it.
        Assert.Equal(friend.Id, game.Play(() => Finder.LoadPlayerDocumentByPlayerName("zELDA" + friend.Id, getUpdatedDoc: true)).SuccessValue!.PlayerID);
        Assert.Equal([friend.Id],
            game.Play(() => Finder.SearchPlayerDocumentByPlayerNameSubstring("LDA" + friend.Id)).SuccessValue!.Select(
                found => found.PlayerID));
        // Nobody found is a success without a value. The failed request at the end of the test
        // must not look the same.
        var nobody = game.Play(() => Finder.LoadPlayerDocumentByPlayerName("Nobody at all", getUpdatedDoc: true));
        Assert.True(nobody.IsSuccessful && nobody.SuccessValue is null);
        // Whoever has just chosen another name is listed by it, and not by the one that is known here.
        game.ReachHome();
        Assert.Equal(200, (await friend.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{friend.Id}},"playerName":"Nele{{friend.Id}}","version":1}""")).Status);
        var page = GameStateManager.GetHomeScreenFromStack()!.FriendsTabPage;
        page.Refresh("nele");
        Assert.True(game.Host.WaitUntil(() => page.friendsMenu.Children.Any()));
        Assert.StartsWith("Friend_Nele", page.friendsMenu.Children.Single().Name);

        // The known one has left, and a new player has her name.
        var next = await server.SignUp();
        await server.Send("POST", "cvis/v2/app/5002714/account/abandon",
            $$"""{"install_credentials":{{friend.Install.ToJsonString()}}}""");
        await next.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{next.Id}},"playerName":"Nele{{friend.Id}}"}""");
        // The name still leads to the old friend in what the game remembers, so it has to ask the
        // server to arrive at the new player.
        Assert.Equal(next.Id, game.Play(() => NewGameFlow.ValidateOpponent("Nele" + friend.Id)).Item2);
        // Nobody can play with whoever is suspended, though his name leads to him.
        var pest = await server.SignUp();
        await pest.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{pest.Id}},"playerName":"Pest{{pest.Id}}"}""");
        Assert.Equal(pest.Id, game.Play(() => NewGameFlow.ValidateOpponent("Pest" + pest.Id)).Item2);
        await server.SendAsHost("POST", $"reports/{pest.Id}/suspend");
        // An id of 0 means that there is no such opponent; before the suspension the same name
        // gave his id.
        Assert.Equal(0, game.Play(() => NewGameFlow.ValidateOpponent("Pest" + pest.Id)).Item2);
        game.Line.Choose = request => request.StartsWith("POST") && request.EndsWith("finderDoc") ? Fault.Error : null;
        Assert.False(
            game.Play(() => Finder.LoadPlayerDocumentByPlayerName("Nobody at all", getUpdatedDoc: true)).IsSuccessful);
    }

    [Fact]
    public async Task A_new_game_is_heard_of_at_once_and_so_is_a_second_copy_of_the_player()
    {
        var (me, friend) = (await server.SignUp(), await server.SignUp());
        Assert.True(game.Start(me));
        Assert.True(game.Host.WaitUntil(() => Pictaro.App.Game.Cvk.Palvin.IsAuthenticated));
        // Opened before the game is created, since the signals go to whoever is connected at that
        // moment.
        using var friendsLine = await Open(friend);
        game.Play(() => GameManager.Instance.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        // The two lines are read in the order they arrive: first the conversation is created, then
        // the signal is sent in it.
        Assert.Contains("\"type\":\"create\"", await Hear(friendsLine));
        Assert.Contains("\"MessageType\":\"GameUpdate\"", await Hear(friendsLine));

        using var second = await Open(me);
        Assert.True(game.Host.WaitUntil(() => PopupManager.Instance.IsPopUpActive("Multideviceplay")));
        // Time enough to see that the first copy does not connect again and push the second one
        // out in turn.
        game.Host.Advance(10);
        Assert.False(Pictaro.App.Game.Cvk.Palvin.IsConnected);

        // So it is when the game still loads here.
        game.Line.Choose = request => request.Contains("gameListBlob") ? Fault.AnswerHeld : null;
        game.Restart();
        Assert.True(game.Host.WaitUntil(() => Pictaro.App.Game.Cvk.Palvin.IsAuthenticated));
        using var third = await Open(me);
        Assert.True(game.Host.WaitUntil(() => PopupManager.Instance.IsPopUpActive("Multideviceplay")));
        // Lets the held answers go, so that no request is left hanging when the test ends.
        game.Line.Release();
    }

    Task<StreamReader> Open(Player player) => Open(player, server);

    /// <summary>As another copy of the game would.</summary>
    internal static async Task<StreamReader> Open(Player player, RunningServer server)
    {
        // Speaks the live protocol over a bare connection. Disposing the returned reader closes
        // the stream and with it the connection.
        var client = new TcpClient();
        await client.ConnectAsync("127.0.0.1", server.Server.RealtimePort);
        var stream = client.GetStream();
        await stream.WriteAsync(
            Encoding.UTF8.GetBytes($"5 session access_token:nat|47|{GameConstants.AppId}|{player.Token} cid:3\r\n"));
        var line = new StreamReader(stream);
        // The answer to the login is consumed here, so the next line a caller reads is the first
        // event.
        Assert.StartsWith("session ", await line.ReadLineAsync());
        return line;
    }

    /// <summary>The game plays on meanwhile.</summary>
    async Task<string?> Hear(StreamReader line)
    {
        // Reading starts first and the game is advanced meanwhile. Simply awaiting the line would
        // leave the game standing still, and what it has to send might not come.
        var heard = line.ReadLineAsync();
        Assert.True(game.Host.WaitUntil(() => heard.IsCompleted));
        return await heard;
    }
}
