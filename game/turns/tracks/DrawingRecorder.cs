namespace Pictaro.Turns;

/// <summary>A moment of a recording to which an undo goes back.</summary>
public readonly record struct DrawingRecorderState(int BufferPosition, uint Now, uint Et, uint EventTime,
    int EventX, int EventY, bool HasStrokes);

/// <summary>Writes a drawing down while it is made: what the pen does, and when.</summary>
public sealed class DrawingRecorder : DrawingProcessor
{
    DrawingRecorderState begin;
    bool ispenActive;
    DrawingToolID lastSelectedToolId, pendingToolId;
    int lastSelectedToolSize, pendingToolSize;
    uint lastSelectedToolColorValue, pendingToolColorValue;

    public DrawingRecorder() => Reset();

    /// <summary>The track.</summary>
    public ByteArray DrawingBuffer { get; } = new(MaxBufferSize);

    /// <summary>What the player has chosen; it is written with the next stroke.</summary>
    public int LastSelectedToolSize => pendingToolSize;
    public uint LastSelectedToolColor => pendingToolColorValue;

    /// <summary>Something stands on the paper. What is white there cannot be seen.</summary>
    public bool HasStrokes { get; private set; }

    /// <summary>The track has become as long as it may be.</summary>
    public bool IsFull => DrawingBuffer.Length > GameConstants.MaxDrawingBlobSizeBytes;

    public void Reset()
    {
        DrawingBuffer.Clear();
        now = elapsedTime = eventTime = 0;
        eventX = eventY = 0;
        begin = default;
        ispenActive = HasStrokes = false;
        (pendingToolId, pendingToolSize, pendingToolColorValue) =
            (DrawingToolID.Pencil, DrawingToolSettings.DEFAULT_SIZE, 0);
        InvalidateToolSettings();
    }

    /// <summary>Begins a new track for a canvas of this size.</summary>
    public void Init(float width, float height)
    {
        Reset();
        InitRecorder(width, height);
    }

    public void InitRecorder(float width, float height)
    {
        foreach (var command in FirstCommands(new(width, height))) RecordCommand(command);
    }

    /// <summary>What every drawing begins with. Without a size and a colour the pen is fine and black.</summary>
    public static DrawingCommand[] FirstCommands(Vector2 canvas, int toolSize = 0, uint toolColor = 0) =>
    [
        new() { Type = DrawingCommandType.SetDrawingSize, DrawingSize = canvas },
        new() { Type = DrawingCommandType.SetDrawingTool, DrawingTool = DrawingToolID.Pencil },
        new()
        {
            Type = DrawingCommandType.SetPenSize,
            PenSize = toolSize < 1 ? DrawingToolSettings.GetNormalizedSize(0) : toolSize,
        },
        new()
        {
            Type = DrawingCommandType.SetPenColor,
            ColorValue = toolColor == 0 ? Utils.ColorValue(PencilTool.DefaultColor) : toolColor,
        },
    ];

    /// <summary>To be called in every frame, with its seconds.</summary>
    public void UpdateTime(float seconds) => Advance(seconds);

    /// <summary>The word comes first. Whoever guesses reads it here.</summary>
    public void RecordCurrentDrawingData(string category, string word, int difficulty, int coinReward)
    {
        WriteCommandHeader(DrawingCommandType.SetDrawingWord);
        DrawingBuffer.WriteStringWithLength(category);
        DrawingBuffer.WriteByte((byte)~difficulty);
        DrawingBuffer.WriteByte((byte)~coinReward);
        DrawingBuffer.WriteString(word);
    }

    /// <summary>
    /// Takes one command of the pen. A full track takes no other stroke, but the rest of the one under way: a replay
    /// must not show another picture than the canvas.
    /// </summary>
    public void RecordCommand(DrawingCommand command)
    {
        if (IsFull && !ispenActive
            && command.Type is DrawingCommandType.PenDown or DrawingCommandType.MovePen or DrawingCommandType.PenUp)
            return;
        switch (command.Type)
        {
            case DrawingCommandType.SetDrawingSize:
                WriteDrawingSize(command.X, command.Y);
                begin = GetCurrentState();
                break;
            case DrawingCommandType.SetPenSize:
                pendingToolSize = command.PenSize;
                break;
            case DrawingCommandType.SetPenColor:
                pendingToolColorValue = command.ColorValue;
                break;
            case DrawingCommandType.SetDrawingTool:
                pendingToolId = command.DrawingTool;
                break;
            case DrawingCommandType.PenDown:
                WriteToolSettings();
                WritePenDown(command.X, command.Y);
                break;
            case DrawingCommandType.MovePen:
                WritePenLocation(command.X, command.Y);
                break;
            case DrawingCommandType.PenUp:
                WritePenUp();
                break;
            case DrawingCommandType.Trash:
                // What filled the track is gone from the canvas, so there is room again.
                if (IsFull) RestoreRecorderState(begin);
                WriteTrashDrawing();
                break;
            case DrawingCommandType.Clear:
                WriteCommandHeader(command.Type);
                WriteColor(command.ColorValue);
                break;
        }
    }

    public void RecordUpdateTool(DrawingTool tool)
    {
        RecordToolSizeChanged(tool);
        RecordToolColorChanged(tool);
    }

    public void RecordToolSizeChanged(DrawingTool tool) =>
        RecordCommand(new() { Type = DrawingCommandType.SetPenSize, PenSize = (int)tool.Size });

