namespace Pictaro.App;

/// <summary>Keeps a countdown going for as long as its object is shown.</summary>
public sealed class SecondTicker : Component
{
    ManualHeartBeat? beat;

    internal Action? Tick { get; set; }

    protected override void OnEnabled() => (beat = PeriodicUpdate.PerSecondBeat).HeartBeat += Beat;

    protected override void OnDisabled() => beat!.HeartBeat -= Beat;

    void Beat()
    {
        if (IsRunning) Tick?.Invoke();
    }
}

public static class SecondTickers
{
    public static void EverySecond(this SceneObject shown, Action tick) => shown.Add<SecondTicker>().Tick = tick;

    /// <summary>
    /// For what comes, moves or leaves by itself: under a hand that is on its way, its click would hit something else.
    /// </summary>
    public static void EverySecondAtRest(this SceneObject shown, Action tick) => shown.EverySecond(() =>
    {
        if (!PointerInput.IsHeld && !PointerInput.IsAiming) tick();
    });
}
