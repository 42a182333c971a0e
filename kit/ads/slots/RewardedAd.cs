/*
 * Runs one rewarded ad and tells whether the player earned the credit. The constructor files the
 * ad by handle in ExistingRewardeds, so that RaiseEventForNativeMessage can lead a native message
 * to Raise on the right object. Beside Precache and Show, the Did methods report the steps of
 * offering the ad. The order of the fields differs by message type, and Raise is where each layout
 * is read.
 */
namespace Corvane.Ads;

/// <summary>An ad that the player chooses to watch. Whoever sees it to its end earns a <see cref="Credit"/>.</summary>
public sealed class RewardedAd : AdBase
{
    public enum NativeMessageType
    {
        AdLoaded, AdDisplayed, AdClicked, AdDismissed, AdFailedToDisplay, AdFailedToLoad, AdFailedMemoryThreshold,
    }

    static readonly WeakReferenceMap<RewardedAd> ExistingRewardeds = new();

    public RewardedAd(string slotName) : base(slotName, Network.CreateRewardedAd(slotName)) =>
        ExistingRewardeds.Add(Handle, this);

    /// <summary>
    /// DidReceiveCredit can be true only on AdDismissedWithResult; the other events carry false.
    /// </summary>
    public event EventHandler<RewardedAdEventArgs>?
        AdLoaded, AdDisplayed, AdClicked, AdFailedToDisplay, AdFailedMemoryThreshold, AdDismissedWithResult;

    public bool Available => Network.RewardedAdIsAvailable(Handle);
    public string? OfferImageUrl => Network.RewardedAdOfferImageUrl(Handle);

    public void Precache() => Network.PrecacheRewardedAd(Handle);
    public void Show(string? surfaceName = null) => Network.ShowRewardedAd(Handle, surfaceName);

    // The steps of offering the ad, for the network's figures.
    public void DidPrompt(string? surfaceName = null) => Network.DidPrompt(Handle, surfaceName);
    public void DidPromptAccept(string? surfaceName = null) => Network.DidPromptAccept(Handle, surfaceName);
    public void DidSurface(string? surfaceName = null) => Network.DidSurface(Handle, surfaceName);
    public void DidSurfaceClick(string? surfaceName = null) => Network.DidSurfaceClick(Handle, surfaceName);
    public void DidNotOfferAd() => Network.DidNotOfferRewardedAd(Handle);

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        var fields = new MessageFields(message);
        Find(ExistingRewardeds, fields, nameof(RewardedAd))?.Raise(type, fields);
    }

    protected override void Destroy()
    {
        // The map entry goes last, so a message raised during the native destroy still finds this
        // ad.
        Network.DestroyRewardedAd(Handle);
        ExistingRewardeds.Remove(Handle);
    }

    void Raise(NativeMessageType type, MessageFields fields)
    {
        // The layout is handle:surface:impression, as used for displayed, clicked and
        // failed-to-display.
        var showing = new RewardedAdEventArgs(fields[1], false, fields[2]);
        switch (type)
        {
            // No surface is read from a loaded message: its second field is the impression id.
            case NativeMessageType.AdLoaded: AdLoaded?.Invoke(this, new(null, false, fields[1])); break;
            case NativeMessageType.AdFailedToLoad: OnAdFailedToLoad(); break;
            case NativeMessageType.AdDisplayed: AdDisplayed?.Invoke(this, showing); break;
            case NativeMessageType.AdClicked: AdClicked?.Invoke(this, showing); break;
            case NativeMessageType.AdFailedToDisplay: AdFailedToDisplay?.Invoke(this, showing); break;
            case NativeMessageType.AdDismissed:
                // The credit comes before the surface here: "H:1:shop:i9", with H the handle,
                // gives a credit, surface "shop" and impression "i9". Anything but exactly "1"
                // means no credit.
                AdDismissedWithResult?.Invoke(this, new(fields[2], didReceiveCredit: fields[1] == "1", fields[3]));
                break;
            case NativeMessageType.AdFailedMemoryThreshold:
                // The stage comes first, then the surface. This constructor leaves ImpressionId
                // null.
                AdFailedMemoryThreshold?.Invoke(this, new(surfaceName: fields[2], stage: fields[1]));
                break;
        }
    }
}
