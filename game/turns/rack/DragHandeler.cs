namespace Pictaro.Turns;

/// <summary>
/// Something that can be pulled away and comes back when nobody takes it. A hand seldom holds quite still, so a press
/// that hardly moves is a tap.
/// </summary>
public abstract class DragHandeler : Component, IPointerBeginDrag, IImmediateDrag, IPointerEndDrag
{
    const float LeastWay = 16, LongestSlip = 80;

    Vector2 startPosition;
    float farthest;
    bool isPressed;

    public bool IsDragged { get; private set; }

    /// <summary>The last drag never went far, and may have been meant as a tap.</summary>
    public bool HasOnlySlipped => farthest < LongestSlip;

    protected virtual bool CanDrag => true;

    public void OnPointerBeginDrag(PointerEvent e)
    {
        isPressed = CanDrag;
        startPosition = Box.Position;
        farthest = 0;
    }

    public void OnPointerDrag(PointerEvent e)
    {
        var way = (e.Position - e.PressPosition) / CanvasRoot.ScaleFactor;
        if (!isPressed || (!IsDragged && way.Length() < LeastWay)) return;
        if (!IsDragged)
        {
            IsDragged = true;
            DragBegan();
        }
        farthest = MathF.Max(farthest, way.Length());
        Box.Position = startPosition + way;
        DragMoved();
    }

    public void OnPointerEndDrag(PointerEvent e)
    {
        var (wasPressed, wasDragged) = (isPressed, IsDragged);
        CancelDrag();
        if (wasDragged) DragEnded();
        else if (wasPressed && !e.IsCancelled) Tapped();
    }

    /// <summary>From now on the hand holds nothing.</summary>
    protected void CancelDrag() => IsDragged = isPressed = false;

    /// <summary>The press turned out not to be a drag.</summary>
    protected virtual void Tapped() { }
    protected virtual void DragBegan() { }
    protected virtual void DragMoved() { }
    protected virtual void DragEnded() { }
}
