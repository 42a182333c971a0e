using Corvane.Analytics;
using Corvane.Core;
using Corvane.Runtime;
using Kit.Tests.Services;

namespace Kit.Tests.Analytics;

/// <summary>The analytics service on a clock that the test moves. Its preferences outlast a run.</summary>
public abstract class AnalyticsTest : ServiceTest
{
    protected const long Noon = 1_800_000_000;

    readonly InMemoryPreferences preferences = new();
    readonly List<string> sessions = [];

    protected double Seconds { get; set; }
    protected DateTime Now => TimeUtil.TimestampToDateTime(Noon + Seconds);
    protected bool IsAllSaved => !preferences.IsChanged;
    protected AnalyticsService Service { get; private set; } = null!;
    protected AnalyticsTelemetry Telemetry { get; private set; } = null!;
    protected AnalyticsHooks Hooks { get; } = new();
    protected AnalyticsSampler Sampler { get; } = new(trackNonCritical: true);
    private protected RecordedTracking Track { get; } = new();
    private protected LogCapture Errors { get; } = new();

    protected static AnalyticsSettings Usual => new("5000", "1.2");

    /// <summary>The run before, if there was one, is killed.</summary>
    protected void Start(AnalyticsSettings? settings = null)
    {
        var shared = new SharedState(settings ?? Usual, Track, preferences) { UtcNowFunction = () => Now };
        Telemetry = new(shared, Hooks) { ElapsedTimeFunction = () => TimeSpan.FromSeconds(Seconds) };
        Service = new(shared, Hooks, Sampler, Telemetry, Client, new ApplicationLifecycle(), new DeviceInfoDefault());
        Assert.True(Service.OnAppStarted());
    }

    /// <summary>
    /// What was reported since the last look. Sessions are called S1, S2 and so on, and times count from noon.
    /// </summary>
    protected string[] Take(string containing = "")
    {
        if (Service.SessionId is { } current && !sessions.Contains(current)) sessions.Add(current);
        return [.. Track.Take().Where(record => record.Contains(containing)).Select(Shorten)];

        string Shorten(string record) => sessions.Index()
            .Aggregate(record, (text, session) => text.Replace(session.Item, $"S{session.Index + 1}"))
            .Replace("180000", "T");
    }

    public override void Dispose()
    {
        Errors.Dispose();
        base.Dispose();
    }
}
