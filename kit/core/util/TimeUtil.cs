namespace Corvane.Core;

/// <summary>Timestamps since 1970 and the clock they come from.</summary>
public static class TimeUtil
{
    public static readonly DateTime Epoch = DateTime.UnixEpoch;

    static readonly Lock overrideLock = new();
    static readonly TimeSpan startTime = RunningTime;
    static DateTime? overrideDateTimeUtc;

    /// <summary>Stands in for the clock while it is set.</summary>
    public static DateTime? OverrideDateTimeUtc
    {
        get { lock (overrideLock) return overrideDateTimeUtc; }
        set { lock (overrideLock) overrideDateTimeUtc = value; }
    }

    public static DateTime CurrentDateTime() => OverrideDateTimeUtc ?? Engine.UtcNow;

    /// <summary>What the device's own clock says: reports tell of it, and leave the rest to whoever reads them.</summary>
    public static DateTime DeviceDateTime() => OverrideDateTimeUtc ?? Engine.MachineTime;
    public static long DeviceTimestamp() => DateTimeToTimestamp(DeviceDateTime());

    public static long CurrentTimestamp() => DateTimeToTimestamp(CurrentDateTime());
    public static double CurrentTimestampDouble() => DateTimeToTimestampDouble(CurrentDateTime());

    /// <summary>
    /// To measure how long something takes: it only runs forward, whatever is done to the date. Never an hour of the
    /// day.
    /// </summary>
    public static TimeSpan RunningTime => OverrideRunningTime ?? TimeSpan.FromSeconds(Engine.RealTime);

    /// <summary>Stands in for the running time while it is set.</summary>
    public static TimeSpan? OverrideRunningTime { get; set; }

    /// <summary>Seconds of the running time since this class was first used.</summary>
    public static float CurrentTime => (float)(RunningTime - startTime).TotalSeconds;

    /// <summary>Whole seconds; the fraction is dropped.</summary>
    public static long DateTimeToTimestamp(DateTime date) => (long)DateTimeToTimestampDouble(date);
    public static double DateTimeToTimestampDouble(DateTime date) => (date.ToUniversalTime() - Epoch).TotalSeconds;
    public static double DateTimeToMillisecondsTimestamp(DateTime date) =>
        (date.ToUniversalTime() - Epoch).TotalMilliseconds;

    public static DateTime TimestampToDateTime(long timestamp) => TimestampToDateTime((double)timestamp);
    public static DateTime TimestampToDateTime(double timestampInSeconds) =>
        MillisecondsTimestampToDateTime(timestampInSeconds * 1000);

    /// <summary>
    /// Rounds to whole milliseconds; what lies beyond the calendar is logged and becomes its first or last moment.
    /// </summary>
    public static DateTime MillisecondsTimestampToDateTime(double timestamp)
    {
        if (!Preconditions.False(timestamp <= TimeSpan.MinValue.TotalMilliseconds, "timestamp min ms"))
            return DateTime.SpecifyKind(DateTime.MinValue, DateTimeKind.Utc);
        if (!Preconditions.False(timestamp >= TimeSpan.MaxValue.TotalMilliseconds, "timestamp max ms"))
            return DateTime.SpecifyKind(DateTime.MaxValue, DateTimeKind.Utc);
        if (double.IsNaN(timestamp)) throw new ArgumentException("Timestamp is not a number.", nameof(timestamp));
        var ticks = (long)Math.Round(timestamp, MidpointRounding.AwayFromZero) * TimeSpan.TicksPerMillisecond;
        if (!Preconditions.False(ticks >= DateTime.MaxValue.Ticks - Epoch.Ticks, "timestamp max ticks"))
            return DateTime.SpecifyKind(DateTime.MaxValue, DateTimeKind.Utc);
        return Epoch.AddTicks(ticks);
    }
}
