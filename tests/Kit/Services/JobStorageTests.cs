/*
 * Checks that stored jobs survive a restart until their batch is ended, for a storage in files and
 * one in preferences. The file storage works on its own thread and raises its events through
 * mainThread, which runs just when a test processes its queue. Open starts a storage on the shared
 * in-memory files, and TakeEvents collects what it reported. A restart is played by opening
 * another storage on the same files or preferences.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class JobStorageTests : IDisposable
{
    /// <summary>A job is its own line.</summary>
    sealed class LineSerializer : IJobSerializer<string>
    {
        /// <summary>The disk is slow until this is set.</summary>
        public ManualResetEventSlim IsFast { get; } = new(true);

        public string Serialize(string job)
        {
            // Blocks the thread that serializes while IsFast is reset, so stored jobs pile up
            // unwritten.
            IsFast.Wait();
            return job;
        }

        /// <summary>
        /// Puts the line together again from the parts on both sides of the separating comma, so a
        /// loaded job equals the stored one. The text "bad" stands for a job that cannot be read.
        /// </summary>
        public string Deserialize(string data, string additional) =>
            data == "bad" ? throw new FormatException("bad") : data + "," + additional;
    }

    readonly FileSystemInMemory files = new();
    readonly ManualThreadDispatcher mainThread = new(false);
    readonly BatcherSettings settings = new(100, 2, 10, 5, 3);
    readonly List<string> events = [];
    readonly LogCapture log = new();
    /// <summary>
    /// Replaced by each Open, so TakeEvents waits for the thread of the storage opened last.
    /// </summary>
    SingleThreadDispatcher fileThread = new();

    public void Dispose() => log.Dispose();

    FileJobStorage<string> Open()
    {
        // A new thread for each storage, since an earlier one may still be writing on its own.
        fileThread = new();
        var storage = new FileJobStorage<string>(mainThread, "jobs", "/data", "Job", settings, new LineSerializer(),
            fileThread, files);
        // The handlers are attached before Init, which starts the loading, so that no event is
        // missed.
        storage.OnJobLoaded += (_, args) => events.Add(args.Job);
        storage.OnInsufficientJobStorage += (_, args) => events.Add("full at " + (args.JobCall ?? "opening"));
        storage.Init();
        return storage;
    }

    string[] TakeEvents()
    {
        // The file thread has to finish first, because its work queues the events that
        // ProcessQueue then raises.
        fileThread.WaitToFinish();
        mainThread.ProcessQueue();
        string[] taken = [.. events];
        events.Clear();
        return taken;
    }

    [Fact]
    public void Jobs_stay_until_their_batch_is_accepted()
    {
        var storage = Open();
        storage.Store("a,1");
        var first = storage.BeginBatch();
        storage.Store("b, with a comma,2");
        var second = storage.BeginBatch();
        storage.Store("c,3");
        // BeginBatch closes the batch of the jobs stored before it and returns its id: a is in
        // batch 0, b in batch 1 and c in the one still open. Ending batch 0 therefore drops a
        // alone.
        storage.EndBatch(first);

        // A new start takes the folder over while the old storage still writes.
        // It ends before anybody has taken the jobs, so the one after it finds them too.
        Open().Dispose();
        var next = Open();
        Assert.Equal((0, 1), (first, second));
        // Sorted because the order of loading is not part of what is checked.
        Assert.Equal(["b, with a comma,2", "c,3"], TakeEvents().Order());
        next.Dispose();
        // The loaded jobs have been handed over and none was stored again, so the folder goes too.
        Assert.False(files.Directory.Exists("/data/jobs"));
        Assert.Empty(log.Take());
    }

    [Fact]
    public void A_full_backlog_is_stored_again_whole_and_its_old_files_go()
    {
        files.Directory.CreateDirectory("/data/jobs");
        // Twice as many jobs as the queue's usual maximum, split into two full files, Job0.txt and
        // Job1.txt.
        string[] jobs = [.. Enumerable.Range(0, 2 * settings.MaxQueuedJobs).Select(number => $"job,{number}")];
        foreach (var (number, lines) in jobs.Chunk(settings.MaxQueuedJobs).Index())
            files.File.WriteAllText($"/data/jobs/Job{number}.txt", string.Join('\n', lines) + "\n");

        var serializer = new LineSerializer();
        var storage = new FileJobStorage<string>(mainThread, "jobs", "/data", "Job", settings, serializer,
            fileSystem: files);
        // Stores each job again while it is being loaded, as an owner that has yet to deliver it
        // would.
        storage.OnJobLoaded += (_, args) =>
        {
            events.Add(args.Job);
            storage.Store(args.Job);
        };
        // With the writer stopped, the jobs stored again must all wait in the queue. That is twice
        // MaxQueuedJobs, and none may be dropped.
        serializer.IsFast.Reset();
        storage.Init();
        // The main thread's queue is processed in the loop because nothing else raises the events;
        // the limit is ten seconds.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            mainThread.ProcessQueue();
            return events.Count == jobs.Length;
        }, 10_000));
        // Must come before Dispose, as the waiting jobs can be written just when Serialize goes
        // on.
        serializer.IsFast.Set();
        storage.Dispose();
        // One file is left with all the jobs, so both old files are gone.
        var file = Assert.Single(files.Directory.GetFiles("/data/jobs"));
        Assert.Equal(jobs.Order(), files.File.ReadAllText(file).TrimEnd().Split('\n').Order());
    }

    [Fact]
    public void A_storage_that_lacks_something_says_so_and_does_nothing()
    {
        using var inFiles = new FileJobStorage<string>(mainThread, "jobs", "", "Job", null!, new LineSerializer());
        using var inPreferences = new PreferencesJobStorage<string>(null!, settings, "P-", new LineSerializer());
        // Taken before Init, so the complaints come from the constructors; each missing argument
        // must be named.
        var complaints = string.Concat(log.Take());
        Assert.All(["IsNullOrEmpty(path)", "batcherSettings", "prefs"], name => Assert.Contains(name, complaints));
        inFiles.Init();
        // Has no effect on a storage without a path and settings, so the queue stays empty.
        inFiles.Store("a,1");
        Assert.Equal(0, inFiles.QueuedCount);
    }

    [Fact]
    public void Batch_ids_come_round()
    {
        using var storage = Open();
        // Ids start again at 0 after three batches, so an id names a batch just until it is used
        // again.
        Assert.Equal([0, 1, 2, 0], Enumerable.Range(0, 4).Select(_ => storage.BeginBatch()));
    }

    /// <summary>
    /// A damaged line costs just itself: the whole lines before and after it are still loaded.
    /// </summary>
    [Theory]
    [InlineData("a,1\nb,2\nx\0,3\nd,4\n", "a,1 b,2 d,4", "")]
    [InlineData("a,1\nno separator\nd,4\n", "a,1 d,4", "")]
    [InlineData("a,1\nbad,2\nd,4\n", "a,1 d,4", "bad: Error while deserializing")]
    public void Damaged_files_give_what_is_whole(string text, string expected, string complaint)
    {
        files.Directory.CreateDirectory("/data/jobs");
        files.File.WriteAllText("/data/jobs/Job7.txt", text);
        // The name does not start with the "Job" prefix, so this file must be neither read nor
        // deleted.
        files.File.WriteAllText("/data/jobs/Other.txt", "e,5\n");
        var storage = Open();
        Assert.Equal(expected, string.Join(' ', TakeEvents()));
        storage.Dispose();
        Assert.StartsWith(complaint, string.Concat(log.Take()));
        Assert.Equal(["/data/jobs/Other.txt"], files.Directory.GetFiles("/data/jobs"));
    }

    [Theory]
    [InlineData("a,", "ends with 'comma'")]
    [InlineData("ab,", "ends with 'comma'")]
    [InlineData("abc", "does not contain 'comma'")]
    [InlineData("\u0001b,\u0002", "code 2 at position 3")]
    public void Lines_that_could_not_be_read_are_not_written(string line, string complaint)
    {
        var storage = Open();
        storage.Store(line);
        storage.Dispose();
        // Lines under three characters are refused for their length, whatever the row says: "a,"
        // has two, while "ab," gets as far as the check for the comma. Positions count from 0,
        // which puts the character with code 2 in the last row at position 3.
        Assert.Contains(line.Length < 3 ? "too short" : complaint, string.Concat(log.Take()));
        Assert.False(files.Directory.Exists("/data/jobs"));
    }

    [Fact]
    public void Full_disk_is_told_and_the_next_batch_tries_again()
    {
        // Writing to this Linux device fails as on a full disk; other systems lack it, so the test
        // is skipped there.
        Assert.SkipUnless(File.Exists("/dev/full"), "This system has no disk that is always full.");
        var folder = Directory.CreateTempSubdirectory("jobs-").FullName;
        using var fileThread = new SingleThreadDispatcher();
        using var storage = new FileJobStorage<string>(mainThread, "jobs", folder, "Job", settings,
            new LineSerializer(), fileThread);
        storage.OnInsufficientJobStorage += (_, args) => events.Add("full at " + args.JobCall);
        storage.Init();
        // Init's file work must be done first, because the link below goes into the folder it
        // creates.
        fileThread.WaitToFinish();
        // The first BeginBatch below moves on from batch 0 to batch 1, whose file is Job1.txt, so
        // its writes hit the full device.
        File.CreateSymbolicLink(Path.Combine(folder, "jobs", "Job1.txt"), "/dev/full");

        storage.BeginBatch();
        storage.Store("a,1");
        storage.Store("b,2");
        fileThread.WaitToFinish();
        // The lack of space is told once for the batch, with the job that met it first; b,2 brings
        // no second event.
        Assert.Equal(["full at a,1"], TakeEvents());
        storage.BeginBatch();
        storage.Store("c,3");
        // Finishes the writing, so that the file can be read on the next line.
        storage.Dispose();
        Assert.Equal("c,3\n", File.ReadAllText(Path.Combine(folder, "jobs", "Job2.txt")));
        Assert.Empty(log.Take());
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Preferences_keep_the_latest_jobs_of_each_batch()
    {
        var preferences = new InMemoryPreferences();
        // Each call plays a new run of the program on the same preferences.
        PreferencesJobStorage<string> Start()
        {
            var storage = new PreferencesJobStorage<string>(preferences, settings, "P-", new LineSerializer())
            {
                MaxCallsPerBatch = 3,
            };
            storage.OnJobLoaded += (_, args) => events.Add(args.Job);
            storage.Init();
            return storage;
        }

        var storage = Start();
        // With three calls kept per batch, a,0 and a,1 make way for a,2 to a,4.
        for (var i = 0; i < 5; i++) storage.Store($"a,{i}");
        var delivered = storage.BeginBatch();
        storage.Store("b,1");
        storage.BeginBatch();
        storage.Store("c,1");
        // Ends the batch that holds b. The earlier batch 0 was never ended, so its jobs come back
        // at the next start.
        storage.EndBatch(1);

        storage = Start();
        Assert.Equal(["a,2", "a,3", "a,4", "c,1"], TakeEvents());
        // The counts of the earlier run are gone too.
        for (var i = 0; i < 3; i++) storage.Store($"d,{i}");
        Start();
        Assert.Equal((0, "d,0 d,1 d,2"), (delivered, string.Join(' ', TakeEvents())));
    }
}
