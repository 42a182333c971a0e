/*
 * Drives web requests on a headless host, whose steps move time and the requests forward on the
 * test's own thread. Many tests replace the client's CreateVaeloWebRequestProxy with a FakeCall,
 * so that status, error text and duration are given; others talk to a ScriptedServer over a real
 * connection. A request is sent, the host is stepped until its task completes, and Ended then
 * reads the result. The factory must be replaced before Send, because the attempts are made from
 * it.
 */
using Corvane.Runtime;
using Vaelo;

namespace Kit.Tests.Runtime;

public sealed class WebRequestTests : IDisposable
{
    const string GaveUp = "Gave up retrying after low-level network error: The network connection was lost.";

    readonly HeadlessHost host = new();
    readonly VaeloWebClient client = new(new NetSettings());

    public void Dispose()
    {
        client.Dispose();
        host.Dispose();
    }

    /// <summary>A call that ends as it is told, after some frames.</summary>
    sealed class FakeCall : IVaeloWebRequestProxy
    {
        /// <summary>
        /// How many polls of IsDone still answer false; with the default 0 the call is done at the
        /// first poll.
        /// </summary>
        public int Frames;
        public long ResponseCode { get; init; }
        public string? Error { get; init; }
        public string? Text { get; init; } = "body";
        public byte[]? Data => null;
        public IReadOnlyDictionary<string, string>? ResponseHeaders { get; init; }
        public byte[]? Upload { get; set; }
        public int Timeout { get; set; }
        /// <summary>
        /// Reading this has a side effect: each poll counts Frames down. With Frames = 1 the first
        /// poll gives false and the second true, and from then on it stays true because the count
        /// only falls.
        /// </summary>
        public bool IsDone => Frames-- <= 0;
        public bool IsTimedOut => false;
        public float UploadProgress => 0;
        public float DownloadProgress => 0;
        public void SetRequestHeader(string name, string value) { }
        public void Send() { }
        public void Dispose() { }
    }

    /// <summary>
    /// Steps the host until the task completes or the limit of 60 is reached; in the second case
    /// Ended fails the test.
    /// </summary>
    WebResult Send(WebRequestBase request)
    {
        var sending = request.Send();
        host.WaitUntil(() => sending.IsCompleted, 60);
        return Ended(sending);
    }

    /// <summary>The result of a request that must have ended by now.</summary>
    static WebResult Ended(Task<WebResult> sending)
    {
        // Checked first because Result would block on an unfinished task, and the blocked thread
        // is the one that has to step the host.
        Assert.True(sending.IsCompleted);
        return sending.Result;
    }

    /// <summary>
    /// Hands out the same call object for each attempt, which works because a finished FakeCall
    /// stays finished. The factory stays replaced for later requests of the same test.
    /// </summary>
    WebResult Send(FakeCall call)
    {
        client.CreateVaeloWebRequestProxy = (_, _) => call;
        return Send(client.CreateRequest(WebMethod.Get, "http://host/")!);
    }

    /// <summary>
    /// Each row gives a status code, an error text and a STATUS header, then the expected class,
    /// retryability and status. With code 0 the status can come from the header ("HTTP/1.1 200
    /// Fine" gives 200) or from the start of the error text ("401: no" gives 401). A negative
    /// number before a comma is an error code and leaves the status at 0: "-1001,slow" is a
    /// Timeout. A 302 without an error text still fails, and of the status failures here just 503
    /// may be retried.
    /// </summary>
    [Theory]
    [InlineData(200, null, null, WebError.None, false, 200)]
    [InlineData(302, null, null, WebError.Status, false, 302)]
    [InlineData(404, "HTTP/1.1 404 Not Found", null, WebError.Status, false, 404)]
    [InlineData(503, "HTTP/1.1 503 Busy", null, WebError.Status, true, 503)]
    [InlineData(200, "who knows", null, WebError.UnknownError, false, 200)]
    [InlineData(0, null, "HTTP/1.1 200 Fine", WebError.None, false, 200)]
    [InlineData(0, "401: no", null, WebError.Status, false, 401)]
    [InlineData(0, "Cannot connect to destination host", null, WebError.UnknownError, false, 0)]
    [InlineData(0, "Could not resolve host: x", null, WebError.NoDns, true, 0)]
    [InlineData(0, "Network is unreachable", null, WebError.NoInternet, true, 0)]
    [InlineData(0, "Request timeout", null, WebError.Timeout, true, 0)]
    [InlineData(0, "-1001,slow", null, WebError.Timeout, true, 0)]
    [InlineData(0, "-1002,url", null, WebError.BadRequest, false, 0)]
    [InlineData(0, "-1101,file", null, WebError.UnknownError, false, 0)]
    public void Answers_are_classified_by_status_and_text(int code, string? error, string? statusHeader,
        WebError expected, bool retryable, int status)
    {
        var headers = statusHeader is null ? null : new Dictionary<string, string> { ["STATUS"] = statusHeader };
        var result = Send(new FakeCall { ResponseCode = code, Error = error, ResponseHeaders = headers });
        // ErrorInfo is read just for failures; a success is compared as WebError.None.
        Assert.Equal(
            (expected, retryable, status),
            (result.IsSuccessful ? WebError.None : result.ErrorInfo!.Error.ErrorType, result.IsRetryable,
                result.Response!.Status));
        // The body is kept when there is no error text or when the server answered with 400 or
        // above. A 404 with an error text therefore keeps "body", while a 200 with "who knows" has
        // none.
        Assert.Equal(status >= 400 || error is null ? "body" : null, result.Response.Text);
    }

