/*
 * Drives Batcher and PeriodicJobScheduler by hand, with a clock that moves just when a test says
 * so. Beat advances the time, sets both clocks and pumps the heart beat, and the pass that sends
 * batches runs inside that call. Make builds a batcher whose sender and drop event write to a log,
 * so TakeLog shows what happened since the last look. The overridden clocks are static, and
 * Dispose has to give them back.
 */
using Corvane.Runtime;
using Corvane.Core;

namespace Kit.Tests.Runtime;

public sealed class BatcherTests : IDisposable
{
    readonly ManualHeartBeat heartBeat = new();
    readonly List<string> log = [];
    /// <summary>
    /// Callbacks of batches that have not been answered yet. A batch counts as under way until its
    /// callback is called.
    /// </summary>
    readonly List<Action<BatchRetryType>> open = [];
    TimeSpan now;

    /// <summary>
    /// Sets the clocks before a test creates its batcher, so that nothing starts out on real time.
    /// </summary>
    public BatcherTests() => Beat(0);

    public void Dispose()
    {
        TimeUtil.OverrideRunningTime = null;
        TimeUtil.OverrideDateTimeUtc = null;
    }

    /// <summary>Somebody sets back the date all the while. Nothing here may wait for that.</summary>
    void Beat(double secondsLater)
    {
        now += TimeSpan.FromSeconds(secondsLater);
        TimeUtil.OverrideRunningTime = now;
        TimeUtil.OverrideDateTimeUtc = DateTime.UnixEpoch.AddYears(60) - now;
        // The pump comes last, so that listeners already see the new time.
        heartBeat.Pump();
    }

    string TakeLog()
    {
        var text = string.Join(' ', log);
        log.Clear();
        return text;
    }

    /// <summary>
    /// With an answer, each batch is finished inside the sender; with null its callback is kept in
    /// "open" for the test to call. A batch is logged as its jobs joined with plus signs, a dropped
    /// job as its cause, number and reason.
    /// </summary>
    Batcher<int> Make(BatcherSettings settings, BatchRetryType? answer = BatchRetryType.None)
    {
        var batcher = new Batcher<int>(heartBeat, (jobs, done) =>
        {
            log.Add(string.Join('+', jobs));
            if (answer is { } retry)
                done(retry);
            else
                open.Add(done);
        }, settings);
        batcher.OnJobDropped += (_, args) => log.Add($"{args.Cause}:{args.Job}{args.CancelReason}");
        return batcher;
    }

    [Fact]
    public void Partial_batches_wait_for_the_interval_and_full_ones_do_not()
    {
        // The settings are, in order: queue size, batches under way at once, jobs per batch,
        // seconds between partial batches, and counted retries.
        using var batcher = Make(new(100, 16, 3, 5, 3));
        batcher.Add([1, 2]);
        Beat(0);
        Assert.Equal("1+2", TakeLog()); // nothing was sent before
        batcher.Add([3, 4]);
        Beat(4.9);
        Assert.Equal("", TakeLog());
        // Four jobs now wait, so 3+4+5 is full and leaves although 4.9 of the 5 seconds have
        // passed. Job 6 goes along in the same pass as a partial batch.
        batcher.Add([5, 6]);
        Beat(0);
        Assert.Equal("3+4+5 6", TakeLog());
        batcher.Add(7);
        Beat(5);
        Assert.Equal("7", TakeLog());

        batcher.Pause();
        batcher.Add(8);
        Beat(100);
        Assert.Equal("", TakeLog());
        // Sending by hand works while paused, without a beat.
        batcher.SendBatchImmediately();
        Assert.Equal("8", TakeLog());
    }

    [Fact]
    public void Jobs_are_repeated_in_later_passes_and_dropped_in_the_end()
    {
        using var batcher = Make(new(100, 16, 10, 5, 3), BatchRetryType.CountedRetry);
        batcher.Add([1, 2]);
        Beat(5);
        Assert.Equal("1+2", TakeLog()); // not again in the same pass
        // With three retries allowed, each job is sent four times in all: once before and three
        // times here. The drop follows directly after the last attempt.
        Beat(5);
        Beat(5);
        Beat(5);
        Assert.Equal("1+2 1+2 1+2 MaxRetriesReached:1 MaxRetriesReached:2", TakeLog());
        Assert.Equal(0, batcher.QueuedJobs);
    }

