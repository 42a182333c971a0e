namespace Corvane.Runtime;

public enum PeriodicJobSchedulerState { Stopped, Running }

public sealed class PeriodicJobSchedulerUpdateEventArgs : EventArgs;

public sealed class PeriodicJobSchedulerSettings
{
    public TimeSpan Interval { get; set; } = TimeSpan.FromSeconds(60);

    public sealed class Builder(PeriodicJobSchedulerSettings settings)
    {
        public Builder() : this(new()) { }

        public TimeSpan Interval { get; set; } = settings.Interval;

        public PeriodicJobSchedulerSettings? Build() =>
            Preconditions.True(Interval > TimeSpan.Zero, "Interval > TimeSpan.Zero")
                ? new() { Interval = Interval }
                : null;
    }
}

/// <summary>Raises an event once in each interval while it runs.</summary>
public abstract class PeriodicJobSchedulerBase : IDisposable
{
    public abstract event EventHandler<PeriodicJobSchedulerUpdateEventArgs>? OnUpdate;

    public abstract PeriodicJobSchedulerState State { get; }
    public abstract TimeSpan Interval { get; set; }

    /// <summary>Without a delay the first event is due at once. False when it runs already.</summary>
    public abstract bool Start(TimeSpan? initialDelay = null);
    public abstract bool Stop();

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

/// <summary>
/// Raises its event with the first heartbeat after each interval. The next one counts from there: after a long pause
/// nothing is caught up. Made with bad arguments, it never starts.
/// </summary>
public sealed class PeriodicJobScheduler : PeriodicJobSchedulerBase
{
    readonly IHeartBeat? heartBeat;
    readonly PeriodicJobSchedulerSettings settings = new() { Interval = TimeSpan.Zero };
    bool disposed;
    bool updating;
    PeriodicJobSchedulerState state;
    TimeSpan runReferenceTimestamp;

    public PeriodicJobScheduler(IHeartBeat heartBeat, PeriodicJobSchedulerSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(heartBeat, "heartBeat");
        checks.NotNull(settings, "settings");
        checks.True(settings is { Interval.Ticks: > 0 }, "settings.Interval > TimeSpan.Zero");
        if (!checks.IsSuccessful)
            return;
        this.heartBeat = heartBeat;
        this.settings = settings!;
    }

    public override event EventHandler<PeriodicJobSchedulerUpdateEventArgs>? OnUpdate;

    public override PeriodicJobSchedulerState State => IsUsable() ? state : PeriodicJobSchedulerState.Stopped;

    public override TimeSpan Interval
    {
        get => IsUsable() ? settings.Interval : TimeSpan.Zero;
        set
        {
            if (IsUsable() && Preconditions.True(value > TimeSpan.Zero, "value > TimeSpan.Zero"))
                settings.Interval = value;
        }
    }

    public override bool Start(TimeSpan? initialDelay = null)
    {
        if (!IsUsable() || heartBeat is null || state == PeriodicJobSchedulerState.Running)
            return false;
        runReferenceTimestamp = TimeUtil.RunningTime - settings.Interval + (initialDelay ?? TimeSpan.Zero);
        heartBeat.HeartBeat += Update;
        state = PeriodicJobSchedulerState.Running;
        return true;
    }

    public override bool Stop()
    {
        if (!IsUsable() || state == PeriodicJobSchedulerState.Stopped)
            return false;
        heartBeat?.HeartBeat -= Update;
        state = PeriodicJobSchedulerState.Stopped;
        return true;
    }

    void Update()
    {
        var now = TimeUtil.RunningTime;
        if (!IsUsable() || updating || now - runReferenceTimestamp < settings.Interval)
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

    protected override void Dispose(bool disposing)
    {
        disposed = true;
        heartBeat?.HeartBeat -= Update;
    }

    bool IsUsable() => Preconditions.False(disposed, "disposed");
}
