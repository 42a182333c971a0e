using Pictaro.Backend.Actions;
using Pictaro.Backend.Talk;

namespace Pictaro.Backend;

/// <summary>
/// Lets go of what has run out, every hour, and of what everybody has forgotten, every day. It goes in bites, between
/// which others save their games. How long things are kept is counted in days on which the server was there: neither a
/// clock that is set forward nor a computer that was off for a year costs anybody a game.
/// </summary>
sealed class Clearing(ServerContext server)
{
    const long Hour = 3600, Day = 24 * Hour;
    const int Bite = 100;

    /// <summary>The counter that holds when the server's last day began.</summary>
    public const string DayBegan = "day began";

    /// <summary>
    /// A game whose players have both been away for so many days. The note that one was deleted stays for as long:
    /// somebody may still have a turn for it.
    /// </summary>
    const int GameKept = 365;

    /// <summary>A guest who has looked in and left nothing behind that he, or a friend, could miss.</summary>
    const int GuestKept = 180;

    /// <summary>How far players have come in the past weeks of an event, and how much they did on a day.</summary>
    const int PastEventKept = 180;

    /// <summary>
    /// What says itself when it runs out. A token is kept for a day more, so that its holder is told that it has
    /// expired.
    /// </summary>
    static readonly (string Table, string Key, long KeptLonger)[] expiring =
        [("records", "rowid", 0), ("pushes", "number", 0), ("tokens", "hash", Day)];

    long last;

    Database Data => server.Database;

    public async Task RunIfDue()
    {
        if (server.Clock.IsWithin(Hour, last))
            return;
        last = server.Clock.Now;
        try
        {
            await DeleteExpired(last);
            if (await Data.Change(BeginDay) is > 0 and var today)
                await DeleteForgotten(today);
        }
        catch (Exception error)
        {
            // A full disk, or a file that another program holds; the next time may go better.
            server.Journal.Write($"What was to be cleared stays for now: {error.Message}");
        }
    }

    async Task DeleteExpired(long now)
    {
        foreach (var (table, key, keptLonger) in expiring)
            await InBites(db => db.Run($"""
                DELETE FROM {table} WHERE {key} IN
                    (SELECT {key} FROM {table} WHERE expires > 0 AND expires <= $1 LIMIT $2)
                """, now - keptLonger, Bite));
        await InBites(db => ChatTables.DeleteExpired(db, now, Bite));
    }

    async Task DeleteForgotten(long today)
    {
        await Delete(db => Answers.FindOld(db, last), (db, answer) => Answers.Delete(db, answer.Player, answer.Id));
        await Delete(db => Step.FindPast(db, today - PastEventKept),
            (db, step) => Step.Delete(db, step.Player, step.Event));
        await Delete(db => Game.FindUntouched(db, today - GameKept),
            (db, game) => server.Records.EndForgotten(db, game, today - GameKept));
        await InBites(db => db.Run(
            "DELETE FROM deleted_games WHERE id IN (SELECT id FROM deleted_games WHERE day < $1 LIMIT $2)",
            today - GameKept, Bite));
        await Delete(db => FindPassingGuests(db, today - GuestKept), (db, player) =>
        {
            // He may have come back just now.
            if (db.Run("DELETE FROM accounts WHERE player = $1 AND day < $2", player, today - GuestKept) == 0)
                return;
            db.Run("DELETE FROM installs WHERE player = $1", player);
            server.Erase(db, player);
        });
        await InBites(GiveBack);
    }

    /// <summary>Makes the file smaller by pages that are free, and says by how many.</summary>
    static int GiveBack(Connection db)
    {
        var free = CountFree();
        db.Run($"PRAGMA incremental_vacuum({Bite})");
        return free - CountFree();

        int CountFree() => db.First("PRAGMA freelist_count", row => row.GetInt32(0));
    }

    /// <summary>Gives the day's number, or 0 while the last one goes on.</summary>
    long BeginDay(Connection db)
    {
        if (server.Clock.IsWithin(Day, db.Last(DayBegan)))
            return 0;
        db.Run("UPDATE counters SET value = $1 WHERE name = $2", server.Clock.Now, DayBegan);
        return db.Next("day");
    }

    /// <summary>Who is connected, has reached a level, has bought something or plays with others is none.</summary>
    List<long> FindPassingGuests(Connection db, long day)
    {
        var guests = db.All("""
            SELECT player FROM accounts guest WHERE day < $1 AND person IS NULL AND status = 'live'
                AND NOT EXISTS (SELECT 1 FROM records WHERE second = guest.player)
                AND NOT EXISTS (SELECT 1 FROM records JOIN accounts friend ON friend.player = second
                    WHERE owner = guest.player)
            """, row => row.GetInt64(0), day);
        return guests.FindAll(player => server.HasOnlyLookedIn(db, player));
    }

    async Task InBites(Func<Connection, int> work)
    {
        while (await Data.Change(work) > 0)
        {
        }
    }

    /// <summary>What is to go is looked for beside those who save.</summary>
    async Task Delete<T>(Func<Connection, List<T>> find, Action<Connection, T> delete)
    {
        foreach (var bite in Data.Read(find).Chunk(Bite))
            await Data.Change(db => Array.ForEach(bite, row => delete(db, row)));
    }
}
