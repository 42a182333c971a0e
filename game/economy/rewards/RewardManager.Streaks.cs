using System.Globalization;

namespace Pictaro.Economy;

/// <summary>The coins for keeping a game going. The server pays by the same curve.</summary>
public sealed partial class RewardManager
{
    /// <summary>Beyond the curve every so many turns pay, and twice as much.</summary>
    const int LateStep = 100;

    static readonly int[] shippedCurve = [2, 3, 5, 8, 13, 21, 32, 49, 75, 113, 171, 250, 350, 450, 550];

    /// <summary>The streaks that pay, in rising order.</summary>
    int[] coinCurve = shippedCurve;

    public int CoinsToGrant { get; private set; } = 5;

    /// <summary>Again whenever the experiments have changed.</summary>
    public void Initialize() => SetCurve(OvraManager.Instance.Variables(OVRAExperimentName.PX_NEW_STREAK_COIN_GRANT));

    /// <summary>What reaching this streak brings.</summary>
    public int CoinsToGrantForStreak(int streak)
    {
        if (coinCurve.Contains(streak)) return CoinsToGrant;
        return streak > coinCurve[^1] && (streak - coinCurve[^1]) % LateStep == 0 ? 2 * CoinsToGrant : 0;
    }

    /// <summary>How many steps of the curve lie below the streak.</summary>
    public int NextCoinProgressionTier(int streak) => coinCurve.Count(step => step < streak);

    /// <summary>The coins that the streak is on its way to, or has just reached.</summary>
    public int NextStreakCoinReward(int streak) => CoinsToGrantForStreak(StepsAround(streak).Next);

    /// <summary>Turns since the last reward.</summary>
    public int CurrentProgressForCoins(int streak) => streak - StepsAround(streak).Last;

    /// <summary>Turns from the last reward to the next.</summary>
    public int RequiredProgressForCoins(int streak)
    {
        var (last, next) = StepsAround(streak);
        return next - last;
    }

    /// <summary>What cannot be read is as it was shipped, here and on the server.</summary>
    public void SetCurve(ExperimentVariables variables)
    {
        CoinsToGrant = variables.Number("coin_grant", 5);
        coinCurve = variables.Value("coin_curve", shippedCurve, ReadCurve);
    }

    static int[]? ReadCurve(string text)
    {
        int[] curve = [.. text.Trim('[', ']').Split(',')
            .Select(step => int.TryParse(step, CultureInfo.InvariantCulture, out var streak) ? streak : 0)];
        return curve.All(streak => streak > 0) ? curve : null;
    }

    (int Last, int Next) StepsAround(int streak)
    {
        var tier = NextCoinProgressionTier(streak);
        if (tier < coinCurve.Length) return (tier == 0 ? 0 : coinCurve[tier - 1], coinCurve[tier]);
        var last = coinCurve[^1] + (streak - coinCurve[^1] - 1) / LateStep * LateStep;
        return (last, last + LateStep);
    }
}
