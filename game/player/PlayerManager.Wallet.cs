namespace Pictaro.Player;

/// <summary>
/// The wallet as the player sees it. The server alone pays and charges; what it has accepted is added here, so that it
/// shows before the record is loaded again.
/// </summary>
public sealed partial class PlayerManager
{
    public long Coins => Secure.Coins.Count;
    public long Bombs => Secure.Bombs.Count;
    public long SoloStars => Secure.SoloStars.Count;

    /// <summary>The server's count, by which it prices the next bomb. Set to show what it has counted.</summary>
    public int BombsBought { get => Secure.BombsBought; set => Secure.BombsBought = value; }

    /// <param name="isPaid">The player has paid for it, with money or coins.</param>
    /// <param name="eventName">Where it comes from, for the reports.</param>
    public void AddCredit(long amount, CurrencyType type, bool isPaid, string eventName, string price = "",
        int validity = 0, string classValueForTracker = "", string familyValueForTracker = "")
    {
        if (amount < 1) return;
        long total = ColorList.Count;
        if (Wallet(type) is { } currency) total = currency.Count += amount;
        var name = type == CurrencyType.Colors ? "" : type.ToString().ToLowerInvariant();
        CvTrackManager.Instance.LogCounter("economy", amount, name + "_wallet",
            name + (isPaid ? "_purchased" : "_earned"), eventName, variety: price);
        CvTrackManager.Instance.LogEconomyTracker(amount, name, (int)total, eventName,
            ConvertInvariant.ToString(validity), classValueForTracker, familyValueForTracker,
            currencyFlow: isPaid ? "paid_credit" : "free_credit", amount2: isPaid ? (int)amount : null, amount3: isPaid
                ? null
                : (int)amount);
    }

    /// <summary>Coins or bombs. Whoever spends has made sure that there are enough.</summary>
    public void Consume(long amount, CurrencyType type, string eventName, bool fireEconomyStats = true)
    {
        if (amount < 1) return;
        var total = (type == CurrencyType.Coins ? Secure.Coins : Secure.Bombs).Count -= amount;
        var name = type == CurrencyType.Coins ? "coins" : "bombs";
        CvTrackManager.Instance.LogCounter("economy", amount, name + "_wallet", name + "_used", eventName);
        if (fireEconomyStats)
            CvTrackManager.Instance.LogEconomyTracker(amount, type.ToString().ToLowerInvariant(), (int)total, eventName,
                currencyFlow: "free_spend", amount3: (int)amount);
    }

    Currency? Wallet(CurrencyType type) => type switch
    {
        CurrencyType.Coins => Secure.Coins,
        CurrencyType.Bombs => Secure.Bombs,
        CurrencyType.SoloStars => Secure.SoloStars,
        _ => null,
    };
}
