namespace Vaelo;

/// <summary>
/// Pixels of a painted picture. Rounded corners and soft shadows are slow to draw again and again, a finished image is not; so what
/// stays the same for some paintings (that is the patience), or only moves by whole pixels, is kept as one.
/// </summary>
sealed class BakedPicture(int patience) : IDisposable
{
    /// <summary>Paintings after which an image that nobody has seen is given up.</summary>
    const int Forgetting = 120;

    const int LargestArea = 1080 * 1920;

    /// <summary>Pixels that may be made within one painting, so that no frame gets long by it.</summary>
    const int AreaPerPainting = 600_000;

    static readonly List<BakedPicture> all = [];
    static readonly SKPaint fade = new();
    static int areaLeft = AreaPerPainting;

    SKImage? image;
    Matrix3x2 seenAt;
    SKPointI corner;
    int seen;
    int lastPainting;

    /// <summary>How often the tree has been painted.</summary>
    public static int Paintings { get; private set; }

    /// <summary>Ends a painting of the whole tree.</summary>
    public static void EndPainting()
    {
        areaLeft = AreaPerPainting;
        if (++Paintings % Forgetting != 0) return;
        for (var i = all.Count - 1; i >= 0; i--)
            if (Paintings - all[i].lastPainting > Forgetting)
                all[i].Dispose();
    }

    /// <summary>Draws the image if there is one for this place; false when the picture itself has to be drawn.</summary>
    public bool Draw(SKCanvas canvas, SKPicture picture, Rect bounds, in Matrix3x2 toPixels, float alpha = 1)
    {
        lastPainting = Paintings;
        // Whole and half pixels are the usual places and must not fall on either side by chance.
        var whole = new Vector2(MathF.Floor(toPixels.M31 + 0.25f), MathF.Floor(toPixels.M32 + 0.25f));
        var place = toPixels;
        place.Translation -= whole;
        if (!IsSame(place))
        {
            Dispose();
            seenAt = place;
        }
        if (image == null && (++seen <= patience || !Bake(picture, bounds.Transform(place)))) return false;
        canvas.ResetMatrix();
        fade.ColorF = new SKColorF(1, 1, 1, alpha);
        canvas.DrawImage(image, corner.X + whole.X, corner.Y + whole.Y, new SKSamplingOptions(SKFilterMode.Nearest), fade);
        return true;
    }

    public void Dispose()
    {
        seen = 0;
        if (image == null) return;
        image.Dispose();
        image = null;
        all.Remove(this);
    }

    /// <summary>Positions are sums of floats, so the same place is not always the same number.</summary>
    bool IsSame(in Matrix3x2 place) =>
        place.M11 == seenAt.M11 && place.M12 == seenAt.M12 && place.M21 == seenAt.M21 && place.M22 == seenAt.M22
        && Vector2.DistanceSquared(place.Translation, seenAt.Translation) < 0.0001f;

    bool Bake(SKPicture picture, Rect area)
    {
        var (left, top) = ((int)MathF.Floor(area.X), (int)MathF.Floor(area.Y));
        var (width, height) = ((int)MathF.Ceiling(area.XMax) - left, (int)MathF.Ceiling(area.YMax) - top);
        if (width <= 0 || height <= 0 || (long)width * height > LargestArea) return false;
        // What is larger than that has a painting to itself.
        if (areaLeft < AreaPerPainting && width * height > areaLeft) return false;
        areaLeft -= width * height;
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        if (surface == null) return false;
        surface.Canvas.SetMatrix((seenAt * Matrix3x2.CreateTranslation(-left, -top)).ToSkia());
        surface.Canvas.DrawPicture(picture);
        image = surface.Snapshot();
        corner = new(left, top);
        all.Add(this);
        return true;
    }
}
