namespace Pictaro.Solo;

/// <summary>Lets its object be dragged. It jumps back unless somebody has given it another parent meanwhile.</summary>
public sealed class DragHandler : Component, IPointerBeginDrag, IPointerDrag, IPointerEndDrag
{
    Vector2 startPosition;
    SceneObject? startParent;

    CanvasGroup Group => Object.Get<CanvasGroup>() ?? Object.Add<CanvasGroup>();

    public void OnPointerBeginDrag(PointerEvent e)
    {
        startPosition = Box.WorldPosition;
        startParent = Object.Parent;
        Group.BlocksPointer = false;
    }

    public void OnPointerDrag(PointerEvent e) => Box.Position += e.Delta / CanvasRoot.ScaleFactor;

    public void OnPointerEndDrag(PointerEvent e)
    {
        Group.BlocksPointer = true;
        if (Object.Parent == startParent) Box.WorldPosition = startPosition;
    }
}
