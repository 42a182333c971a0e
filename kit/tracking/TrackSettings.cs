namespace Corvane.Tracking;

/// <summary>What the tracking package is built with.</summary>
public sealed class TrackSettings
{
    public string AppVersion { get; init; } = "";

    /// <summary>Where what is not yet sent survives a restart. When empty, it does not.</summary>
    public string StoragePath { get; init; } = "";
    public StandardPropsStrategy StandardPropsStrategy { get; init; } = StandardPropsStrategy.Vovad5;

    /// <summary>The program is a server and no player's.</summary>
    public bool InitializeForServer { get; init; }
    public TimeSpan TrackHeartbeatInterval { get; init; } = TimeSpan.FromMinutes(1);
    public BatchedTrackSettings BatchedTrackSettings { get; init; } = new();
}

/// <summary>How records are gathered, and how many there may be within a time. A limit or a time of 0 does not limit.</summary>
public sealed class BatchedTrackSettings
{
    public BatcherSettings NormalPrioritySettings { get; init; } = new(maxQueuedJobs: 10000, maxConcurrentBatches: 1, maxBatchSize: 1000, interval: 5, maxRetries: 5);
    public BatcherSettings HighPrioritySettings { get; init; } = new(maxQueuedJobs: 10000, maxConcurrentBatches: 1, maxBatchSize: 1000, interval: 5, maxRetries: 5);
    public int MaxBatchesSentBeforeFlood { get; set; } = 100;
    public int MaxCallsSentBeforeFlood { get; set; } = 50000;
    public int MaxCallsQueuedBeforeFlood { get; set; } = 50000;
    public TimeSpan FloodTime { get; set; } = TimeSpan.FromMinutes(1);

    /// <summary>Log the arguments of calls that are not accepted.</summary>
    public bool LogInvalidTrackCalls { get; set; }
}
