/*
 * Checks the shop's JSON in two passes: first that the products of each kind in the table have the
 * names their kind needs, then that every listing points to a product met in the first pass. Check
 * is an iterator, so it parses only while its caller enumerates, whereas the lines are read at
 * construction. They serve to turn an ID back into a line number.
 */
using System.Text.Json;

namespace Pictaro.Content.Texts;

/// <summary>
/// A misspelt name in the shop's file would not be an error in the game: the product would cost nothing, or be gone.
/// </summary>
sealed class ShopFile(string path)
{
    static readonly Dictionary<string, string[]> needs = new()
    {
        ["coin"] = ["enabled", "ID", "price", "quantity"],
        ["bomb"] = ["enabled", "ID", "price", "quantity"],
        ["colorpack"] = ["enabled", "ID", "price", "expiryDuration", "colors"],
        ["combo"] = ["enabled", "ID", "price", "component_IDs"],
    };

    readonly string[] lines = File.ReadAllLines(path);

    public IEnumerable<Fault> Check()
    {
        using var json = JsonDocument.Parse(File.ReadAllText(path));
        var products = json.RootElement.GetProperty("products");
        var ids = new HashSet<string>();
        foreach (var (kind, names) in needs)
        {
            foreach (var product in products.GetProperty(kind).EnumerateArray())
            {
                var id = Id(product);
                ids.Add(id);
                foreach (var name in names.Where(name => !product.TryGetProperty(name, out _)))
                    yield return Report(Array.FindIndex(lines, Names(id)), $"the product \"{id}\" has no \"{name}\"");
            }
        }
        var listings = json.RootElement.GetProperty("store_listings").EnumerateArray()
            .SelectMany(section => section.GetProperty("listings").EnumerateArray());
        // This needs the complete set of ids, so it has to follow the loop over the products.
        foreach (var id in listings.Select(Id).Where(id => !ids.Contains(id)))
            yield return Report(Array.FindLastIndex(lines, Names(id)), $"there is no product \"{id}\" to list");
    }

    static string Id(JsonElement json) => json.TryGetProperty("ID", out var id) ? $"{id}" : "";

    static Predicate<string> Names(string id) => line => line.Contains($"\"{id}\"", StringComparison.Ordinal);

    Fault Report(int line, string message) => new(path, line + 1, message);
}
