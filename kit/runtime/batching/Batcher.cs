namespace Corvane.Runtime;

/// <summary>Limits of a batcher. Whoever holds the object sees changes that the batcher makes.</summary>
public class BatcherSettings(int maxQueuedJobs, int maxConcurrentBatches, int maxBatchSize,
    float interval, int maxRetries)
{
    public int MaxQueuedJobs { get; set; } = maxQueuedJobs;
    public int MaxConcurrentBatches { get; set; } = maxConcurrentBatches;
    public int MaxBatchSize { get; set; } = maxBatchSize;
    public int MaxRetries { get; set; } = maxRetries;

    /// <summary>How long a batch that is not full waits for more.</summary>
    public TimeSpan IntervalTimeSpan { get; set; } = TimeSpan.FromSeconds(interval);
}

public enum BatchRetryType { None, CountedRetry, UncountedRetry }
public enum JobDroppedCause { QueueSizeExceeded, MaxRetriesReached, Canceled }

/// <summary>A job about to be sent; a listener may still stop it.</summary>
public sealed class CancelableJob<TJob>(TJob job)
{
    public TJob Job { get; } = job;
    public bool IsCanceled { get; set; }
    public string? CancelReason { get; set; }
}

public sealed class JobBatchEventArgs<TJob>(IReadOnlyList<CancelableJob<TJob>> jobs) : EventArgs
{
    public IReadOnlyList<CancelableJob<TJob>> Jobs { get; } = jobs;
}

public sealed class JobDroppedEventArgs<TJob>(TJob job, JobDroppedCause cause, string? cancelReason = null) : EventArgs
{
    public TJob Job { get; } = job;
    public JobDroppedCause Cause { get; } = cause;
    public string? CancelReason { get; } = cancelReason;
}

/// <summary>Sends a batch and reports once, on any thread, what is to become of its jobs.</summary>
public delegate void RunJobRetryTypeDelegate<TJob>(IReadOnlyList<TJob> jobs, Action<BatchRetryType> callbackWithRetry);

/// <summary>The same, where true asks for another try.</summary>
public delegate void RunJobRetryDelegate<TJob>(IReadOnlyList<TJob> jobs, Action<bool> callbackWithRetry);

/// <summary>The same, for batches that are never sent again.</summary>
public delegate void RunJobDelegate<TJob>(IReadOnlyList<TJob> jobs, Action callback);

/// <summary>
/// Gathers jobs and hands them over in batches: a full batch with the next heartbeat, others after an interval. Jobs
/// may be added from any thread; everything else happens with the heartbeat.
/// </summary>
public sealed class Batcher<TJob> : IDisposable
{
    readonly record struct QueuedJob(TJob Job, int Retries = 0);

    readonly IHeartBeat heartBeat;
    readonly RunJobRetryTypeDelegate<TJob> runJob;
    readonly BatcherSettings settings;
    readonly Lock queueLock = new();
    readonly Queue<QueuedJob> queuedJobs = [];
    TimeSpan? lastPass;
    int numRunning;
    bool updating;
    volatile bool disposed;

    public Batcher(IHeartBeat heartBeat, RunJobRetryTypeDelegate<TJob> runJob, BatcherSettings? settings = null)
    {
        this.heartBeat = heartBeat;
        this.runJob = runJob;
        this.settings = settings ?? new(64000, 16, 2000, 5, 3);
        if (Preconditions.NotNull(heartBeat, "heartBeat") & Preconditions.NotNull(runJob, "runJob"))
            heartBeat.HeartBeat += Update;
    }

    public Batcher(IHeartBeat heartBeat, RunJobRetryDelegate<TJob> runJob, BatcherSettings? settings = null)
        : this(heartBeat,
            runJob is null ? null! : (jobs, done) =>
                runJob(jobs, again => done(again ? BatchRetryType.CountedRetry : BatchRetryType.None)),
            settings) { }

