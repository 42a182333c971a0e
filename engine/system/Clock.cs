using System.Diagnostics;

namespace Vaelo;

/// <summary>
/// Seconds since the program started, or the time that a host without a window has moved its clock to.
/// </summary>
static class Clock
{
    static readonly long start = Stopwatch.GetTimestamp();
    static double? moved;

    internal static bool IsMoved => moved != null;
    internal static double Seconds => moved ?? Stopwatch.GetElapsedTime(start).TotalSeconds;

    /// <summary>Sets the clock; null gives it back to the machine.</summary>
    internal static void MoveTo(double? seconds) => moved = seconds;
}
