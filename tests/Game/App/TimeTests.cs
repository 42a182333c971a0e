/*
 * Checks time formatting, the start of a day, and Trigger, which runs handlers once something has
 * happened. The formatters are compared with literal text or with their own output for a rounder
 * number of seconds. That second way leaves the wording open and pins only which parts are
 * dropped.
 */
namespace Game.Tests.App;

public class TimeTests
{
    [Theory]
    [InlineData(3725, "01:02:05")]
    [InlineData(86399, "23:59:59")]
    [InlineData(90061, "01:01:01:01")]
    public void Countdowns(long seconds, string shown) =>
        Assert.Equal(shown, PXTimeUtil.GetTimeRemainingInTimeFormat(seconds));

    [Fact]
    public void Spans_of_time_name_their_largest_parts()
    {
        using var host = new HeadlessHost();
        var span = new TimeSpan(1, 0, 5, 7);
        Assert.Equal("1 day 5 minutes", PXTimeUtil.GetTimeString(span, 2));
        Assert.Equal("1 day", PXTimeUtil.GetTimeString(span, 0));
        Assert.Equal("", PXTimeUtil.GetTimeString(TimeSpan.Zero, 2));
        Assert.Equal("Now", PXTimeUtil.GetRelativeTimeString(0, "$"));

        Assert.Equal(Utils.SecondsAsFormattedString(90000, int.MaxValue, "dh"),
            Utils.SecondsAsFormattedString(90061, 2, "dh"));
        Assert.Equal(Utils.SecondsAsFormattedString(86400, int.MaxValue, "dhms"),
            Utils.SecondsAsFormattedString(100000, 0, "dhms"));
        Assert.Equal(Utils.SecondsAsFormattedString(3660, int.MaxValue, "hms"),
            Utils.SecondsAsFormattedString(3661, 2, "hms"));
        // The empty minutes use up the second place here, so the 2 seconds are dropped.
        // GetTimeString above skips its empty hours without counting them.
        Assert.Equal(Utils.SecondsAsFormattedString(19 * 3600, int.MaxValue, "hms"),
            Utils.SecondsAsFormattedString(19 * 3600 + 2, 2, "hms"));
    }

    [Fact]
    public void A_day_starts_at_midnight()
    {
        Assert.Equal(1735171200, PXTimeUtil.GetStartOfDayTimestamp(1735171200 + 86399));
        Assert.Equal(1735171200, PXTimeUtil.GetStartOfDayTimestamp(1735171200));
    }

    [Fact]
    public void Whoever_waits_for_several_things_hears_of_the_last_one()
    {
        var (first, second, all) = (new Trigger(), new Trigger(), new Trigger());
        var heard = new List<string>();
        first.Fire();
        // first has fired before it is handed over and still counts, so only second is awaited.
        Trigger.WhenAll(all, first, second);
        all += () => heard.Add("all");
        Assert.Empty(heard);
        // Fire is already over for a call from inside a handler: the nested call returns false,
        // the outer one true.
        second += () => Assert.False(second.Fire());
        Assert.True(second.Fire());
        all += () => heard.Add("late");
        Assert.Equal(["all", "late"], heard);
    }
}
