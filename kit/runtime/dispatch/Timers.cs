namespace Corvane.Runtime;

/// <summary>Runs an action once after a delay.</summary>
public interface ITimer
{
    void Cancel();
    void RestartWithTime(TimeSpan newTime);
}

public interface ITimerFactory
{
    ITimer CreateTimerBase(TimeSpan delay, Action action);
}

public sealed class ThreadedTimerFactory : ITimerFactory
{
    public ITimer CreateTimerBase(TimeSpan delay, Action action) => new ThreadedTimer(delay, action);
}

public abstract class TimerBase(Action action) : ITimer, IDisposable
{
    bool disposed;

    protected Action TimerAction { get; } = action;

    public virtual void Cancel() => IsUsable();
    public void RestartWithTime(float newTime) => RestartWithTime(TimeSpan.FromSeconds(newTime));

    public virtual void RestartWithTime(TimeSpan newTime)
    {
        if (!IsUsable()) return;
        Cancel();
        StartTimer(newTime);
    }

    public abstract void StartTimer(TimeSpan newDelay);

    protected PreconditionsResult IsUsable() => Preconditions.False(disposed, "disposed");

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        if (disposing) Cancel();
        disposed = true;
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }
}

/// <summary>Runs its action on a pool thread.</summary>
public sealed class ThreadedTimer : TimerBase
{
    Timer? timer;

    public ThreadedTimer(TimeSpan delay, Action action) : base(action) => StartTimer(delay);

    public override void StartTimer(TimeSpan newDelay) =>
        timer = new Timer(_ => ThreadDispatcherBase.Run(TimerAction, Log<SingleThreadDispatcher>.Instance), null,
            newDelay, Timeout.InfiniteTimeSpan);

    public override void Cancel()
    {
        base.Cancel();
        timer?.Dispose();
    }
}
