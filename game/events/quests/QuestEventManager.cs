namespace Pictaro.Events;

/// <summary>How many tasks of a milestone were complete before a drawing or a guess, and after it.</summary>
public sealed record QuestProgress(int Milestone, int Before, int After, int TotalTasks);

/// <summary>One week's quest: a chain of milestones, each with a few tasks that are done by playing.</summary>
public sealed partial class QuestEventManager(EventRun run) : EventManager(EventType.QUEST_EVENT, run)
{
    /// <summary>Where the experiment names no other.</summary>
    public const int LEVEL_UNLOCK = 4;

    const string MILESTONEDATA = "milestone", META_DATA = "metaData", NEIGHBOUR = "neighbour",
        PLAYED_SINCE_END = "playedSinceEnd";

    /// <summary>More than a first flag takes. Where no week follows, the record would grow with each turn.</summary>
    const int MostLateActions = 100;

    /// <summary>How the server's actions call any run of the quest.</summary>
    const string ActionName = "quest_event";

    /// <summary>Seconds for which news of the frame wait for another save.</summary>
    const float FrameSaveDelay = 15;

    /// <summary>The frame of one week runs out at the end of the next.</summary>
    readonly bool wasFrameExpiryReported = GetEventManagerFromType(EventType.QUEST_EVENT)
        is not QuestEventManager { QuestEventMetaData.HasFrameExpiredStatFired: false };

    /// <summary>
    /// The entry of the week that made way for this one. Where the clock was ahead, its time comes again.
    /// </summary>
    JsonObject? neighbour;

    /// <summary>
    /// What has been played since the end of this week by somebody who has not been home since. It is the next one's.
    /// </summary>
    List<LateAction> playedSinceEnd = [];

    /// <summary>The end of one week leads on to the next.</summary>
    protected override bool IsAnnounced { get; } =
        GetEventManagerFromType(EventType.QUEST_EVENT) is QuestEventManager { hasShownEnd: true };

    /// <summary>Without a registered manager, one that is never active.</summary>
    public static QuestEventManager Instance => GetEventManagerFromType(EventType.QUEST_EVENT) as QuestEventManager
        ?? new(new(OvraManager.Holdout, UnlockLevel: LEVEL_UNLOCK));

    /// <summary>
    /// Both are missing until the player has entered the quest. The last milestone stays when it is complete.
    /// </summary>
    public Milestone? milestone { get; private set; }
    public QuestEventMetaData? QuestEventMetaData { get; private set; }

    public static IReadOnlyList<MilestoneModel> GetMilestoneData => Milestones.Content.MilestoneModels;
    public static int GetMilestoneCount => GetMilestoneData.Count;

    /// <summary>It is on, and there is something to play.</summary>
    public bool IsRunning => IsEventActive && milestone != null;

    public bool IsEventCompleted =>
        IsEventActive && milestone is { IsComplete: true } && milestone.Number == GetMilestoneCount;

    public int CompletedMilestones => milestone == null ? 0 : milestone.Number - (milestone.IsComplete ? 0 : 1);

    /// <summary>"3/10", and the same as a part of 1.</summary>
    public string GetEventProgress => T("Tasks_Completion_Rate", CompletedMilestones, GetMilestoneCount);
    public float CompletedShare => (float)CompletedMilestones / GetMilestoneCount;

    /// <summary>Nobody waits for a hunt that is switched off, or was the last one.</summary>
    public override bool ShouldShowEventCard =>
        HasCorrectVariant && (IsEventActive || HasEndFlowPending || !IsOfferOver(eventType));

    public override bool HasPendingNotification =>
        IsEventActive && QuestEventMetaData is { HasIndicatorToSeeForNewMilestone: true };

    protected override bool HasExtraConditionForEventActive => Level >= unlockLevel;

    protected override bool HasUnseenColors =>
        QuestEventMetaData is { HasGotColorPacks: true, HasSeenNewColors: false };

    static MilestoneManager Milestones => MilestoneManager.Instance;
    static PlayerManager Player => PlayerManager.Instance;

    /// <summary>Also while the quest is not active: the clock may be unknown, or its end still to come.</summary>
    public override JsonObject GetBlobSave()
    {
        if (milestone == null || QuestEventMetaData is not { EventEndFlow: false } metaData) return [];
        var entry = AddEventDataToDict();
        entry[MILESTONEDATA] = milestone.GetBlobToSave();
        entry[META_DATA] = metaData.GetBlobToSave();
        if (neighbour != null) entry[NEIGHBOUR] = neighbour;
        if (playedSinceEnd.Count > 0)
            entry[PLAYED_SINCE_END] = playedSinceEnd.ConvertAll<object?>(late => late.GetBlobToSave());
        return entry;
    }

    public override void MergeFrom(JsonObject entry)
    {
        if (entry.GetValueOrDefault(MILESTONEDATA) is JsonObject stored
            && Milestone.ParseBlobData(stored) is { Number: > 0, milestoneTasks.Count: > 0 } read)
            milestone = read;
        if (entry.GetValueOrDefault(META_DATA) is JsonObject metaData)
            QuestEventMetaData = QuestEventMetaData.Parse(metaData);
        neighbour = entry.GetValueOrDefault(NEIGHBOUR) as JsonObject;
        playedSinceEnd = [.. entry.ObjectsAt(PLAYED_SINCE_END).Select(LateAction.ParseBlobData)];
    }

