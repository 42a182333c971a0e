/*
 * Exercises the queued web client, the plugin bridge, both kinds of socket, JSON patches and the
 * JSON writers, mostly at their edges: failures, lost connections, odd input. Each test gets a
 * fresh host and dispatcher, and where work needs frames the test drives them itself through
 * WaitUntil or Step. Web requests never reach a network: ListedClient hands out requests that the
 * test completes by hand. Only the last test talks over a real socket, to an echo server of its
 * own.
 */
using System.Text;
using Corvane.Runtime;
using Corvane.Tracking;
using Kit.Tests.Services;
using Vaelo;

namespace Kit.Tests.Runtime;

/// <summary>Parts of the kit that the game does not take itself.</summary>
public sealed class SideRoadTests : IDisposable
{
    /// <summary>
    /// Initializers run in order, so the host is there before the dispatcher; Dispose goes the
    /// other way round.
    /// </summary>
    readonly HeadlessHost host = new();
    readonly VaeloThreadDispatcher dispatcher = new();

    public void Dispose()
    {
        dispatcher.Dispose();
        host.Dispose();
    }

    [Fact]
    public void Whoever_was_refused_a_part_can_still_be_disposed()
    {
        // Nothing is asserted: the test passes if neither the constructors nor Dispose throw over
        // the missing parts.
        new Batcher<int>(null!, (RunJobDelegate<int>)((_, _) => { })).Dispose();
        new NetStatus(null!, dispatcher, new()).Dispose();
        new BatchedTrackService(null!, null!, null!, null!, null!, null, null, null, null!, null!, null!).Dispose();
    }

    [Fact]
    public void Queued_client_sends_so_many_at_a_time_and_only_online()
    {
        var sent = new List<WebRequestManual>();
        var settings = new NetSettings
        {
            MaxConcurrentRequests = 2,
            WebQueueWaitForInternetTimeoutTimeSpan = TimeSpan.FromMilliseconds(20),
        };
        // Reachability says None throughout, so the client is online only because the test sets
        // IsOnline by hand.
        using var status = new ReachabilityNetStatus(() => Reachability.None, settings, dispatcher);
        using var client = new QueuedWebClient(new ListedClient(sent), status, settings);
        status.IsOnline = true;
        var events = 0;
        // Adds up the statuses, so a total of 200 proves that exactly one success was reported.
        client.OnSuccess += (_, args) => events += args.Response!.Status;

        Task<WebResult>[] sending =
            [.. Enumerable.Range(0, 3).Select(_ => client.CreateRequest(WebMethod.Get, "http://host/")!.Send())];
        // The third request has already been created by the inner client but waits unsent, since
        // two are under way.
        Assert.Equal([true, true, false], sent.Select(request => request.HasSent()));
        // Success frees a place, and the third request goes out before this call returns.
        sent[0].SetSuccess(new BasicWebResponse(200, "", null, null));
        Assert.Equal((true, true, 200), (sending[0].IsCompletedSuccessfully, sent[2].HasSent(), events));

        status.IsOnline = false;
        // Two requests are still unanswered and the connection is gone, so this one can only wait
        // until the 20 milliseconds are over.
        var late = client.CreateRequest(WebMethod.Get, "http://host/")!.Send();
        bool? givenUp = null;
        client.QueueDelayedRequest(failure => givenUp = failure);
        Assert.True(host.WaitUntil(() => givenUp == true));
        // Purged requests end with an error result, not with an exception, so reading the result
        // does not throw.
        Assert.StartsWith("Purging all web requests: No Internet connection after 00:00:00.02",
            Ended(late).ErrorInfo!.Message);
    }

