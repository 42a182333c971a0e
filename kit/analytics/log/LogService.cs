/*
 * Posts log entries and performance metrics to the log service, singly or in batches. Each Take
 * override asks CanSend: it posts at once, or else puts the calls in a queue in memory, and
 * entries on the disk as well. When the client raises Ready, SendQueues sends both queues, and one
 * that fails without being refused is tried again after a pause. Requests pass through the generic
 * Post, which raises the begin event and has LogAnswers read the answer.
 */
using static System.FormattableString;

namespace Corvane.RemoteLog;

/// <summary>Sends each call at once. While nobody is signed in, it keeps a few until somebody is.</summary>
public sealed class LogService : LogServiceBase
{
    const int maxQueuedLogEntries = 256, maxQueuedPerformanceMetrics = 256;
    const string tooManyEntries = "Too many log entries are queued";
    const string tooManyMetrics = "Too many performance metrics are queued";

    readonly ServiceClientBase serviceClient;
    readonly DeviceInfoBase deviceInfo;
    readonly LogBackup backup;
    readonly LogQueue<LogEntry> queuedLogEntries;
    readonly LogQueue<IPerformanceMetric> queuedPerformanceMetrics;
    bool isRetryDue;

    public LogService(
        ServiceClientBase serviceClient, DeviceInfoBase deviceInfo,
        IBatchedJobStorage<LogEntry>? fileQueueStorage = null)
    {
        this.serviceClient = serviceClient;
        this.deviceInfo = deviceInfo;
        // Room for a full queue, and for another that is on its way.
        backup = new(fileQueueStorage, 2 * maxQueuedLogEntries);
        queuedLogEntries = new(maxQueuedLogEntries, Send);
        queuedPerformanceMetrics = new(maxQueuedPerformanceMetrics, Send);
        if (Given.All((serviceClient, "serviceClient"), (deviceInfo, "deviceInfo")))
            serviceClient.Ready += HandleReady;
    }

    public LogService(ServiceClientBase serviceClient, IBatchedJobStorage<LogEntry>? fileQueueStorage = null)
        : this(serviceClient, DeviceInfo.Instance, fileQueueStorage) { }

    /// <summary>Raised for each queue that was sent after the sign-in.</summary>
    public event EventHandler<QueuedLogResultEventArgs>? QueuedLogResultsReceived;

    /// <summary>Everything is sent at once, also for nobody.</summary>
    public bool QueuesDisabled { get; set; }

    /// <summary>Until a queue that did not get through is sent again.</summary>
    public TimeSpan PauseAfterFailure { get; init; } = TimeSpan.FromSeconds(5);

    bool CanSend => serviceClient.HasUserAuth || QueuesDisabled;
    string AppPath => "log/v1/app/" + serviceClient.Settings.CorvaneAppId;

    /// <summary>
    /// Without a session the sn segment is 0.
    /// </summary>
    string MetricPath =>
        Invariant($"{AppPath}/perf/sn/{(int?)serviceClient.Session?.Snid ?? 0}/client/{(int)deviceInfo.GetClientId()}");

    /// <summary>
    /// Escaping keeps the level a single segment of the path: a/b becomes a%2Fb.
    /// </summary>
    protected override Task<Result> Take(LogEntry entry) =>
        CanSend ? Post($"{AppPath}/level/{Uri.EscapeDataString(entry.Level)}", entry.Entry, "Log(level, entry)")
        : TryQueue([entry]) ? Accept() : Refuse(tooManyEntries);

    /// <summary>
    /// With 200 entries waiting, 57 more would make 257, over the limit of 256, so none of them is
    /// taken and the sender is asked to wait.
    /// </summary>
    protected override Task<LogBatchResult> Take(List<LogEntry> entries) =>
        CanSend ? Send(entries) : TryQueue(entries) ? AcceptAll(entries.Count) : AskToWait(tooManyEntries);

    protected override Task<Result> Take(IPerformanceMetric metric) =>
        CanSend ? Post($"{MetricPath}/metric/{Uri.EscapeDataString(metric.Metric)}", metric.ToJson(),
            "LogPerformance(metric)")
        : queuedPerformanceMetrics.TryAdd([metric]) ? Accept() : Refuse(tooManyMetrics);