    /// <summary>Lets a drawing, a bomb or a guess count. Gives what the popup after it has to show.</summary>
    /// <param name="opponentId">With whom the streak has gone on; nobody when the guess was given up.</param>
    public QuestProgress? CountGameAction(GameAction action, long? opponentId)
    {
        if (IsEventEnded)
        {
            playedSinceEnd = [.. playedSinceEnd.TakeLast(MostLateActions - 1), new(Now, action, opponentId)];
            SaveEventBlob();
        }
        if (!IsEventActive || milestone == null) return null;
        var before = milestone.GetMilestoneProgress;
        if (opponentId is { } opponent) BucketTaskManager.UpdatePlayersStreak(milestone, opponent);
        BucketTaskManager.Instance.TriggerEventPostGameAction(milestone, action);
        if (milestone.GetMilestoneProgress != before)
        {
            OnQuestTaskCompletion().LogIfAnyErrors(Log<QuestEventManager>.Instance, "on_quest_task_completion");
            BucketTaskManager.Instance.UpdateTaskTracker(milestone);
        }
        return new(milestone.Number, before, milestone.GetMilestoneProgress, milestone.milestoneTasks.Count);
    }

    /// <summary>The player looks at the quest.</summary>
    public void CheckForIndicator()
    {
        if (QuestEventMetaData is not { HasIndicatorToSeeForNewMilestone: true } metaData) return;
        metaData.HasIndicatorToSeeForNewMilestone = false;
        SaveEventBlob();
    }

    /// <summary>A frame has been put on, and its end is to be reported once.</summary>
    public void OnFrameEquipped() => SetFrameExpiredStatFired(false);

    /// <summary>Each look at the frame tells so. Without the player none of his records changes.</summary>
    public void OnFrameExpired()
    {
        if (Renewal.IsPlayerGone || QuestEventMetaData is not { HasFrameExpiredStatFired: false }) return;
        CvTrackManager.Instance.LogCounter("quests", 1, "rewards", "frame_expired");
        SetFrameExpiredStatFired(true);
    }

    protected override bool HandOver(EventManager next)
    {
        if (base.HandOver(next)) return true;
        var isBack = neighbour != null && Utils.GetStringOrDefault(neighbour, EVENT_ID) == next.eventId;
        if (isBack) next.MergeFrom(neighbour!);
        (((QuestEventManager)next).playedSinceEnd, playedSinceEnd) = (playedSinceEnd, []);
        // Should this one's time come again, its end is still to be shown.
        QuestEventMetaData?.EventEndFlow = false;
        var own = GetBlobSave();
        own.Remove(NEIGHBOUR);
        ((QuestEventManager)next).neighbour = own.Count > 0 ? own : neighbour;
        return isBack;
    }

    protected override void SeeNewColors()
    {
        if (!HasUnseenColors) return;
        QuestEventMetaData!.HasSeenNewColors = true;
        SaveEventBlob();
    }

    protected override void EventResourcesLoad() => EventReferences = QuestEventReferences.Shipped;

    protected override void ParseEventMetaFile(EventMetaFile metaFile) =>
        Milestones.Content.Read(metaFile.fileId, metaFile.file);

    protected override void CallBackTransition()
    {
        base.CallBackTransition();
        // After a paid one the next is missing when a file was damaged at that time.
        if (IsEventActive && (milestone == null || milestone.Number == QuestEventMetaData?.GrantedMilestone))
            milestone = Milestones.CreateNewMilestone(milestone) ?? milestone;
        QuestEventMetaData ??= new()
        {
            MilestonesCount = GetMilestoneCount,
            HasFrameExpiredStatFired = wasFrameExpiryReported,
            HasIndicatorToSeeForNewMilestone = IsAnnounced,
        };
        if (milestone != null) Milestones.PostMilestoneCreation(milestone);
        // They still wait for the next week.
        if (IsEventEnded) return;
        foreach (var (time, action, opponentId) in playedSinceEnd)
            if (time >= startTime) CountGameAction(action, opponentId);
        playedSinceEnd.Clear();
    }

    protected override void EventActiveResourcesLoad() =>
        GrantColorPacksOfEvent(eventType, Milestones.Content.GetColorPackIdFromRewardsList(), GetEventEndTime,
            GameStateManager.OnNewColorPackAddedForDisplay);

    void SetFrameExpiredStatFired(bool hasFired)
    {
        if (QuestEventMetaData == null) return;
        QuestEventMetaData.HasFrameExpiredStatFired = hasFired;
        DelayRoutineManager.Instance.DoAfterDelay(FrameSaveDelay, SaveEventBlob);
    }

    static Task<ActionResult> OnQuestTaskCompletion() =>
        Player.SaveOnQuestEventParams("on_quest_task_completion", ActionName);
}
