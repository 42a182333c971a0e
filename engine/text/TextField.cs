using System.Globalization;
using System.Text;

namespace Vaelo;

/// <summary>
/// One line of text that the player types: caret, selection, clipboard and input methods. It draws the text, not a
/// frame round it.
/// </summary>
public class TextField : Graphic, IPointerDown, IImmediateDrag, IPointerSelect, IPointerDeselect
{
    /// <summary>The hint leaves the caret this room before its first letter.</summary>
    const float HintIndent = 10;

    string text = "";
    string hint = "";
    float size = 36;
    FontWeight weight = FontWeight.SemiBold;
    Alignment alignment = Alignment.MiddleLeft;
    int limit;
    bool secret;
    int caret;
    int anchor;
    float scroll;
    string composition = "";
    TextField? before;

    /// <summary>Setting it moves the caret to the end and tells nobody.</summary>
    public string Text
    {
        get => text;
        set
        {
            text = Cut(Clean(value ?? ""), Limit);
            caret = anchor = text.Length;
            base.Changed();
        }
    }

    /// <summary>Shown while there is no text.</summary>
    public string Hint { get => hint; set => Set(ref hint, value ?? ""); }
    public float Size { get => size; set => Set(ref size, value); }
    public FontWeight Weight { get => weight; set => Set(ref weight, value); }
    public Alignment Alignment { get => alignment; set => Set(ref alignment, value); }

    /// <summary>Most characters that it takes; 0 for any number.</summary>
    public int Limit { get => limit; set => Set(ref limit, value); }

    /// <summary>Shows dots, and gives nothing to the clipboard.</summary>
    public bool Secret { get => secret; set => Set(ref secret, value); }
    public KeyboardHints Keyboard { get; set; } = new();
    public Color HintColor { get; set; } = Color.Parse("#52618A");
    public Color CaretColor { get; set; } = Color.Parse("#2A4BD0");
    public Color SelectionColor { get; set; } = Color.Parse("#2A4BD040");

    public bool Focused
    {
        get => PointerInput.Selected == Object;
        set
        {
            if (value) PointerInput.Select(Object);
            else if (Focused) PointerInput.Select(null);
        }
    }

    /// <summary>Where the tab key leads. With Shift it leads back.</summary>
    public TextField? Next
    {
        get;
        set
        {
            field = value;
            if (value != null) value.before = this;
        }
    }

    /// <summary>The player has changed the text.</summary>
    public new event Action<string>? Changed;

    /// <summary>Return was pressed.</summary>
    public event Action<string>? Submitted;
    public event Action<bool>? FocusChanged;

    public string SelectedText => text[SelectionStart..SelectionEnd];

    int SelectionStart => Math.Min(caret, anchor);
    int SelectionEnd => Math.Max(caret, anchor);

    public void SelectAll() => Go(text.Length, 0);

    /// <summary>What he types next takes the place of what is there.</summary>
    public void BeginAnew()
    {
        Focused = true;
        SelectAll();
    }

    /// <summary>The player has done with it, and with what he has typed.</summary>
    public void GiveUp()
    {
        SelectAll();
        Insert("");
        Focused = false;
    }

    public void OnPointerDown(PointerEvent e)
    {
        if (e.Button != 0 || !CanvasGroup.AllowsInteraction(Object)) return;
        // Behind dots nobody sees where a letter would go: it follows those that he is typing, or replaces all.
        if (Secret && !Focused) SelectAll();
        PointerInput.Select(Object);
        var index = IndexAt(e.Position);
        if (!Secret) Go(index, index);
        if (e.IsRepeated) SelectWord(index);
    }

    public void OnPointerDrag(PointerEvent e)
    {
        if (!Focused) return;
        var index = IndexAt(e.Position);
        if (e.IsRepeated || (Secret && index != IndexAt(e.PressPosition))) SelectWord(index);
        else if (!Secret) Go(index, anchor);
    }

    public void OnPointerSelect(PointerEvent e)
    {
        // What an input method has to choose from stands below what is typed, and not on it.
        var below = CanvasRoot.ToScreen(Box.ToWorld(Box.Rect.Min));
        Keys.ExpectText(true, below, Secret ? Keyboard with { Type = KeyboardType.Password } : Keyboard);
        base.Changed();
        FocusChanged?.Invoke(true);
    }

    public void OnPointerDeselect(PointerEvent e)
    {
        if (Keys.Composition == "" && composition != "") TakeFinished();
        KeepComposed();
        Keys.ExpectText(false);
        base.Changed();
        FocusChanged?.Invoke(false);
    }

    /// <summary>What is still being composed stands there, and stays when the player goes on elsewhere.</summary>
    internal void KeepComposed()
    {
        var composed = Keys.Composition;
        Keys.Composition = composition = "";
        // Behind dots nobody sees what it makes of the keys, such as "mi ma" of "mima": these letters are unknown.
        if (composed == "") return;
        Insert(Secret ? new('\uFFFD', composed.Length) : composed);
        Keys.Keep(composed);
    }

