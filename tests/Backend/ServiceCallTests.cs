/*
 * Plays scripts of HTTP calls against a running server, one script for each service. Each row
 * names the caller, method, path and body, then the status and a piece of the answer to expect.
 * Every_call_is_answered takes a root from calls, puts the ids of two new players into its script
 * and sends the rows from top to bottom. Rows build on what earlier ones stored, so their order
 * matters: in Storage, Ann's counter goes from 5 to 7, stays there when -8 is refused, and reaches
 * 8 with Ben's 1. Inserting or moving a row can therefore change what later rows must expect.
 */
namespace Backend.Tests;

/// <summary>Every call of the general services as its client writes it, one after the other.</summary>
public sealed class ServiceCallTests(RunningServer server) : IClassFixture<RunningServer>
{
    // Who calls and how | the body | the status, and a piece of the answer. ANN and BEN stand for their ids.
    const string Storage = """
        ann POST blob/a/user/ANN | {"payload":{"ttl":0,"value":"one"}} | 200 "status_code":"1.0"
        ann PUT privateBlob/b/user/ANN | {"payload":{"create-on-null":"false","ttl":0,"value":"x","cas":""}} | 200 No data.
        ann GET blob/a/user/ANN | | 200 "blob":"one"
        ann POST blobs/users/get | {"payload":{"ids":["ANN"],"blob-names":["a"]}} | 200 "blob":"one"
        ann POST blobs/users/get?cas-only=1 | {"payload":{"ids":["ANN"],"blob-names":["a"]}} | 200 !blob
        ann POST blob/a/users/get?cas-only=1 | {"payload":{"ids":["ANN"]}} | 200 !blob
        ben POST blob/a/users/get?delete-on-get=true | {"payload":{"ids":["ANN"]}} | 200 Access denied.
        ann POST blob/a/users/get?delete-on-get=true | {"payload":{"ids":["ANN"]}} | 200 "blob":"one"
        ann DELETE blob/a/user/ANN | | 200 No data.
        ann POST blob/secure_data/users/get?delete-on-get=true | {"payload":{"ids":["ANN"]}} | 200 Access denied.
        ben PUT appendBlob/a/user/ANN | {"payload":{"ttl":0,"value":"x"}} | 200 No data.
        ann PUT appendBlob/a/user/ANN | {"payload":{"ttl":0,"value":"ab"}} | 200 "appendBlobSize":2
        ben POST appendBlob/a/users/put?delete-on-get=false | {"payload":{"values":["c","d"],"ids":["ANN","BEN"]}} | 200 "appendBlobSize":4
        ben POST appendBlob/a/users/get | {"payload":{"ids":["ANN"]}} | 200 Access denied.
        ann POST appendBlobs/users/get | {"payload":{"ids":["ANN"],"blob-names":["a"]}} | 200 "blob":"abcd"
        ann POST incBlob/a/user/ANN | {"payload":{"ttl":0,"value":-1}} | 200 Negative value is not allowed.
        ann POST incBlob/a/user/ANN | {"payload":{"ttl":0,"value":5}} | 200 "status_code":"1.0"
        ann PUT incBlob/a/user/ANN | {"payload":{"create-on-null":"true","ttl":0,"return-blob":"true","value":2}} | 200 "blob":7
        ann PUT incBlob/a/user/ANN | {"payload":{"create-on-null":"true","ttl":0,"return-blob":"true","value":-8}} | 200 Negative
        ben POST incBlob/a/users/put?delete-on-get=false&cas-only=false | {"payload":{"ids":["BEN","ANN"],"values":[1],"return-blob":"true"}} | 200 "blob":8
        ben POST incBlob/a/users/get?delete-on-get=false&cas-only=false | {"payload":{"ids":["ANN"]}} | 200 "blob":8
        ann POST incBlobs/users/get?delete-on-get=false&cas-only=false | {"payload":{"ids":["BEN"],"blob-names":["a"]}} | 200 "blob":1
        ann POST privateIncBlob/a/user/ANN | {"payload":{"ttl":0,"value":"3"}} | 200 "status_code":"1.0"
        ben GET privateIncBlob/a/user/ANN | | 200 Access denied.
        """;

