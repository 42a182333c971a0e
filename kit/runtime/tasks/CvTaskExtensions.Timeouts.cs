using static Corvane.Runtime.Continuations;

namespace Corvane.Runtime;

public static partial class CvTaskExtensions
{
    /// <summary>
    /// Runs the action once, when the task ends or the time runs out, and tells it which. After a time-out the returned
    /// task is canceled, else it ends like the task. Without a positive time the action simply waits for the task.
    /// </summary>
    public static Task CallbackWithTimeout<TTask>(this TTask task, Action<TTask, bool> action, TimeSpan timeout,
        ThreadDispatcherBase? threadDispatcher = null, CancellationToken forceTimeout = default)
        where TTask : Task
    {
        if (timeout <= TimeSpan.Zero)
            return Follow(task, new Policy(Always: true), ended =>
            {
                action(ended, false);
                return true;
            }, action);
        var result = new TaskCompletionSource<bool>();
        var era = Era.Current;
        Race(task, timeout, threadDispatcher, forceTimeout, timedOut =>
        {
            if (era.HasEndedFor(action)) return;
            try
            {
                action(task, timedOut);
                if (timedOut) result.SetCanceled();
                else TryMarshal(result, task);
            }
            catch (Exception e)
            {
                result.SetException(e);
            }
        });
        return result.Task;
    }

    /// <summary>
    /// Hands the task back when it has ended, in whatever way; canceled when the time runs out first.
    /// </summary>
    public static Task<TTask> Timeout<TTask>(this TTask task, TimeSpan duration,
        ThreadDispatcherBase? threadDispatcher = null)
        where TTask : Task
    {
        var result = new TaskCompletionSource<TTask>();
        Race(task, duration, threadDispatcher, default, timedOut =>
        {
            if (timedOut) result.SetCanceled();
            else result.SetResult(task);
        });
        return result.Task;
    }

    /// <summary>
    /// The value, or nothing when the task fails or the time runs out; then the given source is canceled too.
    /// </summary>
    public static Task<Option<T>> WithTimeout<T>(this Task<T> task, TimeSpan timeout,
        CancellationTokenSource? taskCancellationTokenSource = null, ThreadDispatcherBase? threadDispatcher = null)
    {
        if (timeout < TimeSpan.Zero)
            return Task.FromException<Option<T>>(
                new ArgumentOutOfRangeException(nameof(timeout), "wrong timeout: " + timeout));
        var result = new TaskCompletionSource<Option<T>>();
        if (timeout == TimeSpan.Zero) End(!task.IsCompleted);
        else Race(task, timeout, threadDispatcher, default, End);
        return result.Task;

        void End(bool timedOut)
        {
            var hasValue = !timedOut && task.IsCompletedSuccessfully;
            if (!hasValue) taskCancellationTokenSource?.Cancel();
            result.SetResult(hasValue ? Option<T>.Create(task.Result) : default);
        }
    }

    public static Task<T?> WithTimeoutStruct<T>(this Task<T> task, TimeSpan timeout,
        CancellationTokenSource? taskCancellationTokenSource = null, ThreadDispatcherBase? threadDispatcher = null)
        where T : struct =>
        task.WithTimeout(timeout, taskCancellationTokenSource, threadDispatcher)
            .CallbackOrForwardErrors(ended => ended.Result.IsSet ? ended.Result.Value : (T?)null);

    /// <summary>Blocks until the task has ended or the time has run out, whatever became of it.</summary>
    public static void SafeWait(this Task task, TimeSpan timeout)
    {
        try { task.Wait(timeout); }
        catch (Exception)
        {
            // The caller only wanted the task to be over.
        }
    }

    /// <summary>
    /// Tells once whether the time ran out before the task ended. When both are over already, the task wins.
    /// </summary>
    static void Race(Task task, TimeSpan timeout, ThreadDispatcherBase? threadDispatcher,
        CancellationToken forceTimeout, Action<bool> decided)
    {
        var delayCancel = new CancellationTokenSource();
        var forced = new TaskCompletionSource();
        var registration = forceTimeout.Register(() => forced.TrySetResult());
        var race = TaskUtil.WhenAny(task, forced.Task, TaskUtil.Delay(timeout, delayCancel.Token, threadDispatcher));
        race.WhenEnded(() =>
        {
            registration.Dispose();
            delayCancel.Cancel();
            delayCancel.Dispose();
            decided(race.Result != task);
        });
    }
}
