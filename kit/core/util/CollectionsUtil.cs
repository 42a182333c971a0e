/*
 * Reads typed values from maps and lists of object?. The getters with a default go through Get,
 * which answers a missing, null or inconvertible value with that default. Those ending in OrThrow
 * fetch the value with GetObjectOrThrow and let errors of the conversion through. Lists are
 * converted element by element in ConvertValue, which the SafeForEach methods use as well.
 * GetOrDefault, GetDictionary and the untyped GetList convert nothing and only test the type.
 */
using System.Diagnostics.CodeAnalysis;

namespace Corvane.Core;

/// <summary>
/// Typed values out of parsed JSON. The plain getters give a default for what is missing, null or does not convert;
/// those ending in OrThrow fail. Conversions are those of <see cref="ConvertInvariant"/>, whatever kind of number a
/// reader has stored.
/// </summary>
public static partial class CollectionsUtil
{
    public static int GetInt(this IDictionary<string, object?>? dict, string key, int defaultValue) =>
        Get(dict, key, defaultValue, ConvertInvariant.ToInt32);
    public static long GetLong(this IDictionary<string, object?>? dict, string key, long defaultValue) =>
        Get(dict, key, defaultValue, ConvertInvariant.ToInt64);
    public static double GetDouble(this IDictionary<string, object?>? dict, string key, double defaultValue) =>
        Get(dict, key, defaultValue, ConvertInvariant.ToDouble);
    public static float GetFloat(this IDictionary<string, object?>? dict, string key, float defaultValue) =>
        (float)dict.GetDouble(key, defaultValue);
    public static decimal GetDecimal(this IDictionary<string, object?>? dict, string key, decimal defaultValue) =>
        Get(dict, key, defaultValue, ConvertInvariant.ToDecimal);
    public static bool GetBool(this IDictionary<string, object?>? dict, string key, bool defaultValue) =>
        Get(dict, key, defaultValue, ConvertInvariant.ToBoolean);
    /// <summary>
    /// The lambda is needed because the converter returns int: a delegate returning int cannot
    /// stand in for one returning int?.
    /// </summary>
    public static int? GetNullableInt(this IDictionary<string, object?>? dict, string key, int? defaultValue) =>
        Get(dict, key, defaultValue, value => ConvertInvariant.ToInt32(value));
    public static long? GetNullableLong(this IDictionary<string, object?>? dict, string key, long? defaultValue) =>
        Get(dict, key, defaultValue, value => ConvertInvariant.ToInt64(value));
    public static bool? GetNullableBool(this IDictionary<string, object?>? dict, string key, bool? defaultValue) =>
        Get(dict, key, defaultValue, value => ConvertInvariant.ToBoolean(value));
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static string? GetString(this IDictionary<string, object?>? dict, string key, string? defaultValue) =>
        Get(dict, key, defaultValue, StringUtil.ToStringInvariant);
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static object? GetObject(this IDictionary<string, object?>? dict, string key, object? defaultValue) =>
        Get(dict, key, defaultValue, value => value);
    /// <summary>
    /// Tests the type and does not convert: a stored long 5 asked for as int gives the default,
    /// whereas GetInt hands it to the converter.
    /// </summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static T? GetOrDefault<T>(this IDictionary<string, object?>? dict, string key, T? defaultValue) =>
        dict.GetObject(key, null) is T value ? value : defaultValue;

    /// <summary>The stored object itself, not a copy.</summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static Dictionary<string, object?>? GetDictionary(this IDictionary<string, object?>? dict, string key,
        Dictionary<string, object?>? defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    /// <summary>
    /// If found, this is the stored map, and changes to it show in dict; if missing, it is a new
    /// one that dict does not hold.
    /// </summary>
    public static Dictionary<string, object?> GetDictionaryOrDefault(
        this IDictionary<string, object?>? dict, string key) =>
        dict.GetDictionary(key, null) ?? [];
    /// <summary>A copy with every value cast.</summary>
    public static Dictionary<string, T> GetDictionaryOrDefault<T>(
        this IDictionary<string, object?>? dict, string key) =>
        dict.GetDictionaryOrDefault(key).ToDictionary(pair => pair.Key, pair => (T)pair.Value!);

