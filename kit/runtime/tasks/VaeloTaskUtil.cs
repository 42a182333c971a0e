namespace Corvane.Runtime;

/// <summary>Joins the engine's routines and tasks.</summary>
public static class VaeloTaskUtil
{
    const int MaxVaeloCoroutines = 256;

    static readonly Dictionary<Task, IEnumerator<object?>> pending = [];
    static VaeloTaskRunner? runner;

    /// <summary>Ends with the last step of the routine, on the main thread. A cancellation ends the task at once, and the routine at its next step.</summary>
    public static Task RunVaeloCoroutine(IEnumerator<object?> coroutine, CancellationToken cancellationToken = default)
    {
        var result = new TaskCompletionSource<bool>();
        CancellationTokenRegistration registration = default;
        var steps = Steps();
        if (!TryAdd(result.Task, steps))
        {
            result.SetException(new InvalidOperationException("Too many Vaelo coroutines are created."));
            return result.Task;
        }
        registration = cancellationToken.Register(() =>
        {
            Remove(result.Task);
            result.TrySetCanceled();
        });
        Runner.Run(steps);
        return result.Task;

        IEnumerator<object?> Steps()
        {
            while (!cancellationToken.IsCancellationRequested)
            {
                try
                {
                    if (!coroutine.MoveNext()) break;
                }
                catch (Exception e)
                {
                    Finish();
                    result.TrySetException(e);
                    yield break;
                }
                yield return coroutine.Current;
            }
            Finish();
            result.TrySetResult(true);
        }

        void Finish()
        {
            Remove(result.Task);
            registration.Dispose();
        }
    }

    /// <summary>A routine that is over when the task has ended or, if given, the time has run out.</summary>
    public static Routine ToVaeloCoroutine(this Task task, TimeSpan? timeout = null)
    {
        return Runner.Run(Steps());

        IEnumerator<object?> Steps()
        {
            var start = TimeUtil.CurrentDateTime();
            while (!task.IsCompleted && !(TimeUtil.CurrentDateTime() - start > timeout)) yield return null;
        }
    }

    /// <summary>Takes every pending routine a step further at once, whatever it waits for.</summary>
    public static void PumpVaeloCoroutines()
    {
        IEnumerator<object?>[] routines;
        lock (pending) routines = [.. pending.Values];
        foreach (var steps in routines) steps.MoveNext();
    }

    /// <summary>Destroys the runner and with it all routines that ran on it; their tasks stay open unless they are canceled.</summary>
    public static void Cleanup()
    {
        runner.Alive()?.Object.DestroyNow();
        runner = null;
        lock (pending) pending.Clear();
    }

    static VaeloTaskRunner Runner
    {
        get
        {
            if (runner.Alive() is { } living) return living;
            var carrier = new SceneObject("Vaelo Task Runner");
            carrier.KeepAcrossScenes();
            return runner = carrier.Add<VaeloTaskRunner>();
        }
    }

    static bool TryAdd(Task task, IEnumerator<object?> steps)
    {
        lock (pending)
            return Preconditions.False(pending.Count >= MaxVaeloCoroutines, "Too many Vaelo coroutines are created {0}", pending.Count) && pending.TryAdd(task, steps);
    }

    static void Remove(Task task) { lock (pending) pending.Remove(task); }

    sealed class VaeloTaskRunner : Component;
}
