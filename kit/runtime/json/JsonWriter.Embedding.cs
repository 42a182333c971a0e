using System.Diagnostics.CodeAnalysis;

namespace Corvane.Runtime;

// Copying JSON that was written elsewhere: checked on the way, without its blanks, in this writer's own layout.
public sealed partial class JsonWriter
{
    const string EmbeddedBlanks = " \t\n\r";

    void ValidateAndWriteString(string text)
    {
        var last = ' '; // the last character written
        for (var i = 0; i < text.Length; i++)
        {
            var c = text[i];
            switch (c)
            {
                case ' ' or '\t' or '\n' or '\r':
                    continue;
                case '{' or '[':
                    if (EndsValue(last))
                        Refuse($"Unexpected {(c == '{' ? "object" : "array")} start in serialized JSON string", i,
                            text);
                    Append(c);
                    groups.Push(c == '{' ? GroupType.Object : GroupType.Array);
                    EmitNewline(groups.Count);
                    break;
                case '}' or ']':
                    var type = c == '}' ? GroupType.Object : GroupType.Array;
                    if (!groups.TryPop(out var group) || group != type || last is ':' or ',')
                        Refuse(
                            $"Serialized JSON string will unexpectedly terminate an {(c == '}' ? "object" : "array")}",
                            i, text);
                    EmitNewline(groups.Count);
                    Append(c);
                    break;
                case ',':
                    if (!EndsValue(last))
                        Refuse("Unexpected comma in serialized JSON string", i, text);
                    Append(c);
                    EmitNewline(groups.Count);
                    break;
                case ':':
                    if (last != '"' || (groups.TryPeek(out var open) && open != GroupType.Object))
                        Refuse("Unexpected colon not after a string terminator for an object key", i, text);
                    Append(c);
                    break;
                case '"':
                    if (EndsValue(last))
                        Refuse("Unexpected string start in serialized json string", i, text);
                    i = EmbedString(text, i);
                    break;
                case 't' or 'f' or 'n':
                    var word = c == 't' ? "true" : c == 'f' ? "false" : "null";
                    if (!text.AsSpan(i).StartsWith(word, StringComparison.Ordinal))
                        Refuse("Unexpected token in serialized JSON string", i, text);
                    Append(word);
                    i += word.Length - 1;
                    break;
                case '-' or (>= '0' and <= '9'):
                    if (EndsValue(last))
                        Refuse($"Unexpected number start {c} in serialized json string", i, text);
                    i = EmbedNumber(text, i);
                    break;
                default:
                    Refuse($"Unexpected character '{c}' in serialized JSON string", i, text);
                    break;
            }
            last = text[i];
        }
        if (last == ',')
            throw Failure("Ending comma in serialized JSON string", text, []);
    }

    static bool EndsValue(char c) => c is ']' or '}' or '"' or 'e' or 'l' or (>= '0' and <= '9');

    /// <summary>Returns the index of the closing quote.</summary>
    int EmbedString(string text, int start)
    {
        for (var i = start + 1; i < text.Length; i++)
        {
            var c = text[i];
            if (c == '"')
            {
                Append(text.AsSpan(start, i + 1 - start));
                return i;
            }
            if (c < ' ')
                Refuse($"Unescaped control character {(int)c} found in JSON string", i, text, start);
            if (c == '\\' && ++i < text.Length)
                CheckEscape(text, start, i);
        }
        throw Failure("String unterminated in serialized JSON string", text, text.AsSpan(start));
    }

    void CheckEscape(string text, int start, int i)
    {
        if (text[i] != 'u')
        {
            if (JsonText.Unescape(text[i]) is null)
                Refuse($"Unexpected escape sequence \\{text[i]} in JSON string", i - 1, text, start);
            return;
        }
        if (i + 5 >= text.Length)
            Refuse("Unexpected end of string where hex digit is expected in serialized JSON string", i, text, start);
        for (var digit = i + 1; digit <= i + 4; digit++)
            if (!char.IsAsciiHexDigit(text[digit]))
                Refuse($"Unexpected character {text[digit]} where hex digit expected in serialized JSON string",
                    digit, text, start);
    }

    /// <summary>Returns the index of the number's last character.</summary>
    int EmbedNumber(string text, int start)
    {
        bool point = false, exponent = false;
        var i = start + 1;
        for (; i < text.Length && text[i] is not (',' or ']' or '}') && !EmbeddedBlanks.Contains(text[i]); i++)
        {
            var c = text[i];
            if (char.IsAsciiDigit(c))
                continue;
            switch (c)
            {
                case '.':
                    if (point || exponent)
                        Refuse("Serialized json string has an unexpected decimal", i, text, start);
                    point = true;
                    break;
                case 'e' or 'E':
                    if (exponent)
                        Refuse("Serialized JSON string has a number with multiple exponents", i, text, start);
                    exponent = true;
                    break;
                case '+' or '-':
                    if (text[i - 1] is not ('e' or 'E'))
                        Refuse($"Serialized json string has {c} not at beginning or immediately after exponent",
                            i, text, start);
                    break;
                default:
                    Refuse($"Unexpected character {c} in serialized JSON string", i, text, start);
                    break;
            }
        }
        Append(text.AsSpan(start, i - start));
        return i - 1;
    }

    /// <summary>A string or number is not written yet from its start on.</summary>
    [DoesNotReturn]
    void Refuse(string problem, int index, string text, int? start = null) =>
        throw Failure($"{problem} at index {index}", text, text.AsSpan()[(start ?? index)..index]);

    /// <summary>The sink still gets all that came before the fault.</summary>
    ArgumentException Failure(string problem, string text, ReadOnlySpan<char> unwritten)
    {
        Append(unwritten);
        Flush();
        return new($"{problem}.  String: {text}");
    }
}
