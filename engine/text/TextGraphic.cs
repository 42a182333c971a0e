namespace Vaelo;

/// <summary>Text, with tags for colour, size, offset, weight, links and pictures.</summary>
public class TextGraphic : Graphic, ILayoutElement
{
    /// <summary>No page has more. A name of millions, from a stranger's server, would stop the window.</summary>
    const int MostLetters = 10_000;

    string text = "";
    float size = 36;
    FontWeight weight = FontWeight.SemiBold;
    Alignment alignment = Alignment.MiddleCenter;
    bool wrap;
    bool ellipsis;
    float? lineHeight;
    IReadOnlyList<float> shrinkTo = [];
    int visibleCharacters = int.MaxValue;
    Func<int, Vector2>? characterOffset;

    ShapedText? shaped;
    int shapedWith;
    TextLayout? layout;
    Vector2 layoutSize;
    float? naturalWidth;

    public string Text
    {
        get => text;
        set => Set(ref text, value is { Length: > MostLetters } ? value[..MostLetters] : value ?? "");
    }

    public float Size { get => size; set => Set(ref size, value); }
    public FontWeight Weight { get => weight; set => Set(ref weight, value); }

    /// <summary>Vertically it is the capitals that are aligned, not the line box.</summary>
    public Alignment Alignment { get => alignment; set => Set(ref alignment, value); }

    /// <summary>Breaks the text into lines of about equal length.</summary>
    public bool Wrap { get => wrap; set => Set(ref wrap, value); }

    /// <summary>Ends with three dots where the box ends.</summary>
    public bool Ellipsis { get => ellipsis; set => Set(ref ellipsis, value); }

    /// <summary>As a part of the size. 1 when not set, or 1.3 for text that wraps.</summary>
    public float LineHeight { get => lineHeight ?? (Wrap ? 1.3f : 1); set => Set(ref lineHeight, value); }

    /// <summary>
    /// Sizes to try, the largest first, when the text does not fit at <see cref="Size"/>. The last one is taken in any
    /// case.
    /// </summary>
    public IReadOnlyList<float> ShrinkTo { get => shrinkTo; set => Set(ref shrinkTo, value); }

    /// <summary>How many characters are shown, from the first one.</summary>
    public int VisibleCharacters
    {
        get => visibleCharacters;
        set
        {
            if (visibleCharacters == value) return;
            visibleCharacters = value;
            Changed();
        }
    }

    /// <summary>So many before the end of <see cref="VisibleCharacters"/> are the paler the later they come.</summary>
    public int FadingCharacters { get; set; }

    /// <summary>
    /// Moves single characters, by their index in the text without tags. Whoever animates it calls
    /// <see cref="Graphic.Changed"/>.
    /// </summary>
    public Func<int, Vector2>? CharacterOffset
    {
        get => characterOffset;
        set
        {
            characterOffset = value;
            Changed();
        }
    }

    /// <summary>The text without its tags.</summary>
    public string PlainText => Shaped.Text;

    /// <summary>The size in use, after shrinking.</summary>
    public float FittedSize => Fitted.Size;

    /// <summary>Of the text in as few lines as it has of its own.</summary>
    public float PreferredWidth
    {
        get
        {
            var text = Shaped;
            return naturalWidth ??= MathF.Ceiling(
                new TextLayout(text, Frame(Size, new(float.MaxValue)) with { Wrap = false, AlignX = 0 }, Dots).Width);
        }
    }

    /// <summary>Of the text in a box as wide as it is. It only shrinks for a word that would be cut.</summary>
    public float PreferredHeight =>
        ShrinkTo.Count == 0 ? Fitted.Height : Fit(Shaped, new(Box.Width, float.PositiveInfinity)).Height;

    ShapedText Shaped
    {
        get
        {
            if (shaped != null && shapedWith == Fonts.Version) return shaped;
            shapedWith = Fonts.Version;
            layout = null;
            naturalWidth = null;
            return shaped = new(RichText.Parse(text), weight);
        }
    }

    TextLayout Fitted
    {
        get
        {
            var text = Shaped;
            var box = Box.Size;
            if (layout != null && layoutSize == box) return layout;
            layoutSize = box;
            return layout = Fit(text, box);
        }
    }

    /// <summary>Makes text that comes from players safe to put among tags: nothing in it is read as one.</summary>
    public static string Escape(string text) => text.Replace("<", "<\u200B", StringComparison.Ordinal);

    /// <summary>The same for a path or address, which can be broken after each of its names.</summary>
    public static string EscapePath(string path) => Escape(path.Replace("/", "/\u200B").Replace("\\", "\\\u200B"));

    /// <summary>The id of the link at a place of the screen in pixels, or none.</summary>
    public string? LinkAt(Vector2 screen)
    {
        if (!Box.TryToLocal(screen, out var local)) return null;
        var (x, y) = (local.X - Box.Rect.X, Box.Rect.YMax - local.Y - Top);
        foreach (var glyph in Fitted.Glyphs)
            if (glyph.Glyph.Style.Link is { } link && x >= glyph.X && x < glyph.X + glyph.Width
                && MathF.Abs(y - (glyph.Y - TextLayout.CapHeight / 2 * glyph.Size)) < glyph.Size * 0.65f)
                return link;
        return null;
    }

    /// <summary>What the capitals of each line cover, seen from the box's pivot.</summary>
    internal IEnumerable<Rect> Lines =>
        from glyph in Fitted.Glyphs
        where glyph.Glyph.Index < VisibleCharacters
        group glyph by glyph.Line into line
        let first = line.First()
        let width = line.Sum(glyph => glyph.Width)
        select new Rect(Box.Rect.X + first.X, Box.Rect.YMax - Top - first.Y, width, TextLayout.CapHeight * first.Size);

    float Top => (Box.Height - Fitted.Height) * Alignment.DownY();

    protected override void Paint(Painter p)
    {
        var top = Top;
        TextPainter.Draw(p, Fitted.Glyphs, new(0, top), Color, VisibleCharacters, FadingCharacters, CharacterOffset);
    }

    TextLayout Fit(ShapedText text, Vector2 box)
    {
        var fitted = new TextLayout(text, Frame(Size, box), Dots);
        foreach (var smaller in ShrinkTo)
        {
            if (fitted.Fits) break;
            if (smaller < Size) fitted = new(text, Frame(smaller, box), Dots);
        }
        return fitted;
    }

    TextFrame Frame(float size, Vector2 box) =>
        new(size, box.X, box.Y, Wrap, LineHeight, Alignment.AcrossX(), Ellipsis);

    ShapedText Dots() => new(RichText.Plain("…"), weight);

    void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        shaped = null;
        Changed();
        Layout.MarkDirty(Object);
    }
}
