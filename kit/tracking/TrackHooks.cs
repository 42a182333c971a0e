/*
 * Passes news from inside the tracking code to subscribers. The internal Raise methods build the
 * arguments and go through one private Raise, which checks for disposal and keeps handler errors
 * from the caller. TrackHeartbeat is one such subscriber.
 */
namespace Corvane.Tracking;

/// <summary>Tells whoever wants to know what the tracking itself is doing.</summary>
public sealed class TrackHooks : IDisposable
{
    /// <summary>
    /// Set once and never cleared. Subscribers stay attached after Dispose, but Raise no longer
    /// reaches them.
    /// </summary>
    bool disposed;

    public event EventHandler<AppLoadIdInitializedEventArgs>? AppLoadIdInitialized;
    public event EventHandler<AppLoadIdRefreshedEventArgs>? AppLoadIdRefreshed;

    /// <summary>Calls of one type were reported, so many at once.</summary>
    public event EventHandler<TrackCallsGeneratedEventArgs>? TrackCallsGenerated;

    public void Dispose() => disposed = true;

    internal void RaiseAppLoadIdInitialized(long appLoadId) =>
        Raise(AppLoadIdInitialized, new(appLoadId), nameof(AppLoadIdInitialized));

    internal void RaiseAppLoadIdRefreshed(long appLoadId) =>
        Raise(AppLoadIdRefreshed, new(appLoadId), nameof(AppLoadIdRefreshed));

    internal void RaiseTrackCallsGenerated(string trackType, int count) =>
        Raise(TrackCallsGenerated, new(trackType, count), nameof(TrackCallsGenerated));

    /// <summary>
    /// An exception from a handler is logged and ends here, so tracking goes on. It also ends the
    /// round: handlers subscribed after the failing one miss this event. The name serves the
    /// messages only.
    /// </summary>
    void Raise<T>(EventHandler<T>? handlers, T args, string name)
    {
        if (!Preconditions.False(disposed, "TrackHooks was already disposed when calling Raise{0}()", name)) return;
        try
        {
            handlers?.Invoke(this, args);
        }
        catch (Exception e)
        {
            Log<TrackHooks>.Error(e, name + "() failed");
        }
    }
}

public abstract record HooksBaseEventArgs;
public sealed record AppLoadIdInitializedEventArgs(long AppLoadId) : HooksBaseEventArgs;
public sealed record AppLoadIdRefreshedEventArgs(long AppLoadId) : HooksBaseEventArgs;
public sealed record TrackCallsGeneratedEventArgs(string TrackType, int Count) : HooksBaseEventArgs;
