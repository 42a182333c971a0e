namespace Corvane.Tracking;

// The way of a record: into its lane, to the server, or away.
public sealed partial class BatchedTrackService
{
    readonly FloodWindow queuedRecords = new();
    readonly FloodWindow sentRecords = new();
    readonly FloodWindow sentBatches = new();

    /// <summary>A batch is about to be sent; whoever cancels one of its records has it given up.</summary>
    public event Action<IReadOnlyList<CancelableJob<TrackEventBase>>>? OnBeforeSend;

    /// <summary>The server has these records.</summary>
    public event Action<IReadOnlyList<TrackEventBase>>? OnAfterSent;
    public event EventHandler<TrackEventDroppedEventArgs>? OnTrackEventDropped;
    public event EventHandler<BatchFlushEventArgs>? OnBatchFlush;

    bool CanSend => netStatus.IsOnline && rawService.IsReady;

    void Add(TrackEventBase trackEvent, bool isNew)
    {
        if (!Preconditions.True(trackEvent is TrackEvent, "trackEventBase is TrackEvent") || trackEvent is not TrackEvent record) return;
        var lane = record.HighPriority || (record.TrackCall is { } wrapped && highPriorityTypes.Contains(wrapped.TrackType)) ? highPriorityLane : normalLane;
        if (isNew)
        {
            if (CurrentAppLoadId is { } appLoadId) PutIfAbsent(record, "appLoadId", StringUtil.ToStringInvariant(appLoadId));
            lane.Stamp(record);
            if (record.TrackCall is { } call)
            {
                (call.BatchUuid, call.BatchIndex) = (record.BatchUuid, record.BatchIndex);
                trackHooks.RaiseTrackCallsGenerated(call.TrackType, 1);
            }
        }
        if (rawService.IsByPlayer && serviceClient.Session is { HasPlayerId: true } session) PutIfAbsent(record, "playerId", session.PlayerId.ToString());

        if (queuedRecords.Add(1, settings.MaxCallsQueuedBeforeFlood, settings.FloodTime) > 0) Drop(record, TrackEventDroppedCause.CallsQueuedMaxFloodControl);
        else if (FindFault(record) is { } fault) Log<BatchedTrackService>.Error(fault);
        else lane.Add(record);
    }

    // A record from an earlier run may belong to another player than the one who is signed in now.
    static void PutIfAbsent(TrackEvent record, string key, string value)
    {
        if (record.Data is { } data && !data.ToString().Contains($"\"{key}\":", StringComparison.Ordinal)) data.Put(key, value);
    }

    static string? FindFault(TrackEvent record) =>
        string.IsNullOrEmpty(record.EventName) ? "Track name is null or empty"
        : record.TrackCall is { } call && call.TrackType.Contains('\0') ? $"Track type contains char(s) with code 0x00 : {call.TrackType}"
        : null;

    void HandleBeforeBatch(IReadOnlyList<CancelableJob<TrackEventBase>> jobs)
    {
        if (!CanSend) return; // they only go back into the queue, which is no reason to give any of them up
        EventsUtil.SafeInvoke(OnBeforeSend, Log<BatchedTrackService>.Instance, jobs);
        if (sentBatches.Add(1, settings.MaxBatchesSentBeforeFlood, settings.FloodTime) > 0)
        {
            Cancel(jobs.Where(job => !job.IsCanceled), TrackEventDroppedCause.BatchesSentMaxFloodControl);
            return;
        }
        var wanted = jobs.Where(job => !job.IsCanceled).ToList();
        Cancel(wanted.TakeLast(sentRecords.Add(wanted.Count, settings.MaxCallsSentBeforeFlood, settings.FloodTime)), TrackEventDroppedCause.CallsSentMaxFloodControl);
    }

    static void Cancel(IEnumerable<CancelableJob<TrackEventBase>> jobs, TrackEventDroppedCause cause)
    {
        foreach (var job in jobs) (job.IsCanceled, job.CancelReason) = (true, cause.ToString());
    }

