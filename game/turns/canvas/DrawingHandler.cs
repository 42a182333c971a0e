namespace Pictaro.Turns;

/// <summary>Whether the player draws, or a recorded drawing appears.</summary>
public enum DrawingMode { Local, Remote }

/// <summary>The canvas of a turn: with tools and undo where the player draws, or led by a replay.</summary>
public sealed class DrawingHandler : BaseDrawingHandler
{
    readonly DrawingHistory drawingHistory = new();
    DrawingRecorder? drawingRecorder;
    bool isShowingDrawingFTUE;

    /// <summary>Lets a recorded drawing appear.</summary>
    public DrawingPlaybackHandler Playback { get; private set; } = null!;

    /// <summary>Only where the player draws.</summary>
    public DrawingToolsMenu? drawingToolsMenu { get; set; }

    public PencilTool pencilTool { get; } = new();
    public EraserTool eraserTool { get; } = new();

    /// <summary>Something has been drawn that can be taken back.</summary>
    public bool HasActiveStrokes => drawingHistory.HistoryCount > 0;

    /// <summary>There is something to send, or to lose. More than can be taken back may stand on the paper.</summary>
    public bool HasDrawing => drawingRecorder is { HasStrokes: true };

    /// <summary>Called once, when the first stroke ends.</summary>
    public Action? onFirstPenUpCallback { get; set; }

    public static DrawingHandler Build(INode parent)
    {
        var handler = Build<DrawingHandler>(parent);
        handler.Playback = DrawingPlaybackHandler.Build(handler);
        return handler;
    }

    /// <summary>Lays new paper. A recorder gets the whole drawing from its beginning.</summary>
    public void Init(DrawingMode mode, DrawingRecorder? recorder = null)
    {
        if (drawingRecorder != null) DrawingRecorderCallback -= drawingRecorder.RecordCommand;
        if (recorder != null) DrawingRecorderCallback += recorder.RecordCommand;
        drawingRecorder = recorder;
        LiftPen();
        drawingSurface.Setup();
        drawingHistory.ClearHistory();
        pencilTool.Reset();
        eraserTool.Reset();
        InitRecorder();
        SetTool(pencilTool);
        DisableDrawingControls();
        if (mode == DrawingMode.Remote) return;
        isShowingDrawingFTUE = !FTUEManager.Instance.CheckFTUECompleted("drawing_ftue");
        drawingToolsMenu?.Init();
        ReInitColors();
        EnableDrawingControls();
    }

    /// <summary>Lays out a drawing that was made before, and records it as if it was made now.</summary>
    public void GoOnWith(DrawingParser drawing)
    {
        foreach (var command in drawing.DrawingCommands)
        {
            // What was written without a time is read as one tick. Written with it, the track would grow each time.
            var ticks = command.DTime == 1 ? 0 : command.DTime;
            drawingRecorder?.UpdateTime(ticks * DrawingProcessor.SAMPLE_RATE / 1000f);
            Playback.ProcessCommand(command);
        }
        pencilTool.Reset();
        SetTool(pencilTool);
        ShowWhatCanBeDone();
    }

    /// <summary>After a change of the word, with the size and colour that were chosen.</summary>
    public void ReInitRecorder(int toolSize, uint toolColor) => InitRecorder(toolSize, toolColor);

    /// <summary>The first commands of every drawing.</summary>
    public void InitRecorder(int toolSize = 0, uint toolColor = 0)
    {
        foreach (var command in DrawingRecorder.FirstCommands(drawingSurface.Box.Size * TrackScale, toolSize, toolColor))
            Record(command);
    }

    public void EnableDrawingControls()
    {
        DisableDrawingControls();
        Listen(true);
        if (drawingToolsMenu is not { } tools) return;
        tools.OnToolUpdate += SetToolSize;
        tools.OnUndo += UndoDrawing;
        tools.OnTrash += TrashDrawing;
        tools.OnSend += OnFinish;
    }

    /// <summary>To be called again when the player has got new colours.</summary>
    public void ReInitColors() =>
        drawingToolsMenu?.colorMenu.CreateColorSwatches(
            PlayerManager.Instance.ColorList ?? Theme.Pencil, OnColorSelect);

