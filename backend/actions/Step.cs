namespace Pictaro.Backend.Actions;

/// <summary>
/// The last step that was accepted of a player in a game. Actions carry no number of their own, so this tells a repeated one.
/// </summary>
static class Step
{
    const string Draw = "draw";
    const string Guess = "guess";

    /// <summary>One drawing between two guesses.</summary>
    public static void Drawn(Connection db, long player, string game)
    {
        if (Last(db, player, game).Step == Draw)
            throw new DuplicateAction();
        Store(db, player, game, Draw, 0);
    }

    /// <summary>One guess, solved or given up, between two drawings.</summary>
    public static void Guessed(Connection db, long player, string game)
    {
        var (step, playback) = Last(db, player, game);
        if (step == Guess)
            throw new DuplicateAction();
        Store(db, player, game, Guess, playback);
    }

    /// <summary>One payment for each streak: whoever quits at the result sees the same playback again.</summary>
    public static void Played(Connection db, long player, string game, int streak)
    {
        var (step, playback) = Last(db, player, game);
        if (playback == streak)
            throw new DuplicateAction();
        Store(db, player, game, step ?? "", streak);
    }

    /// <summary>The milestones of an event come one after another, each once. An event that is over may be ended, not begun.</summary>
    public static void Reached(Connection db, long player, string eventId, int milestone, bool mayBegin)
    {
        var reached = Last(db, player, eventId).Number;
        if (milestone <= reached)
            throw new DuplicateAction();
        if (milestone != reached + 1 || reached == 0 && !mayBegin)
            throw new InvalidAction("An earlier milestone is missing.");
        Store(db, player, eventId, "", milestone);
    }

    /// <summary>Counts one more on this day, and gives the count.</summary>
    public static long CountToday(Connection db, long player, string what, long day)
    {
        var key = day.ToString(CultureInfo.InvariantCulture);
        var (last, count) = Last(db, player, what);
        count = last == key ? count + 1 : 1;
        Store(db, player, what, key, count);
        return count;
    }

    /// <summary>Keeps the answer to an accepted action beside the step that it was. Actions that are no step of a game have none to keep it at.</summary>
    public static void Answered(Connection db, long player, string game, string action, long cas, string answer) =>
        db.Run("UPDATE steps SET action = $3, cas = $4, answer = $5 WHERE player = $1 AND game = $2", player, game, action, cas, answer);

    /// <summary>
    /// What a repeated action was answered when it was accepted: whoever lost that answer learns from this one what he has won. Once
    /// the player's record has changed again it would mislead, and there is none.
    /// </summary>
    public static string? FirstAnswer(Connection db, long player, string game, string action) =>
        db.First("""
            SELECT answer FROM steps JOIN records ON owner = player AND name = $4 AND records.cas = steps.cas
            WHERE player = $1 AND game = $2 AND action = $3
            """, row => row.GetString(0), player, game, action, RecordKeeper.Secure);

    static (string? Step, long Number) Last(Connection db, long player, string game) =>
        db.First("SELECT last, number FROM steps WHERE player = $1 AND game = $2", row => (row.GetString(0), row.GetInt64(1)), player, game);

    static void Store(Connection db, long player, string game, string step, long number) =>
        db.Run("INSERT OR REPLACE INTO steps (player, game, last, number) VALUES ($1, $2, $3, $4)", player, game, step, number);

    public static void Forget(Connection db, long player, string game) =>
        db.Run("DELETE FROM steps WHERE player = $1 AND game = $2", player, game);
}
