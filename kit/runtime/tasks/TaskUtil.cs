using System.Collections.Concurrent;
using static Corvane.Runtime.Continuations;

namespace Corvane.Runtime;

/// <summary>Waits whose ends are inline, and one task at a time per name.</summary>
public static class TaskUtil
{
    const int MaxExclusiveTasks = 256;

    // Guarded by the lock of the queues.
    static readonly Dictionary<string, TaskLock> exclusiveTasks = [];
    static Era exclusiveEra = Era.Current;

    public static Task Delay(TimeSpan delay, ThreadDispatcherBase? threadDispatcher) =>
        Delay(delay, CancellationToken.None, threadDispatcher);

    /// <summary>
    /// Waits in real time and ends on the dispatcher's thread; without a live one, on the main thread, if frames run.
    /// </summary>
    public static Task Delay(TimeSpan delay, CancellationToken cancellationToken,
        ThreadDispatcherBase? threadDispatcher)
    {
        var result = new TaskCompletionSource<bool>();
        var wait = Task.Delay(delay, cancellationToken);
        wait.WhenEnded(() =>
        {
            void End() => TryMarshal(result, wait);
            // The main thread is there for longer than its dispatcher, which may be disposed in this very moment.
            if (threadDispatcher is { IsDisposed: false } and not VaeloThreadDispatcher) threadDispatcher.Invoke(End);
            else if (Engine.IsMainThread || !Engine.IsRunning) End();
            else Engine.Post(End);
        });
        return result.Task;
    }

    /// <summary>The first task to end, however it ended.</summary>
    public static Task<Task> WhenAny(params IEnumerable<Task> tasks) => Task.WhenAny(tasks);
    public static Task<Task<T>> WhenAny<T>(params IEnumerable<Task<T>> tasks) => Task.WhenAny(tasks);

    /// <summary>
    /// Waits for every task, also after a failure. Errors come before cancellation; each failed task adds its whole
    /// error.
    /// </summary>
    public static Task WhenAll(params IEnumerable<Task> tasks) => WhenAll(Copy(tasks), () => true);

    /// <summary>The values in the order of the tasks.</summary>
    public static Task<T[]> WhenAll<T>(params IEnumerable<Task<T>> tasks)
    {
        var all = Copy(tasks);
        return WhenAll(all, () => all.Select(task => task.Result).ToArray());
    }

    /// <summary>
    /// Starts the tasks of one name one after another, in the order of the calls. The name is that of the function by
    /// default.
    /// </summary>
    public static Task RunExclusively(Func<Task> taskCreator, string? id = null) =>
        RunExclusively(TaskLock.Valued(taskCreator), id ?? NameOf(taskCreator));

    public static Task<T> RunExclusively<T>(Func<Task<T>> taskCreator, string? id = null)
    {
        id ??= NameOf(taskCreator);
        return TaskLock.Lock(() => QueueOf(id), taskCreator) ?? Task.FromException<T>(
            new InvalidOperationException("Too many exclusive tasks are created " + MaxExclusiveTasks));
    }

    /// <summary>None when too many names are in use.</summary>
    static TaskLock? QueueOf(string id)
    {
        // A task whose era has ended never finishes, and must not hold up those of the next.
        if (exclusiveEra != Era.Current) exclusiveTasks.Clear();
        exclusiveEra = Era.Current;
        foreach (var (name, left) in exclusiveTasks)
            if (!left.IsBusy)
                exclusiveTasks.Remove(name);
        if (exclusiveTasks.TryGetValue(id, out var queue)) return queue;
        return Preconditions.False(exclusiveTasks.Count >= MaxExclusiveTasks,
            "Too many exclusive tasks are created {0}", exclusiveTasks.Count)
            ? exclusiveTasks[id] = new TaskLock()
            : null;
    }

    /// <summary>
    /// Forgets all queues and stops the routines that tasks wait for. What ran or waited there never ends.
    /// </summary>
    public static void Cleanup()
    {
        VaeloTaskUtil.Cleanup();
        lock (TaskLock.QueueLock)
        {
            foreach (var queue in exclusiveTasks.Values) queue.DropWaiting();
            exclusiveTasks.Clear();
        }
    }

    static string NameOf(Delegate function) => function.Method.DeclaringType?.Name + "." + function.Method.Name;

    static T[] Copy<T>(IEnumerable<T> tasks) where T : Task
    {
        ArgumentNullException.ThrowIfNull(tasks);
        T[] all = [.. tasks];
        return Array.IndexOf(all, null) < 0
            ? all
            : throw new ArgumentException("The tasks argument included a null value.", nameof(tasks));
    }

    static Task<T> WhenAll<T>(Task[] tasks, Func<T> value)
    {
        if (tasks.Length == 0) return Task.FromResult(value());
        var result = new TaskCompletionSource<T>();
        // In the order in which they came: whoever goes on sees the first alone.
        var errors = new ConcurrentQueue<Exception>();
        var open = tasks.Length;
        foreach (var task in tasks)
        {
            task.WhenEnded(() =>
            {
                if (task.Exception is { } error) errors.Enqueue(error);
                if (Interlocked.Decrement(ref open) > 0) return;
                if (!errors.IsEmpty) result.SetException(errors);
                else if (tasks.Any(each => each.IsCanceled)) result.SetCanceled();
                else result.SetResult(value());
            });
        }
        return result.Task;
    }
}
