/*
 * Runs each action inside the Invoke call itself and keeps no queue. Timer actions go to the timer
 * factory unwrapped, so they run wherever that timer fires. While IsUsable() is false, actions are
 * dropped and the timer and heartbeat calls return null.
 */
namespace Corvane.Runtime;

/// <summary>Runs everything at once, on whatever thread asks.</summary>
public sealed class ImmediateThreadDispatcher(ITimerFactory timerFactory, IHeartBeatFactory heartBeatFactory)
    : ThreadDispatcherBase
{
    public ImmediateThreadDispatcher() : this(new ThreadedTimerFactory(), new TimerHeartBeatFactory()) { }

    public override void Invoke(Action action)
    {
        if (IsUsable()) Run(action, Log<ImmediateThreadDispatcher>.Instance);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        IsUsable() ? timerFactory.CreateTimerBase(delay, action) : null;

    public override IHeartBeat? GenerateHeartBeat() =>
        IsUsable() ? heartBeatFactory.CreateTimerHeartBeat(this, TimerHeartBeat.DefaultPeriod) : null;

    protected override void Dispose(bool disposing) => IsDisposed = true;
}
