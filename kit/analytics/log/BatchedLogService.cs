namespace Corvane.RemoteLog;

/// <summary>
/// Takes entries and metrics at once and sends them in batches a little later. Entries stay on the disk until they are
/// delivered; metrics are not worth that.
/// </summary>
public sealed class BatchedLogService : LogServiceBase
{
    readonly LogServiceBase service;
    readonly IHeartBeat heartBeat;
    readonly IBatchedJobStorage<LogEntry>[] storages;
    readonly LogBackup backup;
    readonly ManualHeartBeat sendingBeat = new();
    readonly Batcher<LogEntry> logBatcher;
    readonly Batcher<IPerformanceMetric> performanceBatcher;
    readonly TimeSpan pauseAfterFailure;
    TimeSpan? lastFailure;

    /// <summary>The queue storage is that of the service behind; here it is only read back and disposed.</summary>
    public BatchedLogService(LogServiceBase service, IHeartBeat heartBeat,
        BatcherSettings? logSettings = null, BatcherSettings? performanceSettings = null,
        IBatchedJobStorage<LogEntry>? fileLogStorage = null, IBatchedJobStorage<LogEntry>? fileQueueStorage = null)
    {
        this.service = service;
        this.heartBeat = heartBeat;
        logSettings ??= LogSettings.Roomy();
        pauseAfterFailure = logSettings.IntervalTimeSpan;
        backup = new(fileLogStorage, logSettings.MaxQueuedJobs);
        logBatcher = new(sendingBeat, RunLogJobs, logSettings);
        logBatcher.OnJobDropped += HandleOnJobDropped;
        performanceBatcher = new(sendingBeat, RunPerformanceJobs, performanceSettings ?? LogSettings.Roomy());

        storages = [.. new[] { fileLogStorage, fileQueueStorage }.OfType<IBatchedJobStorage<LogEntry>>()];
        foreach (var storage in storages)
        {
            storage.OnInsufficientJobStorage += HandleInsufficientJobStorage;
            storage.OnJobLoaded += (_, loaded) => Log([loaded.Job]);
            storage.Init();
        }
        service.BeginLog += RaiseBeginLog;
        service.BeginLogBatch += RaiseBeginLogBatch;
        heartBeat.HeartBeat += Beat;
    }

    /// <summary>An entry will not be sent in this run.</summary>
    public event EventHandler<LogEntryDroppedEventArgs>? OnCallDropped;

    /// <summary>The disk is full. The entry is sent all the same.</summary>
    public event EventHandler<InsufficientJobStorageEventArgs<LogEntry>>? OnInsufficientFileStorage;

    /// <summary>While it says that there is no connection, nothing is tried.</summary>
    public NetStatusBase? NetStatus { get; init; }

    public void Flush()
    {
        logBatcher.SendBatchImmediately();
        performanceBatcher.SendBatchImmediately();
    }

    public void PauseBatchers()
    {
        logBatcher.Pause();
        performanceBatcher.Pause();
    }

    public void ResumeBatchers()
    {
        logBatcher.Resume();
        performanceBatcher.Resume();
    }

    protected override Task<Result> Take(LogEntry entry)
    {
        logBatcher.Add(entry);
        backup.Keep(entry);
        return Accept();
    }

    protected override Task<LogBatchResult> Take(List<LogEntry> entries)
    {
        logBatcher.Add(entries);
        entries.ForEach(backup.Keep);
        return AcceptAll(entries.Count);
    }

    protected override Task<Result> Take(IPerformanceMetric metric)
    {
        performanceBatcher.Add(metric);
        return Accept();
    }

    protected override Task<LogBatchResult> Take(List<IPerformanceMetric> metrics)
    {
        performanceBatcher.Add(metrics);
        return AcceptAll(metrics.Count);
    }

    protected override void Release()
    {
        heartBeat.HeartBeat -= Beat;
        service.BeginLog -= RaiseBeginLog;
        service.BeginLogBatch -= RaiseBeginLogBatch;
        service.Dispose();
        logBatcher.Dispose();
        foreach (var storage in storages) storage.Dispose();
        performanceBatcher.Dispose();
    }

