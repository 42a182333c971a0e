/*
 * Serves a profanity filter over HTTP and cleans single texts for other code through Clean. Both
 * ways lead to Find, which looks up the words of the wanted languages and returns the places in
 * the text where they stand; Map's handlers and Blot only turn those places into an answer. The
 * word lists are loaded at first use and shared by later calls, so a changed list is not noticed
 * while this object lives.
 */
namespace Pictaro.Backend.Services;

/// <summary>
/// Finds bad words, so that a name with one can be refused. They lie in content/profanity, a file for each language.
/// </summary>
sealed class Profanity(string contentFolder)
{
    const string Mark = "<profanity>";

    /// <summary>Every bad word is looked for at every letter.</summary>
    const int LargestRequest = 16 * 1024;

    /// <summary>For callers who name no features.</summary>
    static readonly string[] Usual = ["leet_speak", "confusables", "txt_speak"];

    /// <summary>Read anew where the game's folder was just being emptied for an update.</summary>
    readonly Lazy<Dictionary<string, HashSet<string>>> words = new(
        () => Load(Path.Combine(contentFolder, "profanity")), LazyThreadSafetyMode.PublicationOnly);

    public void Map(Routes routes)
    {
        const string app = "/profanityfilter/v2/app/{app}/";
        routes.Get(app + "languages", call => Languages(call, _ => true));
        // A language is listed here as soon as one of its words passes the test, so one with an
        // empty file is missing, though "languages" names it.
        routes.Get(app + "languages/substr", call => Languages(call, list => list.Any(WrittenText.HasNoBlanks)));
        routes.Post(app + "breakToWords", call => ForEachText(call, (_, text, _) => Texts(WrittenText.Words(text))));
        // Without an operation the text is tagged: the mark goes in front once, however many
        // places are bad, and the text itself stays readable.
        routes.Post(app + "filter", call => ForEachText(call, (request, text, bad) => request.Text("operation") switch
        {
            "wildcard" => Blot(text, bad),
            "tag" or null => bad.Count > 0 ? Mark + text : text,
            _ => throw Refusal.BadRequest("There is no such operation."),
        }));
        routes.Post(app + "filterProfaneIDs", call => ForEachText(call, (_, text, bad) => bad.Count == 0
            ? new JsonObject { ["profane"] = false }
            : new JsonObject
            {
                ["profane"] = true,
                ["filtered"] = Blot(text, bad),
                ["profaneTokens"] = Texts(bad.Select(place => text[place])),
            }));
    }

    public string Clean(string text, string language) => Blot(text, Find(text, language, Usual));

    Task Languages(Call call, Func<HashSet<string>, bool> fits)
    {
        _ = call.Caller;
        var codes = words.Value.Where(language => fits(language.Value)).Select(language => language.Key);
        return call.Answer(new JsonObject { ["data"] = Texts(codes.Order()) });
    }

    /// <summary>The function gets the request, one of its texts, and where that is bad.</summary>
    async Task ForEachText(Call call, Func<JsonElement, string, List<Range>, JsonNode> judge)
    {
        _ = call.Caller;
        var request = await call.Json(LargestRequest);
        string[] features = request.Member("features") is null
            ? Usual
            : [.. request.Items("features").Select(feature => feature.AsText() ?? "")];
        // Answers keep the order of the texts, since a plain string in the answer has nothing else
        // to tie it to its text.
        var answers = request.Items("data").Select(entry =>
        {
            var text = entry.Text("text") ?? "";
            return judge(request, text, Find(text, entry.Text("lang") ?? "en", features));
        });
        await call.Answer(new JsonObject { ["data"] = new JsonArray([.. answers]) });
    }

    /// <summary>Also as it stands: the "!" after a word is no "i".</summary>
    List<Range> Find(string text, string languages, string[] features)
    {
        WrittenText[] readings = [new(text, features), new(text, [.. features.Except(Usual)])];
        // English is searched whatever was asked: "de, en,,de" gives de and en, each once. A
        // language without a list adds no words.
        var bad = languages.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)
            .Append("en").Distinct()
            .SelectMany(language => words.Value.GetValueOrDefault(language) ?? []);
        // Both readings may find the same place, which counts once. Places that merely overlap all
        // stay.
        return [.. bad.SelectMany(word => readings.SelectMany(reading => reading.Find(word))).Distinct()
            .OrderBy(place => place.Start.Value)];
    }

    /// <summary>
    /// Each char becomes one star, so the length stays and later places still fit: 1..3 and 2..4 in
    /// "abcdef" give "a***ef".
    /// </summary>
    static string Blot(string text, List<Range> places)
    {
        var letters = text.ToCharArray();
        foreach (var place in places)
            letters.AsSpan(place).Fill('*');
        return new(letters);
    }

    static JsonArray Texts(IEnumerable<string> texts) => [.. texts.Select(text => (JsonNode?)text)];

    /// <summary>
    /// The file's name is the language code, so "de.txt" is found under "de", in that case only.
    /// Words are kept in lower case.
    /// </summary>
    static Dictionary<string, HashSet<string>> Load(string folder) => Directory.GetFiles(folder, "*.txt").ToDictionary(
        file => Path.GetFileNameWithoutExtension(file),
        file => File.ReadLines(file).Select(line => line.Trim().ToLowerInvariant())
            .Where(line => line.Length > 0).ToHashSet());
}