    public void RecordToolColorChanged(DrawingTool tool) =>
        RecordCommand(new() { Type = DrawingCommandType.SetPenColor, ColorValue = Utils.ColorValue(tool.Color) });

    public void RecordTrashDrawing() => RecordCommand(new() { Type = DrawingCommandType.Trash });

    // The writers take whatever they are given, also into a full track.
    public void WriteDrawingSize(int width, int height)
    {
        WriteCommandHeader(DrawingCommandType.SetDrawingSize);
        DrawingBuffer.WriteShort(width);
        DrawingBuffer.WriteShort(height);
    }

    public void WritePenDown(int x, int y)
    {
        ispenActive = true;
        HasStrokes |= pendingToolColorValue != Utils.ColorValue(Color.White);
        WritePenLocation(x, y);
        WriteTimed(DrawingCommandType.PenDown);
    }

    public void WritePenUp()
    {
        ispenActive = false;
        WriteTimed(DrawingCommandType.PenUp);
    }

    public void WritePenSize(int size)
    {
        WriteTimed(DrawingCommandType.SetPenSize);
        DrawingBuffer.WriteInt(size);
    }

    public void WritePenColor(uint color)
    {
        WriteCommandHeader(DrawingCommandType.SetPenColor);
        WriteColor(color);
    }

    public void WriteColor(uint color)
    {
        DrawingBuffer.WriteInt((int)color);
        eventTime = now;
    }

    public void WriteTrashDrawing()
    {
        HasStrokes = false;
        WriteCommandHeader(DrawingCommandType.Trash);
    }

    public void WriteActivateEraser() => WriteCommandHeader(DrawingCommandType.ActivateEraser);

    public void WriteActivatePen() => WriteCommandHeader(DrawingCommandType.ActivatePen);

    // These do nothing. The word is written as a whole, an undo cuts the track, a tool is its size and its colour,
    // and nothing is held back.
    public void RecordMetaData(string key, object value) { }
    public void RecordCurrWord() { }
    public void RecordCurrCategory() { }
    public void RecordCurrValues() { }
    public void RecordUndoDrawing() { }
    public void WriteDrawingTool() { }
    public void FlushBuffer() { }

    public void PrintPoints() => ReadBack().PrintPoints();

    public void PrintCommands() => ReadBack().PrintCommands();

    public DrawingRecorderState GetCurrentState() =>
        new(DrawingBuffer.Length, now, elapsedTime, eventTime, eventX, eventY, HasStrokes);

    /// <summary>Cuts the track and winds the clock back, as if nothing had been drawn since.</summary>
    public void RestoreRecorderState(DrawingRecorderState state)
    {
        InvalidateToolSettings();
        ispenActive = false;
        DrawingBuffer.Length = DrawingBuffer.Position = state.BufferPosition;
        (now, elapsedTime, eventTime) = (state.Now, state.Et, state.EventTime);
        (eventX, eventY) = (state.EventX, state.EventY);
        HasStrokes = state.HasStrokes;
    }

    /// <summary>The next stroke writes size and colour again.</summary>
    public void InvalidateToolSettings() =>
        (lastSelectedToolId, lastSelectedToolSize, lastSelectedToolColorValue) = (DrawingToolID.None, 0, 0);

    DrawingParser ReadBack()
    {
        var parser = new DrawingParser();
        parser.SetBuffer(DrawingBuffer);
        parser.ReadCommands();
        return parser;
    }

    /// <summary>
    /// The size comes before the colour. Each is written only when it differs from the last one in the track.
    /// </summary>
    public void WriteToolSettings()
    {
        if (pendingToolId != lastSelectedToolId)
        {
            InvalidateToolSettings();
            lastSelectedToolId = pendingToolId;
        }
        if (pendingToolSize != lastSelectedToolSize)
        {
            lastSelectedToolSize = pendingToolSize;
            WritePenSize(pendingToolSize);
        }
        if (pendingToolColorValue != lastSelectedToolColorValue)
        {
            lastSelectedToolColorValue = pendingToolColorValue;
            WritePenColor(pendingToolColorValue);
        }
    }

    public void WritePenLocation(int x, int y)
    {
        var (dx, dy) = (x - eventX, y - eventY);
        (eventX, eventY) = (x, y);
        if (Fits(dx, 7) && Fits(dy, 7))
        {
            WriteCommandHeader(DrawingCommandType.MovePen4);
            DrawingBuffer.WriteByte((byte)(dx << 4 | dy & 15));
        }
        else if (Fits(dx, 127) && Fits(dy, 127))
        {
            WriteCommandHeader(DrawingCommandType.MovePen8);
            DrawingBuffer.WriteByte((byte)dx);
            DrawingBuffer.WriteByte((byte)dy);
        }
        else
        {
            WriteCommandHeader(DrawingCommandType.MovePen16);
            DrawingBuffer.WriteShort(dx);
            DrawingBuffer.WriteShort(dy);
        }
        eventTime = now;
    }

    /// <summary>The lowest number of each width is never used.</summary>
    static bool Fits(int delta, int most) => delta > -most && delta <= most;

    void WriteTimed(DrawingCommandType type)
    {
        WriteCommandHeader(type);
        eventTime = now;
    }

    public void WriteCommandHeader(DrawingCommandType type) =>
        WriteHeader(DrawingBuffer, (int)type, Math.Min(now - eventTime, MAX_DELTA_TIME));
}
