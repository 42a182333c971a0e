/*
 * Answers which variant of an experiment a player's game gets, and takes in the events that the
 * game sends back. Experiments holds the ExperimentSet parsed last and replaces it under a lock
 * once the file's write time is another; a request takes Current once and works with that set to
 * its end. An assignment carries a payload that begins with the experiment's name, and an event is
 * accepted only when its payload begins likewise. The variant for the sale of data comes from the
 * player's account as soon as a choice is stored there.
 */
namespace Pictaro.Backend.Services;

/// <summary>What one experiment answers. Variables travel as texts, also numbers, lists and whole documents.</summary>
/// <param name="RepeatEvery">Seconds after which the window of an event comes round again; 0 for never.</param>
sealed record Experiment(string Variant, IReadOnlyDictionary<string, string> Variables, long RepeatEvery)
{
    public const string StartTime = "startTime";

    /// <summary>The window that has begun last, or else the first. None when the experiment names no window.</summary>
    public (long Start, long Duration)? WindowAt(long now)
    {
        // Both texts must be whole numbers: with one missing or unreadable there is no window, and
        // the assignment keeps its variables as they are.
        if (!long.TryParse(Variables.GetValueOrDefault(StartTime), out var start)
            || !long.TryParse(Variables.GetValueOrDefault("duration"), out var duration))
            return null;
        // With start 100, RepeatEvery 50 and now 230, 130 % 50 is 30, so the window began at 200.
        // Up to the start itself, or without repetition, the start stays, and nothing is divided
        // by 0.
        return (RepeatEvery > 0 && now > start ? now - (now - start) % RepeatEvery : start, duration);
    }
}

/// <summary>The experiments that are switched on, as the file had them at one moment.</summary>
/// <param name="version">Another one whenever anything in them is different.</param>
sealed class ExperimentSet(Dictionary<string, Experiment> experiments, string version)
{
    public string Version => version;

    public Experiment? Find(string name) => experiments.GetValueOrDefault(name);

    public string? Variable(string experiment, string name) => Find(experiment)?.Variables.GetValueOrDefault(name);

    /// <summary>
    /// A text such as "1.5", or one too large for an int, gives the fallback, just as a missing
    /// experiment or variable does.
    /// </summary>
    public int Number(string experiment, string name, int otherwise) =>
        int.TryParse(Variable(experiment, name), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture,
            out var number) ? number : otherwise;

    public float Real(string experiment, string name, float otherwise) =>
        float.TryParse(Variable(experiment, name), NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
            ? number
            : otherwise;

    /// <summary>0 for whoever gets no variant.</summary>
    public int VariantNumber(string experiment) => NumberOf(Find(experiment)?.Variant ?? "") ?? 0;

    /// <summary>That of "variant1" or "1".</summary>
    public static int? NumberOf(string variant)
    {
        const string prefix = "variant";
        // "Variant3" gives 3. "OptedIn" has no number and gives null, which VariantNumber turns
        // into 0.
        if (variant.StartsWith(prefix, StringComparison.OrdinalIgnoreCase))
            variant = variant[prefix.Length..];
        return int.TryParse(variant, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number)
            ? number
            : null;
    }
}

/// <summary>A change in the file holds from the next call on.</summary>
sealed class Experiments
{
    const string DataSale = "ccpa_all_games";

    readonly ExperimentFile file;
    readonly Lock reading = new();
    DateTime read;
    ExperimentSet current;

    public Experiments(ExperimentFile file)
    {
        this.file = file;
        // The time is taken before the content. If the file is written in between, the next call
        // sees another time and reads again; the other way round, old content could stay under the
        // new time.
        read = file.WrittenAt;
        current = Read();
    }

    public ExperimentSet Current
    {
        get
        {
            var written = file.WrittenAt;
            lock (reading)
            {
                // Any other time counts, not only a later one, so an older file put back in place
                // is read too.
                if (written != read)
                {
                    // Noted before reading: if Read throws, that call fails, and later ones get
                    // the set from before until the file has another time.
                    read = written;
                    current = Read();
                }
                return current;
            }
        }
    }

    ExperimentSet Read()
    {
        var json = file.Read();
        var experiments = JsonSerializer.SerializeToElement(json).EnumerateObject()
            .Where(entry => entry.Value.Flag("on") == true)
            .ToDictionary(entry => entry.Name, entry => Read(entry.Value));
        // The hash covers the whole JSON, so a change in an entry that is switched off gives
        // another version too.
        return new(experiments, Secrets.Hash(JsonText.Of(json))[..16]);
    }

