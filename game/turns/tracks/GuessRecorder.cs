namespace Pictaro.Turns;

/// <summary>Writes down what a player does with the tiles while guessing, and when.</summary>
public sealed class GuessRecorder : DrawingProcessor
{
    readonly Dictionary<string, object> metaData = [];
    bool useMaxDelta;

    public ByteArray GuessingBuffer { get; } = new(MaxBufferSize);

    /// <summary>Until it is set, neither time nor commands are taken.</summary>
    public bool isRecording { get; set; }

    /// <summary>Pauses are written so many times as long as they were.</summary>
    public float drawingPlayMultiplier { get; set; } = 1;

    /// <summary>Notes that go with the recording, but not into the track.</summary>
    public IReadOnlyDictionary<string, object> MetaData => metaData;

    /// <summary>Forgets what was recorded. Whether the drawing has been watched to its end stays known.</summary>
    public void Reset()
    {
        GuessingBuffer.Clear();
        now = elapsedTime = eventTime = 0;
        drawingPlayMultiplier = 1;
        metaData.Clear();
    }

    /// <summary>Starts the recording anew.</summary>
    public void Init()
    {
        Reset();
        isRecording = true;
    }

    public void RecordMetaData(string key, object value) => metaData[key] = value;

    /// <summary>To be called in every frame, with its seconds.</summary>
    public void UpdateTime(float seconds)
    {
        if (isRecording) Advance(seconds);
    }

    public void RecordCommand(GuessCommand command)
    {
        if (!isRecording) return;
        switch (command.Type)
        {
            case GuessCommandType.SetTiles:
                WriteCommandHeader(command.Type);
                GuessingBuffer.WriteString(command.StringTiles ?? "");
                break;
            case GuessCommandType.MoveTiles or GuessCommandType.SwapTiles:
            case GuessCommandType.MoveTileLocked or GuessCommandType.SwapTilesLocked:
                WriteCommandHeader(command.Type);
                GuessingBuffer.WriteByte((byte)command.SourceIndex);
                GuessingBuffer.WriteByte((byte)command.DestinationIndex);
                break;
            case GuessCommandType.UsedBomb:
                WriteCommandHeader(command.Type);
                GuessingBuffer.WriteInt((int)command.BombMask);
                break;
            case GuessCommandType.Shuffle:
                WriteCommandHeader(command.Type);
                GuessingBuffer.WriteInt((int)command.Seed);
                break;
            case GuessCommandType.Recall or GuessCommandType.GiveUp:
                WriteCommandHeader(command.Type);
                break;
            case GuessCommandType.DrawingFinished when !useMaxDelta:
                WriteCommandHeader(command.Type);
                useMaxDelta = true;
                break;
        }
    }

    /// <summary>
    /// While the drawing appears a pause is part of the guess; afterwards nobody wants to watch a long one.
    /// </summary>
    void WriteCommandHeader(GuessCommandType type)
    {
        var delta = (uint)((now - eventTime) * drawingPlayMultiplier);
        WriteHeader(GuessingBuffer, (int)type, Math.Min(delta, useMaxDelta ? MAX_DELTA_TIME : LongestDelta));
        eventTime = now;
    }
}
