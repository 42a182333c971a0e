namespace Pictaro.Solo;

// What a won level brings. The server grants it, and the popups show it.
public sealed partial class SoloEventManager
{
    /// <summary>How long the robot's answer is seen before the popup covers it.</summary>
    const float AnswerSeconds = 1.2f;

    bool _shouldGrantFrame;

    /// <summary>
    /// Ends when the last popup has closed. False when the server has granted nothing, or has not said so.
    /// </summary>
    public async Task<bool> GrantRewards(LevelData level)
    {
        var action = IsFreeModeActive ? "on_solo_freemode_win" : "on_solo_normalmode_win";
        // Whoever was cut off before the next level was stored wins the same one again.
        var won = SoloPlayerData.DailyWordCount?.Values.Sum() ?? 0;
        var occasion = $"{SoloPlayerData.EventStartTime} {won} {level.ID}";
        var answered = DelayRoutineManager.Instance.Delay(AnswerSeconds);
        var result = await PopupManager.Instance.BehindSpinner(
            PlayerManager.Instance.SaveOnSoloModeParams(occasion, action));
        // Only now: a win that never arrives leaves the riddle to be won again, and one that arrives after midnight
        // counts for the same day as on the server.
        if (!result.IsUnsettled) SoloGameManager.Instance.CompleteLevel(level);
        if (!result.IsAccepted && result.Type != SecureBlobUpdateType.DUPLICATE)
        {
            Log<SoloEventManager>.Error(result.IsUnsettled ? "SoloGrantRewards faulted" : "SoloGrantRewards failed");
            return false;
        }

        Dictionary<string, int> currencyRewards = [], milestoneRewards = [];
        foreach (var (key, amount) in result.Rewards ?? new Dictionary<string, int>())
        {
            var isForWord = key.EndsWith("_star") || key.Contains("SoloStars") || key.EndsWith("_free");
            var group = isForWord ? currencyRewards : key.EndsWith("_milestone") ? milestoneRewards : null;
            var currency = key.Split('_')[0];
            group?[currency] = group.GetValueOrDefault(currency) + amount;
            if (group != null) RewardManager.Instance.Expect(currency, amount);
            _shouldGrantFrame |= key == "frame_icon";
        }
        // Nothing can be pressed meanwhile.
        PopupManager.Instance.Show("dummy_pop_up");
        await answered;
        PopupManager.Instance.CloseActivePopup("dummy_pop_up");
        if (currencyRewards.Count > 0) await SoloStarRewardPopup.Open(level, currencyRewards);
        if (milestoneRewards.Count > 0) await ShowMilestoneRewardPopup(milestoneRewards);
        // Whoever goes on at once still sees the rest arrive.
        DelayRoutineManager.Instance.DoAfterDelay(VFXManager.LongestFlight, RewardManager.Instance.ExpectNothing);
        return true;
    }

    public Task ShowMilestoneRewardPopup(Dictionary<string, int> milestoneRewards) =>
        SoloMilestoneRewardPopup.Open(milestoneRewards);

    /// <summary>The frame stands in the secure record already; now the player has claimed it.</summary>
    public void GrantFrameReward()
    {
        if (!_shouldGrantFrame) return;
        if (SoloEventData.FrameIcon is { Length: > 0 } frame)
            _ = FrameManager.Instance.AddFramesToSelfFinderDoc(FrameType.SOLO_MODE, new(frame), autoEquip: true);
    }
}
