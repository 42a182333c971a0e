namespace Corvane.Ui;

/// <summary>
/// The top of a block. What stands on it is centred there, not on the whole block, goes down with it, and is written in the
/// colour that the block asks for.
/// </summary>
public sealed class Face : Component
{
    readonly List<(Graphic Graphic, bool Soft)> inked = [];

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

    /// <summary>Gives a text or a one-coloured icon the colour of what is written on this block.</summary>
    public void Ink(Graphic graphic, bool soft = false)
    {
        inked.Add((graphic, soft));
        Colour(graphic, soft);
    }

    internal void Refresh()
    {
        Box.Fill(0, Block.Drop, 0, Block.VisibleEdge);
        foreach (var (graphic, soft) in inked) Colour(graphic, soft);
    }

    void Colour(Graphic graphic, bool soft)
    {
        var tone = Block.IsDisabled ? Tone.Disabled : Block.Tone;
        graphic.Color = graphic is CvImage { Recolour: false } ? Color.White : soft ? tone.SoftText : tone.Text;
    }
}
