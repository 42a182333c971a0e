namespace Pictaro.Economy;

// What was won is in the wallet at once. The counters show it when it has flown there.
public sealed partial class RewardManager
{
    readonly Dictionary<string, long> onTheWay = [];

    /// <summary>What a counter shows of so much in the wallet.</summary>
    public long Arrived(string currency, long owned) => owned - onTheWay.GetValueOrDefault(currency);

    public void Expect(string currency, long amount) =>
        onTheWay[currency] = onTheWay.GetValueOrDefault(currency) + amount;

    public void Arrive(string currency, long amount) =>
        onTheWay[currency] = Math.Max(0, onTheWay.GetValueOrDefault(currency) - amount);

    /// <summary>Nobody looks any more: the rest is simply there.</summary>
    public void ExpectNothing() => onTheWay.Clear();
}
