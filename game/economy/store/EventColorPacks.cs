/*
 * Reads the colour packs of events from a JSON document and answers which packs an event has,
 * which section shows them and whether a colour belongs to any of them. ReadEventsColorPacks fills
 * all the lookups in one go, and they share the same product objects. Until it has succeeded once,
 * the lookups find nothing.
 */
namespace Pictaro.Economy;

/// <summary>A pack of an event, and the time before which it is sold to nobody.</summary>
public sealed record EventColorPack(ColorProduct ColorProduct, long AvailableForPurchase)
{
    /// <summary>
    /// A pack without a time gets 0, so no time holds it back.
    /// </summary>
    public static EventColorPack? Parse(JsonObject json) =>
        ColorProduct.Parse(json) is { } product ? new(product, json.LongAt("availableForPurchase") ?? 0) : null;
}

/// <summary>The colours of the live events, as their file has them.</summary>
public sealed class EventColorPacks
{
    Dictionary<string, List<EventColorPack>> packsByEvent = [];
    List<ProductListingSection> sections = [];
    HashSet<string> colors = [];

    public IReadOnlyDictionary<string, StoreProductBase> EventProductsCatalog { get; private set; } =
        new Dictionary<string, StoreProductBase>();

    /// <summary>A damaged file changes nothing.</summary>
    public void ReadEventsColorPacks(string? text) => DataFile.Read<EventColorPacks>(text, document =>
    {
        var json = document as JsonObject ?? throw new FormatException("The packs are no object.");
        // Event types match in any case; when a type occurs twice, its later list replaces the
        // earlier.
        var events = new Dictionary<string, List<EventColorPack>>(StringComparer.OrdinalIgnoreCase);
        foreach (var (type, packs) in json.ObjectsAt("eventsColorPacks").SelectMany(entry => entry))
            events[type] = [.. DataFile.Objects(packs).Select(EventColorPack.Parse).OfType<EventColorPack>()];
        // Several events may hold the same pack. Without this, ToDictionary would throw on the
        // second ID.
        var products = events.Values.SelectMany(packs => packs, (_, pack) => pack.ColorProduct)
            .DistinctBy(pack => pack.ID).ToList();
        var catalog = products.ToDictionary(product => product.ID, StoreProductBase (product) => product);
        // A section without a title throws before this first assignment, so the fields all keep
        // their old contents.
        sections = [.. json.ObjectsAt("store_listings")
            .Select(section => ProductListingSection.Init(section, catalog))];
        packsByEvent = events;
        EventProductsCatalog = catalog;
        colors = [.. products.SelectMany(product => product.ColorList).Select(ColorTypeConverter.ToRGBHex)];
    });

    /// <summary>
    /// Goes by the first listing alone, so sections without listings are never found.
    /// </summary>
    public ProductListingSection? GetEventProductListing(StoreProductType type) =>
        sections.Find(section => section.ProductListings is [var first, ..] && first.Product.type == type);

    /// <param name="hex">"#RRGGBB"</param>
    public bool HasEventColorPackMapping(string hex) => colors.Contains(hex);

    public IReadOnlyList<EventColorPack> GetEventColorPacksOfEvent(string eventType) =>
        packsByEvent.GetValueOrDefault(eventType) ?? [];

    public EventColorPack? Find(string productID) =>
        packsByEvent.Values.SelectMany(packs => packs).FirstOrDefault(pack => pack.ColorProduct.ID == productID);
}
