namespace Pictaro.Backend.Services;

/// <summary>What players report about each other, kept for whoever looks after the game.</summary>
sealed class Reports(ServerContext server)
{
    /// <summary>Of one drawing, on its page.</summary>
    const int MostCopies = 10;

    /// <summary>Letters on that page, which its copies share. A browser shows so many within a moment.</summary>
    const int LongestPage = 4_000_000;

    public void Map(Routes routes)
    {
        routes.Post("/csreport/create", Create);
        routes.For(Audience.Host).Get("/px-drawing/{app}/{player}/{name}", ShowDrawing);
    }

    /// <summary>Those by a player and those about him.</summary>
    public static void Erase(Connection db, long player)
    {
        db.Run("DELETE FROM reports WHERE reporter = $1 OR CAST(json_extract(text, '$.reportedCvid') AS INTEGER) = $1",
            player);
        db.Run("DELETE FROM reported_drawings WHERE reporter = $1 OR player = $1", player);
    }

    async Task Create(Call call)
    {
        var player = call.Caller.Player;
        var json = await call.Json();
        if (json.Number("reporterCvid") != player)
            throw Refusal.Denied("A report is made in one's own name.");
        if (json.Number("reportedCvid") is not { } reported || reported <= 0)
            throw Refusal.BadRequest("The report names nobody.");
        var id = Guid.NewGuid().ToString("N");
        await call.Change(db =>
        {
            // The one that he has before him may be harmless, and only the last straw.
            var shown = json.Member("otherInfo")?.Text("imageUrl")?.Split('/')[^1] ?? "";
            foreach (var drawing in FindDrawings(db, player, reported).Append(shown))
                KeepDrawing(db, player, reported, drawing);
            server.Documents.WithdrawGames(db, reported);
            // A name that hurts somebody is soon another one. Of two members with the same name SQLite would read the
            // other one, and show the host an innocent player under what the last one is called.
            return db.Run("""
                INSERT INTO reports VALUES ($1, $2, json_set($3, '$.reportedCvid', $5, '$.reportedName', $6), $4)
                """, id, player, json.GetRawText(), server.Clock.Now, reported,
                server.Documents.Find(reported)?.ShownName);
        });
        // The answer's one member is named by the report's id.
        await call.Answer(new JsonObject { [id] = true });
    }

    /// <summary>
    /// What the reporter has perhaps just seen: at home and on a profile he names no drawing. Two people have one game,
    /// which either of them has begun.
    /// </summary>
    static IEnumerable<string> FindDrawings(Connection db, long reporter, long player) =>
        RecordKeeper.DrawnBeforeFor(reporter).Reverse().Concat(
            new[] { Game.AllBegun(db, player, reporter), Game.AllBegun(db, reporter, player) }
                .Select(games => games.LastOrDefault()).OfType<Game>().Select(RecordKeeper.DrawingOf));

    /// <summary>
    /// A copy, because the next turn or a block takes the drawing away. Only of what the reporter may see, and none of
    /// his own. A game's record is no drawing, and the reporter may have written what a page would show of it.
    /// </summary>
    void KeepDrawing(Connection db, long reporter, long player, string name)
    {
        if (reporter == player || !RecordKeeper.IsDrawing(name)
            || server.Records.Read(db, reporter, player, name).Value is not { Length: > 0 } track)
            return;
        // With each turn it may have gone on to another name.
        db.Run("""
            INSERT OR IGNORE INTO reported_drawings SELECT $1, $2, $3, $4
            WHERE NOT EXISTS (SELECT 1 FROM reported_drawings WHERE player = $1 AND reporter = $3 AND track = $4)
            """, player, name, reporter, track);
    }

    /// <summary>
    /// No drawing can be seen here that nobody has reported. The last copy of each reporter comes first, or one who
    /// reports every stroke would hide what the others have seen.
    /// </summary>
    Task ShowDrawing(Call call)
    {
        var copies = server.Database.Read(db => db.All("""
            SELECT rowid FROM reported_drawings WHERE player = $1 AND name = $2
            ORDER BY row_number() OVER (PARTITION BY reporter ORDER BY rowid DESC), rowid DESC LIMIT $3
            """, row => row.GetInt64(0), call.RouteNumber("player"), call.Route("name"), MostCopies));
        return copies.Count > 0
            ? server.Pages.Frame(call, copies.SelectMany(Picture).Prepend("<h1>A reported drawing</h1>"))
            : throw Refusal.NotFound("No such drawing was reported.");

        IEnumerable<string> Picture(long copy)
        {
            var track = server.Database.Read(db =>
                db.First("SELECT track FROM reported_drawings WHERE rowid = $1", row => row.GetString(0), copy)) ?? "";
            // Whatever the game can read of it.
            var bytes = new byte[track.Length];
            return Convert.TryFromBase64String(track, bytes, out var length)
                ? TrackPicture.ToSvg(bytes[..length], LongestPage / copies.Count)
                : [];
        }
    }
}