    /// <summary>
    /// A push to Ben gives 407 until he has registered, and mail to him until he has himself set
    /// his opt-outs to 0; Ann may not do that for him. The German text follows the locale he
    /// registered with, the Spanish one the locale sent with the message. Backing off from an
    /// address turns ask_consent from true to false.
    /// </summary>
    const string Messaging = """
        ann POST pn/id/BEN/send | {"template_id":1} | 200 "code":407
        ben PUT pn/id/BEN | {"platform":"GCM","locale":"de"} | 200 "status":0
        ann POST pn/id/BEN/send | {"template_id":1,"extra":{"a":"b"}} | 200 {"status_code":0}
        ann POST pn/batchsend | [{"template_id":2,"cvid":"BEN"},{"template_id":99,"cvid":"BEN"}] | 200 [{"status_code":0},{"status_code":407
        ben POST pn/collect | {} | 200 wartet auf dich
        ben POST pn/collect | {} | 200 "data":{"a":"b","sendkey":"
        ben POST a2u/id/ANN/send | {"template_id":1,"locale":"es"} | 200 {"status_code":0}
        ben POST a2u/batchsend | [{"template_id":2,"cvid":"ANN"},{"template_id":2,"cvid":"5"}] | 200 [{"status_code":0},{"status_code":407
        ann POST pn/collect | {} | 200 esperando
        ben POST email/consent | {"email":"b+1@x.example"} | 200 "ask_consent":true
        ben POST email/address/b+1@x.example/backoff | | 200 "status":0
        ben POST email/consent | {"email":"b+1@x.example"} | 200 "ask_consent":false
        ben PUT email/id/BEN | {"email":"b+1@x.example","locale":"en"} | 200 "status":0
        ann POST email/id/BEN/send | {"template_id":1} | 200 "code":407
        ann POST email/id/BEN/optouts | {"apps":[{"app_id":"5002714","opt_out":0}]} | 403 own player
        ben POST email/id/BEN/optouts | {"apps":[{"app_id":"5002714","opt_out":0}],"global":{"opt_out":0}} | 200 "status":0
        ben GET email/id/BEN/optouts | | 200 {"global":{"opt_out":0},"apps":[{"app_id":"5002714","opt_out":0}]}
        ann POST email/id/BEN/send | {"template_id":1} | 200 {"status_code":0}
        ann GET /mailbox.jsonKEY | | 200 is waiting for you
        ann POST email/batchsend | [{"template_id":2,"cvid":"BEN"}] | 200 "code":4047
        """;

    /// <summary>
    /// Ben's write to Ann's document is answered with 200 but shows her own name, so only the
    /// content tells that nothing was changed. The read after it still gives level 3, which proves
    /// that the write with version 7 was not kept either. Deleting returns the document one last
    /// time.
    /// </summary>
    const string Finder = """
        ann PUT player_data | {"settingsId":"player_data"} | 200 "level":"number"
        ann PUT another | {"settingsId":"player_data"} | 404 NotFound
        ann PUT player_data/mapping | {"mappingId":"mine"} | 404 NotFound
        ann PUT player_data/mapping | {"mappingId":"player_data"} | 200 "level":"number"
        ann GET player_data/mapping | | 200 "playerName":"text"
        ann PUT player_data/id/ANN | {"playerName":"anne","level":3} | 200 "_version":1
        ann PUT player_data/id/ANN?version=7 | {"playerName":"anne","level":4} | 409 Concurrent
        ben PUT player_data/id/ANN | {"playerName":"mallory"} | 200 "playerName":"anne"
        ben GET player_data/id/ANN?version=1 | | 200 "level":3
        ben POST player_data/search | {"queryId":"find-player-by-emailID","params":{"emailID":"x@y.example"}} | 200 "matches":[]
        ben DELETE player_data/id/ANN | | 403 own player
        ann DELETE player_data/id/ANN?version=1 | | 200 anne
        ben GET player_data/id/ANN | | 404 NotFound
        """;

