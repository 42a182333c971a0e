/*
 * Runs a task factory again and again until an attempt succeeds, is canceled, or no retry is left.
 * TryTask calls itself from the callback of each wait, passing on the retry number and the next
 * delay. ForceRetryNow and Stop act on that chain from outside, through the cancellation source
 * and IsStopped.
 */
namespace Corvane.Runtime;

/// <summary>Retries are logged under this name.</summary>
public sealed class RetryHelper;

/// <summary>Repeats an operation until it succeeds, with growing waits between the attempts.</summary>
public sealed class RetryHelper<T> where T : Result
{
    readonly Func<Task<T>> task;
    readonly int maxRetries;
    readonly TimeSpan initialDelay;
    readonly double retryIntervalMultiplier;
    readonly TimeSpan maxRetryDelay;
    readonly LoggerBase log;
    readonly ThreadDispatcherBase? threadDispatcher;
    readonly Func<TimeSpan, CancellationToken, ThreadDispatcherBase?, Task> taskDelayer;
    /// <summary>
    /// Set only while a wait is in progress, so ForceRetryNow does nothing at other times.
    /// </summary>
    CancellationTokenSource? retryDelayCancellationSource;

    public RetryHelper(
        Func<Task<T>> task, int maxRetries, TimeSpan initialDelay, double retryIntervalMultiplier,
        TimeSpan maxRetryDelay, LoggerBase? log = null, ThreadDispatcherBase? threadDispatcher = null,
        Func<TimeSpan, CancellationToken, ThreadDispatcherBase?, Task>? taskDelayer = null)
    {
        var check = new MultiPreconditions();
        check.True(retryIntervalMultiplier >= 1);
        check.True(maxRetryDelay >= TimeSpan.Zero);
        check.True(maxRetries >= 0, "For infinite retries, set maxRetries to int.MaxValue");
        check.True(initialDelay >= TimeSpan.Zero);
        this.task = task;
        this.maxRetries = maxRetries;
        this.initialDelay = initialDelay;
        this.retryIntervalMultiplier = retryIntervalMultiplier;
        this.maxRetryDelay = maxRetryDelay;
        this.log = log ?? Log<RetryHelper>.Instance;
        this.threadDispatcher = threadDispatcher;
        this.taskDelayer = taskDelayer ?? TaskUtil.Delay;
    }

    public bool IsStopped { get; private set; }

    /// <summary>Ends like the last attempt.</summary>
    public Task<T> RunTask() => TryTask(0, initialDelay);

    /// <summary>Ends the wait in progress.</summary>
    public void ForceRetryNow() => retryDelayCancellationSource?.Cancel();

    /// <summary>The attempt under way, or the one after the wait in progress, becomes the last.</summary>
    public void Stop() => IsStopped = true;

    Task<T> TryTask(int retries, TimeSpan currentDelay) => task().Callback(attempt =>
    {
        // The retries value does not count the first attempt, so maxRetries 2 allows three
        // attempts. A faulted task and a completed one with an unsuccessful result are both
        // retried; a canceled one is not.
        if (IsStopped || retries >= maxRetries || attempt.IsCanceled
            || attempt.IsCompletedSuccessfully && attempt.Result.IsSuccessful)
            return attempt;
        log.Debug("Attempt {0} has failed; the next one follows in {1}.", retries + 1, currentDelay);
        retryDelayCancellationSource = new CancellationTokenSource();
        // The callback ignores how the wait ended, so canceling it leads straight to the next
        // attempt. Stop alone does not shorten the wait.
        return taskDelayer(currentDelay, retryDelayCancellationSource.Token, threadDispatcher).Callback(_ =>
        {
            retryDelayCancellationSource = null;
            // Computed as a double and compared with the limit before the cast, so a huge product
            // cannot overflow the long. With 1 s, multiplier 2 and limit 5 s, the waits are 1, 2,
            // 4, 5, 5 s. The limit applies from the second wait on; the first is initialDelay as
            // given.
            var longer = currentDelay.Ticks * retryIntervalMultiplier;
            return TryTask(retries + 1, longer < maxRetryDelay.Ticks ? new TimeSpan((long)longer) : maxRetryDelay);
        });
    });
}
