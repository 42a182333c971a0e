/*
 * Answers queries about loaded strings from a single LocPackage, which Merge extends through the
 * serializer. Each query goes through Find, which yields null for an unknown bundle or key and
 * before the first successful Merge. GetBestVariation compares the attributes of the values with
 * those of each variation and takes the text at the smallest distance.
 */
namespace Corvane.Localisation;

/// <summary>The texts of loaded tables by bundle and key, and the choice among a text's variations.</summary>
public interface IStringLookup
{
    /// <summary>The string's own attributes; none when it is missing.</summary>
    LocStringAttributes GetStringAttributes(string bundleName, string key);

    /// <summary>What the string requires of the value at a placeholder.</summary>
    LocStringAttributes? GetReplacementAttributes(string bundleName, string key, int replacementIndex);

    bool Exists(string bundleName, string key);
    string? GetString(string bundleName, string key);
    IReadOnlyDictionary<string, int>? GetNamedReplacements(string bundleName, string key);

    /// <summary>
    /// The text that suits values with these attributes best. With <paramref name="ignoreCase"/> the case that the
    /// chosen text requires is written into them.
    /// </summary>
    string? GetBestVariation(string bundleName, string key, bool ignoreCase, LocStringAttributes[]? requested);

    Result<DeserializationError> Merge(Stream? stream);
    IEnumerable<string> GetBundles();
}

public sealed class InMemoryStringLookup(IStringPackageSerializer serializer) : IStringLookup
{
    /// <summary>
    /// What the default text of an object string stands for when it competes with its variations.
    /// </summary>
    static readonly LocStringAttributes objectForm = new() { Article = Article.Indefinite, Plural = Plural.Singular };

    LocPackage? locPackage;

    LocString? Find(string bundleName, string key) =>
        locPackage?.Bundles.GetValueOrDefault(bundleName)?.Strings.GetValueOrDefault(key);

    public LocStringAttributes GetStringAttributes(string bundleName, string key) =>
        Find(bundleName, key)?.Attributes ?? default;

    /// <summary>
    /// Null when the string requires nothing at that placeholder; the index must not be negative.
    /// </summary>
    public LocStringAttributes? GetReplacementAttributes(string bundleName, string key, int replacementIndex) =>
        Find(bundleName, key)?.ReplacementAttributes is { } attributes && replacementIndex < attributes.Length
            ? attributes[replacementIndex]
            : null;

    public bool Exists(string bundleName, string key) => Find(bundleName, key) is not null;

    /// <summary>
    /// An entry holds only an offset. Finding one proves that the package is loaded, hence the "!".
    /// </summary>
    public string? GetString(string bundleName, string key) =>
        Find(bundleName, key) is { } entry ? locPackage!.GetString(entry.Value) : null;

    public IReadOnlyDictionary<string, int>? GetNamedReplacements(string bundleName, string key) =>
        Find(bundleName, key)?.NamedParameters;

    public string? GetBestVariation(string bundleName, string key, bool ignoreCase, LocStringAttributes[]? requested)
    {
        if (Find(bundleName, key) is not { } entry) return null;
        var candidate = entry.Value;
        if (requested is not null && entry.Variations is not null)
        {
            // Stays at the maximum unless the default text competes itself, so any matching
            // variation with a smaller distance replaces the default.
            var best = int.MaxValue;
            if (entry.Attributes.IsObject && requested.Length == 1)
            {
                var distance = 0;
                if (requested[0].Matches(objectForm, ignoreCase, ref distance))
                {
                    best = distance;
                    // The default text requires no case, so one left over from the token is
                    // cleared.
                    if (ignoreCase) requested[0].Case = null;
                }
            }

            foreach (var variation in entry.Variations)
            {
                // Only a strictly smaller distance wins. If the default matches at 1, a variation
                // at 1 loses and one at 0 is taken; among equal variations the first stays.
                if (!Matches(requested, variation.Attributes ?? [], ignoreCase, out var distance) || distance >= best)
                    continue;
                candidate = variation.StringValue;
                best = distance;
                // Attributes cannot be null when this loop runs: null counts as an empty list,
                // which matches only an empty request.
                for (var i = 0; ignoreCase && i < requested.Length; i++)
                    requested[i].Case = variation.Attributes![i].Case;
            }
        }
        return locPackage!.GetString(candidate);
    }

    /// <summary>
    /// The distance adds up over all placeholders and means something only when the result is true.
    /// </summary>
    static bool Matches(LocStringAttributes[] requested, LocStringAttributes[] required, bool ignoreCase,
        out int distance)
    {
        distance = 0;
        if (requested.Length != required.Length) return false;
        for (var i = 0; i < requested.Length; i++)
            if (!requested[i].Matches(required[i], ignoreCase, ref distance))
                return false;
        return true;
    }

    public Result<DeserializationError> Merge(Stream? stream)
    {
        var result = serializer.Deserialize(stream, null, locPackage);
        // After a failure the field keeps pointing to the package loaded before.
        if (result.IsSuccessful) locPackage = result.SuccessValue;
        return result;
    }

    /// <summary>
    /// These are the dictionary's live keys, not a snapshot, so do not merge while enumerating
    /// them.
    /// </summary>
    public IEnumerable<string> GetBundles() => locPackage?.Bundles.Keys ?? Enumerable.Empty<string>();
}
