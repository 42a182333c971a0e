namespace Pictaro.Backend.Actions;

/// <summary>A player's wallet and progress. Only the server's actions change it.</summary>
sealed class SecureRecord(JsonObject json)
{
    public JsonObject Json => json;

    public long Coins { get => Number("Coins"); set => json["Coins"] = value; }
    public long Bombs { get => Number("Bombs"); set => json["Bombs"] = value; }
    public long Stars { get => Number("SoloStars"); set => json["SoloStars"] = value; }
    public long Experience { get => Number("XP"); set => json["XP"] = value; }
    public int Level { get => (int)Number("Level"); set => json["Level"] = value; }

    /// <summary>The highest level that could be reached when the record was last brought up to date.</summary>
    public int MaxLevel { get => (int)Number("MaxLevel"); set => json["MaxLevel"] = value; }

    /// <summary>
    /// The highest level whose rewards have been given, so that a changed curve never gives them twice.
    /// </summary>
    public int RewardedLevel { get => (int)Number("RewardedLevel"); set => json["RewardedLevel"] = value; }

    /// <summary>Bombs bought since the last guess ended.</summary>
    public int BombsBought { get => (int)Number("BombsBought"); set => json["BombsBought"] = value; }

    public JsonObject Part(string name) => Part(json, name);

    public static JsonObject Part(JsonObject whole, string name)
    {
        if (whole[name] is JsonObject part)
            return part;
        whole[name] = part = [];
        return part;
    }

    /// <summary>Adds a frame or a badge, or renews its time. A time of -1 means for ever.</summary>
    public static void AddIcon(JsonObject owned, string group, string kind, string icon, long until = -1)
    {
        if (owned[group] is not JsonArray list)
            owned[group] = list = [];
        if (list.FirstOrDefault(entry => entry?[kind + "Icon"]?.GetValue<string>() == icon) is { } held)
            held[kind + "Duration"] = until;
        else
            list.Add(new JsonObject { [kind + "Icon"] = icon, [kind + "Duration"] = until });
    }

    long Number(string name) => json[name] is JsonValue value
        ? value.TryGetValue(out long number) ? number : value.GetValue<int>()
        : 0;

    /// <summary>What the player has read before he agreed. Older games do not say it.</summary>
    public long? SeenPrice { get; set; }

    /// <summary>
    /// Takes the price, or refuses the whole action when the coins do not reach or the player has seen another price.
    /// </summary>
    public void Pay(long coins)
    {
        if (SeenPrice is { } seen && seen != coins)
            throw new OtherPrice(coins);
        if (coins < 0 || Coins < coins)
            throw new InvalidAction($"{coins} coins are asked, {Coins} are there.");
        Coins -= coins;
    }

    public void Add(string currency, long amount)
    {
        switch (currency)
        {
            case "Coins":
                Coins += amount;
                break;
            case "Bombs":
                Bombs += amount;
                break;
            case "SoloStars":
                Stars += amount;
                break;
            default:
                throw new InvalidDataException($"\"{currency}\" is no currency.");
        }
    }
}

/// <summary>An action that the rules do not allow. It changes nothing.</summary>
sealed class InvalidAction(string reason) : Exception(reason);

/// <summary>An action that the player would pay more or less for than he knows. It changes nothing.</summary>
sealed class OtherPrice(long coins) : Exception($"The price is {coins} now.")
{
    public long Coins => coins;
}

/// <summary>An action that has been applied before. It changes nothing again.</summary>
sealed class DuplicateAction() : Exception("The same step was taken before.");
