namespace Corvane.Tracking;

/// <summary>
/// A service that queues, and tells what becomes of its records. A call that is dropped or loaded is told as a record
/// where nobody listens for calls.
/// </summary>
public abstract class BatchedTrackServiceBase : TrackServiceBase, IDisposable
{
    /// <summary>A batch is about to be sent; whoever cancels one of its entries has it given up.</summary>
    public abstract event EventHandler<CancelableTrackBatchEventArgs>? OnBeforeSend;

    /// <summary>The server has these.</summary>
    public abstract event EventHandler<TrackBatchEventArgs>? OnAfterSent;
    public abstract event EventHandler<OnBatchFlushEventArgs>? OnBatchFlush;
    public abstract event EventHandler<TrackCallDroppedEventArgs>? OnCallDropped;
    public abstract event EventHandler<TrackEventDroppedEventArgs>? OnTrackEventDropped;

    /// <summary>An earlier run has left this behind, and it is queued again.</summary>
    public abstract event EventHandler<TrackCallEventArgs>? OnTrackCallLoaded;
    public abstract event EventHandler<TrackEventEventArgs>? OnTrackEventLoaded;

    /// <summary>Goes on taking reports, but sends none.</summary>
    public virtual void PauseBatchers() { }
    public virtual void ResumeBatchers() { }

    public abstract void Dispose();
}

public sealed class CancelableTrackBatchEventArgs(
    IReadOnlyList<CancelableJob<TrackCallBase>>? trackCalls, IReadOnlyList<CancelableJob<TrackEventBase>>? trackEvents,
    bool isHighPriority) : EventArgs
{
    public IReadOnlyList<CancelableJob<TrackCallBase>> TrackCalls { get; } = trackCalls ?? [];
    public IReadOnlyList<CancelableJob<TrackEventBase>> TrackEvents { get; } = trackEvents ?? [];

    public bool IsHighPriority { get; } =
        Preconditions.True(trackCalls != null || trackEvents != null, "trackCalls != null || trackEvents != null")
        && isHighPriority;
}

public sealed class TrackBatchEventArgs : EventArgs
{
    public TrackBatchEventArgs(IReadOnlyList<TrackEventBase> trackEvents, bool isHighPriority)
    {
        if (!Given.All((trackEvents, "trackEvents"))) return;
        TrackCalls = [.. trackEvents.Select(record => record.TrackCall).OfType<TrackCallBase>()];
        TrackEvents = [.. trackEvents.Where(record => record.TrackCall is null)];
        IsHighPriority = isHighPriority;
    }

    public IReadOnlyList<TrackCallBase> TrackCalls { get; } = [];
    public IReadOnlyList<TrackEventBase> TrackEvents { get; } = [];
    public bool IsHighPriority { get; }
}

/// <summary>How an attempt to send has ended.</summary>
public sealed class OnBatchFlushEventArgs(bool success, bool isHighPriority) : EventArgs
{
    public bool Success => success;
    public bool IsHighPriority => isHighPriority;
}
