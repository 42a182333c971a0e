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
        float edge = Theme.MediumEdge, float radius = Theme.BlockRadius, QuickAction? clicked = null)
    {
        var block = parent.Block(name, tone, edge, radius).Sized(width, height);
        var button = block.Object.Add<CardButton>();
        button.Block = block;
        block.Object.Add<SinkTransition>().Block = block;
        if (clicked != null) button.OnPointerUpEvent.AddListener(clicked);
        return button;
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
