using System.Globalization;

namespace Pictaro.Economy;

/// <summary>
/// Reports what the server has granted. Rewards are amounts by key: "Coins", or "Colors:" and a pack.
/// </summary>
public sealed partial class RewardManager
{
    public const string DEFAULT_PLACEHOLDER_IMAGE_KEY = "coin";

    static readonly Dictionary<string, string> FACEBOOK_REWARD_IMAGE_MAPPING = new()
    {
        ["Coin"] = "coin",
        ["Bombs"] = "Bomb",
        ["Coins"] = "coin",
        ["Colors"] = "ColorPack_Icon",
    };

    public static RewardManager Instance => Game.Get<RewardManager>()!;

    /// <summary>The name of the picture for a reward.</summary>
    public static string GetValidSpriteKey(string? key) =>
        string.IsNullOrEmpty(key)
            ? DEFAULT_PLACEHOLDER_IMAGE_KEY
            : FACEBOOK_REWARD_IMAGE_MAPPING.GetValueOrDefault(key, key);

    /// <summary>Reads "Coins:10;Bombs:2". A fault ends it with the entries before.</summary>
    public static Dictionary<string, int> ParseReward(string? data)
    {
        var rewards = new Dictionary<string, int>();
        var entries = (data ?? "").Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        foreach (var entry in entries)
        {
            if (entry.Split(':', StringSplitOptions.TrimEntries) is [var key, var number, ..]
                && int.TryParse(number, CultureInfo.InvariantCulture, out var amount)
                && (amount == 0 || rewards.TryAdd(key, amount))) continue;
            Log<RewardManager>.Error("Error in Rewards String in Ovra {0}", data);
            break;
        }
        return rewards;
    }

    /// <summary>
    /// Reports what the server has put into the wallet; nothing is granted here. Without rewards there is nothing to go
    /// on with, and the player is led home.
    /// </summary>
    public void GrantRewards(
        IReadOnlyDictionary<string, int>? rewards, Action? onSuccessfulGrantCallback, string eventName)
    {
        if (rewards is not { Count: > 0 })
        {
            GameStateManager.Home(checkForPopups: true);
            return;
        }
        try
        {
            foreach (var (key, amount) in rewards) Grant(key, amount);
        }
        catch (Exception e) when (e is ArgumentException or FormatException)
        {
            Log<RewardManager>.Error("Error in Granting Rewards {0}", e.Message);
        }
        onSuccessfulGrantCallback?.Invoke();
    }

    static void Grant(string key, int amount)
    {
        var parts = key.Split(':');
        var currency = Enum.Parse<CurrencyType>(parts[0], ignoreCase: true);
        if (currency != CurrencyType.Colors) PlayerManager.Instance.AddCredit(amount, currency, isPaid: false, "");
        else if (parts is [_, var productId, ..])
            GrantColors(productId, amount);
        else throw new FormatException($"\"{key}\" names no pack.");
    }

    static void GrantColors(string productId, int amount)
    {
        var store = StoreManager.Instance;
        var expiry = store.GetProductExpiry(productId);
        if (expiry == 0 || store.GetProduct(productId) is not ColorProduct pack) return;
        PlayerManager.Instance.AddCredit(
            amount, CurrencyType.Colors, isPaid: false, productId, validity: store.DaysLeft(productId));
        if (SessionManager.ServerTime < expiry) store.RaiseUpdateStoreUI(pack);
    }
}
