/*
 * Draws a stored picture as if by hand, point by point. Begin parses the strokes and starts a
 * tween over their total number of points; on its way the tween calls Show, which stores how many
 * points are visible, and Paint spends that number on the strokes in their order.
 */
using System.Globalization;

namespace Corvane.Ads;

/// <summary>One of the game's own drawings, coming into being stroke by stroke.</summary>
sealed class GrowingDrawing : Graphic
{
    const float PaperWidth = 1080;

    readonly List<(SKPoint[] Points, float Width, Color Color)> strokes = [];
    int shownPoints;

    /// <summary>The file has lines like "pen 30 #000000", each followed by strokes like "152,801 144,794".</summary>
    public void Begin(string name, float seconds)
    {
        var (width, color) = (0f, Color.White);
        foreach (var line in (Assets.Text($"drawings/{name}.strokes") ?? "").Split('\n'))
        {
            var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            // A pen line holds for the strokes after it, until the next one. Blank lines give no
            // words and are skipped.
            if (words is ["pen", var size, var ink]) (width, color) = (Number(size), Color.Parse(ink));
            else if (words.Length > 0) strokes.Add(([.. words.Select(Point)], width, color));
        }
        BlocksPointer = false;
        // Time is shared out by points, not by strokes: 300 points in 2 seconds appear at 150 a
        // second.
        Tween.Float(0, strokes.Sum(stroke => stroke.Points.Length), seconds, Show, Object).With(Ease.Linear);
    }

    protected override void Paint(Painter p)
    {
        p.Canvas.Scale(p.Rect.Width / PaperWidth);
        using var pen = new SKPaint { IsAntialias = true, IsStroke = true };
        pen.StrokeCap = SKStrokeCap.Round;
        pen.StrokeJoin = SKStrokeJoin.Round;
        var left = shownPoints;
        foreach (var (points, width, color) in strokes)
        {
            if (left <= 0) break;
            pen.StrokeWidth = width;
            pen.Color = (SKColor)color;
            using var line = new SKPathBuilder();
            // The first point twice, so that a single one is a dot.
            line.AddPoly([points[0], .. points.Take(left)], close: false);
            using var path = line.Detach();
            p.Canvas.DrawPath(path, pen);
            left -= points.Length;
        }
    }

    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    static SKPoint Point(string text) =>
        new(Number(text[..text.IndexOf(',')]), Number(text[(text.IndexOf(',') + 1)..]));

    void Show(float points)
    {
        // Rounded up, so that 0.2 already shows the first point.
        shownPoints = (int)MathF.Ceiling(points);
        Changed();
    }
}
