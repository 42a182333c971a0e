using System.Collections.Concurrent;
using System.Reflection;

namespace Vaelo;

/// <summary>Calls the components in every frame; only those that have something to do in it are in the lists.</summary>
static class Frame
{
    static readonly List<Component> starting = [];
    static readonly List<Component> updating = [];
    static readonly List<Component> lateUpdating = [];
    static readonly ConcurrentDictionary<Type, (bool Start, bool Update, bool LateUpdate)> kinds = [];

    internal static void Join(Component component)
    {
        var (start, update, lateUpdate) = kinds.GetOrAdd(component.GetType(), static type =>
            (Overrides(type, "Started"), Overrides(type, "Update"), Overrides(type, "LateUpdate")));
        if (start || update || lateUpdate) starting.Add(component);
        if (update) updating.Add(component);
        if (lateUpdate) lateUpdating.Add(component);
    }

    internal static void Update()
    {
        Start();
        Call(updating, Component.Step.Update);
        Routines.Advance(false);
        // What was made in this frame is drawn in it, so it starts first.
        Start();
        Call(lateUpdating, Component.Step.LateUpdate);
    }

    internal static void End()
    {
        Routines.Advance(true);
        Scene.EndFrame();
    }

    static void Start()
    {
        // A start step may add components, which then start as well.
        for (var i = 0; i < starting.Count; i++)
            if (MayRun(starting[i]))
                starting[i].Start();
        starting.RemoveAll(static c => c.IsStarted || !c.IsAlive);
    }

    static void Call(List<Component> components, Component.Step step)
    {
        var count = components.Count;
        var dead = false;
        for (var i = 0; i < count; i++)
        {
            var component = components[i];
            dead |= !component.IsAlive;
            if (component.IsStarted && MayRun(component)) component.Guard(step);
        }
        if (dead) components.RemoveAll(static c => !c.IsAlive);
    }

    static bool MayRun(Component component) =>
        component.IsRunning && (!Scene.IsLeaving || component.Object.IsKept);

    static bool Overrides(Type type, string step) =>
        type.GetMethod(step, BindingFlags.Instance | BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
}
