/*
 * Supplies the ad calls for the prestitial, interstitial and rewarded test pages. Each class
 * overrides the hooks of FullScreenAdPage for checking, creating, precaching, showing and
 * destroying, and passes SlotName to the matching call on Ads. Listen turns the manager's events
 * into messages through Tell. The interstitial and rewarded pages also fetch an image once their
 * ad has loaded, and the rewarded page keeps a label with the result of the credit check.
 */
namespace Corvane.Ads;

public sealed class CVADEUIPrestitialManager : FullScreenAdPage
{
    protected override bool Exists => Ads.IsPrestitialAdExists(SlotName);

    protected override void CreateAd() => Ads.CreatePrestitialAd(SlotName);
    protected override void PrecacheAd() => Ads.PrecachePrestitialAd(SlotName);
    protected override void ShowAd() => Ads.ShowPrestitialAd(SlotName);
    protected override void DestroyAd() => Ads.DestroyPrestitialAd(SlotName);

    /// <summary>
    /// No message here is marked for automation, unlike the load results of the two other kinds.
    /// </summary>
    protected override void Listen(CVADEManager ads)
    {
        ads.OnPrestitialAdClicked += (ad, _) => Tell(ad, "HandleAdClicked", "Ad clicked.");
        ads.OnPrestitialAdDismissed += (ad, _) => Tell(ad, "HandleAdDismissed", "Ad dismissed.");
        ads.OnPrestitialAdDisplayed += (ad, _) => Tell(ad, "HandleAdDisplayed", "Ad displayed.");
        ads.OnPrestitialAdFailedToDisplay += (ad, _) => Tell(ad, "HandleAdFailedToDisplay", "Ad failed to display.");
        ads.OnPrestitialAdFailedToLoad += (ad, _) => Tell(ad, "HandleAdFailedToLoad", "Ad failed to load.");
        ads.OnPrestitialAdLoaded += (ad, _) => Tell(ad, "HandleAdLoaded", "Ad loaded.");
        ads.OnPrestitialAdSkipped += (ad, _) => Tell(ad, "HandleAdSkipped", "Ad skipped.");
    }
}

public sealed class CVADEUIInterstitialManager : FullScreenAdPage
{
    const long PlaceholderAppLoadId = 123456789;

    protected override bool Exists => Ads.IsInterstitialAdExists(SlotName);

    protected override void CreateAd()
    {
        // Set ahead of the create call and again for each new ad, so the id is in place when the
        // interstitial is created.
        AdsRunner.SetCvadeAppLoadId(PlaceholderAppLoadId);
        Ads.CreateInterstitialAd(SlotName);
    }

    protected override void PrecacheAd() => Ads.PrecacheInterstitialAd(SlotName);
    /// <summary>
    /// Interstitials are shown for a named surface as well as a slot, and most of their messages
    /// give the surface that the event reports.
    /// </summary>
    protected override void ShowAd() => Ads.ShowInterstitialAd(SlotName, SurfaceName);
    protected override void DestroyAd() => Ads.DestroyInterstitialAd(SlotName);

    protected override void Listen(CVADEManager ads)
    {
        ads.OnInterstitialAdClicked += (ad, e) => Tell(ad, "HandleAdClicked", $"Ad clicked at surface {e.SurfaceName}");
        ads.OnInterstitialAdDismissed += (ad, e) =>
            Tell(ad, "HandleAdDismissed", $"Ad dismissed at surface {e.SurfaceName}");
        ads.OnInterstitialAdDisplayed += (ad, e) =>
            Tell(ad, "HandleAdDisplayed", $"Ad displayed at surface {e.SurfaceName}");
        ads.OnInterstitialAdFailedMemoryThreshold += (ad, e) => Tell(ad, "HandleAdFailedMemoryThreshold",
            $"Ad failed to display: low memory at '{e.Stage}' at surface {e.SurfaceName}");
        ads.OnInterstitialAdFailedToDisplay += (ad, e) =>
            Tell(ad, "HandleAdFailedToDisplay", $"Ad failed to display at surface {e.SurfaceName}");
        // Failure and success of loading are both marked for automation, so a script that waits
        // for the load gets a message in either case.
        ads.OnInterstitialAdFailedToLoad += (ad, _) =>
            Tell(ad, "HandleAdFailedToLoad", "Ad failed to load.", forAutomation: true);
        ads.OnInterstitialAdLoaded += HandleAdLoaded;
        ads.OnInterstitialAdSkipped += (ad, _) => Tell(ad, "HandleAdSkipped", "Ad skipped.");
    }

    void HandleAdLoaded(object? ad, EventArgs args)
    {
        // The result of Tell decides whether the image is fetched; on false nothing more happens.
        // The name comes from nameof, so renaming this method changes the reported name too.
        if (Tell(ad, nameof(HandleAdLoaded), "Ad Loaded.", forAutomation: true, logsMessage: false))
            Offer.Fetch(Ads.GetInterstitialImageURL(SlotName));
    }
}

public sealed class CVADEUIRewardedManager : FullScreenAdPage
{
    /// <summary>
    /// Internal, like Describe and LogFailure, so that other pages in the assembly can use the same
    /// wording.
    /// </summary>
    internal const string NoReward = "Reward: None";

    /// <summary>
    /// Holds NoReward from Fill on, then the last credit result for this slot, and NoReward again
    /// after Dispose.
    /// </summary>
    TextGraphic rewardLabel = null!;