    protected override void OnDisabled() => Focused = false;

    protected override void Update()
    {
        if (!Focused) return;
        var before = composition;
        composition = Keys.Composition;
        Take(Keys.Typed);
        if (composition == before) return;
        // It takes the place of the selection from its first letter on.
        if (before == "") Insert("");
        base.Changed();
    }

    protected override void Paint(Painter p)
    {
        var shown = Shown();
        var line = Lay(shown);
        var at = Focused ? caret + composition.Length : 0;
        var caretX = XOf(line, at);
        // The caret stays in sight, and no room is wasted behind the text.
        // A blank at the end does not count as a part of the line, but the caret stands behind it.
        var width = Math.Max(line.Width, caretX);
        scroll = width <= p.Rect.Width
            ? 0
            : Math.Clamp(scroll, Math.Max(0, caretX + 6 - p.Rect.Width),
                Math.Max(0, Math.Min(caretX, width + 6 - p.Rect.Width)));
        var left = Left(line);
        var middle = p.Rect.Height / 2;
        var high = Size * 4 / 3;
        p.Canvas.ClipRect(p.Rect.Grow(3));
        if (Focused && SelectionStart != SelectionEnd && composition == "")
            Mark(SelectionStart, SelectionEnd, middle - high / 2, high, 6, SelectionColor);
        var top = middle - line.Height / 2;
        if (shown != "")
        {
            TextPainter.Draw(p, line.Glyphs, new(left, top), Color);
        }
        else
        {
            var hintLine = Lay(Hint);
            var room = p.Rect.Width - HintIndent - hintLine.Width;
            TextPainter.Draw(p, hintLine.Glyphs, new(HintIndent + room * Alignment.AcrossX(), top), HintColor);
        }
        if (!Focused) return;
        if (composition != "") Mark(caret, at, middle + Size * 0.5f, 3, 0, Color);
        p.RoundRect(new(Math.Min(left + caretX, p.Rect.Width - 5), middle - high / 2, 5, high), 2.5f, CaretColor);

        void Mark(int from, int to, float y, float height, float radius, Color color)
        {
            var (start, end) = (XOf(line, from), XOf(line, to));
            p.RoundRect(new(left + Math.Min(start, end), y, Math.Abs(end - start), height), radius, color);
        }
    }

    /// <summary>After a slow frame there is more than one key. Those behind a tab are for the next field.</summary>
    void Take(IReadOnlyList<Typing> typed)
    {
        for (var i = 0; i < typed.Count && Focused; i++)
        {
            if (typed[i].Key == Key.Tab && (typed[i].Shift ? before : Next) is { } next)
            {
                GoOn(next, [.. typed.Skip(i + 1)]);
                return;
            }
            Take(typed[i]);
        }
    }

    /// <summary>
    /// Some input methods type what they were composing at the click that leads elsewhere. The next field would get it.
    /// </summary>
    void TakeFinished()
    {
        foreach (var typing in Keys.Typed)
            if (typing.Text != "") Insert(typing.Text);
        Keys.UseAll();
    }

    /// <summary>In the next frame, or the same keys would be pressed there too.</summary>
    static void GoOn(TextField next, Typing[] typed) => Engine.Post(() =>
    {
        next.BeginAnew();
        next.Take(typed);
    });

    void Take(Typing typing)
    {
        if (typing.Text != "") Insert(typing.Text);
        switch (typing.Key)
        {
            case Key.Left: Move(Before(caret, typing.Control), typing.Shift, SelectionStart); break;
            case Key.Right: Move(After(caret, typing.Control), typing.Shift, SelectionEnd); break;
            case Key.Home or Key.Up: Go(0, typing.Shift ? anchor : 0); break;
            case Key.End or Key.Down: Go(text.Length, typing.Shift ? anchor : text.Length); break;
            case Key.Backspace: Remove(Before(caret, typing.Control)); break;
            case Key.Delete: Remove(After(caret, typing.Control)); break;
            case Key.A when typing.Control: SelectAll(); break;
            case Key.C when typing.Control: Copy(); break;
            case Key.X when typing.Control && Copy(): Insert(""); break;
            case Key.V when typing.Control:
            case Key.Insert when typing.Shift: Paste(); break;
            case Key.Enter or Key.KeypadEnter when Keyboard.MultiLine && !typing.Control: Insert("\n"); break;
            case Key.Enter or Key.KeypadEnter when !typing.IsRepeat: Submitted?.Invoke(text); break;
        }
    }

    /// <summary>
    /// A double click selects a word, and those that the hand then draws over. Behind dots nobody sees where one ends.
    /// </summary>
    void SelectWord(int index)
    {
        var (start, end) = Secret ? (0, -1) : (text[..index].LastIndexOf(' ') + 1, text.IndexOf(' ', index));
        Go(Math.Max(SelectionEnd, end < 0 ? text.Length : end), Math.Min(SelectionStart, start));
    }

