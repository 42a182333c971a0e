/*
 * Drives the realtime client without network or real time. Fake sockets hand it the text a test
 * says and record what it writes in said, while the events it raises are noted in told. Pass moves
 * the overridden clock and pumps the heartbeat, which is what lets pings, timeouts and
 * reconnections happen. Each connection attempt that gets as far as a transport adds a socket, so
 * the length of sockets counts attempts. The fields isThere and broken decide how connecting,
 * reading and writing turn out.
 */
using System.Text;
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Social;
using Snid = Corvane.Core.Snid;

namespace Kit.Tests.Social;

/// <summary>The realtime client on a line that the test speaks into, by a clock that the test moves.</summary>
public sealed class RealtimeTests : IDisposable
{
    /// <summary>
    /// Connects when the service is there, and gives the client exactly the reads that the test makes.
    /// </summary>
    sealed class Socket(RealtimeTests test) : TransportBase
    {
        /// <summary>
        /// The read the client is waiting on. Each call of Read replaces it, and Say completes it,
        /// so there must be a pending read before a test speaks.
        /// </summary>
        TaskCompletionSource<TransportReadResult>? reading;
        byte[] target = [];

        public override bool Connected => !IsDisposed && test.isThere;
        public override bool IsDisposed => isDisposed;
        bool isDisposed;

        public override Task<Result> Connect(string host, int port) =>
            Task.FromResult(test.isThere ? Result.Success() : Result.Error(message: "nobody"));

        public override Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size)
        {
            // An operation can fail in two ways, by a task that fails or by throwing at the call,
            // and the client handles and logs them differently. Write has the same pair.
            if (test.broken == "read") return Task.FromException<TransportReadResult>(new IOException());
            if (test.broken == "begin read") throw new IOException();
            // This is the client's own buffer, so Say can place its text where the client will
            // look for it.
            target = readBuffer;
            return (reading = new()).Task;
        }

        public override Task<Result> Write(byte[] bytes, int offset, int size)
        {
            if (test.broken == "write") return Task.FromException<Result>(new IOException());
            if (test.broken == "begin write") throw new IOException();
            test.said.Add(Encoding.UTF8.GetString(bytes, offset, size));
            return Task.FromResult(Result.Success());
        }

        public void Say(string text)
        {
            var bytes = Encoding.UTF8.GetBytes(text);
            // The bytes must be in place before the read completes, because the client may parse
            // them during SetResult. A text longer than the buffer makes CopyTo throw.
            bytes.CopyTo(target, 0);
            reading!.SetResult(new(bytes.Length));
        }

