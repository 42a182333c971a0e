namespace Pictaro.Screens;

// What videos can pay for in this turn.
public sealed partial class DrawingController
{
    static AdManager Ads => AdManager.Instance;

    /// <summary>The list is paid for as a whole, and not each of its words.</summary>
    static bool IsCategoryCharged => Ads.IsSpecialCategoryChargedNextToCategory;

    static void ShowInterstitial(bool hasLevelledUp)
    {
        if (hasLevelledUp) Ads.DoAdUnlockActionsIfApplicable();
        Ads.ShowInterstitialAdIfApplicable(AdSurfacingPoint.POST_DRAWING, "draw");
    }

    /// <summary>None where the player gets no videos, or has nothing to pay.</summary>
    static AdOffer? OfferAd(AdSurfacingPoint point, int price, Action watch)
    {
        if (price == 0 || !IsOffered()) return null;
        return new(() => Ads.GetTimeRemainingForAdSurfacing(point), watch) { IsOffered = IsOffered };

        bool IsOffered() => Ads.IsAdSurfacingAllowed(point, bypassTimeCheck: true);
    }

    static void WatchAd(AdSurfacingPoint point, string sector, Func<Task<bool>> receive)
    {
        if (!Ads.ShowFilmFor(receive, point, sector)) Popups.Show(AdManager.NoAdPopup);
    }
}
