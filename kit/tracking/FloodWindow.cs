namespace Corvane.Tracking;

/// <summary>
/// Counts what has happened within the last while, so that a mistake in the game cannot flood the server.
/// </summary>
sealed class FloodWindow
{
    readonly Lock guard = new();
    readonly Queue<(int Count, TimeSpan Time)> items = [];
    int total;

    /// <summary>How many of the new ones are too many.</summary>
    public int Add(int count, int limit, TimeSpan length)
    {
        if (length <= TimeSpan.Zero || limit <= 0) return 0;
        var now = TimeUtil.RunningTime;
        lock (guard)
        {
            while (items.TryPeek(out var oldest) && oldest.Time < now - length) total -= items.Dequeue().Count;
            var fitting = Math.Clamp(limit - total, 0, count);
            if (fitting > 0) items.Enqueue((fitting, now));
            total += fitting;
            return count - fitting;
        }
    }
}
