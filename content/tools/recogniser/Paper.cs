using Pictaro.Turns;
using Vaelo;

namespace Pictaro.Content.Recogniser;

/// <summary>The solo mode's paper without a screen around it: the same hand, line, ink, crop and shrinking.</summary>
sealed class Paper
{
    /// <summary>How far a pointer gets between two reports.</summary>
    const float PointerStep = 8;

    public static readonly Vector2 Size = SoloPaper.Size;

    readonly RenderTarget picture = new((int)Size.X, (int)Size.Y);
    readonly DrawingPoints line = new();
    readonly SteadyHand hand;
    readonly Ink ink;

    public Paper()
    {
        ink = new(picture);
        hand = new(place => ink.Draw(line.GetInterpolatedPositions(place)));
        picture.Fill(Color.White);
    }

    /// <summary>Lays strokes of any measure on the paper, with this longer side.</summary>
    /// <param name="place">From (0, 0), the top left corner, to (1, 1).</param>
    public static Strokes Place(Strokes strokes, float size, Vector2 place, float pen = SoloPaper.PencilWidth)
    {
        var box = Box(strokes);
        var extent = Vector2.Max(box.Size, new(0.001f));
        var scale = MathF.Min(size / MathF.Max(extent.X, extent.Y), (Size.Y - pen) / extent.Y);
        var corner = (Size - extent * scale) * place;
        return [.. strokes.Select(stroke => stroke.Select(point => corner + (point - box.Min) * scale).ToArray())];
    }

    /// <summary>What the network sees of strokes that have their place.</summary>
    public float[] See(Strokes strokes, float pen = SoloPaper.PencilWidth)
    {
        foreach (var stroke in strokes) Draw(stroke, pen);
        var drawn = Box(strokes);
        var seen = ModelInput.GetAIModelInputArray(picture, drawn);
        picture.Draw(canvas => canvas.Clear(SkiaSharp.SKColors.White), drawn.Grow(pen));
        return seen;
    }

    public static Rect Box(Strokes strokes)
    {
        var points = strokes.SelectMany(stroke => stroke);
        return Rect.Between(points.Aggregate(Vector2.Min), points.Aggregate(Vector2.Max));
    }

    void Draw(Vector2[] stroke, float pen)
    {
        ink.Begin(pen, Color.Black);
        ink.Draw([stroke[0]]);
        line.InitPoints(stroke[0]);
        hand.Begin(stroke[0]);
        for (var i = 1; i < stroke.Length; i++)
        {
            var steps = (int)(Vector2.Distance(stroke[i - 1], stroke[i]) / PointerStep) + 1;
            for (var step = 1; step <= steps; step++)
                hand.Move(Vector2.Lerp(stroke[i - 1], stroke[i], (float)step / steps));
        }
        hand.End(stroke[^1]);
        ink.Draw(line.GetLastPositions());
    }
}
