using static Corvane.Runtime.Continuations;

namespace Corvane.Runtime;

public static partial class CvTaskExtensions
{
    /// <summary>
    /// Only for a successful result; anything else is logged. An unsuccessful result still lets the returned task run
    /// to completion.
    /// </summary>
    public static Task CallbackOrLogIfUnsuccessful<T>(this Task<T> task, LoggerBase logger, string loggedIfErrors,
        Action<Task<T>> successfulAction)
        where T : Result =>
        Follow(task, new Policy(Logger: logger, Label: loggedIfErrors, LogsStep: false), ended =>
        {
            if (!IsSuccessful(ended.Result, logger, loggedIfErrors)) return false;
            successfulAction(ended);
            return true;
        }, successfulAction);

    public static Task CallbackOrLogIfUnsuccessful<T>(this Task<T> task, LoggerBase logger, string loggedIfErrors,
        Func<Task<T>, Task> successfulFunction)
        where T : Result =>
        Unwrap(Follow(task, new Policy(Logger: logger, Label: loggedIfErrors, LogsStep: false), ended =>
            IsSuccessful(ended.Result, logger, loggedIfErrors)
                ? Finished(successfulFunction(ended))
                : Task.FromResult(false), successfulFunction));

    public static Task CallbackOrLogIfUnsuccessful<T>(this Task<T> task, LoggerBase logger, string loggedIfErrors,
        TaskCompletionSource<bool> targetCompletionSource, Action<Task<T>> successfulAction)
        where T : Result =>
        Into(targetCompletionSource,
            (Task<bool>)task.CallbackOrLogIfUnsuccessful(logger, loggedIfErrors, successfulAction));

    public static Task CallbackOrLogIfUnsuccessful<T>(this Task<T> task, LoggerBase logger, string loggedIfErrors,
        TaskCompletionSource<bool> targetCompletionSource, Func<Task<T>, Task> successfulFunction)
        where T : Result =>
        Into(targetCompletionSource,
            (Task<bool>)task.CallbackOrLogIfUnsuccessful(logger, loggedIfErrors, successfulFunction));

    static bool IsSuccessful(Result result, LoggerBase logger, string label)
    {
        if (result.IsSuccessful) return true;
        logger.Error("Task '{0}' has completed, but with unsuccessful result. {1}", label, result.ErrorInfo);
        return false;
    }

    public static Task LogIfAnyErrors(this Task task, LoggerBase logger, string loggedIfErrors) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, _ => { });

    /// <summary>Ends like the task; a result that nobody looks at counts as seen.</summary>
    public static Task<T> LogIfAnyErrors<T>(this Task<T> task, LoggerBase logger, string loggedIfErrors) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ended =>
        {
            (ended.Result as Result)?.PreventUncheckedError();
            return ended;
        });

    public static Task SynchronousUnwrap(this Task<Task> task) =>
        Follow(task, default, ended => Finished(ended.Result));
    public static Task<T> SynchronousUnwrap<T>(this Task<Task<T>> task) => Unwrap(task);

    /// <summary>
    /// Ends the target as the source ended. Throws when the source still runs or the target has ended before.
    /// </summary>
    public static void MarshalResults<T>(this TaskCompletionSource<T> targetCompletionSource, Task srcTask)
    {
        if (!TryMarshal(targetCompletionSource, srcTask))
            throw new InvalidOperationException("The target task was already completed");
    }

    public static Task<TReturn> ContinueWithGeneric<T, TReturn>(this Task<T> task,
        Func<Task<T>, TReturn> continuationFunction, TaskContinuationOptions options) =>
        task.ContinueWith(continuationFunction, CancellationToken.None, options, TaskScheduler.Default);
}
