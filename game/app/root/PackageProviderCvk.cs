/*
 * Wraps the kit's container for the game. The constructor sets the static addresses, registers the
 * packages, lays the game's own settings and factories over them and then builds the container, in
 * that order. The properties fetch from it whatever managers and screens ask for. Start, frame,
 * pause and stop are passed on to the kit's lifecycle, and Dispose ends the container.
 */
using Corvane.Social.Conversations;
using Corvane.Analytics;
using Corvane.Attribution;
using Corvane.CvTrack;
using Corvane.RemoteLog;

namespace Pictaro.App;

/// <summary>
/// The kit's container: builds its packages, hands them to the game and tells them how the program goes on.
/// </summary>
public sealed class PackageProviderCvk : IDisposable
{
    /// <summary>
    /// Set once at the end of the constructor. The properties read it, so none of them can be used
    /// while the builder is still being filled.
    /// </summary>
    readonly Cvk cvk;

    internal PackageProviderCvk()
    {
        // Static, and so set before any package is registered or built. Assigning by key replaces
        // the entry when a later start makes another provider.
        ServicesSettings.CorvaneServicesUrls[CorvaneServicesEnvironment.Production] = AppSettings.BackEnd.AbsoluteUri;
        // Resolved against the back end's address: a base path of /a/b/ gives /a/b/portal, but
        // /a/b without the last slash gives /a/portal.
        ComplianceUtils.PortalUrl = new Uri(AppSettings.BackEnd, "portal").AbsoluteUri;
        var builder = new Cvk.Builder(new CvkSettings(GameConstants.AppId, GameConstants.Version));
        Packages.RegisterAll(builder);
        // The reachability is passed as a function, so each check sees the present state and not
        // the one at the start.
        builder.SetFactory<NetStatusBase>(c =>
            new ReachabilityNetStatus(() => Engine.Internet, c.Get<NetSettings>(), c.Get<ThreadDispatcherBase>()));
        // Since is read when the factory runs. Renewal.StartAgainAtHome stores the old client's
        // value in Whereabouts before it reloads, so that the new connection takes it up, and
        // Renewal.GoBack empties it once home is back.
        builder.SetFactory(_ => new PalvinSettings
        {
            Host = AppSettings.BackEnd.Host,
            Port = AppSettings.RealtimePort,
            Since = Whereabouts.Since,
            // As much is worked off in a frame. A false server could stop the game with thousands of lines.
            TransportBufferSize = 1024,
        }.Build()!);
        // Only a server elsewhere gets this transport. Otherwise no factory is set here and the
        // choice is left to the packages.
        if (AppSettings.IsElsewhere)
            builder.SetFactory<TransportFactoryBase>(_ => new TlsTransportFactory());
        // Replaces only where resources are found. The other three settings are carried over from
        // those that the decorator receives.
        builder.AddDecorator<TranslatorSettings>((_, settings) =>
            new(VaeloCvLocAssetLoader.FindResource, settings.CreateLocalizer, settings.LocaleSelector,
                settings.GetLocaleFiles));
        // A start that the game makes by itself with nobody there must not count as a visit.
        // Renewal calls OnAppResumed on the analytics once the player is back.
        builder.AddDecorator<AnalyticsSettings>((_, settings) =>
            settings with { StartsInBackground = Renewal.IsPlayerGone });
        builder.SetFactory(c => AuthenticationUtil.MakeSettings(c.Get<DeviceInfoBase>()));
        builder.SetFactory<ISocialSdk>(c => new SocialNetwork(c.Get<PreferencesBase>()));
        builder.SetFactory(c => new LoginChannelFacebookSettings(
            GameConstants.FacebookAppId, GameConstants.FacebookPermissions, c.Get<FacebookWrapperBase>()));
        // The locale is a function too, so a change of language is followed without new settings.
        builder.Set(new NotificationsSettings(() => Texts.LocaleCode, GameConstants.AndroidProductId));
        builder.Set(new UATrackerSettings
        {
            TrackerEnvironment = TrackerEnvironment.Production,
            TrackerLogLevel = TrackerLogLevel.Error,
        });
        builder.Set(new AppsFlyerSettings(GameConstants.AppsFlyerDevKeyAndroid,
            AppId: "", IsDebug: true, MaxEventQueueSize: 500, DisableAppsFlyerSkAdNetwork: true));
        // Everything has to be on the builder before this line, as the container is made from what
        // it holds.
        cvk = builder.Build(validateDependencyUnions: true);
    }

