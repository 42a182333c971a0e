/*
 * Keeps interstitial, prestitial and rewarded ads by slot name and repeats their events as events
 * of the manager. Each kind has its own table, and the three run alike: precaching and showing go
 * through an IfNotExists method, which hands the table a Create method, and that one adds an ad
 * that has passed through Relayed. Looking up, reporting and destroying work only on what the
 * table already holds. The tables are static while the events belong to one manager, so
 * DestroyAllSlots empties the tables at each start and when the manager goes.
 */
namespace Corvane.Ads;

// The three kinds of slot that take the whole window.
public sealed partial class CVADEManager
{
    /// <summary>
    /// Static, so a slot is not tied to one manager object: it remains until its Destroy method or
    /// DestroyAllSlots takes it.
    /// </summary>
    static readonly SlotTable<InterstitialAd> InterstitialAds = new("Interstitial Ad: null or empty Ad Slot.");
    static readonly SlotTable<PrestitialAd> PrestitialAds = new("Prestitial Ad: null or empty Ad Slot.");
    static readonly SlotTable<RewardedAd> RewardedAds =
        new("CVADE: method=CreateRewardedAdIfNotExists msg=Rewarded Ad: null or empty Ad Slot.");

    /// <summary>
    /// Raised only through the handlers that Relayed attaches. An event added here stays silent
    /// until Relayed passes it on.
    /// </summary>
    public event EventHandler? OnInterstitialAdLoaded, OnInterstitialAdFailedToLoad, OnInterstitialAdSkipped;
    public event EventHandler<InterstitialAdEventArgs>?
        OnInterstitialAdDisplayed, OnInterstitialAdClicked, OnInterstitialAdDismissed,
        OnInterstitialAdFailedToDisplay, OnInterstitialAdFailedMemoryThreshold;

    /// <summary>
    /// Nothing is relayed about the memory threshold for this kind, unlike for the other two.
    /// </summary>
    public event EventHandler?
        OnPrestitialAdLoaded, OnPrestitialAdFailedToLoad, OnPrestitialAdSkipped,
        OnPrestitialAdDisplayed, OnPrestitialAdClicked, OnPrestitialAdDismissed, OnPrestitialAdFailedToDisplay;

    /// <summary>
    /// The one rewarded event with plain arguments; the others bring RewardedAdEventArgs.
    /// </summary>
    public event EventHandler? OnRewardedAdFailedToLoad;
    public event EventHandler<RewardedAdEventArgs>?
        OnRewardedAdLoaded, OnRewardedAdDisplayed, OnRewardedAdClicked, OnRewardedAdDismissedWithResult,
        OnRewardedAdFailedToDisplay, OnRewardedAdFailedMemoryThreshold;

    public bool IsInterstitialAdExists(string? slot) => InterstitialAds[slot] != null;
    public InterstitialAd? GetInterstitialAd(string? slot) => InterstitialAds[slot];
    /// <summary>
    /// GetOrCreate gets CreateInterstitialAd as the way to fill an empty slot. The result can still
    /// be null, as nothing is created without a name, so callers test it.
    /// </summary>
    public InterstitialAd? CreateInterstitialAdIfNotExists(string? slot) =>
        InterstitialAds.GetOrCreate(slot, CreateInterstitialAd);
    public void DestroyInterstitialAd(string? slot) => InterstitialAds.Destroy(slot);
    public string? GetInterstitialImageURL(string? slot) => InterstitialAds[slot]?.OfferImageUrl;

    /// <summary>
    /// The ad is made inside the callback given to Add, once IsNamed has let the name through.
    /// Relayed attaches its handlers before the table gets the ad, so nothing that happens to it
    /// from then on goes unheard.
    /// </summary>
    public void CreateInterstitialAd(string? slot)
    {
        if (InterstitialAds.IsNamed(slot, "CreateInterstitialAd: null or empty Ad Slot."))
            InterstitialAds.Add(slot, name => Relayed(new InterstitialAd(name)));
    }

