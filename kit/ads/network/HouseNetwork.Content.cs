/*
 * Hands out house tips as data and follows what becomes of them. A load registers each piece under
 * an id of its own and sends all of them in one message; the game then names that id when it
 * shows, clicks or drops a piece. The loader passed along with the id is not consulted, since the
 * piece remembers its own.
 */
using System.Text;

namespace Corvane.Ads;

// Ads for the game to draw itself: a few tips as JSON.
public sealed partial class HouseNetwork
{
    const int PiecesOfALoad = 3;

    readonly Dictionary<string, (Thing Loader, string Slot)> pieces = [];

    public NativeHandle CreateCustomContentLoader() => isInitialized ? new(new Thing()) : NativeHandle.Zero;

    /// <summary>
    /// While the network is paused the load is held, and the loader is checked only when it runs:
    /// one destroyed meanwhile gets no answer.
    /// </summary>
    public void LoadCustomContent(NativeHandle loader, string? adSlotName) => WhenRunning(() =>
    {
        if (Living<Thing>(loader) is not { } asking || adSlotName == null) return;
        var slot = Field(adSlotName);
        if (!HasFill(slot))
        {
            Send(to => to.OnCustomContentFailedToLoad, $"{asking.Hash}|{slot}|No fill");
            return;
        }
        var loaded = Enumerable.Range(0, PiecesOfALoad).Select(_ => NewPiece(asking, slot));
        // Joining runs the lazy query, so the pieces are registered before the message goes out.
        // It reads like "12|slot|13:slot:base64|14:slot:base64|15:slot:base64".
        Send(to => to.OnCustomContentLoaded, string.Join('|', [asking.Hash, slot, .. loaded]));
    });

    public void DestroyCustomContentLoader(NativeHandle loader) => Living<Thing>(loader)?.IsDestroyed = true;

    public void DestroyCustomContent(NativeHandle loader, string lineItemId) => pieces.Remove(lineItemId);

    public void TrackDisplayedCustomContent(NativeHandle loader, string lineItemId) =>
        TrackPiece(lineItemId, "displayed", null);

    public void TrackFailedToDisplayCustomContent(NativeHandle loader, string lineItemId, string? errorMessage) =>
        TrackPiece(lineItemId, "failed_to_display", errorMessage);

    public void TrackClickedCustomContent(NativeHandle loader, string lineItemId, string? url) =>
        TrackPiece(lineItemId, "clicked", url);

    public void HandleAndTrackClickedCustomContent(NativeHandle loader, string lineItemId, string? url)
    {
        if (!pieces.TryGetValue(lineItemId, out var piece)) return;
        TrackClickedCustomContent(loader, lineItemId, url);
        // The address comes from outside and could hold the separator, so its bars are escaped.
        var click = $"{piece.Loader.Hash}|{piece.Slot}|{lineItemId}|{url?.Replace("|", "%7C")}";
        // Anything but an absolute http or https address, null included, is reported as failed,
        // though the click has been tracked by then.
        if (Uri.TryCreate(url, UriKind.Absolute, out var address) && address.Scheme is "http" or "https")
        {
            Engine.OpenAddress(address.AbsoluteUri);
            Send(to => to.OnHandledClick, click);
        }
        else Send(to => to.OnFailedHandleClick, click + "|Not a web address");
    }

    string NewPiece(Thing loader, string slot)
    {
        // This Thing is made only for its number, which no loader or slot shares.
        var lineItemId = new Thing().Hash;
        pieces[lineItemId] = (loader, slot);
        var content = new JsonObject { ["text"] = HouseAd.Next().Text, ["image"] = HouseAd.OfferImageUrl };
        return $"{lineItemId}:{slot}:{Convert.ToBase64String(Encoding.UTF8.GetBytes(Json.Serialize(content)))}";
    }

    void TrackPiece(string lineItemId, string step, string? detail)
    {
        if (pieces.TryGetValue(lineItemId, out var piece)) Track("custom_content", piece.Slot, step, detail);
    }
}
