/*
 * Lists the quest's milestones and lets the player skip tasks of the current one. Build only lays
 * out the screen; Init must follow, since it fetches the manager, subscribes to its task changes
 * and fills the list. A skip goes to the manager, and its OnTasksChanged event leads back here to
 * refresh either the current card or the whole list.
 */
namespace Pictaro.Events;

/// <summary>All milestones of the quest below each other, the current one with its tasks.</summary>
public sealed class QuestEventScreen : EventScreen
{
    const float HeadTop = 180, ListTop = 316;

    /// <summary>So much of the neighbours is seen around the current milestone.</summary>
    const float Surroundings = 190;

    QuestEventManager quest = null!;
    /// <summary>
    /// The milestone the list was built for. OnTasksChanged compares it with the manager's to tell
    /// a changed task from a changed milestone.
    /// </summary>
    Milestone? shownMilestone;
    /// <summary>
    /// Null while the list has no expanded card, as when the event is completed.
    /// </summary>
    QuestEventTaskCard? currentCard;
    ScrollList taskCardScroll = null!;
    OfferList offers = null!;
    TextGraphic eventProgress = null!;
    Tag eventTimer = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("QuestEventScreen");
        var view = screen.Add<QuestEventScreen>();
        screen.Add<BackKey>().Arrow =
            screen.IconButton("Back", "icon-back", clicked: view.BackButtonClick).At(Theme.Margin, HeadTop);
        screen.Text("Title", T("QE001_QuestEvent_Task_Tab_Title"), TextSize.Title, align: Alignment.MiddleLeft)
            .At(172, HeadTop - 8, 740, 64);
        view.eventProgress = screen.Label("Progress", "", align: Alignment.MiddleLeft).At(172, HeadTop + 68, 400, 40);
        view.eventTimer = screen.Tag("Time", "", Tone.White, "icon-clock")
            .Pin(Alignment.UpperRight, -168, HeadTop + 60);
        screen.IconButton("Info", "icon-info", clicked: view.OpenMotd).At(932, HeadTop);
        view.taskCardScroll = screen.List("Milestones", QuestEventTaskCard.Gap).Fill(0, ListTop, 0, 0);
        view.offers = view.taskCardScroll.Object.Add<OfferList>();
        return screen;
    }

    public override void Init(EventType type, Action back)
    {
        base.Init(type, back);
        quest = QuestEventManager.Instance;
        quest.OnTasksChanged += OnTasksChanged;
        quest.CheckForIndicator();
        RefreshTime();
        Object.EverySecond(RefreshTime);
        PopulateEventScreen();
    }

    public void OpenMotd() => quest.ShowEventMotdIfPresent();

    /// <summary>
    /// The manager would otherwise go on calling a destroyed screen. The quest is still null if
    /// Init never ran.
    /// </summary>
    protected override void Destroyed() => quest?.OnTasksChanged -= OnTasksChanged;

    void RefreshTime() => eventTimer.Text = T("Event_Ends_In_time", quest.GetTimeLeftForEventAsFormattedString);

    void PopulateEventScreen()
    {
        eventProgress.Text = $"{T("QE001_QuestEvent_Task_Tab_Count")}  {quest.GetEventProgress}";
        taskCardScroll.Content.DestroyChildren();
        currentCard = null;
        shownMilestone = quest.milestone;
        if (shownMilestone is not { } current) return;
        foreach (var model in QuestEventManager.GetMilestoneData)
        {
            INode card;
            // With milestone 3 of 5 current, 1 and 2 are completed, 3 becomes the card, and 4 and
            // 5 are locked, or missed once the event has ended. A completed event is tested first,
            // so that the last milestone shows as completed too.
            if (quest.IsEventCompleted || model.Number < current.Number)
                card = taskCardScroll.CompletedMilestone(model);
            else if (model.Number == current.Number) card = currentCard = CurrentCard(current);
            else if (quest.IsEventEnded) card = taskCardScroll.MissedMilestone(model);
            else card = taskCardScroll.LockedMilestone(model);
            // The last milestone gets no line, as nothing follows it.
            if (model.Number < QuestEventManager.GetMilestoneCount) card.AddConnector();
        }
        SnapToCurrent();
    }

    QuestEventTaskCard CurrentCard(Milestone current)
    {
        var card = QuestEventTaskCard.Build(taskCardScroll, current, Skip);
        card.onTaskCardExpansion = SnapToCurrent;
        return card;
    }

    void SnapToCurrent()
    {
        // Rows just added, or a card just folded open, have no final size yet, and scrolling by
        // the old layout would miss the card.
        Layout.RebuildNow(taskCardScroll.Content.Box);
        if (currentCard != null) taskCardScroll.Scroll.Show(currentCard.Object, Surroundings);
    }

    void Skip(MilestoneTask task)
    {
        // It would pay for a task that he has not read.
        if (PointerInput.Primary.IsRepeated) return;
        // The order matters: an inactive event closes the screen and content that can't be played
        // reports a failure, both before an advert is started or coins are charged.
        if (!quest.IsEventActive) BackButtonClick();
        else if (!MilestoneManager.Instance.Content.IsPlayable) QuestEventManager.TellSkipFailed(isUnanswered: false);
        else if (quest.milestone!.SkipTypeOf(task) == SkipType.ADS) quest.OnSkipAdClicked(task);
        else quest.OnSkipCoinClicked(task).LogIfAnyErrors(Log<QuestEventScreen>.Instance, "on_quest_task_skip");
    }

    void OnTasksChanged()
    {
        offers.Renew();
        // Still the same milestone, so its card is refreshed in place, which leaves its folding
        // and the other rows alone. A new milestone changes the state of several rows, and the
        // list is built anew.
        if (quest.milestone == shownMilestone)
        {
            currentCard?.RefreshMilestoneCard();
            return;
        }
        PopulateEventScreen();
        if (IsRunning) quest.CheckForIndicator();
    }
}
