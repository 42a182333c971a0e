namespace Pictaro.Opponents;

/// <summary>A game that is held back, as the player's record keeps it.</summary>
/// <param name="Source">That of its trigger: a bot may stand in for a game of the pool.</param>
/// <param name="MaturityTimestamp">When it is to come up, in seconds since 1970.</param>
public sealed record PersistentAutoStartData(
    string GameId, string Source, string OpponentName, long MaturityTimestamp = 0)
{
    public string ToEntry() => FormattableString.Invariant($"{GameId}:{Source}:{OpponentName}:{MaturityTimestamp}");

    /// <summary>None for what cannot be read. The name may have a ":" of its own.</summary>
    public static PersistentAutoStartData? Parse(string entry) =>
        entry.Split(':') is [var gameId, var source, .. { Length: > 0 } name, var time]
            && long.TryParse(time, out var maturity)
            ? new(gameId, source, string.Join(':', name), maturity)
            : null;
}
