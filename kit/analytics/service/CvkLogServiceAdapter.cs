/*
 * Each Log method builds a metric from the fields common to all builders, adds its own figures if
 * they pass their checks, and hands it to PassOn. That sends it at once, or holds it between
 * StartBatch and EndBatch, which sends all held metrics in one call. Results of sending are
 * ignored, so callers never learn of a failure. The adapter also relays the remote log's two
 * events to its own listeners until ClearTelemetryEvents is called.
 */
using Corvane.RemoteLog;

namespace Corvane.Analytics.Adapters;

/// <summary>
/// Turns measurements into metrics of the remote log. What fails a check is left out, and the rest is sent.
/// </summary>
public sealed class CvkLogServiceAdapter : LogServiceBase
{
    readonly RemoteLog.LogServiceBase logService;
    readonly int batchLimit;
    /// <summary>
    /// Filled only in batch mode, and never beyond batchLimit.
    /// </summary>
    readonly Queue<IPerformanceMetric> batch = [];
    bool batchMode;

    public CvkLogServiceAdapter(RemoteLog.LogServiceBase logService, int batchLimit)
    {
        this.logService = logService;
        this.batchLimit = batchLimit;
        logService.BeginLog += RaiseBeginLog;
        logService.BeginLogBatch += RaiseBeginLogBatch;
    }

    public override void ClearTelemetryEvents()
    {
        logService.BeginLog -= RaiseBeginLog;
        logService.BeginLogBatch -= RaiseBeginLogBatch;
    }

    /// <summary>
    /// Both checks run, and both figures go in or neither, since a frame time means little without
    /// its number of samples. The metric is passed on either way.
    /// </summary>
    public override void LogPerformance(LogPerformanceBuilder builder)
    {
        var metric = Begin("analytics_performance", builder);
        var isSound = Preconditions.True(builder.FrameTime >= 0, "builder.FrameTime >= 0")
            & Preconditions.True(builder.NumberOfSamples > 0, "builder.NumberOfSamples > 0");
        if (isSound)
        {
            metric.Values["frameTime"] = builder.FrameTime;
            metric.Values["numberOfSamples"] = builder.NumberOfSamples;
        }
        PassOn(metric);
    }

    public override void LogLoadTime(LogLoadTimeBuilder builder)
    {
        var metric = Begin("analytics_load_time", builder);
        if (Preconditions.True(builder.LoadTime >= 0, "builder.LoadTime >= 0"))
            metric.Values["loadTime"] = builder.LoadTime;
        PassOn(metric);
    }

    public override void LogCrash(LogCrashBuilder builder)
    {
        // The session's duration travels only together with a crash text.
        var metric = Begin("analytics_crash", builder);
        if (Preconditions.NotNullOrEmpty(builder.CrashInfo, "string.IsNullOrEmpty(builder.CrashInfo)"))
        {
            metric.Values["crashInfo"] = builder.CrashInfo;
            metric.Values["sessionDuration"] = builder.SessionDuration;
        }
        PassOn(metric);
    }

    public override void StartBatch()
    {
        // Starting twice keeps the open batch and what it holds.
        if (Preconditions.False(batchMode, "mBatchMode")) batchMode = true;
    }

    public override void EndBatch()
    {
        // An end without a start changes nothing, and an empty batch ends without a call to the
        // log.
        if (!Preconditions.True(batchMode, "mBatchMode")) return;
        if (batch.Count > 0) logService.LogPerformance(batch).IgnoreErrors();
        batch.Clear();
        batchMode = false;
    }

    void PassOn(LogMetric metric)
    {
        if (!batchMode)
        {
            logService.LogPerformance(metric).IgnoreErrors();
            return;
        }
        // The oldest metric makes room for the newest: with a limit of 500, the 501st pushes out
        // the first. The limit must be at least 1, because taking from an empty queue throws.
        if (batch.Count >= batchLimit) batch.Dequeue();
        batch.Enqueue(metric);
    }

    /// <summary>
    /// One failed check drops the name and all common fields together, not just the field at fault.
    /// All checks run before that is decided.
    /// </summary>
    static LogMetric Begin(string name, LogBuilderBase builder)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(builder.Category, "string.IsNullOrEmpty(builder.Category)");
        checks.NotNullOrEmpty(builder.GamePhase, "string.IsNullOrEmpty(builder.GamePhase)");
        checks.NotNullOrEmpty(builder.AppVersion, "string.IsNullOrEmpty(builder.AppVersion)");
        checks.True(builder.MemoryUsageMB >= 0, "builder.MemoryUsageMB >= 0");
        if (!checks.IsSuccessful) return new("", []);

        var values = new JsonObject
        {
            ["category"] = builder.Category,
            ["gamePhase"] = builder.GamePhase,
            ["appVersion"] = builder.AppVersion,
            ["memUsageMB"] = builder.MemoryUsageMB,
            ["sessionId"] = builder.SessionId,
        };
        // Unknown values are left out instead of being sent as null.
        if (builder.DeviceModel is { } model) values["deviceModel"] = model;
        if (builder.ClientId is { } client) values["clientId"] = (int)client;
        if (builder.DeviceMemoryMB is { } memory) values["deviceMemoryMB"] = memory;
        if (builder.CarrierName is { } carrier) values["carrierName"] = carrier;
        return new(name, values);
    }

    sealed record LogMetric(string Metric, JsonObject Values) : IPerformanceMetric
    {
        /// <summary>
        /// Hands out the object itself, not a copy.
        /// </summary>
        public JsonObject ToJson() => Values;
    }
}
