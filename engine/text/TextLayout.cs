namespace Vaelo;

/// <summary>
/// A glyph at its place: the pen's position on the base line, measured from the text's top left corner, y downwards.
/// </summary>
readonly record struct PlacedGlyph(Glyph Glyph, float X, float Y, float Size, int Line)
{
    public float Width => Glyph.Advance * Size;
}

/// <summary>What a text has to fit into.</summary>
readonly record struct TextFrame(float Size, float Width, float Height, bool Wrap, float LineHeight,
    float AlignX, bool Ellipsis);

/// <summary>Glyphs of a text in lines. Capitals stand in the middle of their line.</summary>
sealed class TextLayout
{
    /// <summary>Height of a capital as a part of the size.</summary>
    public const float CapHeight = 0.7f;

    readonly ShapedText text;
    readonly List<(int Start, int End, float Width, float Height)> lines = [];
    readonly List<PlacedGlyph> placed = [];

    public TextLayout(ShapedText text, in TextFrame frame, Func<ShapedText> dots)
    {
        this.text = text;
        Size = frame.Size;
        HasCutWord = Break(frame.Wrap ? frame.Width : float.PositiveInfinity, false);
        if (frame.Wrap && lines.Count > 1 && !HasCutWord) Balance(frame.Width);
        foreach (var line in lines) Width = Math.Max(Width, line.Width);
        var lineHeight = frame.LineHeight;
        Height = lines.Sum(line => line.Height * lineHeight);
        Fits = !HasCutWord && Width <= frame.Width + 0.5f && Height <= frame.Height + 0.5f;
        if (frame.Ellipsis && !Fits) Shorten(frame, dots());
        else Place(frame);
    }

    public IReadOnlyList<PlacedGlyph> Glyphs => placed;
    public float Size { get; }
    public float Width { get; private set; }
    public float Height { get; private set; }

    /// <summary>Characters of the text without its tags.</summary>
    public int Length => text.Text.Length;

    /// <summary>Whether all of it lies in the frame without a word being cut.</summary>
    public bool Fits { get; }
    bool HasCutWord { get; }

    /// <summary>Fills the lines up to this width; true when a word was too long and had to be cut.</summary>
    bool Break(float width, bool betweenPhrases)
    {
        lines.Clear();
        var glyphs = text.Glyphs;
        var cut = false;
        var (start, possible) = (0, 0);
        float pen = 0, widthAtPossible = 0, widthWithoutSpace = 0;
        for (var i = 0; i < glyphs.Count; i++)
        {
            if (text.IsLineEnd(i))
            {
                End(i, widthWithoutSpace);
                start = possible = i + 1;
                pen = widthWithoutSpace = 0;
                continue;
            }
            if (i > start && text.MayBreakBefore(i, betweenPhrases))
                (possible, widthAtPossible) = (i, widthWithoutSpace);
            var advance = glyphs[i].Advance * glyphs[i].Style.SizeAt(Size);
            if (i > start && !text.IsSpace(i) && pen + advance > width + 0.01f)
            {
                if (possible > start)
                {
                    End(possible, widthAtPossible);
                    i = start = possible;
                }
                else
                {
                    cut = true;
                    End(i, widthWithoutSpace);
                    start = possible = i;
                }
                pen = widthWithoutSpace = 0;
                advance = glyphs[i].Advance * glyphs[i].Style.SizeAt(Size);
            }
            pen += advance;
            if (!text.IsSpace(i)) widthWithoutSpace = pen;
        }
        End(glyphs.Count, widthWithoutSpace);
        return cut;

        void End(int end, float lineWidth)
        {
            var height = Size;
            for (var i = start; i < end; i++) height = Math.Max(height, glyphs[i].Style.SizeAt(Size));
            lines.Add((start, end, lineWidth, height));
        }
    }

    /// <summary>
    /// Makes the lines about equally long: the smallest width that needs no further line. Phrases stay whole if that
    /// costs no line either.
    /// </summary>
    void Balance(float width)
    {
        var count = lines.Count;
        var betweenPhrases = !Break(width, true) && lines.Count == count;
        var (least, enough) = (0f, width);
        for (var i = 0; i < 12; i++)
        {
            var middle = (least + enough) / 2;
            if (Break(middle, betweenPhrases) || lines.Count > count) least = middle;
            else enough = middle;
        }
        Break(enough, betweenPhrases);
    }

    void Place(in TextFrame frame)
    {
        float y = 0;
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var height = line.Height * frame.LineHeight;
            PlaceLine(i, line.End, (frame.Width - line.Width) * frame.AlignX,
                y + (height + CapHeight * line.Height) / 2);
            y += height;
        }
    }

    float PlaceLine(int line, int end, float x, float baseLine)
    {
        foreach (var i in text.FromLeft(lines[line].Start, end))
        {
            var glyph = text.Glyphs[i];
            var own = glyph.Style.SizeAt(Size);
            placed.Add(new(glyph, x, baseLine - glyph.Style.Raise * own - glyph.Style.FixedRaise, own, line));
            x += glyph.Advance * own;
        }
        return x;
    }

    /// <summary>Leaves out lines that are too low and ends the last one with dots.</summary>
    void Shorten(in TextFrame frame, ShapedText dots)
    {
        var room = frame.Height;
        var count = lines.Count;
        Height = 0;
        for (var i = 0; i < lines.Count; i++)
        {
            var height = lines[i].Height * frame.LineHeight;
            if (i > 0 && Height + height > room + 0.5f)
            {
                count = i;
                break;
            }
            Height += height;
        }
        var isCut = count < lines.Count;
        lines.RemoveRange(count, lines.Count - count);
        float y = 0;
        Width = 0;
        for (var i = 0; i < count; i++)
        {
            var line = lines[i];
            var height = line.Height * frame.LineHeight;
            var baseLine = y + (height + CapHeight * line.Height) / 2;
            y += height;
            var end = line.End;
            var needsDots = line.Width > frame.Width + 0.5f || (isCut && i == count - 1);
            if (needsDots)
            {
                var dotsWidth = dots.Glyphs.Sum(g => g.Advance) * Size;
                line.Width += dotsWidth;
                for (; end > line.Start && (line.Width > frame.Width || text.IsSpace(end - 1)); end--)
                    line.Width -= text.Glyphs[end - 1].Advance * text.Glyphs[end - 1].Style.SizeAt(Size);
            }
            Width = Math.Max(Width, line.Width);
            var x = PlaceLine(i, end, (frame.Width - line.Width) * frame.AlignX, baseLine);
            if (!needsDots) continue;
            var style = end > 0 ? text.Glyphs[end - 1].Style : TextStyle.Plain;
            var index = end < text.Glyphs.Count ? text.Glyphs[end].Index : text.Text.Length;
            foreach (var dot in dots.Glyphs)
            {
                placed.Add(new(dot with { Style = style with { Sprite = null }, Index = index }, x, baseLine, Size, i));
                x += dot.Advance * Size;
            }
        }
    }
}
