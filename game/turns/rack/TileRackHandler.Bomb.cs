namespace Pictaro.Turns;

public sealed partial class TileRackHandler
{
    /// <summary>Puts one letter where it belongs, for good. Nothing happens when all are there.</summary>
    public void UseBomb()
    {
        var word = TileRackModel.Word;
        bool IsRight(int place) => WordCells[place].LetterTile?.TileLetter == word[place];

        // A tile for each letter of the word; those that lie right already stay out of it.
        var matched = new List<GridLetterCell>();
        foreach (var letter in word)
            if (AllCells.FirstOrDefault(cell => cell.LetterTile?.TileLetter == letter && !matched.Contains(cell)) is { } cell)
                matched.Add(cell);
        var candidates = matched.Where(cell => !cell.IsInWord || !IsRight(cell.Index)).ToArray();
        if (!tileRackActive || candidates.Length == 0) return;

        var from = candidates[Random.Shared.Next(candidates.Length)];
        var place = Enumerable.Range(0, word.Length).First(i => word[i] == from.LetterTile!.TileLetter && !IsRight(i));
        var to = WordCells[place];
        Report(new()
        {
            Type = to.LetterTile == null ? GuessCommandType.MoveTileLocked : GuessCommandType.SwapTilesLocked,
            SourceIndex = (uint)from.Index,
            DestinationIndex = (uint)to.Index,
        });
        Explosion.At(from);
        Exchange(from, to, true);
    }

    /// <summary>Blows the tiles of these cells away: a bit for each number.</summary>
    public void ApplyBombMask(uint mask)
    {
        foreach (var cell in AllCells)
        {
            if ((mask >> cell.Index & 1) == 0 || cell.LetterTile is not { } tile) continue;
            Explosion.At(cell);
            tile.Object.Destroy();
            cell.LetterTile = null;
        }
    }
}
