namespace Corvane.Ui;

/// <summary>One step of a drag, in screen pixels.</summary>
public sealed record DragEventData(Vector2 DragStartPosition, Vector2 DragCurrentPosition, Vector2 DragDelta)
{
    public Direction DragDirection => CvGesture.DirectionOf(DragDelta);
}

/// <summary>Reports a drag from where it was recognised, step by step.</summary>
public sealed class CvGestureDrag : CvGesture, IPointerBeginDrag, IPointerDrag, IPointerEndDrag
{
    Vector2 start;
    Vector2 last;

    /// <summary>Any drag gesture of the program.</summary>
    public static event Action<PointerEvent>? BeginDragEventFired, DragEventFired, EndDragEventFired;

    public QuickEvent OnBeginDragEvent { get; } = new();
    public QuickEvent<DragEventData> OnDragEvent { get; } = new();
    public QuickEvent OnEndDragEvent { get; } = new();

    public void OnPointerBeginDrag(PointerEvent e)
    {
        start = last = e.Position;
        OnBeginDragEvent.Invoke();
        BeginDragEventFired?.Invoke(e);
        ForwardEvents<IPointerBeginDrag>(h => h.OnPointerBeginDrag(e));
    }

    public void OnPointerDrag(PointerEvent e)
    {
        OnDragEvent.Invoke(new(start, e.Position, e.Position - last));
        DragEventFired?.Invoke(e);
        last = e.Position;
        ForwardEvents<IPointerDrag>(h => h.OnPointerDrag(e));
    }

    public void OnPointerEndDrag(PointerEvent e)
    {
        EndDragEventFired?.Invoke(e);
        OnEndDragEvent.Invoke();
        ForwardEvents<IPointerEndDrag>(h => h.OnPointerEndDrag(e));
    }
}

public sealed record SwipeEventData(Vector2 SwipeStartPosition, Vector2 SwipeEndPosition);

/// <summary>A quick flick in one of four directions.</summary>
public sealed class CvGestureSwipe : CvGesture, IPointerBeginDrag, IPointerDrag, IPointerEndDrag
{
    Vector2 start;
    double startTime;

    public QuickEvent<SwipeEventData> OnSwipeLeft { get; } = new();
    public QuickEvent<SwipeEventData> OnSwipeRight { get; } = new();
    public QuickEvent<SwipeEventData> OnSwipeUp { get; } = new();
    public QuickEvent<SwipeEventData> OnSwipeDown { get; } = new();

    /// <summary>In pixels.</summary>
    public float MinDragAmount { get; set; } = 50;
    public float MaxPointerDownTime { get; set; } = 0.75f;

    public void OnPointerBeginDrag(PointerEvent e)
    {
        start = e.Position;
        startTime = Engine.RealTime;
        ForwardEvents<IPointerBeginDrag>(h => h.OnPointerBeginDrag(e));
    }

    public void OnPointerDrag(PointerEvent e) => ForwardEvents<IPointerDrag>(h => h.OnPointerDrag(e));

    public void OnPointerEndDrag(PointerEvent e)
    {
        var way = e.Position - start;
        if (Engine.RealTime - startTime < MaxPointerDownTime && way.Length() > MinDragAmount)
            (DirectionOf(way) switch
            {
                Direction.Left => OnSwipeLeft,
                Direction.Right => OnSwipeRight,
                Direction.Up => OnSwipeUp,
                _ => OnSwipeDown,
            }).Invoke(new(start, e.Position));
        ForwardEvents<IPointerEndDrag>(h => h.OnPointerEndDrag(e));
    }
}
