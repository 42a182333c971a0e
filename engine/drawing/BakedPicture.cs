namespace Vaelo;

/// <summary>
/// Pixels of a painted picture. Rounded corners and soft shadows are slow to draw again and again, a finished image is
/// not; so what stays the same for some paintings (that is the patience), or only moves, is kept as one.
/// </summary>
sealed class BakedPicture(int patience) : IDisposable
{
    /// <summary>Paintings after which an image that nobody has seen is given up.</summary>
    const int Forgetting = 120;

    const int MostInMemory = 1080 * 1920;

    /// <summary>A graphics card draws shapes fast, while an image has to be sent to it first.</summary>
    const int MostOnCard = 200_000;

    /// <summary>Pixels that may be made within one painting, so that no frame gets long by it.</summary>
    const int AreaPerPainting = 600_000;

    /// <summary>By this part of its size an image may grow or shrink while it moves.</summary>
    const float MostStretch = 0.15f;

    static readonly List<BakedPicture> all = [];
    static readonly SKPaint fade = new();
    static int areaLeft = AreaPerPainting;

    SKImage? image;
    Matrix3x2 seenAt, lastAt;
    long lastFrame;
    SKPointI corner;
    int seen;
    int lastPainting;

    /// <summary>How often the tree has been painted.</summary>
    public static int Paintings { get; private set; }

    /// <summary>Pixels that an image may have.</summary>
    public static int LargestArea { get; private set; } = MostInMemory;

    /// <summary>Begins a painting of the whole tree.</summary>
    public static void BeginPainting(SKCanvas canvas) =>
        LargestArea = canvas.Context == null ? MostInMemory : MostOnCard;

    /// <summary>Ends a painting of the whole tree.</summary>
    public static void EndPainting()
    {
        areaLeft = AreaPerPainting;
        if (++Paintings % Forgetting != 0) return;
        for (var i = all.Count - 1; i >= 0; i--)
            if (Paintings - all[i].lastPainting > Forgetting)
                all[i].Dispose();
    }

    /// <summary>
    /// Draws the image if there is one for this place; false when the picture itself has to be drawn.
    /// </summary>
    public bool Draw(SKCanvas canvas, SKPicture picture, Rect bounds, in Matrix3x2 toPixels, float alpha = 1)
    {
        lastPainting = Paintings;
        // Whole and half pixels are the usual places and must not fall on either side by chance.
        var whole = new Vector2(MathF.Floor(toPixels.M31 + 0.25f), MathF.Floor(toPixels.M32 + 0.25f));
        var place = toPixels;
        place.Translation -= whole;
        var isGliding = Engine.FrameCount == lastFrame + 1 && IsNear(place, seenAt);
        var hasMoved = !IsSame(toPixels, lastAt);
        lastFrame = Engine.FrameCount;
        lastAt = toPixels;
        fade.ColorF = new SKColorF(1, 1, 1, alpha);
        if (!IsSame(place, seenAt))
        {
            if (isGliding && hasMoved && image != null) return DrawStretched(canvas, toPixels);
            var paintings = seen;
            Dispose();
            if (isGliding) seen = paintings;
            seenAt = place;
        }
        if (image == null && (++seen <= patience || !Bake(picture, bounds.Transform(place)))) return false;
        canvas.ResetMatrix();
        canvas.DrawImage(image, corner.X + whole.X, corner.Y + whole.Y,
            new SKSamplingOptions(SKFilterMode.Nearest), fade);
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
    static bool IsSame(in Matrix3x2 a, in Matrix3x2 b) =>
        a.M11 == b.M11 && a.M12 == b.M12 && a.M21 == b.M21 && a.M22 == b.M22
        && Vector2.DistanceSquared(a.Translation, b.Translation) < 0.0001f;

    /// <summary>Both are upright, and of about one size.</summary>
    static bool IsNear(in Matrix3x2 a, in Matrix3x2 b) =>
        a.M12 == 0 && a.M21 == 0 && b.M12 == 0 && b.M21 == 0
        && MathF.Abs(a.M11 / b.M11 - 1) < MostStretch && MathF.Abs(a.M22 / b.M22 - 1) < MostStretch;

    /// <summary>
    /// A little soft, which nobody sees in a movement. One more frame follows, sharp if that is over.
    /// </summary>
    bool DrawStretched(SKCanvas canvas, in Matrix3x2 toPixels)
    {
        Matrix3x2.Invert(seenAt, out var fromImage);
        canvas.SetMatrix((fromImage * toPixels).ToSkia());
        canvas.DrawImage(image, corner.X, corner.Y, new SKSamplingOptions(SKFilterMode.Linear), fade);
        Engine.Redraw();
        return true;
    }

    bool Bake(SKPicture picture, Rect area)
    {
        var (left, top) = ((int)MathF.Floor(area.X), (int)MathF.Floor(area.Y));
        var (width, height) = ((int)MathF.Ceiling(area.XMax) - left, (int)MathF.Ceiling(area.YMax) - top);
        if (width <= 0 || height <= 0 || (long)width * height > LargestArea) return false;
        // What is larger than that has a painting to itself.
        if (areaLeft < AreaPerPainting && width * height > areaLeft) return false;
        areaLeft -= width * height;
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        if (surface == null) return false;
        surface.Canvas.SetMatrix((seenAt * Matrix3x2.CreateTranslation(-left, -top)).ToSkia());
        surface.Canvas.DrawPicture(picture);
        image = surface.Snapshot();
        corner = new(left, top);
        all.Add(this);
        return true;
    }
}
