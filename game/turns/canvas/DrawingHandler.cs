namespace Pictaro.Turns;

/// <summary>Whether the player draws, or a recorded drawing appears.</summary>
public enum DrawingMode { Local, Remote }

/// <summary>
/// The canvas of a turn. It either listens to the hand, with tools, undo and sounds, and tells a recorder; or a replay leads its
/// pencil.
/// </summary>
public sealed class DrawingHandler : BaseDrawingHandler
{
    readonly DrawingHistory drawingHistory = new();
    readonly PencilSounds sounds = new();
    readonly SteadyHand steadyHand;
    DrawingMode drawingMode;
    DrawingRecorder? drawingRecorder;
    Vector2 remoteDrawingSize, hand;
    bool isListening;

    public DrawingHandler() => steadyHand = new(base.PenMove);

    public DrawingArea drawingArea { get; private set; } = null!;

    /// <summary>Lets a recorded drawing appear.</summary>
    public DrawingPlaybackHandler Playback { get; private set; } = null!;

    /// <summary>Only where the player draws.</summary>
    public DrawingToolsMenu? drawingToolsMenu { get; set; }

    /// <summary>What the player may draw with, black first.</summary>
    public IReadOnlyList<Color> ColorList { get; set; } = Theme.Pencil;

    public PencilTool pencilTool { get; } = new();
    public EraserTool eraserTool { get; } = new();

    /// <summary>Something has been drawn that can be taken back.</summary>
    public bool HasActiveStrokes => drawingHistory.HistoryCount > 0;

    /// <summary>Called once, when the first stroke ends.</summary>
    public Action? onFirstPenUpCallback { get; set; }

    /// <summary>The drawing is to be sent. Nothing more can be drawn until the controls are enabled again.</summary>
    public event Action? OnFinishCallback;

    /// <summary>The paper; it is as large as where it is put.</summary>
    public static DrawingHandler Build(INode parent)
    {
        var area = new SceneObject("DrawingArea", parent.Inside).Fill().Add<DrawingArea>();
        var handler = area.Object.Add<DrawingHandler>();
        handler.drawingArea = area;
        handler.drawingSurface = DrawingSurface.Build(area);
        handler.Playback = DrawingPlaybackHandler.Build(handler);
        return handler;
    }

    /// <summary>Lays new paper. A recorder gets the whole drawing from its beginning.</summary>
    public void Init(DrawingMode mode, DrawingRecorder? recorder = null)
    {
        if (drawingRecorder != null) DrawingRecorderCallback -= drawingRecorder.RecordCommand;
        if (recorder != null) DrawingRecorderCallback += recorder.RecordCommand;
        (drawingMode, drawingRecorder) = (mode, recorder);
        drawingSurface.Setup();
        drawingHistory.ClearHistory();
        drawingPoints.Clear();
        pencilTool.Reset();
        eraserTool.Reset();
        InitRecorder();
        SetTool(pencilTool);
        if (mode == DrawingMode.Remote) return;
        drawingToolsMenu?.Init();
        ReInitColors();
        EnableDrawingControls();
    }

    /// <summary>The first commands of every drawing. After a change of the word the chosen size and colour are handed over.</summary>
    public void InitRecorder(int toolSize = 0, uint toolColor = 0)
    {
        Record(new() { Type = DrawingCommandType.SetDrawingSize, DrawingSize = drawingSurface.Box.Size });
        Record(new() { Type = DrawingCommandType.SetDrawingTool, DrawingTool = DrawingToolID.Pencil });
        Record(new() { Type = DrawingCommandType.SetPenSize, PenSize = toolSize < 1 ? DrawingToolSettings.GetNormalizedSize(0) : toolSize });
        Record(new() { Type = DrawingCommandType.SetPenColor, ColorValue = toolColor == 0 ? Utils.ColorValue(PencilTool.DefaultColor) : toolColor });
    }

    public void EnableDrawingControls() => Listen(true);

    public void SetRemoteDrawingSize(Vector2 size) => remoteDrawingSize = size;

    public void UpdateTool(DrawingToolID toolId, int size) =>
        UpdateToolSize(toolId == DrawingToolID.Eraser ? eraserTool : pencilTool, size);

