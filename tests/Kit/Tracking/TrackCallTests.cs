/*
 * Checks the plain track service by the requests it makes: a test sets Reply, makes a call, waits
 * for its result and reads the recorded requests. The constructor sets a session and starts an app
 * load, then discards the requests recorded so far, so that a test meets its own. Requests of
 * single calls are compared as text, so the order of members and the way numbers and nulls are
 * written matter. Refused calls are checked through the captured log and the absence of requests,
 * failed batches through the message in their result.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using Corvane.Tracking;
using Kit.Tests.Services;

namespace Kit.Tests.Tracking;

/// <summary>What leaves for the service when the calls of fixed types are sent one by one.</summary>
public sealed class TrackCallTests : ServiceTest
{
    /// <summary>
    /// Seven seconds after the Unix epoch, so a time written in seconds appears as 7 in the
    /// expected requests, and the same value given as a birthdate appears as 1970-01-01.
    /// </summary>
    static readonly DateTime at = DateTime.UnixEpoch.AddSeconds(7);
    /// <summary>
    /// One part is empty and one is null, and the expected requests contain neither: only realm,
    /// class and variety are written.
    /// </summary>
    static readonly Taxonomy place = new("r", "", "c", null, "v");
    static readonly Cvid[] users = [new(5)];
    static readonly Pid[] players = [new(6)];
    /// <summary>
    /// FreeBalance is set to 0 and has to be written as 0, while a currency that is not set has to
    /// be missing from the request. Zero and unset are different things here.
    /// </summary>
    static readonly Goods goods = new("pen", GoodsType.Durable, GoodsSubtype.Null)
    {
        Taxonomy = place, Amount1 = 1.5, TotalAmount = 2, Currency1 = "coins", Currency4 = "gems", CurrencyFlow = "out",
        Value2 = 3, PaidAmount = 4, FreeBalance = 0, SampleRate = 0.1,
    };

    readonly LogCapture log = new();
    readonly TrackHooks hooks = new();
    readonly TrackServiceJson service;

    /// <summary>
    /// xUnit makes a new instance for each test case, so hooks, log and preferences are fresh every
    /// time. The test that disposes the hooks relies on that.
    /// </summary>
    public TrackCallTests()
    {
        var device = new DeviceInfoDefault();
        // Comes before the first report, because standard properties cannot be written without a
        // player. The player id 42 in the expected requests is the one of this session.
        Client.SetSession(MakeSession());
        service = new(Client, new(new InMemoryPreferences(), Client, hooks, device, new()), hooks, device,
            StandardPropsStrategy.Vovad5);
        // The form of answer that a batch needs. Single calls are answered with a bare true
        // instead, so tests set their own Reply.
        Reply = """{"batches":1}""";
        service.InitializeAppLoadId("test", false);
        // Waits for a batch of its own before the recorded requests are thrown away. Left in
        // place, requests from the start would turn up among those the tests look at.
        Wait(service.LogEvents([]));
        TakeAll();
    }

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Each row pairs a call with the text of its request: the type, a space, the members without
    /// braces, and one more space. The last space keeps a closing quote apart from the end of the
    /// raw string and is cut off again below. Some nulls are expected as null, such as the value of
    /// Count, and others have to be missing, so a row also fixes which of the two applies.
    /// </summary>
    [Fact]
    public void Every_type_has_its_path_and_its_members()
    {
        Reply = "true";
        (Task<Result> Sent, string Expected)[] cases =
        [
            (service.LogCount("n", null, place, "a", true, 0.5, at, "app"), """Count "counter":"n","clientDeviceTs":7,"value":null,"attribute":"a","sampleByUser":true,"sampleRate":0.5,"overrideAppId":"app","realm":"r","class":"c","variety":"v" """),
            (service.LogCountDetail(["x", null], [3, 4], false, 0.5, at), """CountDetail "clientDeviceTs":7,"sampleByUser":false,"sampleRate":0.5,"string1":"x","string2":null,"number1":3,"number2":4 """),
            (service.LogPerf(PerfMetric.MemUsage, 9, place, clientDeviceTs: at),
                """Perf "clientDeviceTs":7,"metric":"mem_usage","value":9,"realm":"r","class":"c","variety":"v" """),
            (service.LogLanguage("de", 1, 2, place, true, at), """Language "language":"de","clientDeviceTs":7,"value1":1,"value2":2,"isChanged":true,"realm":"r","class":"c","variety":"v" """),
            (service.LogNumFriends(NumFriendsMetric.NumSnFriends, 3, "e", at),
                """NumFriends "metric":"num_sn_friends","numFriends":3,"clientDeviceTs":7,"experimentName":"e" """),
            (service.LogAppFriend(AppFriendAction.Remove, place, users, 8, at, players), """AppFriend "action":"remove","clientDeviceTs":7,"friendGameId":8,"friendPlayerIds":["6"],"friendCvidList":["5"],"realm":"r","class":"c","variety":"v" """),
            (service.LogDemographic(30, "f", null, "u", Gender.Female, "m", "l", "z", 31, 29, at, "ci", "st", "co", "zi", "ip", "ic", "ph", "pi", false, "ed", at),
                """Demographic "age":30,"firstName":"f","lastName":null,"userName":"u","gender":"female","email":"m","locale":"l","timezone":"z","clientDeviceTs":7,"ageMax":"31","ageMin":"29","city":"ci","state":"st","country":"co","zip":"zi","ip":"ip","ipCountry":"ic","phone":"ph","pictureUrl":"pi","emailStatus":false,"education":"ed","birthdate":"1970-01-01" """),
            (service.LogAuth("flow", at, "ip", true, new Snuid("77"), Snid.Google, new Cvid(5), "s", at), """Auth "clientDeviceTs":7,"authFlow":"flow","authTime":7,"ssoStatus":"true","ip":"ip","connectedSnUid":"77","connectedSnid":21,"connectedCvid":"5","sessionId":"s" """),
            (service.LogAssociate("a", null, place, 2, 3, "4", at, Snid.Email, new Cvid(5)), """Associate "attribute":"a","value1":null,"clientDeviceTs":7,"realm":"r","class":"c","variety":"v","value2":2,"value3":3,"value4":"4","overrideSnid":"19","cvid":5 """),
            (service.LogEncryptAssociate(["value", "family"], "k", "v", place, 3, "4", at, Snid.Email, new Cvid(5)), """EncryptAssociate "encryptFields":["value","family"],"key":"k","value":"v","clientDeviceTs":7,"realm":"r","class":"c","variety":"v","value3":3,"value4":"4","overrideSnid":"19","cvid":5 """),
            (service.LogSocialNetworkTransition(Snid.Facebook, new Cvid(5), at),
                """SocialNetworkTransition "clientDeviceTs":7,"value2":1,"value3":"5" """),
            (service.LogVisit(true, place, "ch", new Cvid(5), Snid.Line, at, 4, at, new Pid(6)), """Visit "clientDeviceTs":7,"channel":"ch","isActive":true,"fromCvid":"5","fromSnid":56,"fromTs":7,"externalSendId":4,"fromPlayerId":"6","realm":"r","class":"c","variety":"v" """),
            (service.LogVisitSendKey("key", false, "app", at),
                """VisitSendKey "clientDeviceTs":7,"sendKey":"key","isActive":false,"overrideAppId":"app" """),
            (service.LogSession(at, at.AddSeconds(1), at, place, "a", at), """Session "startTs":7,"endTs":8,"clientDeviceTs":7,"attribute1":"a","activeTime":7,"realm":"r","class":"c","variety":"v" """),
            (service.LogInstall(null, "key", place, 4, at, new Pid(6)), """Install "channel":null,"clientDeviceTs":7,"realm":"r","class":"c","variety":"v","externalSendId":4,"sendKey":"key","fromPlayerId":"6" """),
            (service.LogInstallSendKey("key", 4, at),
                """InstallSendKey "sendKey":"key","clientDeviceTs":7,"externalSendId":4 """),
            (service.LogPreInstall(place, at, new Pid(6)),
                """PreInstall "clientDeviceTs":7,"fromPlayerId":"6","realm":"r","class":"c","variety":"v" """),
            (service.LogPreinstallSendkey("key", null, at),
                """PreinstallSendkey "sendKey":"key","clientDeviceTs":7 """),
            (service.LogUninstall(at), """Uninstall "clientDeviceTs":7 """),
            (service.LogMilestone("m", null, at), """Milestone "milestone":"m","value":null,"clientDeviceTs":7 """),
            (service.LogLevel(12, at), """Level "level":12,"clientDeviceTs":7 """),
            (service.LogGoodsPurchase(goods, "item", "url", at), """GoodsPurchase "goodsName":"pen","goodsType":"durable","goodsSubType":"null","clientDeviceTs":7,"amount1":1.5,"totalAmount":2,"currency1":"coins","currency4":"gems","currencyFlow":"out","sampleRate":0.1,"value2":3,"paidAmount":4,"freeBalance":0,"realm":"r","class":"c","variety":"v","itemCode":"item","image_url":"url" """),
            (service.LogGoodsUse(new("pen", GoodsType.Consumable, GoodsSubtype.Perpetual), "eat", at), """GoodsUse "goodsName":"pen","goodsType":"consumable","goodsSubType":"perpetual","clientDeviceTs":7,"useType":"eat" """),
            (service.LogEconomy(5, "coins", place, "b", null, "d", "in", 2.5, null, 4, 9, at), """Economy "amount1":5,"currency1":"coins","clientDeviceTs":7,"totalAmount":9,"currency2":"b","currency4":"d","currencyFlow":"in","amount2":2.5,"amount4":4,"realm":"r","class":"c","variety":"v" """),
            (service.LogPayment(99, "usd", Provider.PaypalEco, "t", "ok", "r", "s", 1, at), """Payment "amount1":99,"currency1":"usd","provider":"paypal_eco","clientDeviceTs":7,"transId":"t","status":"ok","realm":"r","sector":"s","amount2":1 """),
            (service.LogUserAgent("ua", "b", "v", "o", "l", at),
                """UserAgent "userAgent":"ua","clientDeviceTs":7,"browser":"b","version":"v","os":"o","locale":"l" """),
            (service.LogMessage([], "ch", "key", "1", null, "3", null, "5", at, 4, place, ClientId.PC, 8, Snid.Line, "sent", null, players), """Message "channel":"ch","clientDeviceTs":7,"sendKey":"key","overrideKey1":"1","overrideKey3":"3","overrideKey5":"5","overrideExternalSendId":4,"overrideToClientId":273,"overrideToGameId":8,"overrideToSnid":56,"status":"sent","fromPlayerId":"42","targetPlayerIds":["6"],"toCvidList":[],"overrideRealm":"r","overrideClass":"c","overrideVariety":"v" """),
            (service.LogMessageSendKey("key", null, users, at, players), """MessageSendKey "sendKey":"key","status":null,"clientDeviceTs":7,"toCvidList":["5"],"targetPlayerIds":["6"] """),
            (service.LogMessageClickSendKey("key", "1", "2", "3", Snid.Line, new Cvid(5), at), """MessageClickSendKey "sendKey":"key","clientDeviceTs":7,"clickType1":"1","clickType2":"2","clickType3":"3","sendPrimarySn":56,"sendPrimaryCvid":5 """),
            (service.LogMessageClick("key", "ch", null, "2", null, "4", null, "x", null, "z", place, 4, Snid.Line, new Cvid(5), Snid.Email, new Cvid(7), at, new Pid(6), new Pid(8)), """MessageClick "clientDeviceTs":7,"sendKey":"key","overrideChannel":"ch","overrideKey2":"2","overrideKey4":"4","clickType1":"x","clickType3":"z","overrideExternalSendId":4,"overrideFromSnid":56,"overrideFromCvid":5,"sendPrimarySn":19,"sendPrimaryCvid":7,"targetPlayerId":"6","sendPlayerId":"8","overrideRealm":"r","overrideClass":"c","overrideVariety":"v" """),
            (service.LogSocial("like", users, place, "o", 2, "a", true, 0.25, ClientId.PC, 8, Snid.Line, at, players), """Social "action":"like","clientDeviceTs":7,"amount":2,"actionObject":"o","attribute1":"a","sampleByUser":true,"sampleRate":0.25,"targetClientId":273,"targetGameId":8,"targetSnid":56,"targetPlayerIds":["6"],"targetCvidList":["5"],"realm":"r","class":"c","variety":"v" """),
        ];
        // Waiting for each result in turn makes sure that the requests have been answered before
        // they are collected.
        Assert.All(cases, item => Assert.True(Wait(item.Sent).IsSuccessful));

        // The path is the key, so two rows of the same type would make this throw. A second case
        // for a type needs a test of its own or another key.
        var asked = TakeAll().ToDictionary(one => one.Path, one => one.Body);
        foreach (var (_, expected) in cases)
        {
            // For Level the text splits into the type Level and the members
            // "level":12,"clientDeviceTs":7, and the body is then looked up under /track/logLevel.
            // A type that was sent to another path fails at the lookup.
            var (type, members) = (expected.Split(' ')[0], expected[(expected.IndexOf(' ') + 1)..^1]);
            var body = asked["/track/log" + type];
            // The comma demands that something follows the members of the call: the properties
            // that the service adds by itself.
            Assert.StartsWith("{" + members + ",", body);
            // What is added depends on the type. The four message types name the user as sender or
            // target, where the others have the common three; MessageClick has overrideSnid twice,
            // which a JSON parser might hide but this comparison of text does not.
            var added = type switch
            {
                "MessageSendKey" => "clientId fromPrimarySn:47 fromPrimaryCvid:42 overrideSnid:18",
                "Message" => "cvid:42 clientId overrideSnid:18 fromPrimarySn:47 fromPrimaryCvid:42",
                "MessageClickSendKey" => "overrideSnid:18 playerId:42 clientId targetPrimarySn:47 targetPrimaryCvid:42",
                "MessageClick" =>
                    "overrideSnid:18 cvid:42 clientId targetPrimarySn:47 targetPrimaryCvid:42 overrideSnid:18",
                _ => "overrideSnid:18 playerId:42 clientId",
            };
            // Skips the opening brace, the members and the comma after them, hence the 2. Quotes
            // are removed and commas become spaces, so "playerId":"42" reads playerId:42, and
            // whether a number was quoted plays no part in this half of the check.
            var tail = body[(members.Length + 2)..].Replace("\"", "").Replace(',', ' ');
            // Any number is accepted for the client and the app load, which may be negative. The
            // load has to come last, since the pattern ends with the closing brace.
            Assert.Matches("^" + added.Replace("clientId", @"clientId:\d+") + @" appLoadId:-?\d+}$", tail);
        }
        // Valid calls must not leave a complaint in the log, even when optional arguments are
        // null.
        Assert.Empty(log.Take());
    }

    /// <summary>
    /// Each case breaks one rule: an empty counter, nine strings where eight are the limit, an
    /// unknown field to encrypt, or lists of users and players that differ in length or are both
    /// missing.
    /// </summary>
    [Fact]
    public void What_the_service_would_refuse_is_not_sent()
    {
        (Task<Result> Refused, string Complaint)[] cases =
        [
            (service.LogCount(""), "counter"),
            (service.LogCountDetail(new string[9], null), "should not exceed 8"),
            (service.LogDemographic(1, null, null, null, Gender.Male, null, null, null, education: new string('e', 46)),
                "education.Length"),
            (service.LogEncryptAssociate(["value2"], "k", "v"), "invalid encryptFields"),
            (service.LogAuth("flow"), "sessionId"),
            (service.LogSocial("like", [], targetPlayerIds: [new(1), new(2)]), "should be the same"),
            (service.LogSocial("like", []), "cannot both be null"),
            (service.LogAppFriend(AppFriendAction.Add, null, null), "cannot both be null"),
            (service.LogMessage(users, "ch", targetPlayerIds: [new(1), new(2)]), "should be the same"),
            (service.LogEconomy(1, null), "currency1"),
        ];
        Assert.All(cases, item => Assert.False(Wait(item.Refused).IsSuccessful));
        // Complaints are paired with the cases by position. That works because each refused call
        // writes one line, in the order in which the calls were made; a call that logs twice would
        // shift the pairs after it.
        Assert.All(cases.Zip(log.Take()), pair => Assert.Contains(pair.First.Complaint, pair.Second));
        Assert.Empty(TakeAll());
    }

    [Fact]
    public void Failed_batches_say_why()
    {
        static string Why(Result result) => result.ErrorInfo!.Message;
        // The body x is not JSON, unlike the one of the sound event below. Building the event does
        // not fail; sending it does.
        var empty = new TrackEvent("a", "1", "x", false);
        var sound = new TrackEvent("a", "1", """{"b":1}""", false);
        Assert.Equal("Precondition failed", Why(Wait(service.LogEvents(null!))));
        Assert.Equal("Precondition failed", Why(Wait(service.LogBatch(null!))));
        Assert.Equal("Precondition failed", Why(Wait(service.LogMulti(null!))));
        // One bad event fails the whole batch. The sound event beside it is not sent either, as
        // the check for no requests shows.
        Assert.Equal("Exception has been thrown in TrackServiceJson.", Why(Wait(service.LogEvents([sound, empty]))));
        Assert.Empty(TakeAll());

        // The request succeeds, but its answer has no count of batches, and that is a failure too.
        Reply = "{}";
        Assert.Equal("Failed to extract response", Why(Wait(service.LogEvents([sound]))));
        // This session has no player id. The events therefore fail before a request is made of
        // them, while LogMulti complains in words of its own.
        Client.SetSession(new(null, new Cvid(5), Snid.Corvane, new Snuid("55"), null));
        Assert.Equal("Failed to write standard properties to service request", Why(Wait(service.LogEvents([sound]))));
        Assert.Equal("serviceClient.Session must be set", Why(Wait(service.LogMulti([]))));
    }

    [Fact]
    public void Many_counts_are_counted_at_once_until_the_hooks_end()
    {
        // One result for each call, so two calls in a request bring back a list of two.
        Reply = "[true,true]";
        var counted = new List<TrackCallsGeneratedEventArgs>();
        hooks.TrackCallsGenerated += (_, calls) => counted.Add(calls);
        var call = service.GetTrackCallFactory().CreateCountTrack("drawn")!;
        Assert.Equal([true, true], Wait(service.LogMultiCount([call, call])).CallResults);
        // The next call is still made, but its count can no longer be raised. The handler has thus
        // seen a single notice, of two calls of type count, and the log has one line about the
        // disposed hooks.
        hooks.Dispose();
        Wait(service.LogMultiCount([call]));
        Assert.Equal([new("count", 2)], counted);
        Assert.Contains("already disposed when calling RaiseTrackCallsGenerated()", Assert.Single(log.Take()));
    }

    /// <summary>
    /// The body of the answer is taken as the key without any parsing, except that True stands for
    /// no key and gives null.
    /// </summary>
    [Theory]
    [InlineData("abc-1", "abc-1")]
    [InlineData("True", null)]
    public void Send_keys_are_the_whole_answer(string answer, string? key)
    {
        Reply = answer;
        Assert.Equal(key, Wait(service.BuildSendKey("ch", place, toCvid: new Cvid(5))).SendKey);
        // The receiver given by the caller is written as a number, whereas the cvid of the session
        // follows as a string. The rest of the body is not compared.
        Assert.StartsWith("""{"channel":"ch","realm":"r","class":"c","variety":"v","toCvid":5,"cvid":"42",""",
            TakeOne().Body);
    }
}
