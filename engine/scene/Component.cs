namespace Vaelo;

/// <summary>
/// Behaviour of a scene object. Every step runs in a guard of its own: one that throws is logged and the frame goes on.
/// </summary>
public abstract class Component : INode
{
    bool enabled = true;
    bool running;
    HashSet<string>? failures;

    public SceneObject Object { get; private set; } = null!;
    public Box Box => Object.Box;
    public virtual SceneObject Inside => Object;
    public bool IsAlive { get; private set; }

    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            RefreshRunning();
            SceneObject.Redraw(Object);
        }
    }

    /// <summary>Alive, enabled and on an object that is switched on.</summary>
    public bool IsRunning => running && IsAlive;

    internal bool IsCreated { get; private set; }
    internal bool IsStarted { get; private set; }

    /// <summary>Runs once when the component is added, also on a hidden object.</summary>
    protected virtual void Created() { }

    /// <summary>Runs each time the component becomes active.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Runs once, before the first update.</summary>
    protected virtual void Started() { }

    protected virtual void Update() { }

    protected virtual void LateUpdate() { }

    protected virtual void OnDisabled() { }

    protected virtual void Destroyed() { }

    /// <summary>
    /// Starts a routine; its first step runs before this returns. It stops when the object is hidden or destroyed.
    /// </summary>
    public Routine Run(IEnumerator<object?> steps) => Routines.Start(steps, this);

    public void Stop(Routine? routine) => routine?.Stop();

    public void StopAll() => Routines.StopAll(this);

    /// <summary>Removes this component alone; it counts as missing from now on.</summary>
    public void Destroy()
    {
        if (!IsAlive) return;
        MarkDestroyed();
        RefreshRunning();
        Dismantle();
        Object.Forget(this);
        SceneObject.Redraw(Object);
    }

    internal void Attach(SceneObject owner)
    {
        Object = owner;
        IsAlive = owner.IsAlive;
    }

    internal void MarkDestroyed() => IsAlive = false;

    internal void Create()
    {
        if (IsCreated || !IsAlive) return;
        IsCreated = true;
        Guard(Step.Created);
    }

    internal void Start()
    {
        IsStarted = true;
        Guard(Step.Started);
    }

    internal void Dismantle()
    {
        if (!IsCreated) return;
        IsCreated = false;
        StopAll();
        Guard(Step.Destroyed);
    }

    internal void RefreshRunning()
    {
        var now = IsCreated && IsAlive && enabled && Object.ActiveInTree;
        if (now == running) return;
        running = now;
        Guard(now ? Step.Enabled : Step.Disabled);
    }

    internal void Guard(Step step)
    {
        Era.Enter();
        try
        {
            switch (step)
            {
                case Step.Created: Created(); break;
                case Step.Enabled: OnEnabled(); break;
                case Step.Started: Started(); break;
                case Step.Update: Update(); break;
                case Step.LateUpdate: LateUpdate(); break;
                case Step.Disabled: OnDisabled(); break;
                case Step.Destroyed: Destroyed(); break;
            }
        }
        catch (Exception e)
        {
            Report(e, step.ToString());
        }
    }

    /// <summary>Logs a failure of this component once, and not again in every frame.</summary>
    internal void Report(Exception e, string doing)
    {
        if (!(failures ??= []).Add($"{doing} {e.GetType()} {e.TargetSite}")) return;
        Engine.LogException(e, $"{GetType().Name} of {Object}, {doing}");
    }

    internal enum Step { Created, Enabled, Started, Update, LateUpdate, Disabled, Destroyed }
}
