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
        await Reported.Keep(call, shelf, [await call.Json()], entry => new(kind, entry.GetRawText()));
        await call.Answer(Stored());
    }

    static async Task Many(Call call, Shelf shelf, Func<JsonElement, string> kind)
    {
        var json = await call.Json(LargestBatch);
        var entries = json.Items("data").ToList();
        if (entries.Count > MostEntries)
            throw new Refusal(413, "service.tooLarge", "These are too many entries.");
        var modifiers = json.Member("modifiers")?.GetRawText();
        // They are copied into every entry, of which no more than this is kept.
        if (modifiers?.Length > Report.LongestText)
            modifiers = modifiers[..Report.LongestText];
        await Reported.Keep(call, shelf, Mark(call.Caller.Player, entries), marked => Write(marked, modifiers, kind));
        await call.Answer(new JsonObject { ["data"] = new JsonArray([.. entries.Select(_ => Stored())]) });
    }

    /// <summary>
    /// Entries have no id. One that marks its moment is known by its text, and by how many like it went before.
    /// </summary>
    static List<(JsonElement Entry, string? Mark, long? Place)> Mark(long player, List<JsonElement> entries)
    {
        var repeats = new Dictionary<string, long>();
        return entries.ConvertAll(entry =>
        {
            var mark = MarksItsMoment(entry) ? Secrets.Hash($"{player} {entry.GetRawText()}") : null;
            var place = mark is null ? (long?)null : repeats[mark] = repeats.GetValueOrDefault(mark) + 1;
            return (entry, mark, place);
        });
    }

    static Report Write(
        (JsonElement Entry, string? Mark, long? Place) marked, string? modifiers, Func<JsonElement, string> kind)
    {
        var text = marked.Entry.GetRawText();
        if (modifiers is not null && marked.Entry.Member("level") is not null)
            text = $"{text[..^1]},\"modifiers\":{modifiers}}}";
        return new(kind(marked.Entry), text, null, marked.Mark, marked.Place);
    }

    /// <summary>By its time, or by a figure so fine that two measurements do not share it.</summary>
    static bool MarksItsMoment(JsonElement entry) =>
        MomentMembers.Any(name => entry.Member(name) is { ValueKind: not JsonValueKind.Null });

    static JsonObject Stored() => new() { ["status_code"] = 0 };
}
