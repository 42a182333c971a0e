/*
 * Registers the game's tracking calls and hands the records they carry to Reported.Keep under
 * Shelf.Tracking. Batches, Several and the call for a single kind differ in how they unpack the
 * body, but each turns a record into a Report through Read. Each awaits Keep before it answers, so
 * a failure there leaves the success answer unsent.
 */
namespace Pictaro.Backend.Services;

/// <summary>Takes in what the game counts.</summary>
static class Tracking
{
    public static void Map(Routes routes)
    {
        routes.Post("/track/events", Batches);
        routes.Post("/track/logBatch", Batches);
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
            await Reported.Keep(
                call, Shelf.Tracking, [await call.Json()], record => Read(record, call.Route("kind")));
            await call.Answer("true");
        });
    }

    static async Task Batches(Call call)
    {
        var batches = (await call.Json(Call.LargestRecord)).Items("batches").ToList();
        // Pairs each record with its batch, since batchUuid stands on the batch alone and is
        // copied into each report below.
        var records = batches.SelectMany(batch => batch.Items("records"), (batch, record) => (batch, record)).ToList();
        await Reported.Keep(call, Shelf.Tracking, records, sent => Read(sent.record, "") with
        {
            Batch = sent.batch.Text("batchUuid"),
            Place = sent.record.Number("index"),
        });
        await call.Answer(new JsonObject { ["batches"] = batches.Count });
    }

    static async Task Several(Call call, string member)
    {
        var records = (await call.Json(Call.LargestRecord)).Items(member).ToList();
        await Reported.Keep(call, Shelf.Tracking, records, record => Read(record, "count"));
        // One true for each record: three records give [true,true,true], none gives an empty
        // array.
        await call.Answer(new JsonArray([.. records.Select(_ => true)]));
    }

    /// <summary>
    /// The record's own cvtrackEvent wins over the kind its caller supplies: the route's, "count"
    /// or an empty one. The whole record is kept as raw JSON.
    /// </summary>
    static Report Read(JsonElement record, string usualKind) =>
        new(record.Text("cvtrackEvent") ?? usualKind, record.GetRawText(), record.Number("playerId"));
}