    protected override bool Exists => Ads.IsRewardedAdExists(SlotName);

    public override void Dispose()
    {
        base.Dispose();
        rewardLabel.Text = NoReward;
    }

    /// <summary>Logs the reward without its signature, and gives its short form.</summary>
    internal static string Describe(AdPage page, CreditSuccessEventArgs reward)
    {
        // The page is passed in so that the log line begins with the type of the page that calls.
        // For a reward of type "coins" and value 5 the short form is "coins = 5".
        Logger.Info($"{page.GetType().Name} HandleCreditValidationSuccess current reward: {reward.RewardType}, "
            + $"{reward.RewardValue}; Validity: {reward.RewardValidity} "
            + $"at slotname: {reward.SlotName} surface:{reward.SurfaceName}");
        return $"{reward.RewardType} = {reward.RewardValue}";
    }

    internal static void LogFailure(AdPage page, CreditFailureEventArgs failure) => Logger.Info(
        $"{page.GetType().Name} HandleCreditValidationFailure "
        + $"failed with error[{failure.ErrorCode},{failure.ErrorMessage}");

    protected override void CreateAd() => Ads.CreateRewardedAd(SlotName);
    protected override void PrecacheAd() => Ads.PrecacheRewardedAd(SlotName);
    protected override void DestroyAd() => Ads.DestroyRewardedAd(SlotName);

    protected override void ShowAd()
    {
        // Accepting the prompt and clicking the surface are reported before the ad is shown. They
        // follow on the prompt and surface reports that HandleAdLoaded has made for the same slot
        // and surface name, so keep the two methods in step.
        Ads.DidPromptAcceptRewardedAd(SlotName, SurfaceName);
        Ads.DidSurfaceClickRewardedAd(SlotName, SurfaceName);
        Ads.ShowRewardedAd(SlotName, SurfaceName);
    }

    protected override void Fill(ScrollList page)
    {
        // The base fills the page first, so the reward line is added after the base's own lines.
        base.Fill(page);
        rewardLabel = page.Line("Reward", NoReward);
    }

    protected override void Listen(CVADEManager ads)
    {
        ads.OnRewardedAdClicked += (ad, e) => Tell(ad, "HandleAdClicked", $"Ad clicked. At surface: '{e.SurfaceName}'");
        ads.OnRewardedAdDismissedWithResult += (ad, e) => Tell(ad, "HandleAdDismissed",
            $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit. At surface: '{e.SurfaceName}'");
        ads.OnRewardedAdDisplayed += (ad, e) =>
            Tell(ad, "OnAdDisplayed", $"Ad displayed. At surface: '{e.SurfaceName}'");
        ads.OnRewardedAdFailedMemoryThreshold += (ad, e) => Tell(ad, "HandleAdFailedMemoryThreshold",
            $"Ad failed memory threshold: low memory at '{e.Stage}' at surface: '{e.SurfaceName}'");
        ads.OnRewardedAdFailedToDisplay += (ad, e) =>
            Tell(ad, "HandleAdFailedToDisplay", $"Ad failed to display. at surface: '{e.SurfaceName}'");
        ads.OnRewardedAdFailedToLoad += (ad, _) =>
            Tell(ad, "HandleAdFailedToLoad", "Ad failed to load.", forAutomation: true);
        ads.OnRewardedAdLoaded += HandleAdLoaded;
        // The two credit events hand over only their arguments and no ad, so their handlers
        // compare the slot name themselves through IsAbout.
        ads.OnCreditValidationFailure += HandleCreditValidationFailure;
        ads.OnCreditValidationSuccess += HandleCreditValidationSuccess;
    }

    void HandleAdLoaded(object? ad, EventArgs args)
    {
        // Leaves before any report when Tell gives false. Otherwise the prompt and the surface are
        // reported as soon as the ad has loaded, without a tap by the tester.
        if (!Tell(ad, nameof(HandleAdLoaded), "Ad loaded.", forAutomation: true, logsMessage: false)) return;
        Offer.Fetch(Ads.GetRewardedAdImageURL(SlotName));
        Ads.DidPromptRewardedAd(SlotName, SurfaceName);
        Ads.DidSurfaceRewardedAd(SlotName, SurfaceName);
    }

    void HandleCreditValidationSuccess(CreditSuccessEventArgs reward)
    {
        // Credit results for other slots must not reach this page's label or raise a message from
        // it.
        if (!IsAbout(reward.SlotName)) return;
        var text = Describe(this, reward);
        TellOfValidation(reward, "Success: " + text);
        rewardLabel.Text = "Reward: " + text;
    }

    void HandleCreditValidationFailure(CreditFailureEventArgs failure)
    {
        if (!IsAbout(failure.SlotName)) return;
        LogFailure(this, failure);
        // Set before the message is built, because the message reads the label back. Code 7 with
        // the text "expired" gives the label "7 - expired" and the outcome "Failed: 7 - expired".
        rewardLabel.Text = $"{failure.ErrorCode} - {failure.ErrorMessage}";
        TellOfValidation(failure, "Failed: " + rewardLabel.Text);
    }

    /// <summary>
    /// Goes straight to Commons and does no slot check of its own, so callers must have made it.
    /// The automation setting decides between dialog and toast.
    /// </summary>
    static void TellOfValidation(CreditEventArgs credit, string outcome) => Commons.ShowDebugUI(
        Commons.GetAutomationUIType(),
        $"Credit Validation adSlot {credit.SlotName} for surface {credit.SurfaceName} {outcome}");
}
