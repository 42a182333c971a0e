using System.Collections.Concurrent;

namespace Corvane.Runtime;

/// <summary>
/// Stands for the main thread: work from elsewhere runs at the next frame, before that frame's heartbeat.
/// </summary>
public sealed class VaeloThreadDispatcher : ThreadDispatcherBase
{
    /// <summary>To be made on the main thread.</summary>
    public VaeloThreadDispatcher()
    {
        var carrier = new SceneObject("Vaelo Thread Dispatcher");
        carrier.KeepAcrossScenes();
        Script = carrier.Add<VaeloThreadDispatcherScript>();
    }

    public VaeloThreadDispatcherScript Script { get; }

    public override void Invoke(Action action)
    {
        if (IsUsable()) Script.Invoke(action);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        IsUsable() ? Script.StartTimer(delay, action) : null;

    /// <summary>Always the same one, once per frame.</summary>
    public override IHeartBeat? GenerateHeartBeat() => IsUsable() ? Script.HeartBeat : null;

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed) return;
        IsDisposed = true;
        if (disposing) Script.Object.DestroyNow();
    }
}

/// <summary>Carries the dispatcher's work through the frames.</summary>
public sealed class VaeloThreadDispatcherScript : Component
{
    readonly ConcurrentQueue<Action> queue = [];

    public ManualHeartBeat HeartBeat { get; } = new();

    public void Invoke(Action action)
    {
        if (Engine.IsMainThread) ThreadDispatcherBase.Run(action, Log<VaeloThreadDispatcher>.Instance);
        else queue.Enqueue(action);
    }

    public ITimer StartTimer(TimeSpan duration, Action callback) => new VaeloTimer(duration, callback, this);

    protected override void Update()
    {
        // What is queued meanwhile waits for the next frame.
        for (var count = queue.Count; count > 0 && queue.TryDequeue(out var action); count--)
            ThreadDispatcherBase.Run(action, Log<VaeloThreadDispatcher>.Instance);
        HeartBeat.Pump();
    }
}

/// <summary>Runs its action on the main thread, after a delay in game time.</summary>
sealed class VaeloTimer : ITimer
{
    readonly VaeloThreadDispatcherScript script;
    readonly Action action;
    Routine? routine;

    public VaeloTimer(TimeSpan delay, Action action, VaeloThreadDispatcherScript script)
    {
        (this.script, this.action) = (script, action);
        RestartWithTime(delay);
    }

    public void Cancel() => OnMainThread(() => routine?.Stop());

    public void RestartWithTime(TimeSpan newTime) => OnMainThread(() =>
    {
        routine?.Stop();
        routine = script.Run(Wait((float)newTime.TotalSeconds));
    });

    void OnMainThread(Action step)
    {
        if (script.IsAlive) script.Invoke(step);
    }

    IEnumerator<object?> Wait(float seconds)
    {
        yield return new WaitSeconds(seconds);
        action();
    }
}
