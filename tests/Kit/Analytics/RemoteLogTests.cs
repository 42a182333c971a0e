/*
 * Follows log entries from Write to the server and back onto the disk. BatchedLogService stores
 * each entry and, when the interval has passed and the heart beats, sends batches through
 * LogService, which itself holds what has to wait for a sign-in. Send plays one such interval: it
 * moves the running time, pumps the heartbeat and waits until the batches have ended. The running
 * time is static and stands still between these steps, so Dispose has to give it back. The pauses
 * of LogService after a failure, in contrast, pass in real time.
 */
using System.Diagnostics;
using System.Text.Json.Nodes;
using Corvane.Core;
using Corvane.RemoteLog;
using Corvane.Runtime;
using Corvane.Services;
using Kit.Tests.Services;

namespace Kit.Tests.Analytics;

/// <summary>What becomes of log entries when the server refuses, is away, or nobody is signed in.</summary>
public sealed class RemoteLogTests : ServiceTest
{
    /// <summary>Files as the job storage keeps them, to be looked into at any moment.</summary>
    sealed class Disk : IBatchedJobStorage<LogEntry>
    {
        /// <summary>
        /// File 0 has to exist from the start, because Store writes into the open file and does not
        /// create it.
        /// </summary>
        readonly Dictionary<int, List<LogEntry>> files = new() { [0] = [] };
        int open;

        /// <summary>
        /// This storage loads nothing, so the event is not raised and its handlers need not be
        /// kept.
        /// </summary>
        public event EventHandler<JobEventArgs<LogEntry>>? OnJobLoaded { add { } remove { } }
        public event EventHandler<InsufficientJobStorageEventArgs<LogEntry>>? OnInsufficientJobStorage
        {
            add { }
            remove { }
        }

        public bool IsDisposed => false;
        public string[] Lines =>
            [.. files.Values.SelectMany(file => file).Select(entry => (string)entry.Entry["message"]!)];

        public void Init() { }
        public void Store(LogEntry job) => files[open].Add(job);
        public void EndBatch(int batchId) => files.Remove(batchId);
        public void Dispose() { }

        /// <summary>
        /// Opens the next file and returns the number of the one just closed: the first call opens
        /// 1 and returns 0. EndBatch(0) then deletes that file whole, so an entry that is to be
        /// kept has to be stored again before.
        /// </summary>
        public int BeginBatch()
        {
            files[++open] = [];
            return open - 1;
        }
    }

    /// <summary>
    /// The first holds what the batched service has accepted, the second what the client keeps for
    /// a sign-in.
    /// </summary>
    readonly Disk disk = new(), queueDisk = new();
    readonly ManualHeartBeat beat = new();
    readonly LogService client;
    BatchedLogService service;
    int ended;

    public RemoteLogTests()
    {
        // The pause is short because the tests wait for it in real time.
        client = new(Client, new DeviceInfoDefault(), queueDisk) { PauseAfterFailure = TimeSpan.FromSeconds(0.05) };
        service = Open(client, disk);
        TimeUtil.OverrideRunningTime = TimeSpan.Zero;
    }

    /// <summary>
    /// The figures in the tests follow from these: at most 6 entries wait, 3 go in a batch, one is
    /// due after 5 seconds, and a failed one is repeated once.
    /// </summary>
    static BatcherSettings Batches => new(maxQueuedJobs: 6, 16, maxBatchSize: 3, interval: 5, maxRetries: 1);

    BatchedLogService Open(LogService sender, IBatchedJobStorage<LogEntry> storage)
    {
        var opened = new BatchedLogService(sender, beat, Batches, null, storage, queueDisk);
        // Counts each batch that has ended, whether it was delivered or not; Send waits for this
        // number.
        opened.BeginLogBatch += (_, call) => call.LogTask.Callback(_ => ended++);
        return opened;
    }

    /// <summary>
    /// Answers for each entry of a batch in its order: 0 for one that was taken, another code for
    /// one that was refused. The space between the braces keeps them from ending an interpolated
    /// value.
    /// </summary>
    static string Statuses(params int[] codes) =>
        $$"""{"data":[{{string.Join(',', codes.Select(code => $$"""{"status_code":{{code}},"error_data":{"category":"c","code":7} }"""))}}]}""";

    void Write(params string[] messages) =>
        service.Log(messages.Select(message =>
            new LogEntry("error", new Dictionary<string, object?> { ["message"] = message })));

