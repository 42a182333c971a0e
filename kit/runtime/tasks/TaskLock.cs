using static Corvane.Runtime.Continuations;

namespace Corvane.Runtime;

/// <summary>
/// Starts tasks one at a time, in the order of the calls. A caller's task ends before the next one starts.
/// </summary>
public sealed class TaskLock
{
    readonly record struct Step(Func<Task> Start, Action<Task> Finish);

    /// <summary>Guards the queues of all locks; held only while one changes.</summary>
    internal static readonly Lock QueueLock = new();

    // The first step is the one that runs.
    readonly Queue<Step> queuedTasks = new();

    /// <summary>Runs when the last step has finished, under the lock.</summary>
    internal Action? Drained { private get; init; }

    internal Func<bool> IsAbandoned { get; init; } = () => false;

    public Task Lock(Func<Task> taskCreator) => Lock(Valued(taskCreator));

    public Task<T> Lock<T>(Func<Task<T>> taskCreator)
    {
        var result = Enqueue(taskCreator, out var isFirst);
        if (isFirst) Pump();
        return result;
    }

    internal static Func<Task<bool>> Valued(Func<Task> taskCreator) => () => Finished(taskCreator());

    internal Task<T> Enqueue<T>(Func<Task<T>> taskCreator, out bool isFirst)
    {
        var result = new TaskCompletionSource<T>();
        lock (QueueLock)
        {
            queuedTasks.Enqueue(new Step(Start, ended => TryMarshal(result, ended)));
            isFirst = queuedTasks.Count == 1;
        }
        return result.Task;

        Task Start()
        {
            // A creator that throws fails its own caller; the queue goes on.
            try { return taskCreator(); }
            catch (Exception e) { return Task.FromException(e); }
        }
    }

    internal void Pump()
    {
        // A loop, so that many steps which end at once need no deep stack.
        while (Running() is { } step)
        {
            var task = step.Start();
            if (!task.IsCompleted)
            {
                task.WhenEnded(() =>
                {
                    Finish(step, task);
                    Pump();
                });
                return;
            }
            Finish(step, task);
        }
    }

    /// <summary>Forgets the steps that wait, all but the running one; their callers' tasks stay open.</summary>
    internal void DropWaiting()
    {
        var running = queuedTasks.Peek();
        queuedTasks.Clear();
        queuedTasks.Enqueue(running);
    }

    Step? Running() { lock (QueueLock) return queuedTasks.TryPeek(out var step) ? step : null; }

    void Finish(Step step, Task task)
    {
        step.Finish(task);
        lock (QueueLock)
        {
            queuedTasks.Dequeue();
            if (queuedTasks.Count == 0) Drained?.Invoke();
        }
    }
}
