namespace Pictaro.Backend;

/// <summary>Lets a thing be done once in so many seconds, for each key by itself.</summary>
sealed class Pauses<TKey>(Clock clock, long seconds) where TKey : notnull
{
    const int MostRemembered = 10_000;

    readonly ConcurrentDictionary<TKey, long> begun = new();

    /// <summary>False while the pause since the last time lasts.</summary>
    public bool Begin(TKey key)
    {
        if (IsOn(begun.GetValueOrDefault(key, long.MinValue / 2)))
            return false;
        if (begun.Count >= MostRemembered)
            foreach (var (other, time) in begun)
                if (!IsOn(time))
                    begun.TryRemove(other, out _);
        begun[key] = clock.Now;
        return true;
    }

    /// <summary>A time in the future counts as none: the clock has been set back.</summary>
    bool IsOn(long time) => clock.Now - time is var passed && passed >= 0 && passed < seconds;
}
