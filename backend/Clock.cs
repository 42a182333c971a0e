namespace Pictaro.Backend;

/// <summary>The time that the game goes by, in whole seconds since 1970. Tests may move it on.</summary>
sealed class Clock
{
    long ahead;

    public long Now => DateTimeOffset.UtcNow.ToUnixTimeSeconds() + Interlocked.Read(ref ahead);

    public void Advance(long seconds) => Interlocked.Add(ref ahead, seconds);
}
