/*
 * Sends a running back end the requests of a client's first start, then smaller services, broken
 * requests, files and the word filter, and compares the answers with exact texts or fields. xUnit
 * makes one RunningServer for the class and hands it to every test, so accounts and other state
 * outlast the test that made them. Tests that need a player therefore create a new one, either
 * from the raw answer of account/create or through SignUp, and send their further calls with that
 * player's token.
 */
using System.Text.Json.Nodes;

namespace Backend.Tests;

public class StartUpTests(RunningServer server) : IClassFixture<RunningServer>
{
    [Fact]
    public async Task Guest_gets_everything_that_the_first_start_loads()
    {
        // No token goes along, because this is the call that hands one out. The http_code checked
        // next is a field of the body, apart from the status of the HTTP answer itself.
        var created = await server.Send("POST", "cvis/v2/app/5002714/account/create",
            """{"locale":"en_US","custom_attributes":{"a":"b"}}""");
        Assert.Equal(200, created.Json["http_code"]!.GetValue<int>());
        var data = created.Json["data"]!;
        Assert.Null(data["user_account"]);
        Assert.Empty(data["game_account"]!["logins"]!.AsArray());
        // The id travels as text and is parsed as a long: even the lowest one allowed,
        // 20,000,000,000, is far above what an int holds (2,147,483,647).
        Assert.InRange(long.Parse(data["game_account"]!["player_id"]!.GetValue<string>()), 20_000_000_000,
            49_999_999_999);
        // InRange includes its bounds, so the added 1 demands that the token expires strictly
        // later than it was issued.
        Assert.InRange(long.Parse(data["cvis_token"]!["expires_at"]!.GetValue<string>()),
            long.Parse(data["cvis_token"]!["issued_at"]!.GetValue<string>()) + 1, long.MaxValue);
        var player = new Player(server, data);

        // This player has saved nothing yet. The answer must still hold an entry under his id,
        // with the error inside it, and the status is the text "0.0", not a number.
        var missing = (await player.Call("GET", "blob/playerBlob")).Entry("user", player.Id);
        Assert.Equal("0.0", missing["status_code"]!.GetValue<string>());
        Assert.Equal("No data.", missing["error_data"]!["reason"]!.GetValue<string>());

        var wallet = await player.Wallet();
        // Coins and bombs need only be above zero, so the starting amounts can be changed without
        // touching this test; the level must be exactly 1.
        Assert.True(wallet["Coins"]!.GetValue<int>() > 0 && wallet["Bombs"]!.GetValue<int>() > 0
            && wallet["Level"]!.GetValue<int>() == 1);
        Assert.Equal(6, wallet["AdShownTimestamps"]!.AsObject().Count);

        // One known and one unknown experiment share a request. The answers must keep the order of
        // the questions, and the unknown one must yield an error in its own place without spoiling
        // the first.
        var experiments = await player.Send("POST", "optimize/v3/assignments",
            """{"appId":"5002714","clientId":3,"debug":false,"cvid":"1","assignments":[{"experiment":"new_px_turns_list"},{"experiment":"unheard_of"}],"environment":"production","includeGamewideExperiments":false,"attributes":{}}""");
        var assigned = experiments.Json["data"]!.AsArray();
        Assert.Equal("50", assigned[0]!["variables"]!["maxActiveGamesCap"]!.GetValue<string>());
        Assert.Equal("EXPERIMENT_DOES_NOT_EXIST", assigned[1]!["error"]!["code"]!.GetValue<string>());

        Assert.InRange(await server.Now(), 1_700_000_000, long.MaxValue);
        Assert.Equal(0, (await player.Send("PUT", $"messaging/v1/app/5002714/channel/pn/id/{player.Id}", """{"client_id":3,"platform":"GCM","token":"t"}""")).Json["status"]!.GetValue<int>());
        // The record names playerId twice, so a server that refuses repeated names in JSON would
        // fail here. The number in the answer is that of the batches, here 1.
        Assert.Equal("""{"batches":1}""", (await player.Send("POST", "track/events", """{"batches":[{"batchUuid":"u","records":[{"playerId":1,"playerId":1,"cvtrackEvent":"count","index":0}]}]}""")).Text);
    }

