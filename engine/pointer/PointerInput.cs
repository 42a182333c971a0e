namespace Vaelo;

/// <summary>Whoever leaves the window has let go of whatever he held in it.</summary>
public enum PointerAction { Move, Down, Up, Wheel, Leave, LetGo }

/// <summary>
/// Turns what the mouse does into notices for the components it meets. A notice goes to the nearest object, from the
/// hit one upwards, that has a component for it; enter and exit go to all of them.
/// </summary>
public static class PointerInput
{
    /// <summary>Canvas units that a press has to travel before it drags.</summary>
    public static float DragDistance { get; set; } = 50;

    /// <summary>Between the end of a movement and the press that it was for.</summary>
    const float AimingSeconds = 0.4f;

    /// <summary>A hand that does not rest for longer aims at nothing: it trembles, or its mouse does.</summary>
    const float LongestWay = 3;

    /// <summary>After which many a screen goes dark, and until one that is woken shows something.</summary>
    const float ScreenSeconds = 300, WakingSeconds = 1;

    static readonly PointerEvent[] presses = [new(), new() { Button = 1 }, new() { Button = 2 }];
    static readonly List<SceneObject> inside = [];
    static SceneObject? clickable;
    static SceneObject? selected;
    static bool isSelecting;
    static long downFrame = -1, upFrame = -1;
    static double? setOffAt, movedAt;

    /// <summary>When the hand was last seen here. Unknown while it may be busy in another window.</summary>
    static double? seenAt;

    /// <summary>When and where it was seen again after so long that the screen may be dark.</summary>
    static (double Time, Vector2 Place)? woken;

    /// <summary>The press of the primary button.</summary>
    public static PointerEvent Primary => presses[0];

    /// <summary>Of the primary button, whatever it is over.</summary>
    public static bool IsHeld { get; private set; }
    public static bool WentDown => downFrame == Engine.FrameCount;
    public static bool WentUp => upFrame == Engine.FrameCount;

    /// <summary>The hand may be on its way to something: what comes to that place now would get its click.</summary>
    public static bool IsAiming => IsMoving && Engine.RealTime - setOffAt < LongestWay;

    /// <summary>Seconds since the pointer has moved.</summary>
    public static double AtRest => Engine.RealTime - movedAt ?? double.PositiveInfinity;

    static bool IsMoving => AtRest < AimingSeconds;

    /// <summary>The drag threshold in whole pixels.</summary>
    public static int DragThreshold => (int)MathF.Round(DragDistance * CanvasRoot.ScaleFactor);

    /// <summary>The control that was chosen last and gets the keys.</summary>
    public static SceneObject? Selected => selected.Alive();

    /// <summary>Whether the pointer has entered the object and not left it since.</summary>
    public static bool HasEntered(SceneObject target) => inside.Contains(target);

    /// <summary>The hand is on it or may be on its way: if it left now, what lies below would get the click.</summary>
    public static bool MayClick(SceneObject target) => IsAiming || HasEntered(target);

    /// <summary>Takes one event of the window, at a place in screen pixels from the bottom left.</summary>
    public static void Feed(PointerAction action, Vector2 position, int button = 0, Vector2 wheel = default)
    {
        if (button < 0 || button >= presses.Length || !float.IsFinite(position.X + position.Y)) return;
        if (action == PointerAction.LetGo)
        {
            if (IsHeld) NotePrimary(false);
            foreach (var press in presses) Cancel(press);
            return;
        }
        if (Engine.IsFocused && Engine.RealTime - seenAt >= ScreenSeconds) woken = (Engine.RealTime, Primary.Position);
        seenAt = action == PointerAction.Leave ? null : Engine.RealTime;
        // A release outside the window may have been lost.
        if (action == PointerAction.Down) Cancel(presses[button]);
        if (position != Primary.Position)
        {
            if (!IsMoving) setOffAt = Engine.RealTime;
            movedAt = Engine.RealTime;
        }
        var hit = action == PointerAction.Leave ? null : HitTest.Top(position);
        foreach (var press in presses)
        {
            press.Delta = position - press.Position;
            press.Position = position;
            press.Hit = hit;
        }
        Hover(hit);
        if (button == 0 && action is PointerAction.Down or PointerAction.Up) NotePrimary(action == PointerAction.Down);
        switch (action)
        {
            case PointerAction.Move: Drag(); break;
            case PointerAction.Down: Down(presses[button]); break;
            case PointerAction.Up: Up(presses[button]); break;
            case PointerAction.Wheel:
                Primary.Wheel = wheel;
                Notify<IPointerWheel>(Taker<IPointerWheel>(hit), static (c, e) => c.OnPointerWheel(e));
                break;
        }
    }

