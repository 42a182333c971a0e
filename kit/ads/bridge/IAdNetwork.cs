namespace Corvane.Ads;

/// <summary>
/// All that is asked of an ad network. Nothing here fails: a missing handle, a missing text or a network that is not
/// initialised gives the empty handle, false or no text. What takes time is answered in a later frame, by a text to
/// the <see cref="NativeMessageReceiver"/>.
/// </summary>
public interface IAdNetwork
{
    // The session
    void Initialize();
    void StartAdsRunner(CvadeContext context, string? appId, int clientId, AdClientConfigOptions options);
    void StartStandInAdLoad();
    void PauseAdsRunner();
    void ResumeAdsRunner();
    bool StartedAdsRunner { get; }
    bool PausedAdsRunner { get; }
    void SetEnvironment(string? environment);
    void SetDefaultMediator(string? defaultMediator);
    string? Version { get; }
    AdImpressionDetails? GetLastBannerImpressionDetails();
    AdImpressionDetails? GetLastFullScreenImpressionDetails();
    void SetCvadeAppLoadId(long appLoadId);
    string? getAnonymousCvid();
    string? getPlayerId();
    bool LoggingEnabled { set; }
    bool MemoryLoggingEnabled { set; }
    bool MemoryThresholdEnabled { set; }

    /// <summary>Megabytes that must be free for an ad to be loaded or shown.</summary>
    long MemoryThreshold { set; }

    // Who is shown the ads
    NativeHandle CreateUserContext();
    /// <summary>Called on the collector's thread, as is <see cref="DestroyOVRAContext"/>.</summary>
    void DestroyUserContext(NativeHandle user);
    void SetAppNetworkUserId(NativeHandle user, string? userId);
    void SetPlayerId(NativeHandle user, string? playerId);
    void SetCvLiveId(NativeHandle user, string? id);
    void SetCvLiveToken(NativeHandle user, string? token);
    void SetFacebookId(NativeHandle user, string? id);
    void SetFacebookToken(NativeHandle user, string? token);
    void SetTolloId(NativeHandle user, string? id);
    void SetTolloToken(NativeHandle user, string? token);
    void SetUserAuthInfo(NativeHandle user, string? snId, string? snCvid, string? snAuthToken);
    void AddCustomTargetingParameter(NativeHandle user, TargetingParameter parameter);
    void RemoveCustomTargetingParameter(NativeHandle user, string? key);
    void RemoveAllCustomTargetingParameters(NativeHandle user);

    // The other contexts
    NativeHandle CreateOVRAContext();
    void DestroyOVRAContext(NativeHandle ovra);
    void AddAttributeOVRAContext(NativeHandle ovra, string? key, string? value);
    void RemoveAttributeOVRAContext(NativeHandle ovra, string? key);
    bool KeyExistsOVRAContext(NativeHandle ovra, string? key);
    NativeHandle CreateTelkContext(string? appBundle, string? config);
    NativeHandle CreateCvadeContext(UserContext user, TelkContext? telk = null, OVRAContext? ovra = null);

    // Options
    NativeHandle CreateClientConfigOptions();
    void SetDevelopmentModeEnabled(NativeHandle options, bool enabled);
    void SetBannerHiddenLoadEnabled(NativeHandle options, bool enabled);
    void SetStandInAdLoadEnabled(NativeHandle options, bool enabled);
    void SetAdaptiveRotateEnabled(NativeHandle options, bool enabled);
    void SetContinueLoadingEnabled(NativeHandle options, bool enabled);
    void SetTelkEnabled(NativeHandle options, bool enabled);
    void SetNetworksTestModeEnabled(NativeHandle options, bool enabled);

    // Banners; their frames are pixels from the top left
    NativeHandle CreateBannerAd(string? slotName, int maxAdWidth, int maxAdHeight);
    void SetBannerAdPosition(NativeHandle banner, int x, int y, int width, int height);
    void ShowBannerAd(NativeHandle banner);
    void HideBannerAd(NativeHandle banner);
    void DestroyBannerAd(NativeHandle banner);

    // Interstitials
    NativeHandle CreateInterstitialAd(string? slotName);
    void PrecacheInterstitialAd(NativeHandle ad);
    bool InterstitialAdIsAvailable(NativeHandle ad);
    void ShowInterstitialAd(NativeHandle ad, string? surfaceName = null);
    void DestroyInterstitialAd(NativeHandle ad);
    string? InterstitialAdOfferImageUrl(NativeHandle ad);

    // Prestitials
    NativeHandle CreatePrestitialAd(string? slotName);
    void PrecachePrestitialAd(NativeHandle ad);
    bool PrestitialAdIsAvailable(NativeHandle ad);
    void ShowPrestitialAdIfAvailable(NativeHandle ad);
    void DestroyPrestitialAd(NativeHandle ad);

    // Rewarded ads, the steps of offering them, and their credits
    NativeHandle CreateRewardedAd(string? slotName);
    void PrecacheRewardedAd(NativeHandle ad);
    bool RewardedAdIsAvailable(NativeHandle ad);
    void ShowRewardedAd(NativeHandle ad, string? surfaceName = null);
    void DestroyRewardedAd(NativeHandle ad);
    string? RewardedAdOfferImageUrl(NativeHandle ad);
    void DidPrompt(NativeHandle ad, string? surfaceName);
    void DidPromptAccept(NativeHandle ad, string? surfaceName);
    void DidSurface(NativeHandle ad, string? surfaceName);
    void DidSurfaceClick(NativeHandle ad, string? surfaceName);
    void DidNotOfferRewardedAd(NativeHandle ad);
    void ValidateCredit(string? impressionId);

    /// <summary>Harmless when it is called twice.</summary>
    void NotifyCreditGranted(string? impressionId);

    // Content that the game draws itself; a piece is known by its line item alone
    NativeHandle CreateCustomContentLoader();
    void LoadCustomContent(NativeHandle loader, string? adSlotName);
    void DestroyCustomContentLoader(NativeHandle loader);
    void DestroyCustomContent(NativeHandle loader, string lineItemId);
    void TrackDisplayedCustomContent(NativeHandle loader, string lineItemId);
    void TrackFailedToDisplayCustomContent(NativeHandle loader, string lineItemId, string? errorMessage);
    void HandleAndTrackClickedCustomContent(NativeHandle loader, string lineItemId, string? url);
    void TrackClickedCustomContent(NativeHandle loader, string lineItemId, string? url);

    // No system that the game runs on asks for leave to track
    bool CanRequestTrackingAuthorization() => false;
    void RequestTrackingAuthorization() { }
    ulong TrackingAuthorizationStatus() => 0;
}