        protected override void Dispose(bool disposing) => isDisposed = true;
    }

    sealed class Sockets(RealtimeTests test) : TransportFactoryBase
    {
        public override TransportBase CreateTransport()
        {
            // Throwing before the socket is added means that this failure leaves no trace in
            // sockets.
            if (test.broken == "factory") throw new IOException();
            test.sockets.Add(new(test));
            return test.sockets[^1];
        }
    }

    sealed class Surroundings(RealtimeTests test) : IHeartBeatFactory, IDnsResolver
    {
        /// <summary>
        /// The requested delay is ignored: the same manual heartbeat is handed out, so time-driven
        /// work happens only when Pass pumps it.
        /// </summary>
        public IHeartBeat CreateTimerHeartBeat(ThreadDispatcherBase threadDispatcher, TimeSpan delay) => test.heartBeat;

        /// <summary>
        /// Answers at once with the loopback address, so no name is looked up and connecting can
        /// finish within the call.
        /// </summary>
        public Task<System.Net.IPAddress[]> GetHostAddressesAsync(string host) =>
            Task.FromResult<System.Net.IPAddress[]>([System.Net.IPAddress.Loopback]);
    }

    const string session = "session gid:42 uid:7 prior_sessions_closed:0\n";

    readonly LogCapture log = new();
    readonly ManualHeartBeat heartBeat = new();
    readonly ManualThreadDispatcher mainThread;
    readonly List<Socket> sockets = [];
    /// <summary>
    /// What the client wrote, one entry for each write. The list told holds the events it raised,
    /// in order.
    /// </summary>
    readonly List<string> said = [];
    readonly List<string> told = [];
    readonly PalvinClient client;
    bool isThere = true;
    string? broken;

    public RealtimeTests()
    {
        // Set before the dispatcher and client are made, so that they start on the test's clock.
        // It is static, which is why Dispose has to clear it.
        TimeUtil.OverrideRunningTime = TimeSpan.Zero;
        mainThread = new(true, new ThreadedTimerFactory(), new Surroundings(this));
        // A fixed seed makes the jittered waits the same in each run.
        client = Make(new PalvinSettings { JitterRandom = new(1) }.Build()!);
    }

    PalvinClient Make(PalvinSettings settings)
    {
        var made = new PalvinClient(new TransportTcp(new Sockets(this), mainThread, settings), mainThread, settings,
            new DeviceInfoDefault())
        {
            DnsResolver = new Surroundings(this),
        };
        made.SessionEstablished += (_, args) =>
            told.Add($"session {args.AppId} {args.PlayerId} {args.PriorSessionClosed}");
        made.EstablishingSessionFailed += (_, args) => told.Add($"failed {(int)args.Code}");
        made.ErrorReceived += (_, args) =>
            told.Add(args is PalvinServerErrorEventArgs error
                ? $"error {(int)error.Code} {error.CommandName} {error.Payload}"
                : "");
        made.PongReceived += (_, _) => told.Add("pong");
        // Only this type has a handler. A line of another type is passed over without disturbing
        // the one after it.
        made.SetHandler("conversation", message => told.Add("heard " + message));
        return made;
    }

    /// <summary>
    /// Copies before clearing, so each check sees only the events since the last one.
    /// </summary>
    string[] Take()
    {
        string[] taken = [.. told];
        told.Clear();
        return taken;
    }

    void Pass(double seconds)
    {
        // Goes in steps of a tenth of a second, so Pass(0.1) is one pump and Pass(29) is 290. One
        // big jump would give the client a single chance to act.
        for (var i = 0; i < seconds * 10; i++)
        {
            // The clock moves first, so that whatever has just come due is handled by this very
            // pump.
            TimeUtil.OverrideRunningTime += TimeSpan.FromSeconds(0.1);
            heartBeat.Pump();
        }
    }

    public void Dispose()
    {
        // The client goes first, while the clock it was running on still stands.
        client.Dispose();
        TimeUtil.OverrideRunningTime = null;
        log.Dispose();
    }

    [Theory]
    [InlineData("session gid:42 uid:7 prior_sessions_closed:1\n", "session 42 7 True", true)]
    [InlineData("session uid:7\n", "", true, "Unexpected exception")]
    [InlineData("pong\n", "pong", true)]
    [InlineData("pong\r\n\n\n", "", true, "IP:127.0.0.1;")]
    [InlineData("ipub type:conversation msg:{\"a\": \"b c\"}\n", "heard {\"a\": \"b c\"}", true)]
    [InlineData("ipub type:other msg:x\npong\n", "pong", true)]
    [InlineData("isys close:1 error:{\"cmd\":\"session\",\"errorCode\":1203,\"payload\":\"p\"}\n",
        "error 1203 session p", false)]
    [InlineData("isys close:0 close_without_reconnect=1 error:{}\n", "error 0  ", false)]
    [InlineData("isys close:1 error:?\n", "", true, "Unexpected exception")]
    [InlineData("isys close:0 error:{\"errorCode\":1202}\n", "", true)]
    [InlineData("isys close:0 error:{\"errorCode\":1100}\n", "failed 1100", true, "manual retry")]
    public void Lines_of_the_service(string line, string expected, bool staysConnected, string complaint = "")
    {
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        // The socket exists already, because the fake lookup and connect complete immediately.
        sockets[0].Say(line);
        Assert.Equal(expected, string.Join(',', Take()));
        Pass(5);
        // Five seconds leave time for a reconnection. A count of 1 therefore shows that a kept
        // line was not replaced, and that a line closed for good was not reopened.
        Assert.Equal((staysConnected, 1), (client.IsConnected, sockets.Count));
        // An expected complaint has to be the only entry in the log.
        Assert.Equal(complaint.Length > 0, log.Take() is [var logged] && logged.Contains(complaint));
    }

    /// <summary>Only who connects anew does. A window that was left open also renews its session once a day.</summary>
    [Fact]
    public void A_line_that_comes_back_does_not_take_the_player_from_another_computer()
    {
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        // The client remembers this since value and repeats it when it asks for the session again.
        sockets[0].Say("session gid:42 uid:7 prior_sessions_closed:0 since:99\n");
        client.ForceReconnect();
        Pass(0.2);
        Assert.EndsWith("secret cid:3 since:99\r\n", said[^1]);
        sockets[1].Say("isys close:1 error:{\"errorCode\":1203}\n");
        // Even after the service has closed the line with 1203, a renewed token still goes out
        // with since:99.
        client.EstablishSession("renewed", Snid.CvisGameAccount, "42");
        Assert.EndsWith("renewed cid:3 since:99\r\n", said[^1]);
        client.Disconnect();
        // A deliberate disconnect forgets the value, so this connection asks without since.
        client.Connect();
        Assert.EndsWith("renewed cid:3\r\n", said[^1]);
    }

    [Fact]
    public void Half_a_line_is_completed_by_the_next_read_but_not_by_the_next_connection()
    {
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        Assert.Equal(["5 session access_token:nat|47|42|secret cid:3\r\n"], said);
        sockets[0].Say("po");
        // Completes the first pong, adds a second one and a session, and leaves the start of
        // another line in the buffer.
        sockets[0].Say("ng\npong\n" + session + "ipub type:con");
        Assert.Equal(["pong", "pong", "session 42 7 False"], Take());
        // This read ends the connection, and the leftover "ipub type:con" must go with it.
        // Otherwise it would be glued to the front of the next session line, which would then not
        // be recognised.
        sockets[0].Say("");
        Assert.False(client.IsAuthenticated);
        Pass(0.1);
        sockets[1].Say(session);
        Assert.Equal(["session 42 7 False"], Take());
        // One session request for each of the two connections.
        Assert.Equal(2, said.Count);
    }

    [Fact]
    public void Silent_service_is_asked_then_given_up_and_found_again()
    {
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        sockets[0].Say(session);
        said.Clear();
        // Nothing is said for 29 seconds, which brings two pings. By the thirtieth the client has
        // sent once more and given the connection up.
        Pass(29);
        Assert.Equal(["5 ping\r\n", "5 ping\r\n"], said);
        Pass(1);
        Assert.Equal((3, false), (said.Count, client.IsConnected));
        isThere = false;
        Pass(60);
        // The minute has 600 steps. The lower bound shows that the client keeps trying, the upper
        // one that it waits between attempts.
        Assert.InRange(sockets.Count, 4, 40);
        isThere = true;
        // Waits are capped at 60 seconds, so 61 seconds of steps are enough to reach the next
        // attempt.
        for (var i = 0; i < 610 && !client.IsConnected; i++) Pass(0.1);
        sockets[^1].Say(session);
        Assert.True(client.IsAuthenticated);
    }

    [Fact]
    public void Service_that_takes_and_drops_is_not_stormed()
    {
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        for (var i = 0; i < 600; i++)
        {
            // Each connection succeeds and is dropped at once. If connecting alone reset the
            // waits, there would be far more attempts than the 40 allowed below.
            if (client.IsConnected) sockets[^1].Say("");
            Pass(0.1);
        }
        Assert.InRange(sockets.Count, 3, 40);

        client.Disconnect();
        Pass(120);
        var count = sockets.Count;
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        said.Clear();
        // Twenty refusals bring only ten more session requests, all on the same socket, before the
        // client stops and reports -1002.
        for (var i = 0; i < 20; i++) sockets[^1].Say("isys close:0 error:{\"errorCode\":401}\n");
        Assert.Equal((count + 1, 10), (sockets.Count, said.Count));
        // Being the first entry, it also shows that the drops before it raised no event.
        Assert.Equal("failed -1002", told[0]);
    }

    [Theory]
    [InlineData("factory", "Failed to connect")]
    [InlineData("begin read", "Failed to begin receive")]
    [InlineData("read", "Failed to receive data")]
    [InlineData("begin write", "Failed to begin send")]
    [InlineData("write", "Write Failed due to exception")]
    public void Broken_socket_ends_its_connection_and_another_is_made(string part, string complaint)
    {
        broken = part;
        // The failure happens inside this call, so the connection is already down and logged when
        // it returns.
        client.EstablishSession("secret");
        Assert.False(client.IsConnected);
        Assert.Contains(complaint, Assert.Single(log.Take()));
        broken = null;
        // The first attempt to reconnect comes within a single step.
        Pass(0.1);
        sockets[^1].Say(session);
        Assert.True(client.IsAuthenticated);
    }

    [Fact]
    public void Refused_connect_leaves_a_forced_reconnection_pending()
    {
        client.EstablishSession("secret");
        client.ForceReconnect();
        // Both must return false: the second is called only because the first did, and the forced
        // reconnection still stands after them.
        Assert.False(client.Connect() || client.Reconnect());
        Pass(1);
        Assert.Equal((2, true), (sockets.Count, client.IsConnected));
    }

    [Fact]
    public void Senseless_settings_are_not_built()
    {
        var senseless = new PalvinSettings { Port = 0, TransportBufferSize = 512, MaxReconnectionAttempts = 0 };
        Assert.Null(senseless.Build());
        // Each of the three bad values is reported, not just the first.
        Assert.Equal(3, log.Take().Length);
        Assert.NotNull(new PalvinSettings { ReconnectionIntervalMax = null }.Build());
    }

    [Fact]
    public void Net_status_believes_the_line_once_it_has_carried_a_session()
    {
        using var fallback = new ReachabilityNetStatus(() => Vaelo.Reachability.LocalNetwork, new(), mainThread);
        // Takes its status from the fallback until the client has a session, and from the client's
        // line after that.
        using var status = new PalvinNetStatus(client, fallback, mainThread);
        status.StatusChanged += (_, _) => told.Add(status.IsOnline ? "online" : "offline");
        client.EstablishSession("secret", Snid.CvisGameAccount, "42");
        // The line is connected, but no session has been confirmed, so it does not count as online
        // yet.
        Assert.Empty(Take());
        fallback.GetLatestOnlineStatus();
        fallback.IsOnline = false;
        Assert.Equal(["online", "offline"], Take());
        sockets[0].Say(session);
        // Adds no event: while the line carries a session, a failed request elsewhere does not
        // turn the status offline.
        status.NotifyRequestError();
        Assert.Equal(["session 42 7 False", "online"], Take());
        client.Disconnect();
        Assert.Equal(["offline"], Take());
    }

    [Theory]
    [InlineData(ReconnectionStrategy.Constant, null, "5 5 5 5")]
    [InlineData(ReconnectionStrategy.Arithmetic, null, "5 10 15 60")]
    [InlineData(ReconnectionStrategy.Exponential, null, "5 10 20 60")]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Full, "0-5 0-10 0-15 0-60")]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Equal, "2.5-5 5-10 7.5-15 30-60")]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Decorrelated, "5 5-15 5-45 5-60")]
    public void Waits_grow_within_their_bounds(ReconnectionStrategy strategy, JitterStrategy? jitter, string expected)
    {
        var settings = new PalvinSettings { ReconnectionStrategy = strategy, JitterStrategy = jitter }.Build()!;
        // Each wait is passed to the next call, because the decorrelated jitter builds on it: up
        // to three times the last, so 5 allows 15, 15 allows 45, and 45 would allow 135 but is
        // capped at 60.
        var delay = TimeSpan.Zero;
        // The jump to attempt 100 tests the cap of 60, which must hold for exponential growth too.
        // Before it, the third attempt gives 5 + 5 + 5 = 15 or 5 * 2 * 2 = 20.
        foreach (var (attempt, bounds) in new[] { 1, 2, 3, 100 }.Zip(expected.Split(' ')))
        {
            delay = settings.GetReconnectionDelay(attempt, delay);
            // Bounds without a dash give the same number at both ends, so the wait must match
            // exactly. Full jitter starts from 0 and equal jitter from half, as in 5-10 for a wait
            // of 10.
            Assert.InRange(delay.TotalSeconds, double.Parse(bounds.Split('-')[0]), double.Parse(bounds.Split('-')[^1]));
        }
    }
}
