namespace Corvane.Runtime;

/// <summary>
/// Whether the game is online, and whether the network lags. It counts as offline until something, a check or a
/// request, has told otherwise.
/// </summary>
public abstract class NetStatusBase : IDisposable
{
    bool online;
    bool firstCheckPerformed;
    bool checkingRequest;
    bool lagging;
    float lagTime;
    CancellationTokenSource? periodicCheck;
    TaskCompletionSource? untilOnline;
    TaskCompletionSource? untilFirstCheck;

    protected NetStatusBase(NetSettings settings, ThreadDispatcherBase threadDispatcher)
    {
        Preconditions.NotNull(settings, "settings");
        Settings = settings;
        ThreadDispatcher = threadDispatcher;
    }

    public NetSettings Settings { get; }
    public ThreadDispatcherBase ThreadDispatcher { get; }
    public bool IsDisposed { get; protected set; }

    public event EventHandler? WentOnline;
    public event EventHandler? WentOffline;
    public event EventHandler? StatusChanged;

    /// <summary>Something confirmed or changed the status.</summary>
    public event EventHandler? ConnectionUpdated;
    public event EventHandler? FirstCheckPerformed;

    public virtual bool IsOnline
    {
        get => IsUsable() && online;
        set
        {
            if (!IsUsable())
                return;
            var isFirst = !firstCheckPerformed;
            var changed = value != online;
            online = value;
            firstCheckPerformed = true;
            Raise(ConnectionUpdated);
            if (isFirst)
                Raise(FirstCheckPerformed);
            if (changed)
            {
                Raise(value ? WentOnline : WentOffline);
                Raise(StatusChanged);
            }
            End(ref untilFirstCheck);
            if (value)
                End(ref untilOnline);
        }
    }

    /// <summary>A request takes long, or the last one did.</summary>
    public virtual bool IsLagging => IsUsable() && (lagging || (checkingRequest && TimeUtil.CurrentTime >= lagTime));

    public virtual Task WaitUntilOnline() => !IsUsable() || online ? Task.CompletedTask : (untilOnline ??= new()).Task;

    public Task WaitForFirstCheck() =>
        !IsUsable() || firstCheckPerformed ? Task.CompletedTask : (untilFirstCheck ??= new()).Task;

    /// <summary>
    /// The action is told whether the game came online in time. Without a time-out it waits for that.
    /// </summary>
    public Task RunWhenOnline(Action<bool> action, TimeSpan timeout) => IsUsable()
        ? WaitUntilOnline().CallbackWithTimeout((_, timedOut) => action(!timedOut), timeout, ThreadDispatcher)
        : Task.CompletedTask;

    public virtual void AfterFirstCheckPerformed(Action<bool> action)
    {
        if (!IsUsable())
            return;
        if (firstCheckPerformed)
            action(IsOnline);
        else
            WaitForFirstCheck().Callback(_ => action(IsOnline));
    }

    public virtual void StartPeriodicCheck()
    {
        if (!IsUsable() || periodicCheck is not null)
            return;
        periodicCheck = new();
        CheckRepeatedly(periodicCheck.Token);
    }

    public virtual void StopPeriodicCheck()
    {
        periodicCheck?.Cancel();
        periodicCheck = null;
    }

    /// <summary>One check, which sets <see cref="IsOnline"/>.</summary>
    protected abstract Task ActiveCheck();

    void CheckRepeatedly(CancellationToken stop)
    {
        if (stop.IsCancellationRequested)
            return;
        // A check that failed, or could not even begin, does not end the others.
        Task.CompletedTask.Callback(_ => ActiveCheck())
            .Callback(_ => TaskUtil.Delay(Settings.PeriodicCheckDelayTimeSpan, stop, ThreadDispatcher))
            .Callback(_ => CheckRepeatedly(stop));
    }

    /// <summary>Only one request at a time is watched for lag.</summary>
    public virtual void NotifyRequestStarted(TimeSpan timeout)
    {
        if (!IsUsable() || checkingRequest)
            return;
        checkingRequest = true;
        lagTime = TimeUtil.CurrentTime + Settings.LagSignalThresholdFraction * (float)timeout.TotalSeconds;
    }

    public virtual void NotifyRequestSuccess(WebRequestEventArgs? args = null)
    {
        if (!IsUsable())
            return;
        if (args?.Request?.Url.StartsWith("file://", StringComparison.Ordinal) != true)
            IsOnline = true;
        if (checkingRequest)
            lagging = TimeUtil.CurrentTime >= lagTime;
        checkingRequest = false;
    }

    public virtual void NotifyRequestError()
    {
        if (!IsUsable())
            return;
        IsOnline = false;
        checkingRequest = lagging = false;
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        StopPeriodicCheck();
        IsDisposed = true;
    }

    static void End(ref TaskCompletionSource? waiting)
    {
        var ended = waiting;
        waiting = null; // whoever goes on now may wait anew
        ended?.SetResult();
    }

    protected bool IsUsable() => Preconditions.False(IsDisposed, "disposed");

    protected void Raise(EventHandler? handler) =>
        EventsUtil.SafeInvoke(handler, Log<NetStatusBase>.Instance, this, EventArgs.Empty);
}
