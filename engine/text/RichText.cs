using System.Globalization;
using System.Text;

namespace Vaelo;

/// <summary>How a part of a text differs from the rest.</summary>
sealed record TextStyle
{
    public static readonly TextStyle Plain = new();

    public Color? Color { get; init; }
    public bool IsBold { get; init; }
    public string? Link { get; init; }

    /// <summary>Picture that stands in place of the character.</summary>
    public string? Sprite { get; init; }

    public float SizeFactor { get; init; } = 1;

    /// <summary>Size in units; stands above the factor.</summary>
    public float? FixedSize { get; init; }

    /// <summary>Upwards, as a part of the size.</summary>
    public float Raise { get; init; }

    /// <summary>Upwards, in units.</summary>
    public float FixedRaise { get; init; }

    public float SizeAt(float size) => FixedSize ?? size * SizeFactor;
}

/// <summary>
/// Text with tags: color, size, voffset, b, link, sprite and br. A tag that is not known, or not complete, is text like
/// any other.
/// </summary>
sealed class RichText
{
    /// <summary>Stands in the text for a picture.</summary>
    const char SpriteMark = '\uFFFC';

    readonly List<(int Start, TextStyle Style)> runs = [];

    RichText(string text) => Text = text;

    /// <summary>The text without its tags.</summary>
    public string Text { get; private set; }

    /// <summary>Where each style begins; the first one begins at 0.</summary>
    public IReadOnlyList<(int Start, TextStyle Style)> Runs => runs;

    public static RichText Plain(string text) => new(text) { runs = { (0, TextStyle.Plain) } };

    public static RichText Parse(string source)
    {
        if (!source.Contains('<')) return Plain(source);
        var rich = new RichText("");
        var text = new StringBuilder(source.Length);
        var open = new Stack<(string Tag, TextStyle Before)>();
        var style = TextStyle.Plain;
        rich.runs.Add((0, style));

        void Use(TextStyle next)
        {
            if (next == style) return;
            style = next;
            if (rich.runs[^1].Start == text.Length) rich.runs.RemoveAt(rich.runs.Count - 1);
            rich.runs.Add((text.Length, style));
        }

        for (var at = 0; at < source.Length; at++)
        {
            var end = source[at] == '<' ? source.IndexOf('>', at) : -1;
            if (end < 0)
            {
                text.Append(source[at]);
                continue;
            }
            var tag = source[(at + 1)..end];
            if (tag == "br")
            {
                text.Append('\n');
            }
            else if (tag.StartsWith('/') && open.Any(o => o.Tag == tag[1..]))
            {
                // Tags that were left open inside end along with this one.
                TextStyle before;
                do before = open.Peek().Before;
                while (open.Pop().Tag != tag[1..]);
                Use(before);
            }
            else if (Read(tag, style) is { } next)
            {
                if (next.Sprite != null)
                {
                    var around = style;
                    Use(next);
                    text.Append(SpriteMark);
                    Use(around);
                }
                else
                {
                    open.Push((tag.Split('=', ' ')[0], style));
                    Use(next);
                }
            }
            else
            {
                text.Append(source[at]);
                continue;
            }
            at = end;
        }
        rich.Text = text.ToString();
        return rich;
    }

    static TextStyle? Read(string tag, TextStyle style)
    {
        var name = tag.Split('=', ' ')[0];
        var value = tag.Contains('=') ? tag[(tag.IndexOf('=') + 1)..].Trim().Trim('"', '\'') : "";
        switch (name)
        {
            case "b" when tag == "b":
                return style with { IsBold = true };
            case "color" when Color.TryParse(value, out var color):
                return style with { Color = color };
            case "link" when value != "":
                return style with { Link = value };
            case "sprite" when value != "":
                return style with { Sprite = value };
            case "size" when Number(value, "%") is { } percent and > 0 and <= 1000:
                return style with { SizeFactor = percent / 100, FixedSize = null };
            case "size" when Number(value, "") is { } size and > 0 and <= 1000:
                return style with { FixedSize = size };
            case "voffset" when Number(value, "em") is { } raise:
                return style with { Raise = raise };
            case "voffset" when Number(value, "") is { } units:
                return style with { FixedRaise = units };
            default:
                return null;
        }
    }

    static float? Number(string value, string unit) =>
        value.EndsWith(unit, StringComparison.Ordinal)
        && float.TryParse(value.AsSpan(0, value.Length - unit.Length), NumberStyles.Float,
            CultureInfo.InvariantCulture, out var number)
        && float.IsFinite(number) ? number : null;
}
