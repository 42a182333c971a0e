namespace Corvane.Runtime;

/// <summary>Runs work on the thread it stands for.</summary>
public abstract class ThreadDispatcherBase : IDisposable
{
    public bool IsDisposed { get; protected set; }

    /// <summary>At once on the dispatcher's own thread, from elsewhere as soon as that thread gets to it.</summary>
    public abstract void Invoke(Action action);
    public abstract ITimer? StartTimer(TimeSpan delay, Action action);
    public abstract IHeartBeat? GenerateHeartBeat();
    protected abstract void Dispose(bool disposing);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected PreconditionsResult IsUsable() => Preconditions.False(IsDisposed, "disposed");

    internal static void Run(Action action, LoggerBase log)
    {
        try { action(); }
        catch (Exception e) { log.Error(e, "Exception thrown during execution"); }
    }
}
