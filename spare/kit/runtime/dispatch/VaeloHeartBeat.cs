namespace Corvane.Runtime;

/// <summary>Beats once per frame on its own, from the moment it is made.</summary>
public sealed class VaeloHeartBeat : IHeartBeat
{
    readonly VaeloThreadDispatcherScript script;
    Routine? routine;

    public event Action? HeartBeat;

    public VaeloHeartBeat(VaeloThreadDispatcherScript script)
    {
        this.script = script;
        script.Invoke(() => routine = script.Run(Beat()));
    }

    public void Dispose()
    {
        if (script.IsAlive) script.Invoke(() => routine?.Stop());
    }

    IEnumerator<object?> Beat()
    {
        while (true)
        {
            ManualHeartBeat.Raise(HeartBeat);
            yield return null;
        }
    }
}
