using System.Collections.Concurrent;
using System.Text;
using Svg.Skia;

namespace Vaelo;

/// <summary>Widths of the parts of a sprite that keep their size when it is stretched, in its pixels.</summary>
public readonly record struct Border(float Left, float Bottom, float Right, float Top)
{
    public bool IsEmpty => this == default;
}

/// <summary>
/// A picture to draw with: vector or pixels. It is prepared once for each size in which it is needed.
/// </summary>
public sealed class Sprite : IDisposable
{
    /// <summary>None that is drawn has more pixels.</summary>
    const int LargestSide = 8192;

    /// <summary>A small file may claim to be a huge picture.</summary>
    const int LargestRead = 2048;

    /// <summary>
    /// Pixels on the longer side that are kept of a picture from elsewhere. The game's own portraits have no more, and
    /// there may be hundreds of them.
    /// </summary>
    const int Portrait = 256;

    /// <summary>Of all sprites together: what several screens show. Riddles and portraits would pile up.</summary>
    const int BytesKept = 10 << 20;

    static readonly Lock reader = new();

    /// <summary>
    /// Without their sprites: a portrait that is shown no more would lie here in its full size, for its small image.
    /// </summary>
    static readonly Queue<(List<SKImage> Prepared, SKImage Image, int Bytes)> kept = [];
    static int keptBytes;

    readonly SKPicture? vector;
    readonly SKImage? pixels;
    readonly List<SKImage> prepared = [];
    SKBitmap? readable;

    Sprite(SKPicture? vector, SKImage? pixels, float width, float height)
    {
        this.vector = vector;
        this.pixels = pixels;
        Width = Math.Max(1, (int)MathF.Round(width));
        Height = Math.Max(1, (int)MathF.Round(height));
    }

    public string Name { get; set; } = "";
    public int Width { get; }
    public int Height { get; }
    public Border Border { get; set; }

    /// <summary>With 100, one of its pixels is one unit of the canvas.</summary>
    public float PixelsPerUnit { get; set; } = 100;

    /// <summary>As parts of the size, from the lower left.</summary>
    public Vector2 Pivot { get; set; } = new(0.5f);

    /// <summary>A vector picture of the game's own; null and a log line when it cannot be read.</summary>
    public static Sprite? FromSvg(string source) => FromSvg(source, "A vector picture");

    internal static Sprite? FromSvg(string source, string name)
    {
        try
        {
            // Sprites are also read ahead in the background, and the reader was not made for two at a time.
            using var turn = reader.EnterScope();
            using var svg = new SKSvg();
            var picture = svg.FromSvg(source);
            if (picture is { CullRect: { Width: > 0, Height: > 0 } area })
            {
                // The reader takes its picture along when it goes.
                using var recorder = new SKPictureRecorder();
                recorder.BeginRecording(new(0, 0, area.Width, area.Height)).DrawPicture(picture, -area.Left, -area.Top);
                return new(recorder.EndRecording(), null, area.Width, area.Height);
            }
            Engine.Log(LogKind.Warning, $"{name} is empty or cannot be read.");
        }
        catch (Exception e)
        {
            Engine.LogException(e, name);
        }
        return null;
    }

    /// <summary>A PNG, JPEG or WebP picture from anywhere; null and a log line when it cannot be read.</summary>
    public static Sprite? FromBytes(byte[] encoded) => FromBytes(encoded, "A picture", Portrait);

    internal static Sprite? FromBytes(byte[] encoded, string name, int side = LargestRead)
    {
        using var data = SKData.CreateCopy(encoded);
        using var codec = SKCodec.Create(data);
        if (codec is { Info: { Width: > 0 and <= LargestRead, Height: > 0 and <= LargestRead } }
            && SKBitmap.Decode(codec) is { } whole)
        {
            using var bitmap = Fit(whole, side);
            bitmap.SetImmutable();
            return FromImage(SKImage.FromBitmap(bitmap));
        }
        Engine.Log(LogKind.Warning, $"{name} of {encoded.Length} bytes cannot be read.");
        return null;
    }

