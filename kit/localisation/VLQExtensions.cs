/*
 * Adds compact integers and nullable strings to BinaryWriter and BinaryReader. The narrower
 * overloads widen to 64 bits, and on reading a checked cast throws if the value doesn't fit.
 * Signed and unsigned forms differ in the first byte, so a value must be read with the signedness
 * it was written with: unsigned 64 is the byte 0x40, which reads as -1 when signed.
 */
namespace Corvane.Localisation;

/// <summary>
/// Integers of variable length, least significant group first; bit 7 of a byte says that another follows.
/// Signed ones keep the sign in bit 6 of the first byte.
/// </summary>
public static class VLQExtensions
{
    public static void WriteVLQ(this BinaryWriter writer, short value) => writer.WriteVLQ((long)value);
    public static void WriteVLQ(this BinaryWriter writer, int value) => writer.WriteVLQ((long)value);

    public static void WriteVLQ(this BinaryWriter writer, long value)
    {
        // The complement makes a negative value non-negative and, unlike negation, also works for
        // long.MinValue. For -65 it is 64: the low six bits are 0, the sign and continuation bits
        // make 0xC0, and the rest, 1, follows as 0x01.
        var rest = (ulong)(value < 0 ? ~value : value);
        var first = (byte)((rest & 0x3F) | (value < 0 ? 0x40u : 0));
        rest >>= 6;
        writer.Write(rest == 0 ? first : (byte)(first | 0x80));
        if (rest != 0) writer.WriteVLQ(rest);
    }

    public static void WriteVLQ(this BinaryWriter writer, ushort value) => writer.WriteVLQ((ulong)value);
    public static void WriteVLQ(this BinaryWriter writer, uint value) => writer.WriteVLQ((ulong)value);

    public static void WriteVLQ(this BinaryWriter writer, ulong value)
    {
        // 300 is written as 0xAC, its low seven bits with bit 7 set, and then 0x02.
        for (; value > 0x7F; value >>= 7) writer.Write((byte)(value | 0x80));
        writer.Write((byte)value);
    }

    public static short ReadVLQInt16(this BinaryReader reader) => checked((short)reader.ReadVLQInt64());
    public static int ReadVLQInt32(this BinaryReader reader) => checked((int)reader.ReadVLQInt64());

    public static long ReadVLQInt64(this BinaryReader reader)
    {
        var first = reader.ReadByte();
        var value = (ulong)(first & 0x3F);
        // The first byte held six bits of the value, so the following groups start at bit 6.
        if ((first & 0x80) != 0) value |= ReadGroups(reader, 6);
        var magnitude = checked((long)value);
        return (first & 0x40) != 0 ? ~magnitude : magnitude;
    }

    public static ushort ReadVLQUInt16(this BinaryReader reader) => checked((ushort)reader.ReadVLQUInt64());
    public static uint ReadVLQUInt32(this BinaryReader reader) => checked((uint)reader.ReadVLQUInt64());
    public static ulong ReadVLQUInt64(this BinaryReader reader) => ReadGroups(reader, 0);

    static ulong ReadGroups(BinaryReader reader, int shift)
    {
        for (var value = 0ul; ; shift += 7)
        {
            var next = reader.ReadByte();
            var bits = (ulong)(next & 0x7F);
            // Shifting there and back shows whether bits fell off the top. C# uses only the low
            // six bits of a shift count for a ulong, so shifts beyond 63 need their own test.
            // Groups of zeros pass at any length.
            if (bits != 0 && (shift > 63 || bits << shift >> shift != bits))
                throw new OverflowException("An integer is too long.");
            if (shift <= 63) value |= bits << shift;
            if ((next & 0x80) == 0) return value;
        }
    }

    public static void WriteNullableString(this BinaryWriter writer, string? text)
    {
        // The flag in front keeps null apart from an empty string.
        writer.Write(text is not null);
        if (text is not null) writer.Write(text);
    }

    public static string? ReadNullableString(this BinaryReader reader) =>
        reader.ReadBoolean() ? reader.ReadString() : null;
}
