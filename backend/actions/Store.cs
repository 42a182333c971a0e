namespace Pictaro.Backend.Actions;

sealed record Product(string Id, string Kind, int Price, int FirstPrice, int Quantity, int Days, List<string> Hues);

/// <summary>What coins buy.</summary>
sealed class Store
{
    const long Day = 86400;
    const string Colors = "colorpack";

    readonly ExperimentSet experiments;
    readonly Dictionary<string, Product> products = [];

    public Store(JsonElement file, JsonElement eventFile, ExperimentSet experiments)
    {
        this.experiments = experiments;
        var listings = JsonText.TryParse(experiments.Variable("new_px_store", "storeListings") ?? "") ?? default;
        var document = listings.Member("products") ?? file.Member("products") ?? default;
        foreach (var kind in new[] { "coin", "bomb", Colors })
            Add(kind, document.Items(kind));
        // Colours that an event gives away, and that are sold after it.
        foreach (var group in eventFile.Items("eventsColorPacks").SelectMany(entry => entry.EnumerateObject()))
            Add(Colors, group.Value.EnumerateArray());
    }

    void Add(string kind, IEnumerable<JsonElement> entries)
    {
        foreach (var product in entries)
            if (product.Flag("enabled") == true && product.Text("ID") is { } id)
                products.TryAdd(id, Read(id, kind, product));
    }

    static Product Read(string id, string kind, JsonElement json)
    {
        int Value(string name) => (int)(json.Number(name) ?? 0);
        return new Product(id, kind, Value("price"), json.Member("UnlockLevel") is null ? 0 : Value("earlyUnlockPrice"), Value("quantity"), Value("expiryDuration"),
            [.. json.Items("colors").Select(color => ColorKey(color.AsText() ?? ""))]);
    }

    /// <summary>Eight hexadecimal digits: red, green, blue and how opaque.</summary>
    static string ColorKey(string color)
    {
        var digits = color.TrimStart('#').ToUpperInvariant();
        return digits.Length == 6 ? digits + "FF" : digits;
    }

    /// <summary>The price of a bomb bought in the middle of a guess; each one may make the next dearer.</summary>
    public int BombPrice(int boughtBefore)
    {
        int Value(string name) => experiments.Number("new_px_bomb_price", name, name == "delta_step" ? 0 : 80);
        return Math.Max(Value("lower_cap"), Math.Min(Value("upper_cap"), Value("starting_coin_price") + boughtBefore * Value("delta_step")));
    }

    public Product Find(string id, string kind) =>
        products.GetValueOrDefault(id) is { } product && product.Kind == kind ? product : throw new InvalidAction("There is no such product.");

    public void Buy(SecureRecord record, string id, string kind, long now)
    {
        var product = Find(id, kind);
        var owned = record.Part("PurchasedProductIDs");
        if (kind != Colors)
        {
            record.Pay(product.Price);
            record.Add(kind == "coin" ? "Coins" : "Bombs", product.Quantity);
            return;
        }
        if (owned.ContainsKey(id) && Expiry(record, id) > now)
            throw new InvalidAction("The colours are owned already.");
        record.Pay(product.FirstPrice > 0 && !owned.ContainsKey(id) ? product.FirstPrice : product.Price);
        Give(record, product, now);
    }

    /// <summary>Colours that are won. False when there is no such pack.</summary>
    public bool GiveColors(SecureRecord record, string id, long now)
    {
        if (products.GetValueOrDefault(id) is not { Kind: Colors } pack)
            return false;
        Give(record, pack, now);
        return true;
    }

    static void Give(SecureRecord record, Product product, long now)
    {
        record.Part("PurchasedProductIDs")[product.Id] = new JsonArray("0");
        SetExpiry(record, product, now + product.Days * Day);
    }

    /// <summary>More days for colours that are owned, once for each pack.</summary>
    public void Extend(SecureRecord record, string id, int days, long now)
    {
        var product = Find(id, Colors);
        var extensions = record.Part("ProductExtensionCounts");
        if (Expiry(record, id) <= now || extensions.ContainsKey(id))
            throw new InvalidAction("These colours can't be extended.");
        extensions[id] = 1;
        SetExpiry(record, product, Expiry(record, id) + days * Day);
    }

    static long Expiry(SecureRecord record, string id) =>
        record.Part("PurchasedProductExpiryTimestamps")[id] is JsonArray { Count: > 0 } times ? times[0]!.GetValue<long>() : 0;

    static void SetExpiry(SecureRecord record, Product product, long expiry)
    {
        record.Part("PurchasedProductExpiryTimestamps")[product.Id] = new JsonArray(expiry);
        foreach (var color in product.Hues)
            record.Part("ColorsData")[color] = expiry;
    }
}
