/*
 * Turns a player's number into a finished PNG, held in memory and built without an image library.
 * Paint seeds a generator with the number, draws the features from it, asks ColorAt for the colour
 * of points across the square, and hands the raw rows to Png. Png packs them and has Chunk frame
 * each part. No state outlives a call.
 */
using System.Buffers.Binary;
using System.IO.Compression;

namespace Pictaro.Backend.Players;

/// <summary>Draws a face for whoever has no picture: the same one for the same number, always.</summary>
static class Portrait
{
    const int Size = 160;

    static readonly uint[] Grounds = [0x5B8DEF, 0xF2784B, 0x3FB68B, 0xF5B83D, 0x9B6BDF, 0xE8608A, 0x38A9C9, 0x7FB548];
    static readonly uint[] Skins = [0xFFE0C2, 0xF3C69A, 0xD99E6A, 0xA9714B, 0x7A4B30];
    static readonly uint[] Hairs = [0x2E2622, 0x6B3F26, 0xB5733A, 0xE9C46A, 0xC94F2E, 0x8A8F98, 0x4A3B8F];

    public static byte[] Paint(long player)
    {
        // The remainder fits an int, even if the product wraps. The order of the draws below is
        // part of the face: one put in between changes all that follow it.
        var random = new Random((int)(player * 2654435761 % int.MaxValue));
        var ground = Grounds[random.Next(Grounds.Length)];
        var skin = Skins[random.Next(Skins.Length)];
        var hair = Hairs[random.Next(Hairs.Length)];
        var fringe = 0.30 + random.NextDouble() * 0.12;
        var parting = -0.25 + random.NextDouble() * 0.5;
        var smile = 0.10 + random.NextDouble() * 0.10;
        var glasses = random.Next(4) == 0;
        var longHair = random.Next(2) == 0;

        // Both coordinates run from -1 to 1, y downwards. What lies in front is tested first, so
        // the order of the returns is the order of the layers.
        uint ColorAt(double x, double y)
        {
            // Distance in units of an ellipse's half-axes: below 1 is inside.
            double From(double px, double py, double wide = 1, double high = 1) => Math.Sqrt(Math.Pow((x - px) / wide, 2) + Math.Pow((y - py) / high, 2));
            var eye = Math.Min(From(-0.17, 0.02), From(0.17, 0.02));
            var face = From(0, 0.05, 0.44, 0.5);
            if (face < 1)
            {
                if (eye < 0.05)
                    return 0x2A2530;
                if (glasses && (Math.Abs(eye - 0.12) < 0.014 || (Math.Abs(y - 0.02) < 0.012 && Math.Abs(x) < 0.06)))
                    return 0x2A2530;
                // The circle's lowest point stays at y 0.26 whatever its radius, and only its
                // bottom arc is drawn.
                var mouth = From(0, 0.26 - smile, 1, 1);
                if (y > 0.26 - smile * 0.2 && Math.Abs(mouth - smile) < 0.016)
                    return 0xA8433C;
                // The hairline is a parabola, highest at the parting and falling to both sides.
                if (y < -fringe + Math.Pow(x - parting, 2) * 0.9)
                    return hair;
                return skin;
            }
            if (From(0, -0.05, 0.53, 0.55) < 1 && (longHair || y < 0.05))
                return hair;
            // Three places on among eight colours is never the ground itself: index 6 gives 1.
            if (From(0, 1.05, 0.62, 0.48) < 1)
                return Grounds[(Array.IndexOf(Grounds, ground) + 3) % Grounds.Length];
            return Math.Abs(x) < 0.14 && y > 0.3 && y < 0.75 ? skin : ground;
        }

        var rows = new byte[Size * (Size * 3 + 1)];
        var at = 0;
        for (var row = 0; row < Size; row++)
        {
            // Each PNG row starts with a filter byte; the zero left here means unfiltered.
            at++;
            for (var column = 0; column < Size; column++)
            {
                int red = 0, green = 0, blue = 0;
                for (var sample = 0; sample < 9; sample++)
                {
                    // Nine points per pixel, at 1/6, 3/6 and 5/6 of its width and height, are
                    // averaged to smooth the edges.
                    var color = ColorAt((column + (sample % 3 + 0.5) / 3) / Size * 2 - 1, (row + (sample / 3 + 0.5) / 3) / Size * 2 - 1);
                    red += (int)(color >> 16 & 255);
                    green += (int)(color >> 8 & 255);
                    blue += (int)(color & 255);
                }
                rows[at++] = (byte)(red / 9);
                rows[at++] = (byte)(green / 9);
                rows[at++] = (byte)(blue / 9);
            }
        }
        return Png(rows);
    }

    static byte[] Png(byte[] rows)
    {
        using var file = new MemoryStream();
        file.Write([0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10]);
        var header = new byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, Size);
        BinaryPrimitives.WriteInt32BigEndian(header.AsSpan(4), Size);
        // Eight bits a channel, then colour type 2, plain RGB. The last three bytes stay zero:
        // deflate, standard filtering, no interlacing.
        header[8] = 8;
        header[9] = 2;
        Chunk(file, "IHDR"u8, header);
        using var packed = new MemoryStream();
        // Disposing the stream writes the end of the zlib data, so it must come before ToArray.
        using (var zip = new ZLibStream(packed, CompressionLevel.Optimal, leaveOpen: true))
            zip.Write(rows);
        Chunk(file, "IDAT"u8, packed.ToArray());
        Chunk(file, "IEND"u8, []);
        return file.ToArray();
    }

    static void Chunk(Stream file, ReadOnlySpan<byte> name, byte[] data)
    {
        Span<byte> number = stackalloc byte[4];
        BinaryPrimitives.WriteInt32BigEndian(number, data.Length);
        file.Write(number);
        byte[] body = [.. name, .. data];
        file.Write(body);
        // CRC-32 over name and data, while the length above counts the data alone.
        var sum = uint.MaxValue;
        foreach (var value in body)
        {
            sum ^= value;
            for (var bit = 0; bit < 8; bit++)
                sum = sum >> 1 ^ (sum & 1) * 0xEDB88320;
        }
        BinaryPrimitives.WriteUInt32BigEndian(number, ~sum);
        file.Write(number);
    }
}
