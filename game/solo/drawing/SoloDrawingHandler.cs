namespace Pictaro.Solo;

/// <summary>
/// The paper of a riddle: one black pen and no undo. It knows its strokes, and where on the paper they are.
/// </summary>
public sealed class SoloDrawingHandler : BaseDrawingHandler
{
    readonly List<List<Vector2>> strokes = [];
    Rect? drawn;

    public event Action? OnPenDown, OnStrokeComplete;

    /// <summary>The ways of the hand since the paper was empty.</summary>
    public IReadOnlyList<IReadOnlyList<Vector2>> Strokes => strokes;

    /// <summary>What the recogniser sees without the last stroke; none of the first one.</summary>
    public Task<float[]>? BeforeLastStroke { get; private set; }

    public static SoloDrawingHandler Build(INode parent) => Build<SoloDrawingHandler>(parent);

    public void Init()
    {
        drawingSurface.Setup();
        UpdateToolSize(currentDrawingTool, SoloPaper.PencilWidth);
    }

    /// <summary>Again, as on the paper where it was done.</summary>
    public void Draw(IReadOnlyList<IReadOnlyList<Vector2>> done)
    {
        foreach (var stroke in done)
        {
            TouchDown(stroke[0]);
            foreach (var place in stroke.Skip(1)) TouchDrag(place);
            TouchUp(stroke[^1]);
        }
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
        strokes.Clear();
        drawn = null;
        BeforeLastStroke = null;
    }

    protected override void TouchDown(Vector2 position)
    {
        BeforeLastStroke = AIManager.Look(drawingSurface, drawn);
        base.TouchDown(position);
        strokes.Add([position]);
        Include(position);
        OnPenDown?.Invoke();
    }

    protected override void TouchDrag(Vector2 position)
    {
        if (!IsPenDown) return;
        base.TouchDrag(position);
        strokes[^1].Add(position);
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
