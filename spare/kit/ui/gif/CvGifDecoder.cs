using System.Runtime.InteropServices;

namespace Corvane.Ui;

/// <summary>
/// Reads an animated picture frame by frame. It keeps one canvas, and loops by reading the file again.
/// </summary>
public sealed class CvGifDecoder
{
    public enum Status { StatusOk, StatusFormatError, StatusOpenError }

    /// <summary>
    /// The whole canvas as a texture takes it, and seconds. The decoder's next frame overwrites the image.
    /// </summary>
    public sealed record GifFrame(byte[] Image, float Delay);

    /// <summary>How the images that follow are shown.</summary>
    readonly record struct Control(int Disposal, bool HasTransparency, float Delay, int TransparentIndex);

    readonly record struct Area(int Left, int Top, int Width, int Height);

    /// <summary>A few bytes can claim a picture of gigabytes.</summary>
    const long MostPixels = 4096 * 4096;
    const int RestoreBackground = 2;
    const int HasTable = 0x80, IsInterlaced = 0x40;

    static readonly (int First, int Step)[] inOrder = [(0, 1)];
    static readonly (int First, int Step)[] interlaced = [(0, 8), (4, 8), (2, 4), (1, 2)];

    readonly GifLzw lzw = new();
    readonly uint[] globalTable = new uint[256];
    readonly uint[] activeTable = new uint[256];
    GifInput? input;
    bool hasNoStream;
    bool hasGlobalTable;
    int width;
    int height;
    int backgroundIndex;
    uint background;
    int loopCount = 1;
    long imageDataOffset;
    byte[] canvas = [];
    byte[] pixels = [];
    Control control;
    (int Disposal, Area Area, uint Background) previous;
    GifFrame? currentFrame;
    int frameCount;

    /// <summary>Of one pass; 0 until the end of the file was seen.</summary>
    public int NumberOfFrames { get; private set; }

    /// <summary>A read that does not loop has come to the end.</summary>
    public bool AllFramesRead { get; private set; }

    public GifFrame? GetCurrentFrame() => currentFrame;
    public float GetDelayCurrentFrame() => currentFrame?.Delay ?? 0;

    /// <summary>Read so far in this pass.</summary>
    public int GetFrameCount() => frameCount;
    public int GetLoopCount() => loopCount;
    public int GetFrameWidth() => width;
    public int GetFrameHeight() => height;

    /// <summary>After an error nothing more is read until the next file.</summary>
    public bool Error() => hasNoStream || input is { IsBroken: true };

    public void Init()
    {
        hasNoStream = false;
        input?.IsBroken = false;
        frameCount = 0;
        currentFrame = null;
        AllFramesRead = false;
        hasGlobalTable = false;
    }

    /// <summary>Begins a file: reads its header, and no frame yet.</summary>
    public Status Read(Stream? stream)
    {
        Init();
        hasNoStream = stream == null;
        if (stream == null) return Status.StatusOpenError;
        input = new(stream);
        control = default;
        ReadHeader(input);
        return input.IsBroken ? Status.StatusFormatError : Status.StatusOk;
    }

    public void Reset()
    {
        input?.Stream.Position = 0;
        Read(input?.Stream);
    }

    public void Close() => input?.Stream.Dispose();

    /// <summary>Passes over a run of data blocks.</summary>
    public void Skip() => input?.Skip();

    /// <summary>Afterwards there is a new current frame, or all frames are read, or there is an error.</summary>
    public void ReadNextFrame(bool loop)
    {
        while (input != null && !Error())
        {
            switch (input.ReadByte())
            {
                case 0:
                    break;
                case '!':
                    ReadExtension(input);
                    break;
                case ',':
                    ReadImage(input);
                    return;
                case ';':
                    EndPass(input, loop);
                    if (!loop) return;
                    break;
                default:
                    input.IsBroken = true;
                    break;
            }
        }
    }

    void EndPass(GifInput from, bool loop)
    {
        NumberOfFrames = frameCount;
        AllFramesRead = !loop;
        if (!loop)
        {
            // Whoever asks again finds the end again.
            from.Stream.Position--;
            return;
        }
        // Without an image the search for the next one would never end.
        from.IsBroken = frameCount == 0;
        frameCount = 0;
        from.Stream.Position = imageDataOffset;
    }

