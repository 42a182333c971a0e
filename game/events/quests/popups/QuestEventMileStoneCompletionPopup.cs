/*
 * Presents a completed milestone, with flags for the quest's stages, a filling bar and a menu of
 * rewards. Open passes the milestone in, Show stores it and fills texts and rewards, and OnShowing
 * builds the flags and starts the bar. Collect then sends the rewards flying to the player's
 * picture and closes the popup. No reward is granted here.
 */
namespace Pictaro.Events;

/// <summary>
/// Celebrates a milestone, and hands over what it has brought. That is in the wallet already, and the quest has gone on
/// to the next milestone.
/// </summary>
public sealed class QuestEventMileStoneCompletionPopup : EventMotdPopup
{
    public const string Id = "quest_event_milestone_completion";

    const float Width = 840, TagWidth = 140, TagHeight = 180;

    /// <summary>Seconds.</summary>
    const float FillDelay = 0.6f, FillTime = 1, FlightGap = 0.3f, FlightTime = 3, CloseDelay = 1.2f;

    /// <summary>
    /// The milestone being celebrated, given to Show. It can differ from the manager's current one,
    /// which has moved on, so the code below reads this field.
    /// </summary>
    Milestone completed = new();
    /// <summary>
    /// Filled in Show in the same order as the menu's items; the flight pairs the two by position.
    /// </summary>
    List<(string Key, int Amount)> rewards = [];
    TextGraphic titleText = null!, milestoneCompletionText = null!;
    SceneObject milestoneCompletionMenu = null!;
    Tag grandReward = null!;
    ProgressBar progressMilestoneSlider = null!;
    RewardsMenu rewardsMenu = null!;
    Portrait selfPic = null!;
    /// <summary>
    /// Set by the first press on Collect and cleared by Show, so that one showing starts one
    /// flight.
    /// </summary>
    bool hasFlyerStarted;

    /// <summary>The prize is his all the same, and this is told only once.</summary>
    public override bool IsOver => false;

    public static SceneObject Build(SceneObject parent)
    {
        var popup =
            parent.Popup("QuestMilestoneCompletionPopup", Tone.Tomato, T("QE001_TaskCongratsPopup_Title"), "cheer");
        var view = popup.Object.Add<QuestEventMileStoneCompletionPopup>();
        // The back key would close the popup without the collecting.
        view.canAndroidBackClose = false;
        view.titleText = popup.Title!;
        view.milestoneCompletionMenu = popup.Group("Flags").Sized(Width, TagHeight);
        view.progressMilestoneSlider = popup.ProgressBar("Bar", 0, Tone.Tomato);
        view.milestoneCompletionText = popup.Text("Ratio", "", bold: true);
        var prize = popup.Group("Prize").Sized(Width, 56);
        prize.Label("Title", T("QE001_TaskCongratsPopup_Rewards_Title"), TextSize.Text, align: Alignment.MiddleLeft);
        view.grandReward = prize.Tag("GrandReward", T("Quest_Grand_Reward"), Tone.Sun).Pin(Alignment.MiddleRight);
        view.rewardsMenu = popup.RewardsMenu("Rewards");
        popup.Button("Collect", T("QE001_TaskCongratsPopup_Collect_Button"), clicked: view.OnClickYes)
            .Object.Add<AudioButtonOverride>().audioId = "earn";
        view.selfPic = popup.Object.Portrait("Picture", 128, rim: true).At(Theme.Margin, 28);
        return popup.Object;
    }

    public static Task Open(EventType type, Milestone completed) =>
        PopupManager.Instance.ShowAndWait(Id, type.ToString(), completed);

