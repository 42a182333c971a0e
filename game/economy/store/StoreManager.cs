namespace Pictaro.Economy;

/// <summary>Knows what is sold and what it costs. The server charges by the same numbers.</summary>
public sealed partial class StoreManager
{
    Dictionary<string, StoreProductBase> productCatalog = [];

    public static StoreManager Instance => Game.Get<StoreManager>();

    /// <summary>The player has got this product, or has it for longer.</summary>
    public event Action<StoreProductBase>? UpdateStoreUI;

    /// <summary>The shop that the player is in.</summary>
    public StoreMenu? OpenMenu { get; set; }

    /// <summary>What is shown from now on costs what the server asks.</summary>
    public event Action? PricesChanged;

    public IReadOnlyList<ProductListingSection> ProductListingSections { get; private set; } = [];

    /// <summary>The colours that events give away, and that are sold after them.</summary>
    public EventColorPacks EventPacks { get; } = new();

    /// <summary>Coins for single bombs, which are bought in the middle of a guess.</summary>
    public int BombStartingPrice => BombPrices.Number("starting_coin_price", 80);
    public int BombLowerCapPrice => BombPrices.Number("lower_cap", 80);
    public int BombUpperCapPrice => BombPrices.Number("upper_cap", 80);
    public int BombPriceDelta => BombPrices.Number("delta_step", 80);

    static ExperimentVariables BombPrices => OvraManager.Instance.Variables(OVRAExperimentName.NEW_PX_BOMB_PRICE);
    static PlayerManager Player => PlayerManager.Instance;

    public void Initialize()
    {
        ParseJsonContents(AssetManifest.storeProductsFile);
        EventPacks.ReadEventsColorPacks(AssetManifest.eventsColorPack);
        LoadOVRAData();
    }

    /// <summary>Everything that has a price: the server may have changed it since the game was started.</summary>
    public Task<AssignmentsResult> RefreshPrices() => OvraManager.Instance.LoadExperimentVariantsAsync(() =>
    {
        // What is read from files is read anew: when a sale is over, the shipped prices hold again.
        SoloEventManager.Instance.LoadOVRAData();
        ArtBookManager.Instance.Initialize();
        RewardManager.Instance.Initialize();
        Initialize();
        PricesChanged?.Invoke();
    });

    void LoadOVRAData() =>
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_STORE, OnOVRAStoreExperimentLoaded);

    public StoreProductBase? GetProduct(string productID) =>
        productCatalog.GetValueOrDefault(productID) ?? EventPacks.EventProductsCatalog.GetValueOrDefault(productID);

    /// <summary>0 for what was never bought, or stays.</summary>
    public long GetProductExpiry(string productID) => Player.GetColorProductExpiryTimeStamp(productID);

    /// <summary>At any time: it may have run out since.</summary>
    public bool IsProductPurchased(string productID) =>
        Player.SecurePlayerBlob.Data.PurchasedProductIDs.ContainsKey(productID);

    /// <summary>It is not the player's turn to have it yet, and he has never had it.</summary>
    public bool IsEarly(StoreProductBase product) =>
        Player.Level < product.UnlockLevel && !IsProductPurchased(product.ID);

    public int GetPrice(StoreProductBase product) =>
        product.EarlyUnlockPrice > 0 && IsEarly(product) ? product.EarlyUnlockPrice : product.Price;

    /// <summary>Each bomb that was bought makes the next one dearer.</summary>
    public int GetBombPrice(int bombsUsed) =>
        Math.Max(BombLowerCapPrice, Math.Min(BombUpperCapPrice, BombStartingPrice + bombsUsed * BombPriceDelta));

    /// <summary>Replaces the products, the sections, or both. A damaged document changes neither.</summary>
    public void ParseJsonContents(string? jsonString) => DataFile.Read<StoreManager>(jsonString, document =>
    {
        var json = document as JsonObject ?? throw new FormatException("The products are no object.");
        var catalog = json.GetValueOrDefault("products") is JsonObject products
            ? ReadProducts(products)
            : productCatalog;
        ProductListingSections = json.ContainsKey("store_listings")
            ? [.. json.ObjectsAt("store_listings").Select(section => ProductListingSection.Init(section, catalog))]
            : [.. ProductListingSections.Select(section => Relink(section, catalog))];
        productCatalog = catalog;
        PostInitializeProductListingSections();
    });

    public void RaiseUpdateStoreUI(StoreProductBase product) => UpdateStoreUI?.Invoke(product);

    /// <summary>Of two with one id the first counts.</summary>
    static Dictionary<string, StoreProductBase> ReadProducts(JsonObject json)
    {
        StoreProductBase?[] products =
        [
            .. json.ObjectsAt("coin").Select(product => StoreProduct.Parse(product, StoreProductType.COIN)),
            .. json.ObjectsAt("bomb").Select(product => StoreProduct.Parse(product, StoreProductType.BOMB)),
            .. json.ObjectsAt("colorpack").Select(ColorProduct.Parse),
            .. json.ObjectsAt("combo").Select(ComboProduct.Parse),
        ];
        return products.OfType<StoreProductBase>().DistinctBy(product => product.ID)
            .ToDictionary(product => product.ID);
    }

    /// <summary>A section that stays has to show the new prices, for those are what the server takes.</summary>
    static ProductListingSection Relink(ProductListingSection section, Dictionary<string, StoreProductBase> catalog)
    {
        var listings = new List<ProductListing>();
        foreach (var listing in section.ProductListings)
        {
            if (catalog.GetValueOrDefault(listing.ProductID) is not { } product) continue;
            product.IsRePurchaseable = listing.Product.IsRePurchaseable;
            listings.Add(listing with { Product = product });
        }
        return section with { ProductListings = listings };
    }

    void PostInitializeProductListingSections()
    {
        foreach (var (product, _, _, _, _) in ProductListingSections.SelectMany(section => section.ProductListings))
        {
            if (product is ComboProduct combo)
                combo.componentProducts = [.. combo.componentProductIDs.Select(GetProduct).OfType<StoreProductBase>()];
            if (!product.IsRePurchaseable && IsProductPurchased(product.ID) && !Player.IsProductExpired(product.ID))
                product.IsPurchased = true;
        }
    }

    void OnOVRAStoreExperimentLoaded(ExperimentVariables variables) =>
        ParseJsonContents(variables.Text("storeListings"));
}
