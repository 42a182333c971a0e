/*
 * Reports whether the program is online, first from a fallback status and later from the realtime
 * client. Until the first session, checks and request notices are forwarded to the fallback, and
 * its changes are copied into IsOnline. FollowLine switches over at the first session, after which
 * OnStateChanged sets IsOnline from the connection state. The switch is never undone.
 * WaitUntilOnline shares one task among its callers, which the next session completes.
 */
namespace Corvane.Social;

/// <summary>
/// Believes another status until the realtime line has carried a session, and from then on that line.
/// </summary>
public sealed class PalvinNetStatus : NetStatusBase
{
    readonly PalvinClient palvinClient;
    readonly NetStatusBase fallbackNetStatus;
    /// <summary>
    /// Made by the first caller that has to wait, and taken away when a session completes it.
    /// </summary>
    TaskCompletionSource? nextSession;
    bool sessionEstablished;

    /// <summary>The other status belongs to this one.</summary>
    public PalvinNetStatus(
        PalvinClient palvinClient, NetStatusBase fallbackNetStatus, ThreadDispatcherBase threadDispatcher)
        : base(fallbackNetStatus?.Settings!, threadDispatcher)
    {
        IsDisposed = !Given.To(nameof(PalvinNetStatus),
            (palvinClient, "palvinClient"), (fallbackNetStatus, "fallbackNetStatus"),
            (threadDispatcher, "threadDispatcher"));
        this.palvinClient = palvinClient;
        this.fallbackNetStatus = fallbackNetStatus!;
        // With something missing there is nothing to subscribe to, and the object counts as
        // disposed from the start.
        if (IsDisposed) return;
        this.fallbackNetStatus.StatusChanged += FollowFallback;
        palvinClient.SessionEstablished += FollowLine;
        palvinClient.StateChanged += OnStateChanged;
    }

    bool IsFallbackAsked => IsUsable() && !sessionEstablished;

    /// <summary>
    /// Lag is known only from the fallback, so it reads false once the line counts.
    /// </summary>
    public override bool IsLagging => IsFallbackAsked && fallbackNetStatus.IsLagging;

    public override void StartPeriodicCheck()
    {
        if (IsFallbackAsked) fallbackNetStatus.StartPeriodicCheck();
    }

    public override void StopPeriodicCheck()
    {
        if (IsFallbackAsked) fallbackNetStatus.StopPeriodicCheck();
    }

    /// <summary>Once the line counts, this waits for its next session, not only for a connection.</summary>
    public override Task WaitUntilOnline()
    {
        if (!IsUsable() || IsOnline) return Task.CompletedTask;
        var session = (nextSession ??= new()).Task;
        // Before the first session, whichever comes first ends the wait: the fallback being online
        // or a session.
        return sessionEstablished ? session : Task.WhenAny(fallbackNetStatus.WaitUntilOnline(), session);
    }

    public override void AfterFirstCheckPerformed(Action<bool> action)
    {
        if (!IsUsable()) return;
        if (sessionEstablished) base.AfterFirstCheckPerformed(action);
        else fallbackNetStatus.AfterFirstCheckPerformed(action);
    }

    public override void NotifyRequestStarted(TimeSpan timeout)
    {
        if (IsFallbackAsked) fallbackNetStatus.NotifyRequestStarted(timeout);
    }

    public override void NotifyRequestSuccess(WebRequestEventArgs? args = null)
    {
        if (IsFallbackAsked) fallbackNetStatus.NotifyRequestSuccess(args);
    }

    public override void NotifyRequestError()
    {
        if (IsFallbackAsked) fallbackNetStatus.NotifyRequestError();
    }

    /// <summary>
    /// Nothing to ask: the realtime client reports its changes by events.
    /// </summary>
    protected override Task ActiveCheck() => Task.CompletedTask;

    protected override void Dispose(bool disposing)
    {
        // Events are detached before the fallback is disposed, so that its end is not followed as
        // a change of status.
        if (!IsUsable()) return;
        fallbackNetStatus.StatusChanged -= FollowFallback;
        palvinClient.SessionEstablished -= FollowLine;
        palvinClient.StateChanged -= OnStateChanged;
        base.Dispose(disposing);
        fallbackNetStatus.Dispose();
    }

    void FollowFallback(object? sender, EventArgs e) => ThreadDispatcher.Invoke(() =>
    {
        // Checked inside the call, because this object may be disposed before the dispatcher runs
        // it.
        if (!IsDisposed) IsOnline = fallbackNetStatus.IsOnline;
    });

    void FollowLine(object? sender, SessionEstablishedEventArgs e)
    {
        if (!sessionEstablished)
        {
            sessionEstablished = true;
            // Called on the fallback directly, since StopPeriodicCheck of this class forwards
            // nothing once the flag is set.
            fallbackNetStatus.StopPeriodicCheck();
            IsOnline = true;
        }
        // Comes after IsOnline is set, as waiting code may continue within SetResult. The exchange
        // ensures that a task is completed only once.
        Interlocked.Exchange(ref nextSession, null)?.SetResult();
    }

    void OnStateChanged(object? sender, StateChangeEventArgs e)
    {
        if (sessionEstablished) IsOnline = e.State == ConnectionState.Connected;
    }
}