    [Fact]
    public void Full_queues_lose_their_oldest_jobs()
    {
        using var batcher = Make(new(3, 1, 2, 5, 3), null);
        batcher.Add([1, 2, 3, 4]);
        // The fourth job finds a queue of three full, so the oldest is dropped during Add, before
        // any beat.
        Assert.Equal("QueueSizeExceeded:1", TakeLog());
        Beat(5);
        Beat(5);
        Assert.Equal("2+3", TakeLog()); // one batch at a time
        // Draining keeps to the limit as well: while 2+3 is unanswered, job 4 is not handed out.
        Assert.Empty(batcher.DrainBatches());
        open[0](BatchRetryType.None);
        Assert.Equal([4], Assert.Single(batcher.DrainBatches()));
    }

    [Fact]
    public void Listeners_may_cancel_jobs()
    {
        using var batcher = Make(new(10, 1, 2, 5, 3));
        batcher.OnBeforeBatch += (_, args) =>
        {
            // Runs once for each of the two batches, 1 with 2 and 3 with 4, which is why two jobs
            // are queued at the end. Adding from inside the event must neither fail nor prolong
            // the running pass.
            batcher.Add(99); // waits for the next pass
            foreach (var job in args.Jobs)
                if (job.Job < 4)
                    (job.IsCanceled, job.CancelReason) = (true, "!");
        };
        batcher.Add([1, 2, 3, 4]);
        Beat(5);
        Assert.Equal("Canceled:1! Canceled:2! Canceled:3! 4", TakeLog());
        Assert.Equal((2, TimeUtil.CurrentDateTime()), (batcher.QueuedJobs, batcher.TimeOfLastBatch));
    }

    [Fact]
    public void A_failing_sender_loses_no_job()
    {
        var failing = true;
        using var batcher = new Batcher<int>(heartBeat, (jobs, done) =>
        {
            if (failing)
                throw new IOException("disk full");
            log.Add(string.Join('+', jobs));
            done(BatchRetryType.None);
        }, new(100, 16, 2, 0, 3));
        batcher.Add([1, 2, 3]);
        Beat(1);
        failing = false;
        Beat(1);
        // The failed jobs 1 and 2 went back behind 3, so 3 now leads the first batch. The
        // exception did not get out of Beat either.
        Assert.Equal("3+1 2", TakeLog());
    }

    [Fact]
    public async Task Jobs_added_while_sending_all_arrive()
    {
        // The queue is as large as the number of jobs, so none can be dropped for lack of room and
        // a missing one means it was lost between the threads.
        const int Count = 20_000;
        var sent = new HashSet<int>();
        using var batcher = new Batcher<int>(heartBeat, (jobs, done) =>
        {
            sent.UnionWith(jobs);
            done(BatchRetryType.None);
        }, new(Count, 16, 7, 0, 3));
        var adding = Task.Run(() =>
        {
            for (var i = 0; i < Count; i++)
                batcher.Add(i);
        });
        while (!adding.IsCompleted)
            Beat(0.01);
        // Passes on any exception from the adding thread. The beat after it collects what was
        // added since the last pass.
        await adding;
        Beat(1);
        Assert.Equal(Count, sent.Count);
    }

    [Fact]
    public void Scheduler_counts_from_its_last_event_and_catches_nothing_up()
    {
        using var scheduler = new PeriodicJobScheduler(heartBeat, new PeriodicJobSchedulerSettings.Builder().Build()!);
        var fired = 0;
        scheduler.OnUpdate += (_, _) =>
        {
            fired++;
            // Thrown after counting, to show that a failing listener does not stop later events.
            throw new InvalidOperationException("a failing listener");
        };
        Assert.True(scheduler.Start(TimeSpan.FromSeconds(10)));
        Assert.False(scheduler.Start());
        // The first event comes after the 10 seconds given to Start, at 9 + 1, and later ones 60
        // seconds apart. The step of 500 seconds brings one event, not eight, and the next is due
        // 60 seconds after that one.
        int[] expected = [0, 1, 1, 2, 3, 3, 4];
        double[] steps = [9, 1, 59, 1, 500, 59, 1];
        Assert.Equal(expected, steps.Select(step =>
        {
            Beat(step);
            return fired;
        }));
        // An interval of zero is not taken over and the old one stays. A scheduler created with
        // zero refuses to start.
        scheduler.Interval = TimeSpan.Zero;
        Assert.Equal(TimeSpan.FromSeconds(60), scheduler.Interval);
        Assert.True(scheduler.Stop());
        Beat(500);
        Assert.Equal(4, fired);
        Assert.False(new PeriodicJobScheduler(heartBeat, new() { Interval = TimeSpan.Zero }).Start());
    }
}
