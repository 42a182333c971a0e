namespace Pictaro.Turns;

/// <summary>Guides a pen over the paper. What a hand does and what a replay does is painted in the same way, to the pixel.</summary>
public class BaseDrawingHandler : Component
{
    public DrawingSurface drawingSurface { get; internal set; } = null!;

    /// <summary>What the pen is at the moment.</summary>
    public DrawingTool currentDrawingTool { get; private set; } = new PencilTool();

    /// <summary>Gets every step of the drawing, for whoever records it.</summary>
    public event Action<DrawingCommand>? DrawingRecorderCallback;

    /// <summary>Where the pen is, or was last, and whether it touches the paper.</summary>
    public Vector2 PenPosition { get; private set; }
    public bool IsPenDown => drawingPoints.IsOpen;

    protected DrawingPoints drawingPoints { get; } = new();

    public virtual void SetTool(DrawingTool tool)
    {
        currentDrawingTool = tool;
        Record(new() { Type = DrawingCommandType.SetPenSize, PenSize = (int)tool.Size });
        Record(new() { Type = DrawingCommandType.SetPenColor, ColorValue = Utils.ColorValue(tool.Color) });
    }

    public void UpdateToolColor(DrawingTool tool, Color color)
    {
        tool.Color = color;
        SetTool(tool);
    }

    public void UpdateToolSize(DrawingTool tool, float size)
    {
        tool.Size = size;
        SetTool(tool);
    }

    public virtual void PendDown(Vector2 position)
    {
        PenPosition = position = Whole(position);
        drawingPoints.InitPoints(position);
        drawingSurface.DrawPoint(position, currentDrawingTool);
        Record(new() { Type = DrawingCommandType.PenDown, PenPosition = position });
    }

    /// <summary>Draws a line, unless the pen is in the air.</summary>
    public virtual void PenMove(Vector2 position)
    {
        PenPosition = position = Whole(position);
        if (!IsPenDown) return;
        drawingSurface.DrawLine(drawingPoints.GetInterpolatedPositions(position));
        drawingSurface.ShowTip(drawingPoints, position, currentDrawingTool);
        Record(new() { Type = DrawingCommandType.MovePen, PenPosition = position });
    }

    /// <summary>The line reaches the last place of the pen, and ends.</summary>
    public virtual void PenUp()
    {
        if (!IsPenDown) return;
        drawingSurface.DrawLine(drawingPoints.GetLastPositions());
        LiftPen();
        Record(new() { Type = DrawingCommandType.PenUp });
    }

    public virtual void TrashDrawing()
    {
        LiftPen();
        drawingSurface.ClearDrawing();
        Record(new() { Type = DrawingCommandType.Trash });
    }

    protected void LiftPen()
    {
        drawingPoints.Clear();
        drawingSurface.HideTip();
    }

    protected void Record(DrawingCommand command) => DrawingRecorderCallback?.Invoke(command);

    /// <summary>Tracks hold whole numbers, and the paper has to show what they say. No hand reaches further out than this.</summary>
    static Vector2 Whole(Vector2 position)
    {
        const float far = 8192;
        return new(MathF.Round(Math.Clamp(position.X, -far, far)), MathF.Round(Math.Clamp(position.Y, -far, far)));
    }
}