    /// <summary>Without shift a selection collapses to its side first.</summary>
    void Move(int to, bool select, int side)
    {
        if (!select && caret != anchor) to = side;
        Go(to, select ? anchor : to);
    }

    void Go(int to, int from)
    {
        (caret, anchor) = (to, from);
        base.Changed();
    }

    void Remove(int to)
    {
        if (caret == anchor) anchor = to;
        Insert("");
    }

    /// <summary>Where a picture was copied, or nothing, the selected text stays.</summary>
    void Paste()
    {
        if (Engine.Clipboard is { Length: > 0 } copied) Insert(copied);
    }

    bool Copy()
    {
        if (Secret || caret == anchor) return false;
        Engine.Clipboard = SelectedText;
        return true;
    }

    /// <summary>Puts something in the place of the selection, as much of it as the limit allows.</summary>
    void Insert(string typed)
    {
        var (start, end) = (SelectionStart, SelectionEnd);
        typed = Clean(typed);
        if (Limit > 0) typed = Cut(typed, Math.Max(0, Limit - (text.Length - (end - start))), true);
        if (typed == "" && start == end) return;
        text = text[..start] + typed + text[end..];
        caret = anchor = start + typed.Length;
        base.Changed();
        Changed?.Invoke(text);
    }

    string Clean(string typed)
    {
        if (!typed.Any(char.IsControl)) return typed;
        var clean = new StringBuilder(typed.Length);
        foreach (var c in typed.ReplaceLineEndings(Keyboard.MultiLine ? "\n" : " "))
            if (c == '\n' || !char.IsControl(c))
                clean.Append(c);
        return clean.ToString();
    }

    /// <summary>Never between the halves of a character.</summary>
    static string Cut(string typed, int length, bool always = false)
    {
        if (typed.Length <= length || (length <= 0 && !always)) return typed;
        var end = 0;
        for (var next = 0; next <= length; next += StringInfo.GetNextTextElementLength(typed, next)) end = next;
        return typed[..end];
    }

    int After(int index, bool word)
    {
        if (index >= text.Length) return text.Length;
        if (!word) return index + StringInfo.GetNextTextElementLength(text, index);
        while (index < text.Length && text[index] != ' ') index++;
        while (index < text.Length && text[index] == ' ') index++;
        return index;
    }

    int Before(int index, bool word)
    {
        if (!word)
        {
            var last = 0;
            for (var next = 0; next < index; next += StringInfo.GetNextTextElementLength(text, next)) last = next;
            return last;
        }
        while (index > 0 && text[index - 1] == ' ') index--;
        while (index > 0 && text[index - 1] != ' ') index--;
        return index;
    }

    string Shown()
    {
        var whole = composition == "" ? text : text.Insert(caret, composition);
        return Secret ? new('•', whole.Length) : whole;
    }

    TextLayout Lay(string line) =>
        new(new(RichText.Plain(line), Weight), new(Size, float.MaxValue, float.MaxValue, false, 1, 0, false),
            static () => throw new InvalidOperationException());

    float Left(TextLayout line) => Math.Max(0, Box.Width - line.Width) * Alignment.AcrossX() - scroll;

    /// <summary>
    /// Where the caret stands before a character. Several letters may share one glyph; it goes through all the same.
    /// </summary>
    static float XOf(TextLayout line, int index)
    {
        // The glyphs lie from left to right, which need not be the order in which they are read.
        var before = line.Glyphs.Where(placed => placed.Glyph.Index <= index).ToArray();
        if (before.Length == 0) return 0;
        var first = before.Max(placed => placed.Glyph.Index);
        // Of a letter that is written in several glyphs, those without a width lie over the others.
        var letter = Array.FindAll(before, placed => placed.Glyph.Index == first);
        var (start, end) = (letter.Min(placed => placed.X), letter.Max(placed => placed.X + placed.Width));
        var next = line.Glyphs.Select(placed => placed.Glyph.Index).Where(other => other > first)
            .DefaultIfEmpty(line.Length).Min();
        var read = (float)(index - first) / (next - first);
        return float.Lerp(start, end, letter[0].Glyph.Order == ReadingOrder.ToTheLeft ? 1 - read : read);
    }

    int IndexAt(Vector2 screen)
    {
        var line = Lay(Shown());
        var x = Box.ToLocal(screen).X - Box.Rect.X - Left(line);
        var nearest = 0;
        var least = float.MaxValue;
        for (var index = 0; ; index = After(index, false))
        {
            var away = MathF.Abs(XOf(line, index) - x);
            if (away < least) (nearest, least) = (index, away);
            if (index == text.Length) return nearest;
        }
    }

    void Set<T>(ref T field, T value)
    {
        field = value;
        base.Changed();
    }
}
