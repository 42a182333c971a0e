/*
 * Drives the session service through a program's life by hand: a test sets Seconds, calls a
 * lifecycle method on Service and compares the records that Take returns. Take also empties the
 * list, so a test calls it to drop earlier records before the step it checks. A second Start
 * without OnAppShutdown plays a killed run, whose saved session the next run finds. In the records
 * T0070 is second 70 of that clock, and S1, S2 and S3 number the sessions in order of their
 * creation.
 */
using Corvane.Core;

namespace Kit.Tests.Analytics;

/// <summary>How starts, pauses and deaths of the program become sessions.</summary>
public sealed class SessionTests : AnalyticsTest
{
    /// <summary>
    /// The absence counts from second 70. With 899 the next start carries on S1 and reports
    /// nothing; with 900 it closes S1 at T0070 and opens S2.
    /// </summary>
    [Theory]
    [InlineData(899, new string[0])]
    [InlineData(900, new[]
    {
        "count counter:session,value:70,attribute:S1,realm:ended,sector:background",
        "session startTs:T0000,endTs:T0070,attribute1:S1,activeTime:T0005,realm:online",
        "count counter:session,value:1,attribute:S2,realm:started,sector:cold_start",
    })]
    public void A_killed_run_is_taken_over_or_closed_where_it_was_last_seen(int away, string[] expected)
    {
        Start();
        Assert.Contains("count counter:package_version,value:1,attribute:S1,realm:Corvane.Cvk.Services.Log,sector:3.2.2,class:cs,family:cvk", Take());
        Seconds = 5;
        Service.OnStartInteractive();
        // The beat at 100 follows only 30 seconds after the one at 70 and does not move the point
        // where the session was last seen, so the expected end stays T0070. What a beat changes
        // must be saved at once, because a killed run gets no later chance.
        foreach (var beat in new[] { 70, 100 })
        {
            Seconds = beat;
            Service.OnHeartBeat();
            Assert.True(IsAllSaved);
        }
        var first = Service.SessionId;
        Take();

        Seconds = 70 + away;
        Start();
        // The whole list is compared, so this also shows that the package_version records of the
        // first start are not repeated.
        Assert.Equal(expected, Take());
        Assert.Equal(expected.Length == 0, Service.SessionId == first);
    }

    [Fact]
    public void A_long_pause_ends_the_session_and_no_pause_counts_as_loading()
    {
        // The load time adds 3 seconds from before the start, 1.5 until the pause and 1 after the
        // return. That makes 5.5, reported as 6, and leaves out the 60 seconds of the pause.
        Start(Usual with { ColdStartLoadTime = 3 });
        Take();
        Seconds = 1.5;
        Assert.True(Service.OnAppPaused());
        Assert.False(Service.OnAppPaused());
        Seconds = 61.5;
        Service.OnAppResumed();
        Seconds = 62.5;
        Assert.True(Service.OnStartInteractive("menu"));
        Assert.False(Service.OnStartInteractive());
        Seconds = 100;
        Service.OnAppPaused();
        Seconds = 1100;
        Service.OnAppResumed();
        // The first pause lasts 61.5 - 1.5 = 60 seconds and keeps S1. The second lasts 1000, so S1
        // is closed on return but dated back to the pause at 100. The foreground stretches of 1.5
        // and 38.5 seconds appear as 1 and 38.
        Assert.Equal(
        [
            "count counter:session,value:1,attribute:S1,realm:backgrounded,sector:background",
            "count counter:session,value:60,attribute:S1,realm:foregrounded,sector:warm_start",
            "visit isActive:false",
            "count counter:performance,value:6,attribute:menu,realm:load_time,sector:load_screen,class:total_time,family:cold_boot,variety:1.2",
            "count counter:session,value:38,attribute:S1,realm:backgrounded,sector:background",
            "count counter:session,value:1000,attribute:S1,realm:foregrounded,sector:warm_start",
            "count counter:session,value:100,attribute:S1,realm:ended,sector:background",
            "session startTs:T0000,endTs:T0100,attribute1:S1,activeTime:T0062,realm:online",
            "count counter:session,value:1,attribute:S2,realm:started,sector:warm_start",
        ], Take());
        // The new session accepts the interactive start once more, although S1 had already refused
        // a second one.
        Assert.True(Service.OnStartInteractive());
        Assert.Single(Take("after_resume"));
        Assert.Empty(Errors.Take());
    }

    [Theory]
    [InlineData(true)] // closed from the background
    [InlineData(false)] // asleep, of which nobody tells
    public void Only_time_in_the_foreground_counts(bool isInBackground)
    {
        Start();
        Take();
        Seconds = 20;
        Service.OnHeartBeat();
        if (isInBackground)
        {
            Service.OnAppPaused();
            // Beats go on in the background up to 4990 and must not stretch the session, which
            // still ends at 20.
            for (; Seconds < 5000; Seconds += 10) Service.OnHeartBeat();
            Service.OnAppShutdown();
        }
        Seconds = 5000;
        // In the sleeping case this is the first beat since 20, and the gap alone has to close the
        // session there. After a shutdown it must add nothing.
        Service.OnHeartBeat();
        Assert.Equal(["session startTs:T0000,endTs:T0020,attribute1:S1,realm:online"], Take("startTs"));
    }

