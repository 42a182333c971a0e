namespace Corvane.Runtime;

public enum PeriodicJobSchedulerState { Stopped, Running }

public sealed class PeriodicJobSchedulerUpdateEventArgs : EventArgs;

/// <summary>
/// Raises an event with the first heartbeat after each interval. The next one counts from there: after a long pause
/// nothing is caught up.
/// </summary>
public sealed class PeriodicJobScheduler(IHeartBeat heartBeat, TimeSpan interval) : IDisposable
{
    bool disposed;
    bool updating;
    TimeSpan interval = interval;
    PeriodicJobSchedulerState state;
    DateTime runReferenceTimestamp;

    public event EventHandler<PeriodicJobSchedulerUpdateEventArgs>? OnUpdate;

    public PeriodicJobSchedulerState State => IsUsable() ? state : PeriodicJobSchedulerState.Stopped;

    public TimeSpan Interval
    {
        get => IsUsable() ? interval : TimeSpan.Zero;
        set
        {
            if (IsUsable() && Preconditions.True(value > TimeSpan.Zero, "value > TimeSpan.Zero"))
                interval = value;
        }
    }

    /// <summary>Without a delay the event comes with the next heartbeat. False when it runs already.</summary>
    public bool Start(TimeSpan? initialDelay = null)
    {
        if (!IsUsable() || state == PeriodicJobSchedulerState.Running)
            return false;
        runReferenceTimestamp = TimeUtil.CurrentDateTime() - interval + (initialDelay ?? TimeSpan.Zero);
        heartBeat.HeartBeat += Update;
        state = PeriodicJobSchedulerState.Running;
        return true;
    }

    public bool Stop()
    {
        if (!IsUsable() || state == PeriodicJobSchedulerState.Stopped)
            return false;
        heartBeat.HeartBeat -= Update;
        state = PeriodicJobSchedulerState.Stopped;
        return true;
    }

    void Update()
    {
        var now = TimeUtil.CurrentDateTime();
        if (updating || now - runReferenceTimestamp < interval)
            return;
        updating = true;
        runReferenceTimestamp = now;
        try
        {
            OnUpdate?.Invoke(this, new());
        }
        catch (Exception e)
        {
            Log<PeriodicJobScheduler>.Error(e, "RaiseOnUpdate() failed");
        }
        updating = false;
    }

    public void Dispose()
    {
        disposed = true;
        heartBeat.HeartBeat -= Update;
    }

    bool IsUsable() => Preconditions.False(disposed, "disposed");
}
