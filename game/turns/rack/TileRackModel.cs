namespace Pictaro.Turns;

public enum TileRackMode { Guessing, Playback }

/// <param name="Locked">Nobody can drag it.</param>
public sealed record LetterTileModel(char Letter, bool Locked = false);

/// <summary>A cell by its number, and the tile that is dealt to it.</summary>
public sealed record GridLetterCellModel(int Index, LetterTileModel? LetterTileModel = null);

/// <summary>
/// The puzzle of a guess: a cell for each letter of the word, and behind them the cells of the pool with the tiles.
/// Cells are numbered through, and tracks name them by their numbers.
/// </summary>
public sealed class TileRackModel
{
    const string LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    const int PoolSize = 12;

    /// <summary>Deals the letters of the word with others among them, or exactly those of a recorded guess.</summary>
    public TileRackModel(string word, string letterPool = "")
    {
        Word = word;
        StringLetterPool = letterPool != "" ? letterPool : Deal(word);
        LetterPool = [.. StringLetterPool.Select(letter => new LetterTileModel(letter))];
        WordCells = [.. word.Select((_, place) => new GridLetterCellModel(place))];
        LetterPoolCells = [.. LetterPool.Select((tile, place) => new GridLetterCellModel(word.Length + place, tile))];
    }

    public string Word { get; }
    public IReadOnlyList<LetterTileModel> LetterPool { get; }
    public IReadOnlyList<GridLetterCellModel> WordCells { get; }
    public IReadOnlyList<GridLetterCellModel> LetterPoolCells { get; }

    /// <summary>All letters of the pool in their order.</summary>
    public string StringLetterPool { get; }

    public static bool CanSpell(string word, string letterPool) =>
        word.All(letter => word.Count(letter) <= letterPool.Count(letter));

    static string Deal(string word)
    {
        char[] pool = [.. word, .. Random.Shared.GetItems<char>(LETTERS, Math.Max(0, PoolSize - word.Length))];
        Random.Shared.Shuffle(pool);
        return new(pool);
    }
}
