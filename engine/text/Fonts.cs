using SkiaSharp.HarfBuzz;

namespace Vaelo;

public enum FontWeight { SemiBold, Bold }

/// <summary>
/// The fonts in content/fonts and which of them draws a character. Latin comes first, then the two Asian ones.
/// </summary>
public static class Fonts
{
    /// <summary>The Asian fonts look larger than Latin at the same size.</summary>
    const float AsianScale = 0.92f;

    static readonly Dictionary<string, FontFace?> loaded = [];
    static string language = "";

    /// <summary>
    /// Such as "ja_JP". Japanese and Chinese write many characters differently that have the same code.
    /// </summary>
    public static string Language
    {
        get => language;
        set
        {
            if (language == value) return;
            language = value;
            Version++;
            Engine.Redraw();
        }
    }

    /// <summary>Changes when text has to be shaped anew.</summary>
    internal static int Version { get; private set; }

    /// <summary>
    /// The first font that has the character; those of this computer come last. What none has is shown as the Latin
    /// font's empty box.
    /// </summary>
    internal static FontFace? For(int character, FontWeight weight)
    {
        var latin = Load(weight == FontWeight.Bold ? "Fredoka-Bold" : "Fredoka-SemiBold", 1);
        if (latin?.Has(character) == true) return latin;
        var isChinese = Language.StartsWith("zh", StringComparison.Ordinal);
        for (var i = 0; i < 2; i++)
            if (Load(isChinese == (i == 0) ? "NotoSansSC-Black" : "MPLUSRounded1c-ExtraBold", AsianScale) is { } asian
                && asian.Has(character))
                return asian;
        return SystemFonts.For(character) ?? latin;
    }

    static FontFace? Load(string name, float scale)
    {
        if (loaded.TryGetValue(name, out var face)) return face;
        try
        {
            var file = Path.Combine(Engine.ContentFolder, "fonts", name + ".ttf");
            if (!File.Exists(file)) throw new FileNotFoundException("The font is missing.", file);
            face = new(SKTypeface.FromFile(file) ?? throw new InvalidDataException("The font cannot be read."), scale);
        }
        catch (Exception e)
        {
            Engine.LogException(e, $"Font {name}");
        }
        return loaded[name] = face;
    }
}

/// <summary>One font, for shaping and for drawing.</summary>
sealed class FontFace
{
    /// <summary>Shaping gives whole numbers; this many make the size of the font.</summary>
    const int Precision = 1 << 14, WidestSpace = Precision * 2 / 5;

    readonly SKTypeface typeface;
    readonly SKFont probe;
    readonly HarfBuzzSharp.Font shaper;
    readonly Dictionary<float, SKFont> sizes = [];

    public FontFace(SKTypeface typeface, float scale)
    {
        this.typeface = typeface;
        Scale = scale;
        probe = typeface.ToFont();
        using var blob = typeface.OpenStream(out var index).ToHarfBuzzBlob();
        using var face = new HarfBuzzSharp.Face(blob, index);
        shaper = new(face);
        shaper.SetScale(Precision, Precision);
        shaper.SetFunctionsOpenType();
    }

    /// <summary>Part of the text size at which this font is drawn.</summary>
    public float Scale { get; }

    public bool Has(int character) => probe.ContainsGlyph(character);

    public SKFont At(float size)
    {
        if (sizes.TryGetValue(size, out var font)) return font;
        // Sizes in an animation are all different and not worth keeping.
        if (sizes.Count > 64) sizes.Clear();
        return sizes[size] = new(typeface, size * Scale, 1, 0)
        {
            Subpixel = true,
            LinearMetrics = true,
            Hinting = SKFontHinting.None,
        };
    }

    /// <summary>The Latin font lays a V over these, and "LIVRE" looks like "LNRE".</summary>
    static bool IsUnderV(string text, int at) =>
        text[at] is 'B' or 'G' or 'I' or 'J' or 'K' or 'M' or 'Q' or 'R' or 'T' or 'X'
        && at + 1 < text.Length && text[at + 1] == 'V';

    /// <summary>Adds the glyphs of a part of the text; all lengths are parts of the text size.</summary>
    public void Shape(HarfBuzzSharp.Buffer buffer, string text, int start, int length, byte order, TextStyle style,
        List<Glyph> into)
    {
        var isToTheLeft = order == ReadingOrder.ToTheLeft;
        buffer.ClearContents();
        buffer.AddUtf16(text, start, length);
        buffer.GuessSegmentProperties();
        buffer.Direction = isToTheLeft ? HarfBuzzSharp.Direction.RightToLeft : HarfBuzzSharp.Direction.LeftToRight;
        shaper.Shape(buffer, []);
        var infos = buffer.GetGlyphInfoSpan();
        var places = buffer.GetGlyphPositionSpan();
        var unit = Scale / Precision;
        for (var next = 0; next < infos.Length; next++)
        {
            // They come from left to right.
            var i = isToTheLeft ? infos.Length - 1 - next : next;
            var (glyph, at) = (infos[i].Codepoint, (int)infos[i].Cluster);
            // The Latin font kerns a V or an A so close to a space that two words look like one. In a font of pictures
            // a space is as wide as a picture.
            var advance = text[at] == ' ' ? Math.Min(shaper.GetHorizontalGlyphAdvance(glyph), WidestSpace)
                : IsUnderV(text, at) ? shaper.GetHorizontalGlyphAdvance(glyph)
                : places[i].XAdvance;
            into.Add(new((ushort)glyph, this, style, at, advance * unit,
                new(places[i].XOffset * unit, -places[i].YOffset * unit), order));
        }
    }
}
