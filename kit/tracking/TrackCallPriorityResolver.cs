/*
 * Tells the high priority lane from the other by an exact, case-sensitive match of TrackType; a
 * type outside the list, even "Install", gets false.
 */
namespace Corvane.Tracking;

/// <summary>Chooses the lane of a call.</summary>
public interface ITrackCallPriorityResolver
{
    bool IsHighPriorityTrackCall(TrackCallBase call);
}

public sealed class TrackCallPriorityResolver : ITrackCallPriorityResolver
{
    public bool IsHighPriorityTrackCall(TrackCallBase call) => call.TrackType
        is "install" or "installSendKey" or "milestone" or "demographic" or "socialNetworkTransition" or "level"
        or "payment" or "economy" or "language" or "session" or "uninstall";
}
