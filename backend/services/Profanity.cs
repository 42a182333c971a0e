namespace Pictaro.Backend.Services;

/// <summary>Marks bad words, so that a name with one can be refused. The words lie in content/profanity, a file for each language.</summary>
sealed class Profanity(string contentFolder)
{
    const string Mark = "<profanity>";

    readonly Lazy<Dictionary<string, HashSet<string>>> words = new(() => Load(Path.Combine(contentFolder, "profanity")));

    public void Map(Routes routes) => routes.Post("/profanityfilter/v2/app/{app}/filter", async call =>
    {
        _ = call.Caller;
        var texts = (await call.Json()).Items("data");
        await call.Answer(new JsonObject { ["data"] = new JsonArray([.. texts.Select(entry => Tag(entry.Text("text") ?? "", entry.Text("lang") ?? "en"))]) });
    });

    /// <summary>The text as it is, with the mark before it when it holds a bad word, also one written with digits or dots between.</summary>
    string Tag(string text, string languages)
    {
        var plain = string.Concat(text.ToLowerInvariant().Select(letter => letter switch
        {
            '0' => 'o', '1' or '!' => 'i', '3' => 'e', '4' or '@' => 'a', '5' or '$' => 's', '7' => 't',
            _ => letter,
        }));
        var apart = plain.Split(plain.Where(letter => !char.IsLetter(letter)).Distinct().ToArray(), StringSplitOptions.RemoveEmptyEntries);
        var together = string.Concat(apart);
        var bad = languages.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries).Append("en").Distinct()
            .SelectMany(language => words.Value.GetValueOrDefault(language) ?? []);
        return bad.Any(word => apart.Contains(word) || together == word || (IsClearInside(word) && together.Contains(word, StringComparison.Ordinal)))
            ? Mark + text
            : text;
    }

    /// <summary>Short words stand inside many harmless ones, except where words are written without blanks.</summary>
    static bool IsClearInside(string word) => word.Length > 4 || word[0] >= '\u3000';

    static Dictionary<string, HashSet<string>> Load(string folder) => Directory.GetFiles(folder, "*.txt").ToDictionary(
        file => Path.GetFileNameWithoutExtension(file),
        file => File.ReadLines(file).Select(line => line.Trim().ToLowerInvariant()).Where(line => line.Length > 0).ToHashSet());
}