    /// <summary>
    /// The log line says that the request was made, not that an ad arrived. The outcome comes
    /// through OnInterstitialAdLoaded or OnInterstitialAdFailedToLoad.
    /// </summary>
    public void PrecacheInterstitialAd(string? slot)
    {
        if (CreateInterstitialAdIfNotExists(slot) is not { } ad) return;
        ad.Precache();
        Logger.Info($"Interstitial Ad for {slot}  Precache called");
    }

    /// <summary>
    /// Needs no earlier create or precache call, as a missing ad is created first. A surfaceName
    /// that is left out is passed on as null.
    /// </summary>
    public void ShowInterstitialAd(string? slot, string? surfaceName = null)
    {
        if (CreateInterstitialAdIfNotExists(slot) is not { } ad) return;
        ad.Show(surfaceName);
        Logger.Info($"Interstitial Ad for {slot} surfaceName: {surfaceName} show called");
    }

    public bool IsPrestitialAdExists(string? slot) => PrestitialAds[slot] != null;
    public PrestitialAd? GetPrestitialAd(string? slot) => PrestitialAds[slot];
    public PrestitialAd? CreatePrestitialAdIfNotExists(string? slot) =>
        PrestitialAds.GetOrCreate(slot, CreatePrestitialAd);
    public void DestroyPrestitialAd(string? slot) => PrestitialAds.Destroy(slot);
    public void PrecachePrestitialAd(string? slot) => CreatePrestitialAdIfNotExists(slot)?.Precache();
    /// <summary>
    /// Without a name there is no ad, and the call is skipped. Unlike the other two kinds, this one
    /// takes no surface and logs nothing here.
    /// </summary>
    public void ShowPrestitialAd(string? slot) => CreatePrestitialAdIfNotExists(slot)?.Show();

    public void CreatePrestitialAd(string? slot)
    {
        if (PrestitialAds.IsNamed(slot, "CreatePrestitialAd: null or empty Ad Slot."))
            PrestitialAds.Add(slot, name => Relayed(new PrestitialAd(name)));
    }

    public bool IsRewardedAdExists(string? slot) => RewardedAds[slot] != null;
    public RewardedAd? GetRewardedAd(string? slot) => RewardedAds[slot];
    public RewardedAd? CreateRewardedAdIfNotExists(string? slot) => RewardedAds.GetOrCreate(slot, CreateRewardedAd);
    public void DestroyRewardedAd(string? slot) => RewardedAds.Destroy(slot);
    /// <summary>
    /// Gives the name straight to Add, while the other two kinds ask IsNamed first with a message
    /// of their own.
    /// </summary>
    public void CreateRewardedAd(string? slot) => RewardedAds.Add(slot, name => Relayed(new RewardedAd(name)));
    public string? GetRewardedAdImageURL(string? slot) => RewardedAds[slot]?.OfferImageUrl;
    /// <summary>
    /// This report and those below reach only an ad that exists. For an unknown slot they do
    /// nothing and create nothing, so the ad has to be created or precached before its prompts are
    /// reported.
    /// </summary>
    public void DidPromptRewardedAd(string? slot, string? surface) => RewardedAds[slot]?.DidPrompt(surface);
    public void DidPromptAcceptRewardedAd(string? slot, string? surface) => RewardedAds[slot]?.DidPromptAccept(surface);
    public void DidSurfaceRewardedAd(string? slot, string? surface) => RewardedAds[slot]?.DidSurface(surface);
    public void DidSurfaceClickRewardedAd(string? slot, string? surface) => RewardedAds[slot]?.DidSurfaceClick(surface);
    public void DidNotOfferAdRewardedAd(string? slot) => RewardedAds[slot]?.DidNotOfferAd();

    /// <summary>
    /// Logged with Credit.Note, as the validation of credits is, and not with Logger like the
    /// interstitial ads.
    /// </summary>
    public void PrecacheRewardedAd(string? slot)
    {
        if (CreateRewardedAdIfNotExists(slot) is not { } ad) return;
        ad.Precache();
        Credit.Note($"Rewarded Ad for {slot} Precache called");
    }

