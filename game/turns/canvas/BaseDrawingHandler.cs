namespace Pictaro.Turns;

/// <summary>
/// A pen on paper. A hand leads it, or whoever tells it place by place where to go; both are painted in the same way,
/// to the pixel. Places are pixels of the canvas from its top left corner.
/// </summary>
public abstract class BaseDrawingHandler : Component
{
    /// <summary>
    /// Tracks hold whole numbers. A line through whole pixels would waver, so the paper of a track is larger.
    /// </summary>
    protected const int TrackScale = 4;

    readonly DrawingPoints drawingPoints = new();
    readonly SteadyHand steadyHand;
    PencilSounds sounds = null!;
    bool isListening;

    protected BaseDrawingHandler() => steadyHand = new(PenMove);

    public DrawingArea drawingArea { get; private set; } = null!;
    public DrawingSurface drawingSurface { get; private set; } = null!;

    /// <summary>What the pen is at the moment.</summary>
    public DrawingTool currentDrawingTool { get; private set; } = new PencilTool();

    /// <summary>Gets every step of the drawing, for whoever records it.</summary>
    public event Action<DrawingCommand>? DrawingRecorderCallback;

    public event Action? OnFinishCallback;

    /// <summary>Where the pen is, or was last, and whether it touches the paper.</summary>
    public Vector2 PenPosition { get; private set; }
    public bool IsPenDown => drawingPoints.IsOpen;

    /// <summary>Where the hand is that leads the pen.</summary>
    protected Vector2 Hand { get; private set; }

    /// <summary>The paper is as large as where it is put.</summary>
    protected static T Build<T>(INode parent) where T : BaseDrawingHandler, new()
    {
        var area = new SceneObject("DrawingArea", parent.Inside).Fill().Add<DrawingArea>();
        var handler = area.Object.Add<T>();
        (handler.drawingArea, handler.drawingSurface) = (area, DrawingSurface.Build(area));
        handler.sounds = area.Object.Add<PencilSounds>();
        return handler;
    }

    public void SetTool(DrawingTool tool)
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

    public void PendDown(Vector2 position)
    {
        PenPosition = position = InTrack(position);
        drawingPoints.InitPoints(position);
        drawingSurface.DrawPoint(position, currentDrawingTool);
        Record(new() { Type = DrawingCommandType.PenDown, PenPosition = position * TrackScale });
    }

    /// <summary>Draws a line, unless the pen is in the air.</summary>
    public void PenMove(Vector2 position)
    {
        PenPosition = position = InTrack(position);
        if (!IsPenDown) return;
        drawingSurface.DrawLine(drawingPoints.GetInterpolatedPositions(position));
        drawingSurface.ShowTip(drawingPoints.Foresee([]), currentDrawingTool);
        Record(new() { Type = DrawingCommandType.MovePen, PenPosition = position * TrackScale });
    }

    /// <summary>The line reaches the last place of the pen, and ends.</summary>
    public void PenUp()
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

    /// <summary>The drawing stays as it is: the hand leads the pen no longer.</summary>
    public virtual void OnFinish()
    {
        LetGo();
        Listen(false);
        OnFinishCallback?.Invoke();
    }

    /// <summary>Follows the hand on the paper, or no longer.</summary>
    protected void Listen(bool listen)
    {
        if (isListening == listen) return;
        isListening = listen;
        drawingArea.OnTouchDown -= TouchDown;
        drawingArea.OnTouchDrag -= TouchDrag;
        drawingArea.OnTouchUp -= TouchUp;
        if (!listen) return;
        drawingArea.OnTouchDown += TouchDown;
        drawingArea.OnTouchDrag += TouchDrag;
        drawingArea.OnTouchUp += TouchUp;
    }

    protected virtual void TouchDown(Vector2 position)
    {
        Hand = position;
        steadyHand.Begin(position);
        sounds.PenDown(position);
        PendDown(position);
    }

    protected virtual void TouchDrag(Vector2 position)
    {
        Hand = position;
        steadyHand.Move(position);
        if (!IsPenDown) return;
        // The line itself takes its time, the ink does not.
        drawingSurface.ShowTip(drawingPoints.Foresee(steadyHand.Ahead), currentDrawingTool);
        sounds.PenMove(position, currentDrawingTool.ID);
    }

    protected virtual void TouchUp(Vector2 position)
    {
        Hand = position;
        LetGo();
    }

    /// <summary>The stroke ends where the hand is.</summary>
    public void LetGo()
    {
        if (!IsPenDown) return;
        steadyHand.End(Hand);
        PenUp();
    }

    /// <summary>The stroke is over as it is.</summary>
    protected internal void LiftPen()
    {
        drawingPoints.Clear();
        drawingSurface.HideTip();
        sounds.PenUp();
    }

    protected void Record(DrawingCommand command) => DrawingRecorderCallback?.Invoke(command);

    /// <summary>The paper has to show what the track says. No hand reaches further out than this.</summary>
    static Vector2 InTrack(Vector2 position)
    {
        const float far = 4096;
        position = Vector2.Clamp(position, new(-far), new(far)) * TrackScale;
        return new Vector2(MathF.Round(position.X), MathF.Round(position.Y)) / TrackScale;
    }
}
