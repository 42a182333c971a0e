namespace Corvane.Ui;

/// <summary>Shapes of the toy box that a painter does not know by itself.</summary>
static class Shapes
{
    public static void Ellipse(this Painter p, Rect rect, Color color)
    {
        using var paint = Fill(color);
        p.Canvas.DrawOval(rect, paint);
    }

    /// <summary>A triangle that stands on its long side, with round corners, within the rectangle.</summary>
    public static void Triangle(this Painter p, Rect rect, float radius, Color color)
    {
        using var path = new SKPathBuilder();
        var corners = new[]
        {
            new SKPoint(rect.X, rect.YMax),
            new SKPoint(rect.Center.X, rect.Y),
            new SKPoint(rect.XMax, rect.YMax),
        };
        path.MoveTo(Between(corners[2], corners[0]));
        for (var i = 0; i < 3; i++) path.ArcTo(corners[i], Between(corners[i], corners[(i + 1) % 3]), radius);
        path.Close();
        using var shape = path.Detach();
        using var paint = Fill(color);
        p.Canvas.DrawPath(shape, paint);
    }

    static SKPoint Between(SKPoint a, SKPoint b) => new((a.X + b.X) / 2, (a.Y + b.Y) / 2);

    static SKPaint Fill(Color color) => new() { IsAntialias = true, ColorF = color };
}
