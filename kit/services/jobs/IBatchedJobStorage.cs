namespace Corvane.Services;

/// <summary>
/// Keeps the jobs of a batched queue until the server has accepted them, and hands back at the next start what it had
/// not.
/// </summary>
public interface IBatchedJobStorage<TJob> : IDisposable
{
    /// <summary>Raised for every job of an earlier run.</summary>
    event EventHandler<JobEventArgs<TJob>>? OnJobLoaded;
    event EventHandler<InsufficientJobStorageEventArgs<TJob>>? OnInsufficientJobStorage;
    bool IsDisposed { get; }

    /// <summary>To be called once, after subscribing.</summary>
    void Init();
    void Store(TJob job);

    void Store(IReadOnlyCollection<TJob> jobs)
    {
        foreach (var job in jobs) Store(job);
    }

    /// <summary>Closes the batch that <see cref="Store"/> has filled, and returns its id.</summary>
    int BeginBatch();

    /// <summary>Forgets a batch that was accepted.</summary>
    void EndBatch(int batchId);
}

/// <summary>
/// A job as one line of text: data that may hold anything but a line break, a comma, and a short text without one.
/// </summary>
public interface IJobSerializer<TJob>
{
    string? Serialize(TJob job);
    TJob Deserialize(string data, string additional);
}

public sealed class JobEventArgs<TJob>(TJob job) : EventArgs
{
    public TJob Job { get; } = job;
}

/// <summary>Holds the job that found the disk full, or none when a new batch did.</summary>
public sealed class InsufficientJobStorageEventArgs<TJob>(TJob? jobCall) : EventArgs
{
    public TJob? JobCall { get; } = jobCall;
}
