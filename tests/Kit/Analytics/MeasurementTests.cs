/*
 * Moves the clock by hand through Seconds and checks the figures that frames, events and code
 * flows are summed up to. Nothing is reported by the passing of time alone: a due report goes out
 * with the next frame, event or heartbeat, so the tests set Seconds first and then make such a
 * call. Values picks the numbers out of the records in the order average, 50th, 90th, 95th and
 * 99th percentile, maximum. The last test sends the figures to a log service instead.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Corvane.Analytics;
using Corvane.Analytics.Adapters;
using Corvane.Core;
using Corvane.RemoteLog;
using Corvane.Runtime;

namespace Kit.Tests.Analytics;

/// <summary>Frame times and telemetry: what is summed up, and when it is told.</summary>
public sealed class MeasurementTests : AnalyticsTest
{
    string Values(string containing) =>
        string.Join(' ', Take(containing).Select(record => Regex.Match(record, @"value:(\d+)").Groups[1].Value));

    /// <summary>
    /// Of 10, 10, 20 and 30 the average 17.5 is cut to 17, the middle is 10, the higher percentiles
    /// are 20, and 30 shows only as the maximum. A frame of 400 counts as 249 everywhere but in the
    /// maximum. 16.6 is counted as 16, but 16.666667 as 17.
    /// </summary>
    [Theory]
    [InlineData(new[] { 16.6 }, "16 16 16 16 16 17")]
    [InlineData(new[] { 16.666667 }, "17 17 17 17 17 17")]
    [InlineData(new[] { 400.0 }, "249 249 249 249 249 400")]
    [InlineData(new[] { 10.0, 30, 20, 10 }, "17 10 20 20 20 30")]
    public void Frame_times_become_average_percentiles_and_maximum(double[] frames, string figures)
    {
        Start();
        foreach (var (i, frame) in frames.Index())
        {
            // Only the last frame comes at second 60, when the report is due, and it is itself
            // part of the figures.
            Seconds = i == frames.Length - 1 ? 60 : 0;
            Service.DoTrackFrameTime(GamePhase.InDialog, "shop", frame);
        }
        Assert.Equal(figures, Values("sector:InDialog-shop"));
    }

    /// <summary>
    /// The gap doubles after each report: 60, 120 and 240 seconds for fast frames, and for slow
    /// ones 15, 30, 60, 120 and 240.
    /// </summary>
    [Theory]
    [InlineData(16, new[] { 60, 180, 420 })]
    [InlineData(100, new[] { 15, 45, 105, 225, 465 })]
    public void Reports_of_frame_times_come_ever_more_seldom(double frame, int[] expected)
    {
        Start();
        var reports = new List<int>();
        for (; Seconds < 500; Seconds++)
        {
            Service.DoTrackFrameTime(frame);
            if (Take("fps_p50").Length > 0) reports.Add((int)Seconds);
        }
        Assert.Equal(expected, reports);
    }

    [Fact]
    public void A_clock_that_throws_fails_the_measurement_and_nothing_else()
    {
        Start();
        // Begun while the clock still works, so that ending it below fails because of the clock
        // and not because of an unknown id.
        Telemetry.BeginRecordedEvent("before", out var open);
        Telemetry.ElapsedTimeFunction = () => throw new InvalidOperationException("stopped");
        Assert.False(Telemetry.BeginRecordedEvent("load", out var eventId));
        Assert.False(Telemetry.BeginCodeFlow("load", null, out var flowId));
        Assert.False(Telemetry.EndRecordedEvent(open));
        // A failed begin still sets its out parameter, to the id 0.
        Assert.Equal((0u, 0u), (eventId.Id, flowId.Id));
        Assert.Contains("stopped: BeginRecordedEvent() failed", Errors.Take());
        Assert.True(Service.OnAppPaused());
        Assert.Single(Take("backgrounded"));
    }

    [Fact]
    public void A_full_bucket_is_halved_and_a_frame_allocates_nothing()
    {
        Start();
        // Fills the bucket of 5 ms to 65535. The next frame halves it to 32767 and makes it 32768,
        // and the one at second 60 brings it to the 32769 expected at the end.
        for (var i = 0; i < 65535; i++) Service.DoTrackFrameTime(5);
        // One heartbeat before the first reading, so that anything only a first call allocates is
        // not counted.
        Service.OnHeartBeat();
        var before = GC.GetAllocatedBytesForCurrentThread();
        Service.DoTrackFrameTime(5);
        Service.OnHeartBeat();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
        Seconds = 60;
        Service.DoTrackFrameTime(5);
        Assert.EndsWith("family:32769", Assert.Single(Take("fps_p50")));
    }

    [Fact]
    public void Pauses_do_not_count_for_events_but_for_flows_and_what_stays_open_is_given_up()
    {
        var heard = new List<string>();
        Hooks.RecordedEvent += (_, e) => heard.Add($"{e.EventName} took {e.Duration.TotalSeconds}");
        Hooks.DiscardedRecordedEvent += (_, e) => heard.Add($"{e.EventName} discarded at {Seconds}");
        Hooks.MissingCodeFlow += (_, e) => heard.Add($"{e.CodeFlowName} missing at {Seconds}");
        Seconds = 1000;
        Start();
        Telemetry.BeginRecordedEvent("before", out var before);
        Telemetry.BeginRecordedEvent("forgotten", out _);
        Telemetry.BeginCodeFlow("flow", null, out var flow);
        // A failure without a reason is refused, and the flow stays open; that is why it can go
        // missing later.
        Assert.False(Telemetry.EndCodeFlowWithFailure(flow, ""));
        Seconds += 2;
        Service.OnAppPaused();
        Seconds += 5;
        Telemetry.BeginRecordedEvent("meanwhile", out var meanwhile);
        Seconds += 5;
        Service.OnAppResumed();
        Seconds += 1;
        // "before" ran for 2 seconds up to the pause and 1 after it, which makes 3. "meanwhile"
        // began during the pause, so only the last second counts.
        Assert.True(Telemetry.EndRecordedEvent(before) && Telemetry.EndRecordedEvent(meanwhile));
        Assert.False(Telemetry.EndRecordedEvent(before));
        for (; Seconds < 1400; Seconds++) Service.OnHeartBeat();
        // Both are given up after 300 seconds. The flow counts the pause and is missing at 1300;
        // the event leaves out its 10 seconds and lasts until 1310.
        Assert.Equal(["before took 3", "meanwhile took 1", "flow missing at 1300", "forgotten discarded at 1310"],
            heard);
        Assert.Equal(["count counter:code_flow,value:1,attribute:S1,realm:flow,sector:InGame,class:Missing,family:1"],
            Take("code_flow"));
    }

    [Fact]
    public void A_call_that_outlasts_its_measurement_is_no_error()
    {
        Start();
        var call = new TaskCompletionSource<Result>();
        var ended = new AnalyticsTelemetryWrapper(Telemetry).WrapWithTelemetry("call", call.Task);
        Seconds = TimeSpan.SecondsPerDay;
        // A day later this heartbeat gives the measurement up, so the end of the call finds
        // nothing to close. That must not be logged as an error.
        Service.OnHeartBeat();
        call.SetResult(Result.Success());
        WaitUntil(() => ended.IsCompleted);
        Assert.Empty(Errors.Take());
    }

    [Fact]
    public void A_full_table_refuses_only_what_is_new_to_it()
    {
        Start(Usual with { TelemetryRecordEventLimit = 1 });
        foreach (var milliseconds in new[] { 100, 110, 90_000 })
            Telemetry.OnRecordedEvent("known", TimeSpan.FromMilliseconds(milliseconds));
        // "known" has taken the only place. It may go on adding durations, while a new name is
        // refused with an error.
        Telemetry.OnRecordedEvent("new", TimeSpan.Zero);
        Assert.EndsWith("The TelemetryRecordEventLimit of 1 has been reached", Assert.Single(Errors.Take()));
        Seconds = 60;
        Telemetry.OnRecordedEvent("known", TimeSpan.FromMilliseconds(0.5));
        // The sum of 100, 110, 90000 and 0.5 is 90210.5, a quarter of it 22552 when cut. The
        // median 105 lies halfway between 100 and 110.
        Assert.Equal("22552 105 90000 90000 90000 90000", Values("counter:event"));
    }

    [Fact]
    public void With_a_log_service_the_figures_go_there_and_its_own_calls_are_measured()
    {
        Client.SetSession(MakeSession());
        Reply = """{"data":[]}""";
        using var log = new LogService(Client, new DeviceInfoDefault());
        Start(Usual with { LogServiceFacade = new CvkLogServiceAdapter(log, batchLimit: 5) });
        var outcomes = new List<string>();
        Hooks.CodeFlow += (_, e) => outcomes.Add($"{e.CodeFlowName} {e.State} {e.CodeFlowInfo}");
        Service.DoTrackFrameTime(10);
        Seconds = 15;
        // The average is now 105 ms, slow enough for a report after 15 seconds. Of two frames the
        // percentiles all fall on the 10, and the 200 is seen only as fps_p100.
        Service.DoTrackFrameTime(200);
        WaitUntil(() => outcomes.Count > 0);
        Assert.Equal(["LogService.LogPerformance(metrics) Success success"], outcomes);
        var asked = TakeOne();
        Assert.EndsWith("log/v1/app/5000/perf/sn/47/client/3/metrics", asked.Path);
        Assert.Equal(["fps_p50 10", "fps_p90 10", "fps_p95 10", "fps_p99 10", "fps_p100 200"],
            JsonNode.Parse(asked.Body)!["data"]!.AsArray()
                .Select(metric => $"{metric!["category"]} {metric["frameTime"]}"));

        // The wrapper hands on the exception of the task it was given and records the flow as a
        // failure.
        var faulted = new AnalyticsTelemetryWrapper(Telemetry)
            .WrapWithTelemetry("call", Task.FromException<Result>(new IOException()));
        Assert.IsType<IOException>(faulted.Exception?.InnerException);
        Assert.Equal("call Failure TaskFaulted", outcomes[^1]);
    }
}
