namespace Corvane.Ads;

/// <summary>
/// One ad of the network under its slot name. It keeps no state of its own: whether it is loaded is asked of the
/// network, and what becomes of it is told by its events.
/// </summary>
public abstract class AdSlot(string slotName, NativeHandle handle) : IDisposable
{
    bool disposed;

    ~AdSlot() => Logger.LogWarning($"Dispose() has not been called.  This {GetType().Name} object is leaking.");

    public string SlotName => slotName;
    internal NativeHandle Handle => handle;

    protected static IAdNetwork Network => NativeInterface.Network;

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        if (disposed) return;
        disposed = true;
        Destroy();
    }

    /// <summary>Ends the network's ad, after which no callback finds this one.</summary>
    protected abstract void Destroy();

    protected void raiseEvent(EventHandler? handler) => handler?.Invoke(this, EventArgs.Empty);

    private protected static T? Find<T>(WeakReferenceMap<T> existing, MessageFields fields, string kind)
        where T : AdSlot
    {
        var ad = existing.Get(fields.Handle);
        if (ad == null) Logger.LogWarning($"RaiseEventForNativeMessage() {kind} handle not found.");
        return ad;
    }
}

/// <summary>An ad that is shown on a named surface.</summary>
public abstract class AdBase(string slotName, NativeHandle handle) : AdSlot(slotName, handle)
{
    public event EventHandler? AdFailedToLoad;

    protected void OnAdFailedToLoad() => raiseEvent(AdFailedToLoad);
}

/// <summary>An ad whose events name no surface.</summary>
public abstract class AdEventBase(string slotName, NativeHandle handle) : AdSlot(slotName, handle)
{
    public event EventHandler? AdDisplayed, AdClicked, AdFailedToDisplay;
    public event EventHandler<AdEventArgs>? AdFailedMemoryThreshold;

    protected void OnAdDisplayed() => raiseEvent(AdDisplayed);
    protected void OnAdClicked() => raiseEvent(AdClicked);
    protected void OnAdFailedToDisplay() => raiseEvent(AdFailedToDisplay);
    protected void OnAdFailedMemoryThreshold(string? stage) => AdFailedMemoryThreshold?.Invoke(this, new(stage));
}

public class AdEventArgs(string? stage = null) : EventArgs
{
    /// <summary>What was being done when memory ran short.</summary>
    public string? Stage => stage;
}

public class InterstitialAdEventArgs(string? surfaceName, string? stage = null) : AdEventArgs(stage)
{
    public string? SurfaceName { get; } = Utils.EmptyStringToNull(surfaceName);
}

public sealed class RewardedAdEventArgs(string? surfaceName, string? stage = null)
    : InterstitialAdEventArgs(surfaceName, stage)
{
    public RewardedAdEventArgs(string? surfaceName, bool didReceiveCredit, string? impressionId) : this(surfaceName)
    {
        DidReceiveCredit = didReceiveCredit;
        ImpressionId = impressionId;
    }

    public bool DidReceiveCredit { get; }
    public string? ImpressionId { get; }
}
