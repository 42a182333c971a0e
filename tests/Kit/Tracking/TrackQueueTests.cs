/*
 * Runs the batching track service with real files, a recording server and a network that the tests
 * switch on by hand. Start builds a run with two lanes, normal and high, each with a storage
 * folder, and notes in told how every record of interest ends. WaitUntil lets frames pass, which
 * loading and sending depend on, so tests wait for told, for lines on the disk or for both. A
 * later run works on a copy of the folder of the one before, which is how a killed program is
 * imitated while the old service lives on.
 */
using System.Text.Json;
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using Corvane.Tracking;
using Kit.Tests.Services;

namespace Kit.Tests.Tracking;

/// <summary>What becomes of reports when the server, the network or the program itself fails them.</summary>
public sealed class TrackQueueTests : ServiceTest
{
    /// <summary>
    /// The check does nothing, so it cannot change the state behind a test's back. Tests queue
    /// records first and then set IsOnline to let them go.
    /// </summary>
    sealed class Network(ThreadDispatcherBase dispatcher) : NetStatusBase(new(), dispatcher)
    {
        protected override Task ActiveCheck() => Task.CompletedTask;
    }

    /// <summary>Lets the test read what the storage has open.</summary>
    sealed class SharedFiles : IFileSystem
    {
        readonly FileSystem files = new();

        public IFileSystemDirectory Directory => files.Directory;
        public IFileSystemFile File => files.File;
        public IFileStreamWrapper FileStream(string path, FileMode mode) => files.FileStream(path, mode);
        /// <summary>
        /// Replaces the sharing that the storage asks for. CountOnDisk opens the same files while
        /// they are being written, and both sides have to allow that.
        /// </summary>
        public IFileStreamWrapper FileStream(string path, FileMode mode, FileAccess access, FileShare share) =>
            files.FileStream(path, mode, access, FileShare.ReadWrite);
    }

    /// <summary>
    /// Compared by value, so Distinct finds a record that arrived twice. The index tells apart
    /// records of the same name within one batch.
    /// </summary>
    readonly record struct Arrived(string Name, string Uuid, int Index, string Player);

    const string accepted = """{"batches":1}""";

    readonly LogCapture log = new();
    readonly DirectoryInfo folders = Directory.CreateTempSubdirectory("tracking-");
    readonly VaeloThreadDispatcher mainThread = new();
    /// <summary>
    /// Start replaces both this and the hooks, so after a second start a test switches on the
    /// network of the last run.
    /// </summary>
    Network network;
    TrackHooks hooks = new();
    /// <summary>
    /// One line for each end of a record, such as "sent count" or "Refused my.event". All runs of a
    /// test write to the same list.
    /// </summary>
    readonly List<string> told = [];
    /// <summary>
    /// The position of a service is also the number of its run and of its folder, so none may be
    /// removed from the list.
    /// </summary>
    readonly List<BatchedTrackService> services = [];

    public TrackQueueTests()
    {
        network = new(mainThread);
        Reply = accepted;
    }

    string FolderOf(int run) => Path.Combine(folders.FullName, run.ToString());

