/*
 * Keeps banners and custom content loaders by slot name, repeats their events on the manager and
 * clears the slots of all five kinds. Create methods add a relayed object to a static table.
 * ShowBannerAd and LoadCustomContentLoader go through the IfNotExists methods and so create what
 * is missing, while hiding, placing and destroying need an existing slot. DestroyAllSlots also
 * covers the tables of the ads that take the whole window.
 */
namespace Corvane.Ads;

// Showing and loading create a slot that is missing; everything else passes it by. The sender of an event is the slot.
public sealed partial class CVADEManager
{
    static readonly SlotTable<BannerAd> BannerAds = new("Banner Ad: null or empty Ad Slot.");
    static readonly SlotTable<CustomContentLoader> CustomContentLoaders =
        new("CustomContentLoader: null or empty Ad Slot.");

    public event EventHandler? OnBannerAdDisplayed, OnBannerAdClicked, OnBannerAdFailedToDisplay;
    public event EventHandler<AdEventArgs>? OnBannerAdFailedMemoryThreshold;
    public event EventHandler<ContentLoadedEventArgs>? OnCustomContentFailedToLoad, OnCustomContentLoaded;
    public event EventHandler<ClickEventArgs>? OnCustomContentFailedHandleClick, OnCustomContentHandledClick;

    public bool IsBannerAdExists(string? slot) => BannerAds[slot] != null;
    public BannerAd? GetBannerAd(string? slot) => BannerAds.IsNamed(slot) ? BannerAds[slot] : null;
    public BannerAd? CreateBannerAdIfNotExists(string? slot) => BannerAds.GetOrCreate(slot, CreateBannerAd);
    public void DestroyBannerAd(string? slot) => BannerAds.Destroy(slot);
    public void HideBannerAd(string? slot) => BannerAds[slot]?.Hide();
    /// <summary>
    /// Also the method given to GetOrCreate, so a banner that is created by showing it gets the
    /// default maximum size. For another size, call the longer overload before the first show.
    /// </summary>
    public void CreateBannerAd(string? slot) =>
        CreateBannerAd(slot, BannerAd.DefaultMaxAdWidth, BannerAd.DefaultMaxAdHeight);

    /// <summary>
    /// An existing banner stays as it is, with the size it was created with, and the call is logged
    /// as an error. Add answers whether it took the banner, so a creation is logged only when it
    /// took place.
    /// </summary>
    public void CreateBannerAd(string? slot, int maxAdWidth, int maxAdHeight)
    {
        if (IsBannerAdExists(slot))
            Logger.Error($"Banner Ad for {slot} already available");
        else if (BannerAds.Add(slot, name => Relayed(new BannerAd(name, maxAdWidth, maxAdHeight))))
            Logger.Info($"Banner Ad for {slot} created");
    }

    public void ShowBannerAd(string? slot)
    {
        if (CreateBannerAdIfNotExists(slot) is not { } banner) return;
        banner.Show();
        Logger.Info($"Banner Ad for {slot} show called");
    }

    /// <summary>
    /// Does not create a banner: a position set too early is logged as an error and not kept for
    /// later.
    /// </summary>
    public void SetBannerPosition(string? slot, int x, int y, int width, int height)
    {
        if (BannerAds[slot] is { } banner) banner.SetPosition(x, y, width, height);
        else Logger.Error($"Banner Ad for {slot} not available");
    }

    /// <summary>
    /// A null frame leaves the position alone, without a log entry.
    /// </summary>
    public void SetBannerPosition(string? slot, BannerRectangle? frame)
    {
        if (frame != null) SetBannerPosition(slot, frame.X, frame.Y, frame.Width, frame.Height);
    }

    public bool IsCustomContentExists(string? slot) => CustomContentLoaders[slot] != null;
    public CustomContentLoader? GetCustomContentLoader(string? slot) => CustomContentLoaders[slot];
    public void DestroyCustomContentLoader(string? slot) => CustomContentLoaders.Destroy(slot);
    /// <summary>
    /// The loader is built without a name, so the slot has to go along with the load call.
    /// </summary>
    public void LoadCustomContentLoader(string? slot) => CreateCustomContentIfNotExists(slot)?.loadCustomContent(slot!);

    public CustomContentLoader? CreateCustomContentIfNotExists(string? slot) =>
        CustomContentLoaders.GetOrCreate(slot, CreateCustomContentLoader);

    public void CreateCustomContentLoader(string? slot)
    {
        if (CustomContentLoaders.IsNamed(slot)) CustomContentLoaders.Add(slot, _ => Relayed(new CustomContentLoader()));
    }

    /// <summary>
    /// Static like the tables, so it takes the slots of whichever manager made them. A new kind of
    /// slot needs its line here, or its objects would outlive a restart.
    /// </summary>
    static void DestroyAllSlots()
    {
        BannerAds.DestroyAll();
        CustomContentLoaders.DestroyAll();
        PrestitialAds.DestroyAll();
        InterstitialAds.DestroyAll();
        RewardedAds.DestroyAll();
    }

    /// <summary>
    /// Runs before the banner enters the table. The events are read when raised, so late listeners
    /// are reached as well.
    /// </summary>
    BannerAd Relayed(BannerAd ad)
    {
        ad.AdDisplayed += (sender, args) => OnBannerAdDisplayed?.Invoke(sender, args);
        ad.AdClicked += (sender, args) => OnBannerAdClicked?.Invoke(sender, args);
        ad.AdFailedToDisplay += (sender, args) => OnBannerAdFailedToDisplay?.Invoke(sender, args);
        ad.AdFailedMemoryThreshold += (sender, args) => OnBannerAdFailedMemoryThreshold?.Invoke(sender, args);
        return ad;
    }

    /// <summary>
    /// Attached once, when the loader is created, and not at each load call.
    /// </summary>
    CustomContentLoader Relayed(CustomContentLoader loader)
    {
        loader.ContentFailedToLoad += (sender, args) => OnCustomContentFailedToLoad?.Invoke(sender, args);
        loader.ContentLoaded += (sender, args) => OnCustomContentLoaded?.Invoke(sender, args);
        loader.FailedHandleClick += (sender, args) => OnCustomContentFailedHandleClick?.Invoke(sender, args);
        loader.HandledClick += (sender, args) => OnCustomContentHandledClick?.Invoke(sender, args);
        return loader;
    }
}
