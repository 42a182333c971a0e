namespace Pictaro.Events;

// A task that the player does not like is exchanged for another, for coins or for a film.
public sealed partial class QuestEventManager
{
    /// <summary>Until the player has read a new task. A hand that goes on pressing would pay for the next one.</summary>
    const float ReadingSeconds = 1.5f;

    bool isUnread;

    /// <summary>The task for whose skip the server is being asked. There is one at a time.</summary>
    public MilestoneTask? Skipping { get; private set; }

    public bool CanSkip => Skipping == null && !isUnread;

    /// <summary>A skip has begun, ended or another price, or a milestone has been paid.</summary>
    public event Action? OnTasksChanged;

    /// <summary>What the player still has to pay for it.</summary>
    public int SkipPriceOf(MilestoneTask entry) =>
        Player.StillDue(entry.Task.SkipCost, PlayerManager.QuestTaskSkipped, SkipOccasion);

    /// <summary>Ends when the task has been exchanged, or the player has been told why not.</summary>
    public async Task OnSkipCoinClicked(MilestoneTask entry)
    {
        if (!CanSkip) return;
        LogSkip(entry, "coins", "success");
        var price = SkipPriceOf(entry);
        if (Player.Coins < price)
        {
            OnCoinSkipFailed(entry);
            return;
        }
        Skipping = entry;
        try
        {
            OnTasksChanged?.Invoke();
            await PayForSkip(entry, price);
        }
        finally
        {
            Skipping = null;
            OnTasksChanged?.Invoke();
        }
    }

    public void OnSkipAdClicked(MilestoneTask entry)
    {
        const AdSurfacingPoint point = AdSurfacingPoint.QUEST_EVENT_SKIP_TASK;
        if (!CanSkip || AdManager.Instance.ShowFilmFor(PostCreditVerification, point, "quests")) return;
        PopupManager.Instance.Show(AdManager.NoAdPopup);
        LogSkip(entry, "ad_view", "fail");

        Task<bool> PostCreditVerification()
        {
            // The milestone may have been completed, or the week have ended, while the film ran.
            if (milestone?.milestoneTasks.Contains(entry) != true) return Task.FromResult(false);
            LogSkip(entry, "ad_view", "success");
            SkipExistingTask(entry, "ad_skip");
            OnTasksChanged?.Invoke();
            return SaveEventBlobAndWait();
        }
    }

    public static void TellSkipFailed(bool isUnanswered) =>
        GenericInfoPopup.Open(T(isUnanswered ? "Quest_Skip_Unanswered" : "Quest_Skip_Refused"));

    void OnPricesChanged()
    {
        if (milestone == null) return;
        Milestones.FollowPrices(milestone);
        OnTasksChanged?.Invoke();
    }

    async Task PayForSkip(MilestoneTask entry, int price)
    {
        var result = await SaveEventBlobAndWait() ? await OnQuestTaskSkip(entry, price) : null;
        if (result?.Type == SecureBlobUpdateType.OTHER_PRICE) return;
        if (result is not ({ IsAccepted: true } or { Type: SecureBlobUpdateType.DUPLICATE }))
        {
            TellSkipFailed(result is { IsUnsettled: true });
            return;
        }
        if (result.IsAccepted) Player.Consume(entry.Task.SkipCost, CurrencyType.Coins, "quest_event_task_skip");
        SkipExistingTask(entry, "coin_skip");
    }

    void OnCoinSkipFailed(MilestoneTask entry)
    {
        NotEnoughCurrencyPopup.Open(CurrencyType.Coins, (cancelled, _) =>
        {
            if (!cancelled) GameStateManager.GoToShop(StoreProductType.COIN);
        });
        LogSkip(entry, "coins", "fail");
    }

    void SkipExistingTask(MilestoneTask entry, string how)
    {
        Milestones.UpdateExistingMilestone(milestone!, entry);
        SaveEventBlob();
        LogSkip(entry, entry.Task.GetTaskTitle(), how);
        isUnread = true;
        DelayRoutineManager.Instance.DoAfterDelay(ReadingSeconds, () => isUnread = false);
    }

    void LogSkip(MilestoneTask entry, string family, string variety) => CvTrackManager.Instance.LogCounter(
        "quests", 1, milestone!.milestoneId, entry.Task.TaskType.ToString(), "skip", family, variety);

    Task<ActionResult> OnQuestTaskSkip(MilestoneTask entry, int price) =>
        Player.SaveOnQuestSkipParams(SkipOccasion, entry.Task.TaskType, price);

    /// <summary>
    /// The tasks are others as soon as one has been exchanged. The same can come again in another week.
    /// </summary>
    string SkipOccasion => $"{startTime} {milestone!.milestoneId} "
        + string.Join(',', milestone.milestoneTasks.Select(entry => entry.Task.TaskType));
}
