namespace Vaelo;

/// <summary>
/// Something that is seen. What it paints is kept and painted anew only after <see cref="Changed"/> or with another
/// size.
/// </summary>
public abstract class Graphic : Component
{
    Color color = Color.White;

    // Longer than that of a tree, which makes an image of its parts needless.
    readonly BakedPicture baked = new(patience: 4);
    SKPicture? picture;
    Rect bounds;
    Vector2 paintedSize;
    float paintedScale;
    int paintedFonts;
    bool stale = true;
    bool isWorthBaking;

    public Color Color
    {
        get => color;
        set
        {
            if (color == value) return;
            color = value;
            Changed();
        }
    }

    /// <summary>Multiplies all that the graphic paints, and leaves its own colours alone.</summary>
    public Color RendererTint
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Changed();
        }
    } = Color.White;

    /// <summary>Whether the pointer stops here; what does not stop it is never hit.</summary>
    public bool BlocksPointer { get; set; } = true;

    public void Changed()
    {
        stale = true;
        SceneObject.Redraw(Object);
    }

    protected abstract void Paint(Painter p);

    /// <summary>Whether a point, seen from the box's pivot, belongs to the graphic.</summary>
    public virtual bool Hit(Vector2 local) => Box.Rect.Contains(local);

    protected override void Destroyed() => Forget();

    /// <summary>What was painted holds on to its images, and is painted anew when it is next seen.</summary>
    internal void Forget()
    {
        stale = true;
        baked.Dispose();
        picture?.Dispose();
        picture = null;
    }

    /// <summary>
    /// Draws the graphic unless it lies outside the visible part. The matrix leads from its own units to pixels.
    /// </summary>
    internal void Draw(SKCanvas canvas, in Matrix3x2 toPixels, Rect visible, float scale, bool mayBake)
    {
        var size = Box.Size;
        if (size != paintedSize || scale != paintedScale || Fonts.Version != paintedFonts) stale = true;
        if (stale)
        {
            // Nobody knows yet how far it reaches over its rectangle; shadows stay within this.
            if (!new Rect(0, 0, size.X, size.Y).Grow(100).Transform(toPixels).Touches(visible)) return;
            Record(size, scale);
        }
        if (picture == null || !bounds.Transform(toPixels).Touches(visible)) return;
        if (mayBake && isWorthBaking && baked.Draw(canvas, picture, bounds, toPixels)) return;
        canvas.SetMatrix(toPixels.ToSkia());
        canvas.DrawPicture(picture);
    }

    void Record(Vector2 size, float scale)
    {
        stale = false;
        (paintedSize, paintedScale, paintedFonts) = (size, scale, Fonts.Version);
        baked.Dispose();
        picture?.Dispose();
        picture = Painter.Record(this, size, scale, PaintWithEffects);
        var drawn = picture.CullRect;
        bounds = new(drawn.Left, drawn.Top, drawn.Width, drawn.Height);
        // A single shape, image or line of text is drawn as fast as a copy of it.
        isWorthBaking = picture.ApproximateOperationCount > 1;
    }

    void PaintWithEffects(Painter p)
    {
        Action paint = () => Paint(p);
        foreach (var effect in Object.GetAll<IPaintEffect>())
        {
            if (!((Component)effect).IsRunning) continue;
            var inner = paint;
            paint = () => effect.Apply(p, inner);
        }
        if (RendererTint == Color.White)
        {
            paint();
            return;
        }
        using var tinted = Sprite.Tinted(RendererTint);
        using var layer = new SKAutoCanvasRestore(p.Canvas, false);
        p.Canvas.SaveLayer(tinted);
        paint();
    }
}

/// <summary>A component that changes what the graphics of its object paint.</summary>
public interface IPaintEffect
{
    /// <summary>Calls the painting, with something before or after it.</summary>
    void Apply(Painter p, Action paint);
}
