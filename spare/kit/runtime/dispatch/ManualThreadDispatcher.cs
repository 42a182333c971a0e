/*
 * Holds actions in a concurrent queue until the host calls ProcessQueue, which runs them in the
 * order they came. With invokeOnThisThread, calls from the constructing thread skip the queue and
 * run at once.
 */
using System.Collections.Concurrent;

namespace Corvane.Runtime;

/// <summary>Keeps work until its host asks for it.</summary>
public sealed class ManualThreadDispatcher(bool invokeOnThisThread, ITimerFactory timerFactory,
    IHeartBeatFactory heartBeatFactory)
    : ThreadDispatcherBase
{
    readonly ConcurrentQueue<Action> queuedActions = [];
    /// <summary>
    /// Null without invokeOnThisThread. Thread.CurrentThread is never null, so the comparison in
    /// Invoke then fails and every action is queued.
    /// </summary>
    readonly Thread? thread = invokeOnThisThread ? Thread.CurrentThread : null;

    public ManualThreadDispatcher(bool invokeOnThisThread)
        : this(invokeOnThisThread, new ThreadedTimerFactory(), new TimerHeartBeatFactory()) { }

    public bool HasQueuedActions => !queuedActions.IsEmpty;

    public override void Invoke(Action action)
    {
        if (!IsUsable()) return;
        if (thread == Thread.CurrentThread) Run(action, Log<ManualThreadDispatcher>.Instance);
        else queuedActions.Enqueue(action);
    }

    /// <summary>Runs everything that waits, also what is added meanwhile, on the calling thread.</summary>
    public void ProcessQueue()
    {
        if (!IsUsable()) return;
        while (queuedActions.TryDequeue(out var action)) Run(action, Log<ManualThreadDispatcher>.Instance);
    }

    /// <summary>
    /// Wraps the action in Invoke, so a timer that fires on another thread only queues it, and it
    /// runs in the next ProcessQueue.
    /// </summary>
    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        IsUsable() ? timerFactory.CreateTimerBase(delay, () => Invoke(action)) : null;

    public override IHeartBeat? GenerateHeartBeat() =>
        IsUsable() ? heartBeatFactory.CreateTimerHeartBeat(this, TimerHeartBeat.DefaultPeriod) : null;

    protected override void Dispose(bool disposing) => IsDisposed = true;
}
