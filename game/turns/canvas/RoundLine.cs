namespace Pictaro.Turns;

/// <summary>Lines that look like those of the pen, for what is only shown and not drawn.</summary>
static class RoundLine
{
    public static void Line(this Painter p, SKPathBuilder way, float width, Color color)
    {
        using var path = way.Snapshot();
        using var paint = new SKPaint
        {
            IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = width, StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round, ColorF = color,
        };
        p.Canvas.DrawPath(path, paint);
    }
}
