namespace Corvane.Services;

/// <summary>
/// Keeps each batch in a file of its own, a job a line. The files are touched on a thread of their own only, one step
/// after another, so nobody waits for the disk; the events are raised on the main thread.
/// </summary>
public class FileJobStorage<TJob> : IBatchedJobStorage<TJob>
{
    static readonly Dictionary<string, FileJobStorage<TJob>> instances = [];

    readonly ThreadDispatcherBase mainThreadDispatcher;
    readonly SingleThreadDispatcher fileIODispatcher = null!;
    readonly BatcherSettings batcherSettings;
    readonly IJobSerializer<TJob> serializer;
    readonly IFileSystem fileSystem;
    readonly string directory = "";
    readonly string fileName;
    int currentBatchId;
    int queued;
    bool initialized;
    bool isHandingOver;

    // Of the file thread. Without a writer, jobs are not kept until the next batch.
    IFileStreamWrapper? stream;
    StreamWriter? writer;
    int openBatchId;
    bool isOpenBatchEmpty = true;

    /// <summary>
    /// The files lie in the folder called jobPath at the path. An earlier storage of the same folder is disposed; one
    /// that lacks something is so from the start. A dispatcher needs room for every step: a batch whose end it drops
    /// would come back with each start.
    /// </summary>
    public FileJobStorage(
        ThreadDispatcherBase mainThreadDispatcher, string jobPath, string path, string fileName,
        BatcherSettings batcherSettings, IJobSerializer<TJob> serializer,
        SingleThreadDispatcher? ioDispatcher = null, IFileSystem? fileSystem = null)
    {
        this.mainThreadDispatcher = mainThreadDispatcher;
        this.fileName = fileName;
        this.batcherSettings = batcherSettings;
        this.serializer = serializer;
        this.fileSystem = fileSystem ?? new FileSystem();
        IsDisposed = !Given.All(
            (mainThreadDispatcher, "mainThreadDispatcher"), (path, "!string.IsNullOrEmpty(path)"),
            (fileName, "!string.IsNullOrEmpty(fileName)"), (batcherSettings, "batcherSettings"),
            (serializer, "serializer"));
        if (IsDisposed) return;

        fileIODispatcher = ioDispatcher ?? new(int.MaxValue);
        directory = Path.Combine(path, jobPath);

        FileJobStorage<TJob>? earlier;
        lock (instances)
        {
            instances.Remove(directory, out earlier);
            instances[directory] = this;
        }
        earlier?.Dispose();
    }

    public event EventHandler<JobEventArgs<TJob>>? OnJobLoaded;
    public event EventHandler<InsufficientJobStorageEventArgs<TJob>>? OnInsufficientJobStorage;

    public bool IsDisposed { get; private set; }

    public void Init()
    {
        if (!Preconditions.True(!initialized && !IsDisposed, "!initialized && !disposed")) return;
        initialized = true;
        fileIODispatcher.Invoke(LoadJobs);
        fileIODispatcher.Invoke(() => OpenBatch(0));
    }

    /// <summary>Jobs that are stored, and have not had their turn to be written.</summary>
    public int QueuedCount => Volatile.Read(ref queued);

    public void Store(TJob job)
    {
        if (!Preconditions.True(job is not null, "!job.Equals(default(TJob))") || !IsUsable()) return;
        // A disk that cannot keep up must not fill the memory. What an earlier run has left is no flood.
        if (QueuedCount < batcherSettings.MaxQueuedJobs || isHandingOver) Keep([job]);
    }

    public void Store(IReadOnlyCollection<TJob> jobs)
    {
        if (jobs.Count > 0 && IsUsable()) Keep(jobs);
    }

    void Keep(IReadOnlyCollection<TJob> jobs)
    {
        Interlocked.Add(ref queued, jobs.Count);
        fileIODispatcher.Invoke(() =>
        {
            foreach (var job in jobs)
            {
                Write(job);
                Interlocked.Decrement(ref queued);
            }
        });
    }

