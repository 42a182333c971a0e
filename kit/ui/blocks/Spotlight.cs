namespace Corvane.Ui;

/// <summary>A scrim with a hole round one thing, and a pointer that bobs beside it.</summary>
public sealed class Spotlight : StyledGraphic
{
    const float Margin = 10, HoleRadius = 42, LineWidth = 8, Bob = 24, PointerGap = 20;

    SceneObject? target;
    Rect hole;
    float time;

    public CvImage Pointer { get; internal set; } = null!;

    /// <summary>The thing in the hole can be pressed; all else cannot.</summary>
    public bool IsOpen { get; set; } = true;

    /// <summary>
    /// Degrees, counter-clockwise. The pointer comes from above, unless there is no room; turned by 90 it comes from
    /// the left.
    /// </summary>
    public float PointerTurn { get; set; }

    /// <summary>Moves the pointer away from its place, to the right and upwards.</summary>
    public Vector2 PointerOffset { get; set; }

    /// <summary>The hole, measured from the scrim's top left corner. Empty without a target.</summary>
    public Rect Hole => hole;

    /// <summary>The hole with the room in which the pointer bobs, if it is shown.</summary>
    public Rect Taken
    {
        get
        {
            if (!Pointer.Object.Active) return hole;
            var away = From(Turn) * (PointerGap + Pointer.Box.Height + Bob);
            return Rect.Between(Vector2.Min(hole.Min, hole.Min + away), Vector2.Max(hole.Max, hole.Max + away));
        }
    }

    /// <summary>Nothing darkens everything.</summary>
    public SceneObject? Target
    {
        get => target;
        set
        {
            target = value;
            Pointer.Object.Active = value != null;
            if (value == null) Set(ref hole, default);
            else Follow();
        }
    }

    public override bool Hit(Vector2 local) => base.Hit(local) && !(IsOpen && IsInHole(local));

    /// <summary>A place of the screen in pixels.</summary>
    public bool IsOnTarget(Vector2 screen) => IsInHole(Box.ToLocal(screen));

    protected override void Update()
    {
        Follow();
        if (target == null || !Pointer.Object.Active) return;
        time += Engine.DeltaTime;
        // Away and back again in one round.
        var part = time / Motion.Pointer.Seconds % 1 * 2;
        Point(Bob * Motion.Pointer.Ease.At(part > 1 ? 2 - part : part));
    }

    protected override void Paint(Painter p)
    {
        // It stays where it was when the thing has gone.
        var hasHole = hole.Width > 0;
        if (hasHole)
        {
            p.Canvas.Save();
            using var round = new SKRoundRect(hole, HoleRadius);
            p.Canvas.ClipRoundRect(round, SKClipOperation.Difference, true);
        }
        p.RoundRect(p.Rect, 0, Theme.Scrim);
        if (!hasHole) return;
        p.Canvas.Restore();
        p.RoundRectLine(hole.Grow(LineWidth), HoleRadius + LineWidth, LineWidth, Theme.White);
    }

    bool IsInHole(Vector2 local) => hole.Contains(new(local.X - Box.Rect.X, Box.Rect.YMax - local.Y));

    float Turn => PointerTurn == 0 && hole.Y < Pointer.Box.Height + PointerGap + Bob ? 180 : PointerTurn;

    /// <summary>
    /// Where the pointer stands, seen from the thing, with y downwards: above it when it is not turned.
    /// </summary>
    static Vector2 From(float turn)
    {
        var (sin, cos) = MathF.SinCos(turn * MathF.PI / 180);
        return new(-sin, -cos);
    }

    void Point(float distance)
    {
        var (size, from) = (Pointer.Box.Size, From(Turn));
        var reach = MathF.Abs(from.X) * hole.Width / 2 + MathF.Abs(from.Y) * hole.Height / 2 + PointerGap
            + size.Y / 2 + distance;
        Pointer.Box.Rotation = Turn;
        Pointer.At(hole.Center.X + from.X * reach + PointerOffset.X - size.X / 2,
            hole.Center.Y + from.Y * reach - PointerOffset.Y - size.Y / 2);
    }

    /// <summary>The thing may move, or be laid out only now.</summary>
    void Follow()
    {
        target = target.Alive();
        if (target == null) return;
        var (own, there) = (Box.Rect, Box.RectOf(target.Box));
        Set(ref hole, new Rect(there.X - own.X, own.YMax - there.YMax, there.Width, there.Height).Grow(Margin));
    }
}

public static partial class Blocks
{
    public static Spotlight Spotlight(this INode parent, string name, SceneObject? target)
    {
        var light = new SceneObject(name, parent.Inside).Fill().Add<Spotlight>();
        light.Pointer = light.Image("Pointer", "pointer", 140, 140);
        light.Target = target;
        return light;
    }
}
