/*
 * Checks the messaging service, and the manager of push tokens built on it, by the requests they
 * produce and the results they return. The constructor signs the client in as player 42 and sets a
 * plain success as the reply, which a test replaces when the answer matters. A test then waits for
 * one call and hands the expected request to ExpectCall, or shows that nothing was sent. Only the
 * push contact test uses a client of its own, because it has to begin without a session.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class MessagingTests : ServiceTest
{
    sealed class Device : DeviceInfoBase
    {
        public override string DeviceUniqueIdentifier => "device";
    }

    readonly MessagingService service;

    public MessagingTests()
    {
        service = new(Client, new Device());
        Client.SetSession(MakeSession());
        Reply = """{"status":0}""";
    }

    /// <summary>
    /// Takes the one recorded request and cuts the common start of its path, so
    /// "/messaging/v1/app/5000/channel/pn/id/42" is compared as "pn/id/42". A path with another app
    /// id keeps its full length and fails the comparison.
    /// </summary>
    void ExpectCall(string call, string body)
    {
        var asked = TakeOne();
        Assert.Equal((call, body),
            ($"{asked.Method} {asked.Path.Replace("/messaging/v1/app/5000/channel/", "")}", asked.Body));
    }

    [Fact]
    public void Contacts_are_saved_for_the_session()
    {
        Assert.True(
            Wait(service.SavePushNotificationContact(PushNotificationPlatform.Gcm, "product", "token",
                "en")).IsSuccessful);
        ExpectCall("PUT pn/id/42", """{"client_id":3,"device_id":"device","platform":"GCM","product_id":"product","token":"token","locale":"en"}""");
        // The third argument is sent inverted: false becomes an opt_out of 1, while null leaves
        // the field out. The same goes for player_ip, which is sent when empty but not when
        // omitted.
        Wait(service.SaveEmailContact("a@b.c", "en", false, ""));
        ExpectCall("PUT email/id/42", """{"email":"a@b.c","locale":"en","opt_out":1,"player_ip":""}""");
        Wait(service.SaveEmailContact("a@b.c", "en", null));
        ExpectCall("PUT email/id/42", """{"email":"a@b.c","locale":"en"}""");

        // The call is refused before it reaches the network: the error names the token, and no
        // request is recorded.
        var refused = Wait(service.SavePushNotificationContact(PushNotificationPlatform.Unknown, "product", "", "en"));
        Assert.Equal(MessagingError.PreconditionFailure, refused.ErrorValue);
        Assert.Contains("token", refused.ErrorInfo!.Message);
        Assert.Empty(TakeAll());
    }

    /// <summary>
    /// A status of 0 is not enough, since the data object and its ask_consent must be there too.
    /// With a failing status the code of the error counts: 5 is negated to -5, has no known meaning
    /// here and is shown in the message.
    /// </summary>
    [Theory]
    [InlineData("""{"status":0,"data":{"ask_consent":true}}""", "True")]
    [InlineData("""{"status":0,"data":{}}""", "InternalError: unable to get ask_consent")]
    [InlineData("""{"status":0}""", "InternalError: unable to parse data")]
    [InlineData("""{"status":5,"error":{"code":5,"message":"m"}}""", "InternalError: [Unknown Error Code: -5] m")]
    public void Consent_is_asked_when_the_service_says_so(string answer, string expected)
    {
        Reply = answer;
        Assert.Equal(expected, Show(Wait(service.ShouldShowConsentPrompt("a@b.c")).Map(result => result.ShowConsent)));
        ExpectCall("POST email/consent", """{"email":"a@b.c"}""");
    }

    /// <summary>
    /// A global opt_out of 1 decides alone, even without a list of apps. Otherwise the entry for
    /// app 5000 decides and those of other apps are passed over. An entry without app_id fails the
    /// whole answer, although the entry for 5000 follows it.
    /// </summary>
    [Theory]
    [InlineData("""{"global":{"opt_out":1}}""", "False")]
    [InlineData("""{"global":{"opt_out":0},"apps":[{"app_id":1,"opt_out":1},{"app_id":5000,"opt_out":0}]}""", "True")]
    [InlineData("""{"global":{"opt_out":0},"apps":[{"app_id":5000,"opt_out":1}]}""", "False")]
    [InlineData("""{"global":{"opt_out":0},"apps":[]}""", "InternalError: Didn't find app_id : 5000 in the response.")]
    [InlineData("""{"global":{"opt_out":0},"apps":[{"opt_out":1},{"app_id":5000,"opt_out":0}]}""",
        "InternalError: unable to parse  in apps")]
    [InlineData("""{"global":{"opt_out":0}}""", "InternalError: unable to parse list of apps")]
    public void Opt_in_holds_for_this_game_unless_all_mails_are_off(string data, string expected)
    {
        Reply = """{"status":0,"data":""" + data + "}";
        Assert.Equal(expected, Show(Wait(service.GetOptInStatus()).Map(result => result.OptIn)));
        ExpectCall("GET email/id/42/optouts", "");
    }

    [Fact]
    public void Choices_are_sent_for_this_game()
    {
        // The address is one segment of the path, so its slash must become %2F, while "+" and "@"
        // stay as they are.
        Wait(service.SetConsentBackoff("a+b/c@d.e"));
        ExpectCall("POST email/address/a+b%2Fc@d.e/backoff", "");
        // Opting in also lifts the global opt-out, because that would otherwise outweigh the
        // choice for this app. Opting out leaves the global setting alone.
        Wait(service.SetOptInStatus(true));
        ExpectCall("POST email/id/42/optouts", """{"apps":[{"app_id":"5000","opt_out":0}],"global":{"opt_out":0}}""");
        Wait(service.SetOptInStatus(false));
        ExpectCall("POST email/id/42/optouts", """{"apps":[{"app_id":"5000","opt_out":1}]}""");
        // Without a client the call still ends in an error result and does not throw.
        Assert.Equal(MessagingError.PreconditionFailure,
            Wait(new MessagingService(null!, new Device()).SetOptInStatus(true)).ErrorValue);
    }

    static string Show(Result<bool, MessagingError> result) =>
        result.IsSuccessful ? $"{result.SuccessValue}" : $"{result.ErrorInfo!.Error}: {result.ErrorInfo.Message}";

    [Fact]
    public void Messages_go_out_by_their_templates()
    {
        Wait(service.SendPushNotification(new Pid(7), new(3)
        {
            Locale = "en",
            ExtraData = new Dictionary<string, string> { ["a"] = "b" },
            IOSOptions = new(Badge: 1),
        }));
        ExpectCall("POST pn/id/7/send", """{"template_id":3,"locale":"en","extra":{"a":"b"},"""
            + "\"ios\":{\"action_loc_key\":null,\"badge\":1,\"category\":null,\"mutable\":false,\"silent\":false,\"sound\":null}}");

        // Results come in the order of the recipients: the first has code 0 and succeeds, the
        // second has 4047 and becomes RequestThrottled, though the batch as a whole succeeded.
        Reply = """{"data":[{"status_code":0},{"status_code":4047,"error":{"code":4047,"message":"slow down"}}]}""";
        var message = new BasicNotificationParameters(3);
        var sent = Wait(service.SendBatchEmail([new Pid(7), new Pid(8)], message)).SuccessValue!;
        Assert.Equal((true, MessagingError.RequestThrottled), (sent[0].IsSuccessful, sent[1].ErrorValue));
        ExpectCall("POST email/batchsend", """[{"template_id":3,"cvid":"7"},{"template_id":3,"cvid":"8"}]""");
    }

    [Theory]
    [InlineData("FCM", false, "GCM")]
    [InlineData("ADM", false, "ADM")]
    [InlineData("APNS", true, "APNS_SANDBOX")]
    public void Push_contact_waits_for_the_sign_in(string provider, bool isSandbox, string platform)
    {
        // This client has no session yet, so there is no player for whom a contact could be saved.
        var newcomer = MakeClient(new());
        using var center = new NotificationCenter(new InMemoryPreferences(), new ManualHeartBeat());
        using var tokens = new PushNotificationTokenManager(
            center, new(newcomer, new Device()), newcomer, new(() => "en", "product") { UseApnsSandbox = isSandbox });
        var request = tokens.RequestPushNotificationToken();
        tokens.OnRegistrationIdReceived(provider, "id");
        Assert.True(Wait(request).IsSuccessful);
        // The token request is complete without a sign-in, but nothing may be sent before the
        // session is set.
        Assert.Empty(TakeAll());
        newcomer.SetSession(MakeSession(9));
        var calls = new List<Asked>();
        // The contact is saved in the background after the sign-in, so the test polls. TakeAll
        // empties the record each time, which is why the calls are gathered in a list.
        WaitUntil(() =>
        {
            calls.AddRange(TakeAll());
            return calls.Count > 0;
        });
        var saved = Assert.Single(calls);
        Assert.Equal("/messaging/v1/app/5000/channel/pn/id/9", saved.Path);
        Assert.Contains($"\"platform\":\"{platform}\"", saved.Body);
    }
}
