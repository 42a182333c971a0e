namespace Pictaro.Backend.Actions;

sealed record Product(string Id, string Kind, int Price, Early Early, int Quantity, int Days, List<string> Hues);

/// <summary>What a product costs before its level, for whoever has never had it; 0 for no other price.</summary>
readonly record struct Early(int Price, int Level);

/// <summary>How the shop offers a product. What it does not list is not sold.</summary>
sealed record Listing(bool IsRepeatable, bool IsForFilm, bool IsForCoins);

/// <summary>What coins buy.</summary>
sealed class Store
{
    const long Day = 86400;
    const string Colors = "colorpack";

    readonly ExperimentSet experiments;
    readonly Dictionary<string, Product> products = [];
    readonly Dictionary<string, Listing> listings = [];

    /// <summary>The colours of events, and the times before which they are sold to nobody.</summary>
    readonly Dictionary<string, long> eventPacks = [];

    public Store(JsonElement file, JsonElement eventFile, ExperimentSet experiments, Journal journal)
    {
        this.experiments = experiments;
        var changed = JsonText.TryParse(experiments.Variable("new_px_store", "storeListings") ?? "") ?? default;
        if (IsDamaged(changed))
        {
            journal.Write("The listings of the store's experiment are damaged; the shop sells by its file.");
            changed = default;
        }
        var document = changed.Member("products") ?? file.Member("products") ?? default;
        foreach (var kind in new[] { "coin", "bomb", Colors })
            Add(kind, document.Items(kind));
        // Colours that an event gives away, and that are sold after it.
        foreach (var group in eventFile.Items("eventsColorPacks").SelectMany(entry => entry.EnumerateObject()))
        {
            foreach (var pack in group.Value.EnumerateArray())
                if (pack.Text("ID") is { } id && !products.ContainsKey(id))
                    eventPacks[id] = pack.Number("availableForPurchase") ?? 0;
            Add(Colors, group.Value.EnumerateArray());
        }
        List(changed.Member("store_listings") is null ? file : changed);
        List(eventFile);
    }

    /// <summary>The game keeps its old prices then, and a price that cannot be read must not become 0.</summary>
    static bool IsDamaged(JsonElement json) => json.ValueKind switch
    {
        JsonValueKind.Array => json.EnumerateArray().Any(IsDamaged),
        JsonValueKind.Object when json.Member("listings") is not null && json.Text("title") is null => true,
        JsonValueKind.Object when json.Flag("enabled") != false => json.EnumerateObject().Any(IsDamaged),
        _ => false,
    };

    static bool IsDamaged(JsonProperty member) => member.Name switch
    {
        _ when member.Value.ValueKind == JsonValueKind.Null => false,
        "price" or "quantity" or "UnlockLevel" or "earlyUnlockPrice" or "RebuyPrice" or "expiryDuration"
            or "percentage" or "start_time" or "end_time" =>
            !decimal.TryParse($"{member.Value}", CultureInfo.InvariantCulture, out var number) || number % 1 != 0,
        "enabled" or "w2e" or "isRepurchaseable" => !bool.TryParse($"{member.Value}", out _),
        _ => IsDamaged(member.Value),
    };

    /// <summary>The last listing of a product that says so decides whether it is sold again.</summary>
    void List(JsonElement document)
    {
        foreach (var listing in document.Items("store_listings").SelectMany(section => section.Items("listings")))
        {
            var id = listing.Text("ID") ?? "";
            var before = listings.GetValueOrDefault(id) ?? new(IsRepeatable: true, IsForFilm: false, IsForCoins: false);
            var isForFilm = listing.Flag("w2e") == true;
            listings[id] = new(listing.Flag("isRepurchaseable") ?? before.IsRepeatable,
                before.IsForFilm || isForFilm, before.IsForCoins || !isForFilm);
        }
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
        var early = json.Member("UnlockLevel") is null
            ? default
            : new Early(Value("earlyUnlockPrice"), Value("UnlockLevel"));
        return new Product(id, kind, Value("price"), early, Value("quantity"), Value("expiryDuration"),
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
        int Value(string name) => experiments.Number("new_px_bomb_price", name, 80);
        return Math.Max(Value("lower_cap"),
            Math.Min(Value("upper_cap"), Value("starting_coin_price") + boughtBefore * Value("delta_step")));
    }

    public Product Find(string id, string kind) =>
        products.GetValueOrDefault(id) is { } product && product.Kind == kind
            ? product
            : throw new InvalidAction("There is no such product.");

    public void Buy(PlayerAction action, string kind)
    {
        var product = Find(action.Text(0), kind);
        if (listings.GetValueOrDefault(product.Id) is { IsForCoins: false })
            throw new InvalidAction("The product is only had for a film.");
        var isFirst = !action.Record.Part("PurchasedProductIDs").ContainsKey(product.Id);
        var isEarly = product.Early.Price > 0 && isFirst && action.Record.Level < product.Early.Level;
        action.Record.Pay(isEarly ? product.Early.Price : product.Price);
        HandOver(action, product);
    }

    /// <summary>
    /// Gives the product that is listed for a film. False when the film was not watched for such a one.
    /// </summary>
    public bool GiveForFilm(PlayerAction action, string id, string kind)
    {
        if (listings.GetValueOrDefault(id) is not { IsForFilm: true } || Expiry(action.Record, id) > action.Now)
            return false;
        HandOver(action, Find(id, kind));
        return true;
    }

    void HandOver(PlayerAction action, Product product)
    {
        var (record, id) = (action.Record, product.Id);
        if (!listings.TryGetValue(id, out var listing) || (eventPacks.ContainsKey(id) && !IsEventOver(action, id)))
            throw new InvalidAction("The product is not on sale.");
        if (product.Kind == Colors)
        {
            if (Expiry(record, id) > action.Now)
                throw new InvalidAction("The colours are owned already.");
            Give(record, product, action.Now);
            return;
        }
        if (!listing.IsRepeatable && !record.Part("PurchasedProductIDs").TryAdd(id, new JsonArray("0")))
            throw new InvalidAction("The product is sold only once.");
        record.Add(product.Kind == "coin" ? "Coins" : "Bombs", product.Quantity);
    }

    bool IsEventOver(PlayerAction action, string id) => action.Now >= eventPacks[id] && Quest.IsFirstOver(action);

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
        Prolong(record, product, product.Days, now);
    }

    /// <summary>More days for colours that are owned, once for each pack.</summary>
    /// <param name="asked">They may run out while the player watches the film for it.</param>
    public void Extend(SecureRecord record, string id, int days, long asked, long now)
    {
        var product = Find(id, Colors);
        var extensions = record.Part("ProductExtensionCounts");
        if (Expiry(record, id) <= asked || extensions.ContainsKey(id))
            throw new InvalidAction("These colours can't be extended.");
        extensions[id] = 1;
        Prolong(record, product, days, now);
    }

    static long Expiry(SecureRecord record, string id) =>
        record.Part("PurchasedProductExpiryTimestamps")[id] is JsonArray { Count: > 0 } times
            ? times[0]!.GetValue<long>()
            : 0;

    /// <summary>From now on, or for so much longer where the colours are owned already.</summary>
    static void Prolong(SecureRecord record, Product product, int days, long now)
    {
        var expiry = Math.Max(Expiry(record, product.Id), now) + days * Day;
        record.Part("PurchasedProductExpiryTimestamps")[product.Id] = new JsonArray(expiry);
        foreach (var color in product.Hues)
            record.Part("ColorsData")[color] = expiry;
    }
}
