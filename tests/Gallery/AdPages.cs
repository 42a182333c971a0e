using Corvane.Ads;
using Pictaro.App;
using Vaelo;

namespace Gallery;

/// <summary>The house ads, and the menu in which every kind can be tried: open that one in a window.</summary>
static class AdPages
{
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["ad-test-menu"] = page => TestDemo.Build(page, GameConstants.AppId),
        ["ad-interstitial"] = _ => FullScreenAdView.Open(HouseAd.Next(), isRewarded: false),
        ["ad-rewarded"] = _ => FullScreenAdView.Open(HouseAd.Next(), isRewarded: true).CountDown(isPaused: () => false),
    };
}
