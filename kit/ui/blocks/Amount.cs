namespace Corvane.Ui;

/// <summary>A picture and a number: coins, bombs, stars, a streak.</summary>
public sealed class Amount : Component
{
    public CvImage Icon { get; internal set; } = null!;
    public TextGraphic Number { get; internal set; } = null!;

    public string Text { get => Number.Text; set => Number.Text = value; }
}

public static partial class Blocks
{
    /// <summary>As wide as it has to be. Where there is no more room than this, a long number becomes smaller.</summary>
    public static Amount Amount(this INode parent, string name, string sprite, string text, float size = TextSize.Text,
        Color? color = null, float? room = null)
    {
        var isLarge = size >= TextSize.Title;
        var row = parent.Row(name, isLarge ? 18 : 6);
        if (room == null) row.Hug(width: true);
        var amount = row.Object.Add<Amount>();
        amount.Icon = row.Icon("Icon", sprite, isLarge ? 1.2f * size : size);
        amount.Number = row.Text("Number", text, size, color, bold: true);
        return amount.Sized(room, size * 1.2f);
    }

    /// <summary>
    /// An amount on white, as a row of the top bar has room for it. It cannot be pressed, so it has no edge.
    /// </summary>
    public static Amount Chip(this INode parent, string name, string sprite, string text)
    {
        var row = parent.Row(name, 10);
        row.Padding = new(14, 24, 0, 0);
        var ground = row.Object.Add<Block>();
        ground.Edge = 0;
        var amount = row.Object.Add<Amount>();
        amount.Icon = row.Icon("Icon", sprite, 60);
        amount.Number = row.Text("Number", text, TextSize.Head);
        return amount.Sized(null, 88);
    }
}
