/*
 * Turns the variables of experiments into settings of the art book. Each Parse method stores the
 * variant it is given; plain values are then read with the present value as the fallback, so a
 * later call that lacks one leaves the earlier one standing. Changes to tiers and prices are not
 * kept here but written through Override into the categories handed in. Those lists must therefore
 * be filled before the call, as a change whose category is not found is dropped.
 */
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

    public void ParseArtBookOnOffParamsFromOVRA(ExperimentVariables variables)
    {
        Variant = variables.Variant;
        StartTimestamp = variables.Number("startTimestamp", StartTimestamp);
        StartLevel = variables.Number("level", StartLevel);
    }

    public void ParseArtBookCreditMultiplierParamsFromOVRA(ExperimentVariables variables)
    {
        CreditMultiplierVariant = variables.Variant;
        EasyMultiplier = variables.Real("easy", EasyMultiplier);
        MediumMultiplier = variables.Real("medium", MediumMultiplier);
        HardMultiplier = variables.Real("hard", HardMultiplier);
    }

    public void ParseArtBookFramesParamsFromOVRA(ExperimentVariables variables)
    {
        // The JSON maps a picture to a number, and FramesDict turns that round: {"a": 3, "b": 5}
        // becomes 3 to "a" and 5 to "b". Entries keep the order of the JSON and are not sorted by
        // number. Of two pictures with the same number the later one wins.
        FramesVariant = variables.Variant;
        DataFile.Read<ArtBookParams>(variables.Text("frameGrantInfo"), document =>
        {
            if (document == null) return;
            var grants = document as JsonObject ?? throw new FormatException("The frames are no object.");
            var frames = new OrderedDictionary<int, string>();
            foreach (var icon in grants.Keys)
                if (grants.IntAt(icon) is { } completed) frames[completed] = icon;
            // Assigned last, so an exception further up leaves the former frames whole.
            FramesDict = frames;
        });
    }

    public void ParseArtBookHomeToasterParamsFromOVRA(ExperimentVariables variables)
    {
        HomeToasterVariant = variables.Variant;
        IsHomeToasterEnabled = variables.Flag("enabled", IsHomeToasterEnabled);
    }

    public void ParseArtBookTiersFromOVRA(
        ExperimentVariables variables, List<ArtBookCategoryMetaData> categories)
    {
        ArtBookTierExpVariant = variables.Variant;
        // A change without a readable ID compares as null, matches no tier and is skipped.
        Override(variables, "tierInfo", categories, (category, change) =>
            category.Tiers.Find(tier => tier.ID == change.IntAt("ID"))?.UpdateArtBookCategoryTierMetaData(change));
    }

    public void ParseArtBookCategorySelectionPriceParamsFromOVRA(
        ExperimentVariables variables, List<ArtBookCategoryMetaData> categories)
    {
        ArtBookCategorySelectionPriceExpVariant = variables.Variant;
        Override(variables, "categoryPricing", categories, (category, change) => category.UpdatePrices(change));
    }

    /// <summary>
    /// Walks the changes in their order and hands each to apply with the category that its
    /// categoryID names. They take effect one by one, so those already applied stay if a later one
    /// throws.
    /// </summary>
    static void Override(
        ExperimentVariables variables, string key, List<ArtBookCategoryMetaData> categories,
        Action<ArtBookCategoryMetaData, JsonObject> apply) =>
        DataFile.Read<ArtBookParams>(variables.Text(key), changes =>
        {
            foreach (var change in DataFile.Objects(changes))
                if (categories.Find(category => category.ID == change.IntAt("categoryID")) is { } category)
                    apply(category, change);
        });
}
