namespace Corvane.RemoteLog;

/// <summary>One result for each entry or metric, in their order; none when the batch has failed as a whole.</summary>
public sealed class LogBatchResult : Result
{
    public LogBatchResult(List<Result> entryResults) => EntryResults = entryResults;
    public LogBatchResult(string message, ErrorInfo? innerError = null) : base(new(null, message, innerError)) { }

    public List<Result> EntryResults { get; } = [];

    /// <summary>The service has read the batch and does not want it, so there is no use in sending it again.</summary>
    public bool IsRefused { get; init; }

    /// <summary>Nobody is signed in yet, and there is no more room for what waits for that.</summary>
    public bool IsTooMuch { get; init; }
}

/// <summary>A request begins; the task is the one that the caller has got.</summary>
public sealed record LogEventArgs<T>(Task<T> LogTask, string MethodName);

public sealed record QueuedLogResultEventArgs(LogBatchResult Result);

/// <summary>Where log lines and measurements of the program go.</summary>
public abstract class LogServiceBase : IDisposable
{
    public event EventHandler<LogEventArgs<Result>>? BeginLog;
    public event EventHandler<LogEventArgs<LogBatchResult>>? BeginLogBatch;

    public bool IsDisposed { get; private set; }

    public Task<Result> Log(string level, JsonObject entry)
    {
        var checks = Check(entry, "entry");
        checks.NotNullOrEmpty(level, "!string.IsNullOrEmpty(level)");
        checks.True(entry?.Count > 0, "entry.Count > 0");
        return checks.IsSuccessful ? Take(new LogEntry(level, entry!)) : Refuse(checks.ErrorMessage);
    }

    /// <summary>The modifiers hold for all entries of the batch.</summary>
    public Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, JsonObject? batchModifiers = null) =>
        Check(entries, "entries") is { IsSuccessful: false } failed
            ? RefuseAll(failed.ErrorMessage)
            : Take([.. entries.Select(entry => entry.With(batchModifiers))]);

    public Task<Result> LogPerformance(IPerformanceMetric metric) =>
        Check(metric, "metric") is { IsSuccessful: false } failed ? Refuse(failed.ErrorMessage) : Take(metric);

    public Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics) =>
        Check(metrics, "metrics") is { IsSuccessful: false } failed
            ? RefuseAll(failed.ErrorMessage) : Take([.. metrics]);

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        Release();
        GC.SuppressFinalize(this);
    }

    protected abstract Task<Result> Take(LogEntry entry);
    protected abstract Task<LogBatchResult> Take(List<LogEntry> entries);
    protected abstract Task<Result> Take(IPerformanceMetric metric);
    protected abstract Task<LogBatchResult> Take(List<IPerformanceMetric> metrics);
    protected virtual void Release() { }

    protected void RaiseBeginLog(object? sender, LogEventArgs<Result> e) => BeginLog?.Invoke(sender, e);
    protected void RaiseBeginLogBatch(object? sender, LogEventArgs<LogBatchResult> e) =>
        BeginLogBatch?.Invoke(sender, e);

    protected static Task<Result> Accept() => Task.FromResult(Result.Success());
    protected static Task<Result> Refuse(string why) => Task.FromResult(Result.Error(message: why));
    protected static Task<LogBatchResult> RefuseAll(string why) => Task.FromResult(new LogBatchResult(why));

    protected static Task<LogBatchResult> AcceptAll(int count) =>
        Task.FromResult(new LogBatchResult([.. Enumerable.Repeat(Result.Success(), count)]));

    MultiPreconditions Check(object? argument, string name)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "disposed");
        checks.NotNull(argument, name);
        return checks;
    }
}

public static class Extensions
{
    /// <summary>Marks the coming results of all entries as ones that nobody will look at.</summary>
    public static void IgnoreErrors(this Task<LogBatchResult>? task) =>
        task?.CallbackOrForwardErrors(ended => ended.Result.EntryResults.ForEach(entry => entry.DiscardErrors()));
}
