namespace Pictaro.App;

/// <summary>Something that happens once. Whoever comes too late to wait for it is told at once.</summary>
public sealed class Trigger
{
    Action? waiting;

    public bool HasTriggered { get; private set; }

    public event Action TriggerEvent
    {
        add => Add(value);
        remove => Remove(value);
    }

    public static Trigger operator +(Trigger trigger, Action callback) => trigger.Add(callback);
    public static Trigger operator -(Trigger trigger, Action callback) => trigger.Remove(callback);

    public Trigger Add(Action callback)
    {
        if (HasTriggered) callback();
        else waiting += callback;
        return this;
    }

    public Trigger Remove(Action callback)
    {
        waiting -= callback;
        return this;
    }

    /// <summary>False when it has happened before.</summary>
    public bool Fire()
    {
        if (HasTriggered) return false;
        HasTriggered = true;
        var told = waiting;
        waiting = null;
        told?.Invoke();
        return true;
    }

    /// <summary>Calls back once all have happened. Of no triggers that never comes.</summary>
    public static void WhenAll(Action callback, params IReadOnlyList<Trigger> triggers)
    {
        var happened = 0;
        foreach (var trigger in triggers)
            trigger.Add(() =>
            {
                if (++happened == triggers.Count) callback();
            });
    }

    public static void WhenAll(Trigger target, params IReadOnlyList<Trigger> triggers) =>
        WhenAll(() => target.Fire(), triggers);
}
