namespace Pictaro.Turns;

/// <summary>What a drawing is made with: a round pen of some width and colour.</summary>
public abstract class DrawingTool
{
    protected DrawingTool() => Reset();

    public abstract DrawingToolID ID { get; }
    public float Size { get; set; }
    public Color Color { get; set; }

    /// <summary>The colour before anybody has chosen one.</summary>
    protected abstract Color FirstColor { get; }

    public void Reset() => (Size, Color) = (DrawingToolSettings.GetNormalizedSize(0), FirstColor);
}

public sealed class PencilTool : DrawingTool
{
    public static readonly Color DefaultColor = Color.Black;

    public override DrawingToolID ID => DrawingToolID.Pencil;
    protected override Color FirstColor => DefaultColor;
}

/// <summary>Paints white, so a replay needs nothing but a pencil.</summary>
public sealed class EraserTool : DrawingTool
{
    public override DrawingToolID ID => DrawingToolID.Eraser;
    protected override Color FirstColor => Color.White;
}
