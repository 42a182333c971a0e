/*
 * Turns a guess track back into a list of commands, reading what GuessRecorder writes. SetData or
 * SetBuffer puts the track in, then ReadCommands walks it from the start and fills GuessCommands,
 * StringTiles and DidGiveUp. ReadCommand takes one header and then the bytes that belong to its
 * type, so their order and width must match the recorder.
 */
namespace Pictaro.Turns;

/// <summary>
/// Reads a guess that was recorded; a damaged track gives everything up to the command in which it ends.
/// </summary>
public sealed class GuessParser : DrawingProcessor
{
    public ByteArray Buffer { get; } = new(MaxBufferSize);

    public List<GuessCommand> GuessCommands { get; } = [];

    /// <summary>The letters that were dealt last.</summary>
    public string StringTiles { get; private set; } = "";

    public bool DidGiveUp { get; private set; }

    public void SetData(ReadOnlySpan<byte> track) => Buffer.SetData(track);

    public void SetBuffer(ByteArray track) => Buffer.CopyContents(track);

    /// <summary>Forgets the commands, and keeps the track.</summary>
    public void Reset()
    {
        Buffer.Position = 0;
        GuessCommands.Clear();
        DidGiveUp = false;
    }

    public void PrintCommands() =>
        Engine.Log(LogKind.Info, string.Join(" | ", GuessCommands.Select(command => command.Type)));

    public void ReadCommands()
    {
        Reset();
        while (Buffer.Position < Buffer.Length && ReadCommand(out var command)) GuessCommands.Add(command);
    }

    /// <summary>
    /// On false the half-read command is dropped, because the loop in ReadCommands ends before Add:
    /// a MoveTiles with only one index left is not listed.
    /// </summary>
    bool ReadCommand(out GuessCommand command)
    {
        command = default;
        if (!ReadHeader(Buffer, 0, out var header, out var time)) return false;
        command = new() { Type = (GuessCommandType)header, DTime = time };
        switch (command.Type)
        {
            case GuessCommandType.SetTiles:
                if (!ReadText(Buffer, out var tiles)) return false;
                StringTiles = tiles;
                command = command with { StringTiles = tiles };
                break;
            case GuessCommandType.MoveTiles or GuessCommandType.SwapTiles:
            case GuessCommandType.MoveTileLocked or GuessCommandType.SwapTilesLocked:
                if (!Has(Buffer, 2)) return false;
                // Initialisers run in the order written, so the first byte is the source, as in
                // the recorder.
                command = command with { SourceIndex = Buffer.ReadByte(), DestinationIndex = Buffer.ReadByte() };
                break;
            case GuessCommandType.UsedBomb:
                if (!Has(Buffer, 4)) return false;
                // The recorder casts the mask to int; casting back keeps its bits, so -2147483648
                // is 0x80000000 again.
                command = command with { BombMask = (uint)Buffer.ReadInt() };
                break;
            case GuessCommandType.Shuffle:
                if (!Has(Buffer, 4)) return false;
                command = command with { Seed = (uint)Buffer.ReadInt() };
                break;
            case GuessCommandType.SetVersion:
                if (!Has(Buffer, 1)) return false;
                command = command with { Version = Buffer.ReadByte() };
                break;
            case GuessCommandType.GiveUp:
                DidGiveUp = true;
                break;
        }
        // Types without a case, such as Recall, are a header alone. A type with bytes of its own
        // needs a case, or they would be read as the next header.
        return true;
    }
}
