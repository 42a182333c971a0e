/*
 * Runs one full-window ad of the network and passes its messages on as events. The constructor
 * creates the native ad and files this object by handle in ExistingInterstitials. The game calls
 * Precache, asks Available and calls Show; messages come in through RaiseEventForNativeMessage,
 * which finds the ad and leaves the choice of event to Raise.
 */
namespace Corvane.Ads;

/// <summary>An ad over the whole window, between two things that the player does.</summary>
public sealed class InterstitialAd : AdBase
{
    public enum NativeMessageType
    {
        AdLoaded, AdDisplayed, AdClicked, AdDismissed, AdSkipped, AdFailedToDisplay, AdFailedToLoad,
        AdFailedMemoryThreshold,
    }

    static readonly WeakReferenceMap<InterstitialAd> ExistingInterstitials = new();

    /// <summary>
    /// The base constructor has stored the new handle before this Add runs, so the ad is filed
    /// under the right key.
    /// </summary>
    public InterstitialAd(string slotName) : base(slotName, Network.CreateInterstitialAd(slotName)) =>
        ExistingInterstitials.Add(Handle, this);

    public event EventHandler? AdLoaded, AdSkipped;
    public event EventHandler<InterstitialAdEventArgs>?
        AdDisplayed, AdClicked, AdFailedToDisplay, AdFailedMemoryThreshold, AdDismissed;

    /// <summary>
    /// Asked of the network at each read, so the answer can change between a check and Show.
    /// </summary>
    public bool Available => Network.InterstitialAdIsAvailable(Handle);
    public string? OfferImageUrl => Network.InterstitialAdOfferImageUrl(Handle);

    public void Precache() => Network.PrecacheInterstitialAd(Handle);

    public void Show(string? surfaceName = null) => Network.ShowInterstitialAd(Handle, surfaceName);

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        var fields = new MessageFields(message);
        Find(ExistingInterstitials, fields, nameof(InterstitialAd))?.Raise(type, fields);
    }

    protected override void Destroy()
    {
        Network.DestroyInterstitialAd(Handle);
        ExistingInterstitials.Remove(Handle);
    }

    void Raise(NativeMessageType type, MessageFields fields)
    {
        // Fits the types whose second field is the surface. The loaded, skipped and failed-to-load
        // events do not use it.
        var surface = new InterstitialAdEventArgs(fields[1]);
        switch (type)
        {
            case NativeMessageType.AdLoaded: raiseEvent(AdLoaded); break;
            case NativeMessageType.AdSkipped: raiseEvent(AdSkipped); break;
            case NativeMessageType.AdFailedToLoad: OnAdFailedToLoad(); break;
            case NativeMessageType.AdDisplayed: AdDisplayed?.Invoke(this, surface); break;
            case NativeMessageType.AdClicked: AdClicked?.Invoke(this, surface); break;
            case NativeMessageType.AdDismissed: AdDismissed?.Invoke(this, surface); break;
            case NativeMessageType.AdFailedToDisplay: AdFailedToDisplay?.Invoke(this, surface); break;
            case NativeMessageType.AdFailedMemoryThreshold:
                // Here the stage comes before the surface: "H:show:menu", with H the handle, gives
                // stage "show" and surface "menu", so the object built above cannot serve.
                AdFailedMemoryThreshold?.Invoke(this, new(surfaceName: fields[2], stage: fields[1]));
                break;
        }
    }
}
