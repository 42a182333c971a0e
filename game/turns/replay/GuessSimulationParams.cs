namespace Pictaro.Turns;

/// <summary>
/// How a computer player guesses: within so many seconds, perhaps with a shuffle, perhaps after a second thought.
/// </summary>
public sealed record GuessSimulationParams(int TotalTime, bool ShouldShuffle, bool ShouldRecall)
{
    const float LongestStep = 1;

    /// <summary>
    /// Places the word letter by letter. Each step is preceded by a wait of so many seconds, which it hands back.
    /// </summary>
    internal IEnumerable<float> Play(TileRackHandler rack)
    {
        var word = rack.TileRackModel.Word;
        var step = TotalTime > 0 ? MathF.Min(LongestStep, (float)TotalTime / word.Length) : LongestStep;
        var shuffleAt = ShouldShuffle ? Random.Shared.Next(word.Length) : -1;
        // At least one letter has to be there to be taken back.
        var recallAt = ShouldRecall && word.Length > 1 ? Random.Shared.Next(1, word.Length) : -1;
        for (var i = 0; i < word.Length; i++)
        {
            if (i == shuffleAt)
            {
                yield return step;
                rack.OnShuffle(0);
                shuffleAt = -1;
            }
            yield return step;
            if (i == recallAt)
            {
                rack.OnRecall(false);
                (recallAt, i) = (-1, -1);
                continue;
            }
            rack.MoveLetter(word[i], i, false);
        }
    }
}
