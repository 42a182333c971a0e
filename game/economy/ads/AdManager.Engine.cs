/*
 * Starts the ad engine, tells it who plays, and routes its events to the banner, interstitial and
 * rewarded handlers of AdManager. StartEngine binds the handlers and then initialises the SDK;
 * when that reports success, OnMediatorSdkInitializationFinished creates the ads and shows a
 * banner that was asked for earlier. The player's identity is sent at the start and again whenever
 * the service client reports Ready. Bind and Unbind have to stay mirror images.
 */
using Corvane.Ads;

namespace Pictaro.Economy;

// The start of the ad engine, and which of its events goes where.
public sealed partial class AdManager
{
    void StartEngine()
    {
        // Comes before the fields are overwritten, while they still hold the engine and client of
        // an earlier start.
        Dispose();
        engine = CVADEManager.Provide();
        serviceClient = Game.Cvk.ServiceClient;
        HouseNetwork.Signer = new AdClaimService(serviceClient);
        // Binding precedes the initialisation below, so that even an SDK that finishes at once is
        // heard.
        Bind(engine);

        var experiments = new OVRAContext();
        experiments.AddAttribute("name", "PX");
        experiments.AddAttribute("version", GameConstants.Version);
        experiments.AddAttribute("vaelo_version", Engine.Version);
        var user = new UserContext { PlayerId = PlayerManager.Instance.Pid.ToString() };
        var clientId = (int)Game.Cvk.DeviceInfoBase.ClientId;
        engine.InitializeSDKWithCvadeContext(clientId, GameConstants.AppId, new(user, null, experiments));
        // Called directly for a session that is ready already; otherwise it returns without
        // effect, and the Ready event brings the identity later.
        setUserContext(this, EventArgs.Empty);
        serviceClient.Ready += setUserContext;
    }

    /// <summary>Says who plays. The token that would let anybody act as this player stays here.</summary>
    void setUserContext(object? sender, EventArgs args)
    {
        // Also guards against a Ready event that arrives when there is no engine or the session is
        // not usable yet.
        if (engine == null || serviceClient?.Session is not { Ready: true } session) return;
        engine.SetUserPlayerId(PlayerManager.Instance.Pid.ToString());
        engine.SetUserAuthInfo(ConvertInvariant.ToString((int)session.Snid), session.Cvid.ToString(), null);
        if (session.Snid == Snid.Facebook) engine.SetUserFacebook(session.Snuid.ToString(), null);
    }

    void OnMediatorSdkInitializationFinished(AdsRunner.SDK sdkName, string message)
    {
        // A start that was refused is reported in the same way.
        if (engine is not { IsInitialized: true }) return;
        // Set before anything else, because ShowBannerAd below would otherwise just note the
        // request once more.
        isMediatorSdkInitializationFinished = true;
        DoAdUnlockActionsIfApplicable();
        // The slot has to exist before the waiting request is served, since ShowBannerAd passes
        // over a banner that the engine does not have.
        InitializeBannerAd(BannerAdSlotName);
        InitializeInterstitialAd();
        InitializeRewardedAd();
        if (!isBannerAdShowCalledButNotShown) return;
        isBannerAdShowCalledButNotShown = false;
        ShowBannerAd();
    }

    void Bind(CVADEManager ads)
    {
        ads.OnSDKInitialized += OnMediatorSdkInitializationFinished;
        ads.OnBannerAdFailedToDisplay += OnBannerAdFailedToDisplay;
        // Too little memory is treated as a failed display, so the banner is hidden and its room
        // given back.
        ads.OnBannerAdFailedMemoryThreshold += OnBannerAdFailedToDisplay;
        ads.OnInterstitialAdLoaded += OnLoaded;
        ads.OnInterstitialAdDisplayed += OnDisplayed;
        ads.OnInterstitialAdClicked += OnClicked;
        ads.OnInterstitialAdDismissed += OnDismissed;
        ads.OnInterstitialAdSkipped += OnSkipped;
        ads.OnInterstitialAdFailedToDisplay += OnFailedToDisplay;
        ads.OnInterstitialAdFailedToLoad += OnFailedToLoad;
        // Too little memory takes the path of a failed load, and so uses up one of the limited
        // reloads.
        ads.OnInterstitialAdFailedMemoryThreshold += OnFailedToLoad;
        ads.OnRewardedAdLoaded += OnRewardedAdLoaded;
        ads.OnRewardedAdDisplayed += OnRewardedAdDisplayed;
        ads.OnRewardedAdClicked += OnRewardedAdClicked;
        ads.OnRewardedAdFailedToDisplay += OnRewardedAdFailedToDisplay;
        ads.OnRewardedAdFailedToLoad += OnRewardedAdFailedToLoad;
        ads.OnRewardedAdFailedMemoryThreshold += OnRewardedAdFailedToLoad;
        ads.OnRewardedAdDismissedWithResult += OnRewardedAdDismissed;
        // The verdict may come before or after the film is closed, so both handlers note it on the
        // film and leave the outcome to FinishFilm.
        ads.OnCreditValidationSuccess += OnCreditValidationSuccess;
        ads.OnCreditValidationFailure += OnCreditValidationFailed;
        // This event is static and outlives any engine: without the matching removal in Unbind it
        // would keep this manager alive and calling back.
        Credit.CreditAvailable += OnCreditAvailable;
    }

    /// <summary>
    /// Takes off what Bind put on, pair by pair. Removing a handler that is not there does nothing,
    /// so a forgotten or mismatched line raises no error; the handler simply stays, and runs twice
    /// if the same engine is bound again. A new event needs a line in both methods.
    /// </summary>
    void Unbind(CVADEManager ads)
    {
        ads.OnSDKInitialized -= OnMediatorSdkInitializationFinished;
        ads.OnBannerAdFailedToDisplay -= OnBannerAdFailedToDisplay;
        ads.OnBannerAdFailedMemoryThreshold -= OnBannerAdFailedToDisplay;
        ads.OnInterstitialAdLoaded -= OnLoaded;
        ads.OnInterstitialAdDisplayed -= OnDisplayed;
        ads.OnInterstitialAdClicked -= OnClicked;
        ads.OnInterstitialAdDismissed -= OnDismissed;
        ads.OnInterstitialAdSkipped -= OnSkipped;
        ads.OnInterstitialAdFailedToDisplay -= OnFailedToDisplay;
        ads.OnInterstitialAdFailedToLoad -= OnFailedToLoad;
        ads.OnInterstitialAdFailedMemoryThreshold -= OnFailedToLoad;
        ads.OnRewardedAdLoaded -= OnRewardedAdLoaded;
        ads.OnRewardedAdDisplayed -= OnRewardedAdDisplayed;
        ads.OnRewardedAdClicked -= OnRewardedAdClicked;
        ads.OnRewardedAdFailedToDisplay -= OnRewardedAdFailedToDisplay;
        ads.OnRewardedAdFailedToLoad -= OnRewardedAdFailedToLoad;
        ads.OnRewardedAdFailedMemoryThreshold -= OnRewardedAdFailedToLoad;
        ads.OnRewardedAdDismissedWithResult -= OnRewardedAdDismissed;
        ads.OnCreditValidationSuccess -= OnCreditValidationSuccess;
        ads.OnCreditValidationFailure -= OnCreditValidationFailed;
        Credit.CreditAvailable -= OnCreditAvailable;
    }
}
