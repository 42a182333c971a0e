namespace Pictaro.Economy;

/// <summary>
/// A page of the art book: a kind of words, what it costs, and its ladder. A number of -1 is not set.
/// </summary>
public sealed class ArtBookCategoryMetaData
{
    public int ID { get; init; }
    public string Name { get; init; } = "";
    public int ActualPrice1Day { get; private set; } = -1;
    public int ActualPrice5Day { get; private set; } = -1;

    /// <summary>For whoever has completed it.</summary>
    public int DiscountedPrice1Day { get; private set; } = -1;
    public int DiscountedPrice5Day { get; private set; } = -1;

    /// <summary>At least one, numbered from 1 in their order.</summary>
    public List<ArtBookCategoryTierMetaData> Tiers { get; init; } = [];

    public string Title => T("art_book_" + Name);
    public IEnumerable<string> Badges => Tiers.Select(tier => tier.Badge).Where(badge => badge != "");

    /// <summary>The player's, if he has begun.</summary>
    public ArtBookProgress? Progress => PlayerManager.Instance.ArtBookProgressDict.GetValueOrDefault(ID);
    public bool IsCompleted => NextTier == null;

    /// <summary>The one that the player is on his way to.</summary>
    public ArtBookCategoryTierMetaData? NextTier => Tiers.ElementAtOrDefault(Progress?.CurrentTier ?? 0);

    public static ArtBookCategoryMetaData Parse(JsonObject json)
    {
        var category = new ArtBookCategoryMetaData
        {
            ID = json.IntAt("ID") ?? 0,
            Name = json.TextAt("name") ?? "",
            Tiers = [.. json.ObjectsAt("tiers").Select(ArtBookCategoryTierMetaData.Parse)],
        };
        category.UpdatePrices(json);
        return category.Tiers.Count > 0 ? category : throw new FormatException($"\"{category.Name}\" has no tiers.");
    }

    /// <summary>Takes those that are set.</summary>
    public void UpdatePrices(JsonObject json)
    {
        ActualPrice1Day = Amount(json, "actual_price_1day") ?? ActualPrice1Day;
        DiscountedPrice1Day = Amount(json, "discounted_price_1day") ?? DiscountedPrice1Day;
        ActualPrice5Day = Amount(json, "actual_price_5day") ?? ActualPrice5Day;
        DiscountedPrice5Day = Amount(json, "discounted_price_5day") ?? DiscountedPrice5Day;
    }

    /// <summary>The credits at which a tier begins.</summary>
    public int CreditsBefore(ArtBookCategoryTierMetaData tier) => Tiers.ElementAtOrDefault(tier.ID - 2)?.Credits ?? 0;

    internal static int? Amount(JsonObject json, string key) => json.IntAt(key) is >= 0 and var amount ? amount : null;
}

/// <summary>A step of the ladder, and what it pays.</summary>
public sealed class ArtBookCategoryTierMetaData
{
    public int ID { get; init; }
    public int Coins { get; private set; } = -1;
    public int Bombs { get; private set; } = -1;

    /// <summary>All credits of the category at which it is complete.</summary>
    public int Credits { get; internal set; } = -1;

    /// <summary>Empty for none.</summary>
    public string Badge { get; private set; } = "";

    public static ArtBookCategoryTierMetaData Parse(JsonObject json)
    {
        var tier = new ArtBookCategoryTierMetaData { ID = json.IntAt("ID") ?? 0 };
        tier.UpdateArtBookCategoryTierMetaData(json);
        return tier;
    }

    /// <summary>Takes what is set.</summary>
    public void UpdateArtBookCategoryTierMetaData(JsonObject json)
    {
        Coins = ArtBookCategoryMetaData.Amount(json, "coins") ?? Coins;
        Bombs = ArtBookCategoryMetaData.Amount(json, "bombs") ?? Bombs;
        Credits = ArtBookCategoryMetaData.Amount(json, "credits") ?? Credits;
        Badge = json.TextAt("badge") ?? Badge;
    }
}

/// <summary>The picture and the colours of a category.</summary>
public sealed record ArtBookCategoryStyling(
    int ID, string? Icon, Color TopCircle, Color CenterCircle, Color BottomCircle,
    Color MainGradientTop, Color MainGradientBottom, Color BorderGradientTop, Color BorderGradientBottom)
{
    public static ArtBookCategoryStyling Parse(JsonObject json)
    {
        return new(json.IntAt("ID") ?? 0, json.TextAt("icon"),
            Of("top_circle"), Of("center_circle"), Of("bottom_circle"),
            Of("main_top_gradient"), Of("main_bottom_gradient"),
            Of("border_top_gradient"), Of("border_bottom_gradient"));

        Color Of(string key) => Color.Parse(json.TextAt(key) ?? "#000000");
    }
}
