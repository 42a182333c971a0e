using System.Globalization;

namespace Corvane.Runtime;

/// <summary>What every reader and writer of JSON here shares: escapes, number texts and the bound on nesting.</summary>
static class JsonText
{
    /// <summary>Deeper text is refused: each level costs stack, and a stack overflow ends the process.</summary>
    public const int MaxDepth = 512;

    /// <summary>Room for any number or escape that this class formats.</summary>
    public const int LongestToken = 32;

    /// <summary>
    /// The character that a letter after a backslash stands for; none for `u` and for letters that mean nothing.
    /// </summary>
    public static char? Unescape(char letter) => letter switch
    {
        '"' or '/' or '\\' => letter,
        'b' => '\b',
        'f' => '\f',
        'n' => '\n',
        'r' => '\r',
        't' => '\t',
        _ => null,
    };

    /// <summary>Writes the escaped form of one character and returns its length.</summary>
    public static int Escape(char c, Span<char> target, bool upperCase)
    {
        target[0] = '\\';
        var letter = c switch
        {
            '"' or '\\' => c,
            '\b' => 'b',
            '\f' => 'f',
            '\n' => 'n',
            '\r' => 'r',
            '\t' => 't',
            _ => 'u',
        };
        target[1] = letter;
        if (letter != 'u')
            return 2;
        ((int)c).TryFormat(target[2..], out _, upperCase ? "X4" : "x4", CultureInfo.InvariantCulture);
        return 6;
    }

    /// <summary>Fifteen significant digits, so that 0.1 + 0.2 is stored as 0.3.</summary>
    public static int Format(double value, Span<char> target) => Format(value, target, "G15");

    /// <summary>Seven significant digits.</summary>
    public static int Format(float value, Span<char> target) => Format(value, target, "G7");

    static int Format<T>(T value, Span<char> target, string format) where T : struct, IFloatingPointIeee754<T>
    {
        if (!T.IsFinite(value))
        {
            // Its usual text would make the whole document unreadable.
            Log<JsonWriter>.Error("JSON has no number for {0}, so it is written as null.", value);
            "null".CopyTo(target);
            return 4;
        }
        if (T.IsZero(value))
            value = T.Zero; // negative zero would print its sign
        value.TryFormat(target, out var length, format, CultureInfo.InvariantCulture);
        return length;
    }
}
