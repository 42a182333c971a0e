namespace Corvane.Core;

/// <summary>Loads what it does not know and keeps it, up to its capacity. One load at a time.</summary>
public sealed class AutoCache<TKey, TValue>(Func<TKey, TValue> lazyLoadFunc, int capacity) where TKey : notnull
{
    readonly Dictionary<TKey, TValue> cache = [];
    int slotsUsed;

    public int Capacity => capacity;
    public TValue this[TKey key] => GetOrCache(key);
    public TKey[] Keys { get { lock (cache) return [.. cache.Keys]; } }
    public TValue[] Values { get { lock (cache) return [.. cache.Values]; } }

    public TValue GetOrCache(TKey key)
    {
        lock (cache)
        {
            if (cache.TryGetValue(key, out var value)) return value;
            if (slotsUsed >= capacity) return lazyLoadFunc(key);
            // A slot counts as used also when the load fails.
            slotsUsed++;
            return cache[key] = lazyLoadFunc(key);
        }
    }

    public void Flush()
    {
        lock (cache)
        {
            slotsUsed = 0;
            cache.Clear();
        }
    }
}

/// <summary>Pairs in the order they were added; keys may repeat.</summary>
public sealed class KeyValueList<TKey, TValue> : List<KeyValuePair<TKey, TValue>>
{
    public void Add(TKey key, TValue value) => Add(KeyValuePair.Create(key, value));
}
