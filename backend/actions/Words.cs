namespace Pictaro.Backend.Actions;

/// <summary>What drawing a word is worth, and what other words cost.</summary>
sealed class Words(string categoryFile, Levels levels, ExperimentSet experiments)
{
    const int DefaultFee = 5;

    /// <summary>The largest bonus that a special category adds to its words.</summary>
    readonly int largestBonus = categoryFile.Split('\n').Skip(1)
        .Select(line => line.TrimEnd('\r').Split(','))
        .Select(fields => fields.Length > 4 && int.TryParse(fields[4], out var bonus) ? bonus : 0)
        .DefaultIfEmpty().Max();

    public int ShuffleFee => experiments.Number("px_new_word_select_fee", "wordlist_shuffle_fee", DefaultFee);
    public int SpecialCategoryFee => experiments.Number("px_new_word_select_fee", "special_cat_fee", DefaultFee);

    /// <summary>
    /// The experience for a drawn word. Its difficulty sets it; the caller's figure can raise it by no more than a
    /// category's bonus.
    /// </summary>
    public int Reward(int difficulty, int claimed)
    {
        var plain = levels.DrawingExperience(difficulty);
        return Math.Clamp(claimed, plain, plain + largestBonus);
    }
}
