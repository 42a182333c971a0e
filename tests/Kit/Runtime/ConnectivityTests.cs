/*
 * Checks how the online state is found and passed on: by asking for the reachability, by watching
 * a back end, and from the outcome of ordinary requests. The host steps the engine, and the
 * dispatcher brings work back to it, so results that arrive later need WaitUntil or Step. Watch
 * writes the events of a status to a list, and TakeEvents reads and empties it. The tests of the
 * back end change static engine state and reset it in a finally block.
 */
using Corvane.Core;
using Corvane.Runtime;
using Vaelo;

namespace Kit.Tests.Runtime;

public sealed class ConnectivityTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly VaeloThreadDispatcher dispatcher = new();
    readonly List<string> events = [];

    /// <summary>
    /// The dispatcher goes before the host, in reverse order of their creation.
    /// </summary>
    public void Dispose()
    {
        dispatcher.Dispose();
        host.Dispose();
    }

    /// <summary>
    /// Returns the status with its own type, so a caller can go on to subscribe to events that just
    /// the derived class has.
    /// </summary>
    T Watch<T>(T status) where T : NetStatusBase
    {
        status.ConnectionUpdated += (_, _) => events.Add("updated");
        status.FirstCheckPerformed += (_, _) => events.Add("first");
        status.WentOnline += (_, _) => events.Add("online");
        status.WentOffline += (_, _) => events.Add("offline");
        status.StatusChanged += (_, _) => events.Add("changed");
        return status;
    }

    string TakeEvents()
    {
        var text = string.Join(' ', events);
        events.Clear();
        return text;
    }

    [Fact]
    public void Periodic_check_follows_the_reachability()
    {
        var now = Reachability.None;
        var checks = 0;
        var settings = new NetSettings { PeriodicCheckDelayTimeSpan = TimeSpan.FromMilliseconds(20) };
        using var status = Watch(new ReachabilityNetStatus(
            () =>
            {
                checks++;
                // The second check throws, and the changes further down are noticed only if
                // checking goes on after it.
                return checks == 2 ? throw new IOException("a failing check") : now;
            },
            settings, dispatcher));
        status.GainedCarrierDataNet += (_, _) => events.Add("carrier");
        status.GainedLocalAreaNet += (_, _) => events.Add("local");
        status.LostReachability += (_, _) => events.Add("lost");

        bool? first = null;
        status.AfterFirstCheckPerformed(online => first = online);
        Assert.Null(first);
        status.StartPeriodicCheck();
        // Starting twice must not double the checks. The first one runs inside the first call, so
        // the count is 1 and the waiting callback has its answer straight away.
        status.StartPeriodicCheck();
        Assert.Equal((1, false), (checks, first));
        // Being offline at the first check is no change, so neither "offline" nor "changed" is
        // raised.
        Assert.Equal("updated first", TakeEvents());

        // Going from carrier to local network stays online, so just "updated" and "local" follow.
        // "changed" belongs to the step between online and offline.
        foreach (var (reachability, expected) in new[]
        {
            (Reachability.Carrier, "updated online changed carrier"),
            (Reachability.LocalNetwork, "updated local"),
            (Reachability.None, "updated offline changed lost"),
        })
        {
            // The new value is set and old events are dropped before the host steps again, so what
            // is collected belongs to this change.
            now = reachability;
            TakeEvents();
            Assert.True(host.WaitUntil(() => status.Reachability == now));
            Assert.Equal(expected, TakeEvents());
        }

        status.StopPeriodicCheck();
        var before = checks;
        // Sleeps three times the delay of 20 ms and then steps the host, so a check still
        // scheduled would have its chance to run.
        Thread.Sleep(60);
        host.Step();
        Assert.Equal(before, checks);
    }

    [Fact]
    public void Online_means_that_the_back_end_answers()
    {
        using var client = new VaeloWebClient(new NetSettings());
        const string lost = "";
        var server = new ScriptedServer(ScriptedServer.Ok(""), lost, ScriptedServer.Ok(""), ScriptedServer.Ok(""));
        BackEndWatch.Start(new Uri(server.Url));
        try
        {
            Assert.Equal(Reachability.LocalNetwork, Engine.Internet);
            // On a long way an answer gets lost now and then, and whoever is drawing has nothing from knowing.
            Assert.True(host.WaitUntil(() => Engine.Internet == Reachability.None || server.Requests.Count == 3));
            Assert.Equal(Reachability.LocalNetwork, Engine.Internet);

            // Cutting off takes effect at once in both directions, without waiting for a request
            // to the server.
            BackEndWatch.IsCutOff = true;
            Assert.Equal(Reachability.None, Engine.Internet);
            using var request = client.CreateRequest(WebMethod.Get, server.Url)!;
            // The request is refused inside Send, so its task is complete without a step of the
            // host.
            Assert.Equal(WebError.NoInternet, Ended(request.Send()).ErrorInfo!.Error.ErrorType);
            BackEndWatch.IsCutOff = false;
            Assert.Equal(Reachability.LocalNetwork, Engine.Internet);

            server.Dispose();
            Assert.True(host.WaitUntil(() => Engine.Internet == Reachability.None));
        }
        finally
        {
            // Both are static and would otherwise reach into the tests that follow.
            BackEndWatch.IsCutOff = false;
            Engine.ReachabilitySource = null;
        }
    }

    [Fact]
    public void Whoever_wakes_his_computer_is_online_as_soon_as_the_network_is_there()
    {
        // What is simply lost is asked for again.
        const string noise = "?\r\n\r\n";
        var ok = ScriptedServer.Ok("");
        // The first two answers are unusable and the rest are good, like a network that needs a
        // moment after waking.
        using var server = new ScriptedServer(noise, noise, ok, ok, ok, ok, ok);
        BackEndWatch.Start(new Uri(server.Url));
        try
        {
            // Eight hours pass in one step, as they do for a program on a sleeping computer.
            host.Step(8 * 3600);
            // Until then nobody reads that there is none.
            for (var second = 0; second < 4; second++)
            {
                Assert.Equal(Reachability.LocalNetwork, Engine.Internet);
                host.Step(1);
            }
            // The loss does get reported once it lasts, and the good answers that follow must then
            // bring the connection back.
            Assert.True(host.WaitUntil(() => Engine.Internet == Reachability.None));
            Assert.True(host.WaitUntil(() => Engine.Internet == Reachability.LocalNetwork, 15));
        }
        finally
        {
            Engine.ReachabilitySource = null;
        }
    }

    [Fact]
    public void Waiting_for_the_connection_ends_with_it_or_with_its_time_out()
    {
        using var status = new ReachabilityNetStatus(() => Reachability.None, new NetSettings(), dispatcher);
        var answers = new List<string>();
        status.RunWhenOnline(online => answers.Add($"short {online}"), TimeSpan.FromMilliseconds(20));
        // A time out of zero means waiting without an end, not giving up at once.
        status.RunWhenOnline(online => answers.Add($"endless {online}"), TimeSpan.Zero);
        Assert.True(host.WaitUntil(() => answers.Count == 1));
        // Setting the state runs the waiting callback directly, so its answer can be checked
        // without another step.
        status.IsOnline = true;
        Assert.Equal(["short False", "endless True"], answers);
    }

    [Fact]
    public void Slow_requests_count_as_lag()
    {
        using var status = new ReachabilityNetStatus(() => Reachability.None, new NetSettings(), dispatcher);
        status.NotifyRequestStarted(TimeSpan.FromSeconds(15));
        // With a time out of 15 seconds, a request open for 7 is not yet slow, and after 8 it is.
        host.Step(7);
        Assert.False(status.IsLagging);
        host.Step(1);
        Assert.True(status.IsLagging);
        status.NotifyRequestSuccess();
        // A late success proves the connection but does not clear the lag; the quick request after
        // it does.
        Assert.True(status.IsLagging && status.IsOnline);
        status.NotifyRequestStarted(TimeSpan.FromSeconds(15));
        status.NotifyRequestSuccess();
        Assert.False(status.IsLagging);
    }

    /// <summary>
    /// An error status means that a server did answer, so it counts as online, while a time out
    /// does not. For an unknown error the message decides.
    /// </summary>
    [Theory]
    [InlineData(WebError.Timeout, "", false)]
    [InlineData(WebError.Status, "", true)]
    [InlineData(WebError.UnknownError, "Cannot connect to destination host", false)]
    [InlineData(WebError.UnknownError, "odd", true)]
    public void Requests_tell_whether_there_is_a_network(WebError error, string message, bool online)
    {
        using var client = new ManualClient();
        using var status = new NetStatus(client, dispatcher, new NetSettings());
        var request = (WebRequestManual)client.CreateRequest(WebMethod.Get, "http://host/");
        request.Send();
        request.SetError(true, error, message);
        Assert.Equal(online, status.IsOnline);
        // Sends a request of its own, so Last is now the check and no longer the request above.
        status.StartPeriodicCheck();
        // The answer is picked to turn the state around: 500 after online, 200 after offline. A
        // check needs a good status, although an error status on an ordinary request counted as
        // online.
        client.Last!.SetSuccess(new BasicWebResponse(online ? 500 : 200, "", null, null));
        Assert.Equal(!online, status.IsOnline);
    }

    /// <summary>
    /// Sends nothing. A test takes the latest request from Last and settles it by hand with a
    /// success or an error.
    /// </summary>
    sealed class ManualClient : WebClientBase
    {
        public WebRequestManual? Last { get; private set; }

        public override WebRequestBase CreateRequest(WebMethod method, string url, byte[]? payload = null)
        {
            Forward(Last = new(method, url, payload));
            return Last;
        }

        /// <summary>
        /// The parameters are dropped, as just the method and the address matter here.
        /// </summary>
        public override WebRequestBase CreateRequest(string url,
            IReadOnlyDictionary<string, string>? parameters = null) =>
            CreateRequest(WebMethod.Post, url);

        protected override void Dispose(bool disposing) { }
    }

    [Fact]
    public void Package_hands_out_the_services_that_won()
    {
        var builder = new Cvk.Builder(new("game", "1.0"));
        builder.Register<CvkDependencyCoreNet>();
        // With the core net package alone there is a client and a status, but requests are refused
        // at once and the status is offline.
        using (var bare = builder.Build(true))
        {
            using var request = bare.Get<WebClientBase>().CreateRequest(WebMethod.Get, "http://host/")!;
            var sending = request.Send();
            Assert.Equal(WebError.NoInternet, Ended(sending).ErrorInfo!.Error.ErrorType);
            Assert.False(bare.Get<NetStatusBase>().IsOnline);
        }

        builder = new Cvk.Builder(new("game", "1.0"));
        builder.Register<CvkDependencyCoreUtilVaelo>().Register<CvkDependencyCoreNetVaelo>();
        // The factory replaces the status of the registered packages and takes its settings and
        // dispatcher from the container. The package must hand out that same instance, or its
        // users would watch a status different from the container's.
        builder.SetFactory<NetStatusBase>(init => new ReachabilityNetStatus(
            () => Engine.Internet, init.Get<NetSettings>(), init.Get<ThreadDispatcherBase>()));
        using var container = builder.Build(true);
        var package = container.Get<NetPackageBase>();
        Assert.IsType<VaeloWebClient>(package.WebClient);
        Assert.Same(container.Get<NetStatusBase>(), Assert.IsType<ReachabilityNetStatus>(package.NetStatus));
    }

    /// <summary>
    /// Result would block on an unfinished task while nobody steps the host, so completion is
    /// checked first. That also proves that the answer came without waiting.
    /// </summary>
    static T Ended<T>(Task<T> task)
    {
        Assert.True(task.IsCompleted);
        return task.Result;
    }
}
