namespace Corvane.Tracking;

/// <summary>Why a record is given up.</summary>
public enum TrackEventDroppedCause
{
    QueueSizeExceeded,
    MaxRetriesReached,
    Canceled,
    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
    PreconditionFailed,
    /// <summary>The service does not want it, however often it is sent.</summary>
    Refused,
}

public sealed class TrackEventDroppedEventArgs(TrackEventBase droppedEvent, TrackEventDroppedCause cause, string? cancelReason = null) : EventArgs
{
    public TrackEventBase DroppedEvent => droppedEvent;
    public TrackEventDroppedCause Cause => cause;
    public string? CancelReason => cancelReason;
}

/// <summary>How an attempt to send has ended.</summary>
public sealed class BatchFlushEventArgs(bool success, bool isHighPriority) : EventArgs
{
    public bool Success => success;
    public bool IsHighPriority => isHighPriority;
}
