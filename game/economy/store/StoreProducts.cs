namespace Pictaro.Economy;

/// <summary>Something that the shop sells for coins. All its listings share the one object.</summary>
public abstract class StoreProductBase
{
    protected StoreProductBase(JsonObject json, StoreProductType type)
    {
        this.type = type;
        ID = json.TextAt("ID") ?? "";
        TitleKey = json.TextAt("title") ?? "";
        ImageFile = json.TextAt("image_file") ?? "";
        Price = json.IntAt("price") ?? 0;
        RebuyPrice = json.IntAt("RebuyPrice") ?? 0;
        if (json.IntAt("UnlockLevel") is not { } level) return;
        UnlockLevel = level;
        EarlyUnlockPrice = json.IntAt("earlyUnlockPrice") ?? 0;
    }

    public StoreProductType type { get; }
    public string ID { get; }
    public string TitleKey { get; }
    public string ImageFile { get; }
    public int Price { get; }
    public int RebuyPrice { get; }

    /// <summary>Below it the product is shown as an early one. 0 for none, as with its price.</summary>
    public int UnlockLevel { get; }

    /// <summary>For whoever has never owned it.</summary>
    public int EarlyUnlockPrice { get; }

    public bool IsRePurchaseable { get; set; } = true;
    public bool IsPurchased { get; set; }

    public virtual string GetTitle() => T(TitleKey);

    /// <summary>Others are dropped from their document.</summary>
    protected static bool IsEnabled(JsonObject json) => json.FlagAt("enabled") == true && json.TextAt("ID") != null;
}

/// <summary>Coins or bombs.</summary>
public sealed class StoreProduct : StoreProductBase
{
    StoreProduct(JsonObject json, StoreProductType type) : base(json, type) => Quantity = json.IntAt("quantity") ?? 0;

    public int Quantity { get; }

    public static StoreProduct? Parse(JsonObject json, StoreProductType type) =>
        IsEnabled(json) ? new(json, type) : null;

    public override string GetTitle() => Formatter.formatNumber(Quantity, "number");
}

/// <summary>Colours to draw with for some days.</summary>
public sealed class ColorProduct : StoreProductBase
{
    ColorProduct(JsonObject json) : base(json, StoreProductType.COLORS)
    {
        ColorList = json.TextsAt("colors").ConvertAll(Utils.GetColorFromHexString);
        expiryDuration = json.IntAt("expiryDuration") ?? 0;
    }

    public IReadOnlyList<Color> ColorList { get; }

    /// <summary>Days.</summary>
    public int expiryDuration { get; }

    public static ColorProduct? Parse(JsonObject json) => IsEnabled(json) ? new(json) : null;
}

/// <summary>Several products as one. The server has no way to sell it.</summary>
public sealed class ComboProduct : StoreProductBase
{
    ComboProduct(JsonObject json) : base(json, StoreProductType.COMBO) =>
        componentProductIDs = json.TextsAt("component_IDs");

    public IReadOnlyList<string> componentProductIDs { get; }

    /// <summary>Those that the catalogue has.</summary>
    public IReadOnlyList<StoreProductBase> componentProducts { get; internal set; } = [];

    public static ComboProduct? Parse(JsonObject json) => IsEnabled(json) ? new(json) : null;
}
