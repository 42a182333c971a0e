namespace Corvane.Runtime;

/// <summary>
/// The one place where follow-up steps are attached to tasks. A step whose era has ended is not taken.
/// </summary>
static class Continuations
{
    /// <summary>What happens when the task did not run to completion, and what is logged of it.</summary>
    internal readonly record struct Policy(bool Always = false, LoggerBase? Logger = null, string? Label = null,
        bool LogsStep = true);

    /// <summary>Runs the action inline on the thread that ends the task, or now when it has ended.</summary>
    internal static void WhenEnded(this Task task, Action action) =>
        task.ContinueWith(_ => action(), CancellationToken.None, TaskContinuationOptions.ExecuteSynchronously,
            TaskScheduler.Default);

    internal static Exception FirstError(this Task task) => task.Exception!.InnerExceptions[0];

    internal static Task<bool> Follow<TTask>(TTask task, Policy policy, Action<TTask> step) where TTask : Task =>
        Follow(task, policy, ended =>
        {
            step(ended);
            return true;
        }, step);

    internal static Task<bool> Follow<TTask>(TTask task, Policy policy, Func<TTask, Task> step) where TTask : Task =>
        Unwrap(Follow(task, policy, ended => Finished(step(ended)), step));

    internal static Task<TReturn> Follow<TTask, TReturn>(TTask task, Policy policy, Func<TTask, Task<TReturn>> step)
        where TTask : Task =>
        Unwrap(Follow(task, policy, step, step));

    internal static Task<TReturn> Follow<TTask, TReturn>(TTask task, Policy policy, Func<TTask, TReturn> step)
        where TTask : Task =>
        Follow(task, policy, step, step);

    /// <summary>The step may be one of ours that stands for the caller's, and then ends with the caller's era.</summary>
    internal static Task<TReturn> Follow<TTask, TReturn>(
        TTask task, Policy policy, Func<TTask, TReturn> step, Delegate callers)
        where TTask : Task
    {
        var result = new TaskCompletionSource<TReturn>();
        var era = Era.Current;
        task.WhenEnded(() =>
        {
            if (era.HasEndedFor(callers)) return;
            if (!policy.Always && task.IsCanceled)
            {
                result.SetCanceled();
            }
            else if (!policy.Always && task.IsFaulted)
            {
                var error = task.FirstError();
                policy.Logger?.Error(error, "Task '{0}' has faulted.", policy.Label);
                Fail(error);
            }
            else
            {
                TReturn value;
                try
                {
                    value = step(task);
                }
                catch (Exception error)
                {
                    if (policy.LogsStep)
                        policy.Logger?.Error(error, "Callback for task '{0}' has faulted.", policy.Label);
                    Fail(error);
                    return;
                }
                result.SetResult(value);
            }
        });
        return result.Task;

        void Fail(Exception error)
        {
            result.SetException(error);
            // A logged error counts as seen.
            if (policy.Logger != null) _ = result.Task.Exception;
        }
    }

    /// <summary>Ends like the task that the stage hands back.</summary>
    internal static Task<T> Unwrap<T>(Task<Task<T>> stage)
    {
        var result = new TaskCompletionSource<T>();
        stage.WhenEnded(() =>
        {
            if (stage.IsCompletedSuccessfully) stage.Result.WhenEnded(() => TryMarshal(result, stage.Result));
            else TryMarshal(result, stage);
        });
        return result.Task;
    }

    /// <summary>Ends the target as the source ended; false when the target has ended before.</summary>
    internal static bool TryMarshal<T>(TaskCompletionSource<T> target, Task source) => source.Status switch
    {
        TaskStatus.RanToCompletion => target.TrySetResult(source is Task<T> typed ? typed.Result : default!),
        TaskStatus.Canceled => target.TrySetCanceled(),
        TaskStatus.Faulted => target.TrySetException(source.FirstError()),
        _ => throw new InvalidOperationException("The source task was not completed"),
    };

    /// <summary>Ends the target as the stage ends, unless the step has ended it itself.</summary>
    internal static Task<T> Into<T>(TaskCompletionSource<T> target, Task<T> stage)
    {
        stage.WhenEnded(() => TryMarshal(target, stage));
        return target.Task;
    }

    internal static Task<bool> Finished(Task task) => Follow(task, default, (Task _) => true);
}
