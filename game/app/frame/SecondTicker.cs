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
}
