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

    public static DateTime ToTime(int stamp) => stamp == 0 ? ZeroUtcValue : TimeUtil.TimestampToDateTime(stamp);
}