    /// <summary>Lets the interval pass, and waits for the answers to so many batches.</summary>
    JsonNode[] Send(int batches)
    {
        // Set back before the heartbeat, since an answer may arrive before the wait begins.
        ended = 0;
        TimeUtil.OverrideRunningTime += TimeSpan.FromSeconds(5);
        beat.Pump();
        WaitUntil(() => ended == batches);
        return [.. TakeAll().Select(asked => JsonNode.Parse(asked.Body)!)];
    }

    [Fact]
    public void An_entry_leaves_the_disk_only_when_it_was_delivered()
    {
        var dropped = new List<string>();
        service.OnCallDropped += (_, e) => dropped.Add($"{e.DroppedCall.Entry["message"]} {e.Cause}");
        Client.SetSession(MakeSession());
        // The batch as a whole succeeds, and only its middle entry is refused. The two others
        // leave the disk.
        Reply = Statuses(0, 500, 0);
        Write("a", "refused", "a");
        Send(1);
        Reply = new Answer(500, "{}");
        Write("failed");
        Send(1);
        // The first repeat is also the last, as maxRetries is 1. The entry is dropped now but
        // stays on the disk.
        Send(1);
        Reply = Statuses(0);
        Write("b");
        Assert.Equal(["refused", "failed", "b"], disk.Lines);
        // Neither the refused entry nor the dropped one is sent along again.
        Assert.Equal("""{"data":[{"message":"b","level":"error"}]}""", Assert.Single(Send(1)).ToJsonString());
        Assert.Equal(["refused", "failed"], disk.Lines);
        // An entry that the server refused by itself is not reported as dropped.
        Assert.Equal(["failed MaxRetriesReached"], dropped);
    }

    [Fact]
    public void Whatever_has_to_wait_for_a_sign_in_is_kept_however_much_it_is()
    {
        var dropped = 0;
        using var roomy = new BatchedLogService(client, beat, new(1000, 16, maxBatchSize: 200, interval: 5, maxRetries: 1));
        roomy.OnCallDropped += (_, _) => dropped++;
        // 300 is more than the client takes while nobody is signed in; 257 are too many in a later
        // test. The rest has to stay with the batched service, and five rounds are more than its
        // one retry would allow.
        roomy.Log(Enumerable.Range(0, 300).Select(number => new LogEntry("error", new Dictionary<string, object?>())));
        for (var round = 0; round < 5; round++)
        {
            TimeUtil.OverrideRunningTime += TimeSpan.FromSeconds(5);
            beat.Pump();
        }
        Assert.Equal(0, dropped);
    }

    [Fact]
    public void While_nobody_listens_a_flood_stays_bounded_and_its_newest_entries_arrive_afterwards()
    {
        Client.SetSession(MakeSession());
        Reply = new Answer(403, "{}");
        for (var round = 0; round < 5; round++)
        {
            Write([.. Enumerable.Range(round * 20, 20).Select(number => $"{number}")]);
            // Of 20 new entries no more than 6 can wait, and these make two batches of 3.
            Assert.Equal(2, Send(2).Length);
            beat.Pump(); // full batches are waiting, but it is too soon
            Assert.InRange(disk.Lines.Length, 6, 12);
        }
        Reply = Statuses(0, 0, 0);
        var arrived = Send(2).SelectMany(body => body["data"]!.AsArray()).Select(entry => (string)entry!["message"]!);
        // The six newest of 100 are left. They are sorted because the two batches may arrive in
        // either order.
        Assert.Equal(["94", "95", "96", "97", "98", "99"], arrived.Order());
        Assert.Empty(disk.Lines);
    }

