namespace Pictaro.Backend.Services;

/// <summary>What players report about each other, kept for whoever looks after the game.</summary>
sealed class Reports(ServerContext server)
{
    public void Map(Routes routes) => routes.Post("/csreport/create", async call =>
    {
        var player = call.Caller.Player;
        var json = await call.Json();
        if (json.Number("reporterCvid") != player)
            throw Refusal.Denied("A report is made in one's own name.");
        if (json.Number("reportedCvid") is null or <= 0)
            throw Refusal.BadRequest("The report names nobody.");
        var id = Guid.NewGuid().ToString("N");
        await call.Change(db => db.Run("INSERT INTO reports VALUES ($1, $2, $3, $4)", id, player, json.GetRawText(), server.Clock.Now));
        // The answer's one member is named by the report's id.
        await call.Answer(new JsonObject { [id] = true });
    });
}
