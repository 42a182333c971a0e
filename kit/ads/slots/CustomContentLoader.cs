/*
 * Loads ads whose payload the game draws, and reports what becomes of them. loadCustomContent asks
 * the network for a slot; the answer arrives in RaiseEventForNativeMessage, which finds the loader
 * by handle in ExistingLoaders and raises one of its events. A loaded message is cut into
 * CustomContent pieces, each known to the network by the loader's handle and a line item id. The
 * game calls the Track methods as it shows a piece, and disposes of pieces and loader when done.
 */
using System.Buffers.Text;
using System.Text;
using static Corvane.Ads.NativeInterface;

namespace Corvane.Ads;

/// <summary>
/// The loader fills customContents on success and errorMessage on failure, and leaves the other
/// null. adSlotName has a setter because CreateCustomContent builds the object before the slot name
/// is filled in.
/// </summary>
public sealed class ContentLoadedEventArgs : EventArgs
{
    public CustomContent[]? customContents { get; internal init; }
    public string? errorMessage { get; internal init; }
    public string? adSlotName { get; internal set; }
}

public sealed class ClickEventArgs : EventArgs
{
    public string? adSlotName { get; internal init; }
    public string? lineItemId { get; internal init; }
    public string? urlString { get; internal init; }
    public string? errorMessage { get; internal init; }
}

/// <summary>Fetches the ads of a slot that the game draws itself.</summary>
public sealed class CustomContentLoader : IDisposable
{
    public enum NativeMessageType { ContentLoaded, ContentFailedToLoad, HandledClick, FailedHandleClick }

    /// <summary>
    /// The map alone does not keep a loader alive, but each CustomContent does, through mLoader.
    /// </summary>
    static readonly WeakReferenceMap<CustomContentLoader> ExistingLoaders = new();

    bool disposed;

    public CustomContentLoader() => ExistingLoaders.Add(Handle, this);

    public event EventHandler<ContentLoadedEventArgs>? ContentFailedToLoad, ContentLoaded;
    public event EventHandler<ClickEventArgs>? HandledClick, FailedHandleClick;

    /// <summary>The slot that was loaded last.</summary>
    public string? SlotName { get; private set; }
    internal NativeHandle Handle { get; } = Network.CreateCustomContentLoader();

    public void loadCustomContent(string adSlotName)
    {
        // Only the latest name is kept, so with several loads under way tell the answers apart by
        // the event's adSlotName, which comes from the message.
        SlotName = adSlotName;
        Network.LoadCustomContent(Handle, adSlotName);
    }

    /// <summary>A piece that cannot be read is left out.</summary>
    public ContentLoadedEventArgs CreateCustomContent(string? message) => new()
    {
        customContents = [.. new MessageFields(message, '|').From(2).Select(ReadPiece).OfType<CustomContent>()],
    };

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        var fields = new MessageFields(message, '|');
        if (ExistingLoaders.Get(fields.Handle) is not { } loader) return;
        switch (type)
        {
            // With no listener the pieces are not built at all, since nobody would be there to
            // dispose of them.
            case NativeMessageType.ContentLoaded when loader.ContentLoaded != null:
                var loaded = loader.CreateCustomContent(message);
                loaded.adSlotName = fields[1];
                loader.ContentLoaded(loader, loaded);
                break;
            case NativeMessageType.ContentFailedToLoad:
                loader.ContentFailedToLoad?.Invoke(loader, new() { adSlotName = fields[1], errorMessage = fields[2] });
                break;
            case NativeMessageType.HandledClick:
                loader.HandledClick?.Invoke(loader, ReadClick(fields, 4));
                break;
            case NativeMessageType.FailedHandleClick:
                loader.FailedHandleClick?.Invoke(loader, ReadClick(fields, 5));
                break;
        }
    }

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        Network.DestroyCustomContentLoader(Handle);
        ExistingLoaders.Remove(Handle);
    }

    /// <summary>
    /// Count must match exactly, 4 for a handled click and 5 for a failed one. Otherwise the event
    /// is still raised, with its properties all null.
    /// </summary>
    static ClickEventArgs ReadClick(MessageFields fields, int expected) => fields.Count != expected
        ? new()
        : new() { adSlotName = fields[1], lineItemId = fields[2], urlString = fields[3], errorMessage = fields[4] };

    CustomContent? ReadPiece(string piece)
    {
        // A piece reads lineItemId:slotName:base64, so "12:home:e30=" gives the payload "{}".
        // Fewer than three parts give null, which CreateCustomContent drops; parts after the third
        // are ignored.
        if (piece.Split(':') is not [var lineItemId, var slotName, var encoded, ..]) return null;
        // Checked first because FromBase64String throws on bad input, and one bad piece would then
        // lose the whole batch.
        if (!Base64.IsValid(encoded)) return null;
        var payload = Encoding.UTF8.GetString(Convert.FromBase64String(encoded));
        Logger.Info(payload);
        return new(this, lineItemId, slotName, payload);
    }
}

/// <summary>One ad for the game to draw, which tells the network what became of it.</summary>
public sealed class CustomContent : IDisposable
{
    readonly CustomContentLoader mLoader;
    bool disposed;

    internal CustomContent(CustomContentLoader loader, string lineItemId, string slotName, string payloadString)
    {
        mLoader = loader;
        this.lineItemId = lineItemId;
        this.slotName = slotName;
        JSONPayloadString = payloadString;
    }

    ~CustomContent() => Logger.LogWarning("Dispose() has not been called. The Custom Content object is leaking.");

    public string lineItemId { get; }
    public string slotName { get; }
    public string JSONPayloadString { get; }

    public void TrackDisplayed() => Network.TrackDisplayedCustomContent(mLoader.Handle, lineItemId);

    public void TrackFailedToDisplay(string? message) =>
        Network.TrackFailedToDisplayCustomContent(mLoader.Handle, lineItemId, message);

    public void TrackClicked(string? url) => Network.TrackClickedCustomContent(mLoader.Handle, lineItemId, url);

    /// <summary>The network opens the address, and the loader tells how that went.</summary>
    public void TrackAndHandleClicked(string? url) =>
        Network.HandleAndTrackClickedCustomContent(mLoader.Handle, lineItemId, url);

    public void Dispose()
    {
        // Keeps the finalizer from logging its leak warning; the flag below lets the native piece
        // be destroyed only once.
        GC.SuppressFinalize(this);
        if (disposed) return;
        disposed = true;
        Network.DestroyCustomContent(mLoader.Handle, lineItemId);
    }
}
