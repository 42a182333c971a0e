namespace Pictaro.App;

/// <summary>A stopwatch for the whole run, with named totals and milestones in milliseconds.</summary>
public static class PXTimers
{
    public delegate void Callback(string what, int dt);

    static readonly Dictionary<string, int> _totals = [];
    static readonly Dictionary<string, int> _milestones = [];

    public static void AddTime(string what, int amount) => _totals[what] = _totals.GetValueOrDefault(what) + amount;

    public static void SetMilestone(string what) => _milestones[what] = (int)MilestoneTime();

    /// <summary>Milliseconds since the program's start.</summary>
    public static double MilestoneTime() => Engine.RealTime * 1000;

    public static void ForAllMilestones(Callback? cb)
    {
        foreach (var (what, time) in _milestones) cb?.Invoke(what, time);
    }

    public static void ForAllTimers(Callback? cb)
    {
        foreach (var (what, time) in _totals) cb?.Invoke(what, time);
    }
}
