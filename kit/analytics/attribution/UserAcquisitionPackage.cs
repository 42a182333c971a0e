using Corvane.Analytics;
using Corvane.Tracking;

namespace Corvane.Attribution;

/// <summary>Attribution as the game sees it.</summary>
public abstract class UserAcquisitionPackageBase : IDisposable
{
    public abstract UATrackerBase Tracker { get; }

    public virtual void Dispose() => GC.SuppressFinalize(this);
}

/// <summary>The container owns the tracker.</summary>
public sealed class UserAcquisitionContainerPackage(UATrackerBase tracker) : UserAcquisitionPackageBase
{
    public override UATrackerBase Tracker => tracker;
}

/// <summary>For a program without a container. Once it is disposed, its tracker refuses every event.</summary>
public sealed class UserAcquisitionPackage(
    PreferencesBase preferences, TrackerStrategyBase?[] strategies,
    IMMPToggleConfigAdapterBase? mmpToggleConfigAdapter = null, UATrackerSettings? uaTrackerSettings = null)
    : UserAcquisitionPackageBase
{
    public override UATrackerBase Tracker { get; } = new UATracker(preferences, strategies)
    {
        MMPToggleConfigAdapter = mmpToggleConfigAdapter,
        Settings = uaTrackerSettings ?? new(),
    };

    public override void Dispose()
    {
        Tracker.Dispose();
        base.Dispose();
    }
}

/// <summary>The settings of the attribution service are the game's to register.</summary>
[Cvk.DependencyUnionExpected(Declarations.CvTrack, Declarations.AttributionCvTrack, required: true)]
[Cvk.DependencyUnionExpected(Declarations.Analytics, Declarations.AttributionAnalytics, required: true)]
[Cvk.DependencyUnionExpected(Declarations.Authentication, Declarations.AttributionAuthentication, required: true)]
[Cvk.DependencyUnionExpected(Declarations.Ovra, Declarations.AttributionOvra, required: true)]
public sealed class CvkDependencyMetricsUserAcquisitionVaelo
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesTrack>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => new UATrackerSettings());
        builder.SetFactory<UserAcquisitionPackageBase>(init =>
            new UserAcquisitionContainerPackage(init.Get<UATrackerBase>()));
        builder.Set<SKAdConversionValueAdapterBase?>(null);
        builder.Set<IMMPToggleConfigAdapterBase?>(null);
        builder.SetFactory<UATrackerBase>(MakeTracker);
        builder.Set<TrackerStrategyBase[]>([]);
        builder.SetFactory<ExternalFacades.TrackServiceBase>(init =>
            new ExternalFacades.TrackService(init.Get<TrackServiceBase>()));
        builder.SetFactory(init => IsOff(init) ? null : MakeStrategy(init));
        builder.SetFactory<AppsFlyerWrapperBase?>(init =>
            IsOff(init) ? null : new AppsFlyerWrapper(init.Get<TrackServiceBase>(), init.Get<PreferencesBase>()));
        builder.AddDecorator<TrackerStrategyBase[]>((init, others) =>
            IsOff(init) ? others : [.. others, init.Get<AppsFlyerTrackerStrategy>()]);
        builder.AddDecorator<UATrackerBase>(FollowApplication);
    }

    static UATracker MakeTracker(Cvk.Initializer init) =>
        new(init.Get<PreferencesBase>(), init.Get<TrackerStrategyBase?[]>())
        {
            MMPToggleConfigAdapter = init.Get<IMMPToggleConfigAdapterBase?>(),
            Settings = init.Get<UATrackerSettings>(),
        };

    static AppsFlyerTrackerStrategy MakeStrategy(Cvk.Initializer init) => new(
        init.Get<ExternalFacades.TrackServiceBase>(), init.Get<DeviceInfoBase>(),
        init.Get<AppsFlyerSettings>(), init.Get<AppsFlyerWrapperBase>());

    static bool IsOff(Cvk.Initializer init) => init.Get<AppsFlyerSettings>().ShouldDisableAppsFlyer;

    static UATrackerBase FollowApplication(Cvk.Initializer init, UATrackerBase tracker)
    {
        var lifecycle = init.Get<IApplicationLifecycleConsumer>();
        lifecycle.Paused += Pause;
        init.OnDispose<UATrackerBase>(() => lifecycle.Paused -= Pause);

        var settings = init.Get<UATrackerSettings>();
        var (appId, version) = (init.Get<ServicesSettings>().CorvaneAppId, init.Get<CvkSettings>().AppVersion);
        init.OnFirstReady<UATrackerBase>(session =>
            tracker.StartTrackingSession(new(session.Cvid.ToString(), appId, settings.TrackerEnvironment, version)
            {
                LogLevel = settings.TrackerLogLevel,
            }));
        return tracker;

        void Pause(bool paused) => _ = paused ? tracker.OnApplicationPaused() : tracker.OnApplicationResumed();
    }
}
