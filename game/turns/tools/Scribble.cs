namespace Pictaro.Turns;

/// <summary>
/// The closed tool panel: an empty tray with a line in the colour and width that the next stroke will have.
/// </summary>
sealed class Scribble : StyledGraphic
{
    float width;

    public float Width { get => width; set => Set(ref width, value); }

    protected override void Paint(Painter p)
    {
        const float edge = 10;
        p.RoundRect(p.Rect, Theme.CardRadius, Theme.WellEdge);
        p.RoundRect(new(0, edge, p.Rect.Width, p.Rect.Height - edge), Theme.CardRadius, Theme.Empty);

        // The wider the line, the flatter its waves, so that it never leaves the tray.
        var (middle, swing) = (edge + (p.Rect.Height - edge) / 2, 34 - width / 5);
        using var line = new SKPathBuilder();
        line.MoveTo(104, middle + swing);
        for (var i = 0; i < 4; i++)
        {
            var x = 104 + i * 160;
            line.CubicTo(x + 50, middle - swing * 1.6f, x + 70, middle - swing * 2, x + 92, middle - swing * 0.4f);
            line.CubicTo(x + 110, middle + swing * 1.4f, x + 130, middle + swing * 2, x + 160, middle + swing * 0.6f);
        }
        line.CubicTo(790, middle - swing, 830, middle - swing * 0.2f, 900, middle - swing * 0.4f);
        p.Line(line, width, Color);
    }
}
