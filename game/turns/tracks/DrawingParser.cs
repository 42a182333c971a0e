namespace Pictaro.Turns;

/// <summary>
/// Reads a drawing that was recorded. A damaged track gives everything up to the command in which it ends; whatever
/// else its bytes say is some drawing.
/// </summary>
public sealed class DrawingParser : DrawingProcessor
{
    /// <summary>What follows the time of each type, in bytes. The word looks after itself.</summary>
    static ReadOnlySpan<byte> OperandSizes => [0, 4, 4, 4, 0, 0, 1, 2, 4, 0, 0, 0, 0, 0, 1, 4];

    public ByteArray Buffer { get; } = new(MaxBufferSize);

    public List<DrawingCommand> DrawingCommands { get; } = [];

    /// <summary>The size of the canvas on which it was drawn.</summary>
    public Vector2 RemoteDrawingSize { get; private set; }

    public string DrawingWord { get; private set; } = "";
    public string DrawingWordCategory { get; private set; } = "";
    public int DrawingWordDifficulty { get; private set; }
    public int CoinReward { get; private set; }

    /// <summary>How long it took, in ticks.</summary>
    public uint DrawingETA { get; private set; }

    public double DrawingTimeInMs => (double)DrawingETA * SAMPLE_RATE;

    /// <summary>Nothing was drawn since the canvas was last cleared. A stroke counts once it has ended.</summary>
    public bool IsDrawingEmpty
    {
        get
        {
            var cleared = DrawingCommands.FindLastIndex(static c => c.Type == DrawingCommandType.Trash);
            return DrawingCommands.FindIndex(cleared + 1, static c => c.Type == DrawingCommandType.PenUp) < 0;
        }
    }

    public bool IsValid => RemoteDrawingSize != default && DrawingWord.Length > 0;

    public void SetData(ReadOnlySpan<byte> track) => Buffer.SetData(track);

    public void SetBuffer(ByteArray track) => Buffer.CopyContents(track);

    /// <summary>Forgets the commands, and keeps the track.</summary>
    public void Reset()
    {
        Buffer.Position = 0;
        DrawingCommands.Clear();
        eventX = eventY = 0;
    }

    public void ReadCommands()
    {
        Reset();
        DrawingETA = 0;
        while (Buffer.Position < Buffer.Length && ReadCommand(out var command))
        {
            DrawingETA += command.DTime;
            DrawingCommands.Add(command);
        }
    }

    /// <summary>Logs how far each move of the pen went.</summary>
    public void PrintPoints()
    {
        var places = DrawingCommands.Where(c => c.Type == DrawingCommandType.MovePen)
            .Select(c => c.PenPosition).ToList();
        var moves = places.Zip(places.Prepend(default), (to, from) => to - from);
        Engine.Log(LogKind.Info,
            string.Join(" | ", moves.Select(move => FormattableString.Invariant($"({move.X}, {move.Y})"))));
    }

    public void PrintCommands() => Engine.Log(LogKind.Info, string.Join(" | ", DrawingCommands.Select(c => c.Type)));

    bool ReadCommand(out DrawingCommand command)
    {
        command = default;
        // A command without a time of its own took a tick, or what was drawn within one frame would appear at once.
        if (!ReadHeader(Buffer, 1, out var header, out var time) || !Has(Buffer, OperandSizes[header])) return false;
        var (type, x, y) = ((DrawingCommandType)header, 0, 0);
        switch (type)
        {
            case DrawingCommandType.SetDrawingWord:
                if (!ReadDrawingData()) return false;
                break;
            case DrawingCommandType.SetDrawingSize:
                (x, y) = (Buffer.ReadShort(), Buffer.ReadShort());
                RemoteDrawingSize = new(x, y);
                break;
            case DrawingCommandType.SetPenSize or DrawingCommandType.SetPenColor or DrawingCommandType.Clear:
                x = Buffer.ReadInt();
                break;
            case DrawingCommandType.SetDrawingTool:
                x = Buffer.ReadByte();
                break;
            case DrawingCommandType.PenDown:
                (x, y) = (eventX, eventY);
                break;
            case DrawingCommandType.MovePen4:
                var both = Buffer.ReadByte();
                (type, x, y) = (DrawingCommandType.MovePen, eventX += Nibble(both >> 4), eventY += Nibble(both & 15));
                break;
            case DrawingCommandType.MovePen8:
                (type, x, y) = (DrawingCommandType.MovePen, eventX += (sbyte)Buffer.ReadByte(),
                    eventY += (sbyte)Buffer.ReadByte());
                break;
            case DrawingCommandType.MovePen16:
                (type, x, y) = (DrawingCommandType.MovePen, eventX += Buffer.ReadShort(), eventY += Buffer.ReadShort());
                break;
        }
        command = new() { Type = type, DTime = time, X = x, Y = y };
        return true;
    }

    /// <summary>0 to 8 stand for themselves, which is one more than the recorder writes.</summary>
    static int Nibble(int half) => half < 9 ? half : half - 16;

    bool ReadDrawingData()
    {
        if (!Has(Buffer, 1) || !Has(Buffer, 1 + (Buffer.Buffer[Buffer.Position] ^ 0xFF) + 2)) return false;
        var category = Buffer.ReadStringWithLength();
        var (difficulty, reward) = (Buffer.ReadByte() ^ 0xFF, Buffer.ReadByte() ^ 0xFF);
        if (!ReadText(Buffer, out var word)) return false;
        (DrawingWordCategory, DrawingWordDifficulty, CoinReward, DrawingWord) = (category, difficulty, reward, word);
        return true;
    }
}
