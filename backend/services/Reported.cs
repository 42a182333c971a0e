namespace Pictaro.Backend.Services;

/// <summary>Each shelf has a limit of its own, so that a flood of errors does not push out everything else.</summary>
enum Shelf { Tracking, Log, Metrics }

/// <summary>
/// A client that has missed the answer sends a record again, under the same batch and place. A long text is cut at
/// once, because thousands come together.
/// </summary>
sealed record Report(string Kind, string Text, long? Player = null, string? Batch = null, long? Place = null)
{
    public const int LongestText = 16_000;

    public string Text { get; } = Shorten(Text);

    static string Shorten(string text)
    {
        if (text.Length <= LongestText)
            return text;
        var end = char.IsLowSurrogate(text[LongestText]) ? LongestText - 1 : LongestText;
        return JsonText.Of(new JsonObject { ["beginning"] = text[..end] });
    }
}

/// <summary>The newest of what games report about themselves, so that tests and people can look.</summary>
static class Reported
{
    const int Most = 20_000;
    const int MostOnAShelf = 3000;
    const int Bite = 50;

    /// <summary>Everybody sees what he has sent himself, the newest first.</summary>
    public static void Map(Routes routes) => routes.Get("/track/recent", async call =>
    {
        var (sender, kind) = (call.Caller.Player, call.Query("kind"));
        var found = call.Server.Database.ReadEach(
            "SELECT id FROM events WHERE sender = $1 AND kind LIKE $2 || '%' ORDER BY id DESC",
            "SELECT at, player, kind, text FROM events WHERE id = $1",
            row => new JsonObject
            {
                ["at"] = row.GetInt64(0),
                ["player"] = row.GetInt64(1),
                ["kind"] = row.GetString(2),
                ["record"] = row.GetString(3),
            }, sender, kind);
        await call.AnswerInPieces(JsonText.Pieces(found));
    });

    /// <summary>
    /// One that names another player is not kept. He may have played on the same computer before, and left it in the
    /// queue; but anybody could say so, and it would stand among what he is shown as his own data. Many are stored in
    /// bites, between which others save their games, and written out only then.
    /// </summary>
    public static async Task Keep<T>(Call call, Shelf shelf, IReadOnlyCollection<T> sent, Func<T, Report> write)
    {
        var (sender, now) = (call.Caller.Player, call.Server.Clock.Now);
        foreach (var bite in sent.Skip(sent.Count - MostOnAShelf).Chunk(Bite))
        {
            var reports = Array.ConvertAll(bite, report => write(report));
            await call.Note(db =>
            {
                foreach (var report in reports)
                    Store(db, sender, shelf, now, report);
                DeleteOldest(db, sender, shelf);
                return true;
            });
        }
    }

    static void Store(Connection db, long sender, Shelf shelf, long now, Report report)
    {
        if (report.Player is { } player && player != sender)
            return;
        db.Run("""
            INSERT OR IGNORE INTO events (at, player, sender, shelf, kind, text, batch, place)
            VALUES ($1, $2, $2, $3, substr($4, 1, 200), $5, substr($6, 1, 200), $7)
            """, now, sender, (long)shelf, report.Kind, report.Text, report.Batch, report.Place);
    }

    static void DeleteOldest(Connection db, long sender, Shelf shelf)
    {
        db.Run("""
            DELETE FROM events WHERE sender = $1 AND shelf = $2 AND id <=
                (SELECT id FROM events WHERE sender = $1 AND shelf = $2 ORDER BY id DESC LIMIT 1 OFFSET $3)
            """, sender, (long)shelf, MostOnAShelf);
        db.Run("""
            DELETE FROM events WHERE id IN
                (SELECT id FROM events ORDER BY id LIMIT max(0, (SELECT count(*) FROM events) - $1))
            """, Most);
    }

    public static void Erase(Connection db, long player) =>
        db.Run("DELETE FROM events WHERE player = $1 OR sender = $1", player);
}
