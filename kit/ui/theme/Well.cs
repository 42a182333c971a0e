namespace Corvane.Ui;

/// <summary>
/// Something sunken: a dark shape whose upper edge is darker still. Its colour is that of the ground inside.
/// </summary>
public sealed class Well : StyledGraphic
{
    Color edgeColor = Theme.WellEdge;
    float depth = 8;
    float radius = Theme.BlockRadius;

    public Color EdgeColor { get => edgeColor; set => Set(ref edgeColor, value); }

    /// <summary>The height of the upper edge.</summary>
    public float Depth { get => depth; set => Set(ref depth, value); }

    public float Radius { get => radius; set => Set(ref radius, value); }

    protected override void Paint(Painter p)
    {
        p.RoundRect(p.Rect, radius, edgeColor);
        p.RoundRect(new(0, depth, p.Rect.Width, p.Rect.Height - depth), radius, Color);
    }
}

/// <summary>A flat rounded rectangle in one colour, with or without a line inside its rim.</summary>
public sealed class Panel : StyledGraphic, IGround
{
    float radius;
    float line;
    float inset;
    Color lineColor;

    public float Radius { get => radius; set => Set(ref radius, value); }

    /// <summary>The width of the line; 0 for none.</summary>
    public float Line { get => line; set => Set(ref line, value); }

    public Color LineColor { get => lineColor; set => Set(ref lineColor, value); }

    /// <summary>How far the line lies within the rim.</summary>
    public float LineInset { get => inset; set => Set(ref inset, value); }

    Color? IGround.InkFor(bool soft) =>
        Color.A < 0.5f ? null
        : 0.3f * Color.R + 0.59f * Color.G + 0.11f * Color.B < 0.6f ? Theme.White
        : soft ? Theme.Soft : Theme.Ink;

    protected override void Paint(Painter p)
    {
        if (Color.A > 0) p.RoundRect(p.Rect, radius, Color);
        if (line > 0) p.RoundRectLine(p.Rect.Grow(-inset), radius - inset, line, lineColor);
    }
}
