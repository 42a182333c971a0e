namespace Vaelo;

/// <summary>Stops the pointer over a rectangle without being seen.</summary>
public class HitArea : Graphic
{
    protected override void Paint(Painter p) { }
}

/// <summary>
/// Moves a content that is larger than the object's box: by dragging, with momentum and ends that give way a little,
/// and by the wheel. What stands out of the box is cut off.
/// </summary>
public class ScrollView
    : Component, IPointerPrepareDrag, IPointerBeginDrag, IPointerDrag, IPointerEndDrag, IPointerWheel
{
    /// <summary>What is left of the speed after a second.</summary>
    const float Deceleration = 0.135f;
    const float SpringBack = 15;
    const float WheelStep = 160;
    const float Rest = 10;

    /// <summary>Too fast for a player to aim at something.</summary>
    const float Fast = 400;

    /// <summary>Seconds in which nobody sees where things in the list have come to lie, and presses there.</summary>
    const double Reaction = 0.2;

    Vector2 position;
    Vector2 velocity;
    Vector2 wheelLeft;
    Vector2 dragStart;
    Vector2 dragPointer;
    Vector2 placed;
    Vector2 before;
    bool isDragged;
    double wasFast = double.NegativeInfinity, changedAt;
    SceneObject? changed;
    ScrollView? outer;

    /// <summary>
    /// What is moved; an object below this one. It should be anchored to the top left, so that it grows away from
    /// there.
    /// </summary>
    public SceneObject? Content { get; set; }
    public bool Horizontal { get; set; }
    public bool Vertical { get; set; } = true;

    /// <summary>Whether the content can be pulled over its ends and springs back.</summary>
    public bool IsElastic { get; set; } = true;

    /// <summary>Canvas units a second.</summary>
    public Vector2 Velocity { get => velocity; set => velocity = value; }

    public event Action<Vector2>? Scrolled;
    public event Action? DragEnded;

    /// <summary>0 to 1 from the left and from the bottom: (0, 1) shows the upper left end.</summary>
    public Vector2 NormalizedPosition
    {
        get
        {
            if (!TryMeasure(out var content, out var hidden)) return new(0, 1);
            var low = Box.Rect.Min - content.Min;
            return new(hidden.X > 0 ? Math.Clamp(low.X / hidden.X, 0, 1) : 0,
                hidden.Y > 0 ? Math.Clamp(low.Y / hidden.Y, 0, 1) : 1);
        }
        set
        {
            if (!TryMeasure(out var content, out var hidden)) return;
            var wanted = Box.Rect.Min - value * Vector2.Max(hidden, Vector2.Zero);
            // What is too small to scroll stays at the upper left.
            if (hidden.X <= 0) wanted.X = Box.Rect.X;
            if (hidden.Y <= 0) wanted.Y = Box.Rect.YMax - content.Height;
            velocity = wheelLeft = default;
            Put(Content!.Box.Position + (wanted - content.Min) * Free);
        }
    }

    Vector2 Free => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    /// <summary>Scrolls just as far as needed to show an object below the content, with a margin.</summary>
    public void Show(SceneObject target, float margin = 24)
    {
        if (!TryMeasure(out _, out _)) return;
        var seen = Box.Rect.Grow(-margin);
        var wanted = Box.RectOf(target.Box);
        var move = Vector2.Max(seen.Min - wanted.Min, Vector2.Zero) + Vector2.Min(seen.Max - wanted.Max, Vector2.Zero);
        velocity = wheelLeft = default;
        Put(WithinEnds(Content!.Box.Position + move * Free));
    }

    /// <summary>Things in this part of it have come or gone, and others lie where they were.</summary>
    public void OnMovedIn(SceneObject part) => (changed, changedAt) = (part, Engine.GameTime);

    public void OnPointerPrepareDrag(PointerEvent e)
    {
        var (stopped, changedFor) = (Engine.GameTime - wasFast, Engine.GameTime - changedAt);
        var isChanged = changedFor < Reaction && changed != null && PointerInput.IsWithin(e.Hit, changed);
        // Whoever stops a list in its course did not mean what happens to lie there.
        if (isChanged || stopped < Reaction) e.Pressed = null;
        velocity = wheelLeft = default;
    }

    public void OnPointerBeginDrag(PointerEvent e)
    {
        // A row in a page leaves the drags across its way to the page.
        var way = Vector2.Abs(e.Position - e.PressPosition);
        outer = Horizontal != Vertical && way.X > way.Y != Horizontal ? Object.Parent?.GetAbove<ScrollView>() : null;
        outer?.OnPointerBeginDrag(e);
        if (outer != null || Content is not { IsAlive: true }) return;
        isDragged = true;
        dragPointer = Box.ToLocal(e.Position);
        dragStart = Adopt();
    }

    public void OnPointerDrag(PointerEvent e)
    {
        outer?.OnPointerDrag(e);
        if (!isDragged || Content is not { IsAlive: true }) return;
        var wanted = dragStart + (Box.ToLocal(e.Position) - dragPointer) * Free;
        var over = Overshoot(wanted);
        // The further it is pulled over the end, the less it follows.
        Put(wanted + over - (IsElastic ? new Vector2(Give(over.X, Box.Width), Give(over.Y, Box.Height)) : default));
    }

    public void OnPointerEndDrag(PointerEvent e)
    {
        outer?.OnPointerEndDrag(e);
        outer = null;
        if (!isDragged) return;
        isDragged = false;
        DragEnded?.Invoke();
    }

    public void OnPointerWheel(PointerEvent e)
    {
        var turn = e.Wheel;
        // Two fingers never move quite straight.
        if (!Vertical && MathF.Abs(turn.X) <= MathF.Abs(turn.Y))
        {
            if (Object.Parent?.GetAbove<ScrollView>() is { Vertical: true } page)
            {
                page.OnPointerWheel(e);
                return;
            }
            turn = new(-turn.Y, 0);
        }
        velocity = default; // a list that was thrown goes where the wheel turns it
        wheelLeft += new Vector2(-turn.X, -turn.Y) * WheelStep * Free;
    }

    protected override void Created()
    {
        if (Object.Get<Clip>() == null) Object.Add<Clip>();
        if (Object.Get<Graphic>() == null) Object.Add<HitArea>();
    }

    protected override void OnDisabled()
    {
        isDragged = false;
        velocity = wheelLeft = default;
    }

    protected override void LateUpdate()
    {
        var time = Engine.DeltaTime;
        if (time <= 0 || Content is not { IsAlive: true }) return;
        var now = Adopt();
        if (isDragged)
        {
            // Smoothed, so that a finger that rests before it lets go throws nothing.
            velocity = Vector2.Lerp(velocity, (now - before) / time, Math.Min(1, time * 10));
        }
        else if (wheelLeft != default)
        {
            var step = wheelLeft.LengthSquared() < 1 ? wheelLeft : wheelLeft * (1 - MathF.Exp(-time * 14));
            wheelLeft -= step;
            // The wheel stops at the end; it does not pull.
            if (Overshoot(now + step) != default) wheelLeft = default;
            Put(WithinEnds(now + step));
        }
        else
        {
            Coast(now, time);
        }
        // Also when somebody else moves it, as a row that slides to its next card.
        if (Vector2.Distance(position, before) > Fast * time) wasFast = Engine.GameTime;
        before = position;
    }

    void Coast(Vector2 now, float time)
    {
        var over = Overshoot(now);
        if (velocity == default && over == default) return;
        velocity *= MathF.Pow(Deceleration, time);
        if (over.X != 0) velocity.X = 0;
        if (over.Y != 0) velocity.Y = 0;
        if (velocity.Length() < Rest) velocity = default;
        var next = now + velocity * time;
        if (!IsElastic) next = WithinEnds(next);
        else if (over.Length() < 0.5f) next += over;
        else next += over * (1 - MathF.Exp(-time * SpringBack));
        Put(next);
    }

    /// <summary>Where the content is; somebody else may have moved it since.</summary>
    Vector2 Adopt()
    {
        var now = Content!.Box.Position;
        if (now != placed) position = placed = now;
        return position;
    }

    /// <summary>On whole pixels, so that edges and letters stay sharp while they move.</summary>
    void Put(Vector2 wanted)
    {
        position = wanted;
        var scale = CanvasRoot.ScaleFactor;
        var next = new Vector2(MathF.Round(wanted.X * scale), MathF.Round(wanted.Y * scale)) / scale;
        if (next == Content!.Box.Position) return;
        Content.Box.Position = placed = next;
        Scrolled?.Invoke(NormalizedPosition);
    }

    Vector2 WithinEnds(Vector2 wanted) => wanted + Overshoot(wanted);

    /// <summary>
    /// How far the content at this position would have to move to cover the box again, or to lie at its upper left when
    /// it is smaller.
    /// </summary>
    Vector2 Overshoot(Vector2 at)
    {
        if (!TryMeasure(out var content, out var hidden)) return default;
        var shift = at - Content!.Box.Position;
        content = content.Move(shift.X, shift.Y);
        var box = Box.Rect;
        var x = hidden.X <= 0 || content.X > box.X ? box.X - content.X : Math.Max(0, box.XMax - content.XMax);
        var y = hidden.Y <= 0 || content.YMax < box.YMax ? box.YMax - content.YMax : Math.Min(0, box.Y - content.Y);
        return new Vector2(MathF.Abs(x) < 0.01f ? 0 : x, MathF.Abs(y) < 0.01f ? 0 : y) * Free;
    }

    static float Give(float over, float size) =>
        size <= 0 ? 0 : (1 - 1 / (MathF.Abs(over) * 0.55f / size + 1)) * size * MathF.Sign(over);

    bool TryMeasure(out Rect content, out Vector2 hidden)
    {
        content = default;
        hidden = default;
        if (Content is not { IsAlive: true }) return false;
        content = Box.RectOf(Content.Box);
        hidden = content.Size - Box.Size;
        return true;
    }
}