    /// <summary>
    /// Answers are compared as raw text, so the order of fields and the spacing count too. Where a
    /// list is sent, the answer follows its length: two entries in data give two results, and an
    /// empty batches gives 0.
    /// </summary>
    [Theory]
    [InlineData("track/logCount", """{"counter":"c"}""", "true")]
    [InlineData("track/logMulti", """{"data":[{},{}]}""", "[true,true]")]
    [InlineData("track/logBatch", """{"batches":[]}""", """{"batches":0}""")]
    [InlineData("log/v1/app/5002714/level/error", """{"message":"m"}""", """{"status_code":0}""")]
    [InlineData("log/v1/app/5002714/levels", """{"data":[{"level":"error"},{"level":"info"}]}""",
        """{"data":[{"status_code":0},{"status_code":0}]}""")]
    [InlineData("log/v1/app/5002714/perf/sn/47/client/3/metrics", """{"data":[{"metric":"m"}]}""",
        """{"data":[{"status_code":0}]}""")]
    public async Task Reports_are_taken_in(string path, string body, string answer) =>
        Assert.Equal(answer, (await (await server.SignUp()).Send("POST", path, body)).Text);

    [Fact]
    public async Task Small_services_answer_in_the_forms_that_their_callers_read()
    {
        var player = await server.SignUp();
        var id = player.Id;
        // The order of the rows matters: consent has to be asked for at first, the PUT then
        // registers the address with opt_out 0, and the same question must afterwards give false.
        // The path is compared along with the answer only so that a failure shows which row it
        // was.
        foreach (var (method, path, body, answer) in new[]
        {
            ("POST", "messaging/v1/app/5002714/channel/email/consent", """{"email":"a@example.org"}""",
                """{"status":0,"data":{"ask_consent":true}}"""),
            ("PUT", $"messaging/v1/app/5002714/channel/email/id/{id}",
                """{"email":"a@example.org","locale":"en_US","opt_out":0}""", """{"status":0}"""),
            ("POST", "messaging/v1/app/5002714/channel/email/consent", """{"email":"a@example.org"}""",
                """{"status":0,"data":{"ask_consent":false}}"""),
            ("POST", "userdata/getUserAttributesV2",
                $$"""{"appIds":["5002714"],"cvids":["{{id}}"],"userAttrs":["gdpr_request_status.status"]}""", "{}"),
            ("GET", "px-lambda:release-1/friends/app/5002714/snId/1/userId/somebody/friends/", null,
                """{"error":"This social account is not attached to the player."}"""),
            ("POST", "px-lambda:release-1/blob/multiGameBlob", """{"payload":{"ids":[],"blob-names":[]}}""",
                """{"data":{}}"""),
            ("POST", "track/getAnalyticsFlow", """{"appId":"5002714"}""",
                """{"data":{"analyticsFlow":"default","isSandbox":false}}"""),
        })
            Assert.Equal((path, answer), (path, (await player.Send(method, path, body)).Decoded));

        Task<Answer> Report(long reporter) => player.Send("POST", "csreport/create",
            $$"""{"reporterCvid":"{{reporter}}","reportedCvid":"7","categoryCodes":[1],"service":"px","reason":"r"}""");
        // Single counts the properties of the answer's object: a report in the player's own name
        // is answered with exactly one.
        Assert.Single((await Report(id)).Json.AsObject());
        // Ids of players begin at 20,000,000,000, so 7 can't be the caller. Reporting in the name
        // of 7, or registering a push channel for it, must be refused with 403.
        Assert.Equal(403, (await Report(7)).Status);
        Assert.Equal(403, (await player.Send("PUT", "messaging/v1/app/5002714/channel/pn/id/7", "{}")).Status);
    }

    /// <summary>
    /// The two bodies answered with 400 differ in kind: one is JSON that breaks off, the other is
    /// whole but has no value in its payload. The two paths that lead out of files, with plain and
    /// with encoded slashes, must look like any unknown path.
    /// </summary>
    [Theory]
    [InlineData("GET", "px-lambda:release-1/blob/playerBlob", "", 403, "cvis.auth.NetworkTokenInvalid")]
    [InlineData("PUT", "px-lambda:release-1/blob/playerBlob", "{\"payload\"", 400, "service.badRequest")]
    [InlineData("PUT", "px-lambda:release-1/on_something_unbuilt", "{}", 404, "service.notFound")]
    [InlineData("PUT", "px-lambda:release-1/blob/playerBlob", "{\"payload\":{\"cas\":\"\"}}", 400,
        "service.badRequest")]
    [InlineData("POST", "conversation/like", "{}", 404, "conversation.error.objectDoesNotExist")]
    [InlineData("GET", "files/../experiments.json", "", 404, "service.notFound")]
    [InlineData("GET", "files/..%2f..%2fexperiments.json", "", 404, "service.notFound")]
    public async Task Every_error_names_its_category(string method, string path, string body, int status,
        string category)
    {
        var player = await server.SignUp();
        // Only the row that expects a cvis category sends a wrong token. The others need a valid
        // one, or they would be turned away before reaching the error that they are about.
        var token = category.StartsWith("cvis", StringComparison.Ordinal) ? "wrong" : player.Token;
        var answer = await server.Send(method, path, body.Length == 0 ? null : body, token);
        Assert.Equal((status, category), (answer.Status, answer.Headers["ERROR-CATEGORY"]));
    }

