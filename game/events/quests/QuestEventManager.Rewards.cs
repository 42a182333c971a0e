namespace Pictaro.Events;

// From a complete milestone to the next one. Whatever fails on the way leaves it complete, and it is tried again.
public sealed partial class QuestEventManager
{
    bool isGranting, wasGrantRefused;

    /// <summary>What was completed in time is paid also when the week has ended since.</summary>
    public override bool HasMilestoneProgress => (IsEventActive || HasEndFlowPending) && IsPrizeDue;

    bool IsPrizeDue =>
        milestone is { IsComplete: true } && milestone.Number > QuestEventMetaData?.GrantedMilestone;

    public override async Task<bool> CheckForMilestoneProgress()
    {
        if (isGranting || !HasMilestoneProgress) return false;
        var completed = milestone!;
        isGranting = true;
        try
        {
            if (!await PopupManager.Instance.BehindSpinner(OnMilestoneCompletionGrantRewards(completed))) return false;
        }
        catch (Exception e)
        {
            Log<QuestEventManager>.Error(e, "Milestone Rewards");
            return false;
        }
        finally
        {
            isGranting = false;
        }
        await CallBackOnMilestoneCompletion(completed);
        return true;
    }

    async Task<bool> OnMilestoneCompletionGrantRewards(Milestone completed)
    {
        if (!await SaveEventBlobAndWait()) return false;
        var result = await OnMilestoneCompletion(completed.milestoneTasks.Count);
        wasGrantRefused = result.Type == SecureBlobUpdateType.INVALID;
        // A duplicate was paid while nobody listened, or just before the game was closed. It has not been shown yet.
        if (result is not ({ IsAccepted: true } or { Type: SecureBlobUpdateType.DUPLICATE }))
        {
            Log<QuestEventManager>.Error("Milestone Rewards: the server has not paid {0}.", completed.milestoneId);
            return false;
        }
        var pack = Milestones.Content.GetRewardsFromId(completed.rewardId);
        await WearFrame(pack);
        if (pack.HasColorPacks)
        {
            QuestEventMetaData!.HasGotColorPacks = true;
            CvTrackManager.Instance.LogCounter("quests", 1, "rewards", "color_pack_granted");
            GameStateManager.OnNewColorPackAddedForDisplay();
        }
        return true;
    }

    Task WearFrame(TaskRewards pack)
    {
        if (pack.GetFrameIconNameFromEventType(eventType).LastOrDefault() is not { } name) return Task.CompletedTask;
        CvTrackManager.Instance.LogCounter("quests", 1, "rewards", "frame_collected");
        var until = GetEventEndTime + FrameManager.frameIconsActiveLengthMapping[FrameType.QUEST_EVENT];
        return FrameManager.Instance.AddFramesToSelfFinderDoc(FrameType.QUEST_EVENT, new(name, until), autoEquip: true);
    }

    async Task CallBackOnMilestoneCompletion(Milestone completed)
    {
        var next = IsEventEnded ? null : Milestones.CreateNewMilestone(completed);
        milestone = next ?? completed;
        QuestEventMetaData!.GrantedMilestone = completed.Number;
        QuestEventMetaData.HasIndicatorToSeeForNewMilestone = next != null;
        CvTrackManager.Instance.LogCounter("quests", 1, "questline", "questline_unlock", milestone.milestoneId,
            variety: milestone.GetTaskListForTracker());
        SaveEventBlob();
        OnTasksChanged?.Invoke();

        await QuestEventMileStoneCompletionPopup.Open(eventType, completed);
        // He may have left before he read that, and come back in another week.
        if (IsEventEnded) ClearEventData();
        else if (next != null) await QuestNewMilestoneUnlockPopup.Open(eventType);
    }

    static Task<ActionResult> OnMilestoneCompletion(int milestoneTaskLimit) =>
        Player.SaveOnQuestEventParams(
            "on_milestone_completion", ConvertInvariant.ToString(milestoneTaskLimit), ActionName);
}
