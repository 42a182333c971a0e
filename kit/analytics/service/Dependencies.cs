/*
 * Registers how the analytics objects are built from one another, so that all of them share one
 * graph of settings, shared state, hooks, sampler and telemetry. SharedState gets the settings
 * only after Checked has passed or replaced them. The service is then decorated to follow sign-in
 * and the heartbeat. A second dependency adds the remote log to the settings for those who want
 * measurements sent there.
 */
using Corvane.RemoteLog;
using Corvane.Tracking;

namespace Corvane.Analytics;

[Cvk.DependencyUnionExpected(Declarations.Graph, Declarations.AnalyticsGraph, required: true)]
[Cvk.DependencyUnionExpected(Declarations.Log, Declarations.AnalyticsLog, required: true)]
[Cvk.DependencyUnionExpected(Declarations.Attribution, Declarations.AttributionAnalytics, required: true)]
public sealed class CvkDependencyMetricsAnalytics
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon,
        CvkDependencyServicesTrack>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init =>
            new AnalyticsSettings(init.Get<CvkSettings>().AppId, init.Get<CvkSettings>().AppVersion));
        builder.SetFactory(init => new AnalyticsContainerPackage(
            init.Get<AnalyticsHooks>(), init.Get<AnalyticsSampler>(), init.Get<AnalyticsTelemetry>(),
            init.Get<AnalyticsService>()));
        builder.SetFactory(init =>
            new SharedState(Checked(init), init.Get<TrackServiceBase>(), init.Get<PreferencesBase>()));
        builder.SetFactory(_ => new AnalyticsHooks());
        // Reads the settings as given, not the checked ones, so TrackNonCritical holds even when
        // the usual settings stand in.
        builder.SetFactory(init => new AnalyticsSampler(init.Get<AnalyticsSettings>().TrackNonCritical));
        builder.SetFactory(init => new AnalyticsTelemetry(init.Get<SharedState>(), init.Get<AnalyticsHooks>()));
        builder.SetFactory(init => new AnalyticsService(
            init.Get<SharedState>(), init.Get<AnalyticsHooks>(), init.Get<AnalyticsSampler>(),
            init.Get<AnalyticsTelemetry>(), init.Get<ServiceClientBase>(),
            init.Get<IApplicationLifecycleConsumer>(), init.Get<DeviceInformation>()));
        builder.AddDecorator<AnalyticsService>(FollowApplication);
    }

    /// <summary>
    /// Settings that fail their checks must not keep the game from starting: the usual ones stand in.
    /// </summary>
    static AnalyticsSettings Checked(Cvk.Initializer init)
    {
        var given = init.Get<AnalyticsSettings>();
        // Only the application's id, its version and the log service survive. A ColdStartLoadTime
        // of -1, for example, also puts every time span and limit back to its default.
        return given.Build() ?? new(given.AppId, given.AppVersion) { LogServiceFacade = given.LogServiceFacade };
    }

    static AnalyticsService FollowApplication(Cvk.Initializer init, AnalyticsService service)
    {
        init.OnFirstReady<AnalyticsService>(session => service.OnUserAuthenticated(session.Snid));
        var heartBeat = init.Get<IHeartBeat>();
        heartBeat.HeartBeat += Beat;
        // Beat is one local function, so the delegate removed here equals the one added. Without
        // this the heartbeat would go on calling the service after disposal.
        init.OnDispose<AnalyticsService>(() => heartBeat.HeartBeat -= Beat);
        return service;

        void Beat() => service.OnHeartBeat();
    }
}

/// <summary>Sends the measurements of analytics to the remote log.</summary>
public sealed class CvkDependencyMetricsAnalyticsServicesLog
    : Cvk.Dependency<CvkDependencyMetricsAnalytics, CvkDependencyServicesLog>
{
    /// <summary>
    /// A log service that is already set wins. Otherwise the settings are copied with an adapter
    /// that holds up to 500 metrics in a batch, and the given record stays unchanged.
    /// </summary>
    public override void Init(Cvk.Builder builder) => builder.AddDecorator<AnalyticsSettings>((init, settings) =>
        settings.LogServiceFacade is not null ? settings : settings with
        {
            LogServiceFacade = new Adapters.CvkLogServiceAdapter(init.Get<LogServiceBase>(), batchLimit: 500),
        });
}
