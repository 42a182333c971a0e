/*
 * Puts a least-recently-used cache in front of the Fetch methods of a subclass. The dictionary
 * finds a node by key and the linked list orders the same nodes by use, so both must change
 * together under lockObject. Get answers from the cache where it can, fetches outside the lock,
 * then stores and reads back under it. Touch, Store, StoreAll, Put and Shrink take no lock
 * themselves and rely on their callers to hold it.
 */
namespace Corvane.Runtime;

/// <summary>
/// Keeps the values used last and fetches what it lacks. A value replaces another only when it is newer.
/// </summary>
public abstract class AsyncCacheBase<TKey, TValue>(int max) where TKey : notnull
{
    const int DefaultMax = 1024;

    readonly Lock lockObject = new();
    readonly Dictionary<TKey, LinkedListNode<(TKey Key, TValue Value)>> cache = [];
    // Used last comes first.
    readonly LinkedList<(TKey Key, TValue Value)> list = [];

    protected AsyncCacheBase() : this(DefaultMax) { }

    public int Count { get { lock (lockObject) return cache.Count; } }

    protected abstract Task<Option<TValue>> Fetch(TKey key);
    protected abstract Task<IReadOnlyDictionary<TKey, TValue>> Fetch(IReadOnlySet<TKey> keys);
    /// <summary>
    /// Decides whether incoming may replace cached. It is called while the lock is held, so it
    /// should be quick.
    /// </summary>
    protected abstract bool IsNewer(TValue cached, TValue incoming);

    public Task<Option<TValue>> Get(TKey key)
    {
        var cached = GetDirect(key);
        if (cached.IsSet) return Task.FromResult(cached);
        return Fetch(key).CallbackOrForwardErrors(fetch =>
        {
            if (fetch.Result.IsEmpty) return fetch.Result;
            lock (lockObject)
            {
                Store(key, fetch.Result.Value);
                // Returns what the cache holds now, not what was fetched. If version 5 was stored
                // while version 4 was being fetched, Store refuses 4 and the caller gets 5.
                return Option<TValue>.Some(cache[key].Value.Value);
            }
        });
    }

    /// <summary>Keys that nobody knows are missing from the answer.</summary>
    public Task<IReadOnlyDictionary<TKey, TValue>> Get(IReadOnlySet<TKey> keys)
    {
        // A copy of its own, because the callback adds the fetched values to it.
        var found = new Dictionary<TKey, TValue>(GetDirect(keys));
        var missing = keys.Where(key => !found.ContainsKey(key)).ToHashSet();
        if (missing.Count == 0) return Task.FromResult<IReadOnlyDictionary<TKey, TValue>>(found);
        return Fetch(missing).CallbackOrForwardErrors(IReadOnlyDictionary<TKey, TValue> (fetch) =>
        {
            lock (lockObject)
            {
                StoreAll(fetch.Result);
                // Reads the missing keys back for the same reason as the single Get: a newer value
                // may have arrived during the fetch.
                foreach (var key in missing)
                    if (cache.TryGetValue(key, out var node)) found[key] = node.Value.Value;
            }
            return found;
        });
    }

    public Option<TValue> GetDirect(TKey key)
    {
        lock (lockObject) return Touch(key) is { } node ? Option<TValue>.Some(node.Value.Value) : default;
    }

    public IReadOnlyDictionary<TKey, TValue> GetDirect(IReadOnlySet<TKey> keys)
    {
        // The query is lazy, so ToDictionary has to run inside the lock. OfType drops the nulls
        // that Touch returns for unknown keys.
        lock (lockObject)
            return keys.Select(Touch).OfType<LinkedListNode<(TKey Key, TValue Value)>>()
                .ToDictionary(node => node.Value.Key, node => node.Value.Value);
    }

    /// <summary>False when the cached value is as new.</summary>
    public bool Update(TKey key, TValue updated) { lock (lockObject) return Store(key, updated); }

    /// <summary>
    /// The keys whose values were stored. More values than the cache holds replace everything and all stay until there
    /// is the next map.
    /// </summary>
    public HashSet<TKey> Update(IReadOnlyDictionary<TKey, TValue> updates)
    {
        lock (lockObject) return StoreAll(updates);
    }

    public void Evict(TKey key)
    {
        lock (lockObject)
            if (cache.Remove(key, out var node)) list.Remove(node);
    }

    public void EvictAll() { lock (lockObject) Shrink(0); }

    /// <summary>
    /// Moves the node to the front, which counts as a use and protects it from the next Shrink.
    /// </summary>
    LinkedListNode<(TKey Key, TValue Value)>? Touch(TKey key)
    {
        if (!cache.TryGetValue(key, out var node)) return null;
        list.Remove(node);
        list.AddFirst(node);
        return node;
    }

    bool Store(TKey key, TValue value)
    {
        // Drops one entry to make room for one. After an oversized map the count therefore stays
        // where it is: with max 3 and 5 entries, a new key shrinks to 4 and brings it back to 5.
        if (!cache.ContainsKey(key) && cache.Count >= max) Shrink(cache.Count - 1);
        return Put(key, value);
    }

    HashSet<TKey> StoreAll(IReadOnlyDictionary<TKey, TValue> updates)
    {
        // Makes room as if all keys were new: with max 1024 and 1000 updates, the 24 entries used
        // last stay. An empty map must not get here, as Shrink(max) would trim an oversized cache.
        if (updates.Count > 0) Shrink(max - updates.Count);
        // Where does the storing through Put, and ToHashSet makes it happen exactly once per
        // entry, before the lock is released.
        return updates.Where(update => Put(update.Key, update.Value)).Select(update => update.Key).ToHashSet();
    }

    bool Put(TKey key, TValue value)
    {
        if (Touch(key) is not { } node)
        {
            cache[key] = list.AddFirst((key, value));
            return true;
        }
        // The entry has already moved to the front, so even a refused value counts as a use.
        if (!IsNewer(node.Value.Value, value)) return false;
        node.Value = (key, value);
        return true;
    }

    /// <summary>
    /// Removes from the back, where the longest unused entries are. A negative count empties the
    /// cache, because the loop also ends when the list does.
    /// </summary>
    void Shrink(int count)
    {
        while (list.Last is { } oldest && cache.Count > count)
        {
            list.RemoveLast();
            cache.Remove(oldest.Value.Key);
        }
    }
}
