using Corvane.Ads;

namespace Pictaro.Economy;

// A credit is handed over when it has been validated and its ad has been closed, in whichever order that happens.
public sealed partial class AdManager
{
    enum RewardedAdCreditValidationState { NONE, FAILED, SUCCESS, AD_DISMISSED }

    const float SecondsToValidate = 20;

    RewardedAdCreditValidationState validationState;
    AdSurfacingPoint persistedRewardedAdSurfacingPoint;
    Action<Credit>? onW2ECreditAvailable;
    Credit? credit;
    long? shownBefore;
    int rewardedAdReloadRetryCount;
    bool isRewardedAdShowing, isAwaitingValidation;

    string RewardedSurface => Surface(persistedRewardedAdSurfacingPoint);

    public bool IsRewardedAdAvailable() => engine?.GetRewardedAd(RewardedAdSlotName)?.Available == true;

    /// <summary>
    /// True when a rewarded ad shows. The action runs only for an ad that was watched to its end, with the spinner
    /// open; <see cref="Redeem"/> takes it from there.
    /// </summary>
    public bool ShowRewardedAdIfApplicable(
        AdSurfacingPoint point, Action<Credit>? onW2ECreditAvailable,
        string trackerSectorVal, string trackerClassVal = "")
    {
        var isAllowed =
            IsRewardedAdAvailable() && (point == AdSurfacingPoint.DEBUG_MENU || IsAdSurfacingAllowed(point));
        if (!isAllowed || IsFullScreenAdShowing || isAwaitingValidation) return isRewardedAdShowing;
        StepBack(trackerSectorVal, trackerClassVal,
            ifNothingAppears: () => OnRewardedAdFailedToDisplay(this, EventArgs.Empty));
        EndWatch();
        this.onW2ECreditAvailable = onW2ECreditAvailable;
        persistedRewardedAdSurfacingPoint = point;
        shownBefore = ShownTimes.TryGetValue(GetCreditValidationSubAction(point), out var shown) ? shown : null;
        UpdateLocalAdShownTimestamp(point);
        engine!.ShowRewardedAd(RewardedAdSlotName, RewardedSurface);
        return isRewardedAdShowing = true;
    }

    void InitializeRewardedAd() => engine?.PrecacheRewardedAd(RewardedAdSlotName);

    void OnRewardedAdLoaded(object? sender, EventArgs args) => rewardedAdReloadRetryCount = 0;

    void OnRewardedAdDisplayed(object? sender, EventArgs args)
    {
        Stop(timeLimit);
        engine?.DidSurfaceRewardedAd(RewardedAdSlotName, RewardedSurface);
        engine?.DidPromptRewardedAd(RewardedAdSlotName, RewardedSurface);
        Count("w2e_ads", trackerSectorVal, trackerClassVal, "ad_display", "success");
    }

    void OnRewardedAdClicked(object? sender, RewardedAdEventArgs args)
    {
        engine?.DidSurfaceClickRewardedAd(RewardedAdSlotName, RewardedSurface);
        Count("w2e_ads", trackerSectorVal, trackerClassVal, "ad_click", args.ImpressionId ?? "");
    }

    void OnRewardedAdDismissed(object? sender, RewardedAdEventArgs args)
    {
        if (!isRewardedAdShowing) return;
        isRewardedAdShowing = false;
        ComeBack();
        ReloadRewardedAd();
        var validation = validationState;
        validationState = RewardedAdCreditValidationState.AD_DISMISSED;
        if (!args.DidReceiveCredit || onW2ECreditAvailable == null) return;

        isAwaitingValidation = true;
        PopupManager.Instance.Show(Spinner, [T("LoadingIndicatorPopup_Processing")]);
        if (validation == RewardedAdCreditValidationState.SUCCESS && credit != null) HandOver(credit);
        else if (validation == RewardedAdCreditValidationState.FAILED) GiveUpWatch();
        else Limit(SecondsToValidate, GiveUpWatch);
    }

    void OnRewardedAdFailedToDisplay(object? sender, EventArgs args)
    {
        Count("w2e_ads", trackerSectorVal, trackerClassVal, "ad_display", "fail");
        OnRewardedAdFailedToLoad(sender, args);
    }

    void OnRewardedAdFailedToLoad(object? sender, EventArgs args)
    {
        engine?.DidNotOfferAdRewardedAd(RewardedAdSlotName);
        ReloadRewardedAd();
        if (!isRewardedAdShowing) return;
        isRewardedAdShowing = false;
        ComeBack();
        EndWatch();
        TakeBackCooldown();
        // Whoever asked was told that an ad shows, so it is up to us to say otherwise.
        PopupManager.Instance.Show(NoAdPopup);
    }

    void OnCreditAvailable(Credit announced) => credit = announced;

    void OnCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        credit?.NotifyGranted();
        if (credit != null && validationState == RewardedAdCreditValidationState.AD_DISMISSED) HandOver(credit);
        else validationState = RewardedAdCreditValidationState.SUCCESS;
    }

    void OnCreditValidationFailed(CreditFailureEventArgs args)
    {
        validationState = RewardedAdCreditValidationState.FAILED;
        if (isAwaitingValidation) GiveUpWatch();
    }

    void HandOver(Credit earned)
    {
        var action = onW2ECreditAvailable;
        if (isAwaitingValidation) Stop(timeLimit);
        EndWatch();
        action?.Invoke(earned);
    }

    void GiveUpWatch()
    {
        Stop(timeLimit);
        EndWatch();
        TakeBackCooldown();
        TellOfLostReward();
    }

    void EndWatch()
    {
        onW2ECreditAvailable = null;
        credit = null;
        isAwaitingValidation = false;
        validationState = RewardedAdCreditValidationState.NONE;
    }

    /// <summary>An ad that failed through no fault of the player can be tried again at once.</summary>
    void TakeBackCooldown()
    {
        if (shownBefore is { } before)
            ShownTimes[GetCreditValidationSubAction(persistedRewardedAdSurfacingPoint)] = before;
    }

    void ReloadRewardedAd()
    {
        if (rewardedAdReloadRetryCount >= MostReloads) return;
        rewardedAdReloadRetryCount++;
        engine?.DestroyRewardedAd(RewardedAdSlotName);
        InitializeRewardedAd();
    }
}
