/*
 * Lets a tester create, show, hide and dispose one banner by hand, for the slot in SlotName. Each
 * step asks Ads to act and then sets which buttons can be pressed next. Create also starts a
 * routine that places the banner, and places it anew when the screen facts change, until Dispose
 * stops it. What happens to the banner comes back through the handlers hooked up in Listen.
 */
namespace Corvane.Ads;

public sealed class CVADEUIBannerManager : AdPage
{
    const float LookInterval = 0.1f;

    readonly BannerRectangle bannerRectangle = new();
    AdButtons buttons = null!;
    TextGraphic sizes = null!;
    Routine? monitor;

    /// <summary>
    /// Static, so it holds for the class and not for one page. Position reads it on every run, so a
    /// new value takes effect at the next Create or screen change.
    /// </summary>
    public static BannerPosition bannerPosition { get; set; }

    bool Exists => Ads.IsBannerAdExists(SlotName);

    public override void Create()
    {
        Logger.Info(Exists ? "banner exists, disposing" : "banner doesn't exists");
        // Does nothing when no banner exists. Otherwise it ends the old routine before monitor is
        // overwritten. It also turns the Create button on again, so the Enable call below has to
        // come later.
        Dispose();
        Ads.CreateBannerAd(SlotName);
        monitor = Run(FollowScreen());
        buttons.Enable(false, true, false, false);
    }

    public override void Show()
    {
        if (!Exists) return;
        Ads.ShowBannerAd(SlotName);
        buttons.Enable(false, false, true, true);
    }

    public override void Hide()
    {
        if (!Exists) return;
        Ads.HideBannerAd(SlotName);
        buttons.Enable(false, true, false, true);
    }

    public override void Dispose()
    {
        if (!Exists) return;
        // Stopped before the banner goes, so that the routine can't place a banner that is already
        // destroyed.
        Stop(monitor);
        Ads.DestroyBannerAd(SlotName);
        buttons.Enable(true, false, false, false);
    }

    protected override void Fill(ScrollList page)
    {
        var strip = page.Strip("Buttons");
        buttons = new(
            strip.Action("Create", Create), strip.Action("Show", Show),
            strip.Action("Hide", Hide), strip.Action("Dispose", Dispose));
        page.Line("Device", $"Device Name: <{Machine.Model.ToLowerInvariant()}>");
        sizes = page.Line("Sizes");
    }

    protected override void Listen(CVADEManager ads)
    {
        ads.OnBannerAdClicked += (ad, _) => Tell(ad, "HandleAdClicked", "Ad clicked.");
        ads.OnBannerAdDisplayed += (ad, _) => Tell(ad, "HandleOnAdDisplayed", "Ad displayed.", forAutomation: true);
        ads.OnBannerAdFailedToDisplay += (ad, _) =>
            Tell(ad, "HandleAdFailedToDisplay", "Ad failed to display.", forAutomation: true);
        ads.OnBannerAdFailedMemoryThreshold += (ad, e) =>
            Tell(ad, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}'");
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        buttons.Enable(true, false, false, false);
    }

    /// <summary>A window is not turned, but it changes its size.</summary>
    IEnumerator<object?> FollowScreen()
    {
        while (true)
        {
            Position();
            // Noted after placing. The inner loop compares it every 0.1 seconds and ends only on a
            // difference, so an unchanged screen causes no new layout.
            var seen = ScreenFacts.Current;
            while (seen == ScreenFacts.Current) yield return new WaitSeconds(LookInterval);
        }
    }

    void Position()
    {
        var frame = bannerRectangle;
        frame.CalculateDimensions(bannerPosition, BannerRectangle.UseSafeAreaForBanners);
        Logger.Info(frame.ToString());
        sizes.Text = $"Screen Width: {frame.ScreenWidthInPoints}\nScreen Height: {frame.ScreenHeightInPoints}\n"
            + $"Banner Width: {frame.Width}\nBanner Height: {frame.Height}";
        Ads.SetBannerPosition(SlotName, frame);
    }
}
