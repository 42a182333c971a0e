/*
 * Turns a streak into coins: the constructor reads the amount and the curve from the experiments,
 * and CoinsFor checks a streak against them.
 */
namespace Pictaro.Backend.Actions;

/// <summary>The coins for keeping a game going.</summary>
sealed class Streaks
{
    readonly int coins;
    readonly int[] curve = [2, 3, 5, 8, 13, 21, 32, 49, 75, 113, 171, 250, 350, 450, 550];

    public Streaks(ExperimentSet experiments)
    {
        const string name = "px_new_streak_coin_grant";
        BotLimit = experiments.Number("new_px_bot_games", "bot_max_streak", 5);
        coins = experiments.Number(name, "coin_grant", 5);
        var steps = (experiments.Variable(name, "coin_curve") ?? "").Trim('[', ']')
            .Split(',', StringSplitOptions.RemoveEmptyEntries);
        var numbers = steps.Select(step => int.TryParse(step, out var number) ? number : 0).ToArray();
        // One step that is no positive number rejects the whole curve; the built-in one then
        // stays, so curve[^1] exists.
        if (numbers.Length > 0 && numbers.All(number => number > 0))
            curve = numbers;
    }

    /// <summary>The longest streak at which a bot still answers.</summary>
    public int BotLimit { get; }

    public int CoinsFor(int streak)
    {
        if (curve.Contains(streak))
            return coins;
        // After a last step of 550, streaks 650 and 750 bring double coins, and 600 brings none.
        return streak > curve[^1] && (streak - curve[^1]) % 100 == 0 ? 2 * coins : 0;
    }
}