    /// <summary>The hand has come here with a press that nobody has taken.</summary>
    public static bool TakePress(SceneObject taker)
    {
        if (!IsHeld || Primary is not { Pressed: null, Dragged: null }) return false;
        Primary.Pressed = Primary.Dragged = taker;
        return true;
    }

    /// <summary>Makes an object the chosen control, or none. Ignored while a change is under way.</summary>
    public static void Select(SceneObject? target)
    {
        if (isSelecting || target == Selected) return;
        isSelecting = true;
        Notify<IPointerDeselect>(Selected, static (c, e) => c.OnPointerDeselect(e));
        selected = target;
        Notify<IPointerSelect>(Selected, static (c, e) => c.OnPointerSelect(e));
        isSelecting = false;
    }

    /// <summary>Return was pressed: whatever is selected takes it.</summary>
    public static void Submit() => Notify<IPointerSubmit>(Selected, static (c, e) => c.OnPointerSubmit(e));

    /// <summary>An arrow key was pressed.</summary>
    public static void MoveSelection(Vector2 direction)
    {
        Primary.Direction = direction;
        Notify<IPointerMove>(Selected, static (c, e) => c.OnPointerMove(e));
    }

    /// <summary>Who would be pressed, where this object is hit.</summary>
    internal static SceneObject? TakerOfPress(SceneObject? hit) =>
        Taker<IPointerDown>(hit) ?? Taker<IPointerClick>(hit);

    internal static bool IsWithin(SceneObject? o, SceneObject other)
    {
        while (o != null && o != other) o = o.Parent;
        return o != null;
    }

    /// <summary>Whoever lights a dark screen by a click has seen nothing yet.</summary>
    internal static bool IsWaking(PointerEvent press) =>
        woken is (var time, var place) && Engine.RealTime - time < WakingSeconds
        && Vector2.Distance(press.Position, place) < DragThreshold;

    /// <summary>The window has got the keys or lost them: somebody is there.</summary>
    internal static void ChangeFocus() => seenAt = null;

    /// <summary>The computer has slept, and its clock stood still.</summary>
    internal static void Sleep(double seconds)
    {
        movedAt -= (float)seconds;
        seenAt -= (float)seconds;
    }

    /// <summary>The engine starts anew, and with it the time.</summary>
    internal static void Forget()
    {
        movedAt = seenAt = null;
        woken = null;
        EarlierClicks.Forget();
    }

    static void NotePrimary(bool isDown)
    {
        IsHeld = isDown;
        if (isDown) downFrame = Engine.FrameCount;
        else upFrame = Engine.FrameCount;
    }

    static void Down(PointerEvent press)
    {
        if (press == Primary) EarlierClicks.Compare(press);
        press.PressPosition = press.Position;
        press.Delta = default;
        press.Pressed = Taker<IPointerDown>(press.Hit);
        if (press == Primary)
        {
            clickable = Taker<IPointerClick>(press.Hit);
            press.Pressed ??= clickable;
            press.Dragged = Taker<IPointerDrag>(press.Hit);
            // A press that nobody takes leaves a field its keys, and so does the second half of a double click.
            if (press is { Pressed: not null, IsSecondHalf: false } && Taker<IPointerSelect>(press.Hit) != Selected)
                Select(null);
            Notify<IPointerPrepareDrag>(press.Dragged, static (c, e) => c.OnPointerPrepareDrag(e));
            if (press.Pressed == null) clickable = null;
        }
        Notify<IPointerDown>(press.Pressed, static (c, e) => c.OnPointerDown(e), press);
    }

