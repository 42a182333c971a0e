namespace Pictaro.Turns;

/// <summary>What is done with the letter tiles. The first sixteen stand in the header bytes of a track.</summary>
public enum GuessCommandType : ushort
{
    SetTiles, MoveTiles, SwapTiles, UsedBomb, Shuffle, Recall, GiveUp, SetVersion, DrawingFinished,
    NewTileForCHN, MoveTileLocked,
    SwapTilesLocked, DummyOne, DummyTwo, CmdExtended, Finish,
    Win, LockLetter, MAX = 2048,
}

/// <summary>One step of a guess, on its way from the rack to the recorder or from a track to the replay.</summary>
public readonly record struct GuessCommand
{
    public GuessCommandType Type { get; init; }

    /// <summary>Cells of the rack.</summary>
    public uint SourceIndex { get; init; }
    public uint DestinationIndex { get; init; }

    public uint Version { get; init; }

    /// <summary>A bit for each cell whose tile a bomb took away.</summary>
    public uint BombMask { get; init; }

    /// <summary>Repeats a shuffle.</summary>
    public uint Seed { get; init; }

    /// <summary>The letters of the pool in their order.</summary>
    public string? StringTiles { get; init; }

    /// <summary>Ticks since the command before.</summary>
    public uint DTime { get; init; }
}
