namespace Pictaro.App;

/// <summary>A tooltip that fills itself. It is made anew each time, so it shows what is true now.</summary>
public class ToolTipGeneric
{
    public string title { get; protected set; } = "";
    public string body { get; protected set; } = "";

    public virtual void Init(object?[] inData) { }

    public virtual void Init(string body, string title) => (this.body, this.title) = (body, title);

    public virtual Tooltip Build(SceneObject parent) => parent.Tooltip("Tooltip", title, body);
}

/// <summary>Explains the thing on the same object while the pointer is on it.</summary>
public sealed class ToolTipBinder : Component, IPointerEnter, IPointerExit
{
    Func<SceneObject, Tooltip>? build;
    Tooltip? tooltip;
    Routine? hideTimer;
    float? tapStartTime;

    /// <summary>Seconds for which a tapped tooltip stays. A longer press is no tap.</summary>
    public float delay { get; set; } = 3;

    /// <summary>Leaving hides it at once. Otherwise a short visit counts as a tap, after which it stays.</summary>
    public bool useMousePosition { get; set; } = true;

    /// <summary>From its usual place, to the right and upwards.</summary>
    public Vector2 offset { get; set; }

    public void Init(string body, string title = "") => Init<ToolTipGeneric>(tip => tip.Init(body, title));

    public void Init<TTip>(Action<TTip> fill) where TTip : ToolTipGeneric, new() => Init(parent =>
    {
        var tip = new TTip();
        fill(tip);
        return tip.Build(parent);
    });

    public void Init(Func<SceneObject, Tooltip> build)
    {
        this.build = build;
        if (Object.GetAll<Graphic>().All(graphic => !graphic.BlocksPointer)) Object.Add<HitArea>();
    }

    public void OnPointerEnter(PointerEvent e)
    {
        Stop(hideTimer);
        tapStartTime = useMousePosition ? null : Engine.Time;
        if (build == null || tooltip.Alive() != null) return;
        // Above all lists and popups, none of which may cut it off.
        tooltip = build(UICanvasRoot.Instance.PopupContainer);
        tooltip.PointAt(Object);
        tooltip.Box.Position += offset;
    }

    public void OnPointerExit(PointerEvent e)
    {
        if (Engine.Time - tapStartTime <= delay) hideTimer = Run(DelayRoutineManager.StartAfterDelay(delay, Hide));
        else Hide();
    }

    /// <summary>Only the pointer shows and hides it, never the keyboard.</summary>
    public void OnSelect(PointerEvent e) { }

    public void OnDeselect(PointerEvent e) { }

    protected override void OnDisabled() => Hide();

    void Hide()
    {
        tooltip.Alive()?.Object.Destroy();
        tooltip = null;
    }
}
