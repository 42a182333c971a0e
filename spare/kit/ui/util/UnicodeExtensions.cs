using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.Ui;

/// <summary>Between texts and the numbers of their characters.</summary>
public static partial class UnicodeExtensions
{
    /// <summary>Asks for the coloured form of the character before it; says nothing by itself.</summary>
    public const int EMOJI_VARIATION_SEQUENCE = 0xFE0F;

    public static int? ConvertUnicodeHexCodeToInt(string? hexCode) =>
        int.TryParse(hexCode, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var code) ? code : null;

    public static int ConvertStringToUTF32Int(string text) => char.ConvertToUtf32(text, 0);

    /// <summary>Empty when there is no such character.</summary>
    public static string ConvertUTF32IntToString(int codePoint) =>
        Rune.IsValid(codePoint) ? char.ConvertFromUtf32(codePoint) : "";

    public static List<int> ToUnicodeCharacterCodes(this string? text)
    {
        var codes = new List<int>();
        for (var i = 0; i < text?.Length; i++)
        {
            if (i + 1 < text.Length && char.IsSurrogatePair(text[i], text[i + 1]))
                codes.Add(char.ConvertToUtf32(text, i++));
            else if (text[i] != EMOJI_VARIATION_SEQUENCE)
                codes.Add(text[i]);
        }
        return codes;
    }

    /// <summary>Replaces escapes of four digits, such as \u00e9, by their characters.</summary>
    public static string UnescapeUnicodeCharacters(this string? text) =>
        Escape().Replace(text ?? "", match => ((char)Convert.ToUInt16(match.Groups[1].Value, 16)).ToString());

    [GeneratedRegex(@"\\[Uu]([0-9A-Fa-f]{4})")]
    private static partial Regex Escape();
}
