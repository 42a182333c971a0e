namespace Corvane.Tracking;

/// <summary>
/// One of the service's two queues: in memory, where batches are taken from, and on the disk, where a record stays
/// until it is delivered or given up.
/// </summary>
sealed class TrackLane : IDisposable
{
    readonly Batcher<TrackEventBase> batcher;
    readonly IBatchedTrackStorage? storage;
    readonly Func<IReadOnlyList<TrackEventBase>, Task<BatchRetryType>?> send;
    readonly int recordsPerUuid;

    readonly Lock guard = new();
    readonly Dictionary<TrackEventBase, long> pending = new(ReferenceEqualityComparer.Instance); // with their order
    readonly HashSet<(string, int)> loaded = [];
    long arrivals;
    string batchUuid = "";
    int nextRecordIndex;

    /// <summary>The function sends a batch and says what is to become of it, or gives nothing if it cannot.</summary>
    public TrackLane(IHeartBeat heartBeat, BatcherSettings settings, IBatchedTrackStorage? storage, int recordsPerUuid,
        Func<IReadOnlyList<TrackEventBase>, Task<BatchRetryType>?> send)
    {
        this.storage = storage;
        this.recordsPerUuid = recordsPerUuid;
        this.send = send;
        batcher = new(heartBeat, Run, settings);
        batcher.OnBeforeBatch += (_, args) => OnBeforeBatch?.Invoke(args.Jobs);
        batcher.OnJobDropped += (_, args) =>
        {
            lock (guard) pending.Remove(args.Job);
            OnJobDropped?.Invoke(args);
        };
    }

    public event Action<IReadOnlyList<CancelableJob<TrackEventBase>>>? OnBeforeBatch;
    public event Action<JobDroppedEventArgs<TrackEventBase>>? OnJobDropped;

    /// <summary>Raised on the main thread for every record that an earlier run has left behind.</summary>
    public event Action<TrackEventBase>? OnLoaded;

    public bool IsStorageDisposed => storage is { IsDisposed: true };

    public void LoadStored()
    {
        if (storage is null) return;
        storage.OnTrackEventsLoaded += (_, args) =>
        {
            // A run that was cut short may have left a record twice.
            if (args.TrackEvent is not { } record) return;
            if (record.BatchUuid.Length == 0 || loaded.Add((record.BatchUuid, record.BatchIndex)))
                OnLoaded?.Invoke(record);
        };
        storage.Init();
    }

    /// <summary>Gives a new record what the server knows it by.</summary>
    public void Stamp(TrackEventBase record)
    {
        lock (guard)
        {
            if (batchUuid.Length == 0 || nextRecordIndex >= recordsPerUuid)
                (batchUuid, nextRecordIndex) = (TrackUtils.NewUuid(), 0);
            record.BatchUuidAndIndex(batchUuid, nextRecordIndex++);
        }
    }

    public void Add(TrackEventBase record)
    {
        lock (guard) pending[record] = arrivals++;
        batcher.Add(record);
        storage?.Store(record);
    }

    public void SendImmediately() => batcher.SendBatchImmediately();
    public void Pause() => batcher.Pause();
    public void Resume() => batcher.Resume();

    void Run(IReadOnlyList<TrackEventBase> batch, Action<BatchRetryType> finish)
    {
        if (send(batch) is not { } answer)
        {
            finish(BatchRetryType.UncountedRetry);
            return;
        }
        // The file that holds the batch goes away with it. Whatever else it holds moves on.
        var file = storage?.BeginBatch();
        storage?.Store(PendingExcept(batch));
        answer.Callback(ended =>
        {
            var retry = ended.IsCompletedSuccessfully ? ended.Result : BatchRetryType.CountedRetry;
            finish(retry);
            if (retry == BatchRetryType.None)
                lock (guard)
                    foreach (var record in batch) pending.Remove(record);
            if (storage is null or { IsDisposed: true }) return;
            storage.Store(StillPending(batch));
            storage.EndBatch(file!.Value);
        });
    }

    List<TrackEventBase> PendingExcept(IReadOnlyList<TrackEventBase> batch)
    {
        var sent = batch.ToHashSet<TrackEventBase>(ReferenceEqualityComparer.Instance);
        lock (guard) return [.. pending.OrderBy(entry => entry.Value).Select(entry => entry.Key)
            .Where(record => !sent.Contains(record))];
    }

    List<TrackEventBase> StillPending(IReadOnlyList<TrackEventBase> batch)
    {
        lock (guard) return [.. batch.Where(pending.ContainsKey)];
    }

    public void Dispose()
    {
        batcher.Dispose();
        storage?.Dispose();
    }
}
