using System.Collections;
using System.Globalization;
using System.Text;

namespace Corvane.Runtime;

/// <summary>
/// The writer behind <see cref="Json"/>. Its text is plain ASCII. It goes on value by value, so that a large tree can
/// be written over several frames. With listsOnly, other sequences are values like any other.
/// </summary>
sealed class JsonSerializer(StringBuilder builder, bool makeHumanReadable, bool listsOnly = false)
{
    sealed class Group(IEnumerable source)
    {
        public IDictionary? Map { get; } = source as IDictionary;
        public IEnumerator Items => field ??= Map?.GetEnumerator() ?? source.GetEnumerator();
        public bool IsObject => Map is not null;
        public bool HasItems;

        /// <summary>The length of the text before the item that is being written.</summary>
        public int WholeUpTo;
    }

    readonly Stack<Group> groups = [];
    int depth; // only objects are laid out over lines

    public bool IsInArray => groups.Any(group => !group.IsObject);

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
                groups.Push(new(map));
                break;
            case string text:
                AppendString(text);
                break;
            case IEnumerable sequence when !listsOnly || sequence is IList:
                builder.Append('[');
                groups.Push(new(sequence));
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
        group.WholeUpTo = builder.Length;
        if (!group.Items.MoveNext())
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

    /// <summary>After a failed step: ends the innermost array behind its last whole element.</summary>
    public void CloseArray()
    {
        while (groups.Peek().IsObject)
            Abandon();
        builder.Length = groups.Peek().WholeUpTo;
        End(groups.Pop());
    }

    /// <summary>After a failed step: leaves the innermost map or list as far as it has come.</summary>
    public void Abandon()
    {
        if (groups.TryPop(out var group) && group.IsObject)
            depth--;
    }

    void BeginMember(Group group, DictionaryEntry member)
    {
        if (group.HasItems)
            StartLine();
        Indent();
        AppendString(Convert.ToString(member.Key, CultureInfo.InvariantCulture));
        builder.Append(makeHumanReadable ? " : " : ":");
        if (member.Key is null)
            ReportNullKey(group.Map!);
        Begin(member.Key is null ? "" : member.Value);
    }

    static void ReportNullKey(IDictionary map) => Json.Log.Error(
        "CvMiniJSON IDictionary key is null. CvMiniJSON IDictionary size: {0}. Keys: {1}",
        map.Count, string.Concat(map.Keys.Cast<object?>().Select(key => Environment.NewLine + (key ?? "null"))));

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
