using System.Runtime.CompilerServices;
using Corvane.Tracking;

namespace Corvane.Analytics;

/// <summary>The parts of analytics. The container owns them.</summary>
public sealed record AnalyticsContainerPackage(
    AnalyticsHooks AnalyticsHooks, AnalyticsSampler AnalyticsSampler, AnalyticsTelemetry AnalyticsTelemetry,
    AnalyticsService AnalyticsService);

/// <summary>
/// For a program without a container, which tells the service of its heartbeat and of the sign-in itself. The parts end
/// with the package; when something was missing for them, it has none.
/// </summary>
public sealed class AnalyticsPackage : IDisposable
{
    readonly AnalyticsHooks? hooks;
    readonly AnalyticsSampler? sampler;
    readonly AnalyticsTelemetry? telemetry;
    readonly AnalyticsService? service;
    bool disposed;

    public AnalyticsPackage(AnalyticsSettings settings, TrackPackageBase trackPackage, PreferencesBase preferences,
        ServicesCommonPackageBase servicesCommon, IApplicationLifecycleConsumer applicationLifecycleConsumer)
    {
        var isGiven = Given.All((settings, "settings"), (trackPackage, "trackPackage"), (preferences, "preferences"),
            (servicesCommon?.Client, "servicesCommon"), (applicationLifecycleConsumer, "applicationLifecycleConsumer"));
        if (!isGiven) return;
        var shared = new SharedState(settings, trackPackage.Service, preferences);
        hooks = new();
        sampler = new(settings.TrackNonCritical);
        telemetry = new(shared, hooks);
        service = new(shared, hooks, sampler, telemetry, servicesCommon!.Client!, applicationLifecycleConsumer);
    }

    public AnalyticsService? AnalyticsService => Part(service);
    public AnalyticsHooks? AnalyticsHooks => Part(hooks);
    public AnalyticsSampler? AnalyticsSampler => Part(sampler);
    public AnalyticsTelemetry? AnalyticsTelemetry => Part(telemetry);

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        service?.Dispose();
        telemetry?.Dispose();
        sampler?.Dispose();
        hooks?.Dispose();
    }

    T? Part<T>(T? part, [CallerMemberName] string name = "") where T : class =>
        Preconditions.False(disposed, "AnalyticsPackage was already disposed when getting {0}", name) ? part : null;
}