    /// <summary>The stored list itself, not a copy.</summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static List<object?>? GetList(this IDictionary<string, object?>? dict, string key,
        List<object?>? defaultValue) =>
        dict.GetOrDefault(key, defaultValue);
    /// <summary>A new list of the elements that convert.</summary>
    [return: NotNullIfNotNull(nameof(defaultValue))]
    public static List<T>? GetList<T>(this IDictionary<string, object?>? dict, string key, List<T>? defaultValue) =>
        ListObjectToListT<T>(dict.GetList(key, null), false) ?? defaultValue;
    /// <summary>
    /// The result is a new list in either case, so adding to it leaves the map as it was.
    /// </summary>
    public static List<T> GetListOrDefault<T>(this IDictionary<string, object?>? dict, string key) =>
        dict.GetList<T>(key, null) ?? [];

    /// <summary>
    /// Asking for object accepts any value that is not null, so its type matters only to the
    /// conversion, whose exceptions reach the caller.
    /// </summary>
    public static int GetIntOrThrow(this IDictionary<string, object?> dict, string key) =>
        ConvertInvariant.ToInt32(dict.GetObjectOrThrow<object>(key));
    public static long GetLongOrThrow(this IDictionary<string, object?> dict, string key) =>
        ConvertInvariant.ToInt64(dict.GetObjectOrThrow<object>(key));
    public static double GetDoubleOrThrow(this IDictionary<string, object?> dict, string key) =>
        ConvertInvariant.ToDouble(dict.GetObjectOrThrow<object>(key));
    public static float GetFloatOrThrow(this IDictionary<string, object?> dict, string key) =>
        (float)dict.GetDoubleOrThrow(key);
    public static decimal GetDecimalOrThrow(this IDictionary<string, object?> dict, string key) =>
        ConvertInvariant.ToDecimal(dict.GetObjectOrThrow<object>(key));
    public static bool GetBoolOrThrow(this IDictionary<string, object?> dict, string key) =>
        ConvertInvariant.ToBoolean(dict.GetObjectOrThrow<object>(key));
    public static string GetStringOrThrow(this IDictionary<string, object?> dict, string key) =>
        StringUtil.ToStringInvariant(dict.GetObjectOrThrow<object>(key));
    /// <summary>
    /// Gives the stored object itself. It must be a Dictionary; another kind of IDictionary fails
    /// with the message about types.
    /// </summary>
    public static Dictionary<string, object?> GetDictionaryOrThrow(
        this IDictionary<string, object?> dict, string key) =>
        dict.GetObjectOrThrow<Dictionary<string, object?>>(key);
    /// <summary>
    /// With true, the first element whose conversion throws ends the call with that exception,
    /// where GetList would leave the element out.
    /// </summary>
    public static List<T> GetListOrThrow<T>(this IDictionary<string, object?> dict, string key) =>
        ListObjectToListT<T>(dict.GetObjectOrThrow<List<object?>>(key), true)!;

    /// <summary>A key that is null is only logged and gives the type's default.</summary>
    public static T GetObjectOrThrow<T>(this IDictionary<string, object?> dict, string key)
    {
        if (!Preconditions.NotNull(key, "key")) return default!;
        if (!dict.TryGetValue(key, out var value))
            throw new InvalidOperationException("The given dictionary does not have an entry for " + key);
        // Null comes first, as it does not match T and the last case calls GetType on the value.
        // Nothing is converted here: a boxed long does not match int and is reported with both
        // types.
        return value switch
        {
            null => throw new InvalidOperationException("The value for " + key + " in the dictionary was null."),
            T found => found,
            _ =>
                throw new InvalidOperationException("The value for " + key + " is not of type " + typeof(T).FullName
                    + ": " + value + ", actual type: " + value.GetType().FullName),
        };
    }

    /// <summary>Null elements become 0 or empty text in lists of scalars and vanish from all others.</summary>
    [return: NotNullIfNotNull(nameof(objList))]
    public static List<T>? ListObjectToListT<T>(List<object?>? objList, bool throwOnError)
    {
        // Null stays null, which lets GetList fall back on its default.
        if (objList == null) return null;
        // The size is an upper limit: elements that ConvertValue turns down are left out, so
        // positions in the result may differ from those in the source.
        var result = new List<T>(objList.Count);
        foreach (var element in objList)
            if (ConvertValue<T>(element, throwOnError, out var value)) result.Add(value);
        return result;
    }

    /// <summary>Converts to the scalar types of JSON; anything else must already be of the type.</summary>
    public static bool ConvertValue<T>(object? obj, bool throwOnError, [MaybeNullWhen(false)] out T result)
    {
        result = default;
        try
        {
            var value = obj;
            // A boxed value can only be unboxed as its exact type, so the cast below needs the
            // conversion first: a long 5 read as int becomes a boxed int here, while casting the
            // boxed long directly would throw. For object everything passes, null included; for
            // types outside this list a mismatch returns false without an exception.
            if (typeof(T) == typeof(int)) value = ConvertInvariant.ToInt32(obj);
            else if (typeof(T) == typeof(long)) value = ConvertInvariant.ToInt64(obj);
            else if (typeof(T) == typeof(bool)) value = ConvertInvariant.ToBoolean(obj);
            else if (typeof(T) == typeof(double)) value = ConvertInvariant.ToDouble(obj);
            else if (typeof(T) == typeof(float)) value = ConvertInvariant.ToSingle(obj);
            else if (typeof(T) == typeof(string)) value = ConvertInvariant.ToString(obj);
            else if (typeof(T) != typeof(object) && obj is not T) return false;
            result = (T)value!;
            return true;
        }
        catch (Exception) when (!throwOnError)
        {
            // Reached for exceptions of any kind, but only if throwOnError is false; otherwise the
            // filter lets them pass to the caller. The result still has its default, as the
            // assignment above comes last.
            return false;
        }
    }

    /// <summary>Calls back for every value that is there and converts.</summary>
    public static void SafeForEach<T>(this IDictionary<string, object?> dict, Action<string, T> predicate)
    {
        if (!Preconditions.NotNull(predicate, "predicate")) return;
        // Nulls are left out before the conversion, which would turn them into 0 or empty text for
        // scalars.
        foreach (var (key, value) in dict)
            if (value != null && ConvertValue<T>(value, false, out var converted)) predicate(key, converted);
    }

    public static void SafeForEach<T>(this IList<object?> list, Action<T> predicate)
    {
        if (!Preconditions.NotNull(predicate, "predicate")) return;
        // The callback runs outside the try of ConvertValue, so its own exceptions reach the
        // caller. It must not add to or remove from the list, since a List throws when it changes
        // during foreach.
        foreach (var value in list)
            if (value != null && ConvertValue<T>(value, false, out var converted)) predicate(converted);
    }

    static T Get<T>(IDictionary<string, object?>? dict, string key, T defaultValue, Func<object, T> convert)
    {
        // The order counts: the key is tested before the map is asked for it, and the map for null
        // before it is used. The converter thus never receives null.
        if (!Preconditions.NotNull(key, "key") || dict == null || !dict.TryGetValue(key, out var value)
            || value == null)
            return defaultValue;
        // Only these three kinds of error lead to the default: if GetInt with default 7 meets a
        // value whose conversion raises OverflowException, it returns 7. Other exceptions go on to
        // the caller.
        try { return convert(value); }
        catch (Exception e) when (e is FormatException or OverflowException or InvalidCastException)
        {
            return defaultValue;
        }
    }
}
