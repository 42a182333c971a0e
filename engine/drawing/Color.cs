/*
 * Turns colour text into four float channels and hands them to SkiaSharp. Parsing brings names and
 * hex digits to bytes, which FromBytes divides by 255; ToString goes back through SKColor, so it
 * keeps only 8 bits per channel. Constructing, multiplying and WithAlpha do not clamp, so values
 * outside 0 to 1 stay as they are.
 */
using System.Globalization;

namespace Vaelo;

/// <summary>Red, green, blue and opacity, each from 0 to 1, not multiplied by the opacity.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    /// <summary>
    /// Left at the struct's default, where all channels are 0; the default A = 1 applies only to
    /// constructor calls.
    /// </summary>
    public static readonly Color Clear;

    /// <summary>
    /// Reads "#RGB", "#RRGGBB" or "#RRGGBBAA" or the name of a web colour; anything else gives transparent black.
    /// </summary>
    public static Color Parse(string? text) => TryParse(text, out var color) ? color : Clear;

    public static bool TryParse(string? text, out Color color)
    {
        color = Clear;
        if (string.IsNullOrWhiteSpace(text)) return false;
        text = text.Trim();
        if (text[0] != '#')
        {
            // An unknown name gives no exception but a colour that is not known, hence the check.
            var named = System.Drawing.Color.FromName(text);
            if (!named.IsKnownColor || named.IsSystemColor) return false;
            color = FromBytes(named.R, named.G, named.B, named.A);
            return true;
        }
        var digits = text[1..];
        // Short forms double each digit: "#F80" becomes FF8800, then FF8800FF with the opacity
        // added below.
        if (digits.Length is 3 or 4) digits = string.Concat(digits.SelectMany(d => new[] { d, d }));
        if (digits.Length == 6) digits += "FF";
        // The length is checked separately because TryParse would also accept fewer digits.
        if (digits.Length != 8
            || !uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var bits))
            return false;
        color = FromBytes((byte)(bits >> 24), (byte)(bits >> 16), (byte)(bits >> 8), (byte)bits);
        return true;
    }

    public static Color FromBytes(byte r, byte g, byte b, byte a = 255) => new(r / 255f, g / 255f, b / 255f, a / 255f);

    public static Color Lerp(Color from, Color to, float t)
    {
        // Opacity is mixed like the other channels, without weighting them by it.
        var mixed = Vector4.Lerp(from.Vector, to.Vector, Math.Clamp(t, 0, 1));
        return new(mixed.X, mixed.Y, mixed.Z, mixed.W);
    }

    public Color WithAlpha(float alpha) => this with { A = alpha };

    /// <summary>"#RRGGBB", or "#RRGGBBAA" when not opaque.</summary>
    public override string ToString()
    {
        var c = (SKColor)this;
        return $"#{c.Red:X2}{c.Green:X2}{c.Blue:X2}{(c.Alpha == 255 ? "" : c.Alpha.ToString("X2"))}";
    }

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static implicit operator SKColorF(Color c) => new(c.R, c.G, c.B, c.A);

    public static explicit operator SKColor(Color c) => (SKColor)(SKColorF)c;

    Vector4 Vector => new(R, G, B, A);
}
