namespace Vaelo;

/// <summary>Waits for seconds of game time, at least until the next frame.</summary>
public sealed class WaitSeconds(float seconds)
{
    public float Seconds { get; } = seconds;
}

/// <summary>Waits until the current frame has been drawn.</summary>
public sealed class WaitEndOfFrame
{
    public static readonly WaitEndOfFrame Instance = new();
}

/// <summary>Work that the engine does on the side; a routine can wait for it.</summary>
public abstract class EngineOperation
{
    public abstract bool IsDone { get; }
}

/// <summary>Steps spread over frames. A step hands back what it waits for: nothing means the next frame.</summary>
public sealed class Routine
{
    readonly IEnumerator<object?> steps;
    object? waitingFor;
    long waitingSince;
    double dueTime;

    internal Routine(IEnumerator<object?> steps, Component owner)
    {
        this.steps = steps;
        Owner = owner;
    }

    public bool IsDone { get; private set; }

    internal Component Owner { get; }

    /// <summary>Takes effect before the next step; a routine may stop itself and finish the running one.</summary>
    public void Stop() => IsDone = true;

    internal void Advance(bool endOfFrame)
    {
        if (!IsDone && IsDue(endOfFrame)) Step();
    }

    internal void Step()
    {
        Era.Enter();
        try
        {
            if (!steps.MoveNext())
            {
                IsDone = true;
                return;
            }
            waitingFor = steps.Current;
            waitingSince = Engine.FrameCount;
            if (waitingFor is WaitSeconds wait) dueTime = Engine.GameTime + wait.Seconds;
        }
        catch (Exception e)
        {
            IsDone = true;
            Owner.Report(e, "Routine");
        }
    }

    bool IsDue(bool endOfFrame)
    {
        if (waitingFor is WaitEndOfFrame) return endOfFrame;
        if (endOfFrame || Engine.FrameCount <= waitingSince) return false;
        return waitingFor switch
        {
            WaitSeconds => Engine.GameTime >= dueTime,
            Routine other => other.IsDone,
            EngineOperation operation => operation.IsDone,
            _ => true,
        };
    }
}

static class Routines
{
    static readonly List<Routine> all = [];

    internal static int Count => all.Count;

    internal static Routine Start(IEnumerator<object?> steps, Component owner)
    {
        var routine = new Routine(steps, owner);
        if (!owner.IsAlive)
        {
            routine.Stop();
            return routine;
        }
        all.Add(routine);
        routine.Step();
        return routine;
    }

    internal static void StopAll(Component owner)
    {
        foreach (var routine in all)
            if (routine.Owner == owner)
                routine.Stop();
    }

    internal static void Advance(bool endOfFrame)
    {
        var count = all.Count;
        for (var i = 0; i < count; i++)
        {
            var routine = all[i];
            if (!routine.Owner.IsAlive) routine.Stop();
            else if (!Scene.IsLeaving || routine.Owner.Object.IsKept) routine.Advance(endOfFrame);
        }
        all.RemoveAll(static r => r.IsDone);
    }
}
