using System.Diagnostics;

namespace Vaelo;

/// <summary>
/// Seconds since the program started, or the time that a host without a window has moved its clock to. The time of day
/// goes on with them.
/// </summary>
static class Clock
{
    /// <summary>From one frame to the next nothing else parts the machine's clock from the seconds by so much.</summary>
    static readonly TimeSpan sleep = TimeSpan.FromSeconds(5);

    /// <summary>Between two readings of a moved clock.</summary>
    const double Tick = 1e-7;

    static long start = Stopwatch.GetTimestamp();
    static DateTime startedAt = DateTime.UtcNow;
    static double? moved;
    static long readings;

    /// <summary>What the common time was at no seconds.</summary>
    static DateTime commonStart = startedAt;
    static TimeSpan parted;

    /// <summary>No two readings are the same, whoever has moved the clock: nothing may count on that.</summary>
    internal static double Seconds => moved is { } now ? now + Tick * Interlocked.Increment(ref readings) : Passed;
    internal static DateTime Common => commonStart.AddSeconds(Seconds);
    internal static DateTime Machine => moved is { } seconds ? startedAt.AddSeconds(seconds) : DateTime.UtcNow;

    /// <summary>By so much a host without a window is ahead of everybody else. No other ever is.</summary>
    internal static TimeSpan Lead => TimeSpan.FromSeconds(Math.Max(0, Seconds - Passed));

    static double Passed => Stopwatch.GetElapsedTime(start).TotalSeconds;

    /// <summary>Sets the clock; null gives it back to the machine.</summary>
    internal static void MoveTo(double? seconds)
    {
        if (moved == null)
        {
            start = Stopwatch.GetTimestamp();
            startedAt = commonStart = DateTime.UtcNow;
        }
        (moved, readings) = (seconds, 0);
    }

    internal static void SetCommon(DateTime time) => commonStart = time.AddSeconds(-Seconds);

    /// <summary>
    /// To be called in every frame: the seconds that were left out since the last one. On some systems they stand still
    /// while the computer sleeps, but not the machine's clock. One that was set forward looks the same, until the server
    /// tells the time.
    /// </summary>
    internal static double CountSleep()
    {
        var before = parted;
        parted = Machine - startedAt.AddSeconds(Seconds);
        if (parted - before <= sleep) return 0;
        commonStart += parted - before;
        return (parted - before).TotalSeconds;
    }
}
