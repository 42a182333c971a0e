namespace Corvane.Ui;

/// <summary>A short word on a flat rounded ground, such as a difficulty or a level.</summary>
public sealed class Tag : Component
{
    public Panel Ground { get; internal set; } = null!;
    public CvImage? Icon { get; internal set; }
    public Difficulty? Difficulty { get; internal set; }
    public TextGraphic Label { get; internal set; } = null!;

    public string Text { get => Label.Text; set => Label.Text = value; }
}

public static partial class Blocks
{
    /// <summary>On white and on the ground. It is as wide as it has to be.</summary>
    public static Tag Tag(this INode parent, string name, string text, string icon = "") =>
        parent.Tag(name, text, Theme.Field, Theme.Ink, icon, 0);

    /// <summary>In a strong colour, as for something that is done.</summary>
    public static Tag Tag(this INode parent, string name, string text, Tone tone, string icon = "") =>
        parent.Tag(name, text, tone.Face, tone.Text, icon, 0);

    /// <summary>Three squares and a word, on the strong colour of a phase.</summary>
    public static Tag DifficultyTag(this INode parent, string name, string text, int level, Tone phase) =>
        parent.Tag(name, text, phase.Edge, phase.Text, "", level);

    static Tag Tag(this INode parent, string name, string text, Color ground, Color ink, string icon, int level)
    {
        var row = parent.Row(name, 12);
        // A row above makes it as wide as it has to be, or as there is room for.
        if (parent.Inside.Get<Row>() == null) row.Hug(width: true);
        row.Padding = new(18, 18, 0, 0);
        var tag = row.Object.Add<Tag>();
        tag.Ground = row.Object.Add<Panel>();
        tag.Ground.Color = ground;
        tag.Ground.Radius = Theme.SmallRadius;
        tag.Ground.BlocksPointer = false;
        if (icon != "") tag.Icon = row.Icon("Icon", icon, 32, ink);
        if (level > 0) tag.Difficulty = row.Difficulty("Difficulty", level, ink);
        tag.Label = row.Text("Label", text, TextSize.Label, ink, bold: true);
        return tag.Sized(null, 56);
    }

    public static Difficulty Difficulty(this INode parent, string name, int level, Color? color = null)
    {
        var squares = new SceneObject(name, parent.Inside).Add<Difficulty>();
        squares.Level = level;
        squares.BlocksPointer = false;
        Ink(parent, squares, color, true);
        return squares.Sized(Ui.Difficulty.Width, 20);
    }
}
