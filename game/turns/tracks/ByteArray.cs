using System.Buffers.Binary;
using System.Text;

namespace Pictaro.Turns;

/// <summary>
/// A growing buffer with one cursor. Numbers are written with their highest byte first. Writing in the middle cuts off
/// what lay behind; reading knows the capacity only, so that whoever reads a track looks at <see cref="Length"/> first.
/// </summary>
public sealed class ByteArray(int size)
{
    const int LeastGrowth = 16384;

    /// <summary>Bytes that are read of a text that ends with a zero.</summary>
    public const int LongestString = 128;

    public byte[] Buffer { get; private set; } = new byte[size];

    /// <summary>The cursor: the next byte to read or to write.</summary>
    public int Position { get; set; }

    /// <summary>How many bytes mean something.</summary>
    public int Length { get; set; }

    /// <summary>The capacity.</summary>
    public int Size => Buffer.Length;

    public int bytesAvailable => Size - Position;

    public ReadOnlySpan<byte> Contents => Buffer.AsSpan(0, Length);

    public void Clear() => Position = Length = 0;

    /// <summary>Skips so many bytes; back for a negative number.</summary>
    public void UpdateBufferPosition(int size) => Position += size;

    public void Print()
    {
        foreach (var value in Contents) Engine.Log(LogKind.Info, "BYTE = " + value);
    }

    public byte ReadByte() => Buffer[Position++];

    public byte ReadUnsignedByte() => ReadByte();

    public short ReadShort() => (short)ReadUnsignedShort();

    public ushort ReadUnsignedShort()
    {
        var high = ReadByte();
        return (ushort)(high << 8 | ReadByte());
    }

    public int ReadInt()
    {
        var high = ReadUnsignedShort();
        return high << 16 | ReadUnsignedShort();
    }

    public byte[] ReadBytes(int size)
    {
        var read = Buffer.AsSpan(Position, size).ToArray();
        Position += size;
        return read;
    }

    /// <summary>A text that ends with a zero, or after 128 bytes, when the next byte stays unread.</summary>
    public string ReadString()
    {
        var start = Position;
        while (Position - start < LongestString)
            if (ReadByte() == 0)
                return Encoding.UTF8.GetString(Buffer, start, Position - start - 1);
        return Encoding.UTF8.GetString(Buffer, start, LongestString);
    }

    /// <summary>A text behind the complement of its length.</summary>
    public string ReadStringWithLength()
    {
        var length = ReadByte() ^ 0xFF;
        return Encoding.UTF8.GetString(ReadBytes(length));
    }

    public void WriteByte(byte value) => Claim(1)[0] = value;

    public void WriteShort(int value) => BinaryPrimitives.WriteInt16BigEndian(Claim(2), (short)value);

    public void WriteInt(int value) => BinaryPrimitives.WriteInt32BigEndian(Claim(4), value);

    public void WriteBytes(ReadOnlySpan<byte> buffer)
    {
        if (!buffer.IsEmpty) buffer.CopyTo(Claim(buffer.Length));
    }

    /// <summary>
    /// Ends the text with a zero. What cannot be read back in one piece is cut between two characters.
    /// </summary>
    public void WriteString(string text)
    {
        WriteBytes(Utf8(text, LongestString - 1));
        WriteByte(0);
    }

    public void WriteStringWithLength(string text)
    {
        var bytes = Utf8(text, byte.MaxValue);
        WriteByte((byte)~bytes.Length);
        WriteBytes(bytes);
    }

    /// <summary>The first bytes, wherever the cursor stands.</summary>
    public byte[] GetContents(int size, bool updatePosition = false)
    {
        var contents = Buffer.AsSpan(0, size).ToArray();
        if (updatePosition) Position += size;
        return contents;
    }

    /// <summary>Replaces the contents; an empty array changes nothing.</summary>
    public void SetData(ReadOnlySpan<byte> data)
    {
        if (data.IsEmpty) return;
        Clear();
        WriteBytes(data);
    }

    public void CopyContents(ByteArray other) => SetData(other.Contents);

    /// <summary>
    /// Takes a part of another buffer. Bounds that make no sense, or are both 0, leave this one empty and give false.
    /// </summary>
    public bool CopyContents(ByteArray other, int startIndex, int endIndex)
    {
        if (other.Length <= 0) return false;
        var from = other.Contents;
        Clear();
        if (startIndex < 0 || endIndex < startIndex || endIndex > from.Length || endIndex == 0) return false;
        WriteBytes(from[startIndex..endIndex]);
        return true;
    }

    public ByteArray Clone()
    {
        var clone = new ByteArray(Size);
        clone.CopyContents(this);
        return clone;
    }

    /// <summary>Makes room for so many bytes behind the cursor.</summary>
    public void CheckBufferSize(int bytesRequested)
    {
        if (bytesAvailable >= bytesRequested) return;
        var larger = new byte[Size + Math.Max(LeastGrowth, bytesRequested)];
        Buffer.CopyTo(larger, 0);
        Buffer = larger;
    }

    Span<byte> Claim(int count)
    {
        CheckBufferSize(count);
        var claimed = Buffer.AsSpan(Position, count);
        Length = Position += count;
        return claimed;
    }

    static byte[] Utf8(string text, int limit)
    {
        if (Encoding.UTF8.GetByteCount(text) <= limit) return Encoding.UTF8.GetBytes(text);
        var bytes = new byte[limit];
        Encoding.UTF8.GetEncoder().Convert(text, bytes, true, out _, out var used, out _);
        return bytes[..used];
    }
}
