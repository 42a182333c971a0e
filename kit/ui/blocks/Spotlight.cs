namespace Corvane.Ui;

/// <summary>A scrim with a hole round one thing, which alone can be pressed, and a pointer that bobs above it.</summary>
public sealed class Spotlight : StyledGraphic
{
    const float Margin = 10, HoleRadius = 42, LineWidth = 8, Bob = 24, PointerGap = 20;

    SceneObject? target;
    Rect hole;
    float time;

    public CvImage Pointer { get; internal set; } = null!;

    /// <summary>Nothing darkens everything.</summary>
    public SceneObject? Target
    {
        get => target;
        set
        {
            target = value;
            Pointer.Object.Active = value != null;
            Follow();
        }
    }

    public override bool Hit(Vector2 local) => base.Hit(local) && !hole.Contains(new(local.X - Box.Rect.X, Box.Rect.YMax - local.Y));

    protected override void Update()
    {
        Follow();
        if (target == null) return;
        time += Engine.DeltaTime;
        // Down and up again in one round.
        var part = time / Motion.Pointer.Seconds % 1 * 2;
        var bob = Bob * Motion.Pointer.Ease.At(part > 1 ? 2 - part : part);
        Pointer.At(hole.Center.X - Pointer.Box.Width / 2, hole.Y - PointerGap - Pointer.Box.Height - bob);
    }

    protected override void Paint(Painter p)
    {
        if (target != null)
        {
            p.Canvas.Save();
            using var round = new SKRoundRect(hole, HoleRadius);
            p.Canvas.ClipRoundRect(round, SKClipOperation.Difference, true);
        }
        p.RoundRect(p.Rect, 0, Theme.Scrim);
        if (target == null) return;
        p.Canvas.Restore();
        p.RoundRectLine(hole.Grow(LineWidth), HoleRadius + LineWidth, LineWidth, Theme.White);
    }

    /// <summary>The thing may move, or be laid out only now.</summary>
    void Follow()
    {
        target = target.Alive();
        if (target == null) return;
        var there = target.Box.GetWorldRect();
        Set(ref hole, there.Move(CanvasRoot.Width / 2, CanvasRoot.Height / 2).Grow(Margin));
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
