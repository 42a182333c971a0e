/*
 * Turns a JSON text into maps, lists and plain values by recursive descent over one shared
 * position. NextToken names what comes next, ParseValue chooses the method for it, and ParseObject
 * and ParseArray call ParseValue again for what they hold. Marks that open a value, digits and
 * colons are left unread for the method that handles them, while words, commas and closing marks
 * are already taken when NextToken returns. Position and depth live in the instance, so one parser
 * serves one text.
 */
using System.Globalization;
using System.Text;

namespace Corvane.Runtime;

/// <summary>
/// The forgiving parser behind <see cref="Json"/>: what cannot be read is null, and nothing throws. Only a strict one
/// throws, for a bad number and for a text that ends too early.
/// </summary>
sealed class JsonParser(string json, bool strict = false)
{
    enum Token { None, ObjectBegin, ObjectEnd, ArrayBegin, ArrayEnd, Colon, Comma, String, Number, True, False, Null }

    const string Blanks = " \t\n\r";
    const string WordBreaks = Blanks + "{}[],:\"";

    int position;
    int depth;

    /// <summary>
    /// Reads one value and stops; text behind it is not looked at, so "1 2" gives 1.
    /// </summary>
    public object? Parse() => ParseValue();

    object? ParseValue()
    {
        switch (NextToken())
        {
            case Token.String:
                return ParseString();
            case Token.Number:
                return ParseNumber();
            case Token.True:
                return true;
            case Token.False:
                return false;
            // Checked before depth grows, so MaxDepth levels are still read and the next one is
            // not. This keeps the recursion from using up the stack.
            case Token.ObjectBegin or Token.ArrayBegin when depth == JsonText.MaxDepth:
                return GiveUp();
            case Token.ObjectBegin:
                depth++;
                var map = ParseObject();
                depth--;
                return map;
            case Token.ArrayBegin:
                depth++;
                var list = ParseArray();
                depth--;
                return list;
            // Reached by the word null, but also by unknown words, stray marks and the end of the
            // text.
            default:
                return null;
        }
    }

    Dictionary<string, object?>? ParseObject()
    {
        position++;
        var result = new Dictionary<string, object?>();
        while (true)
            switch (NextToken())
            {
                // Commas are merely skipped, so leading, doubled and trailing ones do no harm.
                case Token.Comma:
                    continue;
                case Token.None:
                    return null;
                case Token.ObjectEnd:
                    return result;
                default:
                    if (ParseString() is not { } key || NextToken() != Token.Colon)
                        return null;
                    // NextToken leaves the colon unread; without this step ParseValue would see it
                    // and give null.
                    position++;
                    // A repeated key keeps the later value.
                    result[key] = ParseValue();
                    break;
            }
    }

    List<object?>? ParseArray()
    {
        position++;
        var result = new List<object?>();
        while (true)
        {
            var start = position;
            switch (NextToken())
            {
                case Token.Comma:
                    continue;
                case Token.None or Token.Colon:
                    return null;
                case Token.ArrayEnd:
                    return result;
                default:
                    // NextToken may already have taken a word. For [true] it stands at the closing
                    // bracket by now, so ParseValue must start again from the saved place.
                    position = start;
                    result.Add(ParseValue());
                    break;
            }
        }
    }

    string? ParseString()
    {
        // A key may be asked for when a word has just used up the text. Stepping on would put
        // position beyond the end, where the tests for equality with the length no longer stop it.
        if (position == json.Length)
            return null;
        position++;
        // Stays null until the first escape, so a string without escapes is cut out in one piece.
        StringBuilder? decoded = null;
        for (var start = position; position < json.Length; start = position)
        {
            // Each round copies the plain run up to the next quote or backslash, then deals with
            // that one character.
            var length = json.AsSpan(start).IndexOfAny('"', '\\');
            if (length < 0)
                break;
            position = start + length + 1;
            if (json[position - 1] == '"')
                return decoded is null ? json.Substring(start, length) : decoded.Append(json, start, length).ToString();

            decoded = (decoded ?? new()).Append(json, start, length);
            if (position == json.Length)
                break;
            var letter = json[position++];
            if (letter != 'u')
            {
                decoded.Append(JsonText.Unescape(letter)); // an escape without a meaning is dropped
                continue;
            }
            if (position + 4 > json.Length || !ushort.TryParse(
                    json.AsSpan(position, 4), NumberStyles.AllowHexSpecifier,
                    CultureInfo.InvariantCulture, out var code))
                break;
            decoded.Append((char)code);
            position += 4;
        }
        return (string?)GiveUp();
    }

    object? ParseNumber()
    {
        var word = NextWord();
        if (strict && word.Contains('.'))
            return double.Parse(word, CultureInfo.InvariantCulture);
        // Without a point the word must be a whole number here, so 1e5 throws when strict.
        if (strict)
            return long.Parse(word, CultureInfo.InvariantCulture);
        // The spelling decides the type: 10 becomes a long, 10.0 and 1e1 become doubles. A whole
        // number too large for a long is not tried as a double; it is logged and gives null.
        var isWhole = word.IndexOfAny(".eE") < 0;
        if (isWhole)
        {
            if (long.TryParse(word, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var whole))
                return whole;
        }
        else if (double.TryParse(
            word, NumberStyles.AllowLeadingSign | NumberStyles.AllowDecimalPoint | NumberStyles.AllowExponent,
            CultureInfo.InvariantCulture, out var number) && double.IsFinite(number))
            return number;
        Json.Log.Error("CvMiniJSON {0}.Parse threw an exception: {1}", isWhole ? "Int64" : "Double", word.ToString());
        return null;
    }

    /// <summary>Takes words and closing marks; leaves what starts a longer value.</summary>
    Token NextToken()
    {
        while (position < json.Length && Blanks.Contains(json[position]))
            position++;
        if (position == json.Length)
            return strict ? throw new OverflowException("The text ends where a token is expected.") : Token.None;
        switch (json[position])
        {
            case '{':
                return Token.ObjectBegin;
            case '[':
                return Token.ArrayBegin;
            case '"':
                return Token.String;
            case ':':
                return Token.Colon;
            case '-' or (>= '0' and <= '9'):
                return Token.Number;
            case '}':
                position++;
                return Token.ObjectEnd;
            case ']':
                position++;
                return Token.ArrayEnd;
            case ',':
                position++;
                return Token.Comma;
            default:
                return NextWord() switch
                {
                    "true" => Token.True,
                    "false" => Token.False,
                    "null" => Token.Null,
                    _ => Token.None,
                };
        }
    }

    /// <summary>
    /// Takes everything up to the next blank, bracket, comma, colon or quote, or to the end of the
    /// text.
    /// </summary>
    ReadOnlySpan<char> NextWord()
    {
        var rest = json.AsSpan(position);
        var length = rest.IndexOfAny(WordBreaks);
        var word = length < 0 ? rest : rest[..length];
        position += word.Length;
        return word;
    }

    /// <summary>Leaves nothing to read, so that everything around ends as null too.</summary>
    object? GiveUp()
    {
        position = json.Length;
        return null;
    }
}
