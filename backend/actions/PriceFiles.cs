using System.Collections.Concurrent;

namespace Pictaro.Backend.Actions;

/// <summary>
/// The files with prices and rewards. They are read again with each change of the experiments, perhaps while their
/// folder is emptied for an update. What can't be read then leaves what held before, or nothing that is earned would be
/// paid.
/// </summary>
sealed class PriceFiles(string contentFolder, Journal journal)
{
    readonly ConcurrentDictionary<string, object> known = [];

    public JsonElement Json(string name) => Read(name, text => JsonText.TryParse(text)) as JsonElement? ?? default;

    public string Text(string name) => Read(name, text => text == "" ? null : text) as string ?? "";

    /// <param name="parse">Gives null for what is damaged.</param>
    object? Read(string name, Func<string, object?> parse)
    {
        var path = Path.Combine(contentFolder, "data", name);
        var fault = "is damaged";
        try
        {
            if (parse(File.ReadAllText(path).Replace("\r\n", "\n")) is { } said) return known[name] = said;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            fault = "can't be read";
        }
        var before = known.GetValueOrDefault(name);
        journal.Write($"{path} {fault}; {(before == null ? "what it prices is closed" : "what it said before holds")}.");
        return before;
    }
}