    [Fact]
    public void On_a_full_disk_entries_arrive_all_the_same_and_the_rest_is_kept_once_there_is_room()
    {
        // Writing to this device fails as if the disk had no space left, which saves filling a
        // real one.
        Assert.SkipUnless(File.Exists("/dev/full"), "This system has no disk that is always full.");
        var folder = Directory.CreateTempSubdirectory("log-").FullName;
        var (mainThread, fileThread) = (new ManualThreadDispatcher(false), new SingleThreadDispatcher());
        var files = new FileJobStorage<LogEntry>(mainThread, "calls", folder, "Log", Batches, new LogJobSerializer(),
            fileThread);
        service.Dispose();
        service = Open(new(Client, new DeviceInfoDefault(), null), files);
        var unwritten = new List<object?>();
        service.OnInsufficientFileStorage += (_, e) => unwritten.Add(e.JobCall!.Entry["message"]);
        using var errors = new LogCapture();
        Client.SetSession(MakeSession());

        // The disk is full from the first delivery to the second.
        fileThread.WaitToFinish();
        // Log1.txt is the file that the first delivery opens. The file thread has to be idle
        // before, so that the link is in place when the batch begins.
        File.CreateSymbolicLink(Path.Combine(folder, "calls", "Log1.txt"), "/dev/full");
        Reply = Statuses(0, 500);
        Write("a", "refused");
        Send(1);
        Reply = Statuses(0);
        Write("b");
        Assert.Equal("""{"data":[{"message":"b","level":"error"}]}""", Assert.Single(Send(1)).ToJsonString());
        // The file thread has to finish first, because what it reports reaches the listeners
        // through the queue of the main thread.
        fileThread.WaitToFinish();
        mainThread.ProcessQueue();
        Assert.Equal(["refused"], unwritten);

        service.Dispose();
        var kept = Assert.Single(Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
        // The second delivery opened a new file with room, so the refused entry was written after
        // all; "a" and "b" were delivered and are gone.
        Assert.Equal(["""{"message":"refused"},error"""], File.ReadAllLines(kept));
        Assert.Empty(errors.Take());
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void What_waits_for_the_sign_in_is_kept_when_its_first_journey_fails()
    {
        LogEntry Entry(int number) => new("warn", new Dictionary<string, object?> { ["message"] = $"{number}" });
        // Success here means that the entries were taken for later, since nobody is signed in yet.
        Assert.True(Wait(client.Log(Enumerable.Range(0, 100).Select(Entry))).IsSuccessful);
        // Together with the 100 that wait these would be 257. They are refused as a whole, and the
        // 100 stay.
        Assert.Equal("Too many log entries are queued", Wait(client.Log(Enumerable.Range(0, 157).Select(Entry)))
            .ErrorInfo!.Message);
        Assert.True(Wait(client.LogPerformance(new PerformanceMetricLobby())).IsSuccessful);

        var results = new List<bool>();
        client.QueuedLogResultsReceived += (_, e) => results.Add(e.Result.IsSuccessful);
        Reply = new Answer(503, "{}");
        Client.SetSession(MakeSession());
        // Entries and metrics go separate ways, each with a result of its own, hence two.
        WaitUntil(() => results.Count >= 2);
        // The first attempt has failed, and the entries now lie on the disk.
        Assert.Equal(100, queueDisk.Lines.Length);

        // Each way is tried again once after each pause, whoever signs in meanwhile.
        for (var times = 0; times < 10; times++)
        {
            var before = results.Count;
            Client.SetSession(null);
            Client.SetSession(MakeSession());
            WaitUntil(() => results.Count >= before + 2);
        }
        results.Clear();
        var pauses = Stopwatch.StartNew();
        WaitUntil(() => pauses.Elapsed > 10 * client.PauseAfterFailure);
        // Ten sign-ins must not leave ten retries running side by side. After 0.52 seconds, with
        // pauses of 0.05, the limit is 2 times 11, which is 22 results.
        Assert.InRange(results.Count, 2, 2 * (int)(pauses.Elapsed / client.PauseAfterFailure + 1));

        // 99 entries are taken and the last one is refused, so only number 99 stays on the disk.
        Reply = Statuses([.. new int[99], 500]);
        WaitUntil(() => results.Count(isSent => isSent) == 2);
        Assert.Equal(["99"], queueDisk.Lines);
        Assert.Contains(TakeAll()[^2..], asked => asked.Body.Contains("\"metric\":\"lobby\""));

        // What the server does not want is not sent again.
        Client.SetSession(null);
        client.Log([Entry(100)]);
        results.Clear();
        Reply = new Answer(400, "{}");
        Client.SetSession(MakeSession());
        WaitUntil(() => results.Count == 1);
        Reply = Statuses(500);
        Assert.Equal("Error: [ Category = c, Code = 7, Details = <none>, Message = <none> ]",
            Wait(client.Log([Entry(1)])).EntryResults[^1].ErrorInfo!.Message);
        // One request for the answer 400 and one for the direct call; a third would mean that the
        // entry was sent again.
        Assert.Equal(2, TakeAll().Length);
    }

    [Fact]
    public void Log_lines_become_entries_without_secrets_and_the_log_does_not_feed_itself()
    {
        Client.SetSession(MakeSession());
        var appender = new LogServiceAppender(null, service, new DeviceInfoDefault());
        var noon = new DateTime(2030, 1, 2, 12, 0, 0, DateTimeKind.Utc);
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        void Tell(string name, string message, Exception? e = null) =>
            appender.WriteMessage(LogLevel.Error, name, message, e, $"in {home}/Game.cs {new string('x', 6000)}", noon);

        // This and the next three calls must leave no entry: they come from the log service itself
        // or speak of its requests and its files, and would make it log about its own work.
        Tell(typeof(BatchedLogService).FullName!, "its own");
        Tell("Game", "POST log/v1/app failed");
        Tell("Storage", "no new batch", new IOException("Read-only file system : '/logCalls/LogCalls1.txt'"));
        LogServiceAppender.Overlook(() => Tell("Game", "caused by a batch"));
        Tell(typeof(StorageService).FullName!,
            $$"""mia@example.org, token 0123456789abcdefgh, {"pin":"123456789012"} Code = 7, {{home}}/save""");
        // The aggregate holds two exceptions and gives an entry for each, which together with the
        // one before makes three.
        Tell("Game", new string('x', 1_000_000), new AggregateException(new IOException("outer", new FormatException("code: 123456")),
            new TimeoutException()));

        // The device goes along with what has to be repeated, and over the disk.
        Reply = new Answer(503, "{}");
        Send(1);
        Reply = Statuses(0, 0, 0);
        var body = Assert.Single(Send(1));
        var (first, second) = (body["data"]![0]!, body["data"]![1]!);
        Assert.Equal(3, body["data"]!.AsArray().Count);
        // Address, token and long number are masked and the home folder becomes ~, but the short
        // code 7 stays readable.
        Assert.Equal("""***, token ***, {"pin":"***"} Code = 7, ~/save""", (string?)first["message"]);
        Assert.StartsWith("in ~/Game.cs ", (string?)first["stackTrace"]);
        // The stack trace had more than 6000 characters and is cut to 5000.
        Assert.Equal("2030-01-02 12:00:00+00:00 1.2.2 5000",
            $"{first["occurredAtTime"]} {first["PackageVersion"]} {$"{first["stackTrace"]}".Length}");
        // The types of a chain are joined from the outside in, while the message is that of the
        // innermost exception, masked as well.
        Assert.Equal("IOException-FormatException|code: ***|null|",
            $"{second["exceptionType"]}|{second["exceptionMessage"]}|{second["stackTrace"]}|{second["PackageName"]}");
        Assert.Equal(10_000, $"{second["message"]}".Length);
        Assert.Equal("AndroidPhone", (string?)body["modifiers"]!["DeviceClientId"]);
        var line = new LogEntry("error", new Dictionary<string, object?>()).With(new() { ["DeviceOS"] = "x" })
            .SerializeData();
        // A stored line ends with a comma and the level. Both are cut off here, since the
        // constructor takes the level by itself.
        Assert.Equal(["x"], new LogEntry(source: line[..^",error".Length], level: "error").Modifiers!.Values);
        Write("later");
        // Entries that did not come through the appender carry no device.
        Assert.Null(Assert.Single(Send(1))["modifiers"]);
    }

    /// <summary>
    /// The name alone decides, as it does for a logger, and a class outside the packages gives null
    /// instead of an error.
    /// </summary>
    [Theory]
    [InlineData(typeof(QueuedWebClient), "Corvane.Core.Net")]
    [InlineData(typeof(VaeloWebRequest), "Corvane.Core.Net.Vaelo")]
    [InlineData(typeof(WebSocketBase), "Corvane.Core.WebSocket")]
    [InlineData(typeof(DeviceInfoCacheDecorator), "Corvane.Core.Platform")]
    [InlineData(typeof(StorageService), "Corvane.Cvk.Services.Storage")]
    [InlineData(typeof(Corvane.Social.Conversations.ConversationService), "Corvane.Cvk.Services.Conversation")]
    [InlineData(typeof(Corvane.Analytics.AnalyticsService), "Corvane.Metrics.Analytics")]
    [InlineData(typeof(Corvane.Attribution.MMPToggleConfigAdapter), "Corvane.Metrics.UserAcquisition.OVRA.Vaelo")]
    [InlineData(typeof(JsonReader), null)]
    public void A_class_is_known_by_its_package(Type type, string? package) =>
        Assert.Equal(package, KitPackage.Of(type.FullName!)?.Name);

    public override void Dispose()
    {
        // The override is static and would make time stand still for the tests that follow.
        TimeUtil.OverrideRunningTime = null;
        service.Dispose();
        base.Dispose();
    }
}
