/*
 * Carries tracking records from their arrival to their end. New ones and those loaded from storage
 * meet in Add, which completes them, applies the limit on queuing and puts them into the lane that
 * fits their priority. When a lane has a batch ready, HandleBeforeBatch lets listeners and flood
 * limits cancel jobs, and Send passes the batch to rawService and tells the lane whether to try
 * again. Records that are given up reach listeners through Drop, whether the cause arose here or
 * in a lane.
 */
namespace Corvane.Tracking;

// The way of a record: into its lane, to the server, or away.
public sealed partial class BatchedTrackService
{
    /// <summary>
    /// Both lanes share these three windows, so a flood in one uses up the limit of the other too.
    /// The result of Add is taken as the number of items that are over the limit.
    /// </summary>
    readonly FloodWindow queuedRecords = new();
    readonly FloodWindow sentRecords = new();
    readonly FloodWindow sentBatches = new();

    public override event EventHandler<CancelableTrackBatchEventArgs>? OnBeforeSend;
    public override event EventHandler<TrackBatchEventArgs>? OnAfterSent;
    public override event EventHandler<OnBatchFlushEventArgs>? OnBatchFlush;
    public override event EventHandler<TrackCallDroppedEventArgs>? OnCallDropped;
    public override event EventHandler<TrackEventDroppedEventArgs>? OnTrackEventDropped;
    public override event EventHandler<TrackCallEventArgs>? OnTrackCallLoaded;
    public override event EventHandler<TrackEventEventArgs>? OnTrackEventLoaded;

    /// <summary>
    /// Whose records these are. Whoever signs in after him starts the game anew, and with it another service; this one
    /// has still to tell of his end.
    /// </summary>
    string? player;

    bool CanSend => netStatus.IsOnline && rawService.IsReady;

    /// <summary>
    /// checkHighPriority is asked only when the record's own flag is not set and it carries a call.
    /// The answer is not stored: LaneOf and Drop each work it out anew.
    /// </summary>
    bool IsHighPriorityEvent(TrackEventBase record) =>
        record.HighPriority || (record.TrackCall is { } call && checkHighPriority?.Invoke(call) == true);

    TrackLane LaneOf(TrackEventBase record) => IsHighPriorityEvent(record) ? highPriorityLane : normalLane;

    void HandleLoaded(TrackEventBase record)
    {
        // The lane is chosen afresh and need not be the one whose storage held the record, as
        // checkHighPriority may judge differently in this run.
        if (disposed || LaneOf(record).IsStorageDisposed)
        {
            var kind = record.TrackCall is not null && OnCallDropped is not null ? "call" : "event";
            Drop(record, TrackEventDroppedCause.ServiceDisposed,
                $"Loaded a track {kind} from disk, but when dispatched, service was disposed.");
            return;
        }
        // Not new, so the record keeps the batch uuid, index and app load id it was stored with.
        Add(record, isNew: false);
        if (record.TrackCall is { } call && OnTrackCallLoaded is not null) Raise(OnTrackCallLoaded, new(call));
        else Raise(OnTrackEventLoaded, new(record));
    }

    void Add(TrackCallBase call)
    {
        if (Preconditions.True(call is JsonTrackCall, "call is JsonTrackCall")) Add(new TrackEvent(call), isNew: true);
    }

    void Add(TrackEventBase trackEvent, bool isNew)
    {
        if (!Preconditions.True(trackEvent is TrackEvent, "trackEventBase is TrackEvent")
            || trackEvent is not TrackEvent record) return;
        var lane = LaneOf(record);
        if (isNew)
        {
            if (CurrentAppLoadId is { } appLoadId)
                PutIfAbsent(record, "appLoadId", StringUtil.ToStringInvariant(appLoadId));
            // Has to come before the call is given its batch uuid and index, which are copied from
            // the record. A record that flood control drops further down has by then been stamped
            // and announced to trackHooks.
            lane.Stamp(record);
            if (record.TrackCall is { } call)
            {
                (call.BatchUuid, call.BatchIndex) = (record.BatchUuid, record.BatchIndex);
                trackHooks.RaiseTrackCallsGenerated(call.TrackType, 1);
            }
        }
        // The first player id seen is kept for the life of this service, even if the session
        // changes later. Until a session has one, records go on without it.
        player ??= serviceClient.Session is { HasPlayerId: true } session ? session.PlayerId.ToString() : null;
        if (!rawService.IsThisVovad4Strategy && player is not null) PutIfAbsent(record, "playerId", player);

        // The record is counted before it is checked, so faulty ones use up the limit too. A fault
        // is only logged and raises no dropped event.
        if (queuedRecords.Add(1, settings.MaxCallsQueuedBeforeFlood, settings.FloodTime) > 0)
            Drop(record, TrackEventDroppedCause.CallsQueuedMaxFloodControl);
        else if (FindFault(record) is { } fault) Log<BatchedTrackService>.Error(fault);
        else lane.Add(record);
    }

