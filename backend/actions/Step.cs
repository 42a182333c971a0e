namespace Pictaro.Backend.Actions;

/// <summary>How far a player has come in an event, and how often he has done something today.</summary>
static class Step
{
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

    static (string? Step, long Number) Last(Connection db, long player, string game) =>
        db.First("SELECT last, number FROM steps WHERE player = $1 AND game = $2", row => (row.GetString(0), row.GetInt64(1)), player, game);

    static void Store(Connection db, long player, string game, string step, long number) =>
        db.Run("INSERT OR REPLACE INTO steps (player, game, last, number) VALUES ($1, $2, $3, $4)", player, game, step, number);
}