    /// <summary>To be called again when the player has got new colours.</summary>
    public void ReInitColors() => drawingToolsMenu?.colorMenu.CreateColorSwatches(ColorList, OnColorSelect);

    void OnColorSelect(Color color)
    {
        UpdateToolColor(pencilTool, color);
        drawingToolsMenu?.colorMenu.setColorSwatchSelected(color);
        drawingToolsMenu?.setColor(color);
    }

    public override void PendDown(Vector2 position)
    {
        if (drawingMode == DrawingMode.Remote)
        {
            base.PendDown(FromRemote(position));
            return;
        }
        drawingToolsMenu?.OnPenDown();
        if (DrawingSizeLimitReached()) return;
        sounds.PenDown(hand = position);
        steadyHand.Begin(position, currentDrawingTool.Size);
        drawingHistory.AddToHistory(drawingSurface.Target!, drawingRecorder?.GetCurrentState());
        base.PendDown(position);
    }

    public override void PenMove(Vector2 position)
    {
        if (drawingMode == DrawingMode.Remote) base.PenMove(FromRemote(position));
        else if (IsPenDown) Follow(position);
    }

    /// <summary>Ends the stroke where the hand let go, and not before.</summary>
    void Lift(Vector2 position)
    {
        if (!IsPenDown) return;
        steadyHand.End(position);
        PenUp();
        sounds.PenUp();
        onFirstPenUpCallback?.Invoke();
        onFirstPenUpCallback = null;
    }

    void Follow(Vector2 position)
    {
        sounds.PenMove(currentDrawingTool.ID);
        steadyHand.Move(hand = position);
        drawingSurface.ShowTip(drawingPoints, hand, currentDrawingTool);
        // Nothing may stand on the paper that is not in the track.
        if (drawingRecorder is { IsFull: true }) Lift(drawingPoints.LastPoint);
    }

    /// <summary>Takes the newest stroke from the paper and out of the recording.</summary>
    public void UndoDrawing()
    {
        if (drawingHistory.GetHistory() is not { } step) return;
        LiftPen();
        drawingSurface.ApplyHistory(step);
        if (step.RecorderState is { } state) drawingRecorder?.RestoreRecorderState(state);
        if (!HasActiveStrokes) drawingToolsMenu?.EnableUndo(false);
    }

    public override void TrashDrawing()
    {
        drawingHistory.ClearHistory();
        base.TrashDrawing();
    }

    public void OnFinish()
    {
        Lift(drawingPoints.LastPoint);
        Listen(false);
        sounds.Send();
        OnFinishCallback?.Invoke();
    }

    protected override void Update()
    {
        if (drawingMode == DrawingMode.Local && IsPenDown) sounds.Update(hand);
    }

    /// <summary>True, with a word to the player, when the track has no room for another stroke.</summary>
    bool DrawingSizeLimitReached()
    {
        if (drawingRecorder is not { IsFull: true }) return false;
        PopupManager.Instance?.Show("generic_info", [T("DrawingBlob_Size_Reached"), T("Okay")]);
        return true;
    }

    /// <summary>From the canvas on which it was drawn to this one.</summary>
    Vector2 FromRemote(Vector2 position) =>
        remoteDrawingSize is { X: > 0, Y: > 0 } ? position * drawingSurface.Box.Size / remoteDrawingSize : position;

    void Listen(bool listen)
    {
        if (isListening == listen) return;
        isListening = listen;
        if (listen)
        {
            drawingArea.OnTouchDown += PendDown;
            drawingArea.OnTouchDrag += PenMove;
            drawingArea.OnTouchUp += Lift;
            if (drawingToolsMenu is not { } tools) return;
            tools.OnToolUpdate += UpdateTool;
            tools.OnUndo += UndoDrawing;
            tools.OnTrash += TrashDrawing;
            tools.OnSend += OnFinish;
        }
        else
        {
            drawingArea.OnTouchDown -= PendDown;
            drawingArea.OnTouchDrag -= PenMove;
            drawingArea.OnTouchUp -= Lift;
            if (drawingToolsMenu is not { } tools) return;
            tools.OnToolUpdate -= UpdateTool;
            tools.OnUndo -= UndoDrawing;
            tools.OnTrash -= TrashDrawing;
            tools.OnSend -= OnFinish;
        }
    }
}
