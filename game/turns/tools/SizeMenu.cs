/*
 * Builds a row of four buttons and paints on each a stroke of its width. Build gives each field
 * its place in the row, and that number is at once the index into the widths, the argument of
 * OnSelect and the value of Selected. A click only raises OnSelect; the mark moves when Selected
 * is set, which raises nothing in turn.
 */
namespace Pictaro.Turns;

/// <summary>The four widths of a tool, each with a sample line.</summary>
public sealed class SizeMenu : Component
{
    readonly List<SizeField> fields = [];
    int selected;

    public event Action<int>? OnSelect;

    public int Selected
    {
        get => selected;
        set
        {
            selected = value;
            // A value outside 0 to 3 leaves no field marked.
            for (var i = 0; i < fields.Count; i++) fields[i].IsChosen = i == value;
        }
    }

    /// <summary>Shown in the sample lines.</summary>
    public Color Ink
    {
        set
        {
            foreach (var size in fields) size.Ink = value;
        }
    }

    internal static SizeMenu Build(INode card)
    {
        const float width = 228, gap = 16;
        var menu = card.Object.Add<SizeMenu>();
        foreach (var text in new[] { "Size_Fine", "Size_Medium", "Size_Thick", "Size_Jumbo" })
        {
            // Counted before the field is added, so 0 to 3; the left edges are 24, 268, 512 and
            // 756.
            var place = menu.fields.Count;
            var button = card.Group(text).At(24 + place * (width + gap), 24, width, 252).Add<CvButton>();
            var field = button.Object.Add<SizeField>();
            field.Size = place;
            field.Label = button.Text("Label", T(text), TextSize.Label, Theme.Soft).At(12, 196, width - 24, 40);
            // OnSelect is looked up at the click, so handlers added after Build are called too.
            button.OnPointerUpEvent.AddListener(() => menu.OnSelect?.Invoke(place));
            menu.fields.Add(field);
        }
        // Comes after the loop, because the setter marks only fields already in the list.
        menu.Selected = 0;
        return menu;
    }
}

sealed class SizeField : StyledGraphic
{
    /// <summary>
    /// Indexed by Size, so it needs an entry for each name in Build.
    /// </summary>
    static readonly float[] widths = [10, 22, 40, 64];

    bool isChosen;
    Color ink = Color.Black;

    public int Size { get; set; }
    public TextGraphic Label { get; set; } = null!;

    public bool IsChosen { get => isChosen; set => Set(ref isChosen, value); }
    public Color Ink { get => ink; set => Set(ref ink, value); }

    protected override void Altered() => Label.Color = isChosen ? Theme.Ink : Theme.Soft;

    protected override void Paint(Painter p)
    {
        const float edge = 6;
        p.RoundRect(p.Rect, Theme.InnerRadius, isChosen ? Tone.Sun.Edge : Theme.Field);
        if (isChosen) p.RoundRect(new(0, edge, p.Rect.Width, p.Rect.Height - edge), Theme.InnerRadius, Tone.Sun.Face);
        using var line = new SKPathBuilder();
        line.MoveTo(p.Rect.Center.X - 42, 106);
        line.CubicTo(p.Rect.Center.X - 16, 80, p.Rect.Center.X + 12, 76, p.Rect.Center.X + 42, 86);
        // A yellow or white one would not be seen on its field.
        p.Line(line, widths[Size] + 6, Theme.Ink.WithAlpha(0.3f));
        // Drawn last, over the middle of the wider line: a width of 10 on one of 16 leaves a rim
        // of 3 on either side.
        p.Line(line, widths[Size], ink);
    }
}
