/*
 * Starts the same client with and without analytics against a back end of its own, plays frames in
 * a headless host and reports the differences in start, frame time and allocation. It then logs an
 * error in every frame, first with the back end running and then with it killed, and reports
 * memory, disk and requests. Every start after the first reuses the session of one sign-up, so
 * that no login falls into the measured times. The order of the steps is part of the measurement,
 * since code that has run once is faster the next time.
 */
using System.Diagnostics;
using Corvane.Account;
using Corvane.Analytics;
using Corvane.Attribution;
using Corvane.Core;
using Corvane.CvTrack;
using Corvane.RemoteLog;
using Corvane.Runtime;
using Corvane.Services;
using Corvane.Tracking;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>
/// What analytics, the remote log and attribution add to a program that only tracks. The time of the start is that of
/// code which runs for the first time, so this comes before the benches that start the game.
/// </summary>
static class AnalyticsBench
{
    /// <summary>
    /// The length of a timed round, and also the number of single frames whose allocations are
    /// ranked.
    /// </summary>
    const int Frames = 600;

    public static void Run()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-bench-").FullName;
        // The host is disposed first, then the server, and only after both is the folder deleted.
        using (var server = ServerProcess.Start(folder).GetAwaiter().GetResult())
        using (var host = new HeadlessHost())
        {
            // Has to be set before Measure builds the first client, so that its requests go to the
            // local server.
            ServicesSettings.CorvaneServicesUrls[CorvaneServicesEnvironment.Production] = new Uri(server.Address)
                .AbsoluteUri;
            Measure(host, server);
        }
        Directory.Delete(folder, recursive: true);
    }

    static void Measure(HeadlessHost host, ServerProcess server)
    {
        ServiceSession session;
        // This start also runs the code common to both variants for the first time, so that the
        // variant without analytics, measured first, does not pay for it.
        using (var first = Start(withAnalytics: false, null))
        {
            Engine.Post(() => first.Get<AuthenticationFlowBase>().LoginNew(false));
            // Session is read only after the login has come through; before that it may be null.
            host.WaitUntil(() => first.Get<ServiceClientBase>().HasUserAuth);
            session = first.Get<ServiceClientBase>().Session!;
        }
        var without = Costs(withAnalytics: false);
        var with = Costs(withAnalytics: true);
        Report("analytics, longer start", with.Start - without.Start, 50, "ms");
        // Costs gives milliseconds: 0.31 with and 0.27 without would be reported as 40 µs.
        Report("analytics, a frame", (with.Frame - without.Frame) * 1000, 50, "µs");
        Report("analytics, allocated in an idle frame", with.Bytes - without.Bytes, 0, "bytes");

        using var cvk = Start(withAnalytics: true, session);
        // Two floods of 36,000 errors would otherwise go to the console, and writing them there
        // would be measured too.
        Config.UnRegisterAppender("console");
        Flood(host, cvk, "delivered");
        server.Kill();
        // The same client goes on, so files that the first flood left behind count in this disk
        // figure as well.
        Flood(host, cvk, "back end away");
        Config.RegisterAppender("console", new VaeloConsoleAppender());

        (double Start, double Frame, double Bytes) Costs(bool withAnalytics)
        {
            var began = Stopwatch.GetTimestamp();
            using var cvk = Start(withAnalytics, session);
            var start = Stopwatch.GetElapsedTime(began).TotalMilliseconds;
            // One round is played untimed, so that work left over from the start does not fall
            // into the timed ones.
            Play(host, cvk, Frames);
            var frame = Best(() => Play(host, cvk, Frames), rounds: 3) / Frames;
            // Now and then a frame sends something, and is not idle.
            var bytes = Enumerable.Range(0, Frames).Select(_ => Allocated(cvk)).Order().ElementAt(Frames * 9 / 10);
            return (start, frame, bytes);
        }

        // Sees only what this thread allocates. Costs sorts 600 of these figures and takes the one
        // at index 540, which passes over the 59 above it.
        long Allocated(Cvk cvk)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            Play(host, cvk, 1);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    }

    static void Flood(HeadlessHost host, Cvk cvk, string how)
    {
        var requests = 0;
        var log = cvk.Get<LogServiceBase>();
        log.BeginLogBatch += Count;
        var before = GC.GetTotalMemory(forceFullCollection: true);
        // Ten minutes at 60 frames a second, 36,000 frames.
        for (var frame = 0; frame < 10 * 60 * 60; frame++)
        {
            Log<HeadlessHost>.Error("The same thing has gone wrong again.");
            Play(host, cvk, 1);
        }
        // Each flood counts in a variable of its own; a handler left behind would go on counting
        // for a flood that is over.
        log.BeginLogBatch -= Count;
        // The folder is searched only when Sum runs through the files, after the memory has been
        // measured.
        var files = new DirectoryInfo(Engine.DataFolder).EnumerateFiles("LogCalls*", SearchOption.AllDirectories);
        var what = $"an error in every frame for ten minutes, {how}";
        Report($"{what}: memory", (GC.GetTotalMemory(forceFullCollection: true) - before) / 1e6, 50, "MB");
        Report($"{what}: disk", files.Sum(file => file.Length) / 1e6, 50, "MB");
        Report($"{what}: requests", requests, 700, "in all");

        void Count(object? sender, LogEventArgs<Corvane.RemoteLog.LogBatchResult> call) => requests++;
    }

    /// <summary>
    /// Stands in for the game's loop: each frame tells the client that FrameSeconds have passed,
    /// however long it really took, and then lets the host do its step.
    /// </summary>
    static void Play(HeadlessHost host, Cvk cvk, int frames)
    {
        var lifecycle = cvk.Get<IApplicationLifecycleProducer>();
        for (var frame = 0; frame < frames; frame++)
        {
            lifecycle.Update(HeadlessHost.FrameSeconds);
            host.Step();
        }
    }

    /// <summary>Up to the moment at which the player can act.</summary>
    static Cvk Start(bool withAnalytics, ServiceSession? session)
    {
        var builder = new Cvk.Builder(new("5002714", "1.0"));
        builder.Register<CvkDependencyCoreUtilVaelo>().Register<CvkDependencyCoreNetVaelo>();
        builder.Register<CvkDependencyServicesTrack>().Register<CvkDependencyAuthentication>()
            .Register<CvkDependencyServicesOvra>();
        // The state of the network is read from Engine.Internet at each check, not once when the
        // client is built.
        builder.SetFactory<NetStatusBase>(init =>
            new ReachabilityNetStatus(() =>
                Engine.Internet, init.Get<NetSettings>(), init.Get<ThreadDispatcherBase>()));
        if (withAnalytics) AddAnalytics(builder);
        var cvk = builder.Build(validateDependencyUnions: true);
        cvk.Get<NetStatusBase>().StartPeriodicCheck();
        cvk.Get<IApplicationLifecycleProducer>().Start();
        cvk.Get<TrackServiceBase>().LogCount("start");
        cvk.Get<ServiceClientBase>().SetSession(session);
        // The two services below come with AddAnalytics, so they are asked for only when it has
        // been called.
        if (!withAnalytics) return cvk;
        cvk.Get<AnalyticsService>().OnStartInteractive();
        cvk.Get<CvTrackCore>().OnStartInteractive();
        return cvk;
    }

    static void AddAnalytics(Cvk.Builder builder)
    {
        builder.Register<CvkDependencyMetricsCvTrack>().Register<CvkDependencyMetricsAnalyticsServicesLog>();
        builder.Register<CvkDependencyMetricsUserAcquisitionAnalyticsVaelo>()
            .Register<CvkDependencyMetricsUserAcquisitionOvraVaelo>();
        builder.Register<CvkDependencyMetricsUserAcquisitionCvTrackVaelo>();
        builder.Register<CvkDependencyMetricsUserAcquisitionAuthenticationVaelo>();
        builder.Set(new AppsFlyerSettings("local", "", IsDebug: false, MaxEventQueueSize: 500,
            DisableAppsFlyerSkAdNetwork: true));
    }
}
