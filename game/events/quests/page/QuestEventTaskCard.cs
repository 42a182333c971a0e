/*
 * Shows a milestone with its tasks, count and prizes, in a popup or on the quest screen. Whether a
 * skip action is given decides between the two: without one, the head can't be pressed, there is
 * no arrow and tasks are only named. Build creates the parts, fills them through
 * RefreshMilestoneCard and opens the card. After that, a press on the head folds it, and the owner
 * calls RefreshMilestoneCard when tasks change.
 */
namespace Pictaro.Events;

/// <summary>The current milestone with its tasks and its prize. On the screen it can be folded up.</summary>
public sealed class QuestEventTaskCard : Component
{
    /// <summary>
    /// Also the spacing of the screen's list and the length of the connector, which must agree for
    /// the line to reach the next card.
    /// </summary>
    public const float Gap = 20;

    const float HeadHeight = 140, Side = 20, TextLeft = 132;

    Milestone milestone = null!;
    Action<MilestoneTask>? skip;
    TextGraphic progressCount = null!;
    /// <summary>
    /// Null in a popup, where nothing can be folded.
    /// </summary>
    CvImage? arrow;
    Column questEventTaskMenu = null!;
    /// <summary>
    /// The bar that stands in for the tasks while they are folded away. Whether it is active is the
    /// card's only record of being folded.
    /// </summary>
    SceneObject taskInProgress = null!;
    ProgressBar taskInProgressSlider = null!;

    /// <summary>
    /// Runs on each opening by the player. The one inside Build comes too early for it, since the
    /// owner can set it only afterwards.
    /// </summary>
    public Action? onTaskCardExpansion { get; set; }

    /// <param name="skip">None in a popup, where the tasks are only named and nothing can be pressed.</param>
    public static QuestEventTaskCard Build(INode parent, Milestone milestone, Action<MilestoneTask>? skip)
    {
        var column = parent.Column("CurrentMilestone", 16, new(0, 0, 0, 12));
        var ground = column.Object.Add<Panel>();
        (ground.Color, ground.Radius) = (skip == null ? Theme.SunField : Theme.White, Theme.CardRadius);
        var card = column.Object.Add<QuestEventTaskCard>();
        card.milestone = milestone;
        card.skip = skip;
        // Needs milestone and skip, which it reads, and must come before RefreshMilestoneCard,
        // which writes to the count created here.
        card.BuildHead(column);
        card.questEventTaskMenu = column.Column("Tasks", 14, new(Side, Side, 0, 0));
        card.taskInProgress = column.Group("Folded").Sized(1008, 44);
        card.taskInProgressSlider = card.taskInProgress.ProgressBar("Bar", 0, Tone.Tomato)
            .Fill(2 * Side, 8, 2 * Side, 0);
        var prize = column.Group("Prize").Sized(1008, 76);
        prize.Text("Label", T("Prize"), align: Alignment.MiddleLeft, bold: true).Fill(2 * Side + 4, 0, 520, 0);
        prize.Prizes(MilestoneManager.Instance.GetKeyValueRewards(milestone));
        card.RefreshMilestoneCard();
        card.OnTaskDropdownClicked();
        return card;
    }

    public void RefreshMilestoneCard()
    {
        // The rows are rebuilt from scratch, so a task that has just been completed or skipped
        // changes its bar and action together. Folding isn't touched.
        questEventTaskMenu.Object.DestroyChildren();
        foreach (var task in milestone.milestoneTasks)
        {
            if (skip == null) QuestEventTask.BuildForPopup(questEventTaskMenu, task);
            else QuestEventTask.Build(questEventTaskMenu, task, milestone.SkipTypeOf(task), () => skip(task));
        }
        var (done, total) = (milestone.GetMilestoneProgress, milestone.milestoneTasks.Count);
        progressCount.Text = T("Tasks_Completion_Rate", done, total);
        // Kept up to date while hidden as well, so folding has nothing to compute. With 2 of 3
        // tasks done it stands at about 0.67.
        taskInProgressSlider.Value = (float)done / total;
    }

    public void OnTaskDropdownClicked()
    {
        Unfold(true);
        onTaskCardExpansion?.Invoke();
        // Logged on every opening, including the one from Build.
        CvTrackManager.Instance.LogCounter("quests", 1, "questline", "", "view", milestone.milestoneId);
    }

    public void OnTaskContractClicked() => Unfold(false);

    void BuildHead(Column column)
    {
        INode head = skip == null
            ? column.Panel("Head", Tone.Sun.Face, Theme.CardRadius).Sized(840, HeadHeight - Theme.SmallEdge)
            : column.CardButton("Head", Tone.Sun, 1008, HeadHeight, Theme.SmallEdge, Theme.CardRadius, OnHeadClicked);
        head.Panel("Pad", Theme.White, Theme.InnerRadius).At(Side, Side, 92, 92).Image("Flag", "token-quest", 68, 68);
        head.Text("Title", T("QuestIndicator_Title", milestone.Number), TextSize.Head, Theme.Ink, Alignment.MiddleLeft)
            .At(TextLeft, 18, 540, 56);
        head.Label("Subtitle", T("QE001_TaskCard_Detailed_TaskActive_Expanded_Subtitle"), TextSize.Label, Theme.Ink,
            Alignment.MiddleLeft).At(TextLeft, 76, 540, 40);
        // On the screen the count moves left to make room for the arrow: that takes 32 + 48 = 80
        // from the right edge, and the count ends at 104.
        progressCount = head.Text("Count", "", TextSize.Head, Theme.Ink, Alignment.MiddleRight)
            .Sized(120, 56).Pin(Alignment.MiddleRight, skip == null ? -32 : -104);
        if (skip != null) arrow = head.Icon("Arrow", "icon-down", 48).Pin(Alignment.MiddleRight, -32);
    }

    void OnHeadClicked()
    {
        // An active bar means that the card is folded, so the press opens it.
        if (taskInProgress.Active) OnTaskDropdownClicked();
        else OnTaskContractClicked();
    }

    /// <summary>
    /// Tasks and bar are switched in opposite directions, so exactly one of them is shown.
    /// </summary>
    void Unfold(bool isOpen)
    {
        questEventTaskMenu.Object.Active = isOpen;
        taskInProgress.Active = !isOpen;
        arrow?.Box.Rotation = isOpen ? 180 : 0;
    }
}
