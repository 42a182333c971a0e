using System.Globalization;

namespace Pictaro.App;

/// <summary>The time in the forms that records and events store, and spans of time as text.</summary>
public static class PXTimeUtil
{
    const int SecondsPerDay = 86400;

    /// <summary>By the clock on the player's wall: his days begin and end with it.</summary>
    public static DateTime CurrentTime() => Engine.MachineTime.ToLocalTime();

    /// <summary>Whole seconds, the fraction dropped.</summary>
    public static double UnixTimestamp => Math.Floor(SecondsNow);

    /// <summary>Rounded to the nearest second.</summary>
    public static long SystemTimeInSeconds => (long)Math.Round(SecondsNow);

    /// <summary>
    /// A time in the future counts as none, and so as long ago: the clock has been set back since, and nobody waits
    /// until it has caught up.
    /// </summary>
    public static long SecondsSince(long time) =>
        SystemTimeInSeconds is var now && time <= now ? now - time : now;

    public static double SystemTimeInMilliseconds => SecondsNow * 1000;

    /// <summary>Today's midnight in UTC, as the machine writes dates.</summary>
    public static string SystemDate => Engine.MachineTime.Date.ToString(CultureInfo.CurrentCulture);

    static double SecondsNow => (Engine.UtcNow - DateTime.UnixEpoch).TotalSeconds;

    /// <summary>Midnight, in UTC, of the day that holds the time.</summary>
    public static long GetStartOfDayTimestamp(long epoch) =>
        epoch - (epoch % SecondsPerDay + SecondsPerDay) % SecondsPerDay;

    /// <summary>A countdown: "01:02:05", with the days in front when there are any.</summary>
    public static string GetTimeRemainingInTimeFormat(long timeRemaining) =>
        TimeSpan.FromSeconds(timeRemaining).ToString(timeRemaining < SecondsPerDay ? @"hh\:mm\:ss" : @"dd\:hh\:mm\:ss");

    public static string GetRelativeTimeString(long duration, string flags) =>
        duration > 0 ? Formatter.formatRelativeTime(duration, flags) : T("Now");

    /// <summary>"2 hours ago", always in English: the largest part, and never less than a minute.</summary>
    public static string GetTimeString(TimeSpan time, string suffixString) => time switch
    {
        { Days: 1 } => "1 day",
        { Days: > 1 } => $"{time.Days} days",
        { Hours: 1 } => "1 hour",
        { Hours: > 1 } => $"{time.Hours} hours",
        _ => $"{Math.Max(1, time.Minutes)} min",
    } + " " + suffixString;

    /// <summary>"1 day 5 minutes": the largest parts that are not zero.</summary>
    public static string GetTimeString(TimeSpan timeSpan, int numPlaces)
    {
        (int Count, string Key)[] parts =
            [(timeSpan.Days, "day"), (timeSpan.Hours, "hour"), (timeSpan.Minutes, "minute"), (timeSpan.Seconds,
                "second")];
        return string.Join(' ', parts.Where(p => p.Count >= 1).Take(Math.Max(1, numPlaces))
            .Select(p => T("time", p.Count, Counted(p.Key, p.Count))));
    }
}
