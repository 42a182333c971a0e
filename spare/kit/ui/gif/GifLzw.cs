namespace Corvane.Ui;

/// <summary>Unpacks the colour indices of one image. Its tables serve all images of a file.</summary>
sealed class GifLzw
{
    const int MaxStackSize = 4096;
    const int LargestCodeSize = 8;

    readonly short[] prefix = new short[MaxStackSize];
    readonly byte[] suffix = new byte[MaxStackSize];
    readonly byte[] stack = new byte[MaxStackSize + 1];

    /// <summary>
    /// Reads all blocks of the image. Where the data ends early or makes no sense, the rest is index 0.
    /// </summary>
    public void Decode(GifInput input, Span<byte> pixels)
    {
        var codeSize = input.ReadByte();
        if (codeSize is < 0 or > LargestCodeSize)
        {
            input.IsBroken = true;
            return;
        }
        pixels.Clear();
        var codes = new Codes(input);
        Unpack(ref codes, codeSize, pixels);
        if (!codes.HasEnded) input.Skip();
    }

    void Unpack(ref Codes codes, int codeSize, Span<byte> pixels)
    {
        var clear = 1 << codeSize;
        for (var i = 0; i < clear; i++) suffix[i] = (byte)i;
        var (width, free, previous) = (codeSize + 1, clear + 2, -1);
        byte first = 0;
        for (var written = 0; written < pixels.Length;)
        {
            var code = codes.Read(width);
            if (code < 0 || code > free || code == clear + 1) return;
            if (code == clear)
            {
                (width, free, previous) = (codeSize + 1, clear + 2, -1);
                continue;
            }
            if (previous < 0)
            {
                // Anything but a colour would become an entry that leads to itself.
                if (code > clear) return;
                pixels[written++] = first = (byte)code;
                previous = code;
                continue;
            }

            var top = 0;
            if (code == free) stack[top++] = first;
            var link = code == free ? previous : code;
            for (; link > clear; link = prefix[link]) stack[top++] = suffix[link];
            stack[top++] = first = suffix[link];
            while (top > 0 && written < pixels.Length) pixels[written++] = stack[--top];

            // A full table stays as it is until the file clears it.
            if (free < MaxStackSize)
            {
                prefix[free] = (short)previous;
                suffix[free++] = first;
                if (free % (1 << width) == 0 && free < MaxStackSize) width++;
            }
            previous = code;
        }
    }

    /// <summary>Codes lie across the blocks, the lowest bit first.</summary>
    ref struct Codes(GifInput input)
    {
        ReadOnlySpan<byte> block;
        int bits;
        int count;

        public bool HasEnded { get; private set; }

        /// <summary>-1 when the blocks have ended.</summary>
        public int Read(int width)
        {
            for (; count < width; count += 8)
            {
                if (block.IsEmpty) block = input.ReadBlock();
                HasEnded = block.IsEmpty;
                if (HasEnded) return -1;
                bits |= block[0] << count;
                block = block[1..];
            }
            var code = bits & ((1 << width) - 1);
            bits >>= width;
            count -= width;
            return code;
        }
    }
}
