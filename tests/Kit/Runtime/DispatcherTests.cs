/*
 * Checks the order in which dispatchers run work and what remains after they are torn down. The
 * headless host stands for the engine: queued work, heartbeats and timers move only when a test
 * calls Step or Advance, so time is exact. The tests write to the shared events list in the order
 * things happen, and failures inside callbacks show up in the log capture instead of reaching the
 * caller.
 */
using Corvane.Core;
using Corvane.Runtime;
using Vaelo;

namespace Kit.Tests.Runtime;

public sealed class DispatcherTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly LogCapture logged = new();
    readonly List<string> events = [];

    public void Dispose()
    {
        logged.Dispose();
        host.Dispose();
    }

    [Fact]
    public void Work_from_elsewhere_runs_in_the_next_frame_before_its_heartbeat()
    {
        var dispatcher = new VaeloThreadDispatcher();
        var heart = dispatcher.GenerateHeartBeat()!;
        // A handler that throws in every frame comes first, to show that the next handler still
        // gets its beat.
        heart.HeartBeat += () => throw new InvalidOperationException("every time");
        heart.HeartBeat += () => events.Add("beat");
        dispatcher.Invoke(() => events.Add("at once"));
        // On the main thread Invoke ran at once; from another thread the work waits for a frame.
        // The first action throws, and the one queued behind it must still run.
        Elsewhere(() =>
        {
            dispatcher.Invoke(() => throw new InvalidOperationException("boom"));
            dispatcher.Invoke(() => events.Add(Engine.IsMainThread ? "queued" : "wrong thread"));
        });
        Assert.Equal(["at once"], events);
        host.Step();
        host.Step();
        Assert.Equal(["at once", "queued", "beat", "beat"], events);
        // The queue is emptied before the heartbeat, so its error is logged first. The second
        // frame logs the handler's error again, hence the cut to two entries.
        Assert.Equal(["boom: Exception thrown during execution", "every time: Encountered exception in event handler: HeartBeat."], logged.Take()[..2]);

        events.Clear();
        var timer = dispatcher.StartTimer(TimeSpan.FromSeconds(5), () => events.Add("fired"))!;
        host.Advance(1);
        // Restarting counts from now: one second has passed, so the timer is due at 3 seconds
        // instead of 5. At 2.9 it is still silent, and the long advance after that fires it just
        // once.
        timer.RestartWithTime(TimeSpan.FromSeconds(2));
        host.Advance(1.9);
        Assert.DoesNotContain("fired", events);
        host.Advance(5);
        Assert.Single(events, "fired");

        dispatcher.Dispose();
        // The same call ran at once earlier; after disposal it is dropped without an exception.
        dispatcher.Invoke(() => events.Add("too late"));
        Assert.DoesNotContain("too late", events);
    }

    [Fact]
    public void The_serial_dispatcher_keeps_the_order_and_its_bound()
    {
        var dispatcher = new SingleThreadDispatcher(2);
        using var gate = new ManualResetEventSlim();
        // Holds the worker at the gate while the queue fills. The nested call comes from the
        // worker itself and runs at once, which is why "inside" precedes "first".
        dispatcher.Invoke(() =>
        {
            gate.Wait();
            dispatcher.Invoke(() => events.Add("inside"));
            events.Add("first");
        });
        dispatcher.Invoke(() => events.Add("second"));
        // The blocked action and the waiting one use up the bound of 2, so this one is discarded.
        // Count shows 1, leaving out the action in progress.
        dispatcher.Invoke(() => events.Add("dropped"));
        Assert.Equal(1, dispatcher.Count);
        gate.Set();
        // Disposal finishes accepted work before it returns, so the list can be checked without
        // waiting.
        dispatcher.Dispose();
        Assert.Equal(["inside", "first", "second"], events);
    }

    [Fact]
    public void Every_reload_leaves_the_same_number_of_objects_behind()
    {
        Cvk? cvk = null;
        var counts = new List<(int Objects, int Beats)>();
        for (var reload = 0; reload < 3; reload++)
        {
            cvk?.Dispose();
            var builder = new Cvk.Builder(new CvkSettings("app", "1.0"));
            builder.Register<CvkDependencyCoreUtilVaelo>();
            cvk = builder.Build(true);
            Assert.Same(cvk.Get<IApplicationLifecycleProducer>(), cvk.Get<IApplicationLifecycleConsumer>());
            var beats = 0;
            cvk.Get<IHeartBeat>().HeartBeat += () => beats++;
            // Runs an empty coroutine, so that whatever running one adds to the scene is part of
            // the count.
            _ = VaeloTaskUtil.RunVaeloCoroutine(Enumerable.Empty<object?>().GetEnumerator());
            host.Advance(0.1);
            counts.Add((Scene.Current.Roots.Count, beats));
        }
        // A leftover root object or a second source of beats would make one round differ from the
        // others.
        Assert.Single(counts.Distinct());
    }

    static void Elsewhere(Action action)
    {
        var thread = new Thread(() => action());
        thread.Start();
        // Waiting for the thread guarantees that its work is queued before the test moves on.
        thread.Join();
    }
}
