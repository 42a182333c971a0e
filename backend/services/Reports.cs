namespace Pictaro.Backend.Services;

/// <summary>What players report about each other, kept for whoever looks after the game.</summary>
sealed class Reports(ServerContext server)
{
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
            if (json.Member("otherInfo")?.Text("imageUrl") is { } link)
                KeepDrawing(db, player, reported, link.Split('/')[^1]);
            return db.Run("INSERT INTO reports VALUES ($1, $2, $3, $4)", id, player, json.GetRawText(),
                server.Clock.Now);
        });
        // The answer's one member is named by the report's id.
        await call.Answer(new JsonObject { [id] = true });
    }

    /// <summary>
    /// A copy, because the next turn or a block takes the drawing away. Only of what the reporter may see.
    /// </summary>
    void KeepDrawing(Connection db, long reporter, long player, string name)
    {
        if (server.Records.Read(db, reporter, player, name).Value is { } track)
            db.Run("INSERT OR IGNORE INTO reported_drawings VALUES ($1, $2, $3, $4)", player, name, reporter, track);
    }

    /// <summary>No drawing can be seen here that nobody has reported.</summary>
    Task ShowDrawing(Call call)
    {
        var tracks = server.Database.Read(db => db.All(
            "SELECT track FROM reported_drawings WHERE player = $1 AND name = $2 ORDER BY rowid",
            row => row.GetString(0), call.RouteNumber("player"), call.Route("name")));
        return tracks.Count > 0
            ? server.Pages.Frame(call, "<h1>A reported drawing</h1>" + string.Concat(tracks.Select(Picture)))
            : throw Refusal.NotFound("No such drawing was reported.");

        static string Picture(string track) =>
            System.Buffers.Text.Base64.IsValid(track) ? TrackPicture.ToSvg(Convert.FromBase64String(track)) : "";
    }
}