    public Batcher(IHeartBeat heartBeat, RunJobDelegate<TJob> runJob, BatcherSettings? settings = null)
        : this(heartBeat,
            runJob is null ? null! : (jobs, done) => runJob(jobs, () => done(BatchRetryType.None)),
            settings) { }

    public event EventHandler<JobDroppedEventArgs<TJob>>? OnJobDropped;

    /// <summary>Raised before each batch; what its listeners cancel is dropped.</summary>
    public event EventHandler<JobBatchEventArgs<TJob>>? OnBeforeBatch;

    public bool IsPaused { get; private set; }

    /// <summary>When there was last something to send.</summary>
    public DateTime TimeOfLastBatch { get; private set; } = DateTime.UnixEpoch;

    public int QueuedJobs
    {
        get
        {
            lock (queueLock)
                return IsUsable() ? queuedJobs.Count : 0;
        }
    }

    public int MaxQueuedJobs
    {
        get => IsUsable() ? settings.MaxQueuedJobs : 0;
        set
        {
            if (IsUsable() && Preconditions.True(value > 0, "value > 0"))
                settings.MaxQueuedJobs = value;
        }
    }

    public int MaxConcurrentBatches
    {
        get => IsUsable() ? settings.MaxConcurrentBatches : 0;
        set
        {
            if (IsUsable() && Preconditions.True(value > 0, "value > 0"))
                settings.MaxConcurrentBatches = value;
        }
    }

    public int MaxBatchSize
    {
        get => IsUsable() ? settings.MaxBatchSize : 0;
        set
        {
            if (IsUsable() && Preconditions.True(value > 0, "value > 0"))
                settings.MaxBatchSize = value;
        }
    }

    public int MaxRetries
    {
        get => IsUsable() ? settings.MaxRetries : 0;
        set
        {
            if (IsUsable() && Preconditions.True(value >= 0, "value >= 0"))
                settings.MaxRetries = value;
        }
    }

    public TimeSpan IntervalTimeSpan
    {
        get => IsUsable() ? settings.IntervalTimeSpan : TimeSpan.Zero;
        set
        {
            if (IsUsable() && Preconditions.True(value >= TimeSpan.Zero, "value >= TimeSpan.Zero"))
                settings.IntervalTimeSpan = value;
        }
    }

    public void Add(TJob job)
    {
        if (IsUsable())
            Enqueue(new(job));
    }

    public void Add(IEnumerable<TJob> jobs)
    {
        if (!IsUsable() || !Preconditions.NotNull(jobs, "jobs"))
            return;
        foreach (var job in jobs)
            Enqueue(new(job));
    }

    public void Pause() => IsPaused = true;
    public void Resume() => IsPaused = false;

    /// <summary>Sends what is waiting, even while paused.</summary>
    public void SendBatchImmediately()
    {
        if (!IsUsable())
            return;
        lastPass = null;
        ProcessQueue(ignorePaused: true);
    }

    /// <summary>Takes the waiting jobs out, batch by batch, without sending them.</summary>
    public IEnumerable<IReadOnlyList<TJob>> DrainBatches()
    {
        if (!IsUsable())
            yield break;
        while (TakeBatch() is { Count: > 0 } batch)
            yield return batch;
    }

    public void Dispose()
    {
        disposed = true;
        heartBeat?.HeartBeat -= Update;
    }

    bool IsUsable() => Preconditions.False(disposed, "disposed");
    bool IsBusy => Volatile.Read(ref numRunning) >= settings.MaxConcurrentBatches;

    void Update()
    {
        if (IsUsable() && !IsPaused)
            ProcessQueue(ignorePaused: false);
    }

    void Enqueue(QueuedJob job)
    {
        List<TJob>? dropped = null;
        lock (queueLock)
        {
            while (queuedJobs.Count >= settings.MaxQueuedJobs && queuedJobs.TryDequeue(out var oldest))
                (dropped ??= []).Add(oldest.Job);
            queuedJobs.Enqueue(job);
        }
        foreach (var oldest in dropped ?? [])
            OnJobDropped?.Invoke(this, new(oldest, JobDroppedCause.QueueSizeExceeded));
    }

