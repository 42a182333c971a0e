namespace Corvane.Runtime;

/// <summary>Raised regularly on a dispatcher's thread.</summary>
public interface IHeartBeat : IDisposable
{
    event Action? HeartBeat;
}

public interface IHeartBeatFactory
{
    IHeartBeat CreateTimerHeartBeat(ThreadDispatcherBase threadDispatcher, TimeSpan delay);
}

public sealed class TimerHeartBeatFactory : IHeartBeatFactory
{
    public IHeartBeat CreateTimerHeartBeat(ThreadDispatcherBase threadDispatcher, TimeSpan delay) =>
        new TimerHeartBeat(threadDispatcher, delay);
}

/// <summary>Beats whenever its owner pumps it.</summary>
public sealed class ManualHeartBeat : IHeartBeat
{
    public event Action? HeartBeat;

    public void Pump() => Raise(HeartBeat);

    /// <summary>Each handler on its own: one that fails every time must not stop those after it for good.</summary>
    internal static void Raise(Action? handlers)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
        {
            try { handler(); }
            catch (Exception e) { Log<ManualHeartBeat>.Error(e, "Encountered exception in event handler: HeartBeat."); }
        }
    }

    public void Dispose() { }
}

/// <summary>Beats by a timer, the first time at once.</summary>
public sealed class TimerHeartBeat : IHeartBeat
{
    public static readonly TimeSpan DefaultPeriod = TimeSpan.FromSeconds(0.1);

    readonly Timer timer;

    public event Action? HeartBeat;

    public TimerHeartBeat(ThreadDispatcherBase threadDispatcher, TimeSpan delay)
    {
        Action beat = () => ManualHeartBeat.Raise(HeartBeat);
        timer = new Timer(_ => threadDispatcher.Invoke(beat), null, TimeSpan.Zero, delay);
    }

    public void Dispose() => timer.Dispose();
}