    [Theory]
    [InlineData("-1009,offline", WebError.NoInternet)]
    [InlineData("-1200,handshake", WebError.SslError)]
    [InlineData("The network connection was lost.", WebError.NetworkingError)]
    public void Dropped_requests_are_repeated_within_one_time_limit(string text, WebError expected)
    {
        // Each attempt gets its own call, so the Timeout given to it can be read afterwards.
        var calls = new List<FakeCall>();
        client.CreateVaeloWebRequestProxy = (_, _) =>
        {
            calls.Add(new FakeCall { Error = text });
            return calls[^1];
        };
        var request = (VaeloWebRequest)client.CreateRequest(WebMethod.Post, "http://host/")!;
        var retries = new List<bool>();
        request.OnInternalWebError += (_, args) => retries.Add(args.WillRetry);
        var result = Send(request);
        // Four attempts fail: the first three announce another one, the fourth gives up.
        Assert.Equal([true, true, true, false], retries);
        Assert.Equal((expected, true), (result.ErrorInfo!.Error.ErrorType, result.IsRetryable));
        Assert.Equal("Gave up retrying after low-level network error: " + text, result.ErrorInfo!.Message);

        // Attempts of a little more than six seconds each: the third gets what is left of fifteen, and there is no fourth.
        calls.Clear();
        client.CreateVaeloWebRequestProxy = (_, _) =>
        {
            calls.Add(new FakeCall { Error = text, Frames = 1 });
            return calls[^1];
        };
        var sending = client.CreateRequest(WebMethod.Post, "http://host/")!.Send();
        // Stepped by hand, so that each step moves the clock by 6.1 seconds.
        while (!sending.IsCompleted)
            host.Step(6.1);
        // The limit covers all attempts together, in whole seconds: 15 at first, then 15 - 6.1 =
        // 8.9 given as 9, then 15 - 12.2 = 2.8 given as 3. The third attempt ends past 15, so the
        // request reports the time limit and not the lost connection.
        Assert.Equal([15, 9, 3], calls.Select(call => call.Timeout));
        Assert.Equal("Request timed out after 15 seconds.", Ended(sending).ErrorInfo!.Message);
    }

    [Fact]
    public void Held_or_stuck_requests_end_with_their_progress_timeout()
    {
        client.CreateVaeloWebRequestProxy = (_, _) => new FakeCall { ResponseCode = 200 };
        // Set before the requests are created, so both stay open although their calls are done at
        // once.
        client.HoldCompletion = true;
        var held = client.CreateRequest(WebMethod.Get, "http://host/")!;
        var stuck = client.CreateRequest(WebMethod.Get, "http://host/")!;
        stuck.ProgressTimeoutTimeSpan = TimeSpan.FromSeconds(2);
        var (first, second) = (held.Send(), stuck.Send());
        // 1.9 seconds is just under the limit of two; the 0.2 added below passes it. In between
        // just the first request is released, so the second one runs into its progress timeout.
        host.Advance(1.9);
        Assert.False(first.IsCompleted || second.IsCompleted);
        held.HoldCompletion = false;
        host.Advance(0.2);
        Assert.True(Ended(first).IsSuccessful);
        Assert.Equal("Request made no progress for 2 seconds and timed out.", Ended(second).ErrorInfo!.Message);

        // The client still holds completion, so this request would not finish by itself; Dispose
        // ends it as canceled, visible after one step.
        var dropped = client.CreateRequest(WebMethod.Get, "http://host/")!;
        var third = dropped.Send();
        dropped.Dispose();
        host.Step();
        Assert.Equal(WebError.Canceled, Ended(third).ErrorInfo!.Error.ErrorType);
    }

