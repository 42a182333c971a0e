namespace Corvane.Runtime;

/// <summary>
/// A timer whose time is told to it. Runs its action at every step beyond the delay, until it is canceled.
/// </summary>
public sealed class MockTimer : TimerBase
{
    static readonly TimeSpan TimerDisposed = TimeSpan.FromMilliseconds(-1);

    TimeSpan delay = TimerDisposed;
    TimeSpan elapsedTime;

    public MockTimer(TimeSpan delay, Action action) : base(action)
    {
        if (Preconditions.NotNull(action, "action")) StartTimer(delay);
    }

    public override void StartTimer(TimeSpan newDelay) => (delay, elapsedTime) = (newDelay, TimeSpan.Zero);
    public override void Cancel() => delay = TimerDisposed;

    public void FakeUpdateDelay(TimeSpan elapsed)
    {
        if (!IsUsable() || !Preconditions.False(delay == TimerDisposed, "timerStopped")) return;
        elapsedTime += elapsed;
        if (elapsedTime > delay) TimerAction();
    }
}
