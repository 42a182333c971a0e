/*
 * Connects attribution to analytics, authentication and experiments through the container. Each
 * class names in its type arguments the two packages it joins, and its Init registers what that
 * pair needs. Analytics is joined by subscribing to its hooks, authentication by wrapping its
 * flow, and experiments by factories for two adapters.
 */
using Corvane.Account;
using Corvane.Analytics;
using Corvane.Tracking;

namespace Corvane.Attribution;

/// <summary>What analytics hears of the player's progress, attribution hears too.</summary>
public sealed class CvkDependencyMetricsUserAcquisitionAnalyticsVaelo
    : Cvk.Dependency<CvkDependencyMetricsAnalytics, CvkDependencyMetricsUserAcquisitionVaelo>
{
    public override void Init(Cvk.Builder builder) => builder.AddDecorator<AnalyticsService>(Bridge);

    /// <summary>
    /// Runs as a decorator, but hands the service back unchanged: building the service is merely
    /// the occasion to subscribe the tracker to the hooks.
    /// </summary>
    static AnalyticsService Bridge(Cvk.Initializer init, AnalyticsService service)
    {
        var hooks = init.Get<AnalyticsHooks>();
        var tracker = init.Get<UATrackerBase>();
        hooks.LevelUp += LevelUp;
        hooks.FtueCompleted += FtueCompleted;
        hooks.TutorialCompleted += TutorialCompleted;
        hooks.GameAction += GameAction;
        hooks.UserAuthenticated += UserAuthenticated;
        // Each subscription above needs its counterpart here, or the hooks would go on calling the
        // tracker after the service is disposed. Local functions make this possible, since the
        // same handler can be named for adding and for removing.
        init.OnDispose<AnalyticsService>(() =>
        {
            hooks.LevelUp -= LevelUp;
            hooks.FtueCompleted -= FtueCompleted;
            hooks.TutorialCompleted -= TutorialCompleted;
            hooks.GameAction -= GameAction;
            hooks.UserAuthenticated -= UserAuthenticated;
        });
        return service;

        void LevelUp(object? sender, LevelUpEventArgs e) => tracker.OnLeveledUp(e.Level);
        void FtueCompleted(object? sender, FtueCompletedEventArgs e) => tracker.OnFTUECompleted();
        void TutorialCompleted(object? sender, TutorialCompletedEventArgs e) =>
            tracker.OnTutorialCompleted(e.TutorialName);
        void UserAuthenticated(object? sender, UserAuthenticatedEventArgs e) => tracker.TrackLogin();

        void GameAction(object? sender, GameActionEventArgs e)
        {
            // Game actions are free names, so only those the tracker has a definition for are
            // passed on.
            if (tracker.HasEventDefinition(e.GameAction))
                tracker.TrackCustomEvent(e.GameAction,
                    [.. e.Parameters.Select((text, i) => KeyValuePair.Create($"key{i}", text))]);
        }
    }
}

/// <summary>A login that is attached to the account counts as a registration.</summary>
public sealed class CvkDependencyMetricsUserAcquisitionAuthenticationVaelo
    : Cvk.Dependency<CvkDependencyAuthentication, CvkDependencyMetricsUserAcquisitionVaelo>
{
    public override void Init(Cvk.Builder builder) => builder.AddDecorator<AuthenticationFlowBase>((init, flow) =>
        new AuthenticationFlowUserAcquisitionBridge(flow, init.Get<UATrackerBase>()));
}

/// <summary>Experiments switch attribution on and off.</summary>
public sealed class CvkDependencyMetricsUserAcquisitionOvraVaelo
    : Cvk.Dependency<CvkDependencyMetricsUserAcquisitionVaelo, CvkDependencyServicesOvra>
{
    public override void Init(Cvk.Builder builder)
    {
        // Passing the container's device info keeps the adapter from falling back to
        // DeviceInfo.Instance.
        builder.SetFactory<SKAdConversionValueAdapterBase>(init =>
            new SKAdConversionValueAdapter(init.Get<OVRAService>(), init.Get<DeviceInfoBase>()));
        builder.SetFactory<IMMPToggleConfigAdapterBase>(init =>
            new MMPToggleConfigAdapter(init.Get<OVRAService>(), OVRAEnvironment.Production));
    }
}

/// <summary>Only says that attribution and the typed events go together.</summary>
public sealed class CvkDependencyMetricsUserAcquisitionCvTrackVaelo
    : Cvk.Dependency<CvkDependencyServicesTrack, CvkDependencyMetricsUserAcquisitionVaelo>
{
    public override void Init(Cvk.Builder builder) { }
}
