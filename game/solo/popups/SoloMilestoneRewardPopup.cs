/*
 * Pays out a milestone in one or two stages on the same popup. Open passes the rewards and returns
 * a task to wait on; OnShowing stores them in _rewards, from which OnCollectClicked sends them to
 * the top bar. After the flight the popup closes, or in free mode swaps the rewards for the frame,
 * which has its own claim button. RefreshMilestoneRewards decides which stage is visible. Both
 * click handlers disable their button first, so that a second click cannot pay the same stage
 * again.
 */
namespace Pictaro.Solo;

/// <summary>Hands out a prize, and after the last one the frame.</summary>
public sealed class SoloMilestoneRewardPopup : Popup
{
    public const string Id = "SoloMilestoneRewardPopup";

    const float FlightSeconds = 3, FrameSeconds = 2;

    TextGraphic milestoneText = null!;
    SoloMilestoneRewardsMenu milestoneRewardsMenu = null!;
    ProgressBar progressBar = null!;
    RewardsMenu rewardsMenu = null!;
    SceneObject frameField = null!;
    Portrait FrameFlyerAnchor = null!;
    PushButton collect = null!, claim = null!;
    GameMetaTopBarSoloMode TopBar = null!;
    Dictionary<string, int> _rewards = [];

    static SoloEventManager Solo => SoloEventManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup(Id, Tone.Jade, T("SoloMilestoneRewardPopup_title"), "cheer");
        var view = popup.Object.Add<SoloMilestoneRewardPopup>();
        // The back key must not close it, because rewards and frame are handed over in the click
        // handlers.
        view.canAndroidBackClose = false;
        view.milestoneText = popup.Paragraph("Text", "", TextSize.Head);
        view.milestoneRewardsMenu = SoloMilestoneRewardsMenu.Build(popup, 840, 220);
        view.progressBar = popup.ProgressBar("Bar", 0);
        view.rewardsMenu = popup.RewardsMenu("Rewards");
        view.frameField = popup.Panel("Frame", Theme.SunField).Sized(840, 280).Object;
        view.FrameFlyerAnchor = view.frameField.Portrait("Picture", 220, "avatar-robot").Pin(Alignment.MiddleCenter);
        view.collect = popup.Button("Collect", T("Collect"), clicked: view.OnCollectClicked);
        view.claim =
            popup.Button("ClaimFrame", T("SoloMilestoneRewardPopup_claim_frame"), clicked: view.OnClaimFrameClicked);
        view.TopBar = GameMetaTopBarSoloMode.Build(popup.Object, CanvasRoot.Width - Theme.Margin, 32, hasCoins: true,
            hasBombs: true);
        return popup.Object;
    }

    public static Task Open(Dictionary<string, int> rewards) => PopupManager.Instance.ShowAndWait(Id, rewards);

    public override bool Takes(object?[] values) => values is [Dictionary<string, int>];

    protected override void OnShowing(object?[]? inData)
    {
        // Missing or differently typed values give an empty set, so the popup still shows, with no
        // reward in its menu.
        _rewards = inData?.ElementAtOrDefault(0) as Dictionary<string, int> ?? [];
        // Without this, the entries of an earlier showing would stay beside the new ones.
        rewardsMenu.ClearMenu();
        foreach (var (currency, amount) in _rewards) rewardsMenu.AddRewardMenuItem(currency, amount);
        RefreshMilestoneRewards(showsFrame: false);
        Celebrate();
        Count("milestone_reward_popup", ConvertInvariant.ToString(PlayerManager.Instance.SoloStars), "view");
    }

    void RefreshMilestoneRewards(bool showsFrame)
    {
        rewardsMenu.Object.Active = collect.Object.Active = !showsFrame;
        frameField.Active = claim.Object.Active = showsFrame;
        // The handlers leave their buttons disabled, so both are enabled again here for the next
        // stage or showing.
        collect.Interactable = claim.Interactable = true;
        FrameFlyerAnchor.FrameName = SoloEventManager.SoloEventData.FrameIcon ?? "";
        milestoneRewardsMenu.Refresh();
        progressBar.Value = Solo.MilestoneProgress;
        milestoneText.Text = T("VQM001_MilestoneCongratsText", Solo.MilestonesAchieved);
        CvTrackManager.Instance.LogMilestone($"vqm_milestone_ {Solo.MilestonesAchieved}_complete", "");
    }

    void OnCollectClicked()
    {
        collect.Interactable = false;
        TopBar.Collect(_rewards, rewardsMenu, "vqm_milestone");
        // Collect stays disabled for these 3 seconds. Free mode is asked for after them, not at
        // the click.
        Run(DelayRoutineManager.StartAfterDelay(FlightSeconds, () =>
        {
            if (Solo.IsFreeModeActive) RefreshMilestoneRewards(showsFrame: true);
            else Close();
        }));
    }

    void OnClaimFrameClicked()
    {
        claim.Interactable = false;
        VFXManager.Instance.PlaySound("earn");
        var frame = SoloEventManager.SoloEventData.FrameIcon ?? "";
        var (start, end) = (FrameFlyerAnchor.Box.WorldPosition, TopBar.GetFlyerReference("frame"));
        // The grant is handed to the flyer as a callback and not called here. The flyer is given 3
        // seconds and the popup closes after 2, so the grant must not rely on the popup being
        // open.
        VFXManager.Instance.FlyerSprite(frame, 1, start, end, FlightSeconds, Solo.GrantFrameReward);
        Run(DelayRoutineManager.StartAfterDelay(FrameSeconds, () =>
        {
            Count("frame_equip");
            // Hides this popup before asking for the announcement, which is left out once the
            // event is completed.
            Close();
            if (!Solo.IsEventCompleted) Solo.ShowEventMotdIfPresent();
        }));
    }

    void Close()
    {
        Count("milestone_reward_popup", clazz: "close");
        Hide(true);
    }

    static void Count(string realm, string sector = "", string clazz = "") =>
        CvTrackManager.Instance.LogCounter("vqm_reward_screen", 1, realm, sector, clazz);
}
