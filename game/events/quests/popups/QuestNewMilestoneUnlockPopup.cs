/*
 * Shows the popup for the current milestone and logs its view and its click. Build creates the
 * object and hands over the column that Show later fills, so Show can't run on an instance Build
 * has not set up.
 */
namespace Pictaro.Events;

/// <summary>Presents the tasks of the milestone that has just opened.</summary>
public sealed class QuestNewMilestoneUnlockPopup : EventMotdPopup
{
    public const string Id = "quest_new_milestone";

    Column taskCardPopulate = null!;

    static Milestone? Current => QuestEventManager.Instance.milestone;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("QuestNewMilestoneUnlockPopup", Tone.Tomato, T("quest_new_milestone_title"), "think");
        var view = popup.Object.Add<QuestNewMilestoneUnlockPopup>();
        view.taskCardPopulate = popup.Column("Card");
        popup.Button("Okay", T("Quest_Event_MOTD_Button"), clicked: view.OnClickYes);
        return popup.Object;
    }

    public static Task Open(EventType type) => PopupManager.Instance.ShowAndWait(Id, type.ToString());

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // A card from an earlier showing would otherwise stay beside the new one, or remain when
        // there is no milestone.
        taskCardPopulate.Object.DestroyChildren();
        if (Current is { } milestone)
        {
            QuestEventTaskCard.Build(taskCardPopulate, milestone, skip: null);
            CvTrackManager.Instance.LogCounter(
                "quests", 1, milestone.milestoneId, "next_questline_dialog", "view", milestone.GetTaskListForTracker());
        }
        return base.Show(inData, callback);
    }

    public override void OnClickYes()
    {
        // The milestone is read anew, so without one the click is still logged, with an empty id.
        CvTrackManager.Instance.LogCounter("quests", 1, Current?.milestoneId ?? "", "next_questline_dialog", "click");
        Hide(false);
    }
}
