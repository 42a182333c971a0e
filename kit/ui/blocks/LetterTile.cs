namespace Corvane.Ui;

/// <summary>A wooden tile with a letter. Its size decides how the letter and the line round it are drawn.</summary>
public sealed class LetterTile : CvButton
{
    public const float Width = 156, Height = 138, RowHeight = 126, TakenHeight = 122;

    int colour;

    public Block Block { get; internal set; } = null!;
    public TextGraphic Label { get; internal set; } = null!;
    public Panel Line { get; internal set; } = null!;

    public string Letter { get => Label.Text; set => Label.Text = value; }

    /// <summary>The place in the pool that the tile came from: it keeps that colour wherever it goes.</summary>
    public int PoolPlace
    {
        get => colour;
        set
        {
            colour = value;
            Label.Color = Line.LineColor = OwnColor;
        }
    }

    /// <summary>The second row begins with the second colour.</summary>
    public Color OwnColor => Theme.Letters[(colour % 6 + colour / 6) % 3];

    /// <summary>In the air while it is dragged.</summary>
    public bool IsLifted
    {
        get => Block.IsLifted;
        set
        {
            Block.IsLifted = value;
            Box.Rotation = value ? 7 : 0;
        }
    }

    /// <summary>Gives the tile the form for its place: the pool, or a cell of the answer row.</summary>
    public LetterTile Shape(float width, bool inRow)
    {
        var narrow = width < 110;
        this.Sized(width, inRow ? RowHeight : Height);
        Block.Edge = inRow ? Theme.MediumEdge : Theme.LargeEdge;
        Block.Radius = narrow ? Theme.SmallRadius : Theme.BlockRadius;
        (Line.Line, Line.LineInset, Line.Radius) = narrow
            ? (Theme.NarrowLine, 6, Theme.SmallRadius)
            : (Theme.Line, 10, Theme.BlockRadius);
        Label.Size = MathF.Min(TextSize.Letter, 0.78f * width);
        return this;
    }
}

/// <summary>A sunken place of the answer row, in the colour of its phase.</summary>
public sealed class AnswerCell : StyledGraphic
{
    public const float Height = 126;

    Tone tone = Tone.Cobalt;
    bool isTarget;

    public Tone Tone { get => tone; set => Set(ref tone, value); }

    /// <summary>A tile would land here.</summary>
    public bool IsTarget { get => isTarget; set => Set(ref isTarget, value); }

    /// <summary>
    /// Left edge and width of each cell for a word of this length, within the width of the screen. The row is centred
    /// and never breaks.
    /// </summary>
    public static IReadOnlyList<(float X, float Width)> Row(int letters)
    {
        const float whole = 1048;
        var gap = letters <= 6 ? Theme.ColumnGap : 8;
        var width = letters <= 6 ? Theme.Column : (whole - gap * (letters - 1)) / letters;
        var left = (CanvasRoot.Width - letters * (width + gap) + gap) / 2;
        return [.. Enumerable.Range(0, letters).Select(i => (left + i * (width + gap), width))];
    }

    protected override void Paint(Painter p)
    {
        const float upperEdge = 10, targetLine = 8;
        var radius = p.Rect.Width < 110 ? Theme.SmallRadius : Theme.BlockRadius;
        p.RoundRect(p.Rect, radius, isTarget ? Theme.Cell(tone) : tone.Edge);
        if (isTarget) p.RoundRectLine(p.Rect, radius, targetLine, Tone.Sun.Face);
        else p.RoundRect(new(0, upperEdge, p.Rect.Width, p.Rect.Height - upperEdge), radius, Theme.Cell(tone));
    }
}

public static partial class Blocks
{
    public static LetterTile LetterTile(this INode parent, string name, string letter, int poolPlace = 0)
    {
        var block = parent.Block(name, Tone.Birch);
        var tile = block.Object.Add<LetterTile>();
        tile.Block = block;
        tile.Line = block.Panel("Line", Color.Clear);
        tile.Line.BlocksPointer = false;
        tile.Label = block.Text("Letter", letter, TextSize.Letter, Theme.Ink);
        block.Object.Add<SinkTransition>().Block = block;
        tile.PoolPlace = poolPlace;
        return tile.Shape(Ui.LetterTile.Width, false);
    }

    public static AnswerCell AnswerCell(this INode parent, string name, Tone phase)
    {
        var cell = new SceneObject(name, parent.Inside).Add<AnswerCell>().Sized(Theme.Column, Ui.AnswerCell.Height);
        cell.Tone = phase;
        return cell;
    }

    /// <summary>The place of a tile that was taken from the pool.</summary>
    public static Panel TakenPlace(this INode parent, string name) =>
        parent.Panel(name, Theme.Empty).Sized(Ui.LetterTile.Width, Ui.LetterTile.TakenHeight);
}
