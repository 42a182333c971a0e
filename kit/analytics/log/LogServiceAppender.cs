using Corvane.Analytics;

namespace Corvane.RemoteLog;

/// <summary>Turns the program's log into entries of the remote log, but for what that log itself has caused.</summary>
public sealed class LogServiceAppender : AppenderBase
{
    const int StackTraceMaxLength = 5000;

    /// <summary>Some messages quote what a server has sent, and thousands may have to wait.</summary>
    const int MessageMaxLength = 10_000;

    static readonly string LogServiceAppenderNameSpace = typeof(LogServiceAppender).Namespace!;

    [ThreadStatic] static bool isOverlooking;

    readonly LogSampler? logSampler;
    readonly LogServiceBase logService;
    readonly ThreadDispatcherBase? threadDispatcher;
    readonly List<IEntryModifier> modifiers;
    readonly Lazy<JsonObject> deviceInfoBatchModifiers;
    string? lastStackTrace;

    public LogServiceAppender(LogSampler? sampler, LogServiceBase service, DeviceInfoBase? deviceInfo = null,
        IEnumerable<IEntryModifier>? modifiers = null, ThreadDispatcherBase? dispatcher = null)
    {
        logSampler = sampler;
        logService = service;
        threadDispatcher = dispatcher;
        this.modifiers = [.. modifiers ?? [], new EntryModifierPackageInfo()];
        deviceInfoBatchModifiers = new(() => Describe(deviceInfo ?? DeviceInfo.Instance));
    }

    public interface IEntryModifier
    {
        void Modify(JsonObject entry);
    }

    public override bool UsesStackTrace => true;
    public override bool UsesStackTraceForLevel(LogLevel logLevel) => logLevel == LogLevel.Error;

    public void AddEntryModifier(IEntryModifier modifier) => modifiers.Add(modifier);

    /// <summary>
    /// For work that every batch sets off: an error in it would make the next batch, and so on for ever.
    /// </summary>
    public static void Overlook(Action work)
    {
        var before = isOverlooking;
        isOverlooking = true;
        try { work(); }
        finally { isOverlooking = before; }
    }

    public override void WriteMessage(
        LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        if (IsAboutThisLog(name, message, e) || logSampler?.IsSampled(Config.PlayerId) == false) return;
        if (threadDispatcher is null) Write();
        else threadDispatcher.Invoke(Write);

        void Write()
        {
            IEnumerable<Exception?>? several = (e as AggregateException)?.Flatten().InnerExceptions;
            foreach (var cause in several ?? [e]) Send(level, name, message, cause, stackTrace, timeOccurred);
        }
    }

    static bool IsAboutThisLog(string name, string message, Exception? e) => isOverlooking
        || name.Contains(LogServiceAppenderNameSpace)
        || message.Contains("log/v1")
        || message.Contains("Dropping log messages")
        || (e is IOException && e.Message.Contains(LogPackage.JobFolder)); // every delivery opens a new file there

    void Send(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime time)
    {
        if (logService.IsDisposed) return;
        var levelName = level.ToString().ToLowerInvariant();
        var entry = new JsonObject
        {
            ["logName"] = name,
            ["logLevel"] = levelName,
            ["message"] = Quote(message),
            ["occurredAtTime"] = StringUtil.ToStringInvariant(new DateTimeOffset(time), "yyyy-MM-dd HH:mm:sszzz"),
        };
        if (e is not null)
        {
            var chain = new List<Exception>();
            for (var link = e; link is not null; link = link.InnerException) chain.Add(link);
            entry["exceptionType"] = string.Join('-', chain.Select(link => link.GetType().Name));
            entry["exceptionMessage"] = Quote(chain[^1].Message);
            stackTrace = chain[^1].StackTrace is { Length: > 0 } own ? own : "null";
        }
        if (!string.IsNullOrEmpty(stackTrace)) entry["stackTrace"] = Cut(Secrets.HideHome(stackTrace));
        foreach (var modifier in modifiers) modifier.Modify(entry);
        logService.Log([new LogEntry(levelName, entry)], deviceInfoBatchModifiers.Value).IgnoreErrors();
    }

    static string Quote(string message)
    {
        var masked = Secrets.Mask(message);
        return masked[..Math.Min(masked.Length, MessageMaxLength)];
    }

    /// <summary>The entries of an error that repeats share one text, which is most of their size.</summary>
    string Cut(string stackTrace)
    {
        var cut = stackTrace[..Math.Min(stackTrace.Length, StackTraceMaxLength)];
        return cut == lastStackTrace ? lastStackTrace : lastStackTrace = cut;
    }

    static JsonObject Describe(DeviceInfoBase device)
    {
        var facts = new JsonObject
        {
            ["DeviceOS"] = device.OperatingSystem,
            ["DeviceId"] = device.DeviceUniqueIdentifier,
            ["DeviceCarrier"] = device.CarrierName,
            ["DeviceLocale"] = device.LocaleCode,
            ["DeviceTimeZone"] = device.TimeZone,
            ["DeviceFormFactor"] = device.FormFactor.ToString(),
            ["DeviceManufacturer"] = device.Manufacturer,
            ["DeviceModel"] = device.DeviceModel,
            ["DeviceClientId"] = device.GetClientId().ToString(),
            ["DevicePlatform"] = device.Platform.ToString(),
            ["VaeloVersion"] = Engine.Version,
        };
        if (device.OperatingSystemVersion is { } version) facts["DeviceOSVersion"] = version.ToString();
        return facts;
    }
}

/// <summary>Adds the package of the class that has written the entry.</summary>
public sealed class EntryModifierPackageInfo : LogServiceAppender.IEntryModifier
{
    public const string PackageNameKey = "PackageName", PackageVersionKey = "PackageVersion";

    public void Modify(JsonObject entry)
    {
        if (entry.GetValueOrDefault("logName") is not string logName) return;
        LogNameToPackageInfoCache.GetInfo(logName, out var name, out var version);
        if (name == "") return;
        entry[PackageNameKey] = name;
        entry[PackageVersionKey] = version;
    }
}

public static class LogNameToPackageInfoCache
{
    static readonly AutoCache<string, KitPackage?> Cache = new(KitPackage.Of, 1000);

    /// <summary>Both are empty for a class that belongs to no package.</summary>
    public static void GetInfo(string logName, out string packageName, out string packageVersion)
    {
        var package = Cache[logName];
        packageName = package?.Name ?? "";
        packageVersion = package?.Version ?? "";
    }

    public static void Flush() => Cache.Flush();
}