    /// <summary>
    /// Starts the program. Every run has a copy of what the last one has left on the disk, whatever that one still
    /// does.
    /// </summary>
    BatchedTrackService Start(Action<BatchedTrackSettings>? change = null)
    {
        // Read before the new service is added, so the first run gets folder 0 and the second
        // copies folder 0 into folder 1.
        var run = services.Count;
        if (run > 0) Copy(FolderOf(run - 1), FolderOf(run));
        network = new(mainThread); // the last run never hears that there is one again
        var settings = new BatchedTrackSettings(new(100, 1, 10, 0, 2), new(100, 1, 10, 0, 2), 100, 50000,
            50000, 60000, false);
        // Applied before the storages and the service are built, since both are given these
        // settings.
        change?.Invoke(settings);
        hooks = new();
        var device = new DeviceInfoDefault();
        var ids = new TrackAppLoadIdProvider(new InMemoryPreferences(), Client, hooks, device, new());
        var raw = new TrackServiceJson(Client, ids, hooks, device, StandardPropsStrategy.Vovad5);
        var service = new BatchedTrackService(raw, Client, network, mainThread.GenerateHeartBeat()!, settings,
            Open("normal", settings.NormalPrioritySettings), Open("high", settings.HighPrioritySettings),
            new TrackCallPriorityResolver().IsHighPriorityTrackCall, ids, hooks, new(new InMemoryPreferences(), false));
        // Calls are listed by their type and events by their name. Events count only if their name
        // starts with "my.", so what the run reports by itself does not disturb the numbers.
        service.OnAfterSent += (_, batch) =>
            told.AddRange(batch.TrackCalls.Select(call => call.TrackType).Concat(Mine(batch.TrackEvents))
                .Select(name => "sent " + name));
        // Covers dropped events but not dropped calls. A test that expects calls to be dropped has
        // to subscribe to that itself.
        service.OnTrackEventDropped += (_, args) =>
            told.AddRange(Mine([args.DroppedEvent]).Select(record => $"{args.Cause} {record}"));
        services.Add(service);
        return service;

        FileTrackStorage Open(string lane, BatcherSettings laneSettings) =>
            new(mainThread, raw.GetTrackCallFactory(), Path.Combine(FolderOf(run), lane), laneSettings, null,
                new SharedFiles());
    }

    // The start of a run is reported too, which is of no interest here.
    static IEnumerable<string> Mine(IEnumerable<TrackEventBase> records) =>
        records.Where(record => record.TrackCall is not null || record.EventName.StartsWith("my."))
            .Select(record => record.TrackCall?.TrackType ?? record.EventName);

    /// <summary>
    /// Keeps the layout of subfolders. File.Copy does not overwrite, so the target has to be a new
    /// folder.
    /// </summary>
    static void Copy(string from, string to)
    {
        foreach (var file in Directory.GetFiles(from, "*", SearchOption.AllDirectories))
        {
            var target = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(file, target);
        }
    }

