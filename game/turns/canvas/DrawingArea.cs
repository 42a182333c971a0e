namespace Pictaro.Turns;

/// <summary>
/// Feels the pen on the paper. Places are pixels of the canvas from its top left corner, also beyond its rim.
/// </summary>
public sealed class DrawingArea : HitArea, IPointerEnter, IPointerDown, IPointerUp, IImmediateDrag
{
    /// <summary>No hand reaches further out than this.</summary>
    const float far = 4096;

    /// <summary>Seconds in which nobody sees that the paper is there now, and means a dot on it.</summary>
    const float Reaction = 0.2f;

    /// <summary>Where a press began that draws nothing unless it becomes a stroke.</summary>
    Vector2? clicked;

    /// <summary>The last one was for what has covered the paper, and so is the other half of a double click.</summary>
    bool wasForCover;

    public event Action<Vector2>? OnTouchDown, OnTouchDrag, OnTouchUp;

    /// <summary>Words, or the cover that is just leaving. A stroke may begin there, but a click is for them.</summary>
    public SceneObject? Above { get; set; }

    /// <summary>
    /// Whoever paints the sky, or draws from the rim, often begins a little beside the paper. A press on the place
    /// of the paper was for what covered it then.
    /// </summary>
    public void OnPointerEnter(PointerEvent e)
    {
        if (Box.Rect.Contains(Box.ToLocal(e.PressPosition))) return;
        if (PointerInput.TakePress(Object)) OnTouchDown?.Invoke(Place(e.Position - e.Delta));
    }

    /// <summary>Whoever still clicks on what has covered the paper leaves no dot on it.</summary>
    public void OnPointerDown(PointerEvent e)
    {
        if (e.Button != 0) return;
        var isForCover = e.IsBlind || e.IsWaking || IsBelow(e.Position)
            || Engine.RealTime - PopupManager.Instance.LastGone < Reaction;
        clicked = isForCover || wasForCover && e.IsRepeated ? e.Position : null;
        wasForCover = isForCover;
        if (clicked == null) OnTouchDown?.Invoke(Place(e.Position));
    }

    public void OnPointerDrag(PointerEvent e)
    {
        if (IsStroke(e)) OnTouchDrag?.Invoke(Place(e.Position));
    }

    public void OnPointerUp(PointerEvent e)
    {
        if (e.Button != 0) return;
        if (IsStroke(e)) OnTouchUp?.Invoke(Place(e.Position));
        clicked = null;
    }

    bool IsStroke(PointerEvent e)
    {
        if (clicked is { } start && Vector2.Distance(e.Position, start) > PointerInput.DragThreshold)
        {
            clicked = null;
            wasForCover = false;
            OnTouchDown?.Invoke(Place(start));
        }
        return clicked == null;
    }

    bool IsBelow(Vector2 position) =>
        Above is { IsAlive: true, ActiveInTree: true, Box: var box } && box.Rect.Contains(box.ToLocal(position));

    Vector2 Place(Vector2 position)
    {
        var (local, rect) = (Box.ToLocal(position), Box.Rect);
        return Vector2.Clamp(new(local.X - rect.X, rect.YMax - local.Y), new(-far), new(far));
    }
}
