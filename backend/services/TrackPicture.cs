using System.Buffers.Binary;
using System.Net;

namespace Pictaro.Backend.Services;

/// <summary>
/// Turns the track of a drawing into a picture for a page, as it was replayed to whoever has reported it. A damaged one
/// gives what stands before the damage.
/// </summary>
static class TrackPicture
{
    const int Word = 0, Size = 1, PenSize = 2, PenColor = 3, PenDown = 4, PenUp = 5, Move4 = 6, Move8 = 7, Move16 = 8;
    const int Trash = 12;

    /// <summary>The canvas on which everybody sees it, and its largest pen.</summary>
    const int Width = 1080, Height = 960, LargestPen = 160;

    /// <summary>Bytes that the game reads of one.</summary>
    const int LongestWord = 128;

    /// <summary>Bytes after the time, by the type of the command.</summary>
    static ReadOnlySpan<byte> Operands => [0, 4, 4, 4, 0, 0, 1, 2, 4, 0, 0, 0, 0, 0, 1, 4];

    /// <summary>The eraser's colour, and what shows through it here: what offends may have been rubbed out.</summary>
    const uint Paper = 0xFFFFFFFF, ThinPaper = 0xFFFFFFC0;

    /// <summary>Letters. A track says in a byte what takes ten of them here.</summary>
    const int Piece = 16 * 1024;

    /// <summary>Moves in one path. A browser works for a minute at one of hundreds of thousands.</summary>
    const int LongestPath = 1000;

    /// <summary>A picture for each time that the canvas was cleared: what offends may have been wiped away.</summary>
    /// <param name="most">Letters, after which it ends with "…".</param>
    public static IEnumerable<string> ToSvg(byte[] track, int most)
    {
        var svg = new StringBuilder();
        var (width, height, word) = ReadFrame(track);
        int at = 0, x = 0, y = 0, pen = 16;
        var color = 0xFFu;
        var isDown = false;
        // The beginning of the path that the strokes of one pen share. None while the canvas is clear.
        string? path = null;
        var hasDrawn = false;
        var moves = 0;
        while (most > 0 && Next(track, ref at, out var type, out var value))
        {
            switch (type)
            {
                case Size: (width, height) = ReadSize(value); break;
                case PenSize: pen = Math.Clamp(BinaryPrimitives.ReadInt32BigEndian(value), 0, LargestPen); break;
                case PenColor: color = BinaryPrimitives.ReadUInt32BigEndian(value); break;
                case Move4: MoveBy(Nibble(value[0] >> 4), Nibble(value[0] & 15)); break;
                case Move8: MoveBy((sbyte)value[0], (sbyte)value[1]); break;
                case Move16: MoveBy(Short(value), Short(value[2..])); break;
                case PenUp: isDown = false; break;
                case PenDown: PutDown(); break;
                case Trash: End(); break;
            }
            if (svg.Length < Piece)
                continue;
            yield return svg.ToString();
            most -= svg.Length;
            svg.Clear();
        }
        if (!hasDrawn)
        {
            // White paper, and the word.
            color = 0;
            PutDown();
        }
        End(most > 0 ? "" : "…");
        yield return svg.ToString();

        void MoveBy(int right, int down)
        {
            if (isDown && ++moves % LongestPath == 0)
                svg.Append(CultureInfo.InvariantCulture, $"\"/>{path}M{Place()}");
            x += right;
            y += down;
            if (isDown)
                svg.Append(CultureInfo.InvariantCulture, $"L{Place()}");
        }

        // The paper of a track may be larger than the canvas, and need not have its form.
        string Place() => width > 0 && height > 0
            ? FormattableString.Invariant($"{(long)x * Width / width} {(long)y * Height / height}")
            : FormattableString.Invariant($"{x} {y}");

        void PutDown()
        {
            var ink = color == Paper ? ThinPaper : color;
            var wanted = FormattableString.Invariant($"<path stroke=\"#{ink:X8}\" stroke-width=\"{pen}\" d=\"");
            if (path is null)
                // Whoever calls need not be the game, and can name any word.
                svg.Append(CultureInfo.InvariantCulture, $"<section><q>{WebUtility.HtmlEncode(word)}</q>")
                    .Append(CultureInfo.InvariantCulture, $"<svg viewBox=\"0 0 {Width} {Height}\"")
                    .Append(" fill=\"none\" stroke-linecap=\"round\" stroke-linejoin=\"round\">")
                    // A browser with dark pages leaves it white.
                    .Append("<rect width=\"100%\" height=\"100%\" fill=\"#fff\"/>").Append(wanted);
            else if (path != wanted)
                svg.Append("\"/>").Append(wanted);
            path = wanted;
            isDown = hasDrawn = true;
            svg.Append(CultureInfo.InvariantCulture, $"M{Place()}h0");
        }

        void End(string note = "")
        {
            if (path is not null)
                svg.Append("\"/></svg>").Append(note).Append("</section>");
            path = null;
            isDown = false;
        }
    }

    /// <summary>The last size and the last word also hold for what was drawn before them.</summary>
    static (int Width, int Height, string Word) ReadFrame(byte[] track)
    {
        var (at, size, word) = (0, (Width, Height), "");
        while (Next(track, ref at, out var type, out var value))
            if (type == Size)
                size = ReadSize(value);
            else if (type == Word)
                word = Encoding.UTF8.GetString(value[WordStart(value)..]).TrimEnd('\0');
        return (size.Width, size.Height, word);
    }

    static (int Width, int Height) ReadSize(ReadOnlySpan<byte> value) => (Short(value), Short(value[2..]));

    static bool Next(byte[] track, ref int at, out int type, out ReadOnlySpan<byte> value)
    {
        type = 0;
        value = default;
        var rest = track.AsSpan(at);
        if (rest.IsEmpty)
            return false;
        type = rest[0] >> 4;
        var start = 1 + ((rest[0] & 15) is < 3 and var time ? time + 1 : 0);
        if (rest.Length < start)
            return false;
        var length = type == Word ? WordLength(rest[start..]) : Operands[type];
        if (length < 0 || rest.Length < start + length)
            return false;
        value = rest.Slice(start, length);
        at += start + length;
        return true;
    }

    /// <summary>A category with its length, two numbers, and a word that ends with a zero, or by its length.</summary>
    static int WordLength(ReadOnlySpan<byte> rest)
    {
        var word = rest.IsEmpty ? 1 : WordStart(rest);
        if (word > rest.Length)
            return -1;
        var letters = rest[word..].IndexOf((byte)0);
        return word + (letters is >= 0 and < LongestWord ? letters + 1 : LongestWord);
    }

    static int WordStart(ReadOnlySpan<byte> value) => 3 + (value[0] ^ 0xFF);

    static int Short(ReadOnlySpan<byte> value) => BinaryPrimitives.ReadInt16BigEndian(value);

    static int Nibble(int half) => half < 9 ? half : half - 16;
}
