/*
 * Holds the single manager of the ad session and passes settings, commands and events between the
 * game and AdsRunner. Initialize makes the context, options and runner, and is reached from
 * Created, Provide or, in test mode, Instance. InitializeSDKWithCvadeContext then checks the ids,
 * copies the options, attaches the handlers, clears the slots and starts the runner.
 * RelayInitialization sets IsInitialized when the network reports back, and only then do Pause and
 * Resume act. Setters may be called before the start, which hands their stored values over.
 */
using System.Globalization;
using static Corvane.Ads.AdsRunner;

namespace Corvane.Ads;

/// <summary>
/// The one door to the ad network: starts the session, keeps the slots by their names and relays what happens to
/// them. It outlives the scene, so whoever listens has to stop when he goes.
/// </summary>
public sealed partial class CVADEManager : Component, IDisposable
{
    /// <summary>
    /// Not cleared when the manager is destroyed, so it has to be read through Alive().
    /// </summary>
    static CVADEManager? instance;

    AdClientConfigOptions? adClientConfigOptions;
    AdsRunner? adsRunner;

    /// <summary>
    /// Also when the start was refused: then <see cref="IsInitialized"/> is false, and the text tells why.
    /// </summary>
    public event Action<SDK, string>? OnSDKInitialized;
    public event Action<ulong>? OnRequestIDFATrackingAuthorizationCompletion;

    /// <summary>The impression as JSON, and its source.</summary>
    public event Action<string, string>? OnDidTrackImpression;
    public event Action<TrackContext>? OnMakeTrackCall;

    /// <summary>Lets <see cref="Instance"/> find a manager of a scene that is still being built.</summary>
    public static bool TestMode { get; private set; }

    public static CVADEManager? Instance
    {
        get
        {
            // Initialize sets instance, so Created does not initialize the same object again when
            // it runs later.
            if (TestMode && instance.Alive() == null) Scene.Current.FindComponent<CVADEManager>()?.Initialize();
            return instance.Alive();
        }
    }

    /// <summary>The network has reported that it is ready.</summary>
    public bool IsInitialized { get; private set; }
    public string? AppID { get; private set; }
    public int ClientID { get; private set; }
    public CVAPEnvironment Environment { get; private set; } = CVAPEnvironment.production;
    public Mediator DefaultMediator { get; private set; }
    public bool DevelopmentModeEnabled { get; private set; }
    public bool NetworksTestModeEnabled { get; private set; }
    public bool TelkEnabled { get; private set; }
    public bool AdaptiveBannerRotateEnabled { get; private set; }
    public bool BannerHiddenLoadEnabled { get; private set; }
    public bool ContinueLoadingI12Enabled { get; private set; }
    /// <summary>
    /// Null until Initialize has run, despite the type. A start that brings a context of its own
    /// replaces it.
    /// </summary>
    public CvadeContext cvadeContext { get; private set; } = null!;

    public bool IsStarted => adsRunner?.Started ?? false;
    /// <summary>
    /// Without a runner, that is before Initialize and after Dispose, the manager counts as paused.
    /// </summary>
    public bool IsPaused => adsRunner?.Paused ?? true;

    public static void SetTestMode(bool on) => TestMode = on;

    /// <summary>The living manager, or a new one on an object of its own.</summary>
    public static CVADEManager Provide()
    {
        if (Instance is { } living) return living;
        var made = new SceneObject(nameof(CVADEManager)).Add<CVADEManager>();
        // Within a scene that is being built it would not wake before all of that exists.
        if (Instance == null) made.Initialize();
        return made;
    }

    public void InitializeSDKWithCvadeContext(int clientID, string? appID, CvadeContext? context)
    {
        if (string.IsNullOrEmpty(appID))
        {
            Logger.Error("Empty appID passed.");
            return;
        }
        // Set only after the check, so an empty appID leaves the earlier one in place.
        AppID = appID;
        InitializeSDKWithCvadeContext(clientID, context);
    }

