namespace Pictaro.Backend.Actions;

/// <summary>
/// The files with prices and rewards. An update of the game may empty their folder, and write them anew one after the
/// other, while somebody plays. What can't be read leaves what held before, or nothing that is earned would be paid.
/// </summary>
sealed class PriceFiles(string contentFolder, Journal journal)
{
    readonly Dictionary<string, (DateTime Written, object? Said)> known = [];

    /// <summary>Since they were read.</summary>
    public bool HaveChanged => known.Any(file => File.GetLastWriteTimeUtc(PathOf(file.Key)) != file.Value.Written);

    public JsonElement Json(string name) => Read(name, text => JsonText.TryParse(text)) as JsonElement? ?? default;

    public string Text(string name) => Read(name, text => text == "" ? null : text) as string ?? "";

    string PathOf(string name) => Path.Combine(contentFolder, "data", name);

    /// <param name="parse">Gives null for what is damaged.</param>
    object? Read(string name, Func<string, object?> parse)
    {
        var path = PathOf(name);
        var written = File.GetLastWriteTimeUtc(path);
        var said = known.GetValueOrDefault(name).Said;
        var fault = "is damaged";
        try
        {
            if (parse(File.ReadAllText(path).Replace("\r\n", "\n")) is { } now) (said, fault) = (now, null);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            fault = "can't be read";
        }
        var holds = said == null ? "what it prices is closed" : "what it said before holds";
        if (fault != null) journal.Write($"{path} {fault}; {holds}.");
        known[name] = (written, said);
        return said;
    }
}