    /// <summary>This and the next three also put their tool into the hand.</summary>
    public void SetToolSize(DrawingToolID toolId, int size)
    {
        if (toolId == DrawingToolID.Pencil) SetPencilSize(size);
        else if (toolId == DrawingToolID.Eraser) SetEraserSize(size);
    }

    public void SetPencilSize(int size) => UpdateToolSize(pencilTool, size);

    public void SetEraserSize(int size) => UpdateToolSize(eraserTool, size);

    public void SetPencilColor(Color color)
    {
        UpdateToolColor(pencilTool, color);
        drawingToolsMenu?.setColor(color);
    }

    /// <summary>What is drawn next can be seen, whatever was tried before.</summary>
    public void TakeInk() => OnColorSelect(pencilTool.Color == Color.White ? PencilTool.DefaultColor : pencilTool.Color);

    /// <summary>Takes the newest stroke from the paper and out of the recording.</summary>
    public void UndoDrawing()
    {
        if (drawingHistory.GetHistory() is not { } step) return;
        LiftPen();
        drawingSurface.ApplyHistory(step);
        if (step.RecorderState is { } state) drawingRecorder?.RestoreRecorderState(state);
        ShowWhatCanBeDone();
    }

    /// <summary>As if the player had pressed "clear".</summary>
    public void ClearDrawing(bool fireDeleteStats) => drawingToolsMenu?.OnClearClick(fireDeleteStats);

    public void ForceClearDrawing() => drawingToolsMenu?.OnForceClear();

    public override void TrashDrawing()
    {
        drawingHistory.ClearHistory();
        base.TrashDrawing();
        ShowWhatCanBeDone();
    }

    /// <summary>The drawing is to be sent. Nothing more can be drawn until the controls are enabled again.</summary>
    public override void OnFinish()
    {
        TouchUp(Hand);
        DisableDrawingControls();
        if (isShowingDrawingFTUE)
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_15", "drawing_sent", "success");
        if (VFXManager.Exists) VFXManager.Instance.PlaySound("drawing_send");
        base.OnFinish();
    }

    protected override void TouchDown(Vector2 position)
    {
        // The panel makes room for looking.
        drawingToolsMenu?.ResetMenus();
        if (DrawingSizeLimitReached()) return;
        drawingHistory.AddToHistory(drawingSurface.Target!, drawingRecorder?.GetCurrentState());
        base.TouchDown(position);
        ShowWhatCanBeDone();
    }

    protected override void TouchDrag(Vector2 position)
    {
        if (!IsPenDown) return;
        base.TouchDrag(position);
        // Nothing may stand on the paper that is not in the track.
        if (drawingRecorder is { IsFull: true }) LetGo();
    }

    protected override void TouchUp(Vector2 position)
    {
        if (!IsPenDown) return;
        base.TouchUp(position);
        onFirstPenUpCallback?.Invoke();
        onFirstPenUpCallback = null;
    }

    /// <summary>Where the screen goes away, nobody will hear of the hand letting go.</summary>
    protected override void OnDisabled()
    {
        if (!Playback.Enabled) TouchUp(Hand);
    }

    void DisableDrawingControls()
    {
        Listen(false);
        if (drawingToolsMenu is not { } tools) return;
        tools.OnToolUpdate -= SetToolSize;
        tools.OnUndo -= UndoDrawing;
        tools.OnTrash -= TrashDrawing;
        tools.OnSend -= OnFinish;
    }

    void ShowWhatCanBeDone()
    {
        if (drawingToolsMenu is not { } tools) return;
        tools.EnableUndo(HasActiveStrokes);
        tools.EnableTrash(HasDrawing);
        tools.EnableSend(HasDrawing);
    }

    void OnColorSelect(Color color)
    {
        SetPencilColor(color);
        drawingToolsMenu?.colorMenu.setColorSwatchSelected(color);
    }

    /// <summary>True, with a word to the player, when the track has no room for another stroke.</summary>
    bool DrawingSizeLimitReached()
    {
        if (drawingRecorder is not { IsFull: true }) return false;
        GenericInfoPopup.Open(T("DrawingBlob_Size_Reached"));
        return true;
    }
}