    /// <summary>Each start begins without slots.</summary>
    public void InitializeSDKWithCvadeContext(int clientID, CvadeContext? context)
    {
        // Both ids are checked before the return, so a refused start reports on both at once. A
        // clientID has to be 1 or more.
        var error = string.IsNullOrEmpty(AppID) ? "Empty appID" : "";
        if (clientID <= 0) error += $"{(error == "" ? "I" : " and i")}not valid clientId: {clientID}";
        if (error != "")
        {
            Logger.Error("InitializeSDKWithCvadeContext error: " + error);
            IsInitialized = false;
            OnSDKInitialized?.Invoke(SDK.unknown, error);
            return;
        }
        // The runner is null after Dispose, and then the start ends here.
        if (adsRunner == null || adClientConfigOptions == null) return;
        cvadeContext = context ?? cvadeContext;
        ClientID = clientID;
        // Start is handed this options object, so the current settings have to be in it first.
        PassOptions();
        // The handlers may still be attached from an earlier start. Without this step a second
        // start would relay each event twice.
        StopListening();
        // Has to come before Start, so that a report made during the start is heard.
        Listen();
        // Sent even if no setter was called, so the runner also gets the defaults, such as
        // production.
        adsRunner.SetEnvironment(Environment);
        adsRunner.SetDefaultMediator(DefaultMediator);
        DestroyAllSlots();
        adsRunner.Start(context, AppID, ClientID, adClientConfigOptions);
    }

    /// <summary>
    /// Not checked until a start.
    /// </summary>
    public void SetAppID(string? appID) => AppID = appID;

    public void SetClientID(int clientID) => ClientID = clientID;

    /// <summary>
    /// A runner that exists gets the value at once; otherwise it waits in the property for the
    /// start.
    /// </summary>
    public void SetEnvironment(CVAPEnvironment environment)
    {
        Environment = environment;
        adsRunner?.SetEnvironment(environment);
    }

    public void SetDefaultMediator(Mediator mediator)
    {
        DefaultMediator = mediator;
        adsRunner?.SetDefaultMediator(mediator);
    }

    public void SetDevelopmentModeEnabled(bool on) => Change(() => DevelopmentModeEnabled = on);
    public void SetAdaptiveBannerRotateEnabled(bool on) => Change(() => AdaptiveBannerRotateEnabled = on);
    public void SetBannerHiddenLoadEnabled(bool on) => Change(() => BannerHiddenLoadEnabled = on);
    public void SetContinueLoadingI12Enabled(bool on) => Change(() => ContinueLoadingI12Enabled = on);
    public void SetNetworksTestModeEnabled(bool on) => Change(() => NetworksTestModeEnabled = on);
    public void SetTelkEnabled(bool on) => Change(() => TelkEnabled = on);

    public string GetSDKVersion() => WrapperVersion;
    public AdImpressionDetails? GetLastBannerImpressionDetails() => adsRunner?.GetLastBannerImpressionDetails();
    public AdImpressionDetails? GetLastFullScreenImpressionDetails() => adsRunner?.GetLastFullScreenImpressionDetails();

    /// <summary>
    /// Ignored until the network has reported that it is ready, and not remembered: a pause asked
    /// for too early has to be repeated.
    /// </summary>
    public void Pause()
    {
        if (IsInitialized) adsRunner?.Pause();
    }

    public void Resume()
    {
        if (IsInitialized) adsRunner?.Resume();
    }

    public bool CanRequestTrackingAuthorization() => NativeInterface.Network.CanRequestTrackingAuthorization();
    public void RequestTrackingAuthorization() => NativeInterface.Network.RequestTrackingAuthorization();
    public ulong TrackingAuthorizationStatus() => NativeInterface.Network.TrackingAuthorizationStatus();

    /// <summary>No session can be started afterwards. The slots stay.</summary>
    public void Dispose()
    {
        Logger.Info("CVADEManager::Dispose()");
        // Cleared before the runner is disposed, so nothing it reports meanwhile reaches the
        // listeners of these two events.
        OnSDKInitialized = null;
        OnRequestIDFATrackingAuthorizationCompletion = null;
        adsRunner?.Dispose();
        // From here on a start returns early, and Pause and Resume do nothing.
        adsRunner = null;
    }

