namespace Corvane.Ui;

/// <summary>A raised block of any size that is pressed as a whole. What stands on it is up to the screen.</summary>
public sealed class CardButton : CvButton
{
    public Block Block { get; internal set; } = null!;

    public override SceneObject Inside => Block.Inside;
}

public static partial class Blocks
{
    public static CardButton CardButton(this INode parent, string name, Tone tone, float width, float height,
        float edge = Theme.MediumEdge, float radius = Theme.BlockRadius, QuickAction? clicked = null) =>
        parent.Block(name, tone, edge, radius).Sized(width, height).Pressed(clicked);

    /// <summary>Lets a block be pressed as a whole.</summary>
    public static CardButton Pressed(this Block block, QuickAction? clicked)
    {
        var button = block.Object.Add<CardButton>();
        button.Block = block;
        block.Object.Add<SinkTransition>().Block = block;
        if (clicked != null) button.OnPointerUpEvent.AddListener(clicked);
        return button;
    }

    /// <summary>A way on among others in a column: an icon, a word, a second line and an arrow.</summary>
    public static CardButton Option(this INode parent, string name, Tone tone, string icon, string title, string line,
        QuickAction clicked)
    {
        var option = parent.CardButton(name, tone, 840, 172, radius: Theme.CardRadius, clicked: clicked);
        option.Panel("Pad", Tone.Cobalt.Face).At(24, 24, 112, 112).Icon("Icon", icon, 60, Theme.White);
        option.Text("Title", title, TextSize.Head, align: Alignment.MiddleLeft).Fill(164, 28, 88, 76);
        option.Label("Line", line, align: Alignment.MiddleLeft).Fill(164, 88, 88, 32);
        option.Icon("Arrow", "icon-next", 44, Theme.Soft).Pin(Alignment.MiddleRight, -28);
        return option;
    }

    /// <summary>Things side by side that share the width equally.</summary>
    public static CvHorizontalLayoutGroup Shares(this INode parent, string name, float height, float gap = 14)
    {
        var group = new SceneObject(name, parent.Inside).Add<CvHorizontalLayoutGroup>();
        group.Spacing = gap;
        return group.Sized(null, height);
    }

    /// <summary>A flat field with something that was won.</summary>
    public static Amount Prize(this INode parent, string name, string sprite, string text) =>
        parent.Panel(name, Theme.Field).Amount("Amount", sprite, text, TextSize.Display).Pin(Alignment.MiddleCenter);
}
