/*
 * Checks what the service client sends, how it turns answers and failures into results, and how it
 * treats the end and the renewal of a session. Simple tests set Reply and inspect the recorded
 * request; where the answer must depend on the token, Restart gets a function instead. The session
 * tests start a request, change the session or dispose the client while it is under way, and only
 * then wait for it. Events are collected in strings or counters, which show a report that is
 * missing as well as one made twice.
 */
using System.Security.Cryptography;

using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class ServiceClientTests : ServiceTest
{
    [Fact]
    public void Requests_carry_who_speaks()
    {
        // A GET sends no body, so the given field appears neither there nor in the path, and there
        // is no content type. Before the sign-in there is no authorization, but the app id is sent
        // already.
        Wait(Client.RequestJson("/a/b", WebMethod.Get, new() { ["unsent"] = 1 }));
        var asked = TakeOne();
        Assert.Equal(("GET", "/a/b", "", "5000", null),
            (asked.Method, asked.Path, asked.Body, asked["app-id"], asked["Authorization"]));
        Assert.Null(asked["Content-Type"]);
        Assert.NotNull(asked["client-id"]);

        // The session adds the token and the network id. The client's own app id wins over the
        // "App-Id" given by the caller, while "own" passes through, and "ë" is escaped so that the
        // body is plain ASCII.
        Client.SetSession(MakeSession());
        Wait(Client.RequestJson("a", WebMethod.Post, new() { ["text"] = "Zoë" },
            headers: new Dictionary<string, string> { ["App-Id"] = "1", ["own"] = "2" }));
        asked = TakeOne();
        Assert.Equal(("""{"text":"Zo\u00eb"}""", "application/json", "token secret", "47", "5000", "2"),
            (asked.Body, asked["Content-Type"], asked["Authorization"], asked["network-id"],
                asked["app-id"], asked["own"]));

        // A session given with the call is used in place of the client's own for this request.
        // Without a body there is no content type.
        Wait(Client.RequestString("a", WebMethod.Put, session: MakeSession(7, "other")));
        asked = TakeOne();
        Assert.Equal(("token other", null), (asked["Authorization"], asked["Content-Type"]));

        // The simple request adds no authorization, even though the client has a session, and
        // leaves the caller's app id alone.
        Wait(Client.SimpleRequestString("a", WebMethod.Delete,
            headers: new Dictionary<string, string> { ["App-Id"] = "1" }));
        asked = TakeOne();
        Assert.Equal(("1", null), (asked["app-id"], asked["Authorization"]));

        // From here on the client speaks as the application: the player's token is no longer sent,
        // although a session was set before.
        Client.SetInternalAuth();
        Wait(Client.RequestString("a", WebMethod.Get));
        asked = TakeOne();
        Assert.Equal(("app", null), (asked["auth-type"], asked["Authorization"]));
    }

    /// <summary>
    /// The limit is inclusive: 511 characters go out as they are and 512 are packed. The server
    /// unpacks the body before recording it, so the same text is expected either way.
    /// </summary>
    [Theory]
    [InlineData(511, 'a', null)]
    [InlineData(512, 'a', "gzip")]
    [InlineData(512, '\0', null)] // noise that does not get shorter
    public void LargeBodiesAreCompressedWhenThatHelps(int length, char fill, string? encoding)
    {
        // The fixed seed gives the same noise in each run. Characters from 1 to 127 take one byte
        // each in UTF-8, so the length in characters is also the length in bytes.
        var noise = new Random(1);
        var body = new string(
            [.. Enumerable.Range(0, length).Select(_ => fill == '\0' ? (char)noise.Next(1, 128) : fill)]);
        Wait(Client.RequestString("a", WebMethod.Post, body));
        var asked = TakeOne();
        Assert.Equal((encoding, body), (asked["Content-Encoding"], asked.Body));
    }

    /// <summary>
    /// "[1]" is valid JSON but not an object, so it fails just as broken text does. Of the two
    /// server errors only 503 may be retried. Status and text of the answer are kept in the result
    /// in each case, also beside an error.
    /// </summary>
    [Theory]
    [InlineData(200, """{"a":1}""", null, false)]
    [InlineData(200, "[1]", TransportError.CouldNotDeserializeResponse, false)]
    [InlineData(200, "half {", TransportError.CouldNotDeserializeResponse, false)]
    [InlineData(500, """{"a":1}""", TransportError.InternalError, false)]
    [InlineData(503, "", TransportError.InternalError, true)]
    public void Every_answer_is_a_result(int status, string body, TransportError? error, bool isRetryable)
    {
        Reply = new(status, body);
        var result = Wait(Client.RequestJson("a", WebMethod.Get));
        Assert.Equal((error, isRetryable, status, body),
            (result.ErrorInfo?.Error.ErrorType, result.IsRetryable, result.Response!.Status, result.Response.Text));
        if (error is null) Assert.Equal(1, result.ResponseValue.GetInt("a", 0));
    }

    [Fact]
    public void Broken_connections_and_late_answers_are_results_too()
    {
        // The status says 200 and the bytes that arrive are complete JSON, but the promised length
        // is not reached, so this must not count as a success.
        Reply = new(200, """{"a":1}""") { IsHalf = true };
        var half = Wait(Client.RequestJson("a", WebMethod.Get));
        Assert.Equal(TransportError.InternalError, half.ErrorInfo!.Error.ErrorType);

        // The server does not answer at all, so the status 408 in the response was made by the
        // client when its 0.1 seconds were over.
        Reply = new Answer(200, "{}") { Delay = Timeout.InfiniteTimeSpan };
        var late = Wait(
            MakeClient(new() { ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(0.1) }).RequestJson("a", WebMethod.Get));
        Assert.Equal((TransportError.Timeout, 408, true, "Web request timed out"),
            (late.ErrorInfo!.Error.ErrorType, late.Response!.Status, late.IsRetryable, late.ErrorInfo.Message));

        // The answer takes 0.5 seconds against a timeout of 0.1 and is still accepted, because a
        // large body is given more time. The 16,384 hex digits are random so that packing cannot
        // make them small: at four bits each, about 8 KB remain.
        Reply = new Answer(200, "{}") { Delay = TimeSpan.FromSeconds(0.5) };
        var drawing = Convert.ToHexString(RandomNumberGenerator.GetBytes(8192));
        var slow = Wait(MakeClient(new() { ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(0.1) })
            .RequestJson("a", WebMethod.Post, new() { ["drawing"] = drawing }));
        Assert.True(slow.IsSuccessful);

        // Clears what was recorded so far, so that the last check sees only what is sent after
        // disposal.
        TakeAll();
        Client.Dispose();
        var refused = Wait(Client.RequestJson("a", WebMethod.Get));
        Assert.Equal(TransportError.PreconditionFailed, refused.ErrorInfo!.Error.ErrorType);
        Assert.Empty(TakeAll());
    }

    /// <summary>
    /// The end of a session needs status 403 and a category of cvis.auth, in which case does not
    /// matter; the same category with 401 is not reported. "Exception" says too little by itself
    /// and counts only with the message about the missing account.
    /// </summary>
    [Theory]
    [InlineData(403, "CVIS.auth.expired", "", "expired")]
    [InlineData(403, "cvis.auth.NetworkTokenInvalid", "", "expired")]
    [InlineData(403, "cvis.auth.Exception", "cvis.account.accountNotFound", "deleted")]
    [InlineData(403, "cvis.auth.Exception", "something else", "")]
    [InlineData(401, "cvis.auth.Expired", "", "")]
    public void End_of_the_session_is_reported_once(int status, string category, string message, string expected)
    {
        var reported = "";
        Client.SessionExpired += (_, _) => reported += "expired";
        Client.AccountDeleted += (_, _) => reported += "deleted";
        var refusal = new Answer(status, "no", ("ERROR-CATEGORY", category), ("ERROR-MESSAGE", message));
        var session = MakeSession();
        Client.SetSession(session);

        // Asked before the new token, answered after it.
        Reply = refusal;
        var early = Client.RequestString("a", WebMethod.Get);
        session.SetToken("new", DateTime.MaxValue);
        Assert.False(Wait(early).IsSuccessful);
        // The refusal was for the token that has since been replaced, so it says nothing about the
        // session as it is now.
        Assert.Equal("", reported);

        Wait(Client.RequestString("a", WebMethod.Get));
        // A second refusal of the same token must not be reported again.
        Wait(Client.RequestString("a", WebMethod.Get));
        Assert.Equal(expected, reported);

        // A new token starts afresh, so its refusal is reported once more and the text holds the
        // expected word twice.
        session.SetToken("newer", DateTime.MaxValue);
        Wait(Client.RequestString("a", WebMethod.Get));
        Assert.Equal(expected + expected, reported);
    }

    /// <summary>
    /// After Done the request is repeated and succeeds. Unanswered ends as a timeout without an
    /// event, since the session may still be good. Only the last two say that it is over: the
    /// request keeps its 403 and the matching event is raised.
    /// </summary>
    [Theory]
    [InlineData(SessionRenewal.Done, 200, "")]
    [InlineData(SessionRenewal.Unanswered, 408, "")]
    [InlineData(SessionRenewal.Refused, 403, "expired")]
    [InlineData(SessionRenewal.AccountDeleted, 403, "deleted")]
    public void A_session_is_renewed_once_for_all_that_wait(SessionRenewal outcome, int status, string expected)
    {
        // Only the renewed token is accepted, so the request can succeed only if it is repeated
        // with the new session.
        Restart(asked => asked["Authorization"] == "token new"
            ? "{}"
            : new Answer(403, "no", ("ERROR-CATEGORY", "cvis.auth.Expired")));
        var client = MakeClient(new());
        var reported = "";
        client.SessionExpired += (_, _) => reported += "expired";
        client.AccountDeleted += (_, _) => reported += "deleted";
        // Completed by hand, which keeps the renewal open until a second caller has joined it.
        var renewal = new TaskCompletionSource<SessionRenewal>();
        var renewals = 0;
        client.Renew = () =>
        {
            renewals++;
            return renewal.Task;
        };
        // Started before there is a session, so it waits for readiness and sends its request as
        // soon as the sign-in below makes the client ready.
        var request = AskOnceReady();
        client.SetSession(MakeSession());
        WaitUntil(() => renewals > 0);
        // Called while the refused request is already waiting for its renewal. It has to join that
        // one, as the count of 1 at the end shows.
        var other = client.RenewSession();
        // The new session must be in place before the outcome is announced, because the waiting
        // request then goes out again with whatever session the client has.
        if (outcome == SessionRenewal.Done) client.SetSession(MakeSession(token: "new"));
        renewal.SetResult(outcome);
        Assert.Equal((status, outcome == SessionRenewal.Done), (Wait(request).Response!.Status, Wait(other)));
        Assert.Equal((1, expected), (renewals, reported));

        // As the game loads its records: the first call goes out while the sign-in is still being told to all.
        async Task<ServiceClientResult<string>> AskOnceReady()
        {
            await client.WaitForReady();
            return await client.RequestString("a", WebMethod.Get);
        }
    }

    /// <summary>A sign-in was answered just before the computer slept for days, and is heard of after the renewal.</summary>
    [Fact]
    public void A_token_that_comes_too_late_is_renewed_as_well()
    {
        Restart(asked => asked["Authorization"] == "token new"
            ? "{}"
            : new Answer(403, "no", ("ERROR-CATEGORY", "cvis.auth.Expired")));
        var client = MakeClient(new());
        var ends = 0;
        client.SessionExpired += (_, _) => ends++;
        // The first renewal brings a token that the server refuses as well, so a second one is
        // needed. A third would find the queue empty and throw.
        var tokens = new Queue<string>(["late", "new"]);
        client.Renew = () =>
        {
            client.SetSession(MakeSession(token: tokens.Dequeue()));
            return Task.FromResult(SessionRenewal.Done);
        };
        client.SetSession(MakeSession());
        // The caller sees only the final 200, and the refusal in between is not reported as the
        // end of the session.
        Assert.Equal((200, 0), (Wait(client.RequestString("a", WebMethod.Get)).Response!.Status, ends));
    }

    /// <summary>Who waits for it goes on a frame later, and another sign-in may end the game before that.</summary>
    [Fact]
    public void A_session_that_is_renewed_as_the_game_ends_is_not_used()
    {
        using var log = new LogCapture();
        Client.SetSession(MakeSession());
        Reply = new(403, "no", ("ERROR-CATEGORY", "cvis.auth.Expired"));
        var renewal = new TaskCompletionSource<SessionRenewal>();
        Client.Renew = () => renewal.Task;
        // The renewal is begun first and stays open, so the request after it depends on its
        // outcome.
        var renewing = Client.RenewSession();
        var late = Client.RequestString("a", WebMethod.Get);
        // A simple request does not wait for the renewal, so it makes a full round trip while that
        // is still open.
        Wait(Client.SimpleRequestString("b", WebMethod.Get));
        // Disposal follows at once, before those who wait for the renewal have gone on.
        renewal.SetResult(SessionRenewal.Done);
        Client.Dispose();
        // The renewal itself counts as done, but the request ends with 408 instead of using the
        // new session, and nothing is logged about it.
        Assert.Equal((true, 408), (Wait(renewing), Wait(late).Response?.Status));
        Assert.Empty(log.Take());
    }

    [Fact]
    public void What_a_disposed_client_hears_concerns_nobody()
    {
        var reported = 0;
        Client.SessionExpired += (_, _) => reported++;
        Client.SetSession(MakeSession());
        Reply = new(403, "no", ("ERROR-CATEGORY", "cvis.auth.Expired"));
        // Already under way when the client is disposed. The caller still gets the 403, but no
        // event may follow from it.
        var late = Client.RequestString("a", WebMethod.Get);
        Client.Dispose();
        Assert.Equal((403, 0), (Wait(late).Response!.Status, reported));
    }

    [Fact]
    public void Is_ready_with_the_first_token()
    {
        var events = "";
        Client.SessionIsSet += (_, _) => events += "set ";
        Client.Ready += (_, _) => events += "ready ";
        var waiting = Client.WaitForReady();
        // Setting a session without a token raises SessionIsSet alone. Ready and the waiting task
        // need the token as well.
        var session = MakeSession(token: null);
        Client.SetSession(session);
        Assert.Equal(("set ", false), (events, waiting.IsCompleted));
        // Readiness depends on there being a token and not on its expiry, which here lies at the
        // earliest possible date.
        session.SetToken("token", DateTime.MinValue);
        Assert.Equal(("set ready ", true, true), (events, waiting.IsCompleted, Client.HasUserAuth));

        // Another session without a token takes the readiness back, so a new wait is open again.
        Client.SetSession(MakeSession(token: null));
        Assert.False(Client.WaitForReady().IsCompleted);
    }

    [Fact]
    public void Settings_know_the_address_of_their_environment()
    {
        // The table of addresses is static: it is filled before the container is built and emptied
        // at the end, so that other tests do not find this entry.
        ServicesSettings.CorvaneServicesUrls[CorvaneServicesEnvironment.Production] = "http://host/";
        var builder = new Cvk.Builder(new("5000", "1.0"));
        builder.Register<CvkDependencyServicesCommon>();
        using (var container = builder.Build(true))
        {
            var settings = container.Get<ServiceClientBase>().Settings;
            Assert.Equal(("5000", "http://host/", 10f, 512u),
                (settings.CorvaneAppId, settings.CorvaneServiceUrl, settings.ServiceTimeout,
                    settings.MinimumCompressionLength));
            // A builder made from existing settings can replace the address, which then wins over
            // the one from the table.
            Assert.Equal("http://own/",
                new ServicesSettings.Builder(settings) { CorvaneServiceUrl = "http://own/" }.Build().CorvaneServiceUrl);
        }
        ServicesSettings.CorvaneServicesUrls.Clear();
    }

    [Fact]
    public void Players_speak_for_themselves_and_the_application_for_others()
    {
        // Null stands for the player who is signed in, and an id for somebody else. A session
        // allows only the first and internal authorization only the second, so each check changes
        // its answer after SetInternalAuth.
        Pid? player = new Pid(7);
        Assert.False(ServicesPreconditions.HasUserOrInternalAuth(Client));
        Client.SetSession(MakeSession());
        // The type is written out because null alone gives the compiler nothing to infer it from.
        Assert.True(ServicesPreconditions.HasUserOrInternalAuth<Pid>(Client, null));
        Assert.False(ServicesPreconditions.HasUserOrInternalAuth(Client, player));
        Client.SetInternalAuth();
        Assert.False(ServicesPreconditions.HasUserOrInternalAuth<Pid>(Client, null));
        Assert.True(ServicesPreconditions.HasUserOrInternalAuth(Client, player));
    }
}
