/*
 * Shows how many milestones the player completed when the event is over, as a sentence, a count
 * and a bar. Build creates these empty, Open shows the popup through PopupManager, and OnShowing
 * fills them from QuestEventManager each time.
 */
namespace Pictaro.Events;

/// <summary>Sums up the week.</summary>
public sealed class QuestEventEndPopup : EventMotdPopup
{
    public const string Id = "quest_event_end";

    TextGraphic subtitle = null!;
    Amount completionRatio = null!;
    ProgressBar progressFill = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("QuestEventEndPopup", Tone.Tomato, T("quest_event_end_title"), "wave");
        var view = popup.Object.Add<QuestEventEndPopup>();
        view.subtitle = popup.Paragraph("Text", "");
        view.completionRatio = popup.Row("Flags").Amount("Count", "token-quest", "", TextSize.Display);
        view.progressFill = popup.ProgressBar("Bar", 0, Tone.Tomato, large: true);
        popup.Button("Okay", T("Okay"), clicked: view.OnClickYes);
        return popup.Object;
    }

    /// <summary>
    /// The returned task lets the caller wait for the popup. The type travels as text.
    /// </summary>
    public static Task Open(EventType type) => PopupManager.Instance.ShowAndWait(Id, type.ToString());

    public override void OnClickYes()
    {
        CvTrackManager.Instance.LogCounter("quests", 1, "quest_complete", "quest_end_dialog", "close");
        // Only closes the popup, without the base class's own handling of the button.
        Hide(false);
    }

    protected override void OnShowing(object?[]? inData)
    {
        var quest = QuestEventManager.Instance;
        var (completed, total) = (quest.CompletedMilestones, quest.QuestEventMetaData?.MilestonesCount ?? 0);
        subtitle.Text = T("QE001_EventEndPopUp_Body", completed, total);
        completionRatio.Text = T("Tasks_Completion_Rate", completed, total);
        // With 3 of 4 milestones completed the bar stands at 0.75.
        progressFill.Value = (float)completed / total;
        CvTrackManager.Instance.LogCounter("quests", 1, "quest_complete", "quest_end_dialog", "view");
    }
}
