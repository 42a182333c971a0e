using System.Text.Json;

namespace Pictaro.Content.Texts;

/// <summary>
/// Everything in JSON that the game or its server reads at some moment: a comma too few would be told only then, or
/// nowhere.
/// </summary>
static class DataFiles
{
    public static IEnumerable<Fault> Check(string content) =>
        new[] { content, Path.Combine(content, "data") }
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*.json"))
            .Select(Read).OfType<Fault>();

    static Fault? Read(string file)
    {
        // Operators write this one, and it explains itself.
        var isForOperators = Path.GetFileName(file) == "experiments.json";
        try
        {
            using var json = JsonDocument.Parse(File.ReadAllText(file), new()
            {
                AllowDuplicateProperties = false,
                AllowTrailingCommas = isForOperators,
                CommentHandling = isForOperators ? JsonCommentHandling.Skip : JsonCommentHandling.Disallow,
            });
            return null;
        }
        catch (JsonException fault)
        {
            // The place is told in front of the message, where editors can follow it.
            var message = fault.Message.Split(" LineNumber: ")[0];
            return new(file, (int)(fault.LineNumber ?? 0) + 1, message);
        }
    }
}
