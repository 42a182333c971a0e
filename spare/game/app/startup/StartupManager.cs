namespace Pictaro.App;

/// <summary>
/// Runs registered initializers once, each as soon as all that it depends on is done. The game's own start has a fixed
/// order and does not need it; it is for parts that come and go.
/// </summary>
public sealed class StartupManager : Component
{
    static readonly Queue<Action> finishedCallbacks = [];
    static StartupManager? instance;

    readonly InitializerGraph initializerGraph = new();
    readonly HashSet<object> finishedInitializers = [];
    int progressTotal;
    bool started;

    public static bool Finished { get; set; }

    /// <summary>0 to 100.</summary>
    public static int PercentProgress { get; private set; }

    /// <summary>Open until the first frame after the first call.</summary>
    public static void AddInitializer(InitializerRoutine initializer, params object[] dependencies)
    {
        instance = instance.Alive() ?? new SceneObject("StartupManager").Add<StartupManager>();
        if (instance.started)
            throw new InvalidOperationException("StartupManager has already begun PerformStartupSequence.  "
                + "Consider using an InitializerGraph instance if you need it.");
        instance.initializerGraph.AddInitializer(initializer, dependencies);
    }

    /// <summary>At once when all is done already.</summary>
    public static void CallWhenComplete(Action action)
    {
        if (Finished) action();
        else finishedCallbacks.Enqueue(action);
    }

    protected override void Started() => Run(PerformStartupSequence());

    protected override void Destroyed() => (Finished, PercentProgress) = (false, 0);

    IEnumerator<object?> PerformStartupSequence()
    {
        (started, PercentProgress) = (true, 0);
        if (initializerGraph.TopologicalSort() is not { } order) yield break;
        progressTotal = order.Count;
        var pending = new Queue<object>(order);
        while (pending.Count > 0)
        {
            while (pending.TryPeek(out var next) && initializerGraph.CanRun(finishedInitializers, next))
            {
                if (next is InitializerRoutine routine) Run(RunInitializer(routine));
                else finishedInitializers.Add(next);
                pending.Dequeue();
            }
            yield return null;
        }
        // Some of them add others.
        while (finishedCallbacks.TryDequeue(out var finished))
            EventsUtil.SafeInvoke(finished, Log<StartupManager>.Instance);
        (PercentProgress, Finished) = (100, true);
    }

    IEnumerator<object?> RunInitializer(InitializerRoutine initializer)
    {
        for (var steps = initializer(); steps.MoveNext();) yield return steps.Current;
        PXTimers.SetMilestone("complete initializer " + InitializerGraph.NodeName(initializer));
        finishedInitializers.Add(initializer);
        PercentProgress = finishedInitializers.Count * 100 / progressTotal;
    }
}
