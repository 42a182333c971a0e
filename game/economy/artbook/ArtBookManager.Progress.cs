namespace Pictaro.Economy;

/// <summary>What a turn has brought in the art book.</summary>
/// <param name="Tier">The one that it has completed, if any.</param>
public sealed record ArtBookResult(
    int CategoryId, int Credits, ArtBookCategoryTierMetaData? Tier, IReadOnlyList<FrameIcon> FrameIcons)
{
    public static readonly ArtBookResult None = new(0, 0, null, []);
}

// Shows what the server has granted for a turn, by the same sums.
public sealed partial class ArtBookManager
{
    public const float GuessFlowCreditMultiplier = 0.2f;

    static CvTrackManager Track => CvTrackManager.Instance;

    public int GetCreditsIncrement(int wordDifficulty, int credits, float flowCreditMultiplier)
    {
        var multiplier = wordDifficulty is >= 1 and <= 3 ? CreditMultipliers[wordDifficulty - 1] : 1;
        return (int)(multiplier * flowCreditMultiplier * credits);
    }

    /// <summary>
    /// Completes one tier at most. Badges and frames go out with the next save of the player's document.
    /// </summary>
    /// <param name="skipUpdate">The record has been loaded with the turn in it.</param>
    public ArtBookResult UpdateArtBookProgress(
        bool IsArtBookFeatureEnabledBeforeLevelUp, int categoryId, int credits, int wordDifficulty,
        float flowCreditMultiplier, bool skipUpdate)
    {
        var counts = IsArtBookFeatureEnabledBeforeLevelUp && IsFeatureEnabled && wordDifficulty is >= 1 and <= 3;
        if (skipUpdate) FinderManager.Instance.CheckForFinderAndSecureBlobSync();
        if (!counts || GetCategoryById(categoryId) is not { NextTier: { } tier } category) return ArtBookResult.None;

        Player.ArtBookProgressDict.TryAdd(categoryId, new());
        var increment = GetCreditsIncrement(wordDifficulty, credits, flowCreditMultiplier);
        var isCompleted = !skipUpdate && AddCredits(category, tier, increment);
        return new(categoryId, increment, isCompleted ? tier : null, GrantFrames());
    }

    /// <param name="flow">"draw" or "guess".</param>
    public void LogCredits(ArtBookResult result, string flow, string word)
    {
        if (result.Credits < 1) return;
        var category = GetCategoryName(result.CategoryId);
        Track.LogCounter("artmastery", 1, "coreloop", flow, word, category, $"{result.Credits}");
        Track.LogEconomyTracker(
            result.Credits, "credit", null, flow, category, word, currencyFlow: "free_credit", amount3: result.Credits);
    }

    /// <summary>True when they complete the tier.</summary>
    static bool AddCredits(ArtBookCategoryMetaData category, ArtBookCategoryTierMetaData tier, int credits)
    {
        var progress = category.Progress!;
        progress.CurrentCredits += credits;
        var required = progress.CurrentTierCreditsLimit > 0 ? progress.CurrentTierCreditsLimit : tier.Credits;
        if (progress.CurrentCredits < required) return false;
        progress.CurrentTier++;
        progress.LastTierCreditsLimit = required;
        progress.CurrentTierCreditsLimit = category.NextTier?.Credits ?? required;
        GrantTier(category, tier);
        return true;
    }

    static void GrantTier(ArtBookCategoryMetaData category, ArtBookCategoryTierMetaData tier)
    {
        var (name, number) = (category.Name, $"{tier.ID}");
        Track.LogCounter("artmastery", 1, "tiercomplete", name, number);
        Track.LogMilestone($"px_artmastery_{name}_tier_complete", number);
        Player.AddCredit(tier.Coins, CurrencyType.Coins, isPaid: false, "tiercomplete", "", 0, name, number);
        Player.AddCredit(tier.Bombs, CurrencyType.Bombs, isPaid: false, "tiercomplete", "", 0, name, number);
        if (tier.Badge != "")
            _ = BadgeManager.Instance.AddBadgeToSelfFinderDoc(BadgeType.ART_BOOK, new(tier.Badge), name, tier.ID,
                saveDoc: false);
        if (!category.IsCompleted) return;
        Track.LogCounter("artmastery", 1, "categorycomplete", name);
        Track.LogMilestone($"px_artmastery_{name}_category_complete", "");
    }

    /// <summary>Those that are due and not held yet.</summary>
    List<FrameIcon> GrantFrames()
    {
        var completed = GetNumberOfCategoriesCompleted();
        var frames = FrameManager.Instance;
        List<FrameIcon> due =
        [
            .. from frame in artBookParams.FramesDict
               where completed > 0 && completed >= frame.Key
               where !frames.IsFrameAlreadyPresent(FrameType.ART_BOOK, frame.Value, Player.PlayerId)
               where UIManager.Instance.GetSprite(frame.Value) != null
               select new FrameIcon(frame.Value),
        ];
        foreach (var frame in due)
        {
            _ = frames.AddFramesToSelfFinderDoc(FrameType.ART_BOOK, frame, autoEquip: false, saveDoc: false);
            Track.LogEconomyTracker(1, "frame", null, "tiercomplete", frame.Icon, currencyFlow: "free_credit");
            Track.LogMilestone("px_artmastery_frame_collected", frame.Icon);
        }
        return due;
    }
}
