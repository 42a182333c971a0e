namespace Pictaro.Screens;

// What follows the sending: one popup after the other, and the next games at the end.
public sealed partial class DrawingController
{
    async Task ShowWhatWasWon(DrawnWord word, IReadOnlyDictionary<string, int>? rewards)
    {
        Track.LogCounter("match_info", currentStreak, "collect_reward", "view", Text(word.Reward));
        var category = SpecialWordSelected ? categoryModel?.Category ?? "" : null;
        await Popups.ShowAndWait("drawing_sent", new SentDrawing(word.Text, word.Reward, category, drawTexture));
        await WordLevelManager.Instance.ShowLevelRewardPopup(rewards);
        await EventManager.CheckForAllEventMilestoneProgress();
        if (!IsOnTop) return;
        if (!Tutorials.CheckFTUECompleted(NextPlayersPopup.Tutorial))
            Track.LogCounter("tutorial", 1, "step_17", "next_games", "continue");
        ShowInterstitial(hasLevelledUp: rewards is { Count: > 0 });
        // Joins later: await "artbook_feature_info" if ArtBookManager.IsJustUnlocked after a level-up, then "artbook_tier_reward", then "frames_reward"
        ShowNextPlayers();
    }

    /// <summary>Whoever has followed a reward to another screen gets them on coming back.</summary>
    void ShowNextPlayers()
    {
        if (!IsOnTop || !showNextPlayersPopup) return;
        if (EventManager.CheckForEventInitialization(motdClosed: ShowNextPlayers))
        {
            AdManager.Instance.DoAdUnlockActionsIfApplicable();
            return;
        }
        showNextPlayersPopup = false;
        Popups.Show("next_players", null, (cancelled, _) =>
        {
            GameManager.ClearAnyDrawingOnScreen();
            if (cancelled && IsOnTop) GoHome();
        });
    }
}
