/*
 * Checks text from its tags to its pixels, and the editing of text fields. Some tests read the
 * measures of one shared TextGraphic, some build ShapedText and TextLayout directly to look at
 * single glyphs, and some measure the rendered picture with Drawn. The field tests send clicks,
 * keys and input method text through the host or Keys, then compare the text of the fields.
 * Fonts.Language is shared by the whole process, so Dispose puts it back.
 */
namespace Vaelo.Tests;

public sealed class TextTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly TextGraphic text = new SceneObject("text").Add<TextGraphic>();

    public TextTests() => text.Box.Place(0, 0, 1000, 100);

    public void Dispose()
    {
        Fonts.Language = "";
        host.Dispose();
    }

    /// <summary>
    /// What cannot be read as a tag stays as text: unknown names, a closing tag that nothing
    /// opened, a size that is no number. A closing tag may also come while an inner one is still
    /// open, and a sprite takes up one character, U+FFFC.
    /// </summary>
    [Theory]
    [InlineData("<color=#FF0000>red</color> <b>bold</b>", "red bold")]
    [InlineData("a<br>b", "a\nb")]
    [InlineData("1 < 2 <3 <unknown> </b> <size=abc>", "1 < 2 <3 <unknown> </b> <size=abc>")]
    [InlineData("<b>open <size=50%>both</b> end", "open both end")]
    [InlineData("<sprite name=\"coin\">5", "\uFFFC5")]
    public void Tags_are_read_and_all_else_is_text(string source, string plain)
    {
        text.Text = source;
        Assert.Equal(plain, text.PlainText);
        Assert.True(text.PreferredWidth > 0);
    }

    [Fact]
    public void A_name_cannot_bring_tags_along()
    {
        text.Text = "<b>" + TextGraphic.Escape("<size=900>Eve</b>") + "</b>";
        // Escaping adds zero-width spaces, which break the tags without being seen; without them
        // the plain text is the name again.
        Assert.Equal("<size=900>Eve</b>", text.PlainText.Replace("\u200B", ""));
        var escaped = text.PreferredWidth;
        text.Text = "<b>< size=900>Eve< /b></b>";
        // The comparison text breaks the same tags with two visible blanks, so it is slightly
        // wider. A size of 900 taking effect would push the escaped width far above it.
        Assert.InRange(escaped, text.PreferredWidth / 2, text.PreferredWidth);
    }

    [Fact]
    public void A_name_of_millions_of_letters_does_not_stop_the_window()
    {
        text.Text = new string('W', 5_000_000);
        // The text is cut, but enough of it stays to fill a line.
        Assert.InRange(text.PlainText.Length, 1000, 10_000);
    }

    [Theory]
    [InlineData("en_US", "It’s your turn — “draw” 50%…")]
    [InlineData("de_DE", "Größe, Übung, „Zurück“ – weiß €")]
    [InlineData("es_ES", "¿Quién? ¡Añadir! ÁÉÍÓÚ 1ª 2º")]
    [InlineData("fr_FR", "« Œuvre » déjà reçu\u202F! À l’île Ÿ")]
    [InlineData("pt_BR", "Não, opções, você, À ÕÃ")]
    [InlineData("ja_JP", "あなたの番です！「絵」を描いてね…ー々〜")]
    [InlineData("zh_CN", "轮到你了！“画”一画吧，骨直今…")]
    public void Every_character_of_the_languages_has_a_shape(string language, string sample)
    {
        Fonts.Language = language;
        var shaped = new ShapedText(RichText.Plain(sample), FontWeight.Bold);
        // Glyph 0 is what a font gives for a character it lacks.
        Assert.DoesNotContain(shaped.Glyphs, g => g.Id == 0);
    }

    // Hebrew letters stand for themselves; what is read to the left begins at the right.
    [Theory]
    [InlineData("אבג", "גבא")]
    [InlineData("אב גד drew 3.5 cats!", "דג בא drew 3.5 cats!")]
    [InlineData("Hi אב 12:30 גד, 7", "Hi 7 ,דג 12:30 בא")]
    public void What_is_read_to_the_left_is_laid_from_the_right(string words, string seen)
    {
        // The function throws, so a layout that calls it fails the test.
        var layout = new TextLayout(new(RichText.Plain(words), FontWeight.Bold),
            new(20, 1000, 100, true, 1, 0, false), () => throw new InvalidOperationException());
        // Sorting by X and looking up each glyph's source index gives the characters as they are
        // seen. The line as a whole runs from the left even if it begins with Hebrew, and numbers
        // keep their digits in order: 12:30 stays 12:30 between reversed words. Editors may
        // reorder these literals on screen, so compare them by character.
        Assert.Equal(seen, string.Concat(layout.Glyphs.OrderBy(g => g.X).Select(g => words[g.Glyph.Index])));
    }

    [Fact]
    public void Letters_that_the_game_has_no_font_for_come_from_the_computer()
    {
        // DejaVu Sans has the Georgian letters used below; a computer without it may have no font
        // for them.
        Assert.SkipUnless(SkiaSharp.SKFontManager.Default.FontFamilies.Contains("DejaVu Sans"), "It has no such font.");
        Assert.DoesNotContain(new ShapedText(RichText.Plain("გია"), FontWeight.Bold).Glyphs, g => g.Id == 0);
    }

    [Fact]
    public void Text_shrinks_wraps_into_even_lines_and_ends_with_dots()
    {
        (text.Text, text.Size, text.ShrinkTo) = ("Zuschauen und raten", 44, [44, 36, 30]);
        Assert.Equal(44, text.FittedSize);
        // PreferredWidth is measured at the full size of 44. At 36 the text needs 36/44, or 82
        // percent, of that width, which fits into 85 percent, so 30 is not tried.
        text.Box.SetWidth(text.PreferredWidth * 0.85f);
        Assert.Equal(36, text.FittedSize);

        (text.Wrap, text.ShrinkTo, text.LineHeight) = (true, [], 1);
        text.Text = "one two three four five six";
        // Nine tenths of the width force a second line, and with a line height of 1 two lines are
        // 2 * 44 high.
        text.Box.SetSize(text.PreferredWidth * 0.9f, 400);
        Assert.Equal(2 * 44, text.PreferredHeight);
        var picture = Drawn();
        // A greedy break would leave the last word alone; even lines are both about half of the text.
        Assert.InRange(picture.Width, text.Box.Width * 0.5f, text.Box.Width * 0.65f);

        // In a box that takes its height from the text, only a word that would be cut makes it smaller.
        (text.Text, text.ShrinkTo) = ("Schmetterling", [44, 36, 30]);
        // The width is that of the uncut word, so it stays at 44. At 85 percent the single word
        // has nowhere to break, and the next size, 36, fits.
        text.Box.SetSize(text.PreferredWidth, 0);
        Assert.Equal(44, text.PreferredHeight);
        text.Box.SetWidth(text.PreferredWidth * 0.85f);
        Assert.Equal(36, text.PreferredHeight);

        (text.Wrap, text.Ellipsis, text.ShrinkTo) = (false, true, []);
        text.Box.SetSize(200, 400);
        // The lower bound shows that the shortened text still uses most of the 200, the upper one
        // that the dots are counted into the width.
        Assert.InRange(Drawn().Width, 150, 200);
    }

    [Theory]
    [InlineData("Joue tout de suite, ou connecte-toi pour protéger tes parties.", "connecte-toi")]
    [InlineData("Il fait un temps épouvantable : on reste à dessiner", "épouvantable :")]
    [InlineData("ゲームは無事です。オンラインにもどると、自動でつづきから始まります。", "もどると、")]
    [InlineData("友だちといっしょに遊ぶために、ゲームのお知らせを見てください。", "お知らせ")]
    public void Wrapping_leaves_phrases_whole(string words, string phrase)
    {
        var shaped = new ShapedText(RichText.Plain(words), FontWeight.SemiBold);
        // Laid without a limit first, to learn the full width; 65 percent of it then calls for two
        // lines.
        var whole = new TextLayout(shaped, new(36, float.MaxValue, 400, false, 1, 0, false), null!).Width;
        var wrapped = new TextLayout(shaped, new(36, whole * 0.65f, 400, true, 1, 0, false), null!);
        var start = words.IndexOf(phrase, StringComparison.Ordinal);
        var lines = wrapped.Glyphs.Where(g => g.Glyph.Index >= start && g.Glyph.Index < start + phrase.Length)
            .Select(g => g.Line);
        // Lines count from 0, so this proves that the text did wrap. Otherwise a phrase on the
        // only line would pass.
        Assert.Equal(1, wrapped.Glyphs[^1].Line);
        Assert.Single(lines.Distinct());
    }

    [Fact]
    public void A_link_is_seen_by_its_color_and_found_where_it_is_seen()
    {
        text.Color = Color.Black;
        text.Text = "Our <color=#FFFFFF><link=\"tos\">terms</link></color>";
        // The black "Our" is too dark for Drawn to count, which leaves the width of the white link
        // alone.
        Assert.InRange(Drawn().Width, text.PreferredWidth * 0.4f, text.PreferredWidth * 0.7f);

        text.Alignment = Alignment.MiddleLeft;
        text.Text = "<link=\"tos\">Terms</link> and <link=\"privacy\">privacy</link>";
        var end = text.PreferredWidth;
        // Here y counts from the bottom of the screen, while the box lies at the top and is 100
        // high. This is its middle, and y - 45 is still inside the box but below the letters.
        var y = CanvasRoot.Height - 50;
        Assert.Equal("tos", text.LinkAt(new(10, y)));
        Assert.Equal("privacy", text.LinkAt(new(end - 10, y)));
        Assert.Null(text.LinkAt(new(end / 2, y)));
        Assert.Null(text.LinkAt(new(10, y - 45)));
    }

    /// <summary>
    /// The limit of 12 counts UTF-16 units: after 11 digits the emoji would make 13, so it is left
    /// out whole instead of being halved. Backspace takes a whole visible character, even an emoji
    /// with a skin tone. In the clipboard case "ab" is cut from "abc" and pasted twice behind "c",
    /// giving "cabab"; INSERT without SHIFT does nothing.
    /// </summary>
    [Theory]
    [InlineData("hello", "hello", "")]
    [InlineData("hello LEFT LEFT BACKSPACE p", "heplo", "")]
    [InlineData("one two CTRL+BACKSPACE x", "one x", "")]
    [InlineData("abc HOME SHIFT+RIGHT SHIFT+RIGHT CTRL+X END CTRL+V SHIFT+INSERT INSERT", "cabab", "")]
    [InlineData("👍🏽é BACKSPACE BACKSPACE", "", "")]
    [InlineData("123456789012345", "123456789012", "")]
    [InlineData("12345678901👍", "12345678901", "")]
    [InlineData("hi ENTER", "hi", "hi")]
    [InlineData("abc CTRL+A DELETE LEFT DELETE BACKSPACE", "", "")]
    public void Keys_edit_the_text(string keys, string expected, string submitted)
    {
        var field = new SceneObject("field").Add<TextField>();
        field.Box.Place(0, 200, 400, 100);
        field.Limit = 12;
        var sent = "";
        field.Submitted += t => sent = t;
        host.Click(field.Object);
        Assert.True(field.Focused);
        foreach (var word in keys.Split(' '))
        {
            var parts = word.Split('+');
            // A word in capitals that names a key is pressed, and the rest is typed. Enum.TryParse
            // also accepts numbers, so digits are ruled out separately.
            if (Enum.TryParse<Key>(parts[^1], true, out var key) && word == word.ToUpperInvariant()
                && !int.TryParse(word, out _))
                host.Press(key, parts.Contains("SHIFT"), parts.Contains("CTRL"));
            else
                host.Type(word == "one" ? "one " : word);
        }
        Assert.Equal((expected, submitted), (field.Text, sent));
    }

    /// <summary>
    /// Only the word under the pointer is replaced, so "Maria" stays. A secret text is replaced
    /// whole, as if its blank were not there.
    /// </summary>
    [Theory]
    [InlineData("mama", false, "Eva")]
    [InlineData("Ana Maria", false, "Eva Maria")]
    [InlineData("my secret", true, "Eva")]
    public void What_is_typed_after_a_double_click_replaces_the_word(string text, bool secret, string expected)
    {
        var field = new SceneObject("field").Add<TextField>();
        field.Box.Place(0, 0, 400, 100);
        (field.Text, field.Secret) = (text, secret);
        host.Click(20, 50);
        host.Click(20, 50);
        // The hand is seldom still, and some click three times.
        host.Drag(0.1, new(20, 50), new(22, 50));
        host.Type("Eva");
        Assert.Equal(expected, field.Text);
    }

    [Fact]
    public void Behind_dots_a_click_begins_anew_or_goes_on_with_what_is_being_typed()
    {
        var field = new SceneObject("field").Add<TextField>();
        field.Box.Place(0, 0, 400, 100);
        (field.Text, field.Secret) = ("guessed", true);
        // The first click starts anew, so "sec" replaces "guessed". The second goes on with what
        // was typed since, and "ret" is added behind it. The second that passes in between keeps
        // the two from being one double click.
        foreach (var typed in new[] { "sec", "ret" })
        {
            host.Drag(0.1, new(20, 50), new(21, 50));
            host.Advance(1);
            host.Type(typed);
        }
        Assert.Equal("secret", field.Text);
        // Dragging from behind the text to its beginning selects all of it.
        host.Drag(0.1, new(200, 50), new(2, 50));
        host.Type("other");
        Assert.Equal("other", field.Text);
    }

    [Fact]
    public void What_is_typed_behind_a_tab_is_for_the_next_field_also_after_a_slow_frame()
    {
        var (name, password) = (new SceneObject("name").Add<TextField>(), new SceneObject("password").Add<TextField>());
        name.Next = password;
        name.Focused = true;
        // All three are fed before one step, as after a slow frame, so the focus has to move in
        // the middle of the queue: "Mona" goes to the first field and "se" to the second.
        foreach (var typed in new Typing[] { new(Key.None, "Mona"), new(Key.Tab), new(Key.None, "se") }) Keys.Feed(typed);
        host.Step();
        host.Type("cret");
        Assert.Equal(("Mona", "secret"), (name.Text, password.Text));
        // Going back works although only name.Next was set. Arriving by Tab selects the content,
        // so "Lisa" replaces "Mona".
        host.Press(Key.Tab, shift: true);
        host.Step();
        host.Type("Lisa");
        Assert.Equal(("Lisa", "secret"), (name.Text, password.Text));
    }

    [Fact]
    public void What_an_input_method_composes_replaces_the_selection_and_stays_in_its_field()
    {
        var (name, password) = (new SceneObject("name").Add<TextField>(), new SceneObject("password").Add<TextField>());
        name.Text = "Mia";
        name.BeginAnew();
        Keys.Composition = "さくら";
        host.Step();
        // The selected "Mia" is gone, but the unfinished composition is not part of Text yet. It
        // enters the field when the focus leaves.
        Assert.Equal("", name.Text);
        password.BeginAnew();
        host.Step();
        Assert.Equal(("さくら", ""), (name.Text, password.Text));
        password.Secret = true;
        Keys.Composition = "mi ma";
        host.Step();
        password.Focused = false;
        // Five marks for the five characters of "mi ma", the blank included.
        Assert.Equal("\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD", password.Text);
    }

    [Fact]
    public void What_an_input_method_finishes_at_a_click_stays_in_its_field()
    {
        var (name, password) = (new SceneObject("name").Add<TextField>(), new SceneObject("password").Add<TextField>());
        name.Box.Place(0, 0, 400, 100);
        password.Box.Place(0, 200, 400, 100);
        name.Focused = true;
        host.Type("안");
        Keys.Composition = "나";
        host.Step();
        // The composition ends and its result arrives as typed text before the click is handled.
        // The result must still go to the field that had the focus then.
        Keys.Composition = "";
        Keys.Feed(new(Key.None, "나"));
        host.Click(50, 250);
        Assert.Equal(("안나", "", true), (name.Text, password.Text, password.Focused));
    }

    [Fact]
    public void The_caret_is_seen_where_the_next_letter_goes()
    {
        var field = new SceneObject("field").Add<TextField>();
        (text.Text, text.Size) = ("ll", field.Size);
        field.Box.Place(0, 0, 400, 100);
        // These two share one glyph.
        field.Text = "ll";
        // The other text serves as a ruler: set in the field's size, half its width lies between
        // the two letters. The caret must be placed inside the shared glyph.
        host.Click(text.PreferredWidth / 2, 50);
        host.Type("o");
        Assert.Equal("lol", field.Text);

        // Read to the left, this ends at the left.
        field.Text = "אבג";
        host.Step(1);
        host.Click(2, 50);
        host.Type("ד");
        Assert.Equal("אבגד", field.Text);

        // Empties the ruler so that the picture shows the field alone. The long text must fill the
        // field of 400 without spilling out of it.
        text.Text = "";
        (field.Text, field.Color) = ("A text that is longer than its field, with a blank behind it ", Color.White);
        Assert.InRange(Drawn().Width, 300, 410);
    }

    [Fact]
    public void The_last_visible_characters_fade()
    {
        text.Text = "HHHHHHHHHH";
        var whole = Drawn().Width;
        text.VisibleCharacters = 10;
        text.FadingCharacters = 9;
        // The last three are too pale to count.
        Assert.InRange(Drawn().Width, 0.6 * whole, 0.75 * whole);
        // With no limit in reach, nothing fades, even though FadingCharacters is still 9.
        text.VisibleCharacters = int.MaxValue;
        Assert.Equal(whole, Drawn().Width);
    }

    /// <summary>The part of the screen that the text covers, in pixels.</summary>
    SkiaSharp.SKRectI Drawn()
    {
        using var picture = SkiaSharp.SKBitmap.Decode(host.Picture());
        var found = SkiaSharp.SKRectI.Empty;
        // Every second row is enough, because the callers use only the width. The first bright
        // pixel starts the rectangle, as a union with the empty one would stretch it to the corner
        // at 0, 0; with no such pixel the width is 0.
        for (var y = 0; y < picture.Height; y += 2)
            for (var x = 0; x < picture.Width; x++)
                if (picture.GetPixel(x, y).Red > 100)
                    found = found.IsEmpty
                        ? new(x, y, x + 1, y + 1)
                        : SkiaSharp.SKRectI.Union(found, new(x, y, x + 1, y + 1));
        return found;
    }
}
