namespace Corvane.Core;

// Maps whose values have the type already: nothing is converted.
public static partial class CollectionsUtil
{
    public static T GetOrDefault<T>(this IDictionary<string, T> dict, string key, T defaultValue) =>
        Preconditions.NotNull(key, "key") && dict.TryGetValue(key, out var value) && value != null ? value : defaultValue;

    public static T GetObjectOrThrow<T>(this IDictionary<string, T> dict, string key)
    {
        if (!Preconditions.NotNull(key, "key")) return default!;
        if (!dict.TryGetValue(key, out var value)) throw new InvalidOperationException("The given dictionary does not have an entry for " + key);
        return value ?? throw new InvalidOperationException("The value for " + key + " in the dictionary was null.");
    }
}