    [Fact]
    public async Task Every_drawing_that_the_computer_players_have_is_there()
    {
        // Each line of the list is split at the colon into a folder and the name of a file in it,
        // and that one file is fetched. The list must not end with a line break, since an empty
        // line has no second part and word[1] would throw.
        const string folder = "files/Bots/BotDrawPlaybacks/Easy/";
        var words = (await server.Send("GET", folder + "bot_easy.txt")).Text.Split('\n')
            .Select(line => line.Split(':')).ToList();
        foreach (var word in words)
            Assert.Equal((word[0], 200),
                (word[0], (await server.Send("GET", $"{folder}{word[0]}/{word[1]}.bytes")).Status));
        // Without this, a server that answers 200 to any path would pass the loop above.
        Assert.Equal(404, (await server.Send("GET", $"{folder}{words[0][0]}/999.bytes")).Status);
    }

    /// <summary>
    /// The bad names come in disguises: a digit for a letter, dots in between, repeated letters, an
    /// accent, mathematical bold letters, a Cyrillic letter (U+0430) that looks like a Latin one.
    /// The harmless names hold a bad word, or something close to one, inside a longer word or
    /// across a gap, and must pass. A change to the filter has to satisfy both sides.
    /// </summary>
    [Theory]
    [InlineData("Ann", "en", false)]
    [InlineData("Scunthorpe_Fan", "en", false)]
    [InlineData("sh1t", "de,en", true)]
    [InlineData("S.c.h.e.i.s.s.e", "de,en", true)]
    [InlineData("大混蛋", "zh,en", true)]
    [InlineData("Fuuuck", "en", true)]
    [InlineData("fuckyou", "en", true)]
    [InlineData("fück", "en", true)]
    [InlineData("𝐟𝐮𝐜𝐤", "en", true)]
    [InlineData("f\u0430ggot", "en", true)]
    [InlineData("HeilHitler88", "en", true)]
    [InlineData("NaziBoy", "en", true)]
    [InlineData("xXSchwuchtelXx", "de,en", true)]
    [InlineData("Niger", "en", false)]
    [InlineData("Dick_Hitchcock", "en", false)]
    [InlineData("Slutsky", "en", false)]
    [InlineData("Therapist", "en", false)]
    [InlineData("Who read it?", "en", false)]
    [InlineData("Marschek", "de,en", false)]
    [InlineData("Dominique", "fr,en", false)]
    [InlineData("Vergara", "es,en", false)]
    public async Task Bad_names_are_marked(string name, string language, bool bad)
    {
        var player = await server.SignUp();
        var answer = await player.Send("POST", "profanityfilter/v2/app/5002714/filter",
            $$"""{"features":null,"operation":"tag","data":[{"text":"{{name}}","lang":"{{language}}"}]}""");
        // The tag operation puts its marker in front and leaves the name as it was written,
        // disguise included.
        Assert.Equal((bad ? "<profanity>" : "") + name, (string)answer.Json["data"]![0]!);
    }

    [Fact]
    public async Task Whatever_is_drawn_can_be_said()
    {
        var player = await server.SignUp();
        var lines = File.ReadLines(Path.Combine(RunningServer.RealContent, "texts", "words.txt"))
            .Where(line => !line.StartsWith('#'));
        // Every word is asked about in every language, a hundred at a time: 250 words would make 3
        // chunks and 12 requests.
        foreach (var some in lines.Chunk(100))
            foreach (var language in new[] { "de", "es", "fr", "pt" })
            {
                // The objects are made anew for each request, because a JsonNode can have only one
                // parent.
                var texts = some.Select(line => new JsonObject { ["text"] = line, ["lang"] = language });
                var answer = await player.Send("POST", "profanityfilter/v2/app/5002714/filter",
                    new JsonObject { ["operation"] = "wildcard", ["data"] = new JsonArray([.. texts]) }.ToJsonString());
                // The wildcard operation must return each text unchanged and in its place, so one
                // altered word fails the whole chunk.
                Assert.Equal(some, answer.Json["data"]!.AsArray().Select(text => (string)text!));
            }
    }
}