    /// <summary>
    /// An entry needs nothing but "on": the rest has defaults. A value for which AsText has nothing
    /// goes in as its JSON, so that a text can carry a list.
    /// </summary>
    static Experiment Read(JsonElement entry) => new(
        entry.Text("variant") ?? "variant1",
        entry.Member("variables") is { ValueKind: JsonValueKind.Object } variables
            ? variables.EnumerateObject().ToDictionary(variable => variable.Name,
                variable => variable.Value.AsText() ?? JsonText.Of(JsonNode.Parse(variable.Value.GetRawText())))
            : [],
        entry.Number("repeatEvery") ?? 0);

    public void Map(Routes routes)
    {
        routes.Post("/optimize/v3/assignments", async call =>
        {
            var set = Current;
            // Entries without a name are dropped here, so the answer can be shorter than the list
            // that was sent.
            var names = (await call.Json()).Items("assignments").Select(wanted => wanted.Text("experiment"))
                .OfType<string>();
            await call.Answer(new JsonObject
            {
                ["data"] = new JsonArray(
                    [.. names.Select(name => Assignment(name, Find(name), call.Server.Clock.Now))]),
            });

            Experiment? Find(string name) => name == DataSale ? OwnChoice(call, set.Find(name)) : set.Find(name);
        });
        routes.Post("/optimize/v3/events", LogEvents);
    }

    /// <summary>What players have seen and done in their variants is kept with the other statistics.</summary>
    async Task LogEvents(Call call)
    {
        _ = call.Caller;
        var set = Current;
        // Each event is judged by itself: a faulty one gets its error in the answer, and the
        // others are still kept.
        var events = (await call.Json()).Items("events").Select(sent => (Sent: sent, Error: FindFault(set, sent)))
            .ToList();
        await Reported.Keep(call, Shelf.Tracking, events.FindAll(each => each.Error is null),
            each => new("experiment." + each.Sent.Text("type"), each.Sent.GetRawText()));
        await call.Answer(new JsonObject
        {
            ["data"] = new JsonArray([.. events.Select(each => new JsonObject
            {
                ["experiment"] = each.Sent.Text("experiment") ?? "",
                ["success"] = each.Error is null,
                ["error"] = each.Error,
            })]),
        });
    }

    /// <summary>
    /// Null means that the event is good; otherwise the first fault found is told. An experiment
    /// switched off since the assignment counts as one that doesn't exist.
    /// </summary>
    static string? FindFault(ExperimentSet set, JsonElement sent)
    {
        if (sent.Text("experiment") is not { } name || set.Find(name) is null)
            return "EXPERIMENT_DOES_NOT_EXIST";
        if (sent.Text("type") is not ("view" or "result"))
            return "NO_EVENT_TYPE";
        if (sent.Text("eventPayload") is not { Length: > 0 } payload)
            return "MISSING_EVENT_PAYLOAD";
        // For "color" the payload must begin with "color:", so "color:variant2" passes and
        // "colors:variant2" doesn't. The variant is not compared.
        return payload.StartsWith(EventPayload(name, ""), StringComparison.Ordinal)
            ? null
            : "INVALID_EVENT_PAYLOAD_EXPERIMENT";
    }

    /// <summary>Comes back with every event, and tells which variant the player had.</summary>
    static string EventPayload(string experiment, string variant) => $"{experiment}:{variant}";

    /// <summary>
    /// Whether a player's data may be sold is for the player to say; the answer comes as the variant.
    /// </summary>
    static Experiment? OwnChoice(Call call, Experiment? experiment)
    {
        // Without the header the caller is not looked up, and the variant of the file holds.
        if (experiment is null || call.Http.Request.Headers.Authorization.Count == 0)
            return experiment;
        var player = call.Caller.Player;
        var choice = call.Server.Database.Read(
            db => db.First("SELECT coalesce(data_sale, '') FROM accounts WHERE player = $1",
                row => row.GetString(0), player));
        // The experiment belongs to a set that all calls share, so the choice goes into a copy.
        return string.IsNullOrEmpty(choice) ? experiment : experiment with { Variant = choice };
    }

    static JsonObject Assignment(string name, Experiment? experiment, long now)
    {
        if (experiment is null)
            return new JsonObject
            {
                ["experiment"] = name,
                ["error"] = new JsonObject
                {
                    ["code"] = "EXPERIMENT_DOES_NOT_EXIST",
                    ["message"] = "The experiment is not switched on.",
                },
            };
        var variables = new JsonObject();
        foreach (var (variable, value) in experiment.Variables)
            variables[variable] = value;
        // Overwrites the first start with that of the current window, in the answer only;
        // "duration" goes out unchanged.
        if (experiment.WindowAt(now) is { } window)
            variables[Experiment.StartTime] = window.Start.ToString(CultureInfo.InvariantCulture);
        return new JsonObject
        {
            ["experiment"] = name,
            ["variant"] = experiment.Variant,
            ["variables"] = variables,
            ["eventPayload"] = EventPayload(name, experiment.Variant),
        };
    }
}
