namespace Pictaro.App;

/// <summary>A stopwatch for the whole run, with named totals and milestones in milliseconds.</summary>
public static class PXTimers
{
    public delegate void Callback(string what, int dt);

    static readonly DateTime start = Engine.UtcNow;
    static readonly Dictionary<string, int> _totals = [];
    static readonly Dictionary<string, int> _milestones = [];

    public static void AddTime(string what, int amount) => _totals[what] = _totals.GetValueOrDefault(what) + amount;

    public static void SetMilestone(string what) => _milestones[what] = (int)MilestoneTime();

    /// <summary>Milliseconds since this class was first used, soon after the start.</summary>
    public static double MilestoneTime() => (Engine.UtcNow - start).TotalMilliseconds;

    public static void ForAllMilestones(Callback? cb)
    {
        foreach (var (what, time) in _milestones) cb?.Invoke(what, time);
    }

    public static void ForAllTimers(Callback? cb)
    {
        foreach (var (what, time) in _totals) cb?.Invoke(what, time);
    }
}

/// <summary>Adds the time until it is disposed to the total of its name.</summary>
public sealed class PXTimer(string label) : IDisposable
{
    readonly DateTime start = Engine.UtcNow;

    public void Dispose() => PXTimers.AddTime(label, (int)(Engine.UtcNow - start).TotalMilliseconds);
}
