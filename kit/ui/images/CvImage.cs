namespace Corvane.Ui;

/// <summary>How a sprite fills its rectangle.</summary>
public enum ImageType { Simple, Sliced, Tiled, Filled }

public enum FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 }

public enum OriginHorizontal { Left, Right }

public enum OriginVertical { Bottom, Top }

public enum Origin90 { BottomLeft, TopLeft, TopRight, BottomRight }

public enum Origin180 { Bottom, Left, Top, Right }

public enum Origin360 { Bottom, Right, Top, Left }

/// <summary>
/// Draws a sprite: whole, with borders that keep their width, as tiles, or partly filled. Without a sprite it is a
/// plain rectangle.
/// </summary>
public class CvImage : StyledGraphic, ILayoutElement
{
    Sprite? sprite;
    Sprite? overrideSprite;
    ImageType type;
    bool preserveAspect;
    bool fillCenter = true;
    FillMethod fillMethod = FillMethod.Radial360;
    float fillAmount = 1;
    bool fillClockwise = true;
    int fillOrigin;
    bool recolour;

    public event Action? OnSpriteChanged;
    public event Action? OnOverrideSpriteChanged;

    public Sprite? Sprite
    {
        get => sprite;
        set
        {
            if (!SetPropertyUtility.SetClass(ref sprite, value)) return;
            SpriteReplaced();
            OnSpriteChanged?.Invoke();
        }
    }

    /// <summary>Drawn in place of the sprite while it is set.</summary>
    public Sprite? OverrideSprite
    {
        get => ActiveSprite;
        set
        {
            if (!SetPropertyUtility.SetClass(ref overrideSprite, value)) return;
            SpriteReplaced();
            OnOverrideSpriteChanged?.Invoke();
        }
    }

    public ImageType Type { get => type; set => Set(ref type, value); }

    /// <summary>Keeps the form of the sprite; for simple and filled images.</summary>
    public bool PreserveAspect { get => preserveAspect; set => Set(ref preserveAspect, value); }

    /// <summary>Whether the middle of sliced and tiled images is drawn.</summary>
    public bool FillCenter { get => fillCenter; set => Set(ref fillCenter, value); }

    public FillMethod FillMethod
    {
        get => fillMethod;
        set
        {
            if (fillMethod == value) return;
            fillOrigin = 0;
            Set(ref fillMethod, value);
        }
    }

    /// <summary>The part that is drawn of a filled image, from 0 to 1.</summary>
    public float FillAmount
    {
        get => fillAmount;
        set => Set(ref fillAmount, float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1));
    }

    public bool FillClockwise { get => fillClockwise; set => Set(ref fillClockwise, value); }

    /// <summary>
    /// The side or corner where filling begins, numbered as the origin of the fill method. One that the method does not
    /// know is 0.
    /// </summary>
    public int FillOrigin
    {
        get => fillOrigin;
        set => Set(ref fillOrigin, value < 0 || value > (fillMethod <= FillMethod.Vertical ? 1 : 3) ? 0 : value);
    }

    /// <summary>
    /// Draws only the form of the sprite, in the colour of the image: for icons, which have one colour.
    /// </summary>
    public bool Recolour { get => recolour; set => Set(ref recolour, value); }

    /// <summary>How opaque the sprite has to be for the pointer to hit it; 0 takes the whole rectangle.</summary>
    public float AlphaHitTestMinimumThreshold { get; set; }

    /// <summary>The same threshold, counted from the other end.</summary>
    public float EventAlphaThreshold
    {
        get => 1 - AlphaHitTestMinimumThreshold;
        set => AlphaHitTestMinimumThreshold = 1 - value;
    }

    /// <summary>Draws a simple image on the sprite's own mesh. That of every sprite here is its rectangle.</summary>
    public bool UseSpriteMesh { get; set => Set(ref field, value); }

    /// <summary>Names of skins and their entries, for layout tools.</summary>
    public string? SpriteRef { get; set; }
    public string? SkinRef { get; set; }
    public string? ColorRef { get; set; }
    public string? ColorSkinRef { get; set; }

    /// <summary>Pixels of the sprite in a unit of the canvas.</summary>
    public float PixelsPerUnit => ActiveSprite is { } shown ? SpritePainter.Density(shown) : 1;

    public Sprite? ActiveSprite => overrideSprite ?? sprite;
    public bool HasBorder => ActiveSprite is { Border.IsEmpty: false };

    public float PreferredWidth => PreferredPixels.X / PixelsPerUnit;
    public float PreferredHeight => PreferredPixels.Y / PixelsPerUnit;

    Vector2 PreferredPixels => ActiveSprite switch
    {
        null => default,
        { Border: var border } when type is ImageType.Sliced or ImageType.Tiled =>
            new(border.Left + border.Right, border.Bottom + border.Top),
        var shown => new(shown.Width, shown.Height),
    };

    /// <summary>Gives the object the size of its sprite.</summary>
    public void SetNativeSize()
    {
        if (ActiveSprite is not { } shown) return;
        Box.AnchorMax = Box.AnchorMin;
        Box.SizeDelta = new Vector2(shown.Width, shown.Height) / PixelsPerUnit;
    }

    public override bool Hit(Vector2 local)
    {
        if (!base.Hit(local)) return false;
        if (AlphaHitTestMinimumThreshold <= 0) return true;
        if (AlphaHitTestMinimumThreshold > 1) return false;
        if (ActiveSprite is not { } shown) return true;
        var at = SpritePainter.MapCoordinate(shown, type, local - Box.Rect.Min, Box.Size);
        return shown.AlphaAt(at.X / shown.Width, at.Y / shown.Height) >= AlphaHitTestMinimumThreshold;
    }

    protected override void Paint(Painter p)
    {
        if (ActiveSprite is not { } shown)
        {
            p.RoundRect(p.Rect, 0, Color);
            return;
        }
        var whole = preserveAspect ? SpritePainter.KeepAspect(p.Rect, shown, Box.Pivot) : p.Rect;
        switch (type)
        {
            case ImageType.Sliced when HasBorder: SpritePainter.Sliced(p, shown, Color, recolour, fillCenter); break;
            case ImageType.Sliced: shown.Draw(p, p.Rect, Color, recolour); break;
            case ImageType.Tiled: SpritePainter.Tiled(p, shown, Color, recolour, fillCenter); break;
            case ImageType.Filled when fillAmount < 1:
                if (fillAmount < 0.001f) break;
                using (new SKAutoCanvasRestore(p.Canvas))
                using (var part = Filling.Shape(whole, fillMethod, fillAmount, fillOrigin, fillClockwise))
                {
                    p.Canvas.ClipPath(part, antialias: fillMethod > FillMethod.Vertical);
                    shown.Draw(p, whole, Color, recolour);
                }
                break;
            default: shown.Draw(p, whole, Color, recolour); break;
        }
    }

    void SpriteReplaced()
    {
        Changed();
        Layout.MarkDirty(Object);
    }
}
