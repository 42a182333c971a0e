namespace Pictaro.Backend.Services;

/// <summary>Takes in the errors and the measurements of games.</summary>
static class RemoteLog
{
    /// <summary>A full batch holds 2000 entries, each with a stack trace.</summary>
    const int LargestBatch = 16 * 1024 * 1024, MostEntries = 10_000;

    const string Metrics = "/log/v1/app/{app}/perf/sn/{network}/client/{client}/metric";

    static readonly string[] MomentMembers = ["occurredAtTime", "loadTimeMS", "memUsageMB"];

    public static void Map(Routes routes)
    {
        routes.Post("/log/v1/app/{app}/level/{level}", call => One(call, Shelf.Log, "log." + call.Route("level")));
        routes.Post("/log/v1/app/{app}/levels", call => Many(call, Shelf.Log, entry => "log." + entry.Text("level")));
        routes.Post(Metrics + "/{metric}", call => One(call, Shelf.Metrics, "metric." + call.Route("metric")));
        routes.Post(Metrics + "s", call => Many(call, Shelf.Metrics, entry => "metric." + entry.Text("metric")));
    }

    static async Task One(Call call, Shelf shelf, string kind)
    {
        await Reported.Keep(call, shelf, [new(kind, (await call.Json()).GetRawText())]);
        await call.Answer(Stored());
    }

    static async Task Many(Call call, Shelf shelf, Func<JsonElement, string> kind)
    {
        var reports = Read(call.Caller.Player, await call.Json(LargestBatch), kind);
        await Reported.Keep(call, shelf, reports);
        await call.Answer(new JsonObject { ["data"] = new JsonArray([.. reports.Select(_ => Stored())]) });
    }

    static List<Report> Read(long player, JsonElement json, Func<JsonElement, string> kind)
    {
        if (json.Items("data").Count() > MostEntries)
            throw new Refusal(413, "service.tooLarge", "These are too many entries.");
        var modifiers = json.Member("modifiers")?.GetRawText();
        // They are copied into every entry, of which no more than this is kept.
        if (modifiers?.Length > Report.LongestText)
            modifiers = modifiers[..Report.LongestText];
        var repeats = new Dictionary<string, long>();
        var reports = new List<Report>();
        foreach (var entry in json.Items("data"))
        {
            var text = entry.GetRawText();
            // Entries have no id. One that marks its moment is known by its text, and by how many like it went before.
            var mark = MarksItsMoment(entry) ? Secrets.Hash($"{player} {text}") : null;
            var place = mark is null ? (long?)null : repeats[mark] = repeats.GetValueOrDefault(mark) + 1;
            if (modifiers is not null && entry.Member("level") is not null)
                text = $"{text[..^1]},\"modifiers\":{modifiers}}}";
            reports.Add(new(kind(entry), text, null, mark, place));
        }
        return reports;
    }

    /// <summary>By its time, or by a figure so fine that two measurements do not share it.</summary>
    static bool MarksItsMoment(JsonElement entry) =>
        MomentMembers.Any(name => entry.Member(name) is { ValueKind: not JsonValueKind.Null });

    static JsonObject Stored() => new() { ["status_code"] = 0 };
}
