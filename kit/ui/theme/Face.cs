namespace Corvane.Ui;

/// <summary>
/// The top of a block. What stands on it is centred there, not on the whole block, goes down with it, and is written in
/// the colour that the block asks for.
/// </summary>
public sealed class Face : Component
{
    readonly List<Inked> inked = [];

    public Block Block { get; private set; } = null!;

    /// <summary>Gives a block a face to put things on.</summary>
    public static Face On(Block block)
    {
        var face = new SceneObject("Face", block.Object).Add<Face>();
        face.Block = block;
        block.Face = face;
        face.Refresh();
        return face;
    }

    /// <summary>
    /// Gives a text or a one-coloured icon the colour of what is written on this block, until somebody gives it another
    /// one.
    /// </summary>
    public void Ink(Graphic graphic, bool soft = false)
    {
        inked.RemoveAll(static one => !one.Graphic.IsAlive);
        inked.Add(new(graphic, soft, graphic.Color = ColorOf(graphic, soft)));
    }

    internal void Refresh()
    {
        Box.Fill(0, Block.Drop, 0, Block.VisibleEdge);
        for (var i = inked.Count - 1; i >= 0; i--)
        {
            var (graphic, soft, given) = inked[i];
            if (!graphic.IsAlive || graphic.Color != given) inked.RemoveAt(i);
            else inked[i] = new(graphic, soft, graphic.Color = ColorOf(graphic, soft));
        }
    }

    Color ColorOf(Graphic graphic, bool soft) =>
        graphic is CvImage { Recolour: false } ? Color.White : ((IGround)Block).InkFor(soft)!.Value;

    readonly record struct Inked(Graphic Graphic, bool IsSoft, Color Given);
}

/// <summary>Something that texts and icons stand on.</summary>
interface IGround
{
    /// <summary>The colour that can be read on it, or none where one looks through.</summary>
    Color? InkFor(bool soft);
}
