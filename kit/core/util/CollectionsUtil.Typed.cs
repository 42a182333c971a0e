/*
 * Reads maps whose values already have the wanted type; only GetString turns them into something
 * else. The getters with a default go through Find, which treats a null value like a missing key.
 * Those ending in OrThrow go through GetObjectOrThrow, which reports the two cases with different
 * messages. The SafeForEach methods pass over null values.
 */
using System.Diagnostics.CodeAnalysis;

namespace Corvane.Core;

// Maps whose values have the type already: nothing is converted.
public static partial class CollectionsUtil
{
    public static int GetInt(this IDictionary<string, int> dict, string key, int defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    public static long GetLong(this IDictionary<string, long> dict, string key, long defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    public static double GetDouble(this IDictionary<string, double> dict, string key, double defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    public static float GetFloat(this IDictionary<string, float> dict, string key, float defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    public static decimal GetDecimal(this IDictionary<string, decimal> dict, string key, decimal defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    public static bool GetBool(this IDictionary<string, bool> dict, string key, bool defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    /// <summary>
    /// Calls Find directly because the map holds int and the default is int?, which do not fit the
    /// single T of GetOrDefault. With null as default, a missing key can be told from a stored 0.
    /// </summary>
    public static int? GetNullableInt(this IDictionary<string, int> dict, string key, int? defaultValue) =>
        Find(dict, key, out var value) ? value : defaultValue;
    public static long? GetNullableLong(this IDictionary<string, long> dict, string key, long? defaultValue) =>
        Find(dict, key, out var value) ? value : defaultValue;
    public static bool? GetNullableBool(this IDictionary<string, bool> dict, string key, bool? defaultValue) =>
        Find(dict, key, out var value) ? value : defaultValue;

    public static T GetOrDefault<T>(this IDictionary<string, T> dict, string key, T defaultValue) =>
        Find(dict, key, out var value) ? value : defaultValue;
    public static T GetObject<T>(this IDictionary<string, T> dict, string key, T defaultValue) =>
        dict.GetOrDefault(key, defaultValue);

    /// <summary>
    /// Takes values of any type and turns them into text with StringUtil.ToStringInvariant. The
    /// attribute tells the compiler that a default that is not null rules out a null result.
    /// </summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static string? GetString<T>(this IDictionary<string, T> dict, string key, string? defaultValue) =>
        Find(dict, key, out var value) ? StringUtil.ToStringInvariant(value) : defaultValue;

    /// <summary>The stored list itself, not a copy.</summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static List<T>? GetList<T>(this IDictionary<string, List<T>> dict, string key, List<T>? defaultValue) =>
        Find(dict, key, out var value) ? value : defaultValue;
    /// <summary>
    /// A list that is found is the stored one, but the empty one is new and not put into the map,
    /// so additions to it do not show there.
    /// </summary>
    public static List<T> GetListOrDefault<T>(this IDictionary<string, List<T>> dict, string key) =>
        dict.GetList(key, null) ?? [];

    public static int GetIntOrThrow(this IDictionary<string, int> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static long GetLongOrThrow(this IDictionary<string, long> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static double GetDoubleOrThrow(this IDictionary<string, double> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static float GetFloatOrThrow(this IDictionary<string, float> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static decimal GetDecimalOrThrow(this IDictionary<string, decimal> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static bool GetBoolOrThrow(this IDictionary<string, bool> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static string GetStringOrThrow(this IDictionary<string, string> dict, string key) =>
        dict.GetObjectOrThrow(key);
    public static List<T> GetListOrThrow<T>(this IDictionary<string, List<T>> dict, string key) =>
        dict.GetObjectOrThrow(key);

    public static T GetObjectOrThrow<T>(this IDictionary<string, T> dict, string key)
    {
        // A refused key ends here without an exception from this method's own checks: int callers
        // get 0, list callers null.
        if (!Preconditions.NotNull(key, "key")) return default!;
        if (!dict.TryGetValue(key, out var value))
            throw new InvalidOperationException("The given dictionary does not have an entry for " + key);
        // Can only fail for types that allow null; a stored 0 or false passes.
        return value ?? throw new InvalidOperationException("The value for " + key + " in the dictionary was null.");
    }

    public static void SafeForEach<T>(this IDictionary<string, T> dict, Action<string, T> predicate)
    {
        if (!Preconditions.NotNull(predicate, "predicate")) return;
        // Runs on the map's own enumerator, so the callback must not add keys: a Dictionary then
        // throws at the next step.
        foreach (var (key, value) in dict)
            if (value != null) predicate(key, value);
    }

    /// <summary>The list may grow or shrink on the way.</summary>
    public static void SafeForEach<T>(this IList<T> list, Action<T> predicate)
    {
        if (!Preconditions.NotNull(predicate, "predicate")) return;
        // Count is read anew in each round, so items the callback appends are visited too. If it
        // removes the item at i, the next one moves to i and is passed over.
        for (var i = 0; i < list.Count; i++)
            if (list[i] is { } item) predicate(item);
    }

    static bool Find<T>(IDictionary<string, T> dict, string key, [NotNullWhen(true)] out T? value)
    {
        // Set first because a refused key skips TryGetValue, which would otherwise assign it.
        value = default;
        return Preconditions.NotNull(key, "key") && dict.TryGetValue(key, out value) && value != null;
    }
}
