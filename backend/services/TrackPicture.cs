using System.Buffers.Binary;

namespace Pictaro.Backend.Services;

/// <summary>
/// Turns the track of a drawing into a picture for a page. A damaged one gives what stands before the damage.
/// </summary>
static class TrackPicture
{
    const int Word = 0, Size = 1, PenSize = 2, PenColor = 3, PenDown = 4, PenUp = 5, Move4 = 6, Move8 = 7, Move16 = 8;
    const int ActivateEraser = 9, ActivatePen = 10, Trash = 12, Tool = 14, Clear = 15, EraserTool = 13;

    /// <summary>Bytes after the time, by the type of the command.</summary>
    static ReadOnlySpan<byte> Operands => [0, 4, 4, 4, 0, 0, 1, 2, 4, 0, 0, 0, 0, 0, 1, 4];

    /// <summary>A picture for each time that the canvas was cleared: what offends may have been wiped away.</summary>
    public static string ToSvg(ReadOnlySpan<byte> track)
    {
        // The paper of a track may be larger than the one on the screen, to which the widths of the pens belong.
        const int shownWidth = 1080;
        List<StringBuilder> sheets = [new()];
        int width = shownWidth, height = 960, x = 0, y = 0, pen = 16;
        uint color = 0;
        bool isDown = false, isErasing = false;
        while (Next(ref track, out var type, out var value))
        {
            switch (type)
            {
                case Size: (width, height) = (Short(value), Short(value[2..])); break;
                case PenSize: pen = BinaryPrimitives.ReadInt32BigEndian(value); break;
                case PenColor: color = BinaryPrimitives.ReadUInt32BigEndian(value) >> 8; break;
                case ActivateEraser or ActivatePen: isErasing = type == ActivateEraser; break;
                case Tool: isErasing = value[0] == EraserTool; break;
                case Move4: MoveBy(Nibble(value[0] >> 4), Nibble(value[0] & 15)); break;
                case Move8: MoveBy((sbyte)value[0], (sbyte)value[1]); break;
                case Move16: MoveBy(Short(value), Short(value[2..])); break;
                case PenUp: Lift(); break;
                case PenDown:
                    Lift();
                    isDown = true;
                    var ink = isErasing ? 0xFFFFFF : color;
                    sheets[^1].Append(CultureInfo.InvariantCulture,
                        $"<path stroke=\"#{ink:X6}\" stroke-width=\"{pen * width / shownWidth}\" d=\"M{x} {y}h0");
                    break;
                case Trash or Clear:
                    Lift();
                    sheets.Add(new());
                    break;
            }
        }
        Lift();
        var head = FormattableString.Invariant(
            $"<svg viewBox=\"0 0 {width} {height}\" fill=\"none\" stroke-linecap=\"round\" stroke-linejoin=\"round\">");
        return string.Concat(
            sheets.Where(sheet => sheet.Length > 0).Select(sheet => $"<section>{head}{sheet}</svg></section>"));

        void MoveBy(int right, int down)
        {
            x += right;
            y += down;
            if (isDown)
                sheets[^1].Append(CultureInfo.InvariantCulture, $"L{x} {y}");
        }

        void Lift()
        {
            if (isDown)
                sheets[^1].Append("\"/>");
            isDown = false;
        }
    }

    static bool Next(ref ReadOnlySpan<byte> track, out int type, out ReadOnlySpan<byte> value)
    {
        type = 0;
        value = default;
        if (track.IsEmpty)
            return false;
        type = track[0] >> 4;
        var start = 1 + ((track[0] & 15) is < 3 and var time ? time + 1 : 0);
        if (track.Length < start)
            return false;
        var length = type == Word ? WordLength(track[start..]) : Operands[type];
        if (length < 0 || track.Length < start + length)
            return false;
        value = track.Slice(start, length);
        track = track[(start + length)..];
        return true;
    }

    /// <summary>A category with its length, two numbers, and a word that ends with a zero.</summary>
    static int WordLength(ReadOnlySpan<byte> rest)
    {
        var word = rest.IsEmpty ? 1 : 3 + (rest[0] ^ 0xFF);
        return word <= rest.Length && rest[word..].IndexOf((byte)0) is >= 0 and var letters ? word + letters + 1 : -1;
    }

    static int Short(ReadOnlySpan<byte> value) => BinaryPrimitives.ReadInt16BigEndian(value);

    static int Nibble(int half) => half < 9 ? half : half - 16;
}
