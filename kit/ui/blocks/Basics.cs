namespace Corvane.Ui;

/// <summary>
/// The building blocks of all screens and popups. Each function makes the objects under a parent and hands back what is
/// bound to them.
/// </summary>
public static partial class Blocks
{
    /// <summary>
    /// A single line that steps down in size when it is too wide. Without a colour it takes one that can be read on
    /// what it stands on. Sizes of 44 and more are bold, as are all words, names and numbers.
    /// </summary>
    public static TextGraphic Text(this INode parent, string name, string text, float size = TextSize.Text,
        Color? color = null, Alignment align = Alignment.MiddleCenter, bool? bold = null)
    {
        var line = new SceneObject(name, parent.Inside).Fill().Add<TextGraphic>();
        line.Text = text;
        line.Size = size;
        line.Weight = bold ?? size >= TextSize.Head ? FontWeight.Bold : FontWeight.SemiBold;
        line.Alignment = align;
        line.ShrinkTo = TextSize.Steps;
        line.BlocksPointer = false;
        Ink(parent, line, color, false);
        return line;
    }

    /// <summary>A small second line: soft where that can be read.</summary>
    public static TextGraphic Label(this INode parent, string name, string text, float size = TextSize.Label,
        Color? color = null, Alignment align = Alignment.MiddleCenter)
    {
        var line = parent.Text(name, text, size, color ?? Theme.Soft, align);
        if (color == null) Ink(parent, line, null, true);
        return line;
    }

    /// <summary>Text of several lines of equal length.</summary>
    public static TextGraphic Paragraph(this INode parent, string name, string text, float size = TextSize.Text,
        Color? color = null, Alignment align = Alignment.MiddleCenter)
    {
        var lines = parent.Text(name, text, size, color, align, bold: false);
        lines.Wrap = true;
        lines.ShrinkTo = [];
        return lines;
    }

    /// <summary>A picture by its name. Icons have one colour, which follows what they stand on.</summary>
    public static CvImage Icon(this INode parent, string name, string sprite, float size, Color? color = null)
    {
        var icon = parent.Image(name, sprite, size, size);
        icon.Recolour = IsOneColour(sprite);
        if (icon.Recolour) Ink(parent, icon, color, false);
        return icon;
    }

    /// <summary>A picture in its own colours, in the middle of its parent until it is placed.</summary>
    public static CvImage Image(this INode parent, string name, string? sprite, float width, float height)
    {
        var image = new SceneObject(name, parent.Inside).Add<CvImage>().Sized(width, height);
        image.PreserveAspect = true;
        image.BlocksPointer = false;
        if (sprite != null) image.Sprite = Assets.Sprite(sprite);
        return image;
    }

    /// <summary>A flat rounded group.</summary>
    public static Panel Panel(this INode parent, string name, Color color, float radius = Theme.BlockRadius)
    {
        var panel = new SceneObject(name, parent.Inside).Fill().Add<Panel>();
        panel.Color = color;
        panel.Radius = radius;
        return panel;
    }

    /// <summary>A raised block; put things on its <see cref="Face"/>.</summary>
    public static Block Block(this INode parent, string name, Tone tone, float edge = Theme.MediumEdge,
        float radius = Theme.BlockRadius)
    {
        var block = new SceneObject(name, parent.Inside).Fill().Add<Block>();
        block.Tone = tone;
        block.Edge = edge;
        block.Radius = radius;
        Face.On(block);
        return block;
    }

    /// <summary>Things side by side that shrink together when they do not fit.</summary>
    public static Row Row(this INode parent, string name, float gap = 14, Alignment align = Alignment.MiddleCenter)
    {
        var row = new SceneObject(name, parent.Inside).Fill().Add<Row>();
        row.ChildForceExpandWidth = row.ChildForceExpandHeight = false;
        row.Spacing = gap;
        row.ChildAlignment = align;
        return row;
    }

    /// <summary>Things below each other.</summary>
    public static Column Column(this INode parent, string name, float gap = 24, Padding padding = default)
    {
        var column = new SceneObject(name, parent.Inside).Fill().Add<Column>();
        column.ChildForceExpandHeight = false;
        column.Spacing = gap;
        column.Padding = padding;
        return column;
    }

    /// <summary>Finds what the graphic stands on.</summary>
    static void Ink(INode parent, Graphic graphic, Color? color, bool soft)
    {
        graphic.Color = color ?? (soft ? Theme.Soft : Theme.Ink);
        if (color != null) return;
        for (var at = parent.Inside; at != null; at = at.Parent)
        {
            if (at.Get<Face>() is { } face)
            {
                face.Ink(graphic, soft);
                return;
            }
            if (at.Get<IGround>()?.InkFor(soft) is not { } readable) continue;
            graphic.Color = readable;
            return;
        }
    }
}
