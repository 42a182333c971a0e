namespace Corvane.Runtime;

/// <summary>Joins the engine's routines and tasks.</summary>
public static class VaeloTaskUtil
{
    /// <summary>While more than these are pending, no other is taken.</summary>
    const int MaxVaeloCoroutines = 255;

    static readonly HashSet<IEnumerator<object?>> pending = [];

    public static IVaeloTaskRunner Runner => VaeloTaskRunnerProvider.GetOrCreateInstance();

    /// <summary>
    /// Ends with the last step of the routine, on the main thread. A cancellation ends the task at once, and the
    /// routine at its next step.
    /// </summary>
    public static Task RunVaeloCoroutine(IEnumerator<object?> coroutine, CancellationToken cancellationToken = default)
    {
        var result = new TaskCompletionSource<bool>();
        CancellationTokenRegistration registration = default;
        IEnumerator<object?> steps = null!;
        steps = VaeloCoroutineRunner(coroutine, Finish, cancellationToken);
        if (!AddVaeloCoroutine(steps))
            return Task.FromException(new InvalidOperationException("Too many Vaelo coroutines are created."));
        registration = cancellationToken.Register(() =>
        {
            RemoveVaeloCoroutine(steps);
            result.TrySetCanceled();
        });
        Runner.RunCoroutine(steps);
        return result.Task;

        void Finish(Exception? error)
        {
            RemoveVaeloCoroutine(steps);
            registration.Dispose();
            if (error is null) result.TrySetResult(true);
            else result.TrySetException(error);
        }
    }

    /// <summary>The steps of the routine, until it ends, fails or is canceled; then calls back once.</summary>
    public static IEnumerator<object?> VaeloCoroutineRunner(
        IEnumerator<object?> coroutine, Action<Exception?> callback, CancellationToken token = default)
    {
        Exception? error = null;
        while (!token.IsCancellationRequested)
        {
            try
            {
                if (!coroutine.MoveNext()) break;
            }
            catch (Exception e)
            {
                error = e;
                break;
            }
            yield return coroutine.Current;
        }
        callback(error);
    }

    /// <summary>Is over when the task has ended or the time has run out. None when too many are pending.</summary>
    public static Routine? ToVaeloCoroutine(this Task task, TimeSpan? timeout = null) =>
        ToVaeloCoroutineInternal(task, timeout) is { } steps ? Runner.RunCoroutine(steps) : null;

    /// <summary>The same steps, for a caller that takes them itself.</summary>
    public static IEnumerator<object?>? ToVaeloCoroutineInternal(Task task, TimeSpan? timeout = null)
    {
        IEnumerator<object?> steps = null!;
        steps = Wait();
        return AddVaeloCoroutine(steps) ? steps : null;

        IEnumerator<object?> Wait()
        {
            var start = TimeUtil.RunningTime;
            while (!task.IsCompleted && !(TimeUtil.RunningTime - start > timeout)) yield return null;
            RemoveVaeloCoroutine(steps);
        }
    }

    /// <summary>Takes every pending routine a step further at once, whatever it waits for.</summary>
    public static void PumpVaeloCoroutines()
    {
        IEnumerator<object?>[] routines;
        lock (pending) routines = [.. pending];
        foreach (var steps in routines) steps.MoveNext();
    }

    /// <summary>Destroys the runner with all its routines; their tasks stay open unless they are canceled.</summary>
    public static void Cleanup()
    {
        VaeloTaskRunnerProvider.Cleanup();
        lock (pending) pending.Clear();
    }

    static bool AddVaeloCoroutine(IEnumerator<object?> steps)
    {
        lock (pending)
        {
            var isFull = pending.Count > MaxVaeloCoroutines;
            return Preconditions.False(isFull, "Too many Vaelo coroutines are created {0}", pending.Count)
                && pending.Add(steps);
        }
    }

    static void RemoveVaeloCoroutine(IEnumerator<object?> steps) { lock (pending) pending.Remove(steps); }
}
