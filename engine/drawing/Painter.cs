namespace Vaelo;

/// <summary>
/// What a graphic paints with: a canvas in its own units, from the top left of its rectangle, y downwards.
/// </summary>
public sealed class Painter
{
    /// <summary>Further than anything reaches that is drawn.</summary>
    internal static readonly SKRect Everything = new(-8192, -8192, 8192, 8192);

    static readonly SKPictureRecorder recorder = new();

    readonly SKPaint paint = new() { IsAntialias = true };

    Painter(SKCanvas canvas, Vector2 size, float scale)
    {
        Canvas = canvas;
        Rect = new(0, 0, size.X, size.Y);
        Scale = scale;
    }

    public SKCanvas Canvas { get; }

    /// <summary>The graphic's rectangle, which begins at (0, 0).</summary>
    public Rect Rect { get; }

    /// <summary>Pixels per unit, for whoever prepares a picture of the right size.</summary>
    public float Scale { get; }

    public void RoundRect(Rect rect, float radius, Color color)
    {
        if (rect.Width <= 0 || rect.Height <= 0) return;
        radius = Math.Clamp(radius, 0, Math.Min(rect.Width, rect.Height) / 2);
        Canvas.DrawRoundRect(rect, radius, radius, Fill(color));
    }

    /// <summary>The line lies inside the rectangle.</summary>
    public void RoundRectLine(Rect rect, float radius, float width, Color color)
    {
        var middle = rect.Grow(-width / 2);
        if (middle.Width <= 0 || middle.Height <= 0) return;
        radius = Math.Clamp(radius - width / 2, 0, Math.Min(middle.Width, middle.Height) / 2);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = width;
        Canvas.DrawRoundRect(middle, radius, radius, Fill(color));
        paint.Style = SKPaintStyle.Fill;
    }

    public void Circle(float x, float y, float radius, Color color) => Canvas.DrawCircle(x, y, radius, Fill(color));

    /// <summary>A soft shadow; sigma is half of what designers call blur.</summary>
    public void Shadow(Rect rect, float radius, float sigma, Color color)
    {
        if (rect.Width <= 0 || rect.Height <= 0) return;
        radius = Math.Clamp(radius, 0, Math.Min(rect.Width, rect.Height) / 2);
        SoftShadow.Draw(Canvas, rect, radius, sigma, color);
    }

    /// <summary>
    /// A block with a thick lower edge. Face and light line are whole rounded rectangles laid over each other, which
    /// looks the same as cutting them out and is much faster to draw than a clip.
    /// </summary>
    public void Block(Rect rect, float radius, float edge, Color face, Color edgeColor, float light = 0,
        float lightHeight = 5)
    {
        RoundRect(rect, radius, edgeColor);
        var top = rect with { Height = rect.Height - edge };
        if (light > 0)
        {
            RoundRect(top, radius, Color.Lerp(face, Color.White.WithAlpha(face.A), light));
            top = new(top.X, top.Y + lightHeight, top.Width, top.Height - lightHeight);
        }
        RoundRect(top, radius, face);
    }

    internal static SKPicture Record(Graphic graphic, Vector2 size, float scale, Action<Painter> draw)
    {
        // With the tree the picture knows afterwards what it really covers.
        var canvas = recorder.BeginRecording(Everything, true);
        try
        {
            if (size is { X: > 0, Y: > 0 }) draw(new Painter(canvas, size, scale));
        }
        catch (Exception e)
        {
            graphic.Report(e, "painting");
        }
        return recorder.EndRecording();
    }

    SKPaint Fill(Color color)
    {
        paint.ColorF = color;
        return paint;
    }
}

static class Matrices
{
    public static SKMatrix ToSkia(this in Matrix3x2 m) => new(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);

    public static Matrix3x2 ToNumerics(this in SKMatrix m) =>
        new(m.ScaleX, m.SkewY, m.SkewX, m.ScaleY, m.TransX, m.TransY);
}
