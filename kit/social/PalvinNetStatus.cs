/*
 * Decides whether the game is online from two sources, one after the other. Changes of the
 * fallback status are copied into IsOnline, and until PalvinClient reports its first session,
 * notices about requests are handed on to the fallback. FollowLine then sets sessionEstablished,
 * which is not cleared again, stops the fallback's periodic checks, and lets later changes of the
 * line's state set IsOnline.
 */
namespace Corvane.Social;

/// <summary>Believes another status until the realtime line has carried a session, and from then on that line.</summary>
public sealed class PalvinNetStatus : NetStatusBase
{
    readonly PalvinClient palvinClient;
    readonly NetStatusBase fallbackNetStatus;
    bool sessionEstablished;

    /// <summary>The other status belongs to this one.</summary>
    public PalvinNetStatus(PalvinClient palvinClient, NetStatusBase fallbackNetStatus, ThreadDispatcherBase threadDispatcher)
        : base(fallbackNetStatus.Settings, threadDispatcher)
    {
        this.palvinClient = palvinClient;
        this.fallbackNetStatus = fallbackNetStatus;
        fallbackNetStatus.StatusChanged += FollowFallback;
        palvinClient.SessionEstablished += FollowLine;
        palvinClient.StateChanged += OnStateChanged;
    }

    public override bool IsLagging => !sessionEstablished && IsUsable() && fallbackNetStatus.IsLagging;

    public override void StartPeriodicCheck()
    {
        if (!sessionEstablished && IsUsable()) fallbackNetStatus.StartPeriodicCheck();
    }

    /// <summary>
    /// Does not look at sessionEstablished, since FollowLine calls it just after setting that flag;
    /// a check here would leave the fallback polling.
    /// </summary>
    public override void StopPeriodicCheck() => fallbackNetStatus.StopPeriodicCheck();

    public override void NotifyRequestStarted(TimeSpan timeout)
    {
        if (!sessionEstablished && IsUsable()) fallbackNetStatus.NotifyRequestStarted(timeout);
    }

    public override void NotifyRequestSuccess(WebRequestEventArgs? args = null)
    {
        if (!sessionEstablished && IsUsable()) fallbackNetStatus.NotifyRequestSuccess(args);
    }

    public override void NotifyRequestError()
    {
        if (!sessionEstablished && IsUsable()) fallbackNetStatus.NotifyRequestError();
    }

    protected override Task ActiveCheck() => Task.CompletedTask;

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed) return;
        fallbackNetStatus.StatusChanged -= FollowFallback;
        palvinClient.SessionEstablished -= FollowLine;
        palvinClient.StateChanged -= OnStateChanged;
        base.Dispose(disposing);
        fallbackNetStatus.Dispose();
    }

    void FollowFallback(object? sender, EventArgs e) => ThreadDispatcher.Invoke(() =>
    {
        // Asked inside the action, because it may run after disposal, when the fallback is gone
        // too.
        if (!IsDisposed) IsOnline = fallbackNetStatus.IsOnline;
    });

    void FollowLine(object? sender, SessionEstablishedEventArgs e)
    {
        if (sessionEstablished) return;
        sessionEstablished = true;
        StopPeriodicCheck();
        IsOnline = true;
    }

    void OnStateChanged(ConnectionState state)
    {
        // A connection without a session changes nothing at first. Later, Connecting,
        // Disconnecting and Disconnected count as offline, and Connected as online even before the
        // next session is confirmed.
        if (sessionEstablished) IsOnline = state == ConnectionState.Connected;
    }
}
