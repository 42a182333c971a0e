namespace Corvane.Ui;

public enum Direction { None, Left, Right, Up, Down }

/// <summary>Base of the gestures. It can pass its notices on, so that a list above a gesture still scrolls.</summary>
public abstract class CvGesture : Component
{
    public bool ForwardEventsToParents { get; set; }
    public bool ForwardEventsToTargets { get; set; }
    public List<SceneObject?> EventTargets { get; init; } = [];

    /// <summary>Calls the handlers above this object first, then those of the targets.</summary>
    protected void ForwardEvents<T>(Action<T> call) where T : class
    {
        if (ForwardEventsToParents) ForwardEventToParents(call);
        if (ForwardEventsToTargets) ForwardEventToTargets(call);
    }

    protected void ForwardEventToParents<T>(Action<T> call) where T : class
    {
        for (var at = Object.Parent; at != null; at = at.Parent) Call(at, call);
    }

    protected void ForwardEventToTargets<T>(Action<T> call) where T : class
    {
        foreach (var target in EventTargets)
            if (target.Alive() is { } alive)
                Call(alive, call);
    }

    /// <summary>On an exact diagonal the horizontal direction wins.</summary>
    internal static Direction DirectionOf(Vector2 way)
    {
        if (way.LengthSquared() < 1e-10f) return Direction.None;
        if (MathF.Abs(way.X) >= MathF.Abs(way.Y)) return way.X > 0 ? Direction.Right : Direction.Left;
        return way.Y > 0 ? Direction.Up : Direction.Down;
    }

    static void Call<T>(SceneObject on, Action<T> call) where T : class
    {
        foreach (var handler in on.GetAll<T>().ToArray()) call(handler);
    }
}

/// <summary>A gesture that is a press without a drag.</summary>
public abstract class CvPressGesture : CvGesture, IPointerEnter, IPointerExit, IPointerDown, IPointerUp
{
    bool isDown;
    bool isInside;
    bool isDragging;

    protected double PointerDownTime { get; private set; }

    /// <summary>The pointer went down here, is here now and has not moved away meanwhile.</summary>
    protected bool IsHeld => isDown && isInside && !isDragging;

    public void OnPointerEnter(PointerEvent e)
    {
        isInside = true;
        ForwardEvents<IPointerEnter>(h => h.OnPointerEnter(e));
    }

    public void OnPointerExit(PointerEvent e)
    {
        isInside = isDragging = false;
        ForwardEvents<IPointerExit>(h => h.OnPointerExit(e));
    }

    public void OnPointerDown(PointerEvent e)
    {
        if (e.Button == 0)
        {
            PointerDownTime = Engine.RealTime;
            isDown = true;
            Run(CheckForDragging(e));
            Pressed();
        }
        ForwardEvents<IPointerDown>(h => h.OnPointerDown(e));
    }

    public void OnPointerUp(PointerEvent e)
    {
        if (e.Button == 0)
        {
            if (IsHeld && !e.IsDragging) Released();
            isDown = isDragging = false;
        }
        ForwardEvents<IPointerUp>(h => h.OnPointerUp(e));
    }

    protected virtual void Pressed() { }

    protected virtual void Released() { }

    protected override void OnEnabled() => isInside = PointerInput.HasEntered(Object);

    protected override void OnDisabled() => isDown = isInside = isDragging = false;

    IEnumerator<object?> CheckForDragging(PointerEvent e)
    {
        while (IsHeld)
        {
            isDragging = CvEventSystem.IsBeyondThreshold(e);
            yield return WaitEndOfFrame.Instance;
        }
    }
}

/// <summary>A short press and release.</summary>
public sealed class CvGestureTap : CvPressGesture
{
    public float MaxPointerDownTime { get; set; } = 0.5f;
    public QuickEvent OnTap { get; } = new();

    protected override void Released()
    {
        if (Engine.RealTime - PointerDownTime < MaxPointerDownTime) OnTap.Invoke();
    }
}

/// <summary>A press that stays for a time; raised once, while the pointer is still down.</summary>
public sealed class CvGestureLongPress : CvPressGesture
{
    Routine? waiting;

    public float MinPointerDownTime { get; set; } = 1;
    public QuickEvent OnLongPress { get; } = new();

    protected override void Pressed()
    {
        Stop(waiting);
        waiting = Run(CheckForPressTime());
    }

    IEnumerator<object?> CheckForPressTime()
    {
        while (Engine.RealTime - PointerDownTime < MinPointerDownTime) yield return WaitEndOfFrame.Instance;
        waiting = null;
        if (IsHeld) OnLongPress.Invoke();
    }
}
