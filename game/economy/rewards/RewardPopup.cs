/*
 * Shows a gift with a header, a text, the rewards and a button to collect them. Build and
 * LevelUpRewardPopup each lay out their own upper part and let Complete add what they share. Open
 * hands over two dictionaries, which Show reads by their position through RewardsIn and TextsIn to
 * fill the view before it passes on to Popup.
 */
namespace Pictaro.Economy;

/// <summary>
/// Shows a gift: the amounts by reward, and the keys of its texts by "header", "body" and "cta". An "extraHeaderText"
/// is added to the header as it is.
/// </summary>
public class RewardPopup : Popup
{
    public const string Id = "RewardPopup";

    TextGraphic headerText = null!, bodyText = null!;
    PushButton ctaText = null!;

    protected RewardsMenu rewardsMenu { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("RewardPopup", Tone.Jade, T("Reward_Title"), "cheer");
        popup.Image("Gift", "token-gift", 280, 280);
        return Complete<RewardPopup>(popup).Object;
    }

    /// <summary>Adds what all gifts have below their picture.</summary>
    protected static TPopup Complete<TPopup>(PopupBox popup) where TPopup : RewardPopup, new()
    {
        var view = popup.Object.Add<TPopup>();
        // The button is then the way out that Complete provides, and it reports the popup as not
        // cancelled.
        view.canAndroidBackClose = false;
        view.headerText = popup.Title!;
        view.bodyText = popup.Paragraph("Text", "");
        view.rewardsMenu = popup.RewardsMenu("Rewards");
        view.ctaText = popup.Button("Collect", T("Reward_Cta"), clicked: () => view.Hide(false));
        view.ctaText.Object.Add<AudioButtonOverride>().audioId = "earn";
        return view;
    }

    public static void Open(IReadOnlyDictionary<string, int> rewards, IReadOnlyDictionary<string, string> texts) =>
        PopupManager.Instance.Show(Id, [rewards, texts]);

    /// <summary>
    /// Exactly two values in this order, neither of them null. Show itself is more lenient and
    /// takes a missing or unfitting value as an empty dictionary.
    /// </summary>
    public override bool Takes(object?[] values) =>
        values is [IReadOnlyDictionary<string, int>, IReadOnlyDictionary<string, string>];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // The view can be shown repeatedly. Without this the rewards of the last gift would stand
        // beside the new ones.
        rewardsMenu.ClearMenu();
        foreach (var (key, amount) in RewardsIn(inData)) rewardsMenu.AddRewardMenuItem(key, amount);
        // The keys are treated differently when they are missing: "header" and "cta" leave the
        // text that is there, while "body" empties and hides the paragraph.
        var texts = TextsIn(inData);
        if (texts.TryGetValue("header", out var header))
            headerText.Text = T(header) + texts.GetValueOrDefault("extraHeaderText");
        bodyText.Text = texts.TryGetValue("body", out var body) ? T(body) : "";
        // The lookup above leaves body null when the key is missing, so the paragraph is switched
        // on again for the next gift that has one.
        bodyText.Object.Active = body != null;
        if (texts.TryGetValue("cta", out var cta)) ctaText.Text = T(cta);
        return base.Show(inData, callback);
    }

    protected override void OnShowing(object?[]? inData) => Celebrate();

    /// <summary>
    /// Open to derived classes, so that they can read the rewards before the base has filled the
    /// menu. The result is never null.
    /// </summary>
    protected static IReadOnlyDictionary<string, int> RewardsIn(object?[]? inData) =>
        inData?.ElementAtOrDefault(0) as IReadOnlyDictionary<string, int> ?? new Dictionary<string, int>();

    static IReadOnlyDictionary<string, string> TextsIn(object?[]? inData) =>
        inData?.ElementAtOrDefault(1) as IReadOnlyDictionary<string, string> ?? new Dictionary<string, string>();
}