    static void Drag()
    {
        var press = Primary;
        if (press.Dragged == null) return;
        if (!press.Dragged.IsAlive)
        {
            press.Dragged = null;
            press.IsDragging = false;
            return;
        }
        if (!press.IsDragging)
        {
            var distance = Vector2.Distance(press.Position, press.PressPosition);
            if (press.Dragged.Get<IImmediateDrag>() != null ? distance <= 0 : (int)distance <= DragThreshold) return;
            press.IsDragging = true;
            if (press.Pressed != press.Dragged) Release(press);
            Notify<IPointerBeginDrag>(press.Dragged, static (c, e) => c.OnPointerBeginDrag(e));
        }
        Notify<IPointerDrag>(press.Dragged, static (c, e) => c.OnPointerDrag(e));
    }

    static void Up(PointerEvent press)
    {
        var clicked =
            press == Primary && !press.IsDragging && clickable != null && Taker<IPointerClick>(press.Hit) == clickable
                ? clickable
                : null;
        // One that nobody has released was no click, and the next press is no second half of it.
        if (press == Primary && !press.IsCancelled) EarlierClicks.Add(press);
        Release(press);
        if (press != Primary) return;
        clickable = null;
        Notify<IPointerClick>(clicked, static (c, e) => c.OnPointerClick(e));
        if (press.IsDragging)
        {
            Notify<IPointerDrop>(Taker<IPointerDrop>(press.Hit), static (c, e) => c.OnPointerDrop(e));
            Notify<IPointerEndDrag>(press.Dragged, static (c, e) => c.OnPointerEndDrag(e));
        }
        press.IsDragging = false;
        press.Dragged = null;
        // A key that presses the same button next is none.
        press.IsRepeated = press.IsSecondHalf = press.IsWaking = false;
    }

    /// <summary>
    /// Ends a press that nobody has released. The pointer leaves everything first, so that nothing counts as clicked.
    /// </summary>
    static void Cancel(PointerEvent press)
    {
        if (press is { Pressed: null, Dragged: null }) return;
        press.IsCancelled = true;
        press.Hit = null;
        Hover(null);
        Up(press);
        press.IsCancelled = false;
    }

    static void Release(PointerEvent press)
    {
        Notify<IPointerUp>(press.Pressed, static (c, e) => c.OnPointerUp(e), press);
        press.Pressed = null;
    }

    static void Hover(SceneObject? hit)
    {
        for (var i = 0; i < inside.Count; i++)
        {
            var left = inside[i];
            if (left.IsAlive && IsWithin(hit, left)) continue;
            inside.RemoveAt(i--);
            Notify<IPointerExit>(left, static (c, e) => c.OnPointerExit(e));
        }
        var known = inside.Count;
        for (var at = hit; at != null; at = at.Parent)
            if (inside.IndexOf(at, 0, known) < 0)
                inside.Add(at);
        var entered = inside.Count;
        for (var i = known; i < entered && i < inside.Count; i++)
            Notify<IPointerEnter>(inside[i], static (c, e) => c.OnPointerEnter(e));
    }

    /// <summary>The nearest object, from this one upwards, with a running component for the notice.</summary>
    internal static SceneObject? Taker<T>(SceneObject? from) where T : class
    {
        for (var at = from; at != null; at = at.Parent)
            foreach (var component in at.ComponentArray)
                if (component is T && component.IsRunning)
                    return at;
        return null;
    }

    static void Notify<T>(SceneObject? target, Action<T, PointerEvent> call, PointerEvent? e = null) where T : class
    {
        if (target is not { IsAlive: true }) return;
        foreach (var component in target.ComponentArray)
        {
            if (component is not T taker || !component.IsRunning) continue;
            try
            {
                call(taker, e ?? Primary);
            }
            catch (Exception failure)
            {
                component.Report(failure, typeof(T).Name);
            }
        }
    }
}
