using System.Globalization;

namespace Corvane.Runtime;

/// <summary>A place in a text, with an excerpt around it in which a caret marks the place.</summary>
public sealed class TextLocation
{
    TextLocation(string text, int position, int column, int line, string context)
    {
        Text = text;
        Position = position;
        Column = column;
        Line = line;
        Context = context;
    }

    public string Text { get; }
    public string String => Text;
    public int Position { get; }
    public int Column { get; }
    public int Line { get; }
    public string Context { get; }

    public static TextLocation Create(string str, int offset, int position, int contextSize)
    {
        var before = str.AsSpan(offset, position - offset);
        var line = before.Count('\n');
        var column = before.Length - 1 - before.LastIndexOf('\n');

        var start = Math.Max(position - contextSize, offset);
        var end = Math.Min(position + contextSize, str.Length);
        var context = str[start..end];
        if (position - start < context.Length)
            context = context.Insert(position - start, "^");
        return new(str, position, column, line, context.Replace('\n', ' ').Replace('\t', ' '));
    }

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"({Column},{Line}) {Context}");
}

/// <summary>The text is not the JSON that was expected.</summary>
public sealed class ParseException(string message, TextLocation location, string lastToken) : Exception(message)
{
    public TextLocation Location { get; } = location;
    public string LastToken { get; } = lastToken;
}
