using System.Globalization;

namespace Pictaro.Economy;

/// <summary>
/// What the experiments say about the art book. Until they do it is off; what cannot be read stays as it was.
/// </summary>
public sealed class ArtBookParams
{
    public string? Variant { get; private set; }
    public string ArtBookTierExpVariant { get; private set; } = "";
    public string ArtBookCategorySelectionPriceExpVariant { get; private set; } = "";
    public string? CreditMultiplierVariant { get; private set; }
    public string? FramesVariant { get; private set; }
    public string? HomeToasterVariant { get; private set; }

    public int StartTimestamp { get; private set; }
    public int StartLevel { get; private set; } = 1;
    public float EasyMultiplier { get; private set; } = 1;
    public float MediumMultiplier { get; private set; } = 1;
    public float HardMultiplier { get; private set; } = 1;

    /// <summary>Frames by the number of completed categories that earns them.</summary>
    public OrderedDictionary<int, string> FramesDict { get; private set; } = [];

    /// <summary>Whether home tells of a category that has run out.</summary>
    public bool IsHomeToasterEnabled { get; private set; }

    public void ParseArtBookOnOffParamsFromOVRA(string variant, JsonObject variables)
    {
        Variant = variant;
        StartTimestamp = Utils.GetIntOrDefault(variables, "startTimestamp", StartTimestamp);
        StartLevel = Utils.GetIntOrDefault(variables, "level", StartLevel);
    }

    public void ParseArtBookCreditMultiplierParamsFromOVRA(string variant, JsonObject variables)
    {
        CreditMultiplierVariant = variant;
        EasyMultiplier = Real("easy") ?? EasyMultiplier;
        MediumMultiplier = Real("medium") ?? MediumMultiplier;
        HardMultiplier = Real("hard") ?? HardMultiplier;

        float? Real(string key) =>
            float.TryParse(variables.TextAt(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var real)
                ? real
                : null;
    }

    public void ParseArtBookFramesParamsFromOVRA(string variant, JsonObject variables)
    {
        FramesVariant = variant;
        DataFile.Read<ArtBookParams>(variables.TextAt("frameGrantInfo"), document =>
        {
            if (document == null) return;
            var grants = document as JsonObject ?? throw new FormatException("The frames are no object.");
            var frames = new OrderedDictionary<int, string>();
            foreach (var icon in grants.Keys)
                if (grants.IntAt(icon) is { } completed) frames[completed] = icon;
            FramesDict = frames;
        });
    }

    public void ParseArtBookHomeToasterParamsFromOVRA(string variant, JsonObject variables)
    {
        HomeToasterVariant = variant;
        IsHomeToasterEnabled = Utils.GetBoolOrDefault(variables, "enabled", IsHomeToasterEnabled);
    }

    public void ParseArtBookTiersFromOVRA(
        string variant, JsonObject variables, List<ArtBookCategoryMetaData> categories)
    {
        ArtBookTierExpVariant = variant;
        Override(variables, "tierInfo", categories, (category, change) =>
            category.Tiers.Find(tier => tier.ID == change.IntAt("ID"))?.UpdateArtBookCategoryTierMetaData(change));
    }

    public void ParseArtBookCategorySelectionPriceParamsFromOVRA(
        string variant, JsonObject variables, List<ArtBookCategoryMetaData> categories)
    {
        ArtBookCategorySelectionPriceExpVariant = variant;
        Override(variables, "categoryPricing", categories, (category, change) => category.UpdatePrices(change));
    }

    static void Override(
        JsonObject variables, string key, List<ArtBookCategoryMetaData> categories,
        Action<ArtBookCategoryMetaData, JsonObject> apply) =>
        DataFile.Read<ArtBookParams>(variables.TextAt(key), changes =>
        {
            foreach (var change in DataFile.Objects(changes))
                if (categories.Find(category => category.ID == change.IntAt("categoryID")) is { } category)
                    apply(category, change);
        });
}
