/*
 * Shows the reward for a finished tier of an art book category. Open hands an ArtBookResult to
 * PopupManager under Id; Takes tells whether the values fit, and Show copies them into fields and
 * fills the parts made by Build. The fields then serve the buttons, the tutorial and the counters
 * until the next Show replaces them. Whether the tier has a badge decides most of the look and how
 * closing is counted.
 */
namespace Pictaro.Economy;

/// <summary>
/// A step of a category is done. Where the turn has brought frames, the way to the profile is left to their popup.
/// </summary>
public sealed class ArtBookTierRewardPopup : Popup
{
    public const string Id = "artbook_tier_reward";

    /// <summary>
    /// Starts as an empty tier so that HasBadge and Count have something to read before the first
    /// Show.
    /// </summary>
    ArtBookCategoryTierMetaData tier = new();
    string categoryName = "";
    bool hasFrames;
    TextGraphic title = null!, categoryTitle = null!, subtitle = null!;
    Panel categoryIcon = null!;
    CvImage badgeImage = null!;
    RewardsMenu rewardsMenu = null!;
    PushButton collectCta = null!, acceptCta = null!;

    bool HasBadge => tier.Badge != "";

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ArtBookTierRewardPopup", Tone.Jade, T("artbook_tier_reward_prefix"), "cheer");
        var view = popup.Object.Add<ArtBookTierRewardPopup>();
        view.title = popup.Title!;
        var picture = popup.Group("Picture").Sized(840, 280);
        view.categoryIcon = picture.CategoryPad(240).Pin(Alignment.MiddleCenter);
        view.badgeImage = picture.Image("Badge", null, 280, 280);
        view.categoryTitle = popup.Label("CategoryName", "", TextSize.Text);
        view.subtitle = popup.Text("Subtitle", "", TextSize.Head);
        view.rewardsMenu = popup.RewardsMenu("Rewards");
        view.collectCta = popup.Button("Collect", T("Collect"), clicked: () => view.Hide(false));
        view.acceptCta =
            popup.Button("AcceptBadgeButton", T("My_Badges"), icon: "icon-badge", clicked: view.GoToProfileScreen);
        return popup.Object;
    }

    public static Task Open(ArtBookResult result) => PopupManager.Instance.ShowAndWait(Id, result);

    /// <summary>
    /// Accepts exactly one value, a result with a tier; a result that finished no tier is refused.
    /// </summary>
    public override bool Takes(object?[] values) => values is [ArtBookResult { Tier: not null }];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // With other values, or a category that is not known, the fields and texts stay untouched
        // and the base class alone handles the call.
        if (inData is not [ArtBookResult { Tier: { } completed } result]
            || ArtBookManager.Instance.GetCategoryById(result.CategoryId) is not { } category)
            return base.Show(inData, callback);
        tier = completed;
        categoryName = category.Name;
        hasFrames = result.FrameIcons.Count > 0;
        // When the tier was the last one, the title names the category itself, so the separate
        // line with its name is hidden below.
        title.Text = category.IsCompleted
            ? T("art_book_category_completion", category.Title)
            : T("artbook_tier_reward_prefix");
        categoryTitle.Text = category.Title;
        categoryTitle.Object.Active = !category.IsCompleted;
        subtitle.Text = T("art_book_tier_num_completed", tier.ID);
        // The pad of the category and the picture of the badge take turns in the same place.
        categoryIcon.UpdateStyling(category).Object.Active = !HasBadge;
        badgeImage.Sprite = UIManager.Instance.GetSprite(tier.Badge);
        badgeImage.Object.Active = acceptCta.Object.Active = HasBadge;
        // With a badge the way to the badges is the main button, so collecting steps back to the
        // pale tone.
        collectCta.Tone = HasBadge ? Tone.Pale : Tone.Jade;
        UpdateRewardsMenu();
        // Must come after the fields are set, since Count reads the tier and the name of the
        // category.
        Count("view");
        return base.Show(inData, callback);
    }

    public override void Hide(bool cancelled, object?[]? outData)
    {
        Count(HasBadge ? "dismiss" : "collect");
        base.Hide(cancelled, outData);
    }

    protected override void OnShowing(object?[]? inData)
    {
        Celebrate();
        // The tutorial is about badges and has nothing to point at without one.
        if (HasBadge) FTUEManager.Instance.ShowFTUE(ArtBookManager.BadgeTutorial);
    }

    /// <summary>
    /// The menu is reused from one Show to the next, so it is cleared first. Amounts of zero add no
    /// item, and a menu without items is hidden.
    /// </summary>
    void UpdateRewardsMenu()
    {
        rewardsMenu.ClearMenu();
        if (tier.Coins > 0) rewardsMenu.AddRewardMenuItem("Coins", tier.Coins, RewardType.ART_BOOK, !HasBadge);
        if (tier.Bombs > 0) rewardsMenu.AddRewardMenuItem("Bombs", tier.Bombs, RewardType.ART_BOOK, !HasBadge);
        rewardsMenu.Object.Active = rewardsMenu.Items.Count > 0;
    }

    void GoToProfileScreen()
    {
        // When frames came too, this popup just closes and their popup leads on to the profile.
        if (!hasFrames) ArtBookBlocks.GoToCollection(frames: false, categoryName);
        Count("accept");
        if (FTUEManager.Instance.IsFTUEActive(ArtBookManager.BadgeTutorial))
            CvTrackManager.Instance.LogMilestone("artmastery", "ftue_mastery_intro_badge_won");
        // Calls the base directly: the override above would count a "dismiss" on top of the
        // "accept".
        base.Hide(false, null);
    }

    /// <summary>
    /// The last value lists what was won: 50 coins, 2 bombs and a badge "x" give "c:50;b:2;x:1;",
    /// and without the badge "c:50;b:2;".
    /// </summary>
    void Count(string what) =>
        ArtBookBlocks.Count("tiercomplete", HasBadge ? "badgerewarddialog" : "rewarddialog", what,
        categoryName, $"c:{tier.Coins};b:{tier.Bombs};" + (HasBadge ? tier.Badge + ":1;" : ""));
}

/// <summary>Beside a badge it goes without its name.</summary>
public sealed class ArtBookRewardMenuItem : RewardMenuItem
{
    /// <summary>
    /// The base runs first, so the visibility and the wider text set here are what remains.
    /// </summary>
    public override void Init(string rewardKey, int value, bool hasNameToShow)
    {
        base.Init(rewardKey, value, hasNameToShow);
        rewardTitle.Object.Active = hasNameToShow;
        if (!hasNameToShow) rewardText.Object.Parent!.Fill(12, 0, 12, 0);
    }
}
