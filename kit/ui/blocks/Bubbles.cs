namespace Corvane.Ui;

/// <summary>A white bubble in which the mascot speaks.</summary>
public sealed class Speech : Component
{
    public TextGraphic Label { get; internal set; } = null!;
    public TextGraphic? Hint { get; internal set; }
    public Tail Tail { get; internal set; } = null!;

    /// <summary>Who speaks stands below the bubble, this far from its left end.</summary>
    public void PointDown(float x)
    {
        Tail.Color = Tone.White.Edge;
        Tail.Box.Rotation = 0;
        Tail.Pin(Alignment.LowerLeft, x, 50);
    }

    /// <summary>Who speaks stands to the left of the bubble.</summary>
    public void PointLeft()
    {
        Tail.Color = Theme.White;
        Tail.Pin(Alignment.MiddleLeft, -46, -Theme.MediumEdge / 2);
        Tail.Box.Rotation = -90;
    }
}

/// <summary>A dark bubble that explains what it points at.</summary>
public sealed class Tooltip : Component
{
    public TextGraphic Title { get; internal set; } = null!;
    public TextGraphic Label { get; internal set; } = null!;
    public Tail Tail { get; internal set; } = null!;

    /// <summary>
    /// Stands above what it explains, or below it when there is no room, and within the margins of the screen.
    /// </summary>
    public void PointAt(SceneObject target)
    {
        const float gap = 14, tail = 28;
        Layout.RebuildNow(Box);
        var (own, there, canvas) = (Box.Size, target.Box.GetWorldRect(), CanvasRoot.Rect);
        var above = there.Y - gap - tail - own.Y >= canvas.Y + Theme.Margin;
        var x = Math.Clamp(there.Center.X, canvas.X + Theme.Margin + own.X / 2, canvas.XMax - Theme.Margin - own.X / 2);
        var y = above ? there.Y - gap - tail - own.Y / 2 : there.YMax + gap + tail + own.Y / 2;
        Box.WorldPosition = new(x, -y);
        Tail.Pin(above ? Alignment.LowerCenter : Alignment.UpperCenter, there.Center.X - x,
            above ? tail - 2 : 2 - tail);
        Tail.Box.Rotation = above ? 0 : 180;
    }
}

public static partial class Blocks
{
    /// <summary>
    /// As wide as its longer line, at most 484. Call <see cref="Tooltip.PointAt"/> when it is filled.
    /// </summary>
    public static Tooltip Tooltip(this INode parent, string name, string title, string text)
    {
        const float widest = 484, side = 32;
        var column = parent.Column(name, 8, new(side, side, 24, 24));
        var tooltip = column.Object.Add<Tooltip>();
        var ground = column.Object.Add<Panel>();
        (ground.Color, ground.Radius, ground.BlocksPointer) = (Theme.Ink, Theme.BlockRadius, false);
        tooltip.Tail = column.Tail("Tail", Theme.Ink, 56, 28);
        tooltip.Title = column.Text("Title", title, TextSize.Text, Theme.White, Alignment.MiddleLeft, bold: true);
        tooltip.Title.Object.Active = title != "";
        tooltip.Label = column.Paragraph("Text", text, TextSize.Label, Theme.White, Alignment.MiddleLeft);
        var width = MathF.Max(tooltip.Title.PreferredWidth, tooltip.Label.PreferredWidth) + 2 * side;
        column.Hug(height: true);
        return tooltip.Sized(MathF.Min(widest, width), null).Pin(Alignment.MiddleCenter);
    }

    /// <summary>As high as its text. The tail hangs below, near the left end.</summary>
    public static Speech Speech(this INode parent, string name, string text, string hint = "")
    {
        var column = parent.Column(name, 10, new(40, 40, 36, 36 + Theme.MediumEdge));
        var speech = column.Object.Add<Speech>();
        speech.Tail = column.Tail("Tail", Tone.White.Edge, 64, 52);
        speech.PointDown(104);
        var ground = new SceneObject("Ground", column.Object).Fill().Add<Block>();
        (ground.Radius, ground.Edge) = (Theme.CardRadius, Theme.MediumEdge);
        ground.Object.Add<LayoutElement>().IsLeftOut = true;
        speech.Label = column.Paragraph("Text", text, TextSize.Head, align: Alignment.MiddleLeft);
        if (hint != "") speech.Hint = column.Label("Hint", hint, align: Alignment.MiddleLeft);
        column.Hug(height: true);
        return speech.Sized(794, null);
    }

    public static Tail Tail(this INode parent, string name, Color color, float width, float height)
    {
        var tail = new SceneObject(name, parent.Inside).Add<Tail>().Sized(width, height);
        tail.Color = color;
        tail.BlocksPointer = false;
        tail.Object.Add<LayoutElement>().IsLeftOut = true;
        return tail;
    }
}
