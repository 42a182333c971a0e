/*
 * Checks that conversions between values, texts and timestamps ignore the culture of the machine.
 * The constructor switches to German, where comma and point swap roles, and Dispose restores the
 * culture; xUnit does both around each test case.
 */
using System.Globalization;
using Corvane.Core;

namespace Kit.Tests.Core;

public sealed class ConversionTests : IDisposable
{
    readonly CultureInfo before = CultureInfo.CurrentCulture;

    public ConversionTests() => CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("de-DE");

    public void Dispose() => CultureInfo.CurrentCulture = before;

    [Fact]
    public void Values_look_the_same_in_every_country()
    {
        // 0.1 + 0.2 must lose its trailing digits, -0.0 its sign, and 1.50m must keep its zero.
        // The null becomes an empty text, hence the two spaces before the date.
        object?[] values =
        [
            0.1 + 0.2, 1e15, 0.00001, -0.0, 0.1f, 1.50m, true, 'c', -5L, null,
            new DateTime(2024, 1, 2, 3, 4, 5), double.NaN,
        ];
        Assert.Equal("0.3 1E+15 1E-05 0 0.1 1.50 True c -5  01/02/2024 03:04:05 NaN",
            string.Join(" ", values.Select(StringUtil.ToStringInvariant)));
    }

    /// <summary>
    /// The columns are int, double and the lenient float. 3000000000 is beyond the int range, and
    /// only the float parser reads brackets as a minus.
    /// </summary>
    [Theory]
    [InlineData(" -12 ", "-12 -12 -12")]
    [InlineData("1,000", "- 1000 1000")]
    [InlineData("1.5", "- 1.5 1.5")]
    [InlineData("(1.5)", "- - -1.5")]
    [InlineData("3000000000", "- 3000000000 3E+09")]
    [InlineData("", "- - -")]
    public void Texts_parse_the_same_in_every_country(string text, string expected)
    {
        var whole = StringUtil.TryParseInvariant(text, out int number) ? StringUtil.ToStringInvariant(number) : "-";
        var floating = StringUtil.TryParseInvariant(text, out double value) ? StringUtil.ToStringInvariant(value) : "-";
        var lenient = StringUtil.ParseFloat(text, float.NaN);
        Assert.Equal(expected,
            $"{whole} {floating} {(float.IsNaN(lenient) ? "-" : StringUtil.ToStringInvariant(lenient))}");
    }

    [Fact]
    public void Timestamps_round_and_stay_within_the_calendar()
    {
        using var logged = new LogCapture();
        // Half a second before the epoch gives 0, whereas half a millisecond before it gives -1
        // below.
        Assert.Equal([0, 0, -1],
            new[] { 0, -0.5, -1 }.Select(
                seconds => TimeUtil.DateTimeToTimestamp(DateTime.UnixEpoch.AddSeconds(seconds))));
        Assert.Equal([1001, -1, 2000], new[]
        {
            TimeUtil.MillisecondsTimestampToDateTime(1000.5),
            TimeUtil.MillisecondsTimestampToDateTime(-0.5),
            TimeUtil.TimestampToDateTime(2),
        }
            .Select(TimeUtil.DateTimeToMillisecondsTimestamp));
        Assert.Empty(logged.Take());
        // 253,402,300,800,000 is the first millisecond of the year 10000, just one too many.
        // Values outside the calendar are held at its ends, and each logs its own message.
        Assert.All([1e300, 253_402_300_800_000, -1e300],
            value => Assert.Equal(value > 0 ? 9999 : 1, TimeUtil.MillisecondsTimestampToDateTime(value).Year));
        Assert.Equal(["max ms", "max ticks", "min ms"], logged.Take().Select(line => line.Split("timestamp ")[1]));
    }
}
