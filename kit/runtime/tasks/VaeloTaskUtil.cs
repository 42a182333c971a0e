namespace Corvane.Runtime;

/// <summary>Joins the engine's routines and tasks.</summary>
public static class VaeloTaskUtil
{
    const int MaxVaeloCoroutines = 256;

    static readonly HashSet<object> pending = [];
    static VaeloTaskRunner? runner;

    /// <summary>Ends with the last step of the routine, on the main thread. A cancellation ends the task at once, and the routine at its next step.</summary>
    public static Task RunVaeloCoroutine(IEnumerator<object?> coroutine, CancellationToken cancellationToken = default)
    {
        var result = new TaskCompletionSource<bool>();
        if (!TryAdd(result))
        {
            result.SetException(new InvalidOperationException("Too many Vaelo coroutines are created."));
            return result.Task;
        }
        var registration = cancellationToken.Register(() =>
        {
            Remove(result);
            result.TrySetCanceled();
        });
        Runner.Run(Steps());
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
            Remove(result);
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

    static bool TryAdd(object routine)
    {
        lock (pending)
            return Preconditions.False(pending.Count >= MaxVaeloCoroutines, "Too many Vaelo coroutines are created {0}", pending.Count) && pending.Add(routine);
    }

    static void Remove(object routine) { lock (pending) pending.Remove(routine); }

    sealed class VaeloTaskRunner : Component;
}