    protected override void Created()
    {
        // A second manager removes itself and leaves instance and the shared slots to the living
        // one.
        if (instance.Alive() is { } living && living != this)
        {
            Object.Destroy();
            Engine.Log(LogKind.Warning, "Another instance of CVADEManager already exists. Destroying this object");
            return;
        }
        // False when Provide or Instance has already initialized this object. Doing it again would
        // replace its runner, options and context.
        if (instance != this) Initialize();
        Object.KeepAcrossScenes();
    }

    protected override void Destroyed()
    {
        // A duplicate that removed itself must not clear the static slot tables, which the living
        // manager uses.
        if (instance != this) return;
        StopListening();
        DestroyAllSlots();
    }

    void Initialize()
    {
        instance = this;
        cvadeContext = new();
        adClientConfigOptions = new();
        adsRunner = new();
    }

    /// <summary>
    /// The property has to change before PassOptions copies it; the other order would hand over the
    /// old value.
    /// </summary>
    void Change(Action option)
    {
        option();
        PassOptions();
    }

    void PassOptions()
    {
        // Before Initialize there is no options object. The values wait in the properties until
        // the start copies them.
        if (adClientConfigOptions is not { } options) return;
        options.DevelopmentModeEnabled = DevelopmentModeEnabled;
        options.AdaptiveBannerRotateEnabled = AdaptiveBannerRotateEnabled;
        options.BannerHiddenLoadEnabled = BannerHiddenLoadEnabled;
        options.ContinueLoadingI12Enabled = ContinueLoadingI12Enabled;
        options.NetworksTestModeEnabled = NetworksTestModeEnabled;
        options.TelkEnabled = TelkEnabled;
    }

    /// <summary>
    /// These events are static and hold on to the manager until StopListening. Whatever is added
    /// here has to be removed there.
    /// </summary>
    void Listen()
    {
        MediatorSdkInitializationFinished += RelayInitialization;
        RequestIDFATrackingAuthorizationCompletion += RelayAuthorization;
        DidTrackImpression += RelayImpression;
        MakeTrackCall += RelayTrackCall;
        Credit.CreditAvailable += CreditAvailable;
    }

    /// <summary>
    /// Removing a handler that is not attached does nothing, so this may run before the first
    /// Listen.
    /// </summary>
    void StopListening()
    {
        MediatorSdkInitializationFinished -= RelayInitialization;
        RequestIDFATrackingAuthorizationCompletion -= RelayAuthorization;
        DidTrackImpression -= RelayImpression;
        MakeTrackCall -= RelayTrackCall;
        Credit.CreditAvailable -= CreditAvailable;
    }

    void RelayInitialization(SDK sdk, string message)
    {
        // Set before the event, so a listener can already call Pause or Resume.
        IsInitialized = true;
        OnSDKInitialized?.Invoke(sdk, message);
    }

    void RelayAuthorization(string message)
    {
        // NumberStyles.None takes plain digits alone: "3" becomes 3, while "-1", " 3" and an empty
        // text are dropped without an event.
        if (ulong.TryParse(message, NumberStyles.None, CultureInfo.InvariantCulture, out var status))
            OnRequestIDFATrackingAuthorizationCompletion?.Invoke(status);
    }

    void RelayImpression(string impressionDataJSON, string source) =>
        OnDidTrackImpression?.Invoke(impressionDataJSON, source);

    /// <summary>
    /// All eight values are strings, so a swapped pair would still compile: keep the order that
    /// TrackContext takes.
    /// </summary>
    void RelayTrackCall(
        string? counter, string? realm, string? sector, string? clazz,
        string? family, string? variety, string? value, string? milestone) =>
        OnMakeTrackCall?.Invoke(new(counter, realm, sector, clazz, family, variety, value, milestone));
}
