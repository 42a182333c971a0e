namespace Corvane.Runtime;

/// <summary>Runs actions one after another on pool threads. Beyond its bound, new actions are dropped.</summary>
public sealed class SingleThreadDispatcher(int maxQueueSize, ITimerFactory timerFactory,
    IHeartBeatFactory heartBeatFactory)
    : ThreadDispatcherBase
{
    public const int DefaultMaxQueueSize = 1000;

    readonly Lock stateLock = new();
    int queueSize;
    Thread? threadRunning;
    Task lastTask = Task.CompletedTask;

    /// <summary>The waiting time changes nothing: nobody waits for a place in the queue.</summary>
    public SingleThreadDispatcher(int maxQueueSize = DefaultMaxQueueSize, TimeSpan? semaphoreMaxWaitTime = null)
        : this(maxQueueSize, new ThreadedTimerFactory(), new TimerHeartBeatFactory()) { }

    public SingleThreadDispatcher(ITimerFactory timerFactory, IHeartBeatFactory heartBeatFactory)
        : this(DefaultMaxQueueSize, timerFactory, heartBeatFactory) { }

    /// <summary>1 while the action queued last has not finished.</summary>
    public int Count { get { lock (stateLock) return lastTask.IsCompleted ? 0 : 1; } }

    public override void Invoke(Action action)
    {
        if (!IsUsable()) return;
        lock (stateLock)
        {
            if (threadRunning != Thread.CurrentThread)
            {
                if (queueSize >= maxQueueSize) return;
                queueSize++;
                lastTask = lastTask.ContinueWith(_ => RunQueued(action), CancellationToken.None,
                    TaskContinuationOptions.None, TaskScheduler.Default);
                return;
            }
        }
        Run(action, Log<SingleThreadDispatcher>.Instance);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        IsUsable() ? timerFactory.CreateTimerBase(delay, () => Invoke(action)) : null;

    public override IHeartBeat? GenerateHeartBeat() =>
        IsUsable() ? heartBeatFactory.CreateTimerHeartBeat(this, TimerHeartBeat.DefaultPeriod) : null;

    /// <summary>
    /// Blocks until the action queued last has finished. Not to be called from the dispatcher's own actions.
    /// </summary>
    public void WaitToFinish()
    {
        Task last;
        lock (stateLock) last = lastTask;
        last.Wait();
    }

    void RunQueued(Action action)
    {
        lock (stateLock) threadRunning = Thread.CurrentThread;
        Run(action, Log<SingleThreadDispatcher>.Instance);
        lock (stateLock)
        {
            threadRunning = null;
            queueSize--;
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed) return;
        if (disposing) WaitToFinish();
        IsDisposed = true;
    }
}
