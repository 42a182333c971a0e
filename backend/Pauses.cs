namespace Pictaro.Backend;

/// <summary>Lets a thing be done once, or a few times, in so many seconds, for each key by itself.</summary>
sealed class Pauses<TKey>(Clock clock, long seconds, int times = 1) where TKey : notnull
{
    const int MostRemembered = 10_000;

    readonly Dictionary<TKey, (long Since, int Times)> begun = [];

    /// <summary>False when it has been done often enough for now.</summary>
    public bool Begin(TKey key)
    {
        lock (begun)
        {
            var (since, done) = begun.GetValueOrDefault(key);
            if (!clock.IsWithin(seconds, since))
            {
                since = clock.Now;
                done = 0;
            }
            if (done >= times)
                return false;
            if (begun.Count >= MostRemembered)
                Forget();
            begun[key] = (since, done + 1);
            return true;
        }
    }

    public bool IsUsedUp(TKey key)
    {
        lock (begun)
            return begun.TryGetValue(key, out var last) && last.Times >= times && clock.IsWithin(seconds, last.Since);
    }

    public void Forget(TKey key)
    {
        lock (begun)
            begun.Remove(key);
    }

    void Forget()
    {
        foreach (var (key, (since, _)) in begun)
            if (!clock.IsWithin(seconds, since))
                begun.Remove(key);
    }
}
