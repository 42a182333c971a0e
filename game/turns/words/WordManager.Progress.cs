namespace Pictaro.Turns;

/// <summary>Lets words become harder with what the player has drawn, and with experience.</summary>
public sealed partial class WordManager
{
    /// <summary>Experience for a right guess.</summary>
    public int WordsPointIncrementOnGuess => WordLevelManager.Instance.XpToGrantOnGuessSuccess;

    /// <summary>How much of its level this experience has done, from 0 to 1.</summary>
    public float GetLevelProgress(long playerXP) => GetLevelProgress(playerXP, out _);

    public float GetLevelProgress(long playerXP, out int maxScore) =>
        WordLevelManager.Instance.GetCurrentLevelProgress(playerXP, out maxScore);

    /// <summary>After each drawing that was sent. Special words do not count.</summary>
    /// <param name="drawn">How hard its word was.</param>
    public void UpdateCurrentWordDifficultyParams(WordComplexity drawn)
    {
        var player = PlayerManager.Instance;
        var (difficulty, count) = ((WordComplexity)player.CurrentWordDifficulty, player.CurrentWordDifficultyCount + 1);
        if (drawn > difficulty) (difficulty, count) = (drawn, 1);
        if (difficulty < WordComplexity.HARD && count >= difficultyCount) (difficulty, count) = (difficulty + 1, 0);
        player.UpdateCurrentWordDifficultyParams((int)difficulty, count);
    }

    /// <summary>Reports the experience that a turn has brought, and gives it.</summary>
    public static int ReportExperience(ActionResult turn, string eventName)
    {
        var total = PlayerManager.Instance.PlayerXP;
        var won = total - turn.Before.PlayerXP;
        if (won < 1) return 0;
        CvTrackManager.Instance.LogCounter("economy", 1, "xp", "xp_earned", eventName);
        CvTrackManager.Instance.LogEconomyTracker(won, "xp", total, eventName, currencyFlow: "free_credit",
            amount3: won);
        return won;
    }

    /// <summary>Reports it when what is done here brings the player another title.</summary>
    public static void CountingTitle(Action change)
    {
        var before = Title();
        change();
        if (before != "" && Title() is { Length: > 0 } now && now != before)
            CvTrackManager.Instance.LogCounter("match_info", 1, "title_change", "", before, now);

        static string Title() => PlayerTitleManager.Instance.GetTitleLocValue(LambdaService.PlayerId);
    }

    /// <summary>Whenever experience has come: with a turn, or with a wallet that was loaded anew.</summary>
    /// <param name="isRewarded">The server has paid for a new level, perhaps by rules that are newer there.</param>
    public void FollowExperience(bool isRewarded = false)
    {
        if (CurrentLevel == 0) return;
        var level = WordLevelManager.Instance.GetLevelForXP(PlayerManager.Instance.PlayerXP).ID;
        if (level > CurrentLevel || isRewarded) OnLevelUp();
    }

    /// <summary>Another level may have other rules: they are loaded, and the words follow.</summary>
    public void OnLevelUp()
    {
        CvTrackManager.Instance.LogMilestone("new_px_level_up", ConvertInvariant.ToString(CurrentLevel));
        // The level is reached, whether or not its rules arrive.
        RefreshValuesOnLevelChange(saveDoc: false);
        OVRAExperimentName[] experiments =
        [
            OVRAExperimentName.NEW_PX_LEVEL_CURVE, OVRAExperimentName.NEW_PX_LEVEL_DISPLAY,
            OVRAExperimentName.NEW_PX_CONTENT_UNLOCK,
        ];
        OvraManager.Instance.LoadExperimentVariantsAsync(() =>
        {
            WordLevelManager.Instance.LoadOVRAData();
            RefreshValuesOnLevelChange(saveDoc: false);
        }, OVRALoadType.ALL, experiments.Select(OvraManager.GetExperimentName)).LogIfAnyErrors(
            Log<WordManager>.Instance, "OnLevelUp");
    }

    /// <summary>The player begins with the easy words of the new level.</summary>
    public void RefreshValuesOnLevelChange(bool saveDoc)
    {
        InitLevelBasedWordLists();
        PlayerManager.Instance.UpdateCurrentWordDifficultyParams((int)WordComplexity.EASY, 0);
        BotManager.Instance.ReInitBotWordsForCurrentLevel();
        FinderManager.Instance.UpdateSelfPlayerDocumentOnLevelCurveOrMaxLevelChange(saveDoc);
    }
}
