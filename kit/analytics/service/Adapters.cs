using Corvane.RemoteLog;

namespace Corvane.Analytics.Adapters;

/// <summary>
/// Where analytics sends its measurements. Builders may be changed and used again as soon as a call returns.
/// </summary>
public abstract class LogServiceBase
{
    /// <summary>The log service behind begins a request.</summary>
    public event EventHandler<LogEventArgs<Result>>? BeginLog;
    public event EventHandler<LogEventArgs<LogBatchResult>>? BeginLogBatch;

    public void RaiseBeginLog(object? sender, LogEventArgs<Result> e) => BeginLog?.Invoke(sender, e);
    public void RaiseBeginLogBatch(object? sender, LogEventArgs<LogBatchResult> e) => BeginLogBatch?.Invoke(sender, e);

    /// <summary>The two events are no longer needed.</summary>
    public virtual void ClearTelemetryEvents() { }

    public abstract void LogPerformance(LogPerformanceBuilder builder);
    public abstract void LogLoadTime(LogLoadTimeBuilder builder);
    public abstract void LogCrash(LogCrashBuilder builder);
    public abstract void StartBatch();
    public abstract void EndBatch();

    /// <summary>Several figures of one measurement, as one batch.</summary>
    internal void LogFigures(LogPerformanceBuilder builder, IEnumerable<(string Category, double Value)> figures)
    {
        StartBatch();
        foreach (var (category, value) in figures)
        {
            builder.Category = category;
            builder.FrameTime = value;
            LogPerformance(builder);
        }
        EndBatch();
    }
}

public abstract class LogBuilderBase
{
    public string? Category { get; set; }
    public string? GamePhase { get; set; }
    public string? AppVersion { get; set; }
    public double MemoryUsageMB { get; set; }
    public string? SessionId { get; set; }
    public string? DeviceModel { get; set; }
    public ClientId? ClientId { get; set; }
    public double? DeviceMemoryMB { get; set; }
    public string? CarrierName { get; set; }
}

public sealed class LogPerformanceBuilder : LogBuilderBase
{
    /// <summary>Whatever figure the category names.</summary>
    public double FrameTime { get; set; }
    public int NumberOfSamples { get; set; }
}

public sealed class LogLoadTimeBuilder : LogBuilderBase
{
    public double LoadTime { get; set; }
}

public sealed class LogCrashBuilder : LogBuilderBase
{
    public string? CrashInfo { get; set; }
    public double SessionDuration { get; set; }
}

public sealed record Taxonomy(
    string? Realm = null, string? Sector = null, string? Class = null, string? Family = null, string? Variety = null);

/// <summary>What a game is willing to tell about its player.</summary>
public sealed class Demographic
{
    public int Age { get; set; }
    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    public string? UserName { get; set; }
    public string? Gender { get; set; }
    public string? Email { get; set; }
    public string? Locale { get; set; } = DeviceInfo.Instance.LocaleCode;
    public string? Timezone { get; set; }
    public int? AgeMax { get; set; }
    public int? AgeMin { get; set; }
    public DateTime? Birthdate { get; set; }
    public string? City { get; set; }
    public string? State { get; set; }
    public string? Country { get; set; }
    public string? Zipcode { get; set; }
    public string? Ip { get; set; }
    public string? IpCountry { get; set; }
    public string? Phone { get; set; }
    public string? PictureURL { get; set; }
    public bool? EmailStatus { get; set; }
    public string? Education { get; set; }
}
