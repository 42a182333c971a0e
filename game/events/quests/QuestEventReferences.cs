/*
 * Ties the quest's event type to its four data files, the builders of its card and screen, and the
 * popup ids with their builders.
 */
namespace Pictaro.Events;

/// <summary>The files, the screen and the popups of the quest.</summary>
public static class QuestEventReferences
{
    /// <summary>
    /// The end and completion popups are opened through the same Id constants that register them
    /// here, so both sides stay in step.
    /// </summary>
    public static readonly EventReferences Shipped = new(EventType.QUEST_EVENT)
    {
        eventMetaFiles =
        [
            new("buckets", "data/quest-buckets.json"),
            new("bucketTasks", "data/quest-tasks.json"),
            new("rewards", "data/quest-rewards.json"),
            new("milestone", "data/quest-milestones.json"),
        ],
        Card = QuestEventMetaItem.Build,
        Screen = QuestEventScreen.Build,
        popupInfos =
        [
            new("quest_event_motd", QuestEventMotdPopup.Build),
            new(QuestEventMileStoneCompletionPopup.Id, QuestEventMileStoneCompletionPopup.Build),
            new(QuestNewMilestoneUnlockPopup.Id, QuestNewMilestoneUnlockPopup.Build),
            new(QuestEventEndPopup.Id, QuestEventEndPopup.Build),
        ],
    };
}
