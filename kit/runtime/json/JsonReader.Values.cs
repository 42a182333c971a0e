/*
 * Reads null, bools, strings and numbers once Next has recognised the first character. Next leaves
 * tokenPosition on that character and position just behind it; numbers and words are read from
 * tokenPosition, strings from position. A method moves position behind the value only when it
 * succeeds, and otherwise ThrowError reports the place. Character classes and powers of ten come
 * from static tables built once, and characters from U+0100 up are kept out of the 256-entry
 * tables.
 */
namespace Corvane.Runtime;

// Reading the text of single values, from the token that was recognised by its first character.
public sealed partial class JsonReader
{
    const string Blanks = "\t\n\v\f\r \u0085\u00A0";

    static readonly JsonToken[] tokens = MakeTable(CharToToken);
    /// <summary>
    /// What may follow a number in general. The table for a lone zero is narrower: 12 may be
    /// followed directly by a quote, 0 may not.
    /// </summary>
    static readonly bool[] endsWord = MakeTable(c => (Blanks + "{}[],:\"").Contains(c));
    static readonly bool[] endsZero = MakeTable(c => (Blanks + "}],").Contains(c));
    /// <summary>
    /// Holds the exponents -128 to 127, each at index exponent + 128, so 10^0 is at 128.
    /// </summary>
    static readonly double[] powersOfTen = [.. Enumerable.Range(-128, 256).Select(e => Math.Pow(10, e))];

    static T[] MakeTable<T>(Func<char, T> make) => [.. Enumerable.Range(0, 256).Select(c => make((char)c))];

    static JsonToken CharToToken(char c) => c switch
    {
        '"' => JsonToken.String,
        ',' => JsonToken.Comma,
        '-' or (>= '0' and <= '9') => JsonToken.Number,
        ':' => JsonToken.Colon,
        '[' => JsonToken.ArrayBegin,
        ']' => JsonToken.ArrayEnd,
        '{' => JsonToken.ObjectBegin,
        '}' => JsonToken.ObjectEnd,
        'n' => JsonToken.Null,
        't' => JsonToken.True,
        'f' => JsonToken.False,
        _ => Blanks.Contains(c) ? JsonToken.Whitespace : JsonToken.Undefined,
    };

    static double Exp10(int exponent) =>
        exponent is >= -128 and <= 127 ? powersOfTen[exponent + 128] : Math.Pow(10, exponent);

    JsonToken TokenAt(int index) => text[index] is < '\u0100' and var c ? tokens[c] : JsonToken.Undefined;

    // The end of the text ends everything.
    bool EndsAt(int index, bool[] table) => index >= text.Length || (text[index] is < '\u0100' and var c && table[c]);

    bool IsDigit(int index) => index < text.Length && char.IsAsciiDigit(text[index]);

    /// <summary>
    /// Compares only the word itself. In "nullx" the x stays unread and is met as the next token.
    /// </summary>
    bool TakeWord(string word)
    {
        if (!text.AsSpan(tokenPosition).StartsWith(word, StringComparison.Ordinal))
            return false;
        position = tokenPosition + word.Length;
        return true;
    }

    void ParseNull()
    {
        if (!TakeWord("null"))
            ThrowError($"Unexpected string when null expected at '{tokenPosition}'");
    }

    bool ParseBool()
    {
        if (TakeWord("true"))
            return true;
        if (!TakeWord("false"))
            ThrowError($"Unexpected string when bool expected at '{tokenPosition}'");
        return false;
    }

    JsonString ParseJsonString()
    {
        var start = position;
        if (start == text.Length)
            ThrowError("Dummy input string");
        // Continuing at a backslash adds 2 and so jumps over the escaped character: in a\"b" the
        // first quote does not end the string. Escapes are not decoded here; the result gets the
        // text with start and length.
        for (var i = start; ; i += 2)
        {
            var step = i < text.Length ? text.AsSpan(i).IndexOfAny('"', '\\') : -1;
            if (step < 0)
                ThrowError("Unbalanced input string");
            i += step;
            if (text[i] == '\\')
                continue; // whatever follows is escaped
            position = i + 1;
            return new(text, start, i - start);
        }
    }