    // A record from an earlier run may belong to another player than the one who is signed in now.
    static void PutIfAbsent(TrackEvent record, string key, string value)
    {
        // Most records are not read for this: their text does not hold the key at any depth.
        var text = record.SerializeData();
        // The data is serialized without its outer braces, so they are added for parsing. Only the
        // top level counts: "a":{"playerId":"7"} contains the text, yet playerId is still put
        // beside a.
        var hasKey = text.Contains($"\"{key}\"", StringComparison.Ordinal)
            && Json.Deserialize("{" + text + "}") is JsonObject members && members.ContainsKey(key);
        if (!hasKey) record.Data?.Put(key, value);
    }

    /// <summary>
    /// Gives the first fault found, or null if the record can be queued.
    /// </summary>
    static string? FindFault(TrackEvent record) =>
        string.IsNullOrEmpty(record.EventName) ? "Track name is null or empty"
        : record.TrackCall is { } call && call.TrackType.Contains('\0')
            ? $"Track type contains char(s) with code 0x00 : {call.TrackType}"
        : null;

    void HandleBeforeBatch(IReadOnlyList<CancelableJob<TrackEventBase>> jobs, bool isHighPriority)
    {
        if (!CanSend) return; // they only go back into the queue, which is no reason to give any of them up
        // Listeners see the batch before the flood limits are applied, so that records they cancel
        // are not counted in sentRecords.
        var calls = OnBeforeSend is null ? [] : ShowBatch(jobs, isHighPriority);
        // A batch over the limit loses all its jobs. Cancellations of calls have not been copied
        // to their records yet, so those records get the flood cause as well.
        if (sentBatches.Add(1, settings.MaxBatchesSentBeforeFlood, settings.FloodTime) > 0)
        {
            Cancel(jobs.Where(job => !job.IsCanceled), TrackEventDroppedCause.BatchesSentMaxFloodControl);
            return;
        }
        // Listeners canceled the wrapper made in ShowBatch, which the lane does not know; only the
        // mark on the record's own job has an effect there.
        foreach (var (call, record) in calls)
            if (call.IsCanceled)
                (record.IsCanceled, record.CancelReason) = (true, call.CancelReason);
        var wanted = jobs.Where(job => !job.IsCanceled).ToList();
        // The last ones give way: if 10 are wanted and Add reports 3 over the limit, the first 7
        // stay in the batch.
        Cancel(wanted.TakeLast(sentRecords.Add(wanted.Count, settings.MaxCallsSentBeforeFlood, settings.FloodTime)),
            TrackEventDroppedCause.CallsSentMaxFloodControl);
    }

    /// <summary>Listeners see a call in place of the record that carries it; gives back these pairs.</summary>
    List<(CancelableJob<TrackCallBase> Call, CancelableJob<TrackEventBase> Record)> ShowBatch(
        IReadOnlyList<CancelableJob<TrackEventBase>> jobs, bool isHighPriority)
    {
        var byKind = jobs.ToLookup(job => job.Job.TrackCall is not null);
        // The list must be made here. A lazy query would create new jobs each time it is read, and
        // what listeners cancel would be lost. ToLookup keeps the order within each kind, so Zip
        // below pairs each call with its own record.
        var calls = byKind[true].Select(job => new CancelableJob<TrackCallBase>(job.Job.TrackCall!)).ToList();
        Raise(OnBeforeSend, new(calls, [.. byKind[false]], isHighPriority));
        return [.. calls.Zip(byKind[true])];
    }

    static void Cancel(IEnumerable<CancelableJob<TrackEventBase>> jobs, TrackEventDroppedCause cause)
    {
        // The cause travels through the lane as text, and HandleJobDropped parses it back.
        foreach (var job in jobs) (job.IsCanceled, job.CancelReason) = (true, cause.ToString());
    }

