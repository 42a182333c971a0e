namespace Pictaro.Backend.Actions;

/// <summary>How far a player has come in an event, and how often he has done something lately.</summary>
static class Step
{
    const string Closed = "closed";

    /// <summary>The last milestone of an event that has been paid.</summary>
    public static long Reached(Connection db, long player, string eventId) => Last(db, player, eventId).Number;

    public static void Reach(Connection db, long player, string eventId, long milestone) =>
        Store(db, player, eventId, "", milestone);

    public static bool IsClosed(Connection db, long player, string eventId) => Last(db, player, eventId).Step == Closed;

    public static void Close(Connection db, long player, string eventId) =>
        Store(db, player, eventId, Closed, Reached(db, player, eventId));

    /// <summary>Refuses a step that is the same as the last of its kind.</summary>
    public static void Once(Connection db, long player, string kind, string step)
    {
        if (Last(db, player, kind).Step == step)
            throw new DuplicateAction();
        Store(db, player, kind, step, 0);
    }

    /// <summary>
    /// Counts one more in this day or week, and gives the count. Each has its own, so that a clock that is set back and
    /// forth begins none anew.
    /// </summary>
    public static long CountWithin(Connection db, long player, string what, long period)
    {
        var count = CountedWithin(db, player, what, period) + 1;
        Store(db, player, Within(what, period), "", count);
        return count;
    }

    public static long CountedWithin(Connection db, long player, string what, long period) =>
        Last(db, player, Within(what, period)).Number;

    /// <summary>
    /// Weeks and days that nobody has counted anything in since that day. Whatever belongs to one has its number in its
    /// name, and nothing else has a number there.
    /// </summary>
    public static List<(long Player, string Event)> FindPast(Connection db, long day) => db.All(
        "SELECT player, game FROM steps WHERE day < $1 AND game GLOB '* [0-9]*'",
        row => (row.GetInt64(0), row.GetString(1)), day);

    public static void Delete(Connection db, long player, string eventId) =>
        db.Run("DELETE FROM steps WHERE player = $1 AND game = $2", player, eventId);

    static string Within(string what, long period) => FormattableString.Invariant($"{what} {period}");

    static (string? Step, long Number) Last(Connection db, long player, string game) =>
        db.First("SELECT last, number FROM steps WHERE player = $1 AND game = $2",
            row => (row.GetString(0), row.GetInt64(1)), player, game);

    static void Store(Connection db, long player, string game, string step, long number) => db.Run(
        $"INSERT OR REPLACE INTO steps (player, game, last, number, day) VALUES ($1, $2, $3, $4, {Schema.Today})",
        player, game, step, number);
}
