/*
 * Runs one full-window ad whose events carry no surface name. The constructor creates the native
 * ad and files it by handle in ExistingPrestitials; calls go out through the handle, and messages
 * come back through RaiseEventForNativeMessage to Raise. The displayed, clicked and
 * failed-to-display events belong to AdEventBase, while those for loading, skipping and dismissal
 * are declared here.
 */
namespace Corvane.Ads;

/// <summary>An ad over the whole window, before something that the player has asked for.</summary>
public sealed class PrestitialAd : AdEventBase
{
    public enum NativeMessageType
    {
        AdLoaded, AdDisplayed, AdClicked, AdDismissed, AdSkipped, AdFailedToDisplay, AdFailedToLoad,
        AdFailedMemoryThreshold,
    }

    static readonly WeakReferenceMap<PrestitialAd> ExistingPrestitials = new();

    public PrestitialAd(string slotName) : base(slotName, Network.CreatePrestitialAd(slotName)) =>
        ExistingPrestitials.Add(Handle, this);

    public event EventHandler? AdLoaded, AdDismissed, AdSkipped, AdFailedToLoad;

    public bool Available => Network.PrestitialAdIsAvailable(Handle);

    public void Precache() => Network.PrecachePrestitialAd(Handle);

    /// <summary>Skipped when none is ready.</summary>
    public void Show() => Network.ShowPrestitialAdIfAvailable(Handle);

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        var fields = new MessageFields(message);
        // If the handle is not in the map, say because the ad was disposed of, Find logs a warning
        // and the message is dropped.
        Find(ExistingPrestitials, fields, nameof(PrestitialAd))?.Raise(type, fields);
    }

    protected override void Destroy()
    {
        Network.DestroyPrestitialAd(Handle);
        ExistingPrestitials.Remove(Handle);
    }

    void Raise(NativeMessageType type, MessageFields fields)
    {
        switch (type)
        {
            case NativeMessageType.AdLoaded: raiseEvent(AdLoaded); break;
            case NativeMessageType.AdDismissed: raiseEvent(AdDismissed); break;
            case NativeMessageType.AdSkipped: raiseEvent(AdSkipped); break;
            case NativeMessageType.AdFailedToLoad: raiseEvent(AdFailedToLoad); break;
            // This and the cases below go through methods of the base class, as C# lets an event
            // be raised only inside the class that declares it.
            case NativeMessageType.AdDisplayed: OnAdDisplayed(); break;
            case NativeMessageType.AdClicked: OnAdClicked(); break;
            case NativeMessageType.AdFailedToDisplay: OnAdFailedToDisplay(); break;
            case NativeMessageType.AdFailedMemoryThreshold: OnAdFailedMemoryThreshold(fields[1]); break;
        }
    }
}