    /// <summary>
    /// Counts lines, not occurrences, in all files of the last run. A file that vanishes during the
    /// count gives -1, which matches no expected number, so a caller that polls simply tries again.
    /// </summary>
    int CountOnDisk(string text)
    {
        try
        {
            return Directory.GetFiles(FolderOf(services.Count - 1), "*", SearchOption.AllDirectories).Sum(file =>
            {
                using var reader = new StreamReader(
                    new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
                return reader.ReadToEnd().Split('\n').Count(line => line.Contains(text));
            });
        }
        catch (IOException)
        {
            return -1; // a file or folder has just come or gone
        }
    }

    /// <summary>
    /// Flattens requests into batches and batches into records. Names like "count." with a further
    /// part belong to the start of a run and are left out, while a plain "count" stays.
    /// </summary>
    Arrived[] TakeArrived() =>
    [
        .. from asked in TakeAll()
           from batch in JsonDocument.Parse(asked.Body).RootElement.GetProperty("batches").EnumerateArray()
           from record in batch.GetProperty("records").EnumerateArray()
           let name = record.GetProperty("cvtrackEvent").GetString()
           where !name.StartsWith("count.") && !name.StartsWith("demographic.")
           select new Arrived(name, batch.GetProperty("batchUuid").GetString()!, record.GetProperty("index").GetInt32(),
               record.GetProperty("playerId").GetString()!),
    ];

    /// <summary>
    /// The text holds a line feed and quotes. The event still has to take up a single line on the
    /// disk, as the count of 1 for my.event shows.
    /// </summary>
    static TrackEventBase MakeEvent(string name) =>
        new TrackEventBuilder(name, "1.0.0").Datum("text", "two\nlines, \"quoted\"").Build()!;

    /// <summary>
    /// Three runs: one that queues 25 counts, a milestone and an event without a network, one that
    /// is cut short while loading them, and one that sends. Nothing may be lost, doubled or
    /// ascribed to the later player.
    /// </summary>
    [Fact]
    public void Killed_program_sends_once_what_it_had_queued()
    {
        Client.SetSession(MakeSession(42));
        var service = Start();
        for (var i = 0; i < 25; i++) service.LogCount("drawn", i);
        service.LogMilestone("m");
        service.LogEvent(MakeEvent("my.event"));
        WaitUntil(() => CountOnDisk("v1") == 26 && CountOnDisk("my.event") == 1);
        Assert.Empty(TakeAll());

        // Killed again while it takes in what the first run has left. Without frames nobody does, so the copy is one of
        // that moment.
        Start();
        string[] left =
        [
            Path.Combine(FolderOf(1), "normal/trackCalls/TrackCalls-old0.txt"), Path.Combine(FolderOf(1),
                "high/trackCalls/TrackCalls-old0.txt"),
        ];
        // Spins without letting frames pass, so that loading stays where it is. The wait ends when
        // each lane has both its old file and the new one, for example TrackCalls-old0.txt beside
        // TrackCalls0.txt.
        Assert.True(SpinWait.SpinUntil(
            () => left.All(file => File.Exists(file) && File.Exists(file.Replace("-old", ""))), 60_000));
        // Gives the last run the same calls under a second name. They have to be recognised as the
        // same, or more than 26 would be loaded.
        File.Copy(left[0], left[0].Replace("old0", "old1"));

        Client.SetSession(MakeSession(43));
        var last = Start();
        var (calls, events) = (0, 0);
        // Attached before the next frame, so loading cannot have passed them by.
        last.OnTrackCallLoaded += (_, _) => calls++;
        last.OnTrackEventLoaded += (_, args) => events += Mine([args.TrackEvent!]).Count();
        network.IsOnline = true;
        WaitUntil(() => told.Count == 27);
        Assert.Equal((26, 1), (calls, events));
        var arrived = TakeArrived();
        // Distinct and total are both 27, that is 26 calls and one event: the first rules out
        // losses, the second doubles.
        Assert.Equal(27, arrived.Distinct().Count());
        Assert.Equal(27, arrived.Length);
        Assert.Equal(["42"], arrived.Select(one => one.Player).Distinct());
        Assert.Equal(["my.event.1.0.0"],
            arrived.Where(one => one.Name is not ("count" or "milestone")).Select(one => one.Name));
        // Once sent, the calls have to leave the disk too, or the next run would send them again.
        WaitUntil(() => CountOnDisk("v1") == 0);

        // The first service is still alive, as later runs only worked on copies. After its end it
        // refuses calls.
        service.Dispose();
        Assert.False(Wait(service.LogCount("late")).IsSuccessful);
    }

    [Fact]
    public void What_is_told_after_the_player_has_left_is_about_him()
    {
        Client.SetSession(MakeSession(42));
        var service = Start();
        service.LogCount("drawn");
        // One session is logged with nobody signed in and one after player 43 has come. Both have
        // to carry 42, like the count before them.
        foreach (var next in new[] { null, MakeSession(43) })
        {
            Client.SetSession(next);
            service.LogSession(DateTime.UtcNow, DateTime.UtcNow);
        }
        network.IsOnline = true;
        WaitUntil(() => told.Count == 3);
        Assert.Equal(["42", "42", "42"], TakeArrived().Select(one => one.Player));
    }

    [Fact]
    public void Listeners_see_calls_and_events_of_each_lane_and_may_cancel_them()
    {
        Client.SetSession(MakeSession());
        var service = Start();
        service.OnBeforeSend += (_, batch) =>
        {
            // Cancels just the calls of the high lane. The level goes there and is dropped with
            // the reason, while the count in the normal lane is sent.
            foreach (var call in batch.TrackCalls)
                (call.IsCanceled, call.CancelReason) = (batch.IsHighPriority, "unwanted");
        };
        service.OnCallDropped += (_, drop) =>
            told.Add($"{drop.Cause} {drop.DroppedCall.TrackType} {drop.CancelReason} {drop.IsHighPriority}");
        service.LogLevel(2);
        service.LogCount("drawn");
        // The playerId inside friend must not be taken for that of the record, which still has to
        // arrive with 42.
        service.LogEvent(new TrackEvent("my.event", "1", """{"friend":{"playerId":"7"}}""", false));
        network.IsOnline = true;
        WaitUntil(() => told.Count == 3);
        // The lanes finish in no fixed order, hence the sorting. Ordinal order puts the capital C
        // before the small s.
        Assert.Equal(["Canceled level unwanted True", "sent count", "sent my.event"],
            told.Order(StringComparer.Ordinal));
        Assert.Equal(["42", "42"], TakeArrived().Select(one => one.Player));
    }

    [Fact]
    public void No_list_and_no_service_are_told_apart()
    {
        Client.SetSession(MakeSession());
        var service = Start();
        // The tasks have different result types, so dynamic reads Result from each. Distinct joins
        // equal messages, and a single text in the outcome therefore proves that all calls gave
        // the same one. Reading Result blocks, so the tasks have to finish without further frames.
        string Messages(params Task[] tasks) =>
            string.Join('|', tasks.Select(task => ((Result)((dynamic)task).Result).ErrorInfo!.Message).Distinct());
        Assert.Equal("Precondition failed",
            Messages(service.LogEvents(null!), service.LogBatch(null!), service.LogMulti(null!)));
        service.Dispose();
        Assert.Equal("BatchedTrackService disposed",
            Messages(service.LogEvent(MakeEvent("a")), service.LogEvents([]), service.LogBatch([])));
        Assert.Equal("BatchedTrackService is disposed", Messages(service.LogMulti([]), service.BuildSendKey("ch"),
            service.RebuildSendKey("key"), service.GetAnalyticsFlow("1"), service.GetSandboxAndAnalyticsFlow("1")));
        Assert.Empty(TakeAll());
    }

    [Fact]
    public void What_is_not_sent_yet_stays_on_the_disk()
    {
        Client.SetSession(MakeSession());
        // The delay leaves time to pause while some batches are still waiting.
        Reply = new Answer(200, accepted) { Delay = TimeSpan.FromSeconds(0.3) };
        var service = Start();
        for (var i = 0; i < 30; i++) service.LogCount("drawn", i);
        network.IsOnline = true;
        WaitUntil(() => told.Count > 0);
        service.PauseBatchers();
        var unsent = 30 - told.Count;
        // The disk has to hold exactly what was not reported as sent: with 10 sent, 20 lines
        // remain. The range below makes sure that the pause really came in the middle.
        WaitUntil(() => CountOnDisk("drawn") == unsent);
        Assert.InRange(unsent, 1, 29);
    }

    /// <summary>
    /// A 503 is worth another try and ends after three attempts, whereas a 400 or an answer without
    /// a batch count is final at once.
    /// </summary>
    [Theory]
    [InlineData(200, """{"batches":1}""", "sent my.event", 1)]
    [InlineData(200, "{}", "Refused my.event", 1)]
    [InlineData(400, "", "Refused my.event", 1)]
    [InlineData(503, "", "MaxRetriesReached my.event", 3)]
    public void Every_answer_has_an_end(int status, string body, string end, int attempts)
    {
        Client.SetSession(MakeSession());
        Reply = new Answer(status, body);
        var flushes = new List<bool>();
        var service = Start();
        service.OnBatchFlush += (_, args) => flushes.Add(args.Success);
        network.IsOnline = true;
        service.LogEvent(MakeEvent("my.event"));
        WaitUntil(() => told.Count > 0);
        Assert.Equal([end], told);
        // Failed attempts are flushes as well, so only the last one tells how the event ended.
        Assert.Equal(end.StartsWith("sent"), flushes[^1]);
        Assert.Equal(attempts, TakeArrived().Length);
        WaitUntil(() => CountOnDisk("my.event") == 0);
    }

    [Fact]
    public void What_nobody_has_read_is_sent_again()
    {
        var session = new ServiceSession(null, new Cvid(5), Snid.Corvane, new Snuid("55"), null);
        session.SetToken("secret", DateTime.MaxValue);
        Client.SetSession(session);
        // More than 50 failures follow with a limit of 20 batches, and the event must survive
        // them: what fails for want of a player may not count towards the limit.
        var service = Start(settings => settings.MaxBatchesSentBeforeFlood = 20);
        network.IsOnline = true;
        var failures = 0;
        service.OnBatchFlush += (_, args) => failures += args.Success ? 0 : 1;
        service.LogEvent(MakeEvent("my.event"));
        WaitUntil(() => failures > 50); // the session has no player yet
        // A 403 is not final either. The event outlives more than five failures, while a 503 would
        // have ended it after three attempts.
        Reply = new Answer(403, "");
        failures = 0;
        session.SetPlayerId(new Pid(5));
        WaitUntil(() => failures > 5);
        Assert.Empty(told);
        Reply = accepted;
        WaitUntil(() => told is ["sent my.event"]);
    }

    [Fact]
    public void Mistake_in_the_game_does_not_flood_the_server()
    {
        Client.SetSession(MakeSession());
        var service = Start(
            settings => (settings.MaxCallsSentBeforeFlood, settings.MaxCallsQueuedBeforeFlood) = (60, 80));
        // With 100 events and a queue limit of 80 some are dropped while queueing, and the lower
        // limit of 60 stops others while sending. Each event still has one end, so told reaches
        // 100.
        Wait(service.LogEvents(Enumerable.Range(0, 100).Select(_ => MakeEvent("my.event"))));
        network.IsOnline = true;
        service.SendImmediately();
        WaitUntil(() => told.Count == 100);
        // Groups by the first word of a line, which is either the cause of a drop or "sent".
        var counts = told.CountBy(line => line.Split(' ')[0]).ToDictionary();
        Assert.True(
            counts["CallsQueuedMaxFloodControl"] > 20 && counts["CallsSentMaxFloodControl"] > 0 && counts["sent"] > 0,
            string.Join(',', counts));
    }

    [Theory]
    [InlineData(42)]
    [InlineData(42000)]
    public void One_player_in_a_thousand_reports_the_numbers_of_calls(long player)
    {
        Client.SetSession(MakeSession(player));
        var service = Start();
        var beat = new ManualHeartBeat();
        // An interval of one tick is over as soon as any time has passed, so each pump below
        // brings a report.
        using var heartbeat = new TrackHeartbeat(service, beat, hooks, Client, new(TimeSpan.FromTicks(1), false));
        service.PauseBatchers();
        service.InitializeAppLoadId("test", false);
        service.LogCount("drawn");
        service.LogEconomy(1, "coins");
        service.LogCount("drawn");
        for (var i = 0; i < 2; i++)
        {
            var frames = 0;
            WaitUntil(() => frames++ > 1); // time passes with them
            beat.Pump();
        }
        network.IsOnline = true;
        service.ResumeBatchers();
        WaitUntil(() => told.Count == (player == 42 ? 3 : 5));
        // The first report has value 3 for two counts and an economy call, split as 4:2 and 7:1.
        // The second has value 1, because the first report was itself a count. Player 42 sends
        // only the three calls, player 42000 the two reports as well.
        string[] expected = player == 42 ? [] : ["3 0 4:2;5:0;6:0;7:1", "1 1 4:1;5:0;6:0;7:0"];
        Assert.Equal(expected, TakeAll().SelectMany(asked => JsonDocument.Parse(asked.Body).RootElement.GetProperty("batches").EnumerateArray())
            .SelectMany(batch => batch.GetProperty("records").EnumerateArray())
            .Where(record => record.TryGetProperty("realm", out var realm)
                && realm.GetString() == "MobileCVKHeartbeatV1.0")
            .Select(record => $"{record.GetProperty("value")} {record.GetProperty("family")} {record.GetProperty("variety").GetString()![16..31]}"));
    }

    [Fact]
    public void Refused_calls_are_shown_with_their_arguments()
    {
        Client.SetSession(MakeSession());
        var service = Start(settings => settings.LogInvalidTrackCalls = true);
        service.LogCount("", 5, attribute: "x");
        // Refused because one user is set against two players. Arguments that were not given are
        // missing from the logged line, and lists are joined with commas.
        service.LogMessage([new(1)], "ch", fromPlayerId: new(7), targetPlayerIds: [new(2), new(3)]);
        var refused = log.Take().Where(line => line.Contains("Bad TrackCall"));
        Assert.Equal(
        [
            "LogCount:value=5,attribute=x",
            "LogMessage:toCvidList=1,channel=ch,fromPlayerId=7,targetPlayerIds=2,3",
        ], refused.Select(line => line.Split("BatchedTrackService.")[1]));
    }

    public override void Dispose()
    {
        // Services end first, because they keep files open in the folders deleted below. Some
        // tests have already disposed one, so a second Dispose has to do no harm.
        foreach (var service in services) service.Dispose();
        log.Dispose();
        folders.Delete(recursive: true);
        base.Dispose();
    }
}
