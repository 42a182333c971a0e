using System.Text;

namespace Vaelo;

/// <summary>
/// One drawn sign. Lengths are parts of the text size, so that one shaping serves every size. Without a font it is a
/// line end or a picture.
/// </summary>
readonly record struct Glyph(ushort Id, FontFace? Face, TextStyle Style, int Index, float Advance, Vector2 Offset,
    byte Order = ReadingOrder.ToTheRight);

/// <summary>A text as glyphs in one endless line, and where that line may be broken.</summary>
sealed class ShapedText
{
    const string NeverFirst = "!%),.:;?]}’”»…·、。，．：；！？」』）】〉》〕ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ々";
    const string NeverLast = "([{‘“«「『（【〈《〔";
    const string PhraseEnds = "、。，．：；！？」』）】〉》〕…";

    static readonly HarfBuzzSharp.Buffer buffer = new();

    readonly List<Glyph> glyphs = [];

    /// <summary>Of each character, unless all are read to the right.</summary>
    readonly byte[]? order;

    public ShapedText(RichText rich, FontWeight weight)
    {
        Text = rich.Text;
        order = ReadingOrder.Of(Text);
        for (var i = 0; i < rich.Runs.Count; i++)
        {
            var (start, style) = rich.Runs[i];
            var end = i + 1 < rich.Runs.Count ? rich.Runs[i + 1].Start : Text.Length;
            if (style.Sprite != null) glyphs.Add(new(0, null, style, start, SpriteWidth(style.Sprite), default));
            else Shape(start, end, style, style.IsBold ? FontWeight.Bold : weight);
        }
    }

    public string Text { get; }

    /// <summary>In the order in which they are read.</summary>
    public IReadOnlyList<Glyph> Glyphs => glyphs;

    public bool IsLineEnd(int glyph) => glyphs[glyph] is { Face: null, Style.Sprite: null };

    public bool IsSpace(int glyph) =>
        glyphs[glyph].Face != null && Text[glyphs[glyph].Index] is ' ' or '\u3000' or '\u200B' or '\t';

    /// <summary>
    /// Whether a new line may begin with this glyph, or even should: not within a compound, nor within a Japanese
    /// phrase.
    /// </summary>
    public bool MayBreakBefore(int glyph, bool betweenPhrases)
    {
        if (glyph == 0) return false;
        var at = glyphs[glyph].Index;
        var before = glyphs[glyph - 1].Index;
        if (at == before || IsSpace(glyph)) return false;
        var (last, first) = (Text[at - 1], Text[at]);
        // The French put a blank between a word and such a sign, but never a new line.
        if (IsSpace(glyph - 1))
            return !NeverFirst.Contains(first) && (glyph == 1 || Text[glyphs[glyph - 2].Index] != '«');
        if (NeverFirst.Contains(first) || NeverLast.Contains(last)) return false;
        if (betweenPhrases)
            return PhraseEnds.Contains(last) || (IsHiragana(last) && !IsHiragana(first) && last is not ('お' or 'ご'));
        return (last == '-' && char.IsLetter(first)) || IsAsian(last) || IsAsian(first);
    }

    /// <summary>The glyphs of a line from left to right, as indices.</summary>
    public IEnumerable<int> FromLeft(int start, int end)
    {
        var line = Enumerable.Range(start, end - start);
        if (order == null) return line;
        var turned = line.ToArray();
        // Blanks at the end of a line stay there.
        while (end > start && IsSpace(end - 1)) end--;
        for (var least = ReadingOrder.NumberToTheLeft; least > ReadingOrder.ToTheRight; least--)
            for (var i = 0; i < end - start; i++)
            {
                var from = i;
                while (i < end - start && glyphs[turned[i]].Order >= least) i++;
                Array.Reverse(turned, from, i - from);
            }
        return turned;
    }

    static float SpriteWidth(string name) =>
        SpriteSheet.Resolve(name) is { } sprite ? (float)sprite.Width / sprite.Height : 0;

    /// <summary>Chinese and Japanese may be broken between any two characters.</summary>
    static bool IsAsian(char c) =>
        c is >= '\u2E80' and <= '\u9FFF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF00' and <= '\uFF60';

    /// <summary>
    /// A Japanese phrase begins with another script and ends with this one; only the polite prefixes come first.
    /// </summary>
    static bool IsHiragana(char c) => c is >= '\u3041' and <= '\u309F';

    void Shape(int start, int end, TextStyle style, FontWeight weight)
    {
        FontFace? face = null;
        var way = ReadingOrder.ToTheRight;
        var from = start;
        for (var at = start; at < end;)
        {
            if (Text[at] == '\n')
            {
                Flush(at);
                glyphs.Add(new(0, null, style, at, 0, default));
                from = ++at;
                continue;
            }
            Rune.DecodeFromUtf16(Text.AsSpan(at, end - at), out var rune, out var length);
            // Signs without a shape of their own stay with their neighbours.
            var next = face != null && IsNeutral(rune.Value) ? face : Fonts.For(rune.Value, weight);
            var nextWay = order?[at] ?? ReadingOrder.ToTheRight;
            if (next != face || nextWay != way)
            {
                Flush(at);
                from = at;
                face = next;
                way = nextWay;
            }
            at += length;
        }
        Flush(end);

        void Flush(int to)
        {
            if (to > from) face?.Shape(buffer, Text, from, to - from, way, style, glyphs);
        }
    }

    static bool IsNeutral(int character) => character is ' ' or 0x200B or 0x200D or 0xFE0E or 0xFE0F;
}
