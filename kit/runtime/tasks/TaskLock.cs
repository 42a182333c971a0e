using static Corvane.Runtime.Continuations;

namespace Corvane.Runtime;

/// <summary>
/// Starts tasks one at a time, in the order of the calls. A caller's task ends before the next one starts.
/// </summary>
public sealed class TaskLock
{
    readonly record struct Step(Func<Task> Start, Action<Task> Finish);

    /// <summary>Guards the queues of all locks; held only while one changes, never while a step runs.</summary>
    internal static readonly Lock QueueLock = new();

    readonly Queue<Step> queuedTasks = new();

    /// <summary>Whether somebody is at the queue, who goes on to whatever joins it meanwhile.</summary>
    internal bool IsBusy { get; private set; }

    public Task Lock(Func<Task> taskCreator) => Lock(Valued(taskCreator));

    public Task<T> Lock<T>(Func<Task<T>> taskCreator) => Lock(() => this, taskCreator)!;

    /// <summary>
    /// Finds the queue and joins it in one step, so that nobody can forget it in between; none where none is found.
    /// </summary>
    internal static Task<T>? Lock<T>(Func<TaskLock?> find, Func<Task<T>> taskCreator)
    {
        var result = new TaskCompletionSource<T>();
        TaskLock? found;
        lock (QueueLock)
        {
            found = find();
            if (found == null) return null;
            found.queuedTasks.Enqueue(new Step(Start, ended => TryMarshal(result, ended)));
            if (found.IsBusy) return result.Task;
            found.IsBusy = true;
        }
        found.Pump();
        return result.Task;

        Task Start()
        {
            // A creator that throws fails its own caller; the queue goes on.
            try { return taskCreator(); }
            catch (Exception e) { return Task.FromException(e); }
        }
    }

    internal static Func<Task<bool>> Valued(Func<Task> taskCreator) => () => Finished(taskCreator());

    /// <summary>Forgets the steps that wait; their callers' tasks stay open.</summary>
    internal void DropWaiting() => queuedTasks.Clear();

    void Pump()
    {
        // A loop, so that many steps which end at once need no deep stack.
        while (Next() is { } step)
        {
            var task = step.Start();
            if (!task.IsCompleted)
            {
                task.WhenEnded(() =>
                {
                    step.Finish(task);
                    Pump();
                });
                return;
            }
            step.Finish(task);
        }
    }

    /// <summary>Whether the queue is empty is found out and told in one step, or two could be at it.</summary>
    Step? Next()
    {
        lock (QueueLock)
        {
            IsBusy = queuedTasks.TryDequeue(out var step);
            return IsBusy ? step : null;
        }
    }
}
