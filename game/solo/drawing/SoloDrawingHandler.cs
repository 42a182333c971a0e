namespace Pictaro.Solo;

/// <summary>
/// The paper of a riddle: one black pen and no undo. It knows its strokes, and where on the paper they are.
/// </summary>
public sealed class SoloDrawingHandler : BaseDrawingHandler
{
    readonly List<DrawingCommand> steps = [];
    Rect? drawn;

    public event Action? OnPenDown, OnStrokeComplete;

    /// <summary>What the pen has done since the paper was empty.</summary>
    public IReadOnlyList<DrawingCommand> Steps => steps;

    /// <summary>What the recogniser sees without the last stroke; none of the first one.</summary>
    public Task<float[]>? BeforeLastStroke { get; private set; }

    public static SoloDrawingHandler Build(INode parent) => Build<SoloDrawingHandler>(parent);

    public void Init()
    {
        drawingSurface.Setup();
        UpdateToolSize(currentDrawingTool, SoloPaper.PencilWidth);
        DrawingRecorderCallback -= steps.Add;
        DrawingRecorderCallback += steps.Add;
    }

    /// <summary>Again, as on the paper where it was done.</summary>
    public void Draw(IReadOnlyList<DrawingCommand> done)
    {
        foreach (var step in done)
        {
            if (step.Type == DrawingCommandType.PenUp)
            {
                PenUp();
                continue;
            }
            var place = step.PenPosition / TrackScale;
            if (step.Type == DrawingCommandType.PenDown) PendDown(place);
            else PenMove(place);
            Include(place);
        }
        // The window may have been left in the middle of a stroke.
        PenUp();
        OnStrokeComplete?.Invoke();
    }

    public void TakeTouches(bool takes)
    {
        if (!takes) LetGo();
        Listen(takes);
    }

    /// <summary>The box around every place that the pen has touched; none on an empty paper.</summary>
    public Rect? GetMinMaxDrawingPosition() => drawn;

    public void ClearDrawing()
    {
        TrashDrawing();
        steps.Clear();
        drawn = null;
        BeforeLastStroke = null;
    }

    protected override void TouchDown(Vector2 position)
    {
        BeforeLastStroke = AIManager.Look(drawingSurface, drawn);
        base.TouchDown(position);
        Include(position);
        OnPenDown?.Invoke();
    }

    protected override void TouchDrag(Vector2 position)
    {
        if (!IsPenDown) return;
        base.TouchDrag(position);
        Include(position);
    }

    protected override void TouchUp(Vector2 position)
    {
        if (!IsPenDown) return;
        base.TouchUp(position);
        OnStrokeComplete?.Invoke();
    }

    void Include(Vector2 place)
    {
        var box = drawn ?? Rect.Between(place, place);
        drawn = Rect.Between(Vector2.Min(box.Min, place), Vector2.Max(box.Max, place));
    }
}
