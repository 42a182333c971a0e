/*
 * Checks which texts Pid and Snuid accept, what a ServiceSession keeps and how long it is ready.
 * Unusable texts raise no exception but give an id without a value, for Pid with a complaint in
 * the log. The expiry test sets the clock through a static override, which it must take back.
 */
using Corvane.Core;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class IdentifierTests
{
    [Theory]
    [InlineData(" 42 ", 42, "")]
    [InlineData("4x", 0, "unable to parse '4x' as long")]
    [InlineData(null, 0, "unable to parse '' as long")]
    [InlineData("0", 0, "pid > 0")]
    [InlineData("-5", 0, "pid > 0")]
    public void What_is_no_id_becomes_none(string? text, long value, string complaint)
    {
        // Opened before the Pid is made, because its constructor writes the complaint.
        using var log = new LogCapture();
        Assert.Equal(value, new Pid(text).Value);
        // The common prefix is cut off, so a row holds just the part that differs.
        Assert.Equal(complaint, string.Concat(log.Take()).Replace("Precondition Failed! Statement is not true. ", ""));
    }

    /// <summary>
    /// The comparison is by text and not by number: "1" counts as not set, but "01" is kept.
    /// </summary>
    [Theory]
    [InlineData("0", "not set")]
    [InlineData("1", "not set")]
    [InlineData("", "not set")]
    [InlineData("01", "01")]
    public void Some_texts_are_no_network_id(string text, string shown) =>
        Assert.Equal(shown, new Snuid(text).ToString());

    [Fact]
    public void Session_without_a_user_keeps_nothing()
    {
        // The user is left at its default, and the session then drops the other values although
        // they were given.
        var session = new ServiceSession("word", default, Snid.Facebook, new Snuid("5"), 9);
        Assert.Equal((null, default, default, null),
            (session.Password, session.Snid, session.Snuid, session.DeviceIdentifier));
    }

    [Fact]
    public void Session_is_ready_until_its_token_expires()
    {
        var session = new ServiceSession(null, new Cvid(5), Snid.CvisGameAccount, new Snuid("5"), null);
        var now = new DateTime(2030, 1, 1, 0, 0, 0, DateTimeKind.Utc);
        try
        {
            TimeUtil.OverrideDateTimeUtc = now;
            session.SetToken(null!, now);
            Assert.False(session.HasToken);
            session.SetToken("token", now);
            Assert.True(session.Ready);
            // The token is still good at its expiry time itself and no longer one second later.
            TimeUtil.OverrideDateTimeUtc = now.AddSeconds(1);
            Assert.False(session.Ready);
        }
        finally
        {
            // The override is static and would otherwise reach other tests, even after a failed
            // assertion.
            TimeUtil.OverrideDateTimeUtc = null;
        }
    }
}
