/*
 * Sums up the event for the player: his stars, the milestone grid and the progress bar. Build lays
 * these out empty, OnShowing fills them from the current state, and Okay records that the end has
 * been seen before it hides the popup.
 */
namespace Pictaro.Solo;

/// <summary>After the last round: what the player has won.</summary>
public sealed class SoloEventEndedPopup : Popup
{
    Amount starCountText = null!;
    SoloMilestoneRewardsMenu milestoneRewardsMenu = null!;
    ProgressBar progressBar = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloEventEndedPopup", Tone.Tomato, T("SoloEventEndedPopup_title"), "wave");
        var view = popup.Object.Add<SoloEventEndedPopup>();
        popup.Paragraph("Text", T("SoloEventEndedPopup_text"));
        view.starCountText = popup.Row("Stars").Amount("Count", "star", "", TextSize.Display);
        view.milestoneRewardsMenu = SoloMilestoneRewardsMenu.Build(popup, 840, 220);
        view.progressBar = popup.ProgressBar("Bar", 0);
        popup.Button("Okay", T("Okay"), clicked: view.OnOkayClicked);
        return popup.Object;
    }

    /// <summary>
    /// The values are read here and not in Build, since the stars can change between building and
    /// showing.
    /// </summary>
    protected override void OnShowing(object?[]? inData)
    {
        starCountText.Text = ConvertInvariant.ToString(PlayerManager.Instance.SoloStars);
        milestoneRewardsMenu.Refresh();
        progressBar.Value = SoloEventManager.Instance.MilestoneProgress;
        CvTrackManager.Instance.LogCounter("vqm_disabled", 1, "event_end_dialog", clazz: "view");
    }

    void OnOkayClicked()
    {
        CvTrackManager.Instance.LogCounter("vqm_disabled", 1, "event_end_dialog", clazz: "close");
        // Showing the popup does not mark the end as seen; only this button does.
        SoloEventManager.Instance.SetEventEndSeen();
        Hide(false);
    }
}
