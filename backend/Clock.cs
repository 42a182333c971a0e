namespace Pictaro.Backend;

/// <summary>
/// The time that the game goes by, in whole seconds since 1970. Tests may move it on. A computer whose battery is empty
/// starts in the year 2000, or when it was built, until the network tells it the time. Until then the last known time
/// goes on, or what is bought for some days would be over in a moment.
/// </summary>
sealed class Clock(long lastKnown)
{
    /// <summary>There was no game yet.</summary>
    static readonly long earliest = new DateTimeOffset(2025, 1, 1, 0, 0, 0, TimeSpan.Zero).ToUnixTimeMilliseconds();

    /// <summary>What the time was when the computer's steady clock stood at nothing.</summary>
    long start = Math.Max(earliest, 1000 * lastKnown) - Environment.TickCount64;
    long ahead;

    public long Now => Milliseconds / 1000;

    /// <summary>For whoever has to know which of two was first.</summary>
    public long Milliseconds
    {
        get
        {
            var steady = Environment.TickCount64;
            var now = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds() + 1000 * Interlocked.Read(ref ahead);
            if (now < earliest)
                return Interlocked.Read(ref start) + steady;
            Interlocked.Exchange(ref start, now - steady);
            return now;
        }
    }

    /// <summary>A time in the future counts as none: the clock has been set back.</summary>
    public bool IsWithin(long seconds, long since) => Now - since is var passed && passed >= 0 && passed < seconds;

    public void Advance(long seconds) => Interlocked.Add(ref ahead, seconds);
}
