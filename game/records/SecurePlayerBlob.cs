using System.Globalization;

namespace Pictaro.Records;

/// <summary>
/// Wallet and progress of the player. The server alone changes them, by the actions that are reported to it.
/// </summary>
public sealed class SecurePlayerBlob(Pid owner)
    : BaseBlob<SecurePlayerBlobData>(owner, "secure_data", create: false, InitializeSecurePlayerData(owner.Value))
{
    public static SecurePlayerBlobData InitializeSecurePlayerData(long playerID) => new() { PlayerID = playerID };

    internal override string Function => "securePlayerBlob";
}

public sealed class SecurePlayerBlobData : BaseBlobData
{
    public long PlayerID { get; set; }
    public Currency Coins { get; } = new(CurrencyType.Coins);
    public Currency Bombs { get; } = new(CurrencyType.Bombs);
    public Currency SoloStars { get; } = new(CurrencyType.SoloStars);
    public ColorCurrency Colors { get; private set; } = new(GameSettings.colorList);

    /// <summary>
    /// Single bombs that were bought since the last guess ended, in whatever game. Each makes the next one dearer.
    /// </summary>
    public int BombsBought { get; set; }
    public int PlayerXP { get; set; }
    public int Level { get; set; }

    /// <summary>The highest that can be reached.</summary>
    public int MaxLevel { get; set; }
    public bool AccountSuspendedFlag { get; private set; }

    /// <summary>When an advertisement was last watched, by its place in the game.</summary>
    public Dictionary<string, long> AdShownTimestampDict { get; private set; } = [];

    /// <summary>Transactions of every product that was ever bought.</summary>
    public Dictionary<string, List<string>> PurchasedProductIDs { get; private set; } = [];

    /// <summary>The first time is when the product runs out.</summary>
    public Dictionary<string, List<long>> PurchasedProductExpiryTimestamps { get; private set; } = [];

    /// <summary>How often an advertisement has made the product last longer.</summary>
    public Dictionary<string, int> ProductExtensionCountsDict { get; private set; } = [];
    public Dictionary<int, ArtBookProgress> ArtBookProgressDict { get; private set; } = [];

    /// <summary>As it came, for whoever wants to remember how it was.</summary>
    public string Text { get; private set; } = "";

    /// <summary>0 for none.</summary>
    public int SelectedArtBookCategoryID { get; set; }
    public Dictionary<BadgeType, Dictionary<string, List<BadgeIcon>>> AllBadges { get; private set; } = [];
    public Dictionary<FrameType, List<FrameIcon>> AllFrames { get; private set; } = [];

    public static SecurePlayerBlobData Read(string text)
    {
        var data = new SecurePlayerBlobData();
        data.MergeFrom(text);
        return data;
    }

    public override string ToStringData() => throw new NotSupportedException("Only the server writes this record.");

    public override void MergeFrom(string text)
    {
        if (RecordText.ReadObject(text) is not { } json) return;
        Text = text;
        PlayerID = Utils.GetLongOrDefault(json, "PlayerID", PlayerID);
        Coins.Count = Utils.GetLongOrDefault(json, "Coins", Coins.Count);
        Bombs.Count = Utils.GetLongOrDefault(json, "Bombs", Bombs.Count);
        BombsBought = Utils.GetIntOrDefault(json, "BombsBought");
        SoloStars.Count = Utils.GetLongOrDefault(json, "SoloStars");
        Colors = ReadColors(Part(json, "ColorsData"));
        PlayerXP = Utils.GetIntOrDefault(json, "XP", PlayerXP);
        Level = Utils.GetIntOrDefault(json, "Level", Level);
        MaxLevel = Utils.GetIntOrDefault(json, "MaxLevel", MaxLevel);
        AccountSuspendedFlag = Utils.GetBoolOrDefault(json, "AccountSuspended", AccountSuspendedFlag);
        AdShownTimestampDict = ReadMap(json, "AdShownTimestamps",
            (times, place) => Utils.GetLongOrDefault(times, place));
        PurchasedProductIDs = ReadMap(json, "PurchasedProductIDs",
            (products, id) => ReadList(products[id]).ConvertAll(ConvertInvariant.ToString));
        PurchasedProductExpiryTimestamps = ReadMap(json, "PurchasedProductExpiryTimestamps",
            (products, id) => ReadList(products[id]).OfType<long>().ToList());
        ProductExtensionCountsDict = ReadMap(json, "ProductExtensionCounts",
            (products, id) => Utils.GetIntOrDefault(products, id));
        ArtBookProgressDict = ArtBookProgress.ReadAll(Part(json, "ArtBookProgress"));
        SelectedArtBookCategoryID = Utils.GetIntOrDefault(json, "SelectedArtBookCategoryID", SelectedArtBookCategoryID);
        AllBadges = IconLists.ParseBadgeIconsOfType(Part(json, "Badges"));
        AllFrames = IconLists.ParseFrameIconsOfEvents(Part(json, "Frames"));
    }

    /// <summary>Everybody's colours come first, and never run out.</summary>
    static ColorCurrency ReadColors(JsonObject stored)
    {
        var colors = new ColorCurrency(GameSettings.colorList);
        foreach (var hex in stored.Keys)
            colors.ColorList.TryAdd(Utils.GetColorFromHexString(hex), new(Utils.GetLongOrDefault(stored, hex)));
        return colors;
    }

    static JsonObject Part(JsonObject json, string key) => json.GetValueOrDefault(key) as JsonObject ?? [];

    static List<object?> ReadList(object? stored) => stored as List<object?> ?? [];

    static Dictionary<string, T> ReadMap<T>(JsonObject json, string key, Func<JsonObject, string, T> read)
    {
        var stored = Part(json, key);
        return stored.Keys.ToDictionary(name => name, name => read(stored, name));
    }
}

/// <summary>How far the player has come in a category of the art book. Times are in seconds.</summary>
public sealed record ArtBookProgress
{
    public int PurchaseTimestamp { get; set; }
    public int ExpiryTimestamp { get; set; }
    public int CurrentTier { get; set; }
    public int CurrentCredits { get; set; }

    /// <summary>The credits at which the current tier began.</summary>
    public int LastTierCreditsLimit { get; set; }

    /// <summary>And those at which it ends.</summary>
    public int CurrentTierCreditsLimit { get; set; }

    /// <summary>Stored as "c-3": "purchased,expires,tier,credits,from,to". Other entries are passed over.</summary>
    internal static Dictionary<int, ArtBookProgress> ReadAll(JsonObject stored)
    {
        var categories = new Dictionary<int, ArtBookProgress>();
        foreach (var (name, value) in stored)
        {
            if (name.Split('-') is not [_, var number] || !TryParse(number, out var category) || category < 1) continue;
            var parts = ConvertInvariant.ToString(value).Split(',')
                .Select(part => TryParse(part, out var read) ? read : (int?)null).ToArray();
            if (parts is [{ } purchased, { } expires, { } tier, { } credits, { } from, { } to, ..])
                categories[category] = new()
                {
                    PurchaseTimestamp = purchased,
                    ExpiryTimestamp = expires,
                    CurrentTier = tier,
                    CurrentCredits = credits,
                    LastTierCreditsLimit = from,
                    CurrentTierCreditsLimit = to,
                };
        }
        return categories;
    }

    static bool TryParse(string text, out int number) =>
        int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out number);
}
