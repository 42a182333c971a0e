namespace Corvane.Ui;

/// <summary>
/// A button with its icon above its label, as in a row of tools. The chosen one of several is sun and stays down.
/// </summary>
public sealed class ToolButton : CvButton
{
    Tone tone = Tone.White;
    bool isChosen;

    public Block Block { get; internal set; } = null!;

    /// <summary>The line of the icon; a number can be added to it.</summary>
    public Row Top { get; internal set; } = null!;
    public CvImage Icon { get; internal set; } = null!;
    public TextGraphic Label { get; internal set; } = null!;

    public override SceneObject Inside => Top.Object;

    public Tone Tone
    {
        get => tone;
        set
        {
            tone = value;
            Refresh();
        }
    }

    public bool IsChosen
    {
        get => isChosen;
        set
        {
            isChosen = value;
            Refresh();
        }
    }

    void Refresh()
    {
        Block.Tone = isChosen ? Tone.Sun : tone;
        Object.Get<SinkTransition>()!.IsHeld = isChosen;
    }
}

public static partial class Blocks
{
    /// <summary>156 x 136 as an action, 156 x 248 with an icon of 96 as a tool.</summary>
    public static ToolButton ToolButton(this INode parent, string name, string icon, string text, Tone? tone = null,
        float width = Theme.Column, float height = 136, QuickAction? clicked = null)
    {
        var (iconSize, edge) = height >= 200 ? (96f, Theme.LargeEdge) : (height >= 130 ? 56 : 48, Theme.MediumEdge);
        var block = parent.Block(name, tone ?? Tone.White, edge).Sized(width, height);
        var button = block.Object.Add<ToolButton>();
        button.Block = block;
        var free = height - edge - iconSize - TextSize.Label;
        button.Top = block.Row("Top", 6).At(4, free * 0.4f, width - 8, iconSize);
        button.Icon = button.Icon("Icon", icon, iconSize);
        button.Label = block.Text("Label", text, TextSize.Label).At(6, free * 0.6f + iconSize - 5, width - 12, 40);
        block.Object.Add<SinkTransition>().Block = block;
        button.Tone = tone ?? Tone.White;
        if (clicked != null) button.OnPointerUpEvent.AddListener(clicked);
        return button;
    }
}
