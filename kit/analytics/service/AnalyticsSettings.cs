namespace Corvane.Analytics;

public enum Environment { Development, Sandbox, Production }

/// <summary>What the analytics package is built with.</summary>
public sealed record AnalyticsSettings(string AppId, string AppVersion)
{
    public bool IsOffline { get; init; }
    public Environment Environment { get; init; } = Environment.Production;

    /// <summary>Seconds of loading that have passed before the start was told.</summary>
    public int ColdStartLoadTime { get; init; }

    /// <summary>What the sampler answers while nobody says otherwise.</summary>
    public bool TrackNonCritical { get; init; } = true;
    public bool WasAlreadyInstalled { get; init; }

    /// <summary>Nobody is there at the start. A session and a visit begin when the application is resumed.</summary>
    public bool StartsInBackground { get; init; }

    /// <summary>Takes load times, frame times, crashes and telemetry. Without it they are sent as counters.</summary>
    public Adapters.LogServiceBase? LogServiceFacade { get; init; }

    /// <summary>The telemetry measures the calls of the log service.</summary>
    public bool LogServiceAnalyticsRequired { get; init; } = true;
    public Adapters.Demographic Demographic { get; init; } = new();

    // Sessions, and the gaps between reports of one kind
    public TimeSpan NewSessionAfterInactivityTimeSpan { get; init; } = TimeSpan.FromMinutes(15);
    public TimeSpan AutoSaveEndSessionAfterTimeSpan { get; init; } = TimeSpan.FromMinutes(1);
    public TimeSpan BetweenLanguageLogTimeSpan { get; init; } = TimeSpan.FromDays(7);
    public TimeSpan BetweenDemographicLogTimeSpan { get; init; } = TimeSpan.FromDays(7);
    public TimeSpan BetweenNotificationLogTimeSpan { get; init; } = TimeSpan.FromDays(7);
    public TimeSpan BetweenVisitLogTimeSpan { get; init; } = TimeSpan.FromHours(12);

    // Frame times. Each report multiplies the time until the next.
    public float LowFrameRateInMs { get; init; } = 1000f / 15;
    public float FrameRateLimiterMultiplier { get; init; } = 2;
    public TimeSpan SendFpsToBackendForHighFrameRatesTimeSpan { get; init; } = TimeSpan.FromSeconds(60);
    public TimeSpan SendFpsToBackendForLowFrameRatesTimeSpan { get; init; } = TimeSpan.FromSeconds(15);

    /// <summary>Milliseconds. With 0, frame times are not counted.</summary>
    public int MaxFrameTimeStored { get; init; } = 250;

    // Telemetry
    public TimeSpan DiscardRecordedEventTimeSpan { get; init; } = TimeSpan.FromMinutes(5);
    public TimeSpan MissingCodeFlowTimeSpan { get; init; } = TimeSpan.FromMinutes(5);
    public TimeSpan SendRecordedEventEveryTimeSpan { get; init; } = TimeSpan.FromSeconds(60);
    public float SentRecordedEventLimiterMultiplier { get; init; } = 2;
    public TimeSpan SendCodeFlowEveryTimeSpan { get; init; } = TimeSpan.FromSeconds(60);
    public float SentCodeFlowLimiterMultiplier { get; init; } = 2;
    public TimeSpan MaxRecordedEventTime { get; init; } = TimeSpan.FromMinutes(1);
    public double RecordedEventTimePowerBase { get; init; } = 1.5;
    public int TelemetryCodeFlowLimit { get; init; } = 500;
    public int TelemetryRecordEventLimit { get; init; } = 500;
    public TimeSpan TelemetryHeartBeatPeriod { get; init; } = TimeSpan.FromSeconds(1);

    /// <summary>These settings, or nothing after logging all that is wrong with them.</summary>
    public AnalyticsSettings? Build()
    {
        var checks = new MultiPreconditions();
        checks.NotNull(AppId, "appId");
        checks.NotNull(AppVersion, "appVersion");
        checks.True(ColdStartLoadTime >= 0, "ColdStartLoadTime >= 0");
        checks.NotNull(Demographic, "Demographic");
        checks.True(LowFrameRateInMs >= 0, "LowFrameRateInMs >= 0");
        checks.True(FrameRateLimiterMultiplier > 0, "FrameRateLimiterMultiplier > 0");
        checks.True(MaxFrameTimeStored >= 0, "MaxFrameTimeStored >= 0");
        checks.True(SentRecordedEventLimiterMultiplier >= 0, "SentRecordedEventLimiterMultiplier >= 0");
        checks.True(SentCodeFlowLimiterMultiplier >= 0, "SentCodeFlowLimiterMultiplier >= 0");
        checks.True(RecordedEventTimePowerBase >= 0, "RecordedEventTimePowerBase >= 0");
        checks.True(TelemetryHeartBeatPeriod > TimeSpan.Zero, "TelemetryHeartBeatPeriod > TimeSpan.Zero");
        return checks.IsSuccessful ? this : null;
    }
}