    /// <summary>A smaller one takes the place of one that is too large.</summary>
    static SKBitmap Fit(SKBitmap bitmap, int side)
    {
        var part = (float)side / Math.Max(bitmap.Width, bitmap.Height);
        if (part >= 1) return bitmap;
        using (bitmap)
            return bitmap.Resize(
                new SKSizeI((int)MathF.Ceiling(part * bitmap.Width), (int)MathF.Ceiling(part * bitmap.Height)),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
    }

    /// <summary>Takes the image over and releases it in the end.</summary>
    public static Sprite FromImage(SKImage image) => new(null, image, image.Width, image.Height);

    /// <summary>
    /// Draws the whole picture into a rectangle, its colours multiplied by a tint, or only its form in one colour.
    /// </summary>
    public void Draw(Painter p, Rect to, Color tint, bool recolour = false)
    {
        if (Image(to.Width * p.Scale, to.Height * p.Scale) is not { } image) return;
        using var paint = Tinted(tint, recolour);
        p.Canvas.DrawImage(image, to, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }

    /// <summary>A paint that colours a picture in the same way.</summary>
    public static SKPaint Tinted(Color tint, bool recolour = false)
    {
        var paint = new SKPaint { IsAntialias = true };
        if (!recolour && tint is { R: 1, G: 1, B: 1 })
        {
            paint.ColorF = tint;
            return paint;
        }
        using var filter = SKColorFilter.CreateBlendMode((SKColor)tint,
            recolour ? SKBlendMode.SrcIn : SKBlendMode.Modulate);
        paint.ColorFilter = filter;
        return paint;
    }

    /// <summary>The picture in about this many pixels. It belongs to the sprite.</summary>
    public SKImage? Image(float width, float height)
    {
        var wide = Math.Clamp((int)MathF.Ceiling(width), 1, LargestSide);
        var high = Math.Clamp((int)MathF.Ceiling(height), 1, LargestSide);
        // Pixels do not get better by enlarging them beforehand.
        if (pixels != null && (wide >= pixels.Width || high >= pixels.Height)) return pixels;
        foreach (var known in prepared)
            if (known.Width == wide && known.Height == high)
                return known;
        using var surface = SKSurface.Create(new SKImageInfo(wide, high));
        if (surface == null) return null;
        if (pixels != null)
        {
            surface.Canvas.DrawImage(pixels, new SKRect(0, 0, wide, high),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        }
        else
        {
            surface.Canvas.Scale((float)wide / Width, (float)high / Height);
            surface.Canvas.DrawPicture(vector!);
        }
        return Keep(surface.Snapshot());
    }

    /// <summary>How opaque the picture is at a place given as parts of its size, from the lower left.</summary>
    public float AlphaAt(float x, float y)
    {
        if (readable == null)
        {
            if (Image(Width, Height) is not { } image) return 0;
            readable = SKBitmap.FromImage(image);
        }
        var column = Math.Clamp((int)(x * readable.Width), 0, readable.Width - 1);
        var row = Math.Clamp((int)((1 - y) * readable.Height), 0, readable.Height - 1);
        return readable.GetPixel(column, row).Alpha / 255f;
    }

    public void Dispose()
    {
        vector?.Dispose();
        pixels?.Dispose();
        readable?.Dispose();
        foreach (var image in prepared) image.Dispose();
        prepared.Clear();
    }

    /// <summary>The oldest images make room. What was painted with one of them keeps it for itself.</summary>
    SKImage Keep(SKImage image)
    {
        var bytes = image.Info.BytesSize;
        for (keptBytes += bytes; keptBytes > BytesKept && kept.TryDequeue(out var old); keptBytes -= old.Bytes)
            old.Prepared.Remove(old.Image);
        kept.Enqueue((prepared, image, bytes));
        prepared.Add(image);
        return image;
    }
}

public static partial class Assets
{
    static readonly ConcurrentDictionary<string, Lazy<Sprite?>> sprites = [];

    /// <summary>A picture of content/sprites by its name. A missing one gives null and one log line.</summary>
    public static Sprite? Sprite(string name) => sprites.GetOrAdd(name, static n => new(() => Read(n))).Value;

    /// <summary>
    /// Reads all pictures in the background, so that no frame has to wait for one. Folders are left to their users.
    /// </summary>
    public static void ReadSpritesAhead() => _ = Task.Run(static () =>
    {
        foreach (var file in List("sprites", "*").Where(file => Path.GetDirectoryName(file) == "sprites"))
            Sprite(Path.GetFileNameWithoutExtension(file));
    });

    /// <summary>Adds a picture to the table of names; it takes the place of an earlier one.</summary>
    public static void AddSprite(string name, Sprite sprite) => sprites[name] = new(sprite);

    static Sprite? Read(string name)
    {
        if (Bytes("sprites/" + name) is not { } bytes) return null;
        var isVector = bytes.AsSpan().TrimStart("\uFEFF \r\n\t"u8).StartsWith("<"u8);
        var sprite = isVector
            ? Vaelo.Sprite.FromSvg(Encoding.UTF8.GetString(bytes), $"sprites/{name}")
            : Vaelo.Sprite.FromBytes(bytes, $"sprites/{name}");
        sprite?.Name = name;
        return sprite;
    }
}
