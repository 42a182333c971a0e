/*
 * Checks how TaskUtil, TaskLock and VaeloTaskUtil order, combine, time out and cancel work. Most
 * tests hold TaskCompletionSources and finish them by hand, so the order of endings is fixed, and
 * continuations are expected to have run by the time SetResult returns. Helpers write to the
 * shared events list, which is compared as a whole or cleared between stages. The host supplies
 * the main thread and the frames.
 */
using Corvane.Runtime;
using Vaelo;

namespace Kit.Tests.Runtime;

public sealed class TaskUtilTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly List<string> events = [];

    public void Dispose() => host.Dispose();

    [Fact]
    public void Saves_of_one_record_go_one_at_a_time()
    {
        var saves = new List<TaskCompletionSource<int>>();
        Task<int> Save()
        {
            events.Add("start " + saves.Count);
            saves.Add(new());
            return saves[^1].Task;
        }

        // Notes the outcome of each save. A creator that throws shows up as a failed task, not as
        // an exception to the caller.
        void Queue(string id, Func<Task<int>> creator) =>
            TaskUtil.RunExclusively(creator, id).Callback(
                task => events.Add(task.IsFaulted ? task.Exception.InnerException!.Message : "end " + task.Result));

        Queue("record", Save);
        Queue("record", () => throw new InvalidOperationException("refused"));
        Queue("record", Save);
        Queue("other", Save);
        // Only "other" may start beside the first save, so it takes index 1, and the third save of
        // "record" will later be index 2.
        Assert.Equal(["start 0", "start 1"], events);
        events.Clear();
        // Ending save 0 runs the refusing creator and then starts save 2, all within this call;
        // neither a refusal nor a failure blocks the queue.
        saves[0].SetResult(0);
        saves[2].SetException(new InvalidOperationException("lost"));
        Queue("record", Save);
        Assert.Equal(["end 0", "refused", "start 2", "lost", "start 3"], events);

        // A long queue of saves that end at once must not run out of stack, nor hop to another thread.
        events.Clear();
        for (var i = 0; i < 100_000; i++) Queue("record", () => Task.FromResult(Environment.CurrentManagedThreadId));
        saves[3].SetResult(Environment.CurrentManagedThreadId);
        // Each save returns the thread it was started on, so equal lines prove that none moved.
        // The one extra is save 3, which held the others back.
        Assert.Equal(100_001, events.Count(line => line == "end " + Environment.CurrentManagedThreadId));
    }

    [Fact]
    public async Task A_task_that_ends_on_another_thread_is_neither_repeated_nor_overtaken()
    {
        var turns = new TaskLock();
        var (calls, starts, running, most) = (20_000, 0, 0, 0);
        async Task<int> Work()
        {
            Interlocked.Increment(ref starts);
            most = Math.Max(most, Interlocked.Increment(ref running));
            // Makes the work end on a pool thread, so the lock is released there while the caller
            // spins.
            await Task.Run(() => { }).ConfigureAwait(false);
            return Interlocked.Decrement(ref running);
        }

        // Who asks again as soon as he has his answer meets the lock in the moment when it lets go.
        var all = Task.Run(() =>
        {
            for (var i = 0; i < calls; i++)
            {
                var turn = turns.Lock(Work);
                // Spinning instead of awaiting lets the next call come as close as possible to the
                // release.
                while (!turn.IsCompleted) { }
            }
        });
        // A lost turn would spin forever; the limit turns that into a failure.
        await all.WaitAsync(TimeSpan.FromSeconds(30));
        // As many starts as calls means nothing ran twice, and a maximum of 1 means no two
        // overlapped.
        Assert.Equal((calls, 1), (starts, most));
    }

    [Fact]
    public void A_forgotten_queue_holds_nobody_up()
    {
        var (forgotten, running) = (new TaskCompletionSource(), new TaskCompletionSource());
        Task Run(string name, TaskCompletionSource source) => TaskUtil.RunExclusively(() =>
        {
            events.Add(name);
            return source.Task;
        }, "record");

        Run("forgotten", forgotten);
        Run("dropped", forgotten);
        // Drops what is queued, so "next" starts at once although "forgotten" has not ended.
        TaskUtil.Cleanup();
        Run("next", running);
        // The late ending must neither start "dropped" nor let "last" in ahead of "next", which is
        // still running.
        forgotten.SetResult();
        Run("last", running);
        Assert.Equal(["forgotten", "next"], events);
        running.SetResult();
        Assert.Equal(["forgotten", "next", "last"], events);
    }

    [Fact]
    public async Task Waiting_for_all_prefers_errors_and_keeps_the_order()
    {
        TaskCompletionSource<int>[] sources = [new(), new(), new()];
        var all = TaskUtil.WhenAll(sources.Select(source => source.Task));
        sources[2].SetResult(2);
        sources[0].SetResult(0);
        Assert.False(all.IsCompleted);
        sources[1].SetResult(1);
        int[] values = await all;
        // Values follow the order of the tasks, although they ended as 2, 0, 1.
        Assert.Equal([0, 1, 2], values);

        sources = [new(), new()];
        all = TaskUtil.WhenAll(sources.Select(source => source.Task));
        sources[1].SetException(new InvalidOperationException("first"));
        sources[0].SetException(new InvalidOperationException("second"));
        // Errors, by contrast, come in the order they happened: the second task failed first.
        Assert.Equal("first", all.Exception!.Flatten().InnerExceptions[0].Message);

        var failed = Task.FromException(new InvalidOperationException());
        // One failure outweighs a cancellation, even one listed earlier.
        Assert.True(
            TaskUtil.WhenAll(Task.FromCanceled(new CancellationToken(true)), failed, Task.CompletedTask).IsFaulted);
        // Among tasks that have already ended the first listed wins, and a failed one counts as
        // ended.
        Assert.Same(failed, await TaskUtil.WhenAny(new TaskCompletionSource().Task, failed, Task.CompletedTask));
        Assert.StartsWith("The tasks argument contains no tasks.",
            Assert.Throws<ArgumentException>(() => { _ = TaskUtil.WhenAny(Array.Empty<Task>()); }).Message);
    }

    [Fact]
    public void A_time_out_is_told_once_and_on_the_main_thread()
    {
        var late = new TaskCompletionSource<int>();
        var calls = new List<(bool TimedOut, bool MainThread)>();
        void Note(Task task, bool timedOut) => calls.Add((timedOut, Engine.IsMainThread));

        var timedOut = late.Task.CallbackWithTimeout(Note, TimeSpan.FromMilliseconds(20));
        Assert.True(host.WaitUntil(() => timedOut.IsCompleted));
        Assert.True(timedOut.IsCanceled);
        using var force = new CancellationTokenSource();
        // The token acts like the time-out itself: the callback hears true and the task is
        // canceled without the hour passing.
        var forced = late.Task.CallbackWithTimeout(Note, TimeSpan.FromHours(1), null, force.Token);
        force.Cancel();
        Assert.True(forced.IsCanceled);
        // Both earlier waits are over, so this failure must not call their callbacks again; only
        // the two calls below add entries.
        late.SetException(new InvalidOperationException());
        Assert.True(late.Task.CallbackWithTimeout(Note, TimeSpan.FromHours(1)).IsFaulted);
        // With a wait of zero the returned task succeeds even though the awaited one failed,
        // unlike the call above.
        Assert.True(late.Task.CallbackWithTimeout(Note, TimeSpan.Zero).IsCompletedSuccessfully);
        Assert.Equal([(true, true), (true, true), (false, true), (false, true)], calls);
    }

    [Fact]
    public void A_wait_ends_although_its_dispatcher_was_disposed_meanwhile()
    {
        using var log = new LogCapture();
        var dispatcher = new VaeloThreadDispatcher();
        var waits = new[] { 0, 10, 100 }.Select(time => TaskUtil.Delay(TimeSpan.FromMilliseconds(time), dispatcher))
            .ToArray();
        // No frame runs meanwhile, so at disposal the waits of 0 and 10 milliseconds are due and
        // the one of 100 is not. All three must still end well.
        Thread.Sleep(50);
        dispatcher.Dispose();
        Assert.True(host.WaitUntil(() => waits.All(wait => wait.IsCompletedSuccessfully)));
        Assert.Empty(log.Take());
    }

    [Fact]
    public void A_routine_ends_its_task_like_itself()
    {
        using var cancel = new CancellationTokenSource();
        // Three steps take four moves: one at the call and one in each of three frames, so two
        // frames are not enough.
        var ran = VaeloTaskUtil.RunVaeloCoroutine(Steps(3, false));
        var failed = VaeloTaskUtil.RunVaeloCoroutine(Steps(1, true));
        var canceled = VaeloTaskUtil.RunVaeloCoroutine(Steps(100, false, "canceled"), cancel.Token);
        host.Step();
        host.Step();
        Assert.Equal((false, true, false), (ran.IsCompleted, failed.IsFaulted, canceled.IsCompleted));
        cancel.Cancel();
        Assert.True(canceled.IsCanceled);
        events.Clear();
        // This frame would resume the canceled routine if it were still scheduled; its name must
        // not turn up.
        host.Step();
        Assert.True(ran.IsCompletedSuccessfully);
        Assert.DoesNotContain("canceled", events);

        var pumped = VaeloTaskUtil.RunVaeloCoroutine(Steps(1, false));
        // Moves the routine on without a frame of the host.
        VaeloTaskUtil.PumpVaeloCoroutines();
        Assert.True(pumped.IsCompletedSuccessfully);

        for (var i = 0; i < 256; i++) _ = VaeloTaskUtil.RunVaeloCoroutine(Steps(2, false));
        // With 256 routines running, one more is refused through a failed task, not a thrown
        // exception. Once the others have ended, their places are free again.
        Assert.Equal("Too many Vaelo coroutines are created.",
            VaeloTaskUtil.RunVaeloCoroutine(Steps(1, false)).Exception!.InnerException!.Message);
        host.Advance(0.1);
        Assert.False(VaeloTaskUtil.RunVaeloCoroutine(Steps(1, false)).IsFaulted);
    }

    /// <summary>
    /// Notes the name after each pause, and fails only after the last one.
    /// </summary>
    IEnumerator<object?> Steps(int count, bool fails, string name = "step")
    {
        for (var i = 0; i < count; i++)
        {
            yield return null;
            events.Add(name);
        }
        if (fails) throw new InvalidOperationException();
    }
}