    [Fact]
    public void A_request_that_finds_no_room_ends_as_a_result()
    {
        // A task that never completes keeps its coroutine waiting, so 256 of them use up the room
        // that the request needs.
        var never = new TaskCompletionSource().Task;
        for (var i = 0; i < 256; i++)
            never.ToVaeloCoroutine();
        var errors = 0;
        client.OnError += (_, _) => errors++;
        var result = Send(new FakeCall { ResponseCode = 200 });
        // Runs before the comparison, so that a mismatch there cannot skip it.
        VaeloTaskUtil.Cleanup();
        Assert.Equal(
            (WebError.ProgressTimeout, true, 1), (result.ErrorInfo!.Error.ErrorType, result.IsRetryable, errors));
    }

    [Fact]
    public void An_attempt_can_be_given_its_end()
    {
        // With this many frames the calls do not finish by themselves, so the end can come just
        // from the attempt's Fake methods.
        client.CreateVaeloWebRequestProxy = (_, _) => new FakeCall { Frames = int.MaxValue };
        var answered = (VaeloWebRequest)client.CreateRequest(WebMethod.Get, "http://host/")!;
        var late = (VaeloWebRequest)client.CreateRequest(WebMethod.Get, "http://host/")!;
        var (first, second) = (answered.Send(), late.Send());
        // Kept in a variable because the attempt is examined again after its request has ended.
        var attempt = answered.WrappedRequest!;
        // The call's own response code is 0; the expected 201 is read from the STATUS header.
        attempt.FakeResponse(null, new Dictionary<string, string> { ["STATUS"] = "HTTP/1.1 201 Made" }, "faked");
        late.WrappedRequest!.FakeTimeout();
        host.Step();
        Assert.Equal((201, "faked"), (Ended(first).Response!.Status, Ended(first).Response!.Text));
        Assert.Equal(WebError.Timeout, Ended(second).ErrorInfo!.Error.ErrorType);
        // The ended attempt gives up its text, while the response handed to the caller keeps it.
        Assert.Null(attempt.DownloadedText);
    }

    [Fact]
    public void What_cannot_be_sent_ends_at_once_and_without_events()
    {
        // Both handlers share one counter, which must still be 0 after the two refused requests.
        var events = 0;
        client.OnRequestStarted += (_, _) => events++;
        client.OnError += (_, _) => events++;
        // The host is not stepped here: the task must already be complete when Send returns.
        Assert.Contains("No URL specified for web request.",
            Ended(client.CreateRequest(WebMethod.Get, "")!.Send()).ErrorInfo!.Message);
        Assert.StartsWith("The URL given was not valid: nowhere.  Exception: ",
            Ended(client.CreateRequest(WebMethod.Get, "nowhere")!.Send()).ErrorInfo!.Message);
        Assert.Equal(0, events);

        client.CreateVaeloWebRequestProxy = (_, _) => new FakeCall { ResponseCode = 200 };
        var request = client.CreateRequest(WebMethod.Get, "http://host/")!;
        Send(request);
        // A request can be sent once; a second Send gives a failed result that says so.
        Assert.Contains("sent", Ended(request.Send()).ErrorInfo!.Message);

        // An exception from the hook is the caller's own, so it comes out as a faulted task and
        // not as a result. Ended is avoided because Result would throw here.
        client.RewriteHook = _ => throw new FormatException();
        Assert.IsType<FormatException>(
            client.CreateRequest(WebMethod.Get, "http://host/")!.Send().Exception!.InnerException);
    }

