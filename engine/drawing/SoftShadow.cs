namespace Vaelo;

/// <summary>
/// The blurred shadow of a rounded rectangle. Each kind is painted once and stretched from then on: a graphics card
/// would compile a program for every width, just when a screen appears.
/// </summary>
static class SoftShadow
{
    const int MostKinds = 100;

    static readonly Dictionary<Kind, SKImage> images = [];

    public static void Draw(SKCanvas canvas, Rect rect, float radius, float sigma, Color color)
    {
        var reach = (int)MathF.Ceiling(3 * sigma);
        // Further inside, no corner is felt any more, and a row of pixels is like the next.
        var longest = 2 * ((int)MathF.Ceiling(radius) + reach) + 1;
        var width = Math.Min((int)MathF.Ceiling(rect.Width), longest);
        var height = Math.Min((int)MathF.Ceiling(rect.Height), longest);
        var image = Find(new(width, height, radius, sigma, color), reach);
        var middle = SKRectI.Create(image.Width / 2, image.Height / 2, 1, 1);
        canvas.DrawImageNinePatch(image, middle, rect.Grow(reach), SKFilterMode.Linear);
    }

    static SKImage Find(in Kind kind, int reach)
    {
        if (images.TryGetValue(kind, out var known)) return known;
        // While something changes its size there are many.
        if (images.Count == MostKinds) Forget();
        return images[kind] = Paint(kind, reach);
    }

    /// <summary>What was painted with one of them keeps it for itself.</summary>
    static void Forget()
    {
        foreach (var image in images.Values) image.Dispose();
        images.Clear();
    }

    static SKImage Paint(in Kind kind, int reach)
    {
        using var surface = SKSurface.Create(new SKImageInfo(kind.Width + 2 * reach, kind.Height + 2 * reach));
        using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, kind.Sigma);
        using var paint = new SKPaint { IsAntialias = true, ColorF = kind.Color, MaskFilter = blur };
        surface.Canvas.DrawRoundRect(reach, reach, kind.Width, kind.Height, kind.Radius, kind.Radius, paint);
        return surface.Snapshot();
    }

    readonly record struct Kind(int Width, int Height, float Radius, float Sigma, Color Color);
}
