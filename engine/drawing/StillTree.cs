namespace Vaelo;

/// <summary>
/// An object with all below it as one picture, for as long as nothing in it changes: a row of a list that scrolls, a
/// popup that slides in. Without a graphics card that is several times faster than drawing each of its parts.
/// </summary>
sealed class StillTree(SceneObject owner)
{
    /// <summary>Paintings without a change after which it is worth it.</summary>
    const int Patience = 1;

    /// <summary>Pixels: a window of the usual size. Larger ones are for graphics cards.</summary>
    const int MostInMemory = 600_000;

    static readonly SKPictureRecorder recorder = new();

    readonly BakedPicture baked = new(patience: 1);

    SKPicture? picture;
    Rect bounds;
    (Vector2 Size, float Scale, int Fonts) recordedWith;
    int changed;
    bool recorded;

    static int LargestArea => Math.Min(MostInMemory, BakedPicture.LargestArea);

    public void Changed()
    {
        changed = BakedPicture.Paintings;
        recorded = false;
    }

    /// <summary>
    /// False when the parts have to be drawn one by one. The matrix leads from the object's upper left corner to
    /// pixels.
    /// </summary>
    public bool Draw(SKCanvas canvas, in Matrix3x2 toPixels, Rect visible, float scale, float alpha)
    {
        if (BakedPicture.Paintings - changed <= Patience || owner.ChildArray.Length == 0) return false;
        var with = (owner.Box.Size, scale, Fonts.Version);
        if (!recorded || recordedWith != with)
        {
            Record(scale);
            (recorded, recordedWith) = (true, with);
        }
        if (picture == null) return false;
        return !bounds.Transform(toPixels).Touches(visible) || baked.Draw(canvas, picture, bounds, toPixels, alpha);
    }

    /// <summary>The collector does not see how much a picture holds, and would leave it lying.</summary>
    public void Forget()
    {
        recorded = false;
        baked.Dispose();
        picture?.Dispose();
        picture = null;
    }

    void Record(float scale)
    {
        Forget();
        var size = owner.Box.Size;
        if (size.X * size.Y * scale * scale > LargestArea) return;
        var canvas = recorder.BeginRecording(Painter.Everything, true);
        var isWhole = TreePainter.TryRecord(owner, canvas, scale);
        var made = recorder.EndRecording();
        var drawn = made.CullRect;
        bounds = new(drawn.Left, drawn.Top, drawn.Width, drawn.Height);
        if (isWhole && made.ApproximateOperationCount > 1 && drawn.Width * drawn.Height * scale * scale <= LargestArea)
            picture = made;
        else made.Dispose();
    }
}
