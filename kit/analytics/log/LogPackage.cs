/*
 * Builds the remote log and joins it to the program's own logging. LogPackage opens the file
 * stores and puts a LogService behind a BatchedLogService. CvkDependencyServicesLog registers
 * factories for the settings, the sampler, the package, its service and the appender, each of
 * which takes what it needs from the initializer. JoinLog then decorates the appender: it
 * registers it with the logging configuration, together with a rule that says which lines go
 * there. Disposal takes both back.
 */
namespace Corvane.RemoteLog;

/// <summary>Which of the program's log lines are sent, and in what batches.</summary>
public sealed record LogSettings
{
    public bool SplunkLoggingEnabled { get; init; } = true;

    /// <summary>A regular expression over the names of loggers.</summary>
    public string? SplunkLoggingMatchPattern { get; init; } = ".*";
    public LogLevel SplunkLoggingLevel { get; init; } = LogLevel.Error;
    public int SplunkLoggingSampleRate { get; init; } = 1;

    /// <summary>Where entries survive a restart. When empty, they do not.</summary>
    public string StoragePath { get; init; } = DeviceInfo.Instance.PersistentDataPath;
    public BatcherSettings LogBatcherSettings { get; init; } = Batches(maxQueuedJobs: 10000);
    public BatcherSettings PerformanceBatcherSettings { get; init; } = Batches(maxQueuedJobs: 10000);

    /// <summary>For whoever names no limits.</summary>
    internal static BatcherSettings Roomy() => Batches(maxQueuedJobs: 64000);

    static BatcherSettings Batches(int maxQueuedJobs) =>
        new(maxQueuedJobs, maxConcurrentBatches: 16, maxBatchSize: 2000, interval: 5, maxRetries: 3);
}

/// <summary>The remote log: its client behind the batches, and their files.</summary>
public sealed class LogPackage : IDisposable
{
    internal const string JobFolder = "logCalls";

    readonly BatchedLogService service;

    /// <summary>Without a dispatcher or a path, what is not sent is forgotten with the end of the program.</summary>
    public LogPackage(ServiceClientBase serviceClient, IHeartBeat heartBeat, DeviceInfoBase? deviceInfo = null,
        ThreadDispatcherBase? threadDispatcher = null, string? storagePath = null,
        BatcherSettings? logBatcherSettings = null, BatcherSettings? performanceBatcherSettings = null,
        NetStatusBase? netStatus = null)
    {
        // Set before Open is called, because Open gives these settings to each store.
        LogBatcherSettings = logBatcherSettings ?? LogSettings.Roomy();
        PerformanceBatcherSettings = performanceBatcherSettings ?? LogSettings.Roomy();
        // One store with two users: the LogService writes its waiting entries here, while the
        // BatchedLogService reads back what an earlier run left, logs it again and disposes the
        // store.
        var queueStorage = Open("queuedCalls");
        var client = new LogService(serviceClient, deviceInfo ?? DeviceInfo.Instance, queueStorage);
        service = new(client, heartBeat, LogBatcherSettings, PerformanceBatcherSettings, Open("logCalls"), queueStorage)
        {
            NetStatus = netStatus,
        };

        // Null means that nothing is stored, and both services accept that. The queue and the
        // batches get separate folders under the path, so that each LogBackup rewrites only its
        // own entries.
        FileJobStorage<LogEntry>? Open(string folder) => threadDispatcher is null || string.IsNullOrEmpty(storagePath)
            ? null
            : new(threadDispatcher, JobFolder, Path.Combine(storagePath, folder), "LogCalls",
                LogBatcherSettings, new LogJobSerializer());
    }

    /// <summary>Once the package is disposed, it refuses every call.</summary>
    public BatchedLogService Service => service;
    public BatcherSettings LogBatcherSettings { get; }
    public BatcherSettings PerformanceBatcherSettings { get; }

    /// <summary>
    /// The service's Release also disposes the client and the stores, so they need no call here.
    /// </summary>
    public void Dispose() => service.Dispose();
}

public sealed class CvkDependencyServicesLog
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon>
{
    const string appenderKey = "splunk";

    public override void Init(Cvk.Builder builder)
    {
        // The path comes from the registered device info, which replaces the property's default
        // from DeviceInfo.Instance.
        builder.SetFactory(init => new LogSettings { StoragePath = init.Get<DeviceInfoBase>().PersistentDataPath });
        builder.SetFactory(init =>
            new LogSampler(init.Get<LogSettings>().SplunkLoggingSampleRate, sampleByUser: false));
        builder.SetFactory(init =>
        {
            var settings = init.Get<LogSettings>();
            return new LogPackage(init.Get<ServiceClientBase>(), init.Get<IHeartBeat>(), init.Get<DeviceInfoBase>(),
                init.Get<ThreadDispatcherBase>(), settings.StoragePath,
                settings.LogBatcherSettings, settings.PerformanceBatcherSettings, init.Get<NetStatusBase>());
        });
        builder.SetFactory(init => init.Get<LogPackage>().Service);
        builder.SetFactory<LogServiceBase>(init => init.Get<BatchedLogService>());
        builder.SetFactory(init => new LogServiceAppender(init.Get<LogSampler>(), init.Get<LogServiceBase>(),
            init.Get<DeviceInfoBase>(), dispatcher: init.Get<ThreadDispatcherBase>()));
        builder.AddDecorator<LogServiceAppender>(JoinLog);
    }

    static LogServiceAppender JoinLog(Cvk.Initializer init, LogServiceAppender appender)
    {
        var settings = init.Get<LogSettings>();
        // When switched off, the appender is still handed out, but it is not registered and no
        // rule points to it.
        if (!settings.SplunkLoggingEnabled) return appender;
        var rule = settings.SplunkLoggingMatchPattern is { } pattern
            ? new Config.LogConfig(enable: true, settings.SplunkLoggingLevel, pattern, [appenderKey], null,
                safeMode: true)
            : null;
        // Kept in a local, so that the rule is later removed from the very configuration it was
        // added to, even if Config.Current has changed by then.
        var config = Config.Current;
        // The rule names its appender by key, so the key is registered before the rule is added
        // and goes only after the rule is removed.
        Config.RegisterAppender(appenderKey, appender);
        config.AddLogConfig(rule);
        init.OnDispose<LogServiceAppender>(() =>
        {
            config.RemoveLogConfig(rule);
            Config.UnRegisterAppender(appenderKey);
        });
        return appender;
    }
}
