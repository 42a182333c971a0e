namespace Vaelo;

/// <summary>
/// A picture to draw on, one pixel a canvas unit whatever the window's size, held in memory: what is read back is
/// exactly what was drawn. For showing it is cut into tiles, so that a stroke costs only the tiles it touches.
/// </summary>
public sealed class RenderTarget : IDisposable
{
    const int TileSize = 256;

    readonly SKData memory;
    readonly SKBitmap bitmap = new();
    readonly SKCanvas canvas;
    readonly SKImage?[] tiles;
    readonly int columns;
    readonly nint address;

    public RenderTarget(int width, int height)
    {
        if (width <= 0 || height <= 0)
            throw new ArgumentException($"A picture of {width} x {height} cannot be drawn on.");
        // In the window's own order of colours it is shown three times as fast.
        var format = new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Premul);
        memory = SKData.Create(format.BytesSize64);
        bitmap.InstallPixels(format, memory.Data);
        bitmap.Erase(SKColors.Transparent);
        canvas = new(bitmap);
        // Asking the bitmap is a native call, and a pen asks for every few pixels.
        (Width, Height, address) = (width, height, bitmap.GetPixels());
        columns = (width + TileSize - 1) / TileSize;
        tiles = new SKImage?[columns * ((height + TileSize - 1) / TileSize)];
    }

    public int Width { get; }
    public int Height { get; }
    public bool IsDisposed { get; private set; }

    /// <summary>Raised after every drawing.</summary>
    public event Action? Changed;

    /// <summary>Covers everything with one colour.</summary>
    public void Fill(Color color)
    {
        bitmap.Erase((SKColor)color);
        Touched(new(0, 0, Width, Height));
    }

    /// <summary>
    /// Draws with pixels as units, from the top left, y downwards. Nothing outside the area changes; without one it is
    /// the whole picture.
    /// </summary>
    public void Draw(Action<SKCanvas> draw, Rect? area = null)
    {
        canvas.Save();
        if (area is { } part) canvas.ClipRect(part);
        try
        {
            draw(canvas);
        }
        finally
        {
            canvas.RestoreToCount(1);
            Touched(area ?? new(0, 0, Width, Height));
        }
    }

    /// <summary>
    /// The pixels themselves, row by row from the top left, for whoever paints faster than a canvas could: 0xAARRGGBB,
    /// the colours multiplied by the opacity. <see cref="Touched"/> has to be told afterwards.
    /// </summary>
    public Span<uint> Pixels
    {
        get
        {
            ObjectDisposedException.ThrowIf(IsDisposed, this);
            unsafe
            {
                return new((void*)address, Width * Height);
            }
        }
    }

    /// <summary>Says that pixels within the area have changed.</summary>
    public void Touched(Rect area)
    {
        for (var i = 0; i < tiles.Length; i++)
        {
            var tile = WithRim(TileArea(i));
            if (tiles[i] == null || !new Rect(tile.Left, tile.Top, tile.Width, tile.Height).Touches(area)) continue;
            tiles[i]!.Dispose();
            tiles[i] = null;
        }
        Changed?.Invoke();
    }

    /// <summary>Makes the other picture equal to this one; both have the same size.</summary>
    public void CopyTo(RenderTarget other)
    {
        if (other.Width != Width || other.Height != Height)
            throw new ArgumentException(
                $"A picture of {Width} x {Height} cannot be copied to one of {other.Width} x {other.Height}.");
        Pixels.CopyTo(other.Pixels);
        other.Touched(new(0, 0, Width, Height));
    }

    /// <summary>Four bytes a pixel (red, green, blue, opacity), the lowest row first.</summary>
    public byte[] ReadRgba() => Read(4);

    /// <summary>Three bytes a pixel, the lowest row first.</summary>
    public byte[] ReadRgb() => Read(3);

    /// <summary>Replaces the picture by pixels in the order of <see cref="ReadRgba"/>.</summary>
    public void WriteRgba(ReadOnlySpan<byte> pixels)
    {
        if (pixels.Length != Width * Height * 4)
            throw new ArgumentException($"{pixels.Length} bytes are no picture of {Width} x {Height}.");
        unsafe
        {
            var row = new SKImageInfo(Width, 1, SKColorType.Rgba8888, SKAlphaType.Unpremul);
            fixed (byte* first = pixels)
                for (var y = 0; y < Height; y++)
                {
                    using var source = new SKPixmap(row, (nint)(first + (Height - 1 - y) * row.RowBytes));
                    source.ReadPixels(bitmap.Info.WithSize(Width, 1), bitmap.GetAddress(0, y), bitmap.RowBytes);
                }
        }
        Touched(new(0, 0, Width, Height));
    }

    public byte[] ToPng()
    {
        using var image = Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, 100);
        return data.ToArray();
    }

    /// <summary>The picture as it is now.</summary>
    public SKImage Snapshot() => SKImage.FromPixelCopy(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes);

    /// <summary>Draws the picture into a rectangle of a graphic.</summary>
    public void DrawTo(Painter p, Rect to)
    {
        if (IsDisposed) return;
        p.Canvas.Save();
        p.Canvas.Translate(to.X, to.Y);
        p.Canvas.Scale(to.Width / Width, to.Height / Height);
        // Small copies would lose thin lines without smaller versions in between.
        var sampling = new SKSamplingOptions(SKFilterMode.Linear,
            to.Width * p.Scale * 2 < Width ? SKMipmapMode.Linear : SKMipmapMode.None);
        for (var i = 0; i < tiles.Length; i++)
        {
            var area = TileArea(i);
            var withRim = WithRim(area);
            tiles[i] ??= Cut(withRim);
            var source = new SKRect(area.Left - withRim.Left, area.Top - withRim.Top, area.Right - withRim.Left,
                area.Bottom - withRim.Top);
            p.Canvas.DrawImage(tiles[i]!, source, area, sampling);
        }
        p.Canvas.Restore();
    }

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        foreach (var tile in tiles) tile?.Dispose();
        canvas.Dispose();
        bitmap.Dispose();
        memory.Dispose();
    }

    byte[] Read(int bytesPerPixel)
    {
        var read = new byte[Width * Height * bytesPerPixel];
        var row = new byte[Width * 4];
        var info = new SKImageInfo(Width, 1, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using var pixmap = bitmap.PeekPixels();
        var pinned = GCHandle.Alloc(row, GCHandleType.Pinned);
        try
        {
            for (var y = 0; y < Height; y++)
            {
                pixmap.ReadPixels(info, pinned.AddrOfPinnedObject(), info.RowBytes, 0, Height - 1 - y);
                var target = read.AsSpan(y * Width * bytesPerPixel, Width * bytesPerPixel);
                if (bytesPerPixel == 4)
                {
                    row.CopyTo(target);
                    continue;
                }
                for (var x = 0; x < Width; x++) row.AsSpan(x * 4, 3).CopyTo(target[(x * 3)..]);
            }
        }
        finally
        {
            pinned.Free();
        }
        return read;
    }

    SKRectI TileArea(int tile)
    {
        var (x, y) = (tile % columns * TileSize, tile / columns * TileSize);
        return new(x, y, Math.Min(Width, x + TileSize), Math.Min(Height, y + TileSize));
    }

    /// <summary>
    /// A tile carries a pixel of its neighbours, or the seams would show when it is drawn smaller or larger.
    /// </summary>
    SKRectI WithRim(SKRectI tile) =>
        new(Math.Max(0, tile.Left - 1), Math.Max(0, tile.Top - 1), Math.Min(Width, tile.Right + 1),
            Math.Min(Height, tile.Bottom + 1));

    /// <summary>No copy: the tile looks at the picture's own memory, and keeps it for as long as it is shown.</summary>
    SKImage Cut(SKRectI area)
    {
        var start = area.Top * bitmap.RowBytes + area.Left * bitmap.BytesPerPixel;
        using var rest = start > 0 ? memory.Subset((ulong)start, (ulong)(memory.Size - start)) : null;
        return SKImage.FromPixels(bitmap.Info.WithSize(area.Width, area.Height), rest ?? memory, bitmap.RowBytes);
    }
}

/// <summary>Shows a render target, and whatever is drawn on it from then on.</summary>
public class TargetGraphic : Graphic
{
    RenderTarget? target;

    public RenderTarget? Target
    {
        get => target;
        set
        {
            if (target == value) return;
            if (target != null) target.Changed -= Changed;
            target = value;
            if (target != null) target.Changed += Changed;
            Changed();
        }
    }

    protected override void Paint(Painter p) => Target?.DrawTo(p, p.Rect);

    protected override void Destroyed()
    {
        Target = null;
        base.Destroyed();
    }
}
