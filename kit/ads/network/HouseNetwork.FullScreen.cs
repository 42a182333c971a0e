/*
 * Loads, shows and destroys full-screen ads for all three kinds, whose differences lie in the
 * callbacks that each Kind carries. Load puts an Impression into the slot, Open takes it out again
 * and creates the view, so every showing needs a load before it. Interstitials and prestitials go
 * through Show, while rewarded ads call Open themselves and add their countdown. All slots share
 * onScreen, which lets only one ad cover the window at a time.
 */
using Callback = System.Func<Corvane.Ads.NativeMessageReceiver, System.Action<string>>;

namespace Corvane.Ads;

// The three kinds that take the whole window are loaded, shown and used up in the same way.
public sealed partial class HouseNetwork
{
    static readonly Kind Interstitial = new("interstitial",
        to => to.OnInterstitialAdLoaded, to => to.OnInterstitialAdFailedToLoad,
        to => to.OnInterstitialAdFailedMemoryThreshold, to => to.OnInterstitialAdFailedToDisplay,
        to => to.OnInterstitialAdDisplayed, to => to.OnInterstitialAdClicked, to => to.OnInterstitialAdDismissed);

    static readonly Kind Prestitial = new("prestitial",
        to => to.OnPrestitialAdLoaded, to => to.OnPrestitialAdFailedToLoad,
        to => to.OnPrestitialAdFailedMemoryThreshold, to => to.OnPrestitialAdFailedToDisplay,
        to => to.OnPrestitialAdDisplayed, to => to.OnPrestitialAdClicked, to => to.OnPrestitialAdDismissed);

    static readonly Kind Rewarded = new("rewarded",
        to => to.OnRewardedAdLoaded, to => to.OnRewardedAdFailedToLoad,
        to => to.OnRewardedAdFailedMemoryThreshold, to => to.OnRewardedAdFailedToDisplay,
        to => to.OnRewardedAdDisplayed, to => to.OnRewardedAdClicked, to => to.OnRewardedAdDismissed);

    /// <summary>
    /// May still refer to a view that is gone, so it is tested with Alive and never reset.
    /// </summary>
    FullScreenAdView? onScreen;

    public NativeHandle CreateInterstitialAd(string? slotName) =>
        Create(slotName, name => new FullScreen(name, Interstitial));
    public void PrecacheInterstitialAd(NativeHandle ad) => Load(ad);
    public bool InterstitialAdIsAvailable(NativeHandle ad) => IsLoaded(ad);
    public void ShowInterstitialAd(NativeHandle ad, string? surfaceName = null) => Show(ad, Field(surfaceName));
    public void DestroyInterstitialAd(NativeHandle ad) => Destroy(ad);
    public string? InterstitialAdOfferImageUrl(NativeHandle ad) => OfferImageUrl(ad);

    public NativeHandle CreatePrestitialAd(string? slotName) =>
        Create(slotName, name => new FullScreen(name, Prestitial));
    public void PrecachePrestitialAd(NativeHandle ad) => Load(ad);
    public bool PrestitialAdIsAvailable(NativeHandle ad) => IsLoaded(ad);
    public void DestroyPrestitialAd(NativeHandle ad) => Destroy(ad);

    public void ShowPrestitialAdIfAvailable(NativeHandle ad)
    {
        // No surface is passed, so prestitial messages carry the hash alone, where interstitial
        // ones add a surface, even an empty one.
        if (IsLoaded(ad)) Show(ad);
        else if (Living<FullScreen>(ad) is { } slot) Send(to => to.OnPrestitialAdSkipped, slot.Hash);
    }

    static string NewImpressionId() => Guid.NewGuid().ToString("N");

    static bool IsLoaded(NativeHandle ad) => Living<FullScreen>(ad)?.Loaded != null;

    static string? OfferImageUrl(NativeHandle ad) => IsLoaded(ad) ? HouseAd.OfferImageUrl : null;

    static void Destroy(NativeHandle ad)
    {
        if (Living<FullScreen>(ad) is not { } slot) return;
        // From here on the handle finds nothing, so a load still held by a pause ends without an
        // answer.
        slot.IsDestroyed = true;
        slot.View?.Remove();
    }

    void Load(NativeHandle ad) => WhenRunning(() =>
    {
        if (Living<FullScreen>(ad) is not { } slot) return;
        if (IsShortOfMemory()) Send(slot.Kind.ShortOfMemory, slot.Hash, "load", "");
        else if (!HasFill(slot.Name)) Send(slot.Kind.FailedToLoad, slot.Hash);
        else
        {
            // A second load keeps the ad and the id that are already there, and only reports them
            // again.
            var loaded = slot.Loaded ??= new(NewImpressionId(), HouseAd.Next());
            // Only rewarded ads tell their impression id this early; the credit will later be
            // claimed under it.
            Send(slot.Kind.Loaded, slot.Kind == Rewarded ? [slot.Hash, loaded.Id] : [slot.Hash]);
        }
    });

    void Show(NativeHandle ad, params string[] surface)
    {
        // When Open gives null it has already told the game why.
        if (Living<FullScreen>(ad) is not { } slot || Open(slot, surface) is not var (impression, view)) return;
        string[] fields = [slot.Hash, .. surface];
        view.Clicked = () => Send(slot.Kind.Clicked, fields);
        view.Closed = () => Send(slot.Kind.Dismissed, fields);
        Send(slot.Kind.Displayed, fields);
        lastFullScreen = Impress(impression.Id, slot, slot.Kind.Name, impression.Ad);
    }

    /// <summary>Uses the loaded ad up and covers the window with it, or tells why that cannot be.</summary>
    (Impression, FullScreenAdView)? Open(FullScreen slot, params string[] fields)
    {
        // Tested before the loaded ad is touched, so that it stays for another try.
        if (IsShortOfMemory())
        {
            // Rewarded ads pass a surface and an id, of which only the surface belongs in this
            // message.
            Send(slot.Kind.ShortOfMemory, [slot.Hash, "show", .. fields.Take(1)]);
            return null;
        }
        // If the network is paused or another ad covers the window, the loaded ad is kept as well.
        if (slot.Loaded is not { } impression || PausedAdsRunner || onScreen.Alive() != null)
        {
            Send(slot.Kind.FailedToDisplay, [slot.Hash, .. fields]);
            return null;
        }
        // Used up: IsLoaded is false until the next load.
        slot.Loaded = null;
        slot.View = onScreen = FullScreenAdView.Open(impression.Ad, isRewarded: slot.Kind == Rewarded);
        return (impression, onScreen);
    }

    /// <summary>
    /// Kinds are compared as records, by value, and their names keep them apart.
    /// </summary>
    sealed record Kind(
        string Name, Callback Loaded, Callback FailedToLoad, Callback ShortOfMemory, Callback FailedToDisplay,
        Callback Displayed, Callback Clicked, Callback Dismissed);

    /// <summary>
    /// The id is made on loading and stays the same through showing, tracking and reward.
    /// </summary>
    sealed record Impression(string Id, HouseAd Ad);

    sealed class FullScreen(string name, Kind kind) : Slot(name)
    {
        public Kind Kind => kind;
        public Impression? Loaded { get; set; }
        public FullScreenAdView? View { get; set; }
    }
}
