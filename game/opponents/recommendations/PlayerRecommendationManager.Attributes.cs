using static Pictaro.Player.PlayerManager;

namespace Pictaro.Opponents;

// Turns what the player does into samples of the engagement metrics. His search document gets each average as it was
// before the sample; without "saveDoc" it goes to the server with the next save.
public sealed partial class PlayerRecommendationManager
{
    static EngagementTracker Metrics => EngagementTracker.Instance;

    /// <summary>
    /// Before its samples: with the first turn after midnight a new day begins, whenever the game was started.
    /// </summary>
    public static void CountTurn()
    {
        if (HasDayEnded) Player.UpdateCurrentDay();
        else Player.IncrementPlayerAttributes(PlayerAttributes.NumTurns);
    }

    /// <summary>A drawing turn has ended: sent, or left for later.</summary>
    public void UpdatePlayerAttributes(bool isDrawingSent, long lastMoveTime, bool saveDoc)
    {
        CountTurn();
        if (!isDrawingSent) return;
        var waited = PXTimeUtil.SystemTimeInSeconds - lastMoveTime;
        if (waited >= 1) CalculateAveragePvPResponseTime(waited, saveDoc);
        CalculateRandomMatchAcceptanceRate(saveDoc);
    }

    /// <summary>
    /// The sample is the mean of the day's times, in seconds. A move that lies in the future tells nothing.
    /// </summary>
    public void CalculateAveragePvPResponseTime(long pvpResponseTime, bool saveDoc)
    {
        if (pvpResponseTime < 0) return;
        var metric = Metrics.PvpResponseTime;
        metric.AdjustForRollover();
        var last = Math.Max(0, (long)metric.TotalsHistory.LastOrDefault());
        // The first time of a day stands for all its turns so far.
        var turns = last == 0 ? Math.Min(1, Player.NumTurns) : Player.NumTurns;
        Publish("pvpResponseTime", (long)metric.NonZeroHistoryAverage(), saveDoc);
        metric.UpdateTotalHistory(turns == 0 ? 0 : (pvpResponseTime + last * (turns - 1)) / turns);
    }

    public void CalculateRandomMatchAcceptanceRate(bool saveDoc)
    {
        var strangers = FinderManager.Instance.GetOpponentPlayerIDs().Count(IsRandomOpponent);
        Publish("randomMatchAcceptanceRate", Metrics.RandomMatchAcceptanceRate.NonZeroHistoryAverage(), saveDoc);
        Metrics.RandomMatchAcceptanceRate.UpdateTotalHistory(Percent(Math.Min(strangers, Player.NumGamesPlayed), Player.NumGamesPlayed));
    }

    /// <summary>Somebody who is no friend, neither by a social network nor by a long streak.</summary>
    public bool IsRandomOpponent(long playerID)
    {
        if (FinderManager.Instance.GetPlayerDetails(playerID) == null) return false;
        var isSocialFriend = AuthenticationUtil.IsFacebookLoggedIn
            && !string.IsNullOrEmpty(FriendManager.Instance.GetFacebookFriendCachedName(playerID));
        var streak = GameManager.Instance.GetLongestStreakWithPlayer(playerID);
        return !isSocialFriend && streak < PlayerProfileManager.Instance.FriendsTabStreakLimit;
    }

    /// <summary>A special word counts twice: as special, and by its difficulty.</summary>
    public void UpdateWordDifficultyChoices(WordComplexity wordComplexity, bool isSpecialWord, bool saveDoc)
    {
        if (isSpecialWord) CountWord(wordComplexity, isSpecialWord: true, saveDoc);
        UpdatePlayerAttributesBasedOnWordComplexity(wordComplexity, saveDoc);
    }

    public void UpdatePlayerAttributesBasedOnWordComplexity(WordComplexity wordComplexity, bool saveDoc) =>
        CountWord(wordComplexity, isSpecialWord: false, saveDoc);