    [Fact]
    public void Queued_client_is_not_held_up_by_what_fails_at_once()
    {
        var settings = new NetSettings { MaxConcurrentRequests = 1 };
        using var status = new ReachabilityNetStatus(() => Reachability.None, settings, dispatcher);
        // The hook throws while the request is being sent, which gives a task that has failed by
        // the time Send returns.
        using var engine = new VaeloWebClient(settings) { RewriteHook = _ => throw new InvalidOperationException() };
        using var client = new QueuedWebClient(engine, status, settings, dispatcher);
        status.IsOnline = true;
        Assert.True(client.CreateRequest(WebMethod.Get, "http://host/")!.Send().IsFaulted);
        bool? givenUp = null;
        client.QueueDelayedRequest(failure => givenUp = failure);
        // An answer of false means the turn came. It shows that the failed request gave back the
        // only place; had it not, the value would still be null and the assertion would fail.
        Assert.False(givenUp);

        // The first finds the connection gone while the second still waits.
        var impatient = settings with { WebQueueWaitForInternetTimeoutTimeSpan = TimeSpan.Zero };
        using var other = new QueuedWebClient(engine, status, impatient, dispatcher);
        other.QueueDelayedRequest(_ =>
        {
            // The outer callback still holds the only place, so this one has to queue, and with a
            // waiting time of zero it is given up once the connection goes.
            other.QueueDelayedRequest(failure => givenUp = failure);
            status.IsOnline = false;
        });
        // The value was false before, so true can only come from the inner callback.
        Assert.True(givenUp);
    }

    [Fact]
    public void Manual_request_keeps_its_result_when_a_listener_disposes_it()
    {
        var request = new WebRequestManual(WebMethod.Get, "http://host/", null);
        // Disposal happens in the middle of reporting success, before the task is looked at; it
        // must not turn the result into a cancellation or an error.
        request.OnSuccess += (_, _) => request.Dispose();
        var sending = request.Send();
        request.SetSuccess(null);
        Assert.True(Ended(sending).IsSuccessful);
    }

    [Fact]
    public void A_bare_path_is_no_address()
    {
        using var client = new VaeloWebClient(new());
        // A rooted file path can pass for an absolute file address when parsed, so the client has
        // to refuse it by itself. It does so without waiting for a frame.
        var sending = client.CreateRequest(WebMethod.Get, typeof(SideRoadTests).Assembly.Location)!.Send();
        Assert.StartsWith("The URL given was not valid", Ended(sending).ErrorInfo!.Message);
    }

    /// <summary>
    /// Checks completion first, so that reading the result can never block the thread that drives
    /// the frames.
    /// </summary>
    static T Ended<T>(Task<T> task)
    {
        Assert.True(task.IsCompleted);
        return task.Result;
    }

    /// <summary>
    /// Lists each request when it is created, not when it is sent, so tests can tell waiting
    /// requests from sent ones by HasSent.
    /// </summary>
    sealed class ListedClient(List<WebRequestManual> requests) : WebClientBase
    {
        public override WebRequestBase CreateRequest(WebMethod method, string url, byte[]? payload = null)
        {
            requests.Add(new(method, url, payload));
            return requests[^1];
        }

        public override WebRequestBase CreateRequest(string url,
            IReadOnlyDictionary<string, string>? parameters = null) =>
            CreateRequest(WebMethod.Post, url);

        protected override void Dispose(bool disposing) { }
    }

    [Fact]
    public void Native_answers_reach_their_receiver()
    {
        var heard = new List<string>();
        // Without the second argument a receiver is dropped after its first answer; passing true
        // keeps it until it is unregistered.
        var once = PluginCallbackBridge.RegisterPluginCallback(
            result => heard.Add($"once {result.Data} {result.HasError}"));
        var always = PluginCallbackBridge.RegisterPluginCallback(
            result => heard.Add($"always {result.DataAsDictionary!["x"]}"), true)!;
        // The second answer comes too late for the receiver that listens once. Identifiers count
        // both as text and as bare numbers, and the last two answers are passed over without an
        // exception. Three dollar signs are needed where the JSON itself ends in two closing
        // braces.
        foreach (var answer in new[]
        {
            $$"""{"callbackId":"{{once}}","data":"d","error":"e"}""",
            $$"""{"callbackId":{{once}}}""",
            $$$"""{"callbackId":{{{always}}},"data":{"x":1}}""",
            $$$"""{"callbackId":"{{{always}}}","data":{"x":2}}""",
            "{}",
            "no json",
        })
            PluginCallbackBridge.Instance.InvokeCallback(answer);
        // The bridge allows one living instance, so a second component is gone as soon as it is
        // added.
        Assert.False(new SceneObject("second").Add<PluginCallbackBridge>().IsAlive);
        Assert.Equal(["once d True", "always 1", "always 2"], heard);
        Assert.True(PluginCallbackBridge.UnregisterCallback(always));
        Assert.False(PluginCallbackBridge.UnregisterCallback(always));
        Assert.False(PluginCallbackBridge.UnregisterCallback(null!));
    }

