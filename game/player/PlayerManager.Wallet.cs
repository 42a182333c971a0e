namespace Pictaro.Player;

/// <summary>
/// The wallet is what the record says, and the server alone pays and charges. What it has done is reported here.
/// </summary>
public sealed partial class PlayerManager
{
    public long Coins => Secure.Coins.Count;
    public long Bombs => Secure.Bombs.Count;
    public long SoloStars => Secure.SoloStars.Count;

    /// <summary>The server's count, by which it prices the next bomb.</summary>
    public int BombsBought => Secure.BombsBought;

    /// <summary>Also with one that was taken from the wallet, and has not exploded.</summary>
    public long BombsAtHand => Math.Max(Bombs, OpenAction.Find(BombConsumed, "")?.Before.Bombs.Count ?? 0);

    /// <summary>
    /// What the player has to own for it: nothing when he was cut off from what he may have paid with his last coins.
    /// </summary>
    public static int StillDue(int price, string action, string occasion = "") =>
        OpenAction.Find(action, occasion) == null ? price : 0;

    /// <summary>The turn for which the player has paid was over before he got anything: the next one is free.</summary>
    public static void LeaveToNextTurn(string action) => OpenAction.LeaveToNext(action);

    /// <summary>Reports what the player has got.</summary>
    /// <param name="isPaid">The player has paid for it, with money or coins.</param>
    /// <param name="eventName">Where it comes from, for the reports.</param>
    public void AddCredit(long amount, CurrencyType type, bool isPaid, string eventName, string price = "",
        int validity = 0, string classValueForTracker = "", string familyValueForTracker = "")
    {
        if (amount < 1) return;
        var total = type switch
        {
            CurrencyType.Coins => Coins,
            CurrencyType.Bombs => Bombs,
            CurrencyType.SoloStars => SoloStars,
            _ => ColorList.Count,
        };
        var name = type == CurrencyType.Colors ? "" : type.ToString().ToLowerInvariant();
        CvTrackManager.Instance.LogCounter("economy", amount, name + "_wallet",
            name + (isPaid ? "_purchased" : "_earned"), eventName, variety: price);
        CvTrackManager.Instance.LogEconomyTracker(amount, name, (int)total, eventName,
            ConvertInvariant.ToString(validity), classValueForTracker, familyValueForTracker,
            currencyFlow: isPaid ? "paid_credit" : "free_credit", amount2: isPaid ? (int)amount : null, amount3: isPaid
                ? null
                : (int)amount);
    }

    /// <summary>Reports what the player has spent, coins or bombs.</summary>
    public void Consume(long amount, CurrencyType type, string eventName, bool fireEconomyStats = true)
    {
        if (amount < 1) return;
        var total = type == CurrencyType.Coins ? Coins : Bombs;
        var name = type == CurrencyType.Coins ? "coins" : "bombs";
        CvTrackManager.Instance.LogCounter("economy", amount, name + "_wallet", name + "_used", eventName);
        if (fireEconomyStats)
            CvTrackManager.Instance.LogEconomyTracker(amount, type.ToString().ToLowerInvariant(), (int)total, eventName,
                currencyFlow: "free_spend", amount3: (int)amount);
    }
}
