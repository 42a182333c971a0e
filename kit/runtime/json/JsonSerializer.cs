using System.Collections;
using System.Globalization;
using System.Text;

namespace Corvane.Runtime;

/// <summary>The writer behind <see cref="Json"/>. Its text is plain ASCII.</summary>
sealed class JsonSerializer(bool makeHumanReadable)
{
    readonly StringBuilder builder = new();
    int depth;

    public string Serialize(object? value)
    {
        SerializeValue(value);
        return builder.ToString();
    }

    void SerializeValue(object? value)
    {
        switch (value)
        {
            case null:
                builder.Append("null");
                break;
            case IDictionary map:
                SerializeObject(map);
                break;
            case string text:
                SerializeString(text);
                break;
            case IEnumerable sequence:
                SerializeArray(sequence);
                break;
            case char c:
                SerializeString([c]);
                break;
            case bool b:
                builder.Append(b ? "true" : "false");
                break;
            default:
                SerializeOther(value);
                break;
        }
    }

    void SerializeObject(IDictionary map)
    {
        builder.Append('{');
        depth++;
        var first = true;
        StartLine();
        foreach (DictionaryEntry entry in map)
        {
            if (!first)
            {
                builder.Append(',');
                StartLine();
            }
            first = false;
            if (makeHumanReadable)
                builder.Append('\t', depth);
            SerializeString(Convert.ToString(entry.Key, CultureInfo.InvariantCulture));
            builder.Append(makeHumanReadable ? " : " : ":");
            SerializeValue(entry.Value);
        }
        depth--;
        StartLine();
        if (makeHumanReadable)
            builder.Append('\t', depth);
        builder.Append('}');
    }

    void StartLine()
    {
        if (makeHumanReadable)
            builder.AppendLine();
    }

    void SerializeArray(IEnumerable sequence)
    {
        builder.Append('[');
        var first = true;
        foreach (var item in sequence)
        {
            if (!first)
                builder.Append(',');
            first = false;
            SerializeValue(item);
        }
        builder.Append(']');
    }

    void SerializeString(ReadOnlySpan<char> text)
    {
        Span<char> escape = stackalloc char[JsonText.LongestToken];
        builder.Append('"');
        foreach (var c in text)
            if (c is >= ' ' and <= '~' and not ('"' or '\\'))
                builder.Append(c);
            else
                builder.Append(escape[..JsonText.Escape(c, escape, upperCase: false)]);
        builder.Append('"');
    }

    void SerializeOther(object value)
    {
        Span<char> number = stackalloc char[JsonText.LongestToken];
        switch (value)
        {
            case double d:
                builder.Append(number[..JsonText.Format(d, number)]);
                break;
            case float f:
                builder.Append(number[..JsonText.Format(f, number)]);
                break;
            case decimal or sbyte or byte or short or ushort or int or uint or long or ulong:
                builder.Append(CultureInfo.InvariantCulture, $"{value}");
                break;
            default:
                SerializeString(Convert.ToString(value, CultureInfo.InvariantCulture));
                break;
        }
    }
}
