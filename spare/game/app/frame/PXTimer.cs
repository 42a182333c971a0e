namespace Pictaro.App;

/// <summary>Adds the time until it is disposed to the total of its name.</summary>
public sealed class PXTimer(string label) : IDisposable
{
    readonly double start = PXTimers.MilestoneTime();

    public void Dispose() => PXTimers.AddTime(label, (int)(PXTimers.MilestoneTime() - start));
}
