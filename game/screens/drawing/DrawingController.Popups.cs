namespace Pictaro.Screens;

// What follows the sending: one popup after the other, and the next games at the end.
public sealed partial class DrawingController
{
    async Task ShowWhatWasWon(DrawnWord word, RenderTarget? drawTexture, ActionResult paid, ArtBookResult credits)
    {
        Track.LogCounter("match_info", currentStreak, "collect_reward", "view", Text(word.Reward));
        var category = SpecialWordSelected ? categoryModel?.Category ?? "" : null;
        var sent = new SentDrawing(word.Text, word.Reward, category, drawTexture)
        {
            ArtBook = credits,
            Quest = questProgress,
        };
        // The opponent may have ended the game in the meantime.
        if (IsOnTop) await DrawingSentPopup.Open(sent);
        await WordLevelManager.Instance.ShowLevelRewardPopup(paid.Rewards);
        await EventManager.CheckForAllEventMilestoneProgress();
        if (!IsOnTop) return;
        if (!Tutorials.CheckFTUECompleted(NextPlayersPopup.Tutorial))
            Track.LogCounter("tutorial", 1, "step_17", "next_games", "continue");
        var hasLevelledUp = paid.Rewards is { Count: > 0 };
        ShowInterstitial(hasLevelledUp);
        if (ArtBook.IsIntroductionDue) await ArtBook.Introduce();
        await ArtBookManager.ShowRewards(credits);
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
