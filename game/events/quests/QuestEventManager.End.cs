namespace Pictaro.Events;

// The end of a week, and the way to the next. Both wait until the player is at home with nothing else on the screen.
public sealed partial class QuestEventManager
{
    /// <summary>Seconds after which nobody is told of an end any more. A prize that is due still waits.</summary>
    const long EndFlowPeriod = 14 * 86400;

    /// <summary>Seconds. What greets the player at home comes first.</summary>
    const float ArrivalDelay = 0.5f;

    ManualHeartBeat? beat;
    bool isEnding, hasShownEnd;

    /// <summary>Only the clock ends a quest. One that is switched off is not active, but not over.</summary>
    public bool IsEventEnded => startTime > 0 && Now > GetEventEndTime;

    public override bool HasEndFlowPending => IsEventEnded && QuestEventMetaData is { EventEndFlow: false }
        && (IsPrizeDue || Now - GetEventEndTime <= EndFlowPeriod);

    bool IsPlayerAtHome => Instance == this && GameStateManager.Instance.Current<GameStateHome>();

    bool IsPlayerFree => IsPlayerAtHome && !PopupManager.Instance.IsScreenCovered;

    public override void Dispose()
    {
        beat?.HeartBeat -= ClearEventData;
        StoreManager.Instance.PricesChanged -= OnPricesChanged;
        HomeScreenManager.Instance.OnHomeScreenLoaded -= OnHomeScreenLoaded;
        base.Dispose();
    }

    protected override void OnRegistered()
    {
        beat = PeriodicUpdate.PerMinuteBeat;
        beat.HeartBeat += ClearEventData;
        StoreManager.Instance.PricesChanged += OnPricesChanged;
        HomeScreenManager.Instance.OnHomeScreenLoaded += OnHomeScreenLoaded;
    }

    /// <summary>
    /// As soon as the player has read what greets him: the turn that he begins next is to count. A milestone is still
    /// unpaid when its turn was left early, or the server did not answer.
    /// </summary>
    void OnHomeScreenLoaded() => DelayRoutineManager.Instance.DoAfterDelay(ArrivalDelay, () =>
    {
        if (IsPlayerAtHome && !IsPlayerFree) OnHomeScreenLoaded();
        else if (IsPlayerFree && IsEventActive && HasMilestoneProgress)
            CheckForMilestoneProgress().LogIfAnyErrors(Log<QuestEventManager>.Instance, "Milestone Rewards");
        else ClearEventData();
    });

    /// <summary>Ends a week that is over, as soon as the player can read that, and begins the next.</summary>
    internal void ClearEventData()
    {
        if (!isEnding && !IsEventActive && IsPlayerFree)
            GoOnToNextRun().LogIfAnyErrors(Log<QuestEventManager>.Instance, "Change Quest Event State");
    }

    async Task GoOnToNextRun()
    {
        isEnding = true;
        try
        {
            if (HasMilestoneProgress) await CheckForMilestoneProgress();
            // The end closes the week on the server, and with it the way to a prize that has had no answer yet.
            if (HasMilestoneProgress && !wasGrantRefused) return;
            if (HasEndFlowPending) await ShowEventEndPopupAndLogEventEnd();
            if (HasEndFlowPending || WordManager.Instance.CurrentLevel < unlockLevel) return;
            await BeginNextRun(eventType);
            // What he had played before he came home may have been enough for a flag.
            await Instance.CheckForMilestoneProgress();
        }
        finally
        {
            isEnding = false;
        }
    }

    /// <summary>Until the server has booked the end it is asked again, but the player is told only once.</summary>
    async Task ShowEventEndPopupAndLogEventEnd()
    {
        var booking = OnQuestEventCompletion();
        if (!hasShownEnd)
        {
            hasShownEnd = true;
            QuestEventMetaData!.HasIndicatorToSeeForNewMilestone = false;
            RecommendedPlayerCacheManager.UpdateCarouselPlayerDocs();
            await QuestEventEndPopup.Open(eventType);
            GameStateManager.GetHomeScreenFromStack()?.EventsTabPage.OnEventScreenBackButtonClick();
        }
        if (await booking is not ({ IsAccepted: true } or { Type: SecureBlobUpdateType.DUPLICATE })) return;
        QuestEventMetaData!.EventEndFlow = true;
        SaveEventBlob();
    }

    static Task<ActionResult> OnQuestEventCompletion() =>
        Player.SaveOnQuestEventParams("on_quest_event_completion", ActionName);
}