    [Fact]
    public void A_start_without_anybody_is_no_session_until_he_is_back()
    {
        Start(Usual with { StartsInBackground = true });
        Service.OnStartInteractive();
        Assert.DoesNotContain(Take(), record => record.Contains("counter:session") || record.StartsWith("visit"));
        // Session and active time both begin with the return at 5000, although OnStartInteractive
        // was already called at 0.
        Seconds = 5000;
        Service.OnAppResumed();
        Assert.Single(Take("visit"));
        Seconds = 5010;
        Service.OnAppShutdown();
        Assert.Equal(
            ["session startTs:T5000,endTs:T5010,attribute1:S1,activeTime:T5000,realm:online"], Take("startTs"));
        Assert.Empty(Errors.Take());
    }

    [Fact]
    public void A_session_is_reported_although_the_clock_was_set_back()
    {
        Seconds = 500;
        Start();
        Service.OnStartInteractive();
        // The first beat finds the clock 480 seconds behind the start. The session then counts
        // from 20, which the record below shows as startTs and activeTime, and S1 is kept.
        foreach (var beat in new[] { 20, 100 })
        {
            Seconds = beat;
            Service.OnHeartBeat();
        }
        Service.OnAppPaused();
        Service.OnAppResumed();
        Assert.DoesNotContain(Take(), record => record.Contains("value:-"));
        // Killed, and started again.
        Start();
        Take();
        Seconds = 130;
        Service.OnAppShutdown();
        Assert.Equal(
            ["session startTs:T0020,endTs:T0130,attribute1:S1,activeTime:T0020,realm:online"], Take("startTs"));
        Assert.Empty(Errors.Take());
    }

    [Fact]
    public void Renewal_and_shutdown_close_the_session_and_leave_nothing_to_take_over()
    {
        Start();
        Assert.False(Service.OnAppStarted());
        Assert.False(Service.OnRenewSession(isOffline: true));
        // One error comes from starting twice, the other from renewing before anybody has signed
        // in. Taking them here lets the later check for an empty list cover only what follows.
        Assert.Equal(2, Errors.Take().Length);
        Service.OnUserAuthenticated(Snid.Anonymous);
        Take();
        Seconds = 10;
        Service.OnRenewSession(isOffline: true);
        Assert.Equal(["session startTs:T0000,endTs:T0010,attribute1:S1,realm:online"], Take("startTs"));
        Seconds = 30;
        Assert.True(Service.OnAppShutdown());
        Assert.Equal(
        [
            "count counter:session,value:20,attribute:S2,realm:ended,sector:cold_close",
            "session startTs:T0010,endTs:T0030,attribute1:S2,activeTime:T0010,realm:offline",
        ], Take());
        // The operands run from left to right and stop at the first true one, so passing means
        // that all three were evaluated. Calls after the shutdown are turned down without an
        // error.
        Assert.False(Service.SessionId is not null || Service.OnAppPaused() || Service.OnHeartBeat());
        Assert.Empty(Errors.Take());
        Assert.Equal(["OnAppStarted", "OnRenewSession", "OnAppShutdown"], Track.LoadIdActions);

        Start();
        Assert.Equal(["count counter:session,value:1,attribute:S3,realm:started,sector:cold_start"], Take());
    }

    [Fact]
    public void Reports_of_the_sign_in_come_when_they_are_due_and_until_they_were_taken()
    {
        const string everything =
            "install visit language demographic sku notification associate associate associate device_name";
        // Refused reports do not count as sent, so the next sign-in repeats the whole list.
        Track.IsRefusing = true;
        Assert.Equal(everything, SignIn());
        Track.IsRefusing = false;
        Assert.Equal(everything, SignIn());
        // One second before seven days are over, only the reports made at every sign-in come. At
        // exactly seven days language, demographic and notification join them again, while install
        // stays out.
        Seconds = 7 * 86400 - 1;
        Assert.Equal("visit sku associate associate associate device_name", SignIn());
        Seconds++;
        Assert.Equal(everything["install ".Length..], SignIn());
        // The clock was ahead, and nobody waits until it has caught up.
        Seconds = 5 * 86400;
        Assert.Equal(everything["install ".Length..], SignIn());
        Assert.False(Service.OnUserAuthenticated(Snid.Anonymous));

        string SignIn()
        {
            Start();
            Take();
            Service.OnUserAuthenticated(Snid.Anonymous);
            // Cuts each record down to its first word, for example "visit isActive:false" to
            // "visit", after removing the prefix of counters.
            return string.Join(' ', Take().Select(record => record.Replace("count counter:", "").Split(' ', ',')[0]));
        }
    }
}
