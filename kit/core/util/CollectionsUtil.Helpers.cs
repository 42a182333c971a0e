/*
 * Offers helpers for sequences and maps: tests, comparison, minimum, mapping of values and text
 * for the log. IsEmpty, CountElements, SequenceEqual and SameContents accept null, while MinNoLinq
 * and MapValues reject it with an exception. The methods that give text lead to Dump, which calls
 * itself for nested values.
 */
using System.Collections;
using System.Collections.ObjectModel;
using System.Text;

namespace Corvane.Core;

public static partial class CollectionsUtil
{
    /// <summary>
    /// Asks for the first element only, so it does not run through a long sequence.
    /// </summary>
    public static bool IsEmpty<T>(IEnumerable<T>? enumerable) => enumerable == null || !enumerable.Any();
    public static int CountElements<T>(IEnumerable<T>? enumerable) => enumerable?.Count() ?? 0;

    /// <summary>
    /// Positions beyond the end are simply absent, except from lists, which insist on the whole range.
    /// </summary>
    public static List<T> GetRange<T>(IEnumerable<T> enumerable, int index, int count) =>
        enumerable is List<T> list ? list.GetRange(index, count) : [.. enumerable.Skip(index).Take(count)];

    public static T[] ToArrayNoLinq<T>(IEnumerable<T> source) => source.ToArray();

    /// <summary>
    /// Two nulls are equal, but null and an empty sequence are not.
    /// </summary>
    public static bool SequenceEqual<T>(IEnumerable<T>? seq1, IEnumerable<T>? seq2) =>
        seq1 == null || seq2 == null ? seq1 == seq2 : seq1.SequenceEqual(seq2);

    public static bool SameContents<TKey, TValue>(IDictionary<TKey, TValue>? dict1, IDictionary<TKey, TValue>? dict2)
    {
        if (dict1 == null || dict2 == null) return dict1 == dict2;
        // All walks only dict1, so the counts must match too: {a=1} against {a=1, b=2} would
        // otherwise pass.
        return dict1.Count == dict2.Count
            && dict1.All(pair => dict2.TryGetValue(pair.Key, out var other)
                && EqualityComparer<TValue>.Default.Equals(pair.Value, other));
    }

    /// <summary>The earliest of the smallest.</summary>
    public static Option<T> MinNoLinq<T>(IEnumerable<T> source, Comparison<T> comparison)
    {
        ArgumentNullException.ThrowIfNull(source);
        ArgumentNullException.ThrowIfNull(comparison);
        var smallest = Option<T>.None;
        // IsEmpty is asked first because there is no value to compare with yet; the strict < keeps
        // the earlier of two equals. An empty source gives None.
        foreach (var item in source)
            if (smallest.IsEmpty || comparison(item, smallest.Value) < 0) smallest = Option<T>.Some(item);
        return smallest;
    }

    public static Dictionary<TKey, TResult> MapValues<TKey, TValue, TResult>(IDictionary<TKey, TValue> source,
        Func<TValue, TResult> lambda, IEqualityComparer<TKey>? comparer = null)
        where TKey : notnull
    {
        ArgumentNullException.ThrowIfNull(source);
        ArgumentNullException.ThrowIfNull(lambda);
        // The comparer of the source is not carried over. If the given one merges two keys, such
        // as a and A when case is ignored, ToDictionary throws.
        return source.ToDictionary(pair => pair.Key, pair => lambda(pair.Value), comparer);
    }

    /// <summary>A view; later changes show through it.</summary>
    public static ReadOnlyDictionary<TKey, TValue> AsReadOnly<TKey, TValue>(IDictionary<TKey, TValue> dictionary)
        where TKey : notnull =>
        new(dictionary);

    public static IEnumerable<T> Yield<T>(T value)
    {
        yield return value;
    }

    /// <summary>Nested maps and lists as text for the log.</summary>
    public static string GetContentsAsString(IDictionary dict) => Dump(dict);
    public static string GetCollectionAsString(IEnumerable collection) => Dump(collection);
    public static void GetContentsAsString(IDictionary dict, StringBuilder text) => text.Append(Dump(dict));
    public static void GetCollectionAsString(IEnumerable collection, StringBuilder text) =>
        text.Append(Dump(collection));

    /// <summary>
    /// The order of the cases matters: a string is also a sequence of characters and a map a
    /// sequence of entries, so both come before IEnumerable. A map from a to a list of 1 and null
    /// gives { a = [ 1, null ] }.
    /// </summary>
    static string Dump(object? value) => value switch
    {
        null => "null",
        string text => text,
        IDictionary dict =>
            "{ " + string.Join(", ", dict.Keys.Cast<object>().Select(key => key + " = " + Dump(dict[key]))) + " }",
        IEnumerable items => "[ " + string.Join(", ", items.Cast<object?>().Select(Dump)) + " ]",
        _ => StringUtil.ToStringInvariant(value),
    };
}
