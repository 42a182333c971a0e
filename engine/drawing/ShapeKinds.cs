namespace Vaelo;

/// <summary>
/// A graphics card needs a program for each kind of shape, and the frame in which the first one appears waits until it
/// is compiled. So one of each kind is painted beforehand, where nobody sees it.
/// </summary>
static class ShapeKinds
{
    /// <summary>Of the square in which there is room for each of them.</summary>
    public const int Side = 512;

    static readonly SKPaint fill = new() { IsAntialias = true };
    static readonly SKPaint half = new() { ColorF = new(1, 1, 1, 0.5f) };
    static readonly SKPaint edge = new() { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 6 };
    static readonly SKPaint line = new()
    {
        IsAntialias = true,
        Style = SKPaintStyle.Stroke,
        StrokeWidth = 6,
        StrokeCap = SKStrokeCap.Round,
        StrokeJoin = SKStrokeJoin.Round,
    };

    static readonly SKRoundRect round = new(new(0, 0, 300, 300), 40);
    static readonly SKImage image = SKImage.Create(new(200, 200));

    public static readonly IReadOnlyList<Action<SKCanvas>> All =
    [
        canvas => canvas.DrawRect(10, 10, 200, 200, fill),
        canvas => canvas.DrawRect(10.3f, 10.3f, 200, 200, fill),
        canvas => canvas.DrawRoundRect(10, 10, 200, 200, 30, 30, fill),
        canvas => canvas.DrawCircle(100, 100, 50, edge),
        canvas => canvas.DrawOval(100, 100, 50, 30, fill),
        canvas => SoftShadow.Draw(canvas, new(50, 50, 100, 100), 30, 6, Color.Black),

        canvas => canvas.DrawPath(Path("M 50 50 L 200 50 L 120 200 Z"), edge),
        canvas => canvas.DrawPath(Path("M 50 50 L 200 50 L 120 200 Z"), line),
        canvas => canvas.DrawPath(Path("M 50 50 L 200 50 L 120 200 Z"), fill),
        canvas => canvas.DrawPath(Path("M 250 10 L 400 480 L 10 180 L 490 180 L 100 480 Z"), fill),
        canvas => canvas.DrawPath(Waves(480, 80), fill),
        ManySmallWaves,

        canvas => Draw(canvas, 10, null),
        canvas => Draw(canvas, 10, half),
        canvas => Draw(canvas, 10.3f, fill),
        canvas => Draw(canvas, 10, Sprite.Tinted(Color.Black)),
        canvas => Draw(canvas, 10.3f, Sprite.Tinted(Color.Black)),
        canvas => Draw(canvas, 10, Sprite.Tinted(Color.Black, recolour: true)),
        canvas => Draw(canvas, 10.3f, Sprite.Tinted(Color.Black, recolour: true)),

        Within(round, canvas => Draw(canvas, 10, null)),
        Within(round, canvas => Draw(canvas, 10.3f, fill)),
        Within(Uneven(), canvas => Draw(canvas, 10, null)),
        Within(Uneven(), canvas => Draw(canvas, 10.3f, fill)),
        Within(Uneven(), canvas => canvas.DrawRoundRect(10, 10, 200, 200, 30, 30, fill)),

        // Last, because the fonts come with the game, after the first picture.
        canvas => Write(canvas, 40),
        canvas => Write(canvas, 200),
    ];

    static void Draw(SKCanvas canvas, float place, SKPaint? paint) =>
        canvas.DrawImage(image, place, place, new SKSamplingOptions(SKFilterMode.Linear), paint);

    static void Write(SKCanvas canvas, float size)
    {
        if (Fonts.For('a', FontWeight.Bold)?.At(size) is { } font)
            canvas.DrawText("a", 100, 300, SKTextAlign.Left, font, fill);
    }

    static Action<SKCanvas> Within(SKRoundRect clip, Action<SKCanvas> paint) => canvas =>
    {
        canvas.ClipRoundRect(clip, antialias: true);
        paint(canvas);
    };

    /// <summary>Corners that were scaled differ by a hair, which is a kind of its own.</summary>
    static SKRoundRect Uneven()
    {
        var uneven = new SKRoundRect();
        uneven.SetNinePatch(new(0, 0, 300, 300), 40, 40, 40.1f, 40.1f);
        return uneven;
    }

    static SKPath Path(string data) => SKPath.ParseSvgPathData(data)!;

    static SKPath Waves(float size, int count)
    {
        using var path = new SKPathBuilder();
        path.MoveTo(0, 0);
        for (var i = 0; i < count; i++)
            path.QuadTo(size * i / count, size, size * (i + 1) / count, i % 2 * size / 2);
        return path.Detach();
    }

    static void ManySmallWaves(SKCanvas canvas)
    {
        using var waves = Waves(200, 30);
        for (var i = 0; i < 4; i++)
        {
            canvas.DrawPath(waves, fill);
            canvas.Translate(30, 80);
        }
    }
}