    void ReadHeader(GifInput from)
    {
        Span<byte> signature = stackalloc byte[6];
        if (!from.Fill(signature) || !signature.StartsWith("GIF"u8))
        {
            from.IsBroken = true;
            return;
        }
        (width, height) = (from.ReadShort(), from.ReadShort());
        Span<byte> screen = stackalloc byte[3];
        if ((long)width * height > MostPixels) from.IsBroken = true;
        if (!from.Fill(screen)) return;
        hasGlobalTable = (screen[0] & HasTable) != 0;
        backgroundIndex = screen[1];
        if (hasGlobalTable) from.ReadColorTable(globalTable, screen[0]);
        background = hasGlobalTable ? globalTable[backgroundIndex] : 0;
        imageDataOffset = from.Stream.Position;
    }

    void ReadExtension(GifInput from)
    {
        var label = from.ReadByte();
        if (label == 0xF9)
        {
            // Size, flags, two bytes of hundredths, transparent index, end.
            Span<byte> bytes = stackalloc byte[6];
            if (!from.Fill(bytes)) return;
            control = new(bytes[1] >> 2 & 7, (bytes[1] & 1) != 0, (bytes[2] | bytes[3] << 8) / 100f, bytes[4]);
            return;
        }
        var block = from.ReadBlock();
        var isAboutLoops = label == 0xFF && block.StartsWith("NETSCAPE2.0"u8);
        for (; !block.IsEmpty; block = from.ReadBlock())
            if (isAboutLoops && block is [1, var low, var high, ..])
                loopCount = low | high << 8;
    }

    void ReadImage(GifInput from)
    {
        var area = new Area(from.ReadShort(), from.ReadShort(), from.ReadShort(), from.ReadShort());
        var flags = from.ReadByte();
        ChooseTable(from, flags);
        if ((long)area.Width * area.Height > MostPixels) from.IsBroken = true;
        if (from.IsBroken) return;

        var count = area.Width * area.Height;
        if (pixels.Length < count) pixels = new byte[count];
        lzw.Decode(from, pixels.AsSpan(0, count));
        if (from.IsBroken) return;

        if (canvas.Length != width * height * 4) canvas = new byte[width * height * 4];
        if (frameCount > 0 && previous.Disposal == RestoreBackground)
            for (var y = 0; y < previous.Area.Height; y++)
                Line(previous.Area, y).Fill(control.HasTransparency ? 0 : previous.Background);
        Compose(area, (flags & IsInterlaced) != 0 ? interlaced : inOrder);
        previous = (control.Disposal, area, background);
        currentFrame = new(canvas, control.Delay);
        frameCount++;
    }

    void ChooseTable(GifInput from, int flags)
    {
        if ((flags & HasTable) != 0)
        {
            from.ReadColorTable(activeTable, flags);
        }
        else
        {
            if (!hasGlobalTable) from.IsBroken = true;
            globalTable.CopyTo(activeTable, 0);
            if (backgroundIndex == control.TransparentIndex) background = 0;
        }
        if (control.HasTransparency) activeTable[control.TransparentIndex] = 0;
    }

    void Compose(Area area, (int First, int Step)[] passes)
    {
        var source = 0;
        foreach (var (first, step) in passes)
        {
            for (var y = first; y < area.Height; y += step, source += area.Width)
            {
                var line = Line(area, y);
                for (var x = 0; x < line.Length; x++)
                    if (activeTable[pixels[source + x]] is var color and not 0)
                        line[x] = color;
            }
        }
    }

    /// <summary>As much of a line of the area as lies on the canvas.</summary>
    Span<uint> Line(Area area, int y)
    {
        var row = height - 1 - area.Top - y;
        if (row < 0 || area.Left >= width) return default;
        return MemoryMarshal.Cast<byte, uint>(canvas.AsSpan())
            .Slice(row * width + area.Left, Math.Min(area.Width, width - area.Left));
    }
}