    List<TJob> TakeBatch()
    {
        var batch = new List<TJob>();
        lock (queueLock)
            while (!IsBusy && batch.Count < settings.MaxBatchSize && queuedJobs.TryDequeue(out var job))
                batch.Add(job.Job);
        return batch;
    }

    void ProcessQueue(bool ignorePaused)
    {
        if (updating)
            return;
        updating = true;
        QueuedJob[] waiting = [];
        var handedOut = 0;
        try
        {
            var began = TimeUtil.RunningTime;
            // Jobs that come in from here on, repeated ones among them, wait for the next pass.
            waiting = TakeAllIfDue(began);
            while (handedOut < waiting.Length && !IsBusy && (ignorePaused || !IsPaused))
            {
                var size = Math.Min(settings.MaxBatchSize, waiting.Length - handedOut);
                var batch = WithoutCanceled(waiting.AsSpan(handedOut, size).ToArray());
                handedOut += size;
                lastPass = began;
                TimeOfLastBatch = TimeUtil.CurrentDateTime();
                if (batch.Length > 0)
                    Send(batch);
            }
        }
        finally
        {
            PutBack(waiting.AsSpan(handedOut));
            updating = false;
        }
    }

    QueuedJob[] TakeAllIfDue(TimeSpan now)
    {
        lock (queueLock)
        {
            var hasWaited = lastPass is not { } last || now - last >= settings.IntervalTimeSpan;
            var isDue = hasWaited || queuedJobs.Count >= settings.MaxBatchSize;
            if (queuedJobs.Count == 0 || IsBusy || !isDue)
                return [];
            var all = queuedJobs.ToArray();
            queuedJobs.Clear();
            return all;
        }
    }

    void PutBack(ReadOnlySpan<QueuedJob> jobs)
    {
        if (jobs.IsEmpty)
            return;
        lock (queueLock)
        {
            var addedMeanwhile = queuedJobs.ToArray();
            queuedJobs.Clear();
            foreach (var job in jobs)
                queuedJobs.Enqueue(job);
            foreach (var job in addedMeanwhile)
                queuedJobs.Enqueue(job);
        }
    }

    QueuedJob[] WithoutCanceled(QueuedJob[] batch)
    {
        if (OnBeforeBatch is not { } ask)
            return batch;
        var jobs = batch.Select(queued => new CancelableJob<TJob>(queued.Job)).ToArray();
        ask(this, new(jobs));
        foreach (var job in jobs)
            if (job.IsCanceled)
                OnJobDropped?.Invoke(this, new(job.Job, JobDroppedCause.Canceled, job.CancelReason));
        return [.. batch.Where((_, i) => !jobs[i].IsCanceled)];
    }

    void Send(QueuedJob[] batch)
    {
        Interlocked.Increment(ref numRunning);
        var isFinished = 0;
        try
        {
            runJob([.. batch.Select(queued => queued.Job)], Finish);
        }
        catch
        {
            Finish(BatchRetryType.CountedRetry); // nobody else would report what became of these jobs
            throw;
        }

        void Finish(BatchRetryType retry)
        {
            if (Interlocked.Exchange(ref isFinished, 1) == 1)
                return;
            if (retry != BatchRetryType.None)
                foreach (var job in batch)
                    Repeat(job, retry);
            Interlocked.Decrement(ref numRunning);
        }
    }

    void Repeat(QueuedJob job, BatchRetryType retry)
    {
        if (retry == BatchRetryType.CountedRetry && (disposed || job.Retries >= settings.MaxRetries))
            OnJobDropped?.Invoke(this, new(job.Job, JobDroppedCause.MaxRetriesReached));
        else if (!disposed)
            Enqueue(retry == BatchRetryType.CountedRetry ? job with { Retries = job.Retries + 1 } : job);
    }
}
