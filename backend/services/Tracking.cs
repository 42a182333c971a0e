namespace Pictaro.Backend.Services;

/// <summary>Takes in what the game reports about itself. The newest records are kept, so that tests and people can look.</summary>
sealed class Tracking(ServerContext server)
{
    const int Most = 20_000;
    const int ShownAtMost = 500;

    public void Map(Routes routes)
    {
        foreach (var path in new[] { "events", "logBatch" })
            routes.Post("/track/" + path, async call =>
            {
                var batches = (await call.Json()).Items("batches").ToList();
                await Keep(batches.SelectMany(batch => batch.Items("records").Select(record =>
                    new Record(record.Text("cvtrackEvent") ?? "", record.GetRawText(), batch.Text("batchUuid"), record.Number("index")))));
                await call.Answer(new JsonObject { ["batches"] = batches.Count });
            });

        routes.Post("/track/logMulti", call => Several(call, "data"));
        routes.Post("/track/logMultiCount", call => Several(call, "logs"));
        foreach (var path in new[] { "buildSendKey", "rebuildSendKey" })
            routes.Post("/track/" + path, call => call.Answer(Guid.NewGuid().ToString("N")));
        foreach (var path in new[] { "getAnalyticsFlow", "getSandboxAndAnalyticsFlow" })
            routes.Post("/track/" + path, call => call.Answer(new JsonObject
            {
                ["data"] = new JsonObject { ["analyticsFlow"] = "default", ["isSandbox"] = false },
            }));
        // Each kind of record has a call of its own as well, answered by the bare word.
        routes.Post("/track/log{kind}", async call =>
        {
            await Keep([new(call.Route("kind"), (await call.Json()).GetRawText())]);
            await call.Answer("true");
        });

        routes.Post("/log/v1/app/{app}/level/{level}", call => One(call, "log." + call.Route("level")));
        routes.Post("/log/v1/app/{app}/levels", call => Many(call, entry => "log." + entry.Text("level")));
        const string metrics = "/log/v1/app/{app}/perf/sn/{network}/client/{client}/metric";
        routes.Post(metrics + "/{metric}", call => One(call, "metric." + call.Route("metric")));
        routes.Post(metrics + "s", call => Many(call, entry => "metric." + entry.Text("metric")));

        routes.Get("/track/recent", call =>
        {
            var kind = call.Query("kind");
            var found = server.Database.Read(db => db.All("SELECT at, kind, text FROM events WHERE kind LIKE $1 || '%' ORDER BY id DESC LIMIT $2",
                row => new JsonObject { ["at"] = row.GetInt64(0), ["kind"] = row.GetString(1), ["record"] = row.GetString(2) }, kind, ShownAtMost));
            return call.Answer(new JsonArray([.. found]));
        });
    }

    async Task One(Call call, string kind)
    {
        await Keep([new(kind, (await call.Json()).GetRawText())]);
        await call.Answer(new JsonObject { ["status_code"] = 0 });
    }

    async Task Many(Call call, Func<JsonElement, string> kind)
    {
        var entries = (await call.Json()).Items("data").ToList();
        await Keep(entries.Select(entry => new Record(kind(entry), entry.GetRawText())));
        await call.Answer(new JsonObject { ["data"] = new JsonArray([.. entries.Select(_ => new JsonObject { ["status_code"] = 0 })]) });
    }

    async Task Several(Call call, string member)
    {
        var entries = (await call.Json()).Items(member).ToList();
        await Keep(entries.Select(entry => new Record(entry.Text("cvtrackEvent") ?? "count", entry.GetRawText())));
        await call.Answer(new JsonArray([.. entries.Select(_ => true)]));
    }

    /// <summary>A client that has missed the answer sends a record again, under the same batch and place.</summary>
    sealed record Record(string Kind, string Text, string? Batch = null, long? Place = null);

    Task Keep(IEnumerable<Record> records)
    {
        var all = records.ToList();
        return all.Count == 0 ? Task.CompletedTask : server.Database.Change(db =>
        {
            foreach (var record in all)
                db.Run("INSERT OR IGNORE INTO events (at, kind, text, batch, place) VALUES ($1, $2, $3, $4, $5)",
                    server.Clock.Now, record.Kind, record.Text, record.Batch, record.Place);
            db.Run("DELETE FROM events WHERE id <= (SELECT max(id) FROM events) - $1", Most);
        });
    }
}
