/*
 * Carries a given-up event or call to event handlers, with its lane, the cause and an optional
 * reason for cancelling. The two cause enums have the same members in the same order,
 * QueueSizeExceeded at 0 to Refused at 8, so a cast through the number keeps the meaning. A new
 * cause has to go into both at the same place.
 */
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

/// <summary>The same causes under the same numbers, for calls.</summary>
public enum TrackCallDroppedCause
{
    QueueSizeExceeded,
    MaxRetriesReached,
    Canceled,
    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
    PreconditionFailed,
    Refused,
}

/// <summary>
/// DroppedEvent is null, despite its type, if Given.All answers false for a missing event. The
/// cause and the lane are taken as given.
/// </summary>
public sealed class TrackEventDroppedEventArgs(
    TrackEventBase droppedEvent, bool isHighPriority, TrackEventDroppedCause cause, string? cancelReason = null)
        : EventArgs
{
    public TrackEventBase DroppedEvent { get; } = Given.All((droppedEvent, "droppedEvent")) ? droppedEvent : null!;
    public bool IsHighPriority => isHighPriority;
    public TrackEventDroppedCause Cause => cause;
    public string? CancelReason => cancelReason;
}

/// <summary>
/// Follows the same rule as its counterpart for events: a refused null call leaves DroppedCall
/// null.
/// </summary>
public sealed class TrackCallDroppedEventArgs(
    TrackCallBase droppedCall, bool isHighPriority, TrackCallDroppedCause cause, string? cancelReason = null)
        : EventArgs
{
    public TrackCallBase DroppedCall { get; } = Given.All((droppedCall, "droppedCall")) ? droppedCall : null!;
    public bool IsHighPriority => isHighPriority;
    public TrackCallDroppedCause Cause => cause;
    public string? CancelReason => cancelReason;
}
