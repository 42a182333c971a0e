namespace Pictaro.Turns;

/// <summary>
/// Feels the pen on the paper. Places are pixels of the canvas from its top left corner, also beyond its rim.
/// </summary>
public sealed class DrawingArea : HitArea, IPointerDown, IPointerUp, IImmediateDrag
{
    /// <summary>No hand reaches further out than this.</summary>
    const float far = 4096;

    public event Action<Vector2>? OnTouchDown, OnTouchDrag, OnTouchUp;

    public void OnPointerDown(PointerEvent e)
    {
        if (e.Button == 0) OnTouchDown?.Invoke(Place(e));
    }

    public void OnPointerDrag(PointerEvent e) => OnTouchDrag?.Invoke(Place(e));

    public void OnPointerUp(PointerEvent e)
    {
        if (e.Button == 0) OnTouchUp?.Invoke(Place(e));
    }

    Vector2 Place(PointerEvent e)
    {
        var (local, rect) = (Box.ToLocal(e.Position), Box.Rect);
        return Vector2.Clamp(new(local.X - rect.X, rect.YMax - local.Y), new(-far), new(far));
    }
}
