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
    public long BombsAtHand =>
        OpenAction.Find(BombConsumed) is { } open && (open.IsPaid || Bombs < open.Before.Bombs.Count)
            ? Bombs + 1
            : Bombs;

    /// <summary>
    /// What the player still has to pay for it: nothing when he has paid, and has got nothing for it. If he was cut off
    /// from the answer, the coins that are missing tell.
    /// </summary>
    /// <param name="occasion">Of what is paid for one thing alone.</param>
    public int StillDue(int price, string action, string occasion = OpenAction.Any) =>
        OpenAction.Find(action) is { } open
        && (open.IsPaid || open.Occasion == occasion && Coins < open.Before.Coins.Count)
            ? 0
            : price;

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
