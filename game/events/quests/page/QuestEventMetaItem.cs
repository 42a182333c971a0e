/*
 * Fills the quest's card in the events tab from the state of QuestEventManager and the player's
 * level. RefreshProperties shows either a notice or the progress, and Click passes a press on only
 * while the quest runs.
 */
namespace Pictaro.Events;

/// <summary>The quest's card in the events tab.</summary>
public sealed class QuestEventMetaItem : EventMetaItemUtility
{
    public static SceneObject Build(SceneObject parent) =>
        Build<QuestEventMetaItem>(parent, "QuestCard", "quest-card").Object;

    public override void RefreshProperties()
    {
        base.RefreshProperties();
        var quest = QuestEventManager.Instance;
        var isLocked = WordManager.Instance.CurrentLevel < quest.unlockLevel;
        goButton.Object.Active = !isLocked && quest.IsRunning && !quest.IsEventCompleted;
        ShowTime(quest.IsRunning ? quest.GetTimeLeftForEventAsFormattedString : null);
        // The first match wins: a player below the unlock level sees the lock even while the quest
        // runs, and completion is looked at only in a running quest.
        if (isLocked)
            ShowNotice(T("Event_Unlocks_At", ConvertInvariant.ToString(quest.unlockLevel)), "icon-lock");
        else if (!quest.IsRunning) ShowNotice(T("Quest_Coming_Soon"), "icon-clock");
        else if (quest.IsEventCompleted) ShowNotice($"{T("Complete")}  {quest.GetEventProgress}", "icon-check");
        else ShowProgress(quest.CompletedShare, quest.GetEventProgress);
    }

    public override void Click()
    {
        if (QuestEventManager.Instance.IsRunning) base.Click();
    }

    protected override void Started() =>
        CvTrackManager.Instance.LogCounter("quests", 1, "quest_card", "event_tab", "view");
}