    [Fact]
    public void Browser_sockets_report_through_the_bridge()
    {
        var heard = new List<string>();
        using var socket = new WebSocketJavascript(new DesktopSockets(new WebSocketTestFactory()));
        socket.OnOpen += (_, _) => heard.Add("open");
        socket.OnError += (_, _) => heard.Add("error");
        // Text is noted as it is, bytes as hex digits: the data "AAE=" is the bytes 0 and 1, hence
        // "0001".
        socket.OnMessage += (_, args) => heard.Add(args.Data.Match(text => text, Convert.ToHexString));
        socket.OnClose += (_, args) => heard.Add($"closed {args.Code} {args.Reason} {args.WasClean}");
        socket.Connect(new("ws://host/"));
        Assert.True(host.WaitUntil(() => heard.Count == 1));
        using var logged = new LogCapture();
        foreach (var data in new[]
        {
            """{"eventType":2,"type":"byte[]","data":"AAE="}""",
            """{"eventType":2,"type":"other"}""",
            """{"eventType":3,"code":1000,"reason":""}""",
            """{"eventType":9}""",
        })
            socket.PluginCallback(new("1", Json.Deserialize(data), null));
        // Only the first of the four messages raises an event; the other three are logged and go
        // no further.
        Assert.Equal(3, logged.Take().Length);
        socket.Send("Zoë");
        socket.Send("error");
        socket.Close(1001, "bye");
        // What was sent and the closing need one frame to be reported, in the order of the calls.
        host.Step();
        Assert.Equal(["open", "0001", "Zoë", "error", "closed 1001 bye True"], heard);
    }

    [Fact]
    public void Patches_are_read_and_written()
    {
        const string Patch = """[{"op":"add","path":"/a","value":{"x":1}},{"op":"remove","path":"/b"},{"op":"move","from":"/c","path":"/d"}]""";
        // Puts an unknown member in front of each op, which the reader must skip. The text written
        // back has to equal the patch without it.
        var operations = JsonPatchOperationUtil.Parse(Patch.Replace("\"op\"", "\"other\":[],\"op\""))!;
        Assert.Equal(new JsonPatchOperationMove("/c", "/d"), operations[2]);
        Assert.Equal(Patch, JsonPatchOperationUtil.ToJson(operations!).ToString());
        Assert.Equal("null", JsonPatchOperationUtil.ToJson(null).ToString());
        // Operation names are matched by case, so "ADD" is not "add".
        Assert.Equal("Unexpected operation type: ADD",
            Assert.Throws<FormatException>(() => JsonPatchOperationUtil.Parse("""[{"op":"ADD"}]""")).Message);
    }

    [Fact]
    public void Large_trees_are_written_over_several_frames()
    {
        var tree = Enumerable.Range(0, 300_000).Select(i => new Dictionary<string, object?> { ["i"] = i }).ToList();
        var text = new StringBuilder();
        var frames = 0;
        // Each step stands for one frame; the text is complete only when the steps have run out.
        for (var steps = new JsonCoroutine.Serializer(tree, text).Serialize(); steps.MoveNext();)
            frames++;
        Assert.True(frames > 1);
        Assert.Equal(Json.Serialize(tree), text.ToString());
    }

    /// <summary>
    /// A value of no known JSON kind is written through ToString, so this one fails in the middle
    /// of writing.
    /// </summary>
    sealed class Unprintable
    {
        public override string ToString() => throw new InvalidOperationException("no text");
    }

