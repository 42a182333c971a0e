namespace Pictaro.Backend;

/// <summary>The time that the game goes by, in whole seconds since 1970. Tests may move it on.</summary>
sealed class Clock
{
    long ahead;

    public long Now => Milliseconds / 1000;

    /// <summary>For whoever has to know which of two was first.</summary>
    public long Milliseconds => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds() + 1000 * Interlocked.Read(ref ahead);

    /// <summary>A time in the future counts as none: the clock has been set back.</summary>
    public bool IsWithin(long seconds, long since) => Now - since is var passed && passed >= 0 && passed < seconds;

    public void Advance(long seconds) => Interlocked.Add(ref ahead, seconds);
}
