/*
 * Gives subclasses null-tolerant map comparison, ordered list comparison and bit rotation for
 * mixing hash codes.
 */
namespace Corvane.Services;

/// <summary>Helps values that hold lists and maps to compare and hash themselves.</summary>
public abstract class DataObject
{
    protected static int RotateBits(int val, int count) => int.RotateLeft(val, count);

    protected static bool DictionaryEqual<TKey, TValue>(
        IReadOnlyDictionary<TKey, TValue>? a, IReadOnlyDictionary<TKey, TValue>? b)
    {
        // Also settles the case of two nulls.
        if (ReferenceEquals(a, b)) return true;
        if (a is null || b is null || a.Count != b.Count) return false;
        // With equal counts, finding each key of one in the other is enough; order plays no part.
        return a.All(entry => b.TryGetValue(entry.Key, out var other) && Equals(entry.Value, other));
    }

    protected static bool SequenceEqual<T>(IEnumerable<T> a, IEnumerable<T> b, Func<T?, T?, bool>? compare = null) =>
        a.SequenceEqual(b, compare is null ? null : EqualityComparer<T>.Create(compare));
}
