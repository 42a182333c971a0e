/*
 * Checks the clock that the game keeps from a server's time stamps, against an HTTP listener
 * inside the test. The variable time is shared with the answering loop: setting it changes what
 * the next answer tells, and null leaves the header out.
 */
namespace Game.Tests.App;

public class ServerClockTests
{
    [Fact]
    public void The_clock_runs_on_for_two_minutes_without_an_answer_and_what_others_compare_for_ever()
    {
        using var server = OwnMachine.Listen();
        string? time = "1800000000";
        _ = Answer();

        using var game = new RunningGame(new(server.Prefixes.Single()));
        Assert.True(game.Host.WaitUntil(() => SessionManager.ServerTime is >= 1800000000 and < 1800000010));
        Assert.InRange(PXTimeUtil.SystemTimeInSeconds, 1800000000, 1800000010);

        // Nobody is asked in the background, and everything goes on there by the machine's own time.
        game.Host.SetMinimised(true);
        game.Host.Advance(600);
        Assert.InRange(SessionManager.ServerTime, 1800000600, 1800000610);
        time = "1800001000";
        game.Host.SetMinimised(false);
        game.Host.Advance(0.5);
        Assert.InRange(SessionManager.ServerTime, 1800001000, 1800001001);

        foreach (var useless in new[] { null, "0", "soon" })
        {
            time = useless;
            game.Host.Advance(7);
        }
        // No header, "0" and "soon" are all ignored, so the clock has simply run on for 3 × 7 s
        // since the last good answer.
        Assert.InRange(SessionManager.ServerTime, 1800001020, 1800001025);
        server.Stop();
        game.Reload();
        game.Host.Advance(80);
        Assert.InRange(SessionManager.ServerTime, 1800001100, 1800001106);
        game.Host.Advance(60);
        // The last good answer told 1800001000, and 120 s later this clock stands still, though
        // about 161 s have passed. The other one runs on.
        Assert.Equal(1800001120, SessionManager.ServerTime);
        Assert.InRange(PXTimeUtil.SystemTimeInSeconds, 1800001160, 1800001170);

        async Task Answer()
        {
            while (server.IsListening)
            {
                var call = await server.GetContextAsync();
                if (time != null) call.Response.Headers["X-Timestamp"] = time;
                call.Response.Close("ok"u8.ToArray(), false);
            }
        }
    }
}
