namespace Corvane.Ui;

/// <summary>
/// A full page in one strong colour with the big shapes of the toy box and a floor to stand on: covers, loading, login.
/// </summary>
public sealed class Backdrop : StyledGraphic, IGround
{
    Tone tone = Tone.Sun;
    float floor = 1640;

    public Tone Tone { get => tone; set => Set(ref tone, value); }

    /// <summary>Where the floor begins, from the top.</summary>
    public float FloorY { get => floor; set => Set(ref floor, value); }

    Color? IGround.InkFor(bool soft) => tone.Text;

    protected override void Paint(Painter p)
    {
        var shapes = Theme.Backdrop(tone);
        p.RoundRect(p.Rect, 0, tone.Face);
        p.Circle(110, 290, 190, shapes);
        Square(p, new(800, 70, 340, 340), 14, shapes);
        Square(p, new(-80, 1130, 330, 330), -12, shapes);
        p.Triangle(new(650, 1036, 560, 458), 44, shapes);
        p.RoundRect(new(0, floor, p.Rect.Width, p.Rect.Height - floor), 0, Theme.Floor(tone));
    }

    static void Square(Painter p, Rect rect, float degrees, Color color)
    {
        using var turned = new SKAutoCanvasRestore(p.Canvas);
        p.Canvas.RotateDegrees(degrees, rect.Center.X, rect.Center.Y);
        p.RoundRect(rect, 56, color);
    }
}

/// <summary>The shadow on which the mascot stands.</summary>
public sealed class FloorShadow : Graphic
{
    protected override void Paint(Painter p) => p.Ellipse(p.Rect, Color);
}

public static partial class Blocks
{
    public static Backdrop Backdrop(this INode parent, string name, Tone tone, float floorY = 1640)
    {
        var backdrop = new SceneObject(name, parent.Inside).Fill().Add<Backdrop>();
        (backdrop.Tone, backdrop.FloorY) = (tone, floorY);
        return backdrop;
    }

    /// <summary>The mascot on a floor. The pose is "wave", "point", "cheer", "think" or "oops".</summary>
    public static CvImage Mascot(this INode parent, string name, string pose, float size, float x, float floorY)
    {
        var shadow = new SceneObject(name + "Shadow", parent.Inside).Add<FloorShadow>();
        shadow.Color = Theme.FloorShadow;
        shadow.BlocksPointer = false;
        shadow.At(x - 0.28f * size, floorY - 0.04f * size, 0.56f * size, 0.08f * size);
        return parent.Image(name, "mascot-" + pose, size, size).At(x - size / 2, floorY - 0.95f * size);
    }
}
