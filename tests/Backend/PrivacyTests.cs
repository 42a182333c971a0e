/*
 * Checks what a player can do with his data, and that the server keeps neither too much nor for
 * too long. A pin that is issued to the signed-in player opens the portal, where he sees his
 * records and has them deleted in two steps, "ask" and then "confirm". Other tests send reports
 * and logs and count what is kept of them, or send requests that would cost much time or memory.
 * They share one server, so they work with players of their own. The memory test measures the
 * whole process, in which the server runs too.
 */
using System.Diagnostics;

using Pictaro.Backend;

namespace Backend.Tests;

public class PrivacyTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>
    /// Something is stored in each part of the server first, then the portal must show it, and then
    /// the account goes. The order is fixed, since the player's own calls are refused after the
    /// deletion.
    /// </summary>
    [Fact]
    public async Task A_player_with_a_pin_sees_his_data_and_has_them_deleted()
    {
        var player = await server.SignUp();
        await player.Save("playerBlob", """{"PlayerData":{"PlayerName":"Zoe"}}""");
        await player.Call("PUT", "blob/finderDoc", """{"playerName":"Zoe"}""");
        var issued = (await player.Send("POST", $"compliance/v1/apps/5002714/players/{player.Id}/pin", "{}")).Json;
        Assert.Equal((0, player.Id), ((int)issued["status_code"]!, (long)issued["data"]!["player_id"]!));
        var pin = (string)issued["data"]!["pin"]!;
        // What is passed as more goes into the JSON as it stands, before the last brace, so it has
        // to begin with a comma. The space at its end keeps the quotation mark apart from those
        // that close the raw string.
        Task<Answer> Enter(string page, string more = "") =>
            server.Send("POST", "portal/" + page, $$"""{"player":"{{player.Id}}","pin":"{{pin}}"{{more}}}""");

        // The identity is made without the player and becomes his only by the next call, which
        // ties its token to his install. The name "Zoe Z" in his data and in the deletion comes
        // from here.
        var identity = await server.Send(
            "POST", "social/identities", """{"name":"Zoe Z","password":"secret word","picture":"fox"}""");
        await player.Send("PUT", "cvis/v2/app/5002714/account/attach",
            $$"""{"login":{"type":"FB","secret":"{{identity.Json["token"]}}"},"install_credentials":{{player.Install.ToJsonString()}}}""");
        await player.Send("PUT", $"messaging/v1/app/1/channel/email/id/{player.Id}", """{"email":"zoe@example.org"}""");
        await player.Send("POST", "log/v1/app/1/level/error", """{"message":"a broken pencil"}""");
        await player.Send("POST", "conversation/join", """{"id":"talk","accessType":"public","ttl":99}""");
        await player.Send("POST", "conversation/message", """{"id":"talk","text":"Good morning"}""");

        // Another player has created this game and he is only its second. It must be among his
        // records nevertheless.
        var game = await PlayedGame.Begin(await server.SignUp(), player.Id);
        var data = (await Enter("data")).Json;
        Assert.Equal("Zoe", (string)data["records"]!["user"]!["PlayerData"]!["PlayerName"]!);
        foreach (var (part, text) in new[]
        {
            ("identity", "Zoe Z"), ("contacts", "zoe@example.org"), ("log", "broken pencil"), ("messages", "Good morning"),
            ("records", game.Id),
        })
            Assert.Contains(text, data[part]!.ToJsonString());
        // The secret of his install signs him in, so it must not be handed out with the data.
        Assert.DoesNotContain((string)player.Install["secret"]!, data.ToJsonString());
        // Confirming is refused as long as nobody has asked. Only after "ask" does the same call
        // delete the account.
        Assert.Equal(400, (await Enter("deletion", ""","step":"confirm" """)).Status);
        var asking = (await Enter("deletion", ""","step":"ask" """)).Json;
        Assert.Equal(("pending_delete", "Zoe Z"), ((string)asking["status"]!, (string)asking["name"]!));
        // The game asks in its own way, and has to hear of the pending deletion just as the portal
        // does.
        var asked = await player.Send("POST", "userdata/getUserAttributesV2",
            $$"""{"appIds":["5002714"],"cvids":["{{player.Id}}"],"userAttrs":[]}""");
        Assert.Equal("pending_delete",
            (string)asked.Json[player.Id.ToString()]!["5002714"]!["gdpr_request_status.status"]!);
        Assert.Equal("delete", (string)(await Enter("deletion", ""","step":"confirm" """)).Json["status"]!);

        var gone = await player.Call("GET", "blob/playerBlob");
        Assert.Equal((403, "cvis.auth.Exception", "cvis.account.accountNotFound"),
            (gone.Status, gone.Headers["ERROR-CATEGORY"], gone.Headers["ERROR-MESSAGE"]));
        // Or his game would take the server for a false one, and begin anew in another folder than his family's.
        var place = server.Server.Address.Port.ToString();
        // The expected proof is calculated here from the install's secret and the port. The server
        // can only match it if it still has what it needs of the install, although the player is
        // gone.
        Assert.Equal(Proof.Of(Proof.KeyOf((string)player.Install["secret"]!), place, "a"),
            (await server.Send("GET", $"proof/{player.Install["id"]}/{place}/a")).Text);
    }

    [Fact]
    public async Task Nothing_comes_back_after_a_deletion()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        // A line that is open during the deletion. The server must close it, which shows below as
        // a null from Hear.
        using var line = new SignalTests.Line(server.Server.RealtimePort);
        await line.Say($"5 session access_token:nat|47|1|{player.Token} cid:3\r\n");
        Assert.StartsWith("session ", await line.Hear());
        // An invitation that he has never taken.
        var game = await PlayedGame.Begin(other, player.Id);
        // The pin has to be fetched now, because the player can no longer ask for one once he is
        // deleted.
        var pin = await Pin(player);
        Task<Answer> Deletion(string step) =>
            server.Send("POST", "portal/deletion", $$"""{"player":{{player.Id}},"pin":"{{pin}}","step":"{{step}}"}""");
        await Deletion("ask");

        // Saves that are on their way while the account goes.
        var saves = Enumerable.Range(0, 200).Select(i =>
            player.Save("drawingBlob", $$"""{"Creator":{{player.Id}},"DrawingKey":"drawing_{{i}}","DrawingData":"YQ=="}""")).ToList();
        // ToList has started all 200 saves before this call. Left as a lazy query they would only
        // begin in WhenAll, after the deletion, and nothing would overlap.
        Assert.Equal(200, (await Deletion("confirm")).Status);
        // Reading must wait for the last save, or one that came late would go unnoticed.
        await Task.WhenAll(saves);
        // Ids and names belong together by position, so the one id is repeated for each of the 200
        // names.
        var (ids, names) = (string.Join(',', Enumerable.Repeat(player.Id, 200)), string.Join(',',
            Enumerable.Range(0, 200).Select(i => $"\"drawing_{i}\"")));
        var left = await other.Call("POST", "blob/multiGameBlob",
            $$$"""{"payload":{"ids":[{{{ids}}}],"blob-names":[{{{names}}}]}}""");
        Assert.All(Enumerable.Range(0, 200),
            i => Assert.Equal("No data.", (string)left.Entry($"drawing_{i}", player.Id)["error_data"]!["reason"]!));

        Assert.Null(await line.Hear());
        // Nor may anybody begin a new inbox for him by sending him a command.
        var told = await other.Call("PUT", "blob/inboxBlob",
            $$$"""{"payload":{"value":"{{{Player.Base64($$"""{"Creator":{{player.Id}},"Commands":"CommandType-AddGame:UniqueID-Ab3:SourceUserID-1"}""")}}}"}}""");
        Assert.Equal("No data.", (string)told.Entry("inbox", player.Id)["error_data"]!["reason"]!);
        // The other player hears that the game has gone, by exactly one command. Its id goes
        // without the five characters of "game_".
        Assert.Equal([$"CommandType-DeleteGame:UniqueID-{game.Id[5..]}:SourceUserID-{player.Id}"],
            (await other.Inbox()).Commands);
    }

    [Fact]
    public async Task Reports_are_only_of_who_sends_them_count_once_and_go_with_the_account()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        // Whether Ann has left the second one at Ben's computer or he has made it up, nobody can tell.
        string Records(string batch) => $$"""
            {"batches":[{"batchUuid":"{{batch}}","records":[{"index":0},{"index":1,"playerId":"{{ann.Id}}"}]}]}
            """;
        const string error = """{"level":"error","occurredAtTime":"noon"}""";
        // The same requests are sent twice, as by a game that got no answer. The two equal errors
        // within one request both count, but not their repetition.
        for (var attempt = 0; attempt < 2; attempt++)
        {
            await ben.Send("POST", "track/events", Records("first"));
            await ben.Send("POST", "log/v1/app/1/levels", $$"""{"data":[{{error}},{{error}}]}""");
        }
        // One event and two errors. The event that names Ann is missing, for it is credited
        // neither to her nor to Ben.
        Assert.Equal([ben.Id, ben.Id, ben.Id], await Owners(ben));
        await ann.Send("POST", "track/events", Records("hers"));
        // In her own batch both count, the one without a player and the one that names her.
        Assert.Equal([ann.Id, ann.Id], await Owners(ann));
        Assert.Equal(2L, CountOfAnn());
        Assert.Equal(403, (await server.Send("GET", "track/recent")).Status);
        Assert.Equal(403, (await server.Send("POST", "track/events", Records("nobody's"))).Status);

        var pin = await Pin(ann);
        foreach (var step in new[] { "ask", "confirm" })
            await server.Send(
                "POST", "portal/deletion", $$"""{"player":{{ann.Id}},"pin":"{{pin}}","step":"{{step}}"}""");
        // The batch names Ann again after her deletion. Nothing of hers may come back, and Ben
        // gets one event more, which makes four.
        await ben.Send("POST", "track/events", Records("second"));
        Assert.Equal(0L, CountOfAnn());
        Assert.Equal([ben.Id, ben.Id, ben.Id, ben.Id], await Owners(ben));

        var flood = $$"""{"data":[{{string.Join(',', Enumerable.Repeat("{}", 2000))}}]}""";
        for (var batch = 0; batch < 3; batch++) await ben.Send("POST", "log/v1/app/1/levels", flood);
        // Of 6,000 entries 3,000 remain, and the two events are not pushed out by them. The equal
        // floods are not taken for repetitions, or there would be hardly more than 2,000.
        Assert.Equal(3000 + 2, (await Owners(ben)).Length);

        const string metrics = """{"data":[{"metric":"l","loadTimeMS":"812.4"},{"metric":"m","memUsageMB":91.3}]}""";
        for (var attempt = 0; attempt < 2; attempt++)
            await ben.Send("POST", "log/v1/app/1/perf/sn/47/client/3/metrics", metrics);
        // Two measurements sent twice count as two, and they come on top of the full log.
        Assert.Equal(3000 + 2 + 2, (await Owners(ben)).Length);

        // The database gives its integers as long, boxed in an object, so the expected values need
        // their L to be equal.
        object? CountOfAnn() =>
            RunningServer.Sql(server.DataFile, $"SELECT count(*) FROM events WHERE player = {ann.Id}");

        static async Task<long[]> Owners(Player reader) =>
            [.. (await reader.Send("GET", "track/recent")).Json.AsArray().Select(record => (long)record!["player"]!)];
    }

    [Fact]
    public async Task Small_batches_that_swell_do_not_fill_the_memory()
    {
        var player = await server.SignUp();
        var entries = string.Join(',', Enumerable.Repeat("""{"level":"error"}""", 2000));
        // The eight million letters stand there once but apply to each of the 2,000 entries.
        // Copied into each, at two bytes a letter and in four requests, they would make the 128 GB
        // named below.
        var swollen = $$"""{"modifiers":{"a":"{{new string('x', 8_000_000)}}"},"data":[{{entries}}]}""";
        // Taken after the large text has been built, so that it does not count. The number only
        // grows, so a garbage collection cannot hide what was allocated.
        var before = GC.GetTotalAllocatedBytes();
        var answers = await Task.WhenAll(Enumerable.Range(0, 4)
            .Select(_ => player.SendPacked("POST", "log/v1/app/1/levels", swollen)));
        Assert.All(answers, status => Assert.Equal(200, status));
        // Each entry with all that belongs to it would take 128 GB.
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 4_000_000_000);
        // Now 12,000 entries in some 200,000 characters. That is far less text than was accepted
        // above, so it is their number that is refused.
        entries = string.Join(',', Enumerable.Repeat(entries, 6));
        Assert.Equal(413, await player.SendPacked("POST", "log/v1/app/1/levels", $$"""{"data":[{{entries}}]}"""));
    }

    /// <summary>
    /// A million zeros in a member where the server expects a list. No time is measured here: the
    /// test wants the request to be refused with the given status.
    /// </summary>
    [Theory]
    [InlineData("POST", "track/events", "batches", 400)]
    [InlineData("POST", "px-lambda:release-1/blob/finderDoc", "params", 413)]
    [InlineData("POST", "profanityfilter/v2/app/1/filter", "data", 413)]
    public async Task Nobody_waits_for_a_million_values(string method, string path, string member, int status)
    {
        var player = await server.SignUp();
        var values = string.Join(',', new int[1_000_000]);
        Assert.Equal(status, await player.SendPacked(method, path, $$"""{"{{member}}":[{{values}}]}"""));
    }

    /// <summary>Against one of a single language, since a busy machine takes longer for both.</summary>
    [Fact]
    public async Task Nobody_waits_for_a_player_of_a_thousand_languages()
    {
        var player = await server.SignUp();
        const string channel = "messaging/v1/app/1/channel/pn/";
        var notices = string.Join(',', Enumerable.Repeat($$"""{"cvid":{{player.Id}},"template_id":1}""", 50));
        // The first time everything is read and compiled.
        await Ask(1);
        // The two run one after the other, from left to right, so they do not slow each other
        // down.
        var (one, many) = (await Ask(1), await Ask(800));
        // With 800 times the languages, twenty times the duration is the most allowed. Work that
        // is done again for each of them would exceed that.
        Assert.True(many < 20 * one, $"It took {many}, and {one} with one.");

        async Task<TimeSpan> Ask(int count)
        {
            var languages = string.Concat(Enumerable.Repeat("en       ,", count));
            await player.Send("PUT", $"{channel}id/{player.Id}", $$"""{"locale":"{{languages}}"}""");
            // Started after the locale has been stored, so only the notices and the filter are
            // timed.
            var clock = Stopwatch.StartNew();
            Assert.Equal(200, (await player.Send("POST", channel + "batchsend", $"[{notices}]")).Status);
            // Each text is one letter 8,000 times over, and is to be filtered in all the languages
            // at once.
            foreach (var letter in "xs")
            {
                var text = $$"""{"data":[{"text":"{{new string(letter, 8000)}}","lang":"{{languages}}"}]}""";
                Assert.Equal(200, (await player.Send("POST", "profanityfilter/v2/app/1/filter", text)).Status);
            }
            return clock.Elapsed;
        }
    }

    /// <summary>
    /// The server issues a pin only for an existing account, so this comes before a deletion. An
    /// answer without a pin throws.
    /// </summary>
    static async Task<string> Pin(Player player) =>
        (string)(await player.Send("POST", $"compliance/v1/apps/1/players/{player.Id}/pin", "{}")).Json["data"]!["pin"]!;

    [Fact]
    public async Task A_pin_opens_its_own_player_for_as_long_as_the_game_remembers_it()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        Task<Answer> Enter(Player whose, string pin) =>
            server.Send("POST", "portal/state", $$"""{"player":{{whose.Id}},"pin":"{{pin}}"}""");
        // Two devices have asked, and each remembers its own.
        var (first, second) = (await Pin(player), await Pin(player));
        Assert.Equal(403, (await Enter(other, first)).Status);
        // Seven days later both pins still open the portal, so the second has not replaced the
        // first. One day more, eight in all, and the first is refused.
        await server.Send("POST", $"clock/advance/{7 * 86400}");
        Assert.Equal((200, 200), ((await Enter(player, first)).Status, (await Enter(player, second)).Status));
        await server.Send("POST", $"clock/advance/{86400}");
        Assert.Equal(403, (await Enter(player, first)).Status);
    }

    [Fact]
    public async Task The_address_of_the_page_lets_nobody_in_who_finds_it_in_the_history()
    {
        var player = await server.SignUp();
        var pin = await Pin(player);
        Task<Answer> Ask(string page, string with) =>
            server.Send("POST", "portal/" + page, $$"""{"player":{{player.Id}},"pin":"{{with}}"}""");
        // Entering uses up the pin that stood in the address, and the answer brings a new one. The
        // old one then opens nothing more, neither the entry nor another page.
        var entered = await Ask("entry", pin);
        Assert.Equal("live", (string)entered.Json["status"]!);
        Assert.Equal((403, 403), ((await Ask("entry", pin)).Status, (await Ask("state", pin)).Status));
        Assert.Equal(200, (await Ask("data", (string)entered.Json["pin"]!)).Status);
    }

    [Theory]
    [InlineData("Host", "pictaro.example.org:80")]
    [InlineData("Origin", "https://example.org")]
    public async Task Pages_of_the_web_are_kept_out(string header, string value)
    {
        using var http = new HttpClient();
        // The request goes to the right address, and only one header names a foreign place. Each
        // of the two headers must be enough on its own for a 421.
        using var request = new HttpRequestMessage(HttpMethod.Get, server.Server.Address + "mailbox.json");
        request.Headers.TryAddWithoutValidation(header, value);
        Assert.Equal(421, (int)(await http.SendAsync(request)).StatusCode);
    }
}
