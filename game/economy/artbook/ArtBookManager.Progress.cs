/*
 * Works out what a turn has changed by comparing the player's current art book progress with the
 * record from before it. UpdateArtBookProgress picks one category, hands out and reports the
 * reward of a completed tier, collects new frames, and returns it all as an ArtBookResult.
 * LogCredits takes that result afterwards to report the credits. The current progress must already
 * hold the turn when the comparison is made, and the older record must still be as it was.
 */
namespace Pictaro.Economy;

/// <summary>What a turn has brought in the art book.</summary>
/// <param name="Tier">The one that it has completed, if any.</param>
public sealed record ArtBookResult(
    int CategoryId, int Credits, ArtBookCategoryTierMetaData? Tier, IReadOnlyList<FrameIcon> FrameIcons)
{
    public static readonly ArtBookResult None = new(0, 0, null, []);
}

// What a turn has changed in the art book, as the record tells.
public sealed partial class ArtBookManager
{
    static CvTrackManager Track => CvTrackManager.Instance;

    public int GetCreditsIncrement(int wordDifficulty, int credits, float flowCreditMultiplier)
    {
        // Difficulties 1 to 3 pick the easy, medium and hard multipliers at indexes 0 to 2; any
        // other difficulty counts as 1.
        var multiplier = wordDifficulty is >= 1 and <= 3 ? CreditMultipliers[wordDifficulty - 1] : 1;
        // The cast drops the fraction: 1.5 * 1 * 5 = 7.5 gives 7 credits.
        return (int)(multiplier * flowCreditMultiplier * credits);
    }

    /// <summary>
    /// Compares with the record from before the turn. Badges and frames go out with the next save of the player's
    /// document. A tier that has been made lower may be complete without a new credit.
    /// </summary>
    public ArtBookResult UpdateArtBookProgress(SecurePlayerBlobData before)
    {
        // True sorts above false, so a category that has reached a new tier wins over one that
        // only gained more credits; gains decide between equals. One with a new tier and 0 credits
        // beats one with 40 credits and none. An empty list gives null.
        var category = categoryMetaDataList.MaxBy(each => (HasRisen(each), Gained(each)));
        if (category == null) return ArtBookResult.None;
        // The number of tiers completed before is also the index of the next one: after 2
        // completed tiers, Tiers[2] is the third.
        var completed = HasRisen(category) ? category.Tiers.ElementAtOrDefault(TierBefore(category)) : null;
        if (completed == null && Gained(category) < 1) return ArtBookResult.None;
        // Adds coins and bombs to the player, so run the comparison once for each turn: a second
        // call with the same older record would add them again.
        if (completed != null) ReportTier(category, completed);
        return new(category.ID, Gained(category), completed, NewFrames(before));

        int Gained(ArtBookCategoryMetaData category) => (category.Progress?.CurrentCredits ?? 0)
            - (before.ArtBookProgressDict.GetValueOrDefault(category.ID)?.CurrentCredits ?? 0);

        // A category without progress compares as null, which is false, so it has not risen.
        bool HasRisen(ArtBookCategoryMetaData category) => category.Progress?.CurrentTier > TierBefore(category);

        int TierBefore(ArtBookCategoryMetaData category) =>
            before.ArtBookProgressDict.GetValueOrDefault(category.ID)?.CurrentTier ?? 0;
    }

    /// <param name="flow">"draw" or "guess".</param>
    public void LogCredits(ArtBookResult result, string flow, string word)
    {
        // A result may carry a completed tier and no credits; then there is nothing to report
        // here.
        if (result.Credits < 1) return;
        var category = GetCategoryName(result.CategoryId);
        Track.LogCounter("artmastery", 1, "coreloop", flow, word, category, $"{result.Credits}");
        Track.LogEconomyTracker(
            result.Credits, "credit", null, flow, category, word, currencyFlow: "free_credit", amount3: result.Credits);
    }

    static void ReportTier(ArtBookCategoryMetaData category, ArtBookCategoryTierMetaData tier)
    {
        var (name, number) = (category.Name, $"{tier.ID}");
        Track.LogCounter("artmastery", 1, "tiercomplete", name, number);
        Track.LogMilestone($"px_artmastery_{name}_tier_complete", number);
        Player.AddCredit(tier.Coins, CurrencyType.Coins, isPaid: false, "tiercomplete", "", 0, name, number);
        Player.AddCredit(tier.Bombs, CurrencyType.Bombs, isPaid: false, "tiercomplete", "", 0, name, number);
        // An empty Badge means that the tier brings none.
        if (tier.Badge != "")
            _ = BadgeManager.Instance.AddBadgeToSelfFinderDoc(BadgeType.ART_BOOK, new(tier.Badge), name, tier.ID,
                saveDoc: false);
        // The rest is only for the tier that finishes the category.
        if (!category.IsCompleted) return;
        Track.LogCounter("artmastery", 1, "categorycomplete", name);
        Track.LogMilestone($"px_artmastery_{name}_category_complete", "");
    }

    List<FrameIcon> NewFrames(SecurePlayerBlobData before)
    {
        // A record without art book frames counts as an empty list, so all frames held now are
        // new.
        var held = before.AllFrames.GetValueOrDefault(FrameType.ART_BOOK) ?? [];
        var frames = Player.Frames.GetValueOrDefault(FrameType.ART_BOOK) ?? [];
        // Frames are compared by icon alone, so a held frame with other details is not new. One
        // without a sprite is left out entirely: it is not added, reported or returned.
        var won = frames.FindAll(frame => !held.Exists(other => other.Icon == frame.Icon)
            && UIManager.Instance.GetSprite(frame.Icon) != null);
        foreach (var frame in won)
        {
            _ = FrameManager.Instance.AddFramesToSelfFinderDoc(
                FrameType.ART_BOOK, frame, autoEquip: false, saveDoc: false);
            Track.LogEconomyTracker(1, "frame", null, "tiercomplete", frame.Icon, currencyFlow: "free_credit");
            Track.LogMilestone("px_artmastery_frame_collected", frame.Icon);
        }
        return won;
    }
}
