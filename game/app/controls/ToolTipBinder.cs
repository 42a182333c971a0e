namespace Pictaro.App;

/// <summary>Explains the thing on the same object while the pointer is on it.</summary>
public sealed class ToolTipBinder : Component, IPointerEnter, IPointerExit
{
    Func<SceneObject, Tooltip>? build;
    Tooltip? tooltip;

    public void Init(string body, string title = "") => Init(parent => parent.Tooltip("Tooltip", title, body));

    /// <summary>For tooltips that hold more than text. They are made anew each time, so they show what is true now.</summary>
    public void Init(Func<SceneObject, Tooltip> build)
    {
        this.build = build;
        if (Object.GetAll<Graphic>().All(graphic => !graphic.BlocksPointer)) Object.Add<HitArea>();
    }

    public void OnPointerEnter(PointerEvent e)
    {
        if (build == null || tooltip.Alive() != null) return;
        // Above all lists and popups, none of which may cut it off.
        tooltip = build(UICanvasRoot.Instance.PopupContainer);
        tooltip.PointAt(Object);
    }

    public void OnPointerExit(PointerEvent e) => Hide();

    protected override void OnDisabled() => Hide();

    void Hide()
    {
        tooltip.Alive()?.Object.Destroy();
        tooltip = null;
    }
}