    /// <summary>Reads an integer, kept negative on the way so that the least value can be reached.</summary>
    long ParseWhole(long least, string type, string typeInWords)
    {
        var i = tokenPosition;
        var negative = SkipSign(ref i);
        if (!IsDigit(i))
            ThrowError(negative
                ? $"Parse{type} failed. Invalid char '{text[i]}' immediately after a sign char"
                : $"Parse{type} failed. Invalid first char '{text[i]}'");
        // A zero must stand alone, so 007 and 0.5 are refused here, and -0 gives 0.
        if (text[i] == '0')
        {
            if (!EndsAt(i + 1, endsZero))
                ThrowError($"Leading 0 is detected while parsing {typeInWords} value");
            position = i + 1;
            return 0;
        }
        long value = 0;
        for (; IsDigit(i); i++)
        {
            var digit = text[i] - '0';
            // Tests before multiplying, so value cannot overflow. For an int at -214748364, digit
            // 8 gives the limit -214748364 and passes, reaching -2147483648; digit 9 gives
            // -214748363 and is refused.
            if (value < (least + digit) / 10)
                ThrowError($"The number exceeds the range of {type.ToLowerInvariant()} type");
            value = value * 10 - digit;
        }
        // The least value has no positive counterpart: -2147483648 is an int, 2147483648 is not.
        if (!negative && value == least)
            ThrowError($"The number exceeds the range of {type.ToLowerInvariant()} type");
        if (!EndsAt(i, endsWord))
            ThrowError($"Unexpected character after {type.ToLowerInvariant()} number");
        position = i;
        return negative ? value : -value;
    }

    double ParseNumber()
    {
        var i = tokenPosition;
        var negative = SkipSign(ref i);
        if (!IsDigit(i))
            ThrowError(negative
                ? $"Invalid char '{text[i]}' immediately after a sign char"
                : $"Invalid first char '{text[i]}' in a number");
        if (text[i] == '0' && (i + 1 == text.Length || text[i + 1] != '.'))
        {
            if (!EndsAt(i + 1, endsZero))
                ThrowError("Leading 0 is detected while parsing a number");
            position = i + 1;
            return 0;
        }

        // Digits on both sides of the point go into one mantissa, and each one behind the point
        // lowers the exponent. 1.25e3 becomes 125 with exponent -2 + 3 = 1, so 1250.
        double mantissa = 0;
        for (; IsDigit(i); i++)
            mantissa = mantissa * 10 + (text[i] - '0');
        var exponent = 0;
        if (i < text.Length && text[i] == '.')
            for (i++; IsDigit(i); i++, exponent--)
                mantissa = mantissa * 10 + (text[i] - '0');
        if (i < text.Length && text[i] is 'e' or 'E')
            exponent += ParseExponent(ref i);
        if (!EndsAt(i, endsWord))
            ThrowError("Unexpected character after number");
        position = i;
        // A zero mantissa is left alone, since 0 times an infinite power, as in 0.0e999, would be
        // NaN.
        if (exponent != 0 && mantissa != 0)
            mantissa *= Exp10(exponent);
        return negative ? -mantissa : mantissa;
    }

    int ParseExponent(ref int i)
    {
        i++;
        var negative = i < text.Length && text[i] == '-';
        if (negative)
            i++;
        if (i < text.Length && text[i] == '+')
            i++;
        var value = 0;
        // The cap also keeps the int from overflowing, however many digits follow.
        for (; IsDigit(i); i++)
            value = Math.Min(value * 10 + (text[i] - '0'), 100_000); // beyond every double
        return negative ? -value : value;
    }

    /// <summary>
    /// Moves i to the character behind a minus and makes sure there is one, so callers may read
    /// text[i].
    /// </summary>
    bool SkipSign(ref int i)
    {
        if (text[i] != '-')
            return false;
        if (++i == text.Length)
            ThrowError("Unexpected end of json after the '-' sign");
        return true;
    }
}
