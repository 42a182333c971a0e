namespace Pictaro.Opponents;

/// <summary>The bot's side of one game, kept in the player's record.</summary>
/// <param name="CurrentStreak">The streak at which the drawing is to be guessed.</param>
/// <param name="Word">Empty while no drawing is pinned.</param>
/// <param name="ResponseTime">Seconds from the player's last move to the bot's answer; -1 while none is due.</param>
/// <param name="HasActivePvPTurns">A person was waiting for the player when that time was chosen.</param>
public sealed record PersistentBotData(
    long BotID, int CurrentStreak, string Word, int DrawingIndex, long ResponseTime, bool HasActivePvPTurns)
{
    /// <summary>Not stored: it is fetched again after every start.</summary>
    public byte[]? DrawingTrack { get; set; }

    public string ToEntry(string gameId) => FormattableString.Invariant(
        $"{gameId}:{BotID}:{CurrentStreak}:{Word}:{DrawingIndex}:{ResponseTime}:{HasActivePvPTurns}");

    /// <summary>None for what cannot be read. Older entries end without the flag.</summary>
    public static (string GameId, PersistentBotData Data)? Parse(string entry)
    {
        if (entry.Split(':') is not [var gameId, var bot, var streak, var word, var index, var time, .. var rest])
            return null;
        if (!long.TryParse(bot, out var botId) || !int.TryParse(streak, out var currentStreak)
            || !int.TryParse(index, out var drawingIndex)) return null;
        var responseTime = long.TryParse(time, out var seconds) ? seconds : 0;
        var hasActiveTurns = bool.TryParse(rest.FirstOrDefault(), out var flag) && flag;
        return (gameId, new(botId, currentStreak, word, drawingIndex, responseTime, hasActiveTurns));
    }
}
