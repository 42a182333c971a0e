using Corvane.Analytics;
using Corvane.Tracking;

namespace Corvane.CvTrack;

/// <summary>One small module for each area of typed events, and the core that needs no caller.</summary>
public sealed class CvTrackPackage : IDisposable
{
    readonly List<IDisposable> parts = [];

    public CvTrackPackage(
        CvTrackSettings settings, TrackServiceBase trackService, PreferencesBase preferences, ServiceClientBase client)
    {
        var shared = new CvTrackSharedState(settings, trackService, preferences, client);
        Adjust = Own(new CvTrackAdjust(shared));
        TermsOfService = Own(new CvTrackTermsOfService(shared));
        Economy = Own(new CvTrackEconomy(shared));
        Graph = Own(new CvTrackGraph(shared));
        Messaging = Own(new CvTrackMessaging(shared));
        Guilds = Own(new CvTrackGuilds(shared));
        Demographics = Own(new CvTrackDemographics(shared));
        Locale = Own(new CvTrackLocale(shared));
        Visit = Own(new CvTrackVisit(shared));
        Install = Own(new CvTrackInstall(shared));
        Social = Own(new CvTrackSocial(shared));
        Core = Own(new CvTrackCore(shared, Visit, Install));
    }

    public CvTrackCore Core { get; }
    public CvTrackAdjust Adjust { get; }
    public CvTrackDemographics Demographics { get; }
    public CvTrackEconomy Economy { get; }
    public CvTrackGraph Graph { get; }
    public CvTrackGuilds Guilds { get; }
    public CvTrackInstall Install { get; }
    public CvTrackLocale Locale { get; }
    public CvTrackMessaging Messaging { get; }
    public CvTrackSocial Social { get; }
    public CvTrackTermsOfService TermsOfService { get; }
    public CvTrackVisit Visit { get; }

    public void Dispose() => parts.ForEach(part => part.Dispose());

    T Own<T>(T part) where T : IDisposable
    {
        parts.Add(part);
        return part;
    }
}

[Cvk.DependencyUnionExpected(Declarations.Attribution, Declarations.AttributionCvTrack, required: true)]
public sealed class CvkDependencyMetricsCvTrack
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyServicesCommon, CvkDependencyServicesTrack>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init =>
            new CvTrackSettings(init.Get<CvkSettings>().AppId, init.Get<CvkSettings>().AppVersion));
        builder.SetFactory(init => new CvTrackPackage(init.Get<CvTrackSettings>(),
            init.Get<TrackServiceBase>(), init.Get<PreferencesBase>(), init.Get<ServiceClientBase>()));
        builder.SetFactory(init => init.Get<CvTrackPackage>().Adjust);
        builder.SetFactory(init => init.Get<CvTrackPackage>().Core);
        builder.AddDecorator<CvTrackPackage>(FollowApplication);
    }

    static CvTrackPackage FollowApplication(Cvk.Initializer init, CvTrackPackage package)
    {
        var core = package.Core;
        init.OnFirstReady<CvTrackPackage>(_ => core.OnUserAuthenticated());

        var lifecycle = init.Get<IApplicationLifecycleConsumer>();
        lifecycle.Started += Start;
        lifecycle.Paused += Pause;
        lifecycle.Stopped += Stop;
        init.OnDispose<CvTrackPackage>(() =>
        {
            lifecycle.Started -= Start;
            lifecycle.Paused -= Pause;
            lifecycle.Stopped -= Stop;
        });
        return package;

        void Start() => core.OnAppStarted();
        void Pause(bool paused) => _ = paused ? core.OnAppPaused() : core.OnAppResumed();
        void Stop() => core.OnAppShutdown();
    }
}