    Task<BatchRetryType>? Send(IReadOnlyList<TrackEventBase> batch, bool isHighPriority)
    {
        // Asked again, as the connection may have gone since HandleBeforeBatch. Null means that no
        // request was made.
        if (!CanSend)
        {
            RaiseOnBatchFlush(success: false, isHighPriority);
            return null;
        }
        foreach (var record in batch)
            if (record.TrackCall is { } call) call.Tag |= TrackCallTag.ProcessedThroughBatchedTrackService;

        return rawService.LogEvents(batch).Callback(ended =>
        {
            // A task that failed or was canceled leaves null, which matches none of the cases
            // below and so ends as a counted retry.
            var result = ended.IsCompletedSuccessfully ? ended.Result : null;
            var isSent = result?.IsSuccessful == true;
            var isUnread = result is { IsSuccessful: false, ErrorValue.IsUnread: true };
            // IsUnread takes precedence over IsRetryable: such a batch is tried again even if the
            // error is not marked as retryable.
            var isRefused = !isUnread && result is { IsSuccessful: false, ErrorValue.IsRetryable: false };
            if (isSent) Raise(OnAfterSent, new(batch, isHighPriority));
            if (isRefused) DropRefused(batch, result!.ErrorInfo!);
            RaiseOnBatchFlush(isSent, isHighPriority);
            // Refused records have been dropped above, so to the lane they are as finished as sent
            // ones.
            return isSent || isRefused
                ? BatchRetryType.None : isUnread ? BatchRetryType.UncountedRetry : BatchRetryType.CountedRetry;
        });
    }

    void DropRefused(IReadOnlyList<TrackEventBase> batch, ErrorInfo refusal)
    {
        var reason = (refusal.InnerError ?? refusal).Message;
        foreach (var record in batch) Drop(record, TrackEventDroppedCause.Refused, reason);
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
            // These two names were written by Cancel, so the exact cause can be restored. Another
            // text, such as a listener's own reason, falls through to the default case and is
            // passed on as it stands.
            case JobDroppedCause.Canceled when dropped.CancelReason
                is nameof(TrackEventDroppedCause.BatchesSentMaxFloodControl)
                or nameof(TrackEventDroppedCause.CallsSentMaxFloodControl):
                Drop(dropped.Job, Enum.Parse<TrackEventDroppedCause>(dropped.CancelReason));
                break;
            default:
                var reason = dropped.Cause == JobDroppedCause.Canceled ? dropped.CancelReason : "unknown";
                Drop(dropped.Job, TrackEventDroppedCause.Canceled, reason);
                break;
        }
    }

    void Drop(TrackEventBase record, TrackEventDroppedCause cause, string? reason = null)
    {
        var isHighPriority = IsHighPriorityEvent(record);
        // One of the two events is raised, not both: calls fall back to OnTrackEventDropped if
        // nobody listens for them. The cast keeps only the number, so both enumerations must
        // number the same cause alike.
        if (record.TrackCall is { } call && OnCallDropped is not null)
            Raise(OnCallDropped, new(call, isHighPriority, (TrackCallDroppedCause)cause, reason));
        else
            Raise(OnTrackEventDropped, new(record, isHighPriority, cause, reason));
    }

    void Raise<T>(EventHandler<T>? handlers, T args) =>
        EventsUtil.SafeInvoke(handlers, Log<BatchedTrackService>.Instance, this, args);

    void RaiseOnBatchFlush(bool success, bool isHighPriority)
    {
        try
        {
            // Send calls this before it returns the retry type, so an exception from a listener
            // must not get out, or the lane would miss its answer.
            if (!disposed) OnBatchFlush?.Invoke(this, new(success, isHighPriority));
        }
        catch (Exception e)
        {
            Log<BatchedTrackService>.Error(e, "OnBatchFlush() failed");
        }
    }

    /// <summary>
    /// The arguments are what the function that makes the call has captured, under the caller's own names.
    /// </summary>
    static void LogRefusedCall(string operation, Delegate create)
    {
        try
        {
            // A function without a target has captured nothing and gives an empty list. Arrays are
            // written out by element, as their own ToString shows just the type: ids holding 1 and
            // 2 becomes ids=1,2.
            var arguments =
                from argument in create.Target?.GetType().GetFields() ?? []
                let value = argument.GetValue(create.Target)
                where value is not null && argument.Name != "counter"
                select $"{argument.Name}={(value is Array values ? string.Join(',', values.Cast<object?>()) : value)}";
            Log<BatchedTrackService>.Error(
                $"Bad TrackCall in BatchedTrackService.{operation}:" + string.Join(',', arguments));
        }
        catch (Exception e)
        {
            Log<BatchedTrackService>.Error(e, "Bad TrackCall logging exception");
        }
    }
}
