/*
 * Runs routines on a component and checks in which frame each kind of wait ends and when a stop
 * takes hold. Steps logs a line with Engine.FrameCount before each wait and one after the last, so
 * the log is the timetable the tests compare. Frames pass when a test calls Step or Advance on the
 * host, but the first piece of a routine runs inside Run itself.
 */
namespace Vaelo.Tests;

public sealed class RoutineTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly Runner runner = new SceneObject("runner").Add<Runner>();
    readonly List<string> log = [];

    public void Dispose() => host.Dispose();

    sealed class Runner : Component;

    sealed class Operation : EngineOperation
    {
        public bool Done;
        public override bool IsDone => Done;
    }

    IEnumerator<object?> Steps(params object?[] waits)
    {
        for (var i = 0; i <= waits.Length; i++)
        {
            log.Add($"{i} in frame {Engine.FrameCount}");
            if (i < waits.Length) yield return waits[i];
        }
    }

    [Fact]
    public void Each_wait_ends_in_its_frame()
    {
        host.Step();
        var operation = new Operation();
        var ended = runner.Run(Steps());
        Assert.True(ended.IsDone);
        log.Clear();
        // A frame lasts 1/60 s: the wait of 0.05 s that begins in frame 4 ends in frame 7, and
        // Advance(0.25) goes on to frame 16. The operation is done after that, so the routine
        // notices it in frame 17.
        var routine = runner.Run(
            Steps(null, new WaitSeconds(0), WaitEndOfFrame.Instance, ended, new WaitSeconds(0.05f), operation));
        Assert.Equal(["0 in frame 1"], log);
        host.Advance(0.25);
        operation.Done = true;
        Assert.False(routine.IsDone);
        host.Step();
        Assert.Equal(
            ["0 in frame 1", "1 in frame 2", "2 in frame 3", "3 in frame 3", "4 in frame 4", "5 in frame 7", "6 in frame 17"], log);
        Assert.True(routine.IsDone);
    }

    [Fact]
    public void Stopping_takes_effect_at_the_next_step()
    {
        Routine? own = null;
        own = runner.Run(StopsItself());
        host.Step();
        host.Step();
        Assert.Equal(["still here"], log);
        Assert.True(own.IsDone);

        var hidden = runner.Run(Steps(null, null));
        // Hiding the object ends its routine at once, with no step in between.
        runner.Object.Active = false;
        Assert.True(hidden.IsDone);
        runner.Stop(null);

        IEnumerator<object?> StopsItself()
        {
            // Run goes as far as this wait before it returns, so own is assigned by the time the
            // next line reads it.
            yield return null;
            own!.Stop();
            log.Add("still here");
            yield return null;
            log.Add("too far");
        }
    }
}
