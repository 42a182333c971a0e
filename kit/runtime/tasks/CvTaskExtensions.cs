/*
 * Chains a step onto a task by choosing two things: a policy for tasks that went wrong, and the
 * overload that suits what the step returns. Callback asks for the step in every case,
 * CallbackOrForwardErrors takes the default policy, and CallbackOrLogErrors adds a logger and a
 * label; CallbackAndForwardErrors only calls CallbackOrForwardErrors. Follow attaches the step and
 * gives the task that callers go on with. Where there is a completion source, that task goes
 * through Into as well. Nothing is stored here between calls.
 */
using static Corvane.Runtime.Continuations;

namespace Corvane.Runtime;

/// <summary>
/// Follow-up steps of tasks, with one rule per family for tasks that were canceled or failed. A step runs inline on the
/// thread that ends the task, or at once when the task has ended already; nothing moves to another thread. Each family
/// takes steps that return nothing, a value, a task or a task with a value. Given a completion source, it ends that
/// one, unless the step did so.
/// </summary>
public static partial class CvTaskExtensions
{
    /// <summary>
    /// However the task ended, the step runs; what went wrong with the task is for the step to look at.
    /// </summary>
    public static Task Callback<TTask>(this TTask task, Action<TTask> action) where TTask : Task =>
        Follow(task, new Policy(Always: true), action);
    /// <summary>
    /// TTask keeps the caller's type, so a step behind a Task&lt;int&gt; can read Result. As it
    /// also runs after a failure, it has to look at the state first: Result of a failed task throws
    /// an AggregateException.
    /// </summary>
    public static Task<TReturn> Callback<TTask, TReturn>(this TTask task, Func<TTask, TReturn> function)
        where TTask : Task =>
        Follow(task, new Policy(Always: true), function);
    /// <summary>
    /// An async lambda without a value lands here. It would fit the overload above too, with
    /// TReturn as Task, but the compiler prefers the more specific parameter type.
    /// </summary>
    public static Task Callback<TTask>(this TTask task, Func<TTask, Task> function) where TTask : Task =>
        Follow(task, new Policy(Always: true), function);
    /// <summary>
    /// The result is flat: a step that returns Task&lt;int&gt; gives a Task&lt;int&gt;, not a
    /// Task&lt;Task&lt;int&gt;&gt;. The value can therefore be there only once the step's own task
    /// has ended.
    /// </summary>
    public static Task<TReturn> Callback<TTask, TReturn>(this TTask task, Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        Follow(task, new Policy(Always: true), function);

    /// <summary>Only after success; a cancellation or the first error is passed on.</summary>
    public static Task CallbackOrForwardErrors<TTask>(this TTask task, Action<TTask> action) where TTask : Task =>
        Follow(task, default, action);
    /// <summary>
    /// The default policy asks neither for a step after a failure nor for a log entry. The step can
    /// read Result without a check: after a Task&lt;int&gt; that ended with 5, t =&gt; t.Result * 2
    /// gives 10.
    /// </summary>
    public static Task<TReturn> CallbackOrForwardErrors<TTask, TReturn>(this TTask task, Func<TTask, TReturn> function)
        where TTask : Task =>
        Follow(task, default, function);
    public static Task CallbackOrForwardErrors<TTask>(this TTask task, Func<TTask, Task> function) where TTask : Task =>
        Follow(task, default, function);
    public static Task<TReturn> CallbackOrForwardErrors<TTask, TReturn>(this TTask task,
        Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        Follow(task, default, function);
    /// <summary>
    /// An Action has no value to hand on, so the source is fixed to bool and only tells that the
    /// step is over or what went wrong.
    /// </summary>
    public static Task CallbackOrForwardErrors<TTask>(this TTask task,
        TaskCompletionSource<bool> targetCompletionSource, Action<TTask> action)
        where TTask : Task =>
        Into(targetCompletionSource, Follow(task, default, action));
    /// <summary>
    /// Follow is an argument and so is called before Into. If the task has ended already, the step
    /// runs within that call and may have ended the source before Into gets to see it. Source and
    /// step share TReturn, so their types must agree.
    /// </summary>
    public static Task<TReturn> CallbackOrForwardErrors<TTask, TReturn>(this TTask task,
        TaskCompletionSource<TReturn> targetCompletionSource, Func<TTask, TReturn> function)
        where TTask : Task =>
        Into(targetCompletionSource, Follow(task, default, function));
    public static Task CallbackOrForwardErrors<TTask>(this TTask task,
        TaskCompletionSource<bool> targetCompletionSource, Func<TTask, Task> function)
        where TTask : Task =>
        Into(targetCompletionSource, Follow(task, default, function));
    /// <summary>
    /// A step that returns Task&lt;bool&gt;, given a TaskCompletionSource&lt;bool&gt;, fits the
    /// overload above as well. This one is chosen because it matches the return type exactly, and
    /// so the value is not lost.
    /// </summary>
    public static Task<TReturn> CallbackOrForwardErrors<TTask, TReturn>(this TTask task,
        TaskCompletionSource<TReturn> targetCompletionSource, Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        Into(targetCompletionSource, Follow(task, default, function));

    /// <summary>The same as CallbackOrForwardErrors.</summary>
    public static Task CallbackAndForwardErrors<TTask>(this TTask task, Action<TTask> action) where TTask : Task =>
        task.CallbackOrForwardErrors(action);
    /// <summary>
    /// Goes through the public method instead of Follow, so that a change to the rule there holds
    /// for both names.
    /// </summary>
    public static Task<TReturn> CallbackAndForwardErrors<TTask, TReturn>(this TTask task, Func<TTask, TReturn> function)
        where TTask : Task =>
        task.CallbackOrForwardErrors(function);
    /// <summary>
    /// The call must bind to the overload that takes Func&lt;TTask, Task&gt;. If that one were
    /// removed, the code would still compile with TReturn as Task, because a Task&lt;Task&gt; is a
    /// Task too, but the result would then end when the step returns and not when the step's task
    /// ends.
    /// </summary>
    public static Task CallbackAndForwardErrors<TTask>(this TTask task, Func<TTask, Task> function)
        where TTask : Task =>
        task.CallbackOrForwardErrors(function);
    public static Task<TReturn> CallbackAndForwardErrors<TTask, TReturn>(this TTask task,
        Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        task.CallbackOrForwardErrors(function);
    public static Task CallbackAndForwardErrors<TTask>(this TTask task,
        TaskCompletionSource<bool> targetCompletionSource, Action<TTask> action)
        where TTask : Task =>
        task.CallbackOrForwardErrors(targetCompletionSource, action);
    public static Task<TReturn> CallbackAndForwardErrors<TTask, TReturn>(this TTask task,
        TaskCompletionSource<TReturn> targetCompletionSource, Func<TTask, TReturn> function)
        where TTask : Task =>
        task.CallbackOrForwardErrors(targetCompletionSource, function);
    public static Task CallbackAndForwardErrors<TTask>(this TTask task,
        TaskCompletionSource<bool> targetCompletionSource, Func<TTask, Task> function)
        where TTask : Task =>
        task.CallbackOrForwardErrors(targetCompletionSource, function);
    public static Task<TReturn> CallbackAndForwardErrors<TTask, TReturn>(this TTask task,
        TaskCompletionSource<TReturn> targetCompletionSource, Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        task.CallbackOrForwardErrors(targetCompletionSource, function);

    /// <summary>
    /// Only after success; errors of the task and of the step are logged and passed on, cancellations only passed on.
    /// </summary>
    public static Task CallbackOrLogErrors<TTask>(this TTask task, LoggerBase logger, string loggedIfErrors,
        Action<TTask> action)
        where TTask : Task =>
        Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), action);
    /// <summary>
    /// Always is left out of the policy, so a logger does not make the step run after a failure:
    /// the caller gets the error, never a substitute value from the function.
    /// </summary>
    public static Task<TReturn> CallbackOrLogErrors<TTask, TReturn>(this TTask task, LoggerBase logger,
        string loggedIfErrors, Func<TTask, TReturn> function)
        where TTask : Task =>
        Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), function);
    public static Task CallbackOrLogErrors<TTask>(this TTask task, LoggerBase logger, string loggedIfErrors,
        Func<TTask, Task> function)
        where TTask : Task =>
        Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), function);
    public static Task<TReturn> CallbackOrLogErrors<TTask, TReturn>(this TTask task, LoggerBase logger,
        string loggedIfErrors, Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), function);
    public static Task CallbackOrLogErrors<TTask>(this TTask task, LoggerBase logger, string loggedIfErrors,
        TaskCompletionSource<bool> targetCompletionSource, Action<TTask> action)
        where TTask : Task =>
        Into(targetCompletionSource,
            Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), action));
    /// <summary>
    /// Into is given only the source and the task from Follow, so whatever the source learns of an
    /// error or a cancellation comes through that task. Logging is settled in the policy and does
    /// not depend on the source.
    /// </summary>
    public static Task<TReturn> CallbackOrLogErrors<TTask, TReturn>(this TTask task, LoggerBase logger,
        string loggedIfErrors, TaskCompletionSource<TReturn> targetCompletionSource, Func<TTask, TReturn> function)
        where TTask : Task =>
        Into(targetCompletionSource, Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), function));
    public static Task CallbackOrLogErrors<TTask>(this TTask task, LoggerBase logger, string loggedIfErrors,
        TaskCompletionSource<bool> targetCompletionSource, Func<TTask, Task> function)
        where TTask : Task =>
        Into(targetCompletionSource,
            Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), function));
    public static Task<TReturn> CallbackOrLogErrors<TTask, TReturn>(this TTask task, LoggerBase logger,
        string loggedIfErrors, TaskCompletionSource<TReturn> targetCompletionSource,
        Func<TTask, Task<TReturn>> function)
        where TTask : Task =>
        Into(targetCompletionSource, Follow(task, new Policy(Logger: logger, Label: loggedIfErrors), function));
}