    /// <summary>
    /// A full batch is due in every frame, so without a pause a failing one would be sent in every frame.
    /// </summary>
    void Beat()
    {
        var hasRested = lastFailure is not { } failure || TimeUtil.RunningTime - failure >= pauseAfterFailure;
        if (hasRested && NetStatus?.IsOnline != false) sendingBeat.Pump();
    }

    void RunLogJobs(IReadOnlyList<LogEntry> jobs, Action<BatchRetryType> finish)
    {
        // What is not delivered, and not tried again either, waits on the disk for the next start.
        service.Log(jobs).Callback(ended =>
        {
            var result = ended.IsCompletedSuccessfully ? ended.Result : null;
            if (result is not null) backup.ForgetDelivered(jobs, result);
            finish(result is { IsSuccessful: false } ? RetryAfter(result) : BatchRetryType.None);
        });
    }

    void RunPerformanceJobs(IReadOnlyList<IPerformanceMetric> jobs, Action<BatchRetryType> finish) =>
        service.LogPerformance(jobs).Callback(ended => finish(Judge(jobs, ended)));

    BatchRetryType Judge(IReadOnlyList<IPerformanceMetric> sent, Task<LogBatchResult> ended)
    {
        var log = Log<BatchedLogService>.Instance;
        if (IsDisposed) return BatchRetryType.None;
        if (ended.IsFaulted)
        {
            log.Error(ended.Exception,
                "Exception occurred while sending logs to the Log service.  Dropping log messages.");
        }
        else if (ended.IsCanceled)
        {
            log.Error("Sending logs to the Log service was canceled.");
        }
        else if (ended.Result.IsSuccessful)
        {
            foreach (var (metric, result) in sent.Zip(ended.Result.EntryResults))
                if (!result.IsSuccessful) log.Error("Log failed in batch; dropped.  {0}", metric.Metric);
        }
        else
        {
            var retry = RetryAfter(ended.Result);
            if (retry == BatchRetryType.CountedRetry)
                log.Error("Error while sending logs to the Log service: {0}", ended.Result.ErrorInfo);
            return retry;
        }
        return BatchRetryType.None;
    }

    /// <summary>
    /// A service that is away, or waits for somebody to sign in, has refused nothing: that attempt does not count.
    /// </summary>
    BatchRetryType RetryAfter(LogBatchResult failure)
    {
        lastFailure = TimeUtil.RunningTime;
        return failure.IsTooMuch || ServiceUtils.IsUnread(failure.ErrorInfo!.InnerError)
            ? BatchRetryType.UncountedRetry : BatchRetryType.CountedRetry;
    }

    void HandleInsufficientJobStorage(object? sender, InsufficientJobStorageEventArgs<LogEntry> e)
    {
        if (!IsDisposed) OnInsufficientFileStorage?.Invoke(sender, e);
    }

    void HandleOnJobDropped(object? sender, JobDroppedEventArgs<LogEntry> dropped) =>
        OnCallDropped?.Invoke(this, (dropped.Cause, dropped.CancelReason) switch
        {
            (JobDroppedCause.QueueSizeExceeded, _) => new(dropped.Job, LogEntryDroppedCause.QueueSizeExceeded),
            (JobDroppedCause.MaxRetriesReached, _) => new(dropped.Job, LogEntryDroppedCause.MaxRetriesReached),
            (JobDroppedCause.Canceled, "CallsSentMaxFloodControl" or "BatchesSentMaxFloodControl") =>
                new(dropped.Job, Enum.Parse<LogEntryDroppedCause>(dropped.CancelReason)),
            (JobDroppedCause.Canceled, var reason) => new(dropped.Job, LogEntryDroppedCause.Canceled, reason),
            _ => new(dropped.Job, LogEntryDroppedCause.Canceled, "unknown"),
        });
}
