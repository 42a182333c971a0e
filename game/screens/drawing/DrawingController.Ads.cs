namespace Pictaro.Screens;

// What videos can pay for in this turn.
public sealed partial class DrawingController
{
    // Joins later (drawing does it): AdManager
    static bool IsCategoryCharged => false;
    static void ShowInterstitial(bool hasLevelledUp) { }
    static AdOffer? OfferAd(AdSurfacingPoint point, Action watch) => null;
    static void WatchAd(AdSurfacingPoint point, string sector, Action onSuccess) { }
}
