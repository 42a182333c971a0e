namespace Corvane.Tracking;

/// <summary>Tells whoever wants to know what the tracking itself is doing.</summary>
public sealed class TrackHooks
{
    public event Action<long>? AppLoadIdInitialized;
    public event Action<long>? AppLoadIdRefreshed;

    /// <summary>Calls of this type were reported, so many at once.</summary>
    public event Action<string, int>? TrackCallsGenerated;

    internal void RaiseAppLoadIdInitialized(long appLoadId) => EventsUtil.SafeInvoke(AppLoadIdInitialized, Log<TrackHooks>.Instance, appLoadId);
    internal void RaiseAppLoadIdRefreshed(long appLoadId) => EventsUtil.SafeInvoke(AppLoadIdRefreshed, Log<TrackHooks>.Instance, appLoadId);
    internal void RaiseTrackCallsGenerated(string trackType, int count) =>
        EventsUtil.SafeInvoke(() => TrackCallsGenerated?.Invoke(trackType, count), Log<TrackHooks>.Instance);
}
