namespace Corvane.Ui;

public enum ButtonSize { Large, Medium, Small }

/// <summary>A chunky block that sinks when pressed, with an icon, a text or both.</summary>
public sealed class PushButton : CvButton, ILayoutElement
{
    float padding;
    string icon = "";

    public Block Block { get; internal set; } = null!;
    public Row Content { get; internal set; } = null!;
    public TextGraphic Label { get; internal set; } = null!;
    public CvImage Picture { get; internal set; } = null!;

    public override SceneObject Inside => Content.Object;

    public string Text
    {
        get => Label.Text;
        set
        {
            Label.Text = value;
            Label.Object.Active = value != "";
        }
    }

    /// <summary>The name of the icon's sprite, or nothing.</summary>
    public string Icon
    {
        get => icon;
        set
        {
            icon = value;
            Picture.Object.Active = value != "";
            if (value == "") return;
            Picture.Sprite = Assets.Sprite(value);
            Picture.Recolour = Blocks.IsOneColour(value);
            Block.Face!.Refresh();
        }
    }

    public Tone Tone { get => Block.Tone; set => Block.Tone = value; }

    public float PreferredWidth => Layout.Preferred(Content.Box, 0) + 2 * padding;
    public float PreferredHeight { get; internal set; }

    /// <summary>
    /// What the natural width leaves free at both sides. A long text may use most of it before it gets smaller.
    /// </summary>
    internal void Pad(float sides)
    {
        padding = sides;
        var least = MathF.Min(sides, MathF.Max(12, sides - 14));
        Content.Fill(least, 0, least, 0);
    }
}

/// <summary>
/// Lights a block under the pointer, lets it go down with the press, and turns it grey while it cannot be used.
/// </summary>
public sealed class SinkTransition : CvCustomTransition
{
    Tween? moving, lighting;
    bool isHeld, isLit;
    float target;

    public Block? Block { get; set; }

    /// <summary>Stays down, as the chosen one of several tools does.</summary>
    public bool IsHeld
    {
        get => isHeld;
        set
        {
            isHeld = value;
            MoveTo(value ? 1 : 0, Motion.Press);
        }
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        // The control may have shown its state before anybody listened.
        if (Selectable is { } control)
            DoStateTransition(control.IsInteractable() ? control.CurrentSelectionState : SelectionState.Disabled);
    }

    protected override void DoStateTransition(SelectionState state)
    {
        if (Block is not { } block) return;
        block.IsDisabled = state == SelectionState.Disabled;
        Light(block, state is SelectionState.Highlighted or SelectionState.Pressed && Selectable!.IsPointerInside);
        if (state == SelectionState.Pressed || isHeld) MoveTo(1, Motion.Press);
        else MoveTo(0, Motion.Release);
    }

    void Light(Block block, bool on)
    {
        if (isLit == on) return;
        isLit = on;
        lighting?.Kill();
        lighting = Motion.Highlight.Play(block, now => block.Highlight = now, block.Highlight, on ? 1 : 0);
    }

    void MoveTo(float sink, Motion motion)
    {
        if (Block is not { } block || target == sink) return;
        target = sink;
        moving?.Kill();
        moving = motion.Play(block, now => block.Sink = now, block.Sink, sink);
    }
}

public static partial class Blocks
{
    /// <summary>Sits at its natural width until it is placed. The icon is a sprite's name.</summary>
    public static PushButton Button(this INode parent, string name, string text, Tone tone,
        ButtonSize size = ButtonSize.Large, string icon = "", QuickAction? clicked = null)
    {
        var (height, edge, textSize, iconSize, gap, padding) = size switch
        {
            ButtonSize.Large => (132, Theme.LargeEdge, TextSize.Head, 52, 16, 36),
            ButtonSize.Medium => (112, Theme.MediumEdge, TextSize.Head, 46, 14, 28),
            _ => (88, Theme.SmallEdge, TextSize.Text, 40, 10, 24),
        };
        var button = parent.Pressable(name, tone, edge, clicked);
        button.Content.Spacing = gap;
        button.Label.Size = textSize;
        button.Picture.Sized(iconSize, iconSize);
        button.Pad(padding);
        button.PreferredHeight = height;
        (button.Text, button.Icon) = (text, icon);
        // The row knows its width only when it has been laid out.
        var inside = (text == "" ? 0 : button.Label.PreferredWidth) + (icon == "" ? 0 : iconSize)
            + (text == "" || icon == "" ? 0 : gap);
        return button.Sized(inside + 2 * padding, height);
    }

    /// <summary>A square button with an icon alone: 112, or the small one of 88.</summary>
    public static PushButton IconButton(this INode parent, string name, string icon, Tone? tone = null,
        bool small = false, QuickAction? clicked = null)
    {
        var side = small ? 88 : 112;
        var button = parent.Pressable(name, tone ?? Tone.White, small ? Theme.SmallEdge : Theme.MediumEdge, clicked);
        button.Picture.Sized(small ? 42 : 56, small ? 42 : 56);
        button.PreferredHeight = side;
        (button.Text, button.Icon) = ("", icon);
        button.Pad((side - button.Picture.Box.Width) / 2);
        return button.Sized(side, side);
    }

    internal static bool IsOneColour(string sprite) =>
        sprite.StartsWith("icon-", StringComparison.Ordinal)
            || sprite.StartsWith("difficulty-", StringComparison.Ordinal);

    static PushButton Pressable(this INode parent, string name, Tone tone, float edge, QuickAction? clicked)
    {
        var block = parent.Block(name, tone, edge);
        var button = block.Object.Add<PushButton>();
        button.Block = block;
        button.Content = block.Row("Content");
        button.Picture = button.Image("Icon", null, 0, 0);
        block.Face!.Ink(button.Picture);
        button.Label = button.Text("Label", "", bold: true);
        block.Object.Add<SinkTransition>().Block = block;
        if (clicked != null) button.OnPointerUpEvent.AddListener(clicked);
        return button;
    }
}
