/*
 * Runs the banner slot: creates and places it once the ad SDK is ready, shows and hides it, and
 * sets it aside while a full-screen ad has the screen. StepBack calls SuppressBannerAd and
 * ComeBack calls RestoreBannerAd for that last part. MarkBanner keeps the showing flag and the
 * room that the layout leaves for the banner in step, so changes of either go through it.
 */
using Corvane.Ads;

namespace Pictaro.Economy;

public sealed partial class AdManager
{
    readonly BannerRectangle bannerFrame = new();
    float bannerHeight;
    bool isBannerAdShowing, restoreBannerAd, isBannerAdShowCalledButNotShown, isBannerAdAvailabilityTrackerFired;

    /// <summary>True when a banner shows. One that is asked for before the network is ready comes then.</summary>
    public bool ShowBannerAd()
    {
        if (!parameters.OnOff.BannerAdsEnabled) return isBannerAdShowing;
        // The request is only noted here; OnMediatorSdkInitializationFinished carries it out
        // later.
        if (!isMediatorSdkInitializationFinished) isBannerAdShowCalledButNotShown = true;
        else if (!isBannerAdShowing && engine?.IsBannerAdExists(BannerAdSlotName) == true)
        {
            engine.ShowBannerAd(BannerAdSlotName);
            MarkBanner(showing: true);
        }
        return isBannerAdShowing;
    }

    /// <summary>True when none shows afterwards, nor comes back by itself.</summary>
    public bool HideBannerAd()
    {
        // Both pending wishes are dropped first, even when nothing shows, or a banner hidden now
        // would come back after an ad or when the SDK is ready.
        restoreBannerAd = isBannerAdShowCalledButNotShown = false;
        if (!isBannerAdShowing) return true;
        if (engine?.IsBannerAdExists(BannerAdSlotName) != true) return false;
        engine.HideBannerAd(BannerAdSlotName);
        MarkBanner(showing: false);
        return true;
    }

    /// <summary>Hides the banner until <see cref="RestoreBannerAd"/>.</summary>
    public void SuppressBannerAd()
    {
        if (!isBannerAdShowing) return;
        HideBannerAd();
        // Must follow HideBannerAd, which clears this flag.
        restoreBannerAd = true;
    }

    public void RestoreBannerAd()
    {
        if (!restoreBannerAd) return;
        restoreBannerAd = false;
        ShowBannerAd();
    }

    public void ReloadBannerAd(string slot)
    {
        engine?.DestroyBannerAd(slot);
        InitializeBannerAd(slot);
    }

    void InitializeBannerAd(string slot)
    {
        restoreBannerAd = false;
        // A fresh banner starts hidden and gives its room back; showing it takes another
        // ShowBannerAd.
        MarkBanner(showing: false);
        if (engine == null || !parameters.OnOff.BannerAdsEnabled || !HasStartLevel) return;
        engine.CreateBannerAdIfNotExists(slot);
        bannerFrame.CalculateDimensions(BannerPosition.Top, BannerRectangle.UseSafeAreaForBanners);
        var top = (int)SafeAreaHelper.CurrentSafeAreaYOffsetDiff;
        engine.SetBannerPosition(slot, bannerFrame.X, top, bannerFrame.Width, bannerFrame.Height);
        // Turns screen pixels into canvas units, with the safe area above included: a top of 60
        // and a height of 150 at scale 1.5 make 140.
        bannerHeight = (top + bannerFrame.Height) / CanvasRoot.ScaleFactor;
    }

    void MarkBanner(bool showing)
    {
        isBannerAdShowing = showing;
        AdSection.MakeRoom(showing ? bannerHeight : 0);
    }

    void OnBannerAdFailedToDisplay(object? sender, EventArgs args)
    {
        if (!isBannerAdAvailabilityTrackerFired) Count("banner_ads", "ads_unavailable");
        isBannerAdAvailabilityTrackerFired = true;
        HideBannerAd();
        // HideBannerAd leaves the flag alone when the engine no longer has the banner, so the room
        // is given back here in that case as well.
        MarkBanner(showing: false);
    }
}
