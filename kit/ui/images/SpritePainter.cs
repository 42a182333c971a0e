namespace Corvane.Ui;

/// <summary>
/// Draws sprites whose borders keep their width, and finds the place in a sprite that lies under a point.
/// </summary>
static class SpritePainter
{
    static readonly SKSamplingOptions smooth = new(SKFilterMode.Linear);

    /// <summary>The largest rectangle of the sprite's form; the pivot decides where it lies.</summary>
    public static Rect KeepAspect(Rect rect, Sprite sprite, Vector2 pivot)
    {
        var ratio = (float)sprite.Width / sprite.Height;
        if (rect.Width <= 0 || rect.Height <= 0) return rect;
        if (ratio > rect.Width / rect.Height)
        {
            var height = rect.Width / ratio;
            return new(rect.X, rect.Y + (rect.Height - height) * (1 - pivot.Y), rect.Width, height);
        }
        var width = rect.Height * ratio;
        return new(rect.X + (rect.Width - width) * pivot.X, rect.Y, width, rect.Height);
    }

    /// <summary>Pixels of the sprite in a unit of the canvas.</summary>
    public static float Density(Sprite sprite) => sprite.PixelsPerUnit / 100;

    /// <summary>Borders that together are larger than the rectangle shrink in proportion.</summary>
    public static Border GetAdjustedBorders(Sprite sprite, Vector2 size)
    {
        var (border, unit) = (sprite.Border, 1 / Density(sprite));
        var x = border.Left + border.Right is var wide && wide > 0 ? Math.Min(unit, size.X / wide) : unit;
        var y = border.Bottom + border.Top is var high && high > 0 ? Math.Min(unit, size.Y / high) : unit;
        return new(border.Left * x, border.Bottom * y, border.Right * x, border.Top * y);
    }

    public static void Sliced(Painter p, Sprite sprite, Color tint, bool recolour, bool fillCenter) =>
        Draw(p, sprite, tint, recolour, fillCenter, false);

    public static void Tiled(Painter p, Sprite sprite, Color tint, bool recolour, bool fillCenter) =>
        Draw(p, sprite, tint, recolour, fillCenter, true);

    /// <summary>From a point within the rectangle to one in the sprite, both from the lower left.</summary>
    public static Vector2 MapCoordinate(Sprite sprite, ImageType type, Vector2 local, Vector2 size)
    {
        var whole = new Vector2(sprite.Width, sprite.Height);
        if (type is ImageType.Simple or ImageType.Filled) return local * whole / size;
        var border = sprite.Border;
        var drawn = GetAdjustedBorders(sprite, size);
        return new(
            Map(local.X, size.X, whole.X, border.Left, border.Right, drawn.Left, drawn.Right, type),
            Map(local.Y, size.Y, whole.Y, border.Bottom, border.Top, drawn.Bottom, drawn.Top, type));
    }

    static float Map(
        float at, float size, float whole, float low, float high, float drawnLow, float drawnHigh, ImageType type)
    {
        if (at <= drawnLow) return at;
        if (size - at <= drawnHigh) return at - (size - whole);
        var middle = whole - low - high;
        if (type == ImageType.Tiled) return low + (middle <= 0 ? 0 : (at - drawnLow) % middle);
        return low + (at - drawnLow) / (size - drawnLow - drawnHigh) * middle;
    }

    static void Draw(Painter p, Sprite sprite, Color tint, bool recolour, bool fillCenter, bool tiled)
    {
        if (sprite.Image(sprite.Width * p.Scale, sprite.Height * p.Scale) is not { } image) return;
        var (border, drawn) = (sprite.Border, GetAdjustedBorders(sprite, p.Rect.Size));
        var perUnit = new Vector2((float)image.Width / sprite.Width, (float)image.Height / sprite.Height);
        // The four lines of each axis, in the picture and on the canvas, y downwards.
        ReadOnlySpan<float> fromX = [0, border.Left * perUnit.X, image.Width - border.Right * perUnit.X, image.Width];
        ReadOnlySpan<float> fromY = [0, border.Top * perUnit.Y, image.Height - border.Bottom * perUnit.Y, image.Height];
        ReadOnlySpan<float> toX = [0, drawn.Left, p.Rect.Width - drawn.Right, p.Rect.Width];
        ReadOnlySpan<float> toY = [0, drawn.Top, p.Rect.Height - drawn.Bottom, p.Rect.Height];
        using var paint = Sprite.Tinted(tint, recolour);
        // Neighbouring parts share their edges, which smoothing would make visible.
        paint.IsAntialias = false;
        for (var x = 0; x < 3; x++)
            for (var y = 0; y < 3; y++)
            {
                if (x == 1 && y == 1 && !fillCenter) continue;
                var from = new SKRect(fromX[x], fromY[y], fromX[x + 1], fromY[y + 1]);
                var to = new SKRect(toX[x], toY[y], toX[x + 1], toY[y + 1]);
                if (to.Width <= 0 || to.Height <= 0 || from.Width <= 0 || from.Height <= 0) continue;
                if (tiled && (x == 1 || y == 1))
                    Tile(p, image, from, to, perUnit * Density(sprite), x == 1, y == 1, paint);
                else
                    p.Canvas.DrawImage(image, from, to, smooth, paint);
            }
    }

    /// <summary>
    /// Repeats a part of the picture at its own size, from the lower left; across a border it is not repeated but
    /// fitted.
    /// </summary>
    static void Tile(
        Painter p, SKImage image, SKRect from, SKRect to, Vector2 perUnit, bool alongX, bool alongY, SKPaint paint)
    {
        var width = alongX ? from.Width / perUnit.X : to.Width;
        var height = alongY ? from.Height / perUnit.Y : to.Height;
        using var part = image.Subset(SKRectI.Round(from));
        if (part == null) return;
        using var shader = part.ToShader(SKShaderTileMode.Repeat, SKShaderTileMode.Repeat, smooth,
            SKMatrix.CreateScaleTranslation(width / part.Width, height / part.Height, to.Left, to.Bottom));
        paint.Shader = shader;
        p.Canvas.DrawRect(to, paint);
        paint.Shader = null;
    }
}
