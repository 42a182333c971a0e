namespace Vaelo;

/// <summary>Pixels that the program writes itself: four bytes each, red first, the lowest row first.</summary>
public sealed class Texture(int width, int height)
{
    byte[] bytes = new byte[width * height * 4];

    /// <summary>Shared by all who have nothing to show; nobody writes to it.</summary>
    public static Texture Black { get; } = MakeBlack();

    public string Name { get; set; } = "";
    public int Width { get; private set; } = width;
    public int Height { get; private set; } = height;

    /// <summary>What is drawn: the pixels as they were last applied, still upside down.</summary>
    internal SKImage? Image { get; private set; }

    internal event Action? Applied;

    SKImageInfo Format => new(Width, Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);

    public static Texture FromSprite(Sprite sprite, int width, int height)
    {
        var texture = new Texture(width, height) { Name = sprite.Name };
        if (sprite.Image(width, height) is not { } image) return texture;
        using var flipped = Flip(image, new(0, 0, image.Width, image.Height), width, height);
        using var bitmap = new SKBitmap(texture.Format);
        flipped.ReadPixels(bitmap.Info, bitmap.GetPixels());
        texture.LoadRawTextureData(bitmap.GetPixelSpan());
        texture.Apply();
        return texture;
    }

    /// <summary>Leaves it transparent.</summary>
    public void Resize(int width, int height)
    {
        (Width, Height) = (width, height);
        bytes = new byte[width * height * 4];
    }

    public void LoadRawTextureData(ReadOnlySpan<byte> data) => data.CopyTo(bytes);

    public Color GetPixel(int x, int y)
    {
        var at = (y * Width + x) * 4;
        return Color.FromBytes(bytes[at], bytes[at + 1], bytes[at + 2], bytes[at + 3]);
    }

    /// <summary>Copies all of another texture, with its lower left corner to this place.</summary>
    public void SetPixels(int x, int y, Texture from)
    {
        var length = from.Width * 4;
        for (var row = 0; row < from.Height; row++)
            from.bytes.AsSpan(row * length, length).CopyTo(bytes.AsSpan(((y + row) * Width + x) * 4));
    }

    /// <summary>Makes what was written visible.</summary>
    public void Apply()
    {
        Image?.Dispose();
        Image = bytes.Length == 0 ? null : SKImage.FromPixelCopy(Format, bytes);
        Applied?.Invoke();
    }

    /// <summary>A sprite of what was applied, from a rectangle in parts of the size.</summary>
    public Sprite? Cut(Rect part)
    {
        var from = SKRectI.Round(part.Transform(Matrix3x2.CreateScale(Width, Height)));
        return Image == null || from.Width * from.Height == 0 ? null
            : Sprite.FromImage(Flip(Image, from, from.Width, from.Height));
    }

    static SKImage Flip(SKImage image, SKRect from, int width, int height)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(1, -1, 0, height / 2f);
        surface.Canvas.DrawImage(image, from, new SKRect(0, 0, width, height),
            new SKSamplingOptions(SKFilterMode.Linear));
        return surface.Snapshot();
    }

    static Texture MakeBlack()
    {
        var black = new Texture(1, 1);
        black.LoadRawTextureData([0, 0, 0, 255]);
        black.Apply();
        return black;
    }
}

/// <summary>Shows a whole texture, and follows its changes.</summary>
public sealed class RawImage : Graphic, ILayoutElement
{
    public Texture? Texture
    {
        get;
        set
        {
            field?.Applied -= Changed;
            field = value;
            field?.Applied += Changed;
            Changed();
            Layout.MarkDirty(Object);
        }
    }

    public float PreferredWidth => Texture?.Width ?? 0;
    public float PreferredHeight => Texture?.Height ?? 0;

    protected override void Paint(Painter p)
    {
        if (Texture?.Image is not { } image) return;
        using var paint = Sprite.Tinted(Color);
        using var upright = new SKAutoCanvasRestore(p.Canvas);
        p.Canvas.Scale(1, -1, 0, p.Rect.Center.Y);
        p.Canvas.DrawImage(image, p.Rect, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }

    protected override void Destroyed()
    {
        Texture?.Applied -= Changed;
        base.Destroyed();
    }
}