    [Fact]
    public void Real_exchange_ends_on_the_main_thread_and_is_reported()
    {
        using var server = new ScriptedServer(ScriptedServer.Ok("Zoë"));
        var events = new List<string>();
        // Records that the client itself is the sender and that there is no response yet when the
        // request starts.
        client.OnRequestStarted += (sender, args) => events.Add($"started {sender == client} {args.Response is null}");
        client.OnSuccess += (_, args) => events.Add("success " + args.Response!.Text);
        client.RewriteHook = request => request.Headers["X-Hook"] = "yes";

        // A dictionary is sent as a form: the space in "na me" becomes "+" and the "&" in "a&b"
        // becomes "%26", which the last assertion looks for.
        var request = client.CreateRequest(server.Url, new Dictionary<string, string> { ["na me"] = "a&b" })!;
        Thread? endedOn = null;
        // Records the thread on which the callback runs, which must be the engine's main thread
        // although the exchange uses a real connection.
        var sending = request.Send().Callback(_ => endedOn = Thread.CurrentThread);
        Assert.True(host.WaitUntil(() => sending.IsCompleted));
        Assert.Equal(Engine.MainThread, endedOn);
        Assert.Equal(["started True True", "success Zoë"], events);
        Assert.Contains("X-Hook: yes", server.Requests[0]);
        Assert.Contains("Content-Type: application/x-www-form-urlencoded", server.Requests[0]);
        Assert.EndsWith("na+me=a%26b", server.Requests[0]);
    }

    /// <summary>
    /// Silence uses up the whole time limit in one attempt. The broken answers fail early and are
    /// repeated up to four attempts; one of them promises 50 bytes and delivers the four of "half".
    /// </summary>
    [Theory]
    [InlineData(ScriptedServer.Silence, WebError.Timeout, "Request timed out after 1 seconds.", 1)]
    [InlineData("", WebError.NetworkingError, GaveUp, 4)]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhalf", WebError.NetworkingError, GaveUp, 4)]
    [InlineData("what?", WebError.NetworkingError, GaveUp, 4)]
    public void A_bad_server_ends_in_a_result_in_time(string answer, WebError expected, string message, int attempts)
    {
        // On a busy machine the first request of a process needs more than its second to get out.
        using var good = new ScriptedServer(ScriptedServer.Ok(""));
        using var first = client.CreateRequest(WebMethod.Post, good.Url, "body"u8.ToArray())!;
        Send(first);

        // One answer more than the highest expected count, so a fifth attempt would be answered
        // and show up in Requests.
        using var server = new ScriptedServer([.. Enumerable.Repeat(answer, 5)]);
        using var request = client.CreateRequest(WebMethod.Post, server.Url, "body"u8.ToArray())!;
        // One second keeps the silent case short; 60 leaves the repeated attempts enough time, so
        // that they end by their count.
        request.TimeoutTimeSpan = TimeSpan.FromSeconds(expected == WebError.Timeout ? 1 : 60);
        var result = Send(request);
        Assert.Equal((expected, message, true),
            (result.ErrorInfo!.Error.ErrorType, result.ErrorInfo.Message, result.IsRetryable));
        Assert.Equal(attempts, server.Requests.Count);
    }

    [Fact]
    public void Secrets_stay_out_of_texts()
    {
        // The word "secret" is planted in the response text, a response header, the request body
        // and the Authorization header, so a single search of the result's text covers them all.
        client.CreateVaeloWebRequestProxy = (_, _) => new FakeCall
        {
            ResponseCode = 500,
            Error = "HTTP/1.1 500",
            Text = "secret answer",
            ResponseHeaders = new Dictionary<string, string> { ["Set-Cookie"] = "secret", ["X-Time"] = "5" },
        };
        var request = client.CreateRequest(WebMethod.Post, "http://host/", "secret body"u8.ToArray())!;
        request.Headers["Authorization"] = "token secret";
        request.Headers["app-id"] = "7";
        var text = Send(request).ToString();
        Assert.DoesNotContain("secret", text);
        // The payload appears by its size alone: "secret body" is 11 bytes.
        Assert.Contains("Post http://host/  Payload: 11 bytes\n", text);
        // The Authorization header keeps its name but its value becomes "***", while app-id is
        // shown in full.
        Assert.Contains("request.header: Authorization = ***\nrequest.header: app-id = 7\n", text);
        Assert.Contains("response.header: X-Time = 5\nresponse.Status = 500\n", text);
    }

    [Fact]
    public void Headers_are_found_in_any_letter_case()
    {
        // The dictionary passed in distinguishes letter case, so the response must do the
        // case-insensitive lookup itself. No bytes are passed either; Bytes has to encode the text
        // as UTF-8, two bytes for "é".
        var response = new BasicWebResponse(200, "é", null, new Dictionary<string, string> { ["Content-Type"] = "a" });
        Assert.Equal(("a", "a", null),
            (response.GetHeader("content-type"), response.GetHeader("CONTENT-TYPE"), response.GetHeader("other")));
        Assert.Equal("é"u8.ToArray(), response.Bytes);
    }
}
