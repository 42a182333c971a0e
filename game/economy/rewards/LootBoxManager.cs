/*
 * Reads loot boxes from JSON into a table by ID, and looks them up or credits their contents to
 * the player. Initialize has to fill the table before GetLootBox or GrantLootBox can find
 * anything. The two static helpers need no table: GetLootBoxRewards flattens boxes into one list,
 * and GetDictRewards sums such a list into amounts by currency name, the form in which a
 * RewardPopup takes them.
 */
namespace Pictaro.Economy;

public sealed record LootBoxReward(CurrencyType CurrencyType, int Quantity);

/// <summary>Rewards that come together, under the name by which levels and events ask for them.</summary>
public sealed record LootBoxModel(string ID, IReadOnlyList<LootBoxReward> Rewards);

/// <summary>Knows what is in every loot box.</summary>
public sealed class LootBoxManager
{
    readonly Dictionary<string, LootBoxModel> lootBoxes = [];

    public static LootBoxManager Instance => Game.Get<LootBoxManager>()!;

    public void Initialize() => ParseJsonContents(AssetManifest.lootBoxDataFile);

    /// <summary>A fault ends it with the boxes before.</summary>
    public void ParseJsonContents(string? jsonString)
    {
        try
        {
            // Without a text it reads a JSON null. That is no object, so the method returns and
            // the table stays as it was.
            var reader = new JsonReader(jsonString ?? "null");
            if (reader.Peek() != JsonToken.ObjectBegin || !reader.ReadObjectStart()) return;
            // Only the first key is looked at: "boxes" has to come before all others, or nothing
            // is read.
            if (reader.ReadKey()?.ToString() != "boxes") return;
            // Cleared only once the key is found, so a text without it keeps the former boxes. If
            // the value is not an array, the table stays empty.
            lootBoxes.Clear();
            if (reader.Peek() != JsonToken.ArrayBegin) return;
            reader.ReadArrayStart();
            for (var more = reader.ReadArrayInitial(); more; more = reader.ReadArrayNext())
            {
                var box = ReadBox(reader.ReadDictionary());
                // A second box with the same ID throws here. The first one stays, and the boxes
                // after the duplicate are not read.
                lootBoxes.Add(box.ID, box);
            }
        }
        catch (Exception e)
        {
            Log<LootBoxManager>.Error("Parsing error : {0}", e.Message);
        }
    }

    public LootBoxModel? GetLootBox(string id) => lootBoxes.GetValueOrDefault(id);

    /// <summary>Reports the box as granted. Not for levels: what they bring comes with the server's answer.</summary>
    public void GrantLootBox(string id, string eventName)
    {
        // An unknown ID is logged and credits nothing.
        if (GetLootBox(id) is not { } box)
        {
            Log<LootBoxManager>.Error("Unable to find lootbox {0}", id);
            return;
        }
        foreach (var (currency, quantity) in box.Rewards)
            PlayerManager.Instance.AddCredit(quantity, currency, isPaid: false, eventName);
    }

    /// <summary>None without boxes.</summary>
    public static List<LootBoxReward>? GetLootBoxRewards(IReadOnlyCollection<LootBoxModel?>? boxes) =>
        boxes is { Count: > 0 } ? [.. boxes.SelectMany(box => box?.Rewards ?? [])] : null;

    /// <summary>The sum of each currency, by its name. None without rewards.</summary>
    public static Dictionary<string, int>? GetDictRewards(IReadOnlyCollection<LootBoxReward?>? rewards)
    {
        // Null entries are skipped, so a list of nothing else gives an empty dictionary rather
        // than null. Coins 5, Bombs 1 and Coins 10 become Coins 15 and Bombs 1. A sum beyond the
        // range of int throws.
        if (rewards is not { Count: > 0 }) return null;
        return rewards.OfType<LootBoxReward>()
            .GroupBy(reward => reward.CurrencyType.ToString(), reward => reward.Quantity)
            .ToDictionary(currency => currency.Key, currency => currency.Sum());
    }

    /// <summary>
    /// A box without a text as its ID throws, which ends the parsing in ParseJsonContents. Missing
    /// rewards, or ones that are no list, give a box without rewards, and elements that are not
    /// objects are passed over.
    /// </summary>
    static LootBoxModel ReadBox(IDictionary<string, object?>? json)
    {
        if (json == null || !json.TryGetValue("id", out var value) || value is not string id)
            throw new FormatException("A box has no id.");
        json.TryGetValue("rewards", out var rewards);
        return new(id, [.. (rewards as List<object?> ?? []).OfType<JsonObject>().Select(ReadReward)]);
    }

    /// <summary>
    /// Without a product the reward is in coins. A name that the enum does not know throws and so
    /// ends the parsing at this box. Upper and lower case matter.
    /// </summary>
    static LootBoxReward ReadReward(JsonObject json) => new(
        Enum.Parse<CurrencyType>(json.GetValueOrDefault("product") as string ?? nameof(CurrencyType.Coins)),
        Utils.GetIntOrDefault(json, "amount"));
}
