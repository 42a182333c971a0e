/*
 * Shows the drawing that won, its word and the rewards for it. Open passes answer, level ID and
 * rewards in the order that Takes checks and OnShowing reads. The rewards go to the top bar by
 * themselves after a short entrance, and HandOut then enables the button that closes the popup.
 * The picture is borrowed from AIManager, so it is let go when the popup is disabled.
 */
namespace Pictaro.Solo;

/// <summary>Celebrates a recognised drawing.</summary>
public sealed class SoloStarRewardPopup : Popup
{
    /// <summary>
    /// Differs from the object name given in Build; Open finds the popup by this one.
    /// </summary>
    public const string Id = "confetti";

    const float EntranceSeconds = 0.7f;
    const int LongWord = 13;

    readonly ShuffledTexts celebrationMessages = new("won", 15);

    TextGraphic CelebrationHeading = null!, Word = null!;
    CvImage DrawingImage = null!;
    RewardsMenu rewardsMenu = null!;
    GameMetaTopBarSoloMode TopBar = null!;
    PushButton CTA = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloStarRewardPopup", Tone.Jade, "", "cheer");
        var view = popup.Object.Add<SoloStarRewardPopup>();
        view.canAndroidBackClose = false;
        view.CelebrationHeading = popup.Title!;
        view.Word = popup.Group("Line").Sized(840, 132).Text("Word", "", TextSize.Display);
        var easel = popup.Panel("Easel", Theme.Field).Sized(840, 520);
        var sheet = easel.Group("Sheet").Sized(540, 480).Pin(Alignment.MiddleCenter);
        sheet.Add<Clip>().Radius = Theme.InnerRadius;
        view.DrawingImage = sheet.Image("Drawing", null, 540, 480);
        view.rewardsMenu = popup.RewardsMenu("Rewards");
        view.CTA = popup.Button("Next", T("Solo_Next"), clicked: view.OnNextButtonClicked);
        view.TopBar = GameMetaTopBarSoloMode.Build(popup.Object, CanvasRoot.Width - Theme.Margin, 32, hasCoins: true);
        return popup.Object;
    }

    public static Task Open(LevelData won, Dictionary<string, int> rewards) =>
        PopupManager.Instance.ShowAndWait(Id, won.Answer, won.ID, rewards);

    /// <summary>
    /// The patterns match the exact boxed type: an int in second place would not pass as a long.
    /// </summary>
    public override bool Takes(object?[] values) => values is [string, long, Dictionary<string, int>];

    protected override void OnShowing(object?[]? inData)
    {
        CelebrationHeading.Text = celebrationMessages.Next();
        Word.Text = inData is [string answer, ..] ? RoboTalk.InCapitals(answer) : "";
        // Spaces count as well: 12 characters still get size 125, 13 get 95.
        Word.Size = Word.Text.Length >= LongWord ? 95 : 125;
        // AIManager keeps ownership and disposes the sprite when it saves the next win, so it must
        // not be disposed here.
        DrawingImage.Sprite = AIManager.Instance.DrawTexture;
        var rewards = inData?.ElementAtOrDefault(2) as Dictionary<string, int> ?? [];
        rewardsMenu.ClearMenu();
        foreach (var (currency, amount) in rewards) rewardsMenu.AddRewardMenuItem(currency, amount);
        // Keeps the player from leaving before HandOut has passed on the rewards, 0.7 seconds
        // later.
        CTA.Interactable = false;
        Celebrate();
        Run(DelayRoutineManager.StartAfterDelay(EntranceSeconds, () => HandOut(rewards)));
        // Joins the rewards into one text, such as "coins:5;stars:1;" for two entries, and an
        // empty one for none.
        var summary = string.Concat(rewards.Select(reward => $"{reward.Key}:{reward.Value};"));
        CvTrackManager.Instance.LogCounter("vqm_reward_screen", 1, "star_reward_popup", clazz: "view",
            variety: summary);
    }

    /// <summary>The recogniser releases the picture with the next win.</summary>
    protected override void OnDisabled() => DrawingImage.Sprite = null;

    void HandOut(Dictionary<string, int> rewards)
    {
        TopBar.Collect(rewards, rewardsMenu, "vqm_drawing");
        CTA.Interactable = true;
    }

    void OnNextButtonClicked()
    {
        CvTrackManager.Instance.LogCounter("vqm_reward_screen", 1, "star_reward_popup", clazz: "close");
        Hide(true);
    }
}