    [Fact]
    public void Writers_end_what_they_can_when_a_value_fails()
    {
        using var logged = new LogCapture();
        var broken = new Dictionary<string, object?> { ["a"] = new Unprintable() };
        // The array with the broken value is closed after 1, and its 3 is lost, while the outer
        // array goes on with 2. The output stays valid JSON and the failure is only logged.
        Assert.Equal("[[1],2]", Json.Serialize(new object[] { new object[] { 1, broken, 3 }, 2 }));
        Assert.StartsWith("no text: CvMiniJSON SerializeArray threw an exception: ", Assert.Single(logged.Take()));

        var steps = new JsonCoroutine.Serializer(broken, null).Serialize();
        // The stepwise writer does not throw; it hands the exception out as its current value, so
        // the loop stops at the first step that is not null.
        while (steps.MoveNext() && steps.Current is null)
        {
        }
        Assert.IsType<InvalidOperationException>(steps.Current);

        var sink = new StringWriter();
        Assert.Throws<ArgumentException>(() => new JsonWriter(sink).WriteSerialized("[true, 1.2.3]"));
        // Text is copied while it is being checked, without the blanks, so what came before the
        // second point is already written when the exception comes.
        Assert.Equal("[true,1.2", sink.ToString());
    }

    [Fact]
    public void The_stepwise_writer_and_its_reader_have_rules_of_their_own()
    {
        var text = new StringBuilder();
        // A bare null adds nothing to the text, whereas a null inside a list is written as null.
        // The Queue is not treated as a list and ends up as its type name.
        JsonCoroutine.Serialize(null, text);
        JsonCoroutine.Serialize(new List<object?> { null, new System.Collections.Queue() }, text);
        Assert.Equal("""[null,"System.Collections.Queue"]""", text.ToString());
        // Whole numbers come back as long, those with a fraction as double.
        Assert.Equal([1L, 1500.0], (List<object?>)JsonCoroutine.Deserialize("[1,1.5e3]")!);
        Assert.Throws<FormatException>(() => JsonCoroutine.Deserialize("1e3"));
        Assert.Throws<OverflowException>(() => JsonCoroutine.Deserialize("[1,"));
    }

    [Fact]
    public async Task Sockets_carry_messages_both_ways()
    {
        // The answer to the handshake depends on the request, so a small server of its own.
        using var listener = OwnMachine.Listen();
        var echo = Task.Run(async () =>
        {
            // The protocol name must match the one the client passes to Connect.
            var context = await (await listener.GetContextAsync()).AcceptWebSocketAsync("lines");
            var buffer = new byte[100];
            for (var i = 0; i < 2; i++)
            {
                var message = await context.WebSocket.ReceiveAsync(buffer, default);
                await context.WebSocket.SendAsync(buffer.AsMemory(0, message.Count),
                    message.MessageType, true, default);
            }
            // After two echoes the next thing to arrive is the client's closing message, which has
            // to be read before it is answered.
            await context.WebSocket.ReceiveAsync(buffer, default);
            await context.WebSocket.CloseOutputAsync(System.Net.WebSockets.WebSocketCloseStatus.NormalClosure,
                "bye", default);
        });

        // Events may come from other threads, so they go through a collection that Next can wait
        // on.
        var heard = new System.Collections.Concurrent.BlockingCollection<string>();
        using var socket = new WebSocketFactory().CreateWebSocket();
        socket.OnOpen += (_, _) => heard.Add("open");
        socket.OnMessage += (_, args) => heard.Add(args.Data.Match(text => text, bytes => $"{bytes.Length} bytes"));
        socket.OnClose += (_, args) => heard.Add($"closed {args.Code} {args.Reason} {args.WasClean}");
        Assert.Equal(ReadyState.Closed, socket.ReadyState);
        socket.Connect(new Uri(listener.Prefixes.First().Replace("http", "ws")), "lines");
        Assert.Equal("open", Next());
        socket.Send("Zoë");
        socket.Send([0, 1]);
        socket.Close(1000, "done");
        // The reason is the server's "bye", not the "done" the client sent.
        Assert.Equal(["Zoë", "2 bytes", "closed 1000 bye True"], new[] { Next(), Next(), Next() });
        // Brings up any failure on the server's side, which would otherwise go unnoticed.
        await echo;

        string? Next() => heard.TryTake(out var text, TimeSpan.FromMinutes(1)) ? text : null;
    }
}