    /// <summary>
    /// Each property asks the container anew, and this class keeps no package itself.
    /// </summary>
    public ThreadDispatcherBase ThreadDispatcher => cvk.Get<ThreadDispatcherBase>();
    public PreferencesBase Preferences => cvk.Get<PreferencesBase>();
    public DeviceInfoBase DeviceInfoBase => cvk.Get<DeviceInfoBase>();
    public NetPackageBase Net => cvk.Get<NetPackageBase>();
    /// <summary>
    /// Null if the container holds another kind of net status than the one set in the constructor.
    /// </summary>
    public ReachabilityNetStatus? ReachabilityNetStatus => cvk.Get<NetStatusBase>() as ReachabilityNetStatus;
    public ServiceClientBase ServiceClient => cvk.Get<ServiceClientBase>();
    public PalvinClient Palvin => cvk.Get<PalvinClient>();
    public ConversationPackage Conversation => cvk.Get<ConversationPackage>();
    public NotificationsPackage Notifications => cvk.Get<NotificationsPackage>();
    public NotificationCenter NotificationPackageManager => cvk.Get<NotificationCenter>();
    public OVRAService Ovra => cvk.Get<OVRAService>();
    public ProfanityFilterService ProfanityFilter => cvk.Get<ProfanityFilterService>();
    public AuthenticationPackage Authentication => cvk.Get<AuthenticationPackage>();
    public IdentityPackage Identity => cvk.Get<IdentityPackage>();
    public MessagingService Messaging => cvk.Get<MessagingService>();
    public FinderService Finder => cvk.Get<FinderService>();
    public ComplianceService ComplianceServiceBase => cvk.Get<ComplianceService>();
    public CompliancePinCache CompliancePins => cvk.Get<CompliancePinCache>();
    public CsReportService CsReport => cvk.Get<CsReportService>();
    public AuthenticationFlowSettings AuthenticationFlowSettings => cvk.Get<AuthenticationFlowSettings>();
    public LoginChannelFacebookSettings LoginChannelFacebookSettings => cvk.Get<LoginChannelFacebookSettings>();
    public StorageService Storage => cvk.Get<StorageService>();
    public TrackPackageBase Track => cvk.Get<TrackPackageBase>();
    public CvTrackPackage CvTrack => cvk.Get<CvTrackPackage>();
    public AnalyticsContainerPackage Analytics => cvk.Get<AnalyticsContainerPackage>();
    public LogPackage Log => cvk.Get<LogPackage>();
    public UserAcquisitionPackageBase UserAcquisition => cvk.Get<UserAcquisitionPackageBase>();
    public AppsFlyerSettings AttributionSettings => cvk.Get<AppsFlyerSettings>();
    public LocalizationPackageBase Localization => cvk.Get<LocalizationPackageBase>();

    IApplicationLifecycleProducer Lifecycle => cvk.Get<IApplicationLifecycleProducer>();

    /// <summary>
    /// The kit's lifecycle starts first, so that its packages are running when the game hears of
    /// the start.
    /// </summary>
    internal void OnAppStarted()
    {
        Lifecycle.Start();
        Game.Instance.OnAppStartedGame();
    }

    internal void Update(float deltaTime) => Lifecycle.Update(deltaTime);

    internal void Pause(bool paused) => Lifecycle.Pause(paused);

    /// <summary>
    /// Only stops the lifecycle. The container stays until Dispose.
    /// </summary>
    internal void OnAppShutdown() => Lifecycle.Stop();

    public void Dispose() => cvk.Dispose();
}
