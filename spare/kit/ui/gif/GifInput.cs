namespace Corvane.Ui;

/// <summary>The bytes of a GIF file: numbers, colour tables and the blocks in which all longer data comes.</summary>
sealed class GifInput(Stream stream)
{
    readonly byte[] block = new byte[256];

    public Stream Stream => stream;

    /// <summary>Stays set: nothing that follows a fault can be trusted.</summary>
    public bool IsBroken { get; set; }

    /// <summary>-1 at the end of the stream.</summary>
    public int ReadByte()
    {
        try
        {
            return stream.ReadByte();
        }
        catch (IOException)
        {
            IsBroken = true;
            return 0;
        }
    }

    public int ReadShort() => Fill(block.AsSpan(0, 2)) ? block[0] | block[1] << 8 : 0;

    /// <summary>Valid until the next read; empty where a run of blocks ends.</summary>
    public ReadOnlySpan<byte> ReadBlock()
    {
        var read = block.AsSpan(0, Math.Max(0, ReadByte()));
        return Fill(read) ? read : default;
    }

    public void Skip()
    {
        while (!ReadBlock().IsEmpty) { }
    }

    /// <summary>Red is the lowest byte. Entries that the file does not have are transparent.</summary>
    public void ReadColorTable(uint[] table, int flags)
    {
        Array.Clear(table);
        Span<byte> colors = stackalloc byte[3 * (2 << (flags & 7))];
        if (!Fill(colors)) return;
        for (var i = 0; i < colors.Length / 3; i++)
            table[i] = 0xFF000000 | (uint)(colors[3 * i] | colors[3 * i + 1] << 8 | colors[3 * i + 2] << 16);
    }

    public bool Fill(Span<byte> buffer)
    {
        try
        {
            stream.ReadExactly(buffer);
        }
        catch (IOException)
        {
            IsBroken = true;
        }
        return !IsBroken;
    }
}