    /// <summary>
    /// The same shape that Open passes: the event type as text, then the milestone.
    /// </summary>
    public override bool Takes(object?[] values) => values is [string, Milestone];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [_, Milestone given, ..]) completed = given;
        // Clears what an earlier showing may have left behind. The picture returns with the
        // flight, the grand reward tag when the bar arrives.
        hasFlyerStarted = selfPic.Object.Active = grandReward.Object.Active = false;
        titleText.Text = T("Quest_Event_Milestone_Completion", completed.Number);
        milestoneCompletionText.Text =
            T("Quest_Event_Milestone_Completion_Ratio", completed.Number, QuestEventManager.GetMilestoneCount);
        rewards = MilestoneManager.Instance.GetKeyValueRewards(completed);
        // The menu must hold this milestone's rewards only, or positions would no longer match the
        // list.
        rewardsMenu.ClearMenu();
        foreach (var (key, amount) in rewards) rewardsMenu.AddRewardMenuItem(key, amount);
        return base.Show(inData, callback);
    }

    public override void OnClickYes()
    {
        if (hasFlyerStarted) return;
        hasFlyerStarted = true;
        // Joins the rewards for the log, as in "Coins:50;Bombs:2;".
        var rewardString = string.Concat(rewards.Select(reward => $"{reward.Key}:{reward.Amount};"));
        CvTrackManager.Instance.LogCounter(
            "quests", 1, completed.milestoneId, "reward_dialog", "collect", rewardString);
        Run(FlyerRewardsAndClosePopup());
    }

    protected override void OnShowing(object?[]? inData)
    {
        Celebrate();
        var count = QuestEventManager.GetMilestoneCount;
        milestoneCompletionMenu.DestroyChildren();
        // First, middle and last milestone: 1, 3 and 5 of five, or 1, 2 and 4 of four, as the
        // division rounds down.
        int[] marked = [1, (count + 1) / 2, count];
        var flags = marked.Select((number, place) => (Number: number, Flag: AddTag(number, place))).ToList();
        // Starts where the previous milestone ended. Completing 3 of 5 moves the bar from 0.4 to
        // 0.6.
        progressMilestoneSlider.Value = (completed.Number - 1f) / count;
        progressMilestoneSlider.FillTo((float)completed.Number / count, FillTime).After(FillDelay).Then(() =>
        {
            // There may be no match, as for milestone 2 of 5, and then no flag changes. In a very
            // short quest numbers repeat, and several flags can match.
            foreach (var (_, flag) in flags.Where(tag => tag.Number == completed.Number))
            {
                flag.Sprite = Assets.Sprite("token-quest");
                VFXManager.Instance.Land(flag);
            }
            // The tag appears only for a reward that includes frame icons.
            grandReward.Object.Active = MilestoneManager.Instance.Content.GetRewardsFromId(completed.rewardId)
                .HasFrameIcons;
        });
        CvTrackManager.Instance.LogCounter("quests", 1, completed.milestoneId, "reward_dialog", "view");
    }

    /// <summary>The flag that has just been won gets its colours when the bar arrives.</summary>
    CvImage AddTag(int number, int place)
    {
        // Spreads the three tags over the width: places 0, 1 and 2 start at 0, 350 and 700.
        var tag = milestoneCompletionMenu.Group("Tag").At(place * (Width - TagWidth) / 2, 0, TagWidth, TagHeight);
        tag.Label("Label", T("Quests_Key")).At(0, 96, TagWidth, 36);
        tag.Text("Number", T("Quest_Event_Milestone_Id", number), TextSize.Head).At(0, 130, TagWidth, 50);
        // The milestone just completed starts pale as well, since only smaller numbers are
        // coloured here.
        return tag.Image("Flag", number < completed.Number ? "token-quest" : "token-quest-pale", 92, 92)
            .Pin(Alignment.UpperCenter);
    }

    IEnumerator<object?> FlyerRewardsAndClosePopup()
    {
        selfPic.Object.Active = true;
        selfPic.ShowPlayer(LambdaService.PlayerId);
        foreach (var (place, (key, amount)) in rewards.Index())
        {
            var item = rewardsMenu.Items[place];
            // Colors get no flight of their own, but still take their turn in the waiting below.
            if (key != nameof(TaskCurrencyType.Colors))
                VFXManager.Instance.FlyerSprite(RewardManager.GetValidSpriteKey(key), amount,
                    item.rewardImage.Box.WorldPosition, selfPic.Box.WorldPosition, FlightTime,
                    () => VFXManager.Instance.Land(selfPic), number: item.rewardText);
            // Rewards start one after another, FlightGap apart, without waiting for the one before
            // to land. The last is followed by the longer CloseDelay. With no rewards the loop is
            // skipped and the popup closes at once.
            yield return new WaitSeconds(place + 1 < rewards.Count ? FlightGap : CloseDelay);
        }
        Hide(false);
    }
}
