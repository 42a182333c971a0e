using System.Collections;
using System.Globalization;
using System.Text;

namespace Corvane.Runtime;

/// <summary>
/// The writer behind <see cref="Json"/>. Its text is plain ASCII. It goes on value by value, so that a large tree can
/// be written over several frames.
/// </summary>
sealed class JsonSerializer(StringBuilder builder, bool makeHumanReadable)
{
    sealed class Group(IEnumerator items, bool isObject)
    {
        public IEnumerator Items => items;
        public bool IsObject => isObject;
        public bool HasItems;
    }

    readonly Stack<Group> groups = [];
    int depth; // only objects are laid out over lines

    /// <summary>Writes a value; of a map or a list the beginning, the rest follows with <see cref="Step"/>.</summary>
    public void Begin(object? value)
    {
        switch (value)
        {
            case null:
                builder.Append("null");
                break;
            case IDictionary map:
                builder.Append('{');
                depth++;
                StartLine();
                groups.Push(new(map.GetEnumerator(), isObject: true));
                break;
            case string text:
                AppendString(text);
                break;
            case IEnumerable sequence:
                builder.Append('[');
                groups.Push(new(sequence.GetEnumerator(), isObject: false));
                break;
            case char c:
                AppendString([c]);
                break;
            case bool b:
                builder.Append(b ? "true" : "false");
                break;
            default:
                AppendOther(value);
                break;
        }
    }

    /// <summary>Writes the next member or the end of what is open; false when nothing is.</summary>
    public bool Step()
    {
        if (!groups.TryPeek(out var group))
            return false;
        if (!MoveNext(group))
            End(groups.Pop());
        else
        {
            if (group.HasItems)
                builder.Append(',');
            if (group.IsObject)
                BeginMember(group, (DictionaryEntry)group.Items.Current!);
            else
                Begin(group.Items.Current);
            group.HasItems = true;
        }
        return true;
    }

    /// <summary>A sequence that fails on the way ends there.</summary>
    static bool MoveNext(Group group)
    {
        try
        {
            return group.Items.MoveNext();
        }
        catch (Exception e) when (!group.IsObject)
        {
            Log<JsonSerializer>.Error(e, "CvMiniJSON SerializeArray threw an exception: ");
            return false;
        }
    }

    void BeginMember(Group group, DictionaryEntry member)
    {
        if (group.HasItems)
            StartLine();
        Indent();
        AppendString(Convert.ToString(member.Key, CultureInfo.InvariantCulture));
        builder.Append(makeHumanReadable ? " : " : ":");
        Begin(member.Value);
    }

    void End(Group group)
    {
        if (!group.IsObject)
        {
            builder.Append(']');
            return;
        }
        depth--;
        StartLine();
        Indent();
        builder.Append('}');
    }

    void StartLine()
    {
        if (makeHumanReadable)
            builder.AppendLine();
    }

    void Indent()
    {
        if (makeHumanReadable)
            builder.Append('\t', depth);
    }

    void AppendString(ReadOnlySpan<char> text)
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

    void AppendOther(object value)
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
                AppendString(Convert.ToString(value, CultureInfo.InvariantCulture));
                break;
        }
    }
}