    Task<BatchRetryType> Send(IReadOnlyList<TrackEventBase> batch, bool isHighPriority)
    {
        if (!CanSend)
        {
            RaiseOnBatchFlush(success: false, isHighPriority);
            return Task.FromResult(BatchRetryType.UncountedRetry);
        }
        foreach (var record in batch)
            if (record.TrackCall is { } call) call.Tag |= TrackCallTag.ProcessedThroughBatchedTrackService;

        return rawService.LogEvents(batch).Callback(ended =>
        {
            var result = ended.IsCompletedSuccessfully ? ended.Result : null;
            var isSent = result?.IsSuccessful == true;
            var isUnread = result is { IsSuccessful: false, ErrorValue.IsUnread: true };
            var isRefused = !isUnread && result is { IsSuccessful: false, ErrorValue.IsRetryable: false };
            if (isSent) EventsUtil.SafeInvoke(OnAfterSent, Log<BatchedTrackService>.Instance, batch);
            if (isRefused)
                foreach (var record in batch) Drop(record, TrackEventDroppedCause.Refused, result!.ErrorInfo!.Message);
            RaiseOnBatchFlush(isSent, isHighPriority);
            return isSent || isRefused ? BatchRetryType.None : isUnread ? BatchRetryType.UncountedRetry : BatchRetryType.CountedRetry;
        });
    }

    void HandleJobDropped(JobDroppedEventArgs<TrackEventBase> dropped)
    {
        switch (dropped.Cause)
        {
            case JobDroppedCause.QueueSizeExceeded:
                Drop(dropped.Job, TrackEventDroppedCause.QueueSizeExceeded);
                break;
            case JobDroppedCause.MaxRetriesReached:
                Drop(dropped.Job, TrackEventDroppedCause.MaxRetriesReached);
                break;
            case var _ when dropped.CancelReason is nameof(TrackEventDroppedCause.BatchesSentMaxFloodControl) or nameof(TrackEventDroppedCause.CallsSentMaxFloodControl):
                Drop(dropped.Job, Enum.Parse<TrackEventDroppedCause>(dropped.CancelReason));
                break;
            default:
                Drop(dropped.Job, TrackEventDroppedCause.Canceled, dropped.CancelReason);
                break;
        }
    }

    void Drop(TrackEventBase record, TrackEventDroppedCause cause, string? reason = null) =>
        EventsUtil.SafeInvoke(OnTrackEventDropped, Log<BatchedTrackService>.Instance, this, new(record, cause, reason));

    void RaiseOnBatchFlush(bool success, bool isHighPriority)
    {
        if (!disposed) EventsUtil.SafeInvoke(OnBatchFlush, Log<BatchedTrackService>.Instance, this, new(success, isHighPriority));
    }

    /// <summary>Nothing when it has worked.</summary>
    ErrorInfo? TryAdd(Action add)
    {
        if (!IsUsable()) return new(TrackEventDroppedCause.ServiceDisposed, disposedMessage);
        try
        {
            add();
            return null;
        }
        catch (Exception e)
        {
            Log<BatchedTrackService>.Error(e, exceptionMessage);
            return new(message: exceptionMessage, exception: e);
        }
    }

    /// <summary>Whether each of the calls was taken.</summary>
    ErrorInfo? TryAdd(IEnumerable<TrackCallBase> trackCalls, out List<bool> results)
    {
        var taken = results = [];
        return TryAdd(() =>
        {
            foreach (var call in trackCalls)
            {
                if (call.IsValid) Add(new TrackEvent(call), isNew: true);
                taken.Add(call.IsValid);
            }
        });
    }

    /// <summary>The arguments are what the function that makes the call has captured, under the caller's own names.</summary>
    static void LogRefusedCall(string operation, Delegate create)
    {
        var arguments = create.Target?.GetType().GetFields().Select(field => (field.Name, Value: field.GetValue(create.Target))).Where(argument => argument.Value is not null) ?? [];
        Log<BatchedTrackService>.Error($"Bad TrackCall in BatchedTrackService.{operation}:" + string.Join(',', arguments.Select(argument =>
            $"{argument.Name}={(argument.Value is Array values ? string.Join(',', values.Cast<object?>()) : argument.Value)}")));
    }
}