    public int BeginBatch()
    {
        if (!IsUsable()) return 0;
        var previous = currentBatchId;
        var next = currentBatchId = previous < batcherSettings.MaxConcurrentBatches ? previous + 1 : 0;
        fileIODispatcher.Invoke(() =>
        {
            CloseBatch(next);
            OpenBatch(next);
        });
        return previous;
    }

    public void EndBatch(int batchId)
    {
        if (IsUsable()) fileIODispatcher.Invoke(() => DeleteBatch(batchId));
    }

    bool IsUsable() => Preconditions.True(initialized && !IsDisposed, "initialized && !disposed");

    string FilePath(int batchId) => Path.Combine(directory, $"{fileName}{batchId}.txt");
    string SetAsidePath(int number) => Path.Combine(directory, $"{fileName}-old{number}.txt");
    bool IsOwn(string file) => Path.GetFileName(file).StartsWith(fileName, StringComparison.Ordinal);
    bool IsSetAside(string file) => Path.GetFileName(file).StartsWith(fileName + "-old", StringComparison.Ordinal);

    void LoadJobs()
    {
        foreach (var file in FindFiles())
        {
            var kept = SetAside(file);
            if (ReadJobs(kept) is { } jobs) mainThreadDispatcher.Invoke(() => HandOver(jobs, kept));
        }
    }

    IEnumerable<string> FindFiles()
    {
        try
        {
            return fileSystem.Directory.Exists(directory)
                ? fileSystem.Directory.GetFiles(directory).Where(IsOwn).ToList() : [];
        }
        catch (Exception e)
        {
            LogException(e, "Error while getting a file list from the directory " + directory);
            return [];
        }
    }

    /// <summary>Out of the way of the new batches, but where the next start would find it.</summary>
    string SetAside(string file)
    {
        if (IsSetAside(file)) return file;
        try
        {
            var number = 0;
            while (fileSystem.File.Exists(SetAsidePath(number))) number++;
            fileSystem.File.Move(file, SetAsidePath(number));
            return SetAsidePath(number);
        }
        catch (Exception e)
        {
            LogException(e, "Could not move " + file);
            return file;
        }
    }

