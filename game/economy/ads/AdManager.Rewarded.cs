using Corvane.Ads;

namespace Pictaro.Economy;

// A credit is handed over when it has been validated and its film has been closed, in whichever order that happens.
public sealed partial class AdManager
{
    const float SecondsToValidate = 20;

    Film? film;
    int rewardedAdReloadRetryCount;

    bool isRewardedAdShowing => film is { IsClosed: false };
    string RewardedSurface => film == null ? "" : Surface(film.Point);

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
        if (!isAllowed || IsFullScreenAdShowing || film is { IsAwaited: true }) return isRewardedAdShowing;
        StepBack(trackerSectorVal, trackerClassVal,
            ifNothingAppears: () => OnRewardedAdFailedToDisplay(this, EventArgs.Empty));
        film = new(point, onW2ECreditAvailable)
        {
            ShownBefore = ShownTimes.TryGetValue(GetCreditValidationSubAction(point), out var shown) ? shown : null,
        };
        UpdateLocalAdShownTimestamp(point);
        engine!.ShowRewardedAd(RewardedAdSlotName, RewardedSurface);
        return true;
    }

    void InitializeRewardedAd() => engine?.PrecacheRewardedAd(RewardedAdSlotName);

    void OnRewardedAdLoaded(object? sender, EventArgs args) => rewardedAdReloadRetryCount = 0;

    void OnRewardedAdDisplayed(object? sender, RewardedAdEventArgs args)
    {
        Stop(timeLimit);
        film?.ImpressionId = args.ImpressionId;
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
        if (film is not { IsClosed: false } closed) return;
        closed.IsClosed = true;
        ComeBack();
        ReloadRewardedAd();
        if (!args.DidReceiveCredit) TakeBackCooldown(closed);
        if (args.DidReceiveCredit && closed.Earned != null)
        {
            closed.IsAwaited = true;
            ShowSpinner();
            Limit(SecondsToValidate, GiveUpFilm);
        }
        FinishFilm();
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
        if (film is not { IsClosed: false } failed) return;
        film = null;
        ComeBack();
        TakeBackCooldown(failed);
        // Whoever asked was told that an ad shows, so it is up to us to say otherwise.
        PopupManager.Instance.Show(NoAdPopup);
    }

    void OnCreditAvailable(Credit announced)
    {
        if (FilmOf(announced.ImpressionId) is { } watched) watched.Credit = announced;
    }

    void OnCreditValidationSuccess(CreditSuccessEventArgs args)
    {
        if (FilmOf(args.ImpressionId) is not { } watched) return;
        watched.Credit?.NotifyGranted();
        watched.IsValid = true;
        FinishFilm();
    }

    void OnCreditValidationFailed(CreditFailureEventArgs args)
    {
        if (FilmOf(args.ImpressionId) is not { } watched) return;
        watched.IsValid = false;
        FinishFilm();
    }

    /// <summary>None when an answer comes so late that its film has been given up.</summary>
    Film? FilmOf(string? impressionId) => film?.ImpressionId == impressionId ? film : null;

    void FinishFilm()
    {
        if (film is { IsClosed: true, IsValid: true, Credit: { } credit } earned)
        {
            EndFilm();
            earned.Earned?.Invoke(credit);
        }
        else if (film is { IsAwaited: true, IsValid: false }) GiveUpFilm();
    }

    void GiveUpFilm()
    {
        TakeBackCooldown(film!);
        EndFilm();
        TellOfLostReward();
    }

    void EndFilm()
    {
        if (film is { IsAwaited: true }) Stop(timeLimit);
        film = null;
    }

    /// <summary>An ad that earned nothing can be tried again at once: the server knows of no pause either.</summary>
    static void TakeBackCooldown(Film failed)
    {
        if (failed.ShownBefore is { } before) ShownTimes[GetCreditValidationSubAction(failed.Point)] = before;
    }

    void ReloadRewardedAd()
    {
        if (rewardedAdReloadRetryCount >= MostReloads) return;
        rewardedAdReloadRetryCount++;
        engine?.DestroyRewardedAd(RewardedAdSlotName);
        InitializeRewardedAd();
    }

    /// <summary>A rewarded ad from the click until its reward is handed over.</summary>
    sealed class Film(AdSurfacingPoint point, Action<Credit>? earned)
    {
        public AdSurfacingPoint Point => point;

        /// <summary>What the player watches it for.</summary>
        public Action<Credit>? Earned => earned;

        /// <summary>When one was last watched there.</summary>
        public long? ShownBefore { get; init; }

        public string? ImpressionId { get; set; }
        public Credit? Credit { get; set; }

        /// <summary>None until the network has said so.</summary>
        public bool? IsValid { get; set; }

        public bool IsClosed { get; set; }

        /// <summary>The player has seen it to its end, and waits before the spinner.</summary>
        public bool IsAwaited { get; set; }
    }
}
