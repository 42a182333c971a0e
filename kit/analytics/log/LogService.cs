using static System.FormattableString;

namespace Corvane.RemoteLog;

/// <summary>Sends each call at once. While nobody is signed in, it keeps a few until somebody is.</summary>
public sealed class LogService(
    ServiceClientBase serviceClient, DeviceInfoBase deviceInfo, IBatchedJobStorage<LogEntry>? fileQueueStorage = null)
    : LogServiceBase
{
    const int maxQueuedLogEntries = 256, maxQueuedPerformanceMetrics = 256;
    const string tooManyEntries = "Too many log entries are queued";
    const string tooManyMetrics = "Too many performance metrics are queued";

    // Room for a full queue, and for another that is on its way.
    readonly LogBackup backup = new(fileQueueStorage, 2 * maxQueuedLogEntries);
    List<LogEntry> queuedLogEntries = [];
    List<IPerformanceMetric> queuedPerformanceMetrics = [];

    /// <summary>Raised for each queue that was sent after the sign-in.</summary>
    public event EventHandler<QueuedLogResultEventArgs>? QueuedLogResultsReceived;

    /// <summary>Everything is sent at once, also for nobody.</summary>
    public bool QueuesDisabled { get; set; }

    string AppPath => "log/v1/app/" + serviceClient.Settings.CorvaneAppId;

    string MetricPath =>
        Invariant($"{AppPath}/perf/sn/{(int?)serviceClient.Session?.Snid ?? 0}/client/{(int)deviceInfo.GetClientId()}");

    protected override Task<Result> Take(LogEntry entry) =>
        CanSend() ? Post($"{AppPath}/level/{Uri.EscapeDataString(entry.Level)}", entry.Entry, "Log(level, entry)")
        : TryQueue([entry]) ? Accept() : Refuse(tooManyEntries);

    protected override Task<LogBatchResult> Take(List<LogEntry> entries, JsonObject? batchModifiers) =>
        CanSend() ? Send(entries, batchModifiers)
        : TryQueue(entries) ? AcceptAll(entries.Count) : RefuseAll(tooManyEntries);

    protected override Task<Result> Take(IPerformanceMetric metric) =>
        CanSend() ? Post($"{MetricPath}/metric/{Uri.EscapeDataString(metric.Metric)}", metric.ToJson(),
            "LogPerformance(metric)")
        : TryQueue([metric]) ? Accept() : Refuse(tooManyMetrics);

    protected override Task<LogBatchResult> Take(List<IPerformanceMetric> metrics) =>
        CanSend() ? Send(metrics)
        : TryQueue(metrics) ? AcceptAll(metrics.Count) : RefuseAll(tooManyMetrics);

    protected override void Release() => serviceClient.Ready -= HandleReady;

    /// <summary>A queue that could not be delivered takes the next chance: another sign-in may never come.</summary>
    bool CanSend()
    {
        FlushQueues();
        return serviceClient.HasUserAuth || QueuesDisabled;
    }

    bool TryQueue(List<LogEntry> entries)
    {
        if (queuedLogEntries.Count + entries.Count > maxQueuedLogEntries) return false;
        queuedLogEntries.AddRange(entries);
        entries.ForEach(backup.Keep);
        Listen();
        return true;
    }

    bool TryQueue(List<IPerformanceMetric> metrics)
    {
        if (queuedPerformanceMetrics.Count + metrics.Count > maxQueuedPerformanceMetrics) return false;
        queuedPerformanceMetrics.AddRange(metrics);
        Listen();
        return true;
    }

    void Listen()
    {
        serviceClient.Ready -= HandleReady;
        serviceClient.Ready += HandleReady;
    }

    void HandleReady(object? sender, EventArgs e) => FlushQueues();

    void FlushQueues()
    {
        if (!serviceClient.HasUserAuth) return;
        serviceClient.Ready -= HandleReady;
        var (entries, metrics) = (queuedLogEntries, queuedPerformanceMetrics);
        queuedLogEntries = [];
        queuedPerformanceMetrics = [];
        if (entries.Count > 0) Send(entries, null).Callback(ended => FinishFlush(entries, ended));
        if (metrics.Count > 0) Send(metrics).CallbackOrForwardErrors(ended => Announce(ended.Result));
    }

    void FinishFlush(List<LogEntry> entries, Task<LogBatchResult> ended)
    {
        if (IsDisposed) return;
        var result = ended.IsCompletedSuccessfully ? ended.Result : new("Internal error.");
        if (result.IsSuccessful)
        {
            backup.ForgetDelivered(entries, result);
        }
        else
        {
            queuedLogEntries.InsertRange(0, entries);
            Listen();
        }
        Announce(result);
    }

    void Announce(LogBatchResult result) => QueuedLogResultsReceived?.Invoke(this, new(result.DropErrors()!));

    Task<LogBatchResult> Send(List<LogEntry> entries, JsonObject? modifiers) => PostBatch(AppPath + "/levels",
        entries.ConvertAll(one => new JsonObject(one.Entry) { ["level"] = one.Level }), modifiers, "Log(entries)");

    Task<LogBatchResult> Send(List<IPerformanceMetric> metrics) => PostBatch(MetricPath + "/metrics",
        metrics.ConvertAll(one => new JsonObject(one.ToJson()) { ["metric"] = one.Metric }), null,
            "LogPerformance(metrics)");

    Task<Result> Post(string path, JsonObject body, string method) =>
        Post(path, body, method, RaiseBeginLog, LogAnswers.ReadSingle);

    Task<LogBatchResult> PostBatch(string path, List<JsonObject> data, JsonObject? modifiers, string method)
    {
        if (data.Count == 0) return AcceptAll(0);
        var body = new JsonObject { ["data"] = data };
        if (modifiers?.Count > 0) body["modifiers"] = modifiers;
        return Post(path, body, method, RaiseBeginLogBatch, LogAnswers.ReadBatch);
    }

    Task<T> Post<T>(string path, JsonObject body, string method,
        EventHandler<LogEventArgs<T>> raiseBegin, Func<ServiceClientResult<string>, T> read)
    {
        var outcome = new TaskCompletionSource<T>();
        raiseBegin(this, new(outcome.Task, "LogService." + method));
        return serviceClient.RequestString(path, WebMethod.Post, body).CallbackOrForwardErrors(outcome, ended =>
        {
            if (ended.Result.IsSuccessful) ended.Result.Request?.Dispose();
            return read(ended.Result);
        });
    }
}
