namespace Corvane.Ui;

/// <summary>The point of a speech bubble or tooltip. It points down; turn the box for other ways.</summary>
public sealed class Tail : Graphic
{
    protected override void Paint(Painter p)
    {
        using var path = new SKPathBuilder();
        path.MoveTo(0, 0);
        path.ArcTo(new SKPoint(p.Rect.Width / 2, p.Rect.Height), new SKPoint(p.Rect.Width, 0), 8);
        path.LineTo(p.Rect.Width, 0);
        path.Close();
        using var shape = path.Detach();
        using var paint = new SKPaint { IsAntialias = true, ColorF = Color };
        p.Canvas.DrawPath(shape, paint);
    }
}