    /// <summary>
    /// Showing grants nothing by itself: a reward is announced by OnCreditValidationSuccess, after
    /// a credit has been validated.
    /// </summary>
    public void ShowRewardedAd(string? slot, string? surfaceName = null)
    {
        if (CreateRewardedAdIfNotExists(slot) is not { } ad) return;
        ad.Show(surfaceName);
        Credit.Note($"Rewarded Ad for {slot} surfaceName: {surfaceName} show called");
    }

    /// <summary>
    /// Each lambda looks up the manager's event at the moment it is raised, so listeners that
    /// subscribe after the ad was created are heard too. Attaching the event's delegate directly
    /// would freeze the list of that moment.
    /// </summary>
    InterstitialAd Relayed(InterstitialAd ad)
    {
        ad.AdLoaded += (sender, args) => OnInterstitialAdLoaded?.Invoke(sender, args);
        ad.AdDismissed += (sender, args) => OnInterstitialAdDismissed?.Invoke(sender, args);
        ad.AdDisplayed += (sender, args) => OnInterstitialAdDisplayed?.Invoke(sender, args);
        ad.AdFailedToDisplay += (sender, args) => OnInterstitialAdFailedToDisplay?.Invoke(sender, args);
        ad.AdFailedToLoad += (sender, args) => OnInterstitialAdFailedToLoad?.Invoke(sender, args);
        ad.AdSkipped += (sender, args) => OnInterstitialAdSkipped?.Invoke(sender, args);
        ad.AdClicked += (sender, args) => OnInterstitialAdClicked?.Invoke(sender, args);
        ad.AdFailedMemoryThreshold += (sender, args) => OnInterstitialAdFailedMemoryThreshold?.Invoke(sender, args);
        return ad;
    }

    /// <summary>
    /// The type of the ad picks the overload. It must run once for an ad, as a second pass would
    /// raise each event twice.
    /// </summary>
    PrestitialAd Relayed(PrestitialAd ad)
    {
        ad.AdLoaded += (sender, args) => OnPrestitialAdLoaded?.Invoke(sender, args);
        ad.AdDismissed += (sender, args) => OnPrestitialAdDismissed?.Invoke(sender, args);
        ad.AdDisplayed += (sender, args) => OnPrestitialAdDisplayed?.Invoke(sender, args);
        ad.AdFailedToDisplay += (sender, args) => OnPrestitialAdFailedToDisplay?.Invoke(sender, args);
        ad.AdFailedToLoad += (sender, args) => OnPrestitialAdFailedToLoad?.Invoke(sender, args);
        ad.AdSkipped += (sender, args) => OnPrestitialAdSkipped?.Invoke(sender, args);
        ad.AdClicked += (sender, args) => OnPrestitialAdClicked?.Invoke(sender, args);
        return ad;
    }

    /// <summary>
    /// The end of a rewarded ad is relayed from AdDismissedWithResult, so its listeners get the
    /// result with the dismissal. No skip is relayed for this kind.
    /// </summary>
    RewardedAd Relayed(RewardedAd ad)
    {
        ad.AdLoaded += (sender, args) => OnRewardedAdLoaded?.Invoke(sender, args);
        ad.AdDisplayed += (sender, args) => OnRewardedAdDisplayed?.Invoke(sender, args);
        ad.AdFailedToDisplay += (sender, args) => OnRewardedAdFailedToDisplay?.Invoke(sender, args);
        ad.AdFailedToLoad += (sender, args) => OnRewardedAdFailedToLoad?.Invoke(sender, args);
        ad.AdDismissedWithResult += (sender, args) => OnRewardedAdDismissedWithResult?.Invoke(sender, args);
        ad.AdFailedMemoryThreshold += (sender, args) => OnRewardedAdFailedMemoryThreshold?.Invoke(sender, args);
        ad.AdClicked += (sender, args) => OnRewardedAdClicked?.Invoke(sender, args);
        return ad;
    }
}