    /// <summary>The newest of its jobs, or nothing when the file cannot be read to its end.</summary>
    List<TJob>? ReadJobs(string file)
    {
        var linesRead = 0;
        try
        {
            var lines = new Queue<string>();
            using (var opened = fileSystem.FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None))
            using (var reader = new StreamReader(opened.Stream))
            {
                for (; reader.ReadLine() is { } line; linesRead++)
                {
                    if (lines.Count >= batcherSettings.MaxQueuedJobs) lines.Dequeue();
                    lines.Enqueue(line);
                }
                if (StorageProfiler.IsEnabled) StorageProfiler.RegisterStorageInputTransfer(opened.Stream);
            }
            var jobs = new List<TJob>();
            foreach (var line in lines)
            {
                if (JobLine.FindFault(line) == null) ReadJob(line, file, jobs);
            }
            return jobs;
        }
        catch (Exception e)
        {
            LogException(e, $"Error while loading track calls from file: {file} -- skipping remainder of file after line #{linesRead}");
            return null;
        }
    }

    void ReadJob(string line, string file, List<TJob> jobs)
    {
        try
        {
            jobs.Add(JobLine.Read(line, serializer));
        }
        catch (Exception e)
        {
            Log<FileJobStorageLog>.Error(
                e, "Error while deserializing saved call from line: {0} in file {1} -- skipping line.", line, file);
        }
    }

    /// <summary>On the main thread. Whoever takes the jobs stores them again, so then their old file can go.</summary>
    void HandOver(List<TJob> jobs, string file)
    {
        isHandingOver = true;
        foreach (var job in jobs)
        {
            // After the end, they wait on the disk for the next start.
            if (IsDisposed) return;
            EventsUtil.SafeInvoke(OnJobLoaded, Log<FileJobStorageLog>.Instance, this, new(job));
        }
        isHandingOver = false;
        if (!IsDisposed && IsSetAside(file)) fileIODispatcher.Invoke(() => Delete(file));
    }

    void OpenBatch(int batchId)
    {
        openBatchId = batchId;
        isOpenBatchEmpty = true;
        try
        {
            fileSystem.Directory.CreateDirectory(directory);
            stream = fileSystem.FileStream(FilePath(batchId), FileMode.Create, FileAccess.Write, FileShare.None);
            writer = new(stream.Stream) { AutoFlush = true, NewLine = "\n" };
        }
        catch (Exception e)
        {
            GiveUpBatch(e, $"Error while opening stream for new batch: {batchId}", default);
        }
    }

    void Write(TJob job)
    {
        if (writer == null) return;
        try
        {
            var line = serializer.Serialize(job);
            if (JobLine.FindFault(line) is { } fault)
            {
                Log<FileJobStorageLog>.ErrorParams(
                    "Validation error while serialize job call from line: {0} for batch {1}. Reason: {2}", line,
                    openBatchId, fault);
                return;
            }
            writer.WriteLine(line);
            if (StorageProfiler.IsEnabled) StorageProfiler.RegisterStorageOutputTransfer(writer.BaseStream);
            isOpenBatchEmpty = false;
        }
        catch (Exception e)
        {
            GiveUpBatch(e,
                "Could not write job to a file for backup, disabling future writes for the remainder of the batch.",
                job);
        }
    }

    void CloseBatch(int newBatchId)
    {
        try
        {
            stream?.Flush(toDisk: true);
            DropWriter();
        }
        catch (Exception e)
        {
            GiveUpBatch(e, $"Error closing current stream while switching to new batch: {newBatchId}", default);
        }
    }

    void DeleteBatch(int batchId) => Delete(FilePath(batchId), $"Could not delete batchId {batchId}");

    void Delete(string file) => Delete(file, "Could not delete " + file);

    void Delete(string file, string failure)
    {
        try
        {
            if (!fileSystem.File.Exists(file)) return;
            fileSystem.File.SetAttributes(file, FileAttributes.Normal);
            fileSystem.File.Delete(file);
        }
        catch (Exception e)
        {
            LogException(e, failure);
        }
    }

    /// <summary>On a full disk even what was kept of the batch goes, to make room.</summary>
    void GiveUpBatch(Exception cause, string message, TJob? job)
    {
        try { DropWriter(); }
        catch (Exception)
        {
            // Closing a file on a full disk fails again; the cause is told below.
        }
        if (!IsDiskFull(cause))
        {
            LogException(cause, message);
            return;
        }
        mainThreadDispatcher.Invoke(() => OnInsufficientJobStorage?.Invoke(this, new(job)));
        DeleteBatch(openBatchId);
    }

    void DropWriter()
    {
        var closing = stream;
        (writer, stream) = (null, null); // the writer holds nothing back
        closing?.Dispose();
    }

    // The first two are Windows' numbers, the third is that of the other systems. The last ones, of Linux and macOS,
    // say that the user's share of the disk is used up.
    static bool IsDiskFull(Exception e) => (e.HResult & 0xFFFF) is 39 or 112 or 28 or 122 or 69;

    static void LogException(Exception e, string message)
    {
        // A folder that is gone or closed to the game stays so; nobody needs to read it again and again.
        if (e is not (DirectoryNotFoundException or UnauthorizedAccessException))
            Log<FileJobStorageLog>.Error(e, message);
    }

    /// <summary>Waits until everything that was stored before is in its file.</summary>
    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        GC.SuppressFinalize(this);
        try
        {
            fileIODispatcher.Dispose();
            CloseBatch(openBatchId);
            if (initialized && isOpenBatchEmpty)
            {
                DeleteBatch(openBatchId);
                if (fileSystem.Directory.Exists(directory) && fileSystem.Directory.GetFiles(directory).Length == 0)
                    fileSystem.Directory.Delete(directory);
            }
        }
        catch (Exception e)
        {
            Log<FileJobStorageLog>.Error(e, "Error while closing stream.");
        }
        lock (instances)
            if (instances.GetValueOrDefault(directory) == this) instances.Remove(directory);
    }
}

/// <summary>Storages of all jobs log under this name.</summary>
public sealed class FileJobStorageLog;
