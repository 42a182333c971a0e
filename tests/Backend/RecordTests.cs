/*
 * Drives a real server over HTTP to check who may write, read and delete its stored records, and
 * what becomes of them when they expire, clash or grow too large. Each test signs up players of
 * its own, sends requests as them, and picks one record's part out of the answer by name and
 * owner. Most of the rules hang on the version number, called cas, that a save returns and the
 * next save must hand back. Steps within a test build on one another, so their order matters: a
 * later refusal often depends on a version or a seat gained earlier.
 */
using System.IO.Compression;
using System.Text;
using System.Text.Json.Nodes;

namespace Backend.Tests;

/// <summary>
/// xUnit makes one server for the class and runs these tests one after another, so records, clock
/// moves and a full disk carry over to the next test. Fresh players keep the records apart, and a
/// test must undo whatever would hinder the others.
/// </summary>
public class RecordTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>A game as the game writes it, gaps included.</summary>
    static string Game(string id, long creator, long other, int type = 0, int streak = 1) =>
        $$"""{"CreationTime":5,"CurrentPlayer":1,"Creator":{{creator}},"CurrentStreak":{{streak}},"CurrentWord":,"GameId":"{{id}}","GameMode":"MODE_WORD_SELECTION","GameType":{{type}},"Players":[{"PlayerId":{{creator}},"DrawingKey":"drawing_{{id[5..]}}","ArtBookWordOptions":""},{"PlayerId":{{other}},"DrawingKey":,"ArtBookWordOptions":""}]}""";

    /// <summary>
    /// Takes the verdict on one record out of the body, which is separate from the HTTP status. The
    /// reason is null when the entry has no error data, as on success.
    /// </summary>
    static (string Status, string? Reason) Result(Answer answer, string name, long owner)
    {
        var entry = answer.Entry(name, owner);
        return (entry["status_code"]!.GetValue<string>(), entry["error_data"]?["reason"]?.GetValue<string>());
    }

    /// <summary>
    /// Follows one record through a chain of versions, where first stays the outdated one and
    /// second is moved on to whatever is current.
    /// </summary>
    [Fact]
    public async Task A_save_counts_only_on_the_version_that_its_writer_has_seen()
    {
        // The name holds a non-ASCII letter and escaped quotes, so the very first save also
        // carries text that is awkward to encode.
        var player = await server.SignUp();
        var first = (await player.Save("playerBlob", """{"PlayerData":{"PlayerName":"ü \"q\""}}"""))
            .Cas("user", player.Id);
        // Without a cas a save means to create, so it is refused once the record exists.
        Assert.Equal(("0.0", "Post save.Cannot create.Data present."),
            Result(await player.Save("playerBlob", "{}"), "user", player.Id));
        var second = (await player.Save("playerBlob", """{"n":2}""", first)).Cas("user", player.Id);
        Assert.NotEqual(first, second);
        // The same content sent again with the same old version gets the same new version back, so
        // a client that lost the answer can simply repeat itself. Other content with that old
        // version is refused, as the next line checks.
        Assert.Equal(second, (await player.Save("playerBlob", """{"n":2}""", first)).Cas("user", player.Id));
        Assert.Equal("0.0", Result(await player.Save("playerBlob", """{"n":3}""", first), "user", player.Id).Status);

        // Of many writers who have seen the same version, one wins.
        var rivals = await Task.WhenAll(
            Enumerable.Range(10, 20).Select(n => player.Save("playerBlob", $$"""{"n":{{n}}}""", second)));
        // Twenty saves, with n from 10 to 29, all carry the same version. Exactly one may report
        // 1.0, and its version is the one to go on from.
        second = Assert.Single(rivals, answer => Result(answer, "user", player.Id).Status == "1.0")
            .Cas("user", player.Id);
        await player.Save("playerBlob", """{"n":2}""", second);
        // Reads the version by GET instead of taking it from the save, so the checks below rest on
        // what is really stored.
        second = (await player.Call("GET", "blob/playerBlob")).Cas("user", player.Id);

        // The other way to the same record.
        var path = $"storage/v1/app/5002714/privateBlob/user/user/{player.Id}";
        Assert.Equal(Player.Base64("""{"n":2}"""),
            (await player.Send("GET", path)).Entry("user", player.Id)["data"]!["blob"]!.GetValue<string>());
        // Asking for the record only if its version differs from the current one gives 1.1,
        // neither the 1.0 of success nor the 0.0 of refusal.
        Assert.Equal("1.1",
            Result(await player.Send("GET", $"{path}?if-cas-differ={second}"), "user", player.Id).Status);
        var stale = await player.Send(
            "PUT", path, $$$"""{"payload":{"create-on-null":"true","ttl":0,"value":"x","cas":"{{{first}}}"}}""");
        // A refused write still comes back as HTTP 200; only the entry's own status tells of it.
        Assert.Equal((200, "0.0"), (stale.Status, Result(stale, "user", player.Id).Status));
    }

    /// <summary>
    /// Runs one game through its life: offered with a free seat, taken, attacked by a third player,
    /// outliving its first ttl, and deleted. The versions free and taken mark the state before and
    /// after the seat is filled.
    /// </summary>
    [Fact]
    public async Task Only_its_two_players_write_a_game_and_a_free_seat_is_taken_once()
    {
        var (drawer, first, second) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        // Cutting five characters takes off "game_", so the drawing of game_AAAA... has the key
        // drawing_AAAA..., which ties the two records together.
        const string id = "game_AAAABBBBCCCCDDDDEEEEFFF1", forgedId = "game_AAAABBBBCCCCDDDDEEEEFFF2";
        var track = Player.Base64("a drawing");
        string Drawing(string data) =>
            $$"""{"Creator":{{drawer.Id}},"DrawingKey":"drawing_{{id[5..]}}","DrawingData":"{{data}}"}""";
        var key = "drawing_" + id[5..];
        Task<Answer> Watch(Player player) =>
            player.Call("GET", $"blob/drawingBlob/drawingKey/{key}/ownerId/{drawer.Id}");
        // Player 0 stands for the free seat. The ttl of 1000 matters later, when the clock moves
        // on by 2000.
        var free = (await drawer.Save("gameBlob", Game(id, drawer.Id, 0, type: 2), ttl: 1000)).Cas(id, drawer.Id);
        await drawer.Save("drawingBlob", Drawing(track), ttl: 1000);
        // While the seat is free, a player who is not in the game may look at the drawing.
        Assert.Equal("1.0", Result(await Watch(second), key, drawer.Id).Status);

        // The version is right here, so the refusal is about the content: first may not seat
        // somebody else.
        Assert.Equal("Access denied.",
            Result(await first.Save("gameBlob", Game(id, drawer.Id, second.Id), free), id, drawer.Id).Reason);
        // A game id that is in use cannot be begun again under another creator.
        Assert.Equal("0.0",
            Result(await second.Save("gameBlob", Game(id, second.Id, drawer.Id)), id, second.Id).Status);
        // Nobody invites in another's name.
        var forged = Game(forgedId, second.Id, drawer.Id)
            .Replace($"\"PlayerId\":{second.Id}", $"\"PlayerId\":{first.Id}");
        // The creator is still second, but his place among the players has been given to first, so
        // the sender is missing from his own game.
        Assert.Equal("Access denied.", Result(await second.Save("gameBlob", forged), forgedId, second.Id).Reason);
        // Nor does he wait with a long streak for somebody who is yet to come.
        var early = Game(forgedId, second.Id, second.Id + 1000, type: 1);
        Assert.Equal("Access denied.", Result(await second.Save("gameBlob", early), forgedId, second.Id).Reason);
        // Takes the seat with the version that second also holds, which makes second the late one
        // below. This save has no ttl of its own.
        var taken = (await first.Save("gameBlob", Game(id, drawer.Id, first.Id), free)).Cas(id, drawer.Id);
        // Whoever was a moment too late must hear that, to look for another game.
        Assert.Equal("Post save.Cannot create.Data present.",
            Result(await second.Save("gameBlob", Game(id, drawer.Id, second.Id), free), id, drawer.Id).Reason);
        // Even with the newest version, a third player cannot push out the one who is seated.
        Assert.Equal("0.0",
            Result(await second.Save("gameBlob", Game(id, drawer.Id, second.Id), taken), id, drawer.Id).Status);

        // The two players themselves cannot hand the seat to another either, though their version
        // is current.
        foreach (var player in new[] { drawer, first })
            Assert.Equal("Access denied.",
                Result(await player.Save("gameBlob", Game(id, drawer.Id, second.Id), taken), id, drawer.Id).Reason);

        // Everybody loads all his games at once: no other player makes one of them as large as he likes, or becomes a
        // friend by a long streak that they have never had.
        string[] tooMuch = [$"\"a\":\"{new string('a', 100_000)}\"", "\"LongestStreak\":3", "\"PreviousStreak\":3"];
        foreach (var member in tooMuch)
        {
            // Puts the extra member in place of the creation time and leaves the players and the
            // version as they are, so that neither of those is a ground for refusal.
            var changed = Game(id, drawer.Id, first.Id).Replace("\"CreationTime\":5", member);
            Assert.Equal("Access denied.", Result(await first.Save("gameBlob", changed, taken), id, drawer.Id).Reason);
        }

        // Whoever has the seat makes the drawing last, and changes nothing in it.
        Assert.Equal("Access denied.", Result(await Watch(second), key, drawer.Id).Reason);
        // The same look that was open to second before is now only granted to the seated player,
        // who also gets the version needed for the saves below.
        var read = (await Watch(first)).Entry(key, drawer.Id)["data"]!;
        Assert.Equal(track, read["blob"]!.GetValue<string>());
        Assert.Equal("0.0",
            Result(await first.Save("drawingBlob", Drawing("b3RoZXI="), read["cas"]), key, drawer.Id).Status);
        // Identical content is accepted from first, and with a ttl of 0 in place of the 1000 it
        // was stored with.
        Assert.Equal("1.0",
            Result(await first.Save("drawingBlob", Drawing(track), read["cas"]), key, drawer.Id).Status);
        Assert.Equal("0.0",
            Result(await second.Save("drawingBlob", Drawing(track), read["cas"]), key, drawer.Id).Status);

        // Goes past the ttl of 1000 that the offer was stored with. The game is still found below
        // because taking the seat saved it with a ttl of 0.
        await server.Send("POST", "clock/advance/2000");
        // Ids and names are paired by position: the drawer with the game, and 7 with game_none.
        // One answer carries the success of the first and the failure of the second.
        var many = await second.Call("POST", "blob/multiGameBlob",
            $$$"""{"payload":{"ids":["{{{drawer.Id}}}","7"],"blob-names":["{{{id}}}","game_none"]}}""");
        Assert.Equal(("1.0", null), Result(many, id, drawer.Id));
        // He sees that the seat is taken, and nothing of what is played.
        var seen = Encoding.UTF8.GetString(
            Convert.FromBase64String(many.Entry(id, drawer.Id)["data"]!["blob"]!.GetValue<string>()));
        Assert.Contains($"{first.Id}", seen);
        // The comparison heeds case: it would catch CurrentWord and ArtBookWordOptions, but not
        // MODE_WORD_SELECTION.
        Assert.DoesNotContain("Word", seen);
        Assert.Equal(("0.0", "No data."), Result(many, "game_none", 7));

        // The record to delete is named as owner and id, joined by a comma and encoded.
        var delete = $$$"""{"payload":{"ttl":0,"cas":"","value":"{{{Player.Base64($"{drawer.Id},{id}")}}}"}}""";
        Assert.Equal("0.0", Result(await second.Call("DELETE", "blob/gameBlob", delete), id, drawer.Id).Status);
        // Either player may delete, not just the creator. The drawing goes along with the game,
        // and the creator finds exactly one command about it in his inbox.
        Assert.Equal("1.0", Result(await first.Call("DELETE", "blob/gameBlob", delete), id, drawer.Id).Status);
        Assert.Equal("No data.", Result(await Watch(first), key, drawer.Id).Reason);
        Assert.Contains($"DeleteGame:UniqueID-{id["game_".Length..]}", Assert.Single((await drawer.Inbox()).Commands));

        // The other player is still in his turn, and saves.
        Assert.Equal("No data.",
            Result(await drawer.Save("gameBlob", Game(id, drawer.Id, first.Id)), id, drawer.Id).Reason);
        // Neither record comes back to life by a late save: a save without a version, which would
        // otherwise create, is told that there is no data.
        Assert.Equal("No data.", Result(await drawer.Save("drawingBlob", Drawing(track)), key, drawer.Id).Reason);
    }

    /// <summary>
    /// A streak belongs to two particular players, so an expired game must not let its creator
    /// carry it on with somebody else under the same id.
    /// </summary>
    [Fact]
    public async Task A_game_that_has_run_out_gives_its_streak_to_no_other()
    {
        const string id = "game_playedup";
        var (player, other) = (await server.SignUp(), await server.SignUp());
        // Now the server has cleared away, and does not again within the hour.
        await server.Pass(1);
        await player.Save("gameBlob", Game(id, player.Id, 7, type: 1), ttl: 100);
        Assert.Equal(200, (await player.Act("on_draw", id, player.Id, 7, 0, 0, 0)).Status);
        // 101 seconds exceed the ttl of 100, yet stay well within the hour in which nothing is
        // cleared away.
        await server.Pass(101);
        // Claims a streak of 2 with a new partner, where the game that ran out was with player 7.
        var again = Game(id, player.Id, other.Id, streak: 2);
        Assert.Equal("Access denied.", Result(await player.Save("gameBlob", again), id, player.Id).Reason);
    }

    /// <summary>
    /// Unlike a deleted game, one that has run out leaves its id free: after 61 seconds of a
    /// 60-second ttl it reads as absent, and its creator can save it anew. That save uses the
    /// longer path, with id and owner spelled out.
    /// </summary>
    [Fact]
    public async Task A_pooled_game_that_nobody_takes_runs_out()
    {
        var player = await server.SignUp();
        var id = "game_AAAABBBBCCCCDDDDEEEEFFF2";
        await player.Save("gameBlob", Game(id, player.Id, 0, type: 2), ttl: 60);
        await server.Send("POST", "clock/advance/61");
        Assert.Equal("No data.",
            Result(await player.Call("GET", $"blob/gameBlob/gameId/{id}/ownerId/{player.Id}"), id, player.Id).Reason);
        Assert.Equal("1.0",
            Result(await player.Save($"gameBlob/gameId/{id}/ownerId/{player.Id}", Game(id, player.Id, 0)), id,
                player.Id).Status);
    }

    [Fact]
    public async Task An_inbox_tells_the_true_sender_and_keeps_what_came_after_the_last_look()
    {
        var (reader, sender) = (await server.SignUp(), await server.SignUp());
        // Creator in the body names whose inbox it is, not who writes; the writer is known by his
        // token alone.
        Task<Answer> Tell(string command, Player? from = null) => (from ?? sender).Call("PUT", "blob/inboxBlob",
            $$$"""{"payload":{"ttl":0,"value":"{{{Player.Base64($$"""{"Creator":{{reader.Id}},"Commands":"{{command}}"}""")}}}"}}""");
        var id = (await PlayedGame.Begin(sender, reader.Id)).Id["game_".Length..];
        await Tell($"CommandType-AddGame:UniqueID-{id}:SourceUserID-1");
        await Tell($"CommandType-AddGame:UniqueID-{id}:SourceUserID-1");
        // The command was told twice but is kept once, and the claimed source 1 has been replaced
        // by the real sender. The version marks how far the reader has looked.
        var (commands, cas) = await reader.Inbox();
        Assert.Equal([$"CommandType-AddGame:UniqueID-{id}:SourceUserID-{sender.Id}"], commands);

        await Tell("CommandType-DeleteGame:UniqueID-Ab3:SourceUserID-1");
        // Deletes with the version from before the last command, so only what had been seen by
        // then goes and the new one stays.
        await reader.Call("DELETE", "blob/inboxBlob",
            $$$"""{"payload":{"ttl":0,"cas":"{{{cas}}}","value":"{{{Player.Base64($"{reader.Id},inbox")}}}"}}""");
        Assert.Equal([$"CommandType-DeleteGame:UniqueID-Ab3:SourceUserID-{sender.Id}"], (await reader.Inbox()).Commands);

        await Tell(string.Join(',', Enumerable.Range(0, 400).Select(n => $"CommandType-DeleteGame:UniqueID-x{n}")),
            await server.SignUp());
        commands = (await reader.Inbox()).Commands;
        // Of 400 commands from one stranger 20 are kept, which with the one already there makes
        // 21. The older one still stands first.
        Assert.Equal((21, true), (commands.Length, commands[0].EndsWith($"-{sender.Id}")));

        // Nobody fills another's table, or takes a game from him that waits for anybody.
        var pest = await server.SignUp();
        var offer = await PlayedGame.Begin(reader, second: 0, type: 2, seat: 2);
        await Tell($"CommandType-UpdateAndReassignGame:UniqueID-{offer.Id["game_".Length..]}", pest);
        await Tell("CommandType-AddGame:UniqueID-none", pest);
        for (var game = 0; game < 18; game++)
            await Tell($"CommandType-AddGame:UniqueID-{(await PlayedGame.Begin(pest, reader.Id)).Id["game_".Length..]}", pest);
        commands = (await reader.Inbox()).Commands;
        // The pest told 20 commands in all, 1 + 1 + 18, and 3 are kept. That is fewer than the 20
        // granted to the stranger above, so the number alone is not what stops them.
        Assert.Equal(3, commands.Count(command => command.EndsWith($"-{pest.Id}")));

        // Nor do many together push out what others have told.
        for (var others = 0; others < 30; others++)
            await Tell(string.Join(',', Enumerable.Range(0, 20).Select(n => $"CommandType-DeleteGame:UniqueID-x{n}")),
                await server.SignUp());
        var told = (await reader.Inbox()).Commands;
        Assert.Equal(500, told.Length);
        // Thirty senders with 20 commands each make 600, more than the 500 that are held. Whatever
        // was there before, apart from the x fillers, must be among those left.
        Assert.Empty(commands.Where(command => !command.Contains("UniqueID-x")).Except(told));
    }

    /// <summary>
    /// Fills an inbox with games that were begun and at once deleted, and checks that news of two
    /// living games survives, one begun by the sender and one whose seat he took.
    /// </summary>
    [Fact]
    public async Task An_inbox_tells_of_each_begun_game_and_keeps_no_ended_ones()
    {
        var (reader, sender) = (await server.SignUp(), await server.SignUp());
        var begun = await Begin(sender);
        var offer = await PlayedGame.Begin(reader, second: 0, type: 2, seat: 2);
        await offer.Take(sender);
        var taken = offer.Id["game_".Length..];
        await Tell(sender, $"CommandType-UpdateAndReassignGame:UniqueID-{taken}");
        // Twenty-five more from the same sender go beyond the 20 kept from one stranger in the
        // test above, so his own chatter might also displace his real news.
        for (var i = 0; i < 25; i++)
            await Tell(sender, $"CommandType-DeleteGame:UniqueID-x{i}");

        for (var others = 0; others < 26; others++)
        {
            var pest = await server.SignUp();
            // Begin runs first, while the body is being built, so each game exists and is
            // announced before it is deleted. 26 players with 20 games each make 520, enough to
            // overrun the 500 by themselves.
            for (var i = 0; i < 20; i++)
                await pest.Call("DELETE", "blob/gameBlob",
                    $$$"""{"payload":{"value":"{{{Player.Base64($"{pest.Id},game_{await Begin(pest)}")}}}"}}""");
        }
        var told = (await reader.Inbox()).Commands;
        Assert.Equal(500, told.Length);
        Assert.All([begun, taken], game => Assert.Contains(told, command => command.Contains(game)));

        async Task<string> Begin(Player creator)
        {
            // The game must exist before it is announced. The id is returned without its "game_",
            // as commands carry it.
            var id = (await PlayedGame.Begin(creator, reader.Id)).Id["game_".Length..];
            await Tell(creator, $"CommandType-AddGame:UniqueID-{id}");
            return id;
        }

        Task Tell(Player from, string command) => from.Call("PUT", "blob/inboxBlob",
            $$$"""{"payload":{"value":"{{{Player.Base64($$"""{"Creator":{{reader.Id}},"Commands":"{{command}}"}""")}}}"}}""");
    }

    [Fact]
    public async Task The_largest_drawing_comes_through_packed_and_its_name_may_have_a_slash()
    {
        var player = await server.SignUp();
        // 921,600 bytes become 1,228,800 characters of base64, and the record around them is
        // encoded once more, to over 1.6 million. The fixed seed gives the same bytes on every
        // run.
        var track = new byte[921_600];
        new Random(1).NextBytes(track);
        var data = Convert.ToBase64String(track);
        var record = Player.Base64(
            $$"""{"Creator":{{player.Id}},"DrawingKey":"r2/big","DrawingData":"{{data}}"}""");
        Task<int> Save(string body) => player.SendPacked("PUT", "px-lambda:release-1/blob/drawingBlob", body);

        Assert.Equal(200, await Save($$$"""{"payload":{"ttl":0,"value":"{{{record}}}","cas":""}}"""));
        // The slash is escaped so that the key stays one piece of the path; the answer names the
        // record with a plain slash.
        var read = await player.Call("GET", $"blob/drawingBlob/drawingKey/r2%2Fbig/ownerId/{player.Id}");
        Assert.Equal(data, read.Entry("r2/big", player.Id)["data"]!["blob"]!.GetValue<string>());
        // A small body that swells is cut off.
        Assert.Equal(413, await Save(new string(' ', 50_000_000)));
    }

    [Fact]
    public async Task A_full_disk_is_told_so_that_the_same_comes_again()
    {
        var player = await server.SignUp();
        server.FillDisk();
        var refused = await player.Save("playerBlob", "{}");
        // Emptied before anything is asserted, so that a failing check does not leave the shared
        // server unable to store.
        server.EmptyDisk();
        Assert.Equal((503, "service.diskFull"), (refused.Status, refused.Headers["ERROR-CATEGORY"]));
        Assert.Equal(200, (await player.Save("playerBlob", "{}")).Status);
    }

    /// <summary>
    /// The list is saved with its owner as a first element, and comes back with the games alone:
    /// two elements go in, one comes out.
    /// </summary>
    [Fact]
    public async Task A_game_list_is_read_without_its_owner()
    {
        var player = await server.SignUp();
        await player.Save("gameListBlob", $$"""[{"Owner":{{player.Id}}},{"UniqueID":"Ab3","Creator":1,"OpponentID":2,"CreationTime":3,"IsMarkForDelete":false}]""");
        var blob = (await player.Call("GET", "blob/gameListBlob")).Entry("gamelist", player.Id)["data"]!["blob"]!.GetValue<string>();
        var list = JsonNode.Parse(Convert.FromBase64String(blob))!.AsArray();
        Assert.Equal("Ab3", Assert.Single(list)!["UniqueID"]!.GetValue<string>());
    }
}