    /// <summary>
    /// Null and an empty list of features differ: with null "s.h.1.t" is caught, with [] "sh1t
    /// shiiit" passes untouched. Stars match the length of the word, six for "shiiit". "class"
    /// shows that a bad word inside a harmless one does not count.
    /// </summary>
    const string Filter = """
        ann GET languages | | 200 ["de","en","es","fr","ja","pt","zh"]
        ann GET languages/substr | | 200 ["ja","zh"]
        ann POST filter | {"features":null,"operation":"wildcard","data":[{"text":"oh shit!","lang":"en"}]} | 200 ["oh ****!"]
        ann POST filter | {"features":null,"operation":"tag","data":[{"text":"s.h.1.t","lang":"de,en"},{"text":"class","lang":"en"}]} | 200 ["<profanity>s.h.1.t","class"]
        ann POST filter | {"features":[],"operation":"wildcard","data":[{"text":"sh1t shiiit","lang":"en"}]} | 200 ["sh1t shiiit"]
        ann POST filter | {"features":["leet_speak","confusables","txt_speak"],"operation":"wildcard","data":[{"text":"sh1t shiiit shіt","lang":"en"}]} | 200 ["**** ****** ****"]
        ann POST breakToWords | {"features":null,"data":[{"text":"two, words","lang":"en"}]} | 200 [["two","words"]]
        ann POST filterProfaneIDs | {"features":null,"data":[{"text":"a Shit","lang":"en"},{"text":"a","lang":"en"}]} | 200 [{"profane":true,"filtered":"a ****","profaneTokens":["Shit"]},{"profane":false}]
        """;

    /// <summary>
    /// An event's payload must belong to the experiment it names. Errors also come with status 200,
    /// so only the text tells them apart from success. The row in the middle checks that the
    /// accepted view was recorded.
    /// </summary>
    const string Experiments = """
        ann POST assignments | {"assignments":[{"experiment":"new_px_turns_list"}]} | 200 "eventPayload":"new_px_turns_list:
        ann POST events | {"events":[{"experiment":"new_px_turns_list","type":"view","eventPayload":"new_px_turns_list:variant1"}]} | 200 "success":true
        ann GET /track/recent?kind=experiment | | 200 experiment.view
        ann POST events | {"events":[{"experiment":"new_px_turns_list","type":"view","eventPayload":"other:variant1"}]} | 200 INVALID_EVENT_PAYLOAD_EXPERIMENT
        ann POST events | {"events":[{"experiment":"nothing","type":"result","eventPayload":"p"}]} | 200 EXPERIMENT_DOES_NOT_EXIST
        """;

    /// <summary>
    /// The keys are put straight in front of the paths in the rows, so each must end with a slash.
    /// </summary>
    static readonly Dictionary<string, string> calls = new()
    {
        ["storage/v1/app/5002714/"] = Storage,
        ["messaging/v1/app/5002714/channel/"] = Messaging,
        ["finder/app/5002714/index/"] = Finder,
        ["profanityfilter/v2/app/5002714/"] = Filter,
        ["optimize/v3/"] = Experiments,
    };

    /// <summary>
    /// The roots double as test cases, so a new entry in calls is run without further changes.
    /// </summary>
    public static TheoryData<string> Services => [.. calls.Keys];

    /// <summary>
    /// One service is one test case, and its first row that does not fit ends it, as later rows may
    /// depend on that one.
    /// </summary>
    [Theory, MemberData(nameof(Services))]
    public async Task Every_call_is_answered(string root)
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        // Plain replacement that respects case and reaches the whole script, so ANN, BEN and KEY
        // in capitals cannot be used in a row for anything else.
        var text = calls[root].Replace("ANN", $"{ann.Id}").Replace("BEN", $"{ben.Id}")
            .Replace("KEY", server.Server.Reports.Query);
        foreach (var line in text.Split('\n'))
        {
            // Cuts at each bar, so neither body nor expected text may contain one. Trimming also
            // removes a carriage return at the line's end, and a missing body stays as an empty
            // middle part.
            var parts = line.Split('|', StringSplitOptions.TrimEntries);
            // The expected part is cut only at its first space, so "200 Access denied." becomes
            // "200" and "Access denied.". The call is cut at every space, so a path must not
            // contain any.
            var (call, expected) = (parts[0].Split(' '), parts[2].Split(' ', 2));
            // A path with a leading slash is taken from the server's root instead of the
            // service's, as for the mailbox and the recent events.
            var path = call[2].StartsWith('/') ? call[2][1..] : root + call[2];
            // An empty body is sent as null, not as an empty string.
            var answer = await (call[0] == "ann" ? ann : ben).Send(call[1], path, parts[1] == "" ? null : parts[1]);

            // A piece after "!" must be missing from a success.
            var fits = expected[1] is ['!', .. var unwanted]
                ? answer.Text.Contains("\"cas\":") && !answer.Text.Contains(unwanted)
                : answer.Text.Contains(expected[1]);
            // The message repeats the row with the ids filled in and the real answer, since the
            // test's name only tells which service failed.
            Assert.True(fits && $"{answer.Status}" == expected[0], $"{line}\n{answer.Status} {answer.Text}");
        }
    }
}
