/*
 * Shows a banner of the network and turns its native messages into the events inherited from
 * AdEventBase. The constructor creates the native ad and files this object under its handle in
 * ExistingBanners. Position, Show and Hide go out through that handle, and
 * RaiseEventForNativeMessage uses the map to lead a message back to its banner.
 */
namespace Corvane.Ads;

/// <summary>A strip that lies over the game until it is hidden.</summary>
public sealed class BannerAd : AdEventBase
{
    public enum NativeMessageType { AdDisplayed, AdClicked, AdFailedToDisplay, AdFailedMemoryThreshold }

    /// <summary>No limit.</summary>
    public const int DefaultMaxAdWidth = -1, DefaultMaxAdHeight = -1;

    /// <summary>
    /// The references are weak, so the map does not keep a banner alive: the game has to hold it
    /// for as long as it wants events.
    /// </summary>
    static readonly WeakReferenceMap<BannerAd> ExistingBanners = new();

    public BannerAd(string slotName, int maxAdWidth = DefaultMaxAdWidth, int maxAdHeight = DefaultMaxAdHeight)
        : base(slotName, Network.CreateBannerAd(slotName, maxAdWidth, maxAdHeight)) =>
            ExistingBanners.Add(Handle, this);

    public void SetPosition(int x, int y, int width, int height) =>
        Network.SetBannerAdPosition(Handle, x, y, width, height);

    /// <summary>
    /// A null frame logs a warning and leaves the position as it was. The four numbers are read
    /// now, so recalculating the frame later moves nothing until this is called again.
    /// </summary>
    public void SetPosition(BannerRectangle? frame)
    {
        if (frame == null) Logger.LogWarning($"SetPosition() of Banner Ad for {SlotName} given null bannerRectangle.");
        else SetPosition(frame.X, frame.Y, frame.Width, frame.Height);
    }

    public void Show() => Network.ShowBannerAd(Handle);

    public void Hide() => Network.HideBannerAd(Handle);

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        var fields = new MessageFields(message);
        if (Find(ExistingBanners, fields, "bannerAd") is not { } ad) return;
        switch (type)
        {
            case NativeMessageType.AdDisplayed: ad.OnAdDisplayed(); break;
            case NativeMessageType.AdClicked: ad.OnAdClicked(); break;
            case NativeMessageType.AdFailedToDisplay: ad.OnAdFailedToDisplay(); break;
            case NativeMessageType.AdFailedMemoryThreshold: ad.OnAdFailedMemoryThreshold(fields[1]); break;
        }
    }

    protected override void Destroy()
    {
        Network.DestroyBannerAd(Handle);
        ExistingBanners.Remove(Handle);
    }
}
