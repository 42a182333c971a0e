namespace Corvane.Analytics;

/// <summary>Times as the preferences keep them: whole seconds since 1970, and 0 for none.</summary>
static class Stamps
{
    /// <summary>Stands for no time.</summary>
    public static readonly DateTime ZeroUtcValue = new(0, DateTimeKind.Utc);

    public static int Of(DateTime dateTimeUtc)
    {
        var isUtc = Preconditions.True(dateTimeUtc.Kind == DateTimeKind.Utc, "DateTimeKind.Utc == dateTimeUtc.Kind");
        return isUtc && dateTimeUtc != ZeroUtcValue ? (int)TimeUtil.DateTimeToTimestamp(dateTimeUtc) : 0;
    }

    /// <summary>
    /// So much time has passed since then. A time in the future counts as none: the device's clock was set back since.
    /// </summary>
    public static bool IsOver(DateTime since, TimeSpan gap, DateTime now) => since > now || now - since >= gap;

    /// <summary>How long something has taken, and never less than nothing, whatever was done to the clock.</summary>
    public static double Seconds(DateTime from, DateTime to) => Math.Max(0, (to - from).TotalSeconds);

    public static DateTime ToTime(int stamp) => stamp == 0 ? ZeroUtcValue : TimeUtil.TimestampToDateTime(stamp);
}