    protected override Task<LogBatchResult> Take(List<IPerformanceMetric> metrics) =>
        CanSend ? Send(metrics)
        : queuedPerformanceMetrics.TryAdd(metrics) ? AcceptAll(metrics.Count) : AskToWait(tooManyMetrics);

    /// <summary>
    /// IsTooMuch makes BatchedLogService try the batch again without counting the attempt.
    /// </summary>
    static Task<LogBatchResult> AskToWait(string why) =>
        Task.FromResult(new LogBatchResult(why) { IsTooMuch = true });

    protected override void Release() => serviceClient.Ready -= HandleReady;

    bool TryQueue(List<LogEntry> entries)
    {
        if (!queuedLogEntries.TryAdd(entries)) return false;
        // Only what the queue took goes to the disk. A batch that found no room stays with its
        // sender, and would otherwise be stored anew with each try.
        entries.ForEach(backup.Keep);
        return true;
    }

    void HandleReady(object? sender, EventArgs e) => SendQueues();

    void SendQueues()
    {
        // Asked again here, because after a pause the service may be disposed or the user signed
        // out. In the latter case the calls wait for the next Ready.
        if (IsDisposed || !serviceClient.HasUserAuth) return;
        queuedLogEntries.Send((sent, result) =>
        {
            if (!IsDisposed) backup.ForgetDelivered(sent, result);
            FinishQueue(result);
        });
        queuedPerformanceMetrics.Send((_, result) => FinishQueue(result));
    }

    void FinishQueue(LogBatchResult result)
    {
        if (IsDisposed) return;
        // The same test by which LogQueue puts its calls back. If the two differed, calls could
        // wait with no new try, or a try could find nothing to send.
        if (result is { IsSuccessful: false, IsRefused: false }) TryAgainLater();
        QueuedLogResultsReceived?.Invoke(this, new(result.DropErrors()!));
    }

    /// <summary>Once for both queues, or an outage would be met with more and more requests.</summary>
    void TryAgainLater()
    {
        if (isRetryDue) return;
        isRetryDue = true;
        TaskUtil.Delay(PauseAfterFailure, threadDispatcher: null).Callback(_ =>
        {
            // Cleared before sending, so that a send that fails can start the next pause.
            isRetryDue = false;
            SendQueues();
        });
    }

    /// <summary>
    /// Each entry is copied, because level belongs to the request and must not get into the entry
    /// that the backup serializes. The modifiers of the entries become one object for the batch.
    /// </summary>
    Task<LogBatchResult> Send(List<LogEntry> entries) => PostBatch(AppPath + "/levels",
        entries.ConvertAll(one => new JsonObject(one.Entry) { ["level"] = one.Level }), LogEntry.JoinModifiers(entries),
        "Log(entries)");

    Task<LogBatchResult> Send(List<IPerformanceMetric> metrics) => PostBatch(MetricPath + "/metrics",
        metrics.ConvertAll(one => new JsonObject(one.ToJson()) { ["metric"] = one.Metric }), [],
        "LogPerformance(metrics)");

    Task<Result> Post(string path, JsonObject body, string method) =>
        Post(path, body, method, RaiseBeginLog, LogAnswers.ReadSingle);

    Task<LogBatchResult> PostBatch(string path, List<JsonObject> data, JsonObject modifiers, string method)
    {
        if (data.Count == 0) return AcceptAll(0);
        var body = new JsonObject { ["data"] = data };
        if (modifiers.Count > 0) body["modifiers"] = modifiers;
        return Post(path, body, method, RaiseBeginLogBatch, LogAnswers.ReadBatch);
    }

    Task<T> Post<T>(string path, JsonObject body, string method,
        EventHandler<LogEventArgs<T>> raiseBegin, Func<ServiceClientResult<string>, T> read)
    {
        var outcome = new TaskCompletionSource<T>();
        // Raised before the request starts; listeners get the task that the answer completes
        // later.
        raiseBegin(this, new(outcome.Task, "LogService." + method));
        return serviceClient.RequestString(path, WebMethod.Post, body).CallbackOrForwardErrors(outcome, ended =>
        {
            // LogAnswers reads a success from ResponseValue but a failure from Response, so only a
            // successful request is disposed before the reading.
            if (ended.Result.IsSuccessful) ended.Result.Request?.Dispose();
            return read(ended.Result);
        });
    }
}
