namespace Pictaro.Economy;

/// <summary>A discount or a bonus. It is only shown: price and quantity contain it already.</summary>
public sealed record Discount(int Percentage = 0, long StartTime = 0, long EndTime = 0)
{
    /// <summary>Its percentage is 0 unless it holds now.</summary>
    public static Discount Parse(object? discountObj)
    {
        if (discountObj is not JsonObject json) return new();
        var discount = new Discount(
            json.IntAt("percentage") ?? 0, json.LongAt("start_time") ?? 0, json.LongAt("end_time") ?? 0);
        return discount.IsValid(SessionManager.ServerTime) ? discount : discount with { Percentage = 0 };
    }

    public bool IsValid(long now) =>
        Percentage > 0 && (StartTime > 0 && EndTime > 0 ? StartTime <= now && now <= EndTime : Percentage <= 100);
}

/// <summary>The place of a product in the shop.</summary>
/// <param name="Tag">The key of a text, or empty.</param>
/// <param name="AdsEnabled">It is had for watching a film.</param>
public sealed record ProductListing(
    StoreProductBase Product, string Tag, bool AdsEnabled, Discount Discount, Discount BonusAmount)
{
    public string ProductID => Product.ID;

    /// <summary>None for a product that the catalogue lacks.</summary>
    public static ProductListing? Init(JsonObject json, IReadOnlyDictionary<string, StoreProductBase> productCatalog)
    {
        if (productCatalog.GetValueOrDefault(json.TextAt("ID") ?? "") is not { } product) return null;
        product.IsRePurchaseable =
            product is not ColorProduct && (json.FlagAt("isRepurchaseable") ?? product.IsRePurchaseable);
        return new(product, json.TextAt("tag") ?? "", product is not ComboProduct && json.FlagAt("w2e") == true,
            Discount.Parse(json.GetValueOrDefault("discount")), Discount.Parse(json.GetValueOrDefault("bonus")));
    }
}

/// <summary>Listings under one title.</summary>
public sealed record ProductListingSection(string TitleKey, IReadOnlyList<ProductListing> ProductListings)
{
    public bool HasComboProducts => ProductListings.Any(listing => listing.Product is ComboProduct);

    public static ProductListingSection Init(JsonObject json,
        IReadOnlyDictionary<string, StoreProductBase> productCatalog)
    {
        var listings = json.ObjectsAt("listings").Select(listing => ProductListing.Init(listing, productCatalog));
        var title = json.TextAt("title") ?? throw new FormatException("A section has no title.");
        return new(title, [.. listings.OfType<ProductListing>()]);
    }

    public string GetTitle() => T(TitleKey);
}