    /// <summary>The share of such words among those of today.</summary>
    public float CalculateWordsPickedPercentage(WordComplexity wordComplexity, bool isSpecialWord, bool saveDoc)
    {
        if (KindOf(wordComplexity, isSpecialWord) is not { } kind) return 0;
        Publish(kind.Key, kind.Metric.NonZeroHistoryAverage(), saveDoc);
        return Percent(kind.Count,
            Player.EasyWordsCount + Player.MediumWordsCount + Player.HardWordsCount + Player.SpecialWordsCount);
    }

    /// <summary>This and the next two give the next sample of their metric.</summary>
    public double CalculateCurrentNumOfDrawing()
    {
        var metric = Metrics.NumberOfDrawings;
        if (metric.TotalsHistory.Count > 0) return Player.NumDrawings - metric.TotalsHistory[^1];
        Publish("drawingsCount", metric.NonZeroHistoryAverage(), saveDoc: true);
        return Player.NumDrawings;
    }

    public double CalculateGuessSuccessRate(bool saveDoc)
    {
        Publish("guessSuccessRate", Metrics.GuessSuccessRate.NonZeroHistoryAverage(), saveDoc);
        return Rate(Player.CurrentNumCorrectGuesses, Player.CurrentNumFailGuesses);
    }

    /// <summary>How well the opponents of all running games have guessed the player's drawings.</summary>
    public double CalculateDrawnWordGuessSuccessRate(bool saveDoc)
    {
        var opponents = GameManager.Instance.GameCache.Values
            .Select(game => game.Data.Players[game.Data.Players[0].PlayerId == Player.PlayerId ? 1 : 0]).ToList();
        Publish("drawnWordGuessSuccessRate", Metrics.DrawnWordGuessSuccessRate.NonZeroHistoryAverage(), saveDoc);
        return Rate(
            opponents.Sum(seat => (long)seat.CorrectNumGuessKey), opponents.Sum(seat => (long)seat.WrongNumGuessKey));
    }

    /// <summary>
    /// In percent with two decimals, in the single precision in which all stored rates were worked out.
    /// </summary>
    public static double Rate(long successes, long failures) =>
        MathF.Round(Percent(successes, successes + failures) * 100) / 100;

    static float Percent(long part, long whole) => whole < 1 ? 0 : (float)(part * 100) / whole;

    void CountWord(WordComplexity complexity, bool isSpecialWord, bool saveDoc)
    {
        if (KindOf(complexity, isSpecialWord) is not { } kind) return;
        Player.IncrementPlayerAttributes(kind.Counter);
        kind.Metric.UpdateTotalHistory(CalculateWordsPickedPercentage(complexity, isSpecialWord, saveDoc));
    }

    sealed record WordKind(string Key, PlayerAttributes Counter, int Count, EngagementTracker.RollingAverage Metric);

    static WordKind? KindOf(WordComplexity complexity, bool isSpecialWord) => complexity switch
    {
        _ when isSpecialWord =>
            new("specialWordPicked", PlayerAttributes.SpecialWordsCount, Player.SpecialWordsCount,
                Metrics.SpecialWordPickedPercentage),
        WordComplexity.EASY =>
            new("easyWordPicked", PlayerAttributes.EasyWordsCount, Player.EasyWordsCount,
                Metrics.EasyWordPickedPercentage),
        WordComplexity.MEDIUM =>
            new("mediumWordPicked", PlayerAttributes.MediumWordsCount, Player.MediumWordsCount,
                Metrics.MediumWordPickedPercentage),
        WordComplexity.HARD =>
            new("hardWordPicked", PlayerAttributes.HardWordsCount, Player.HardWordsCount,
                Metrics.HardWordPickedPercentage),
        _ => null,
    };

    static void Publish(string key, object value, bool saveDoc) => FinderManager.Instance
        .UpdateSelfPlayerDocument(new() { [key] = value }, saveDoc)
            .LogIfAnyErrors(Log<PlayerRecommendationManager>.Instance, key);
}
