using Corvane.Analytics;

namespace Pictaro.App;

/// <summary>Makes, holds and takes down the managers. A restart of the game makes a new one.</summary>
public sealed class GameClasses
{
    readonly Dictionary<Type, object> managers = [];
    readonly TaskCompletionSource<bool> acquiredSession = new(), playerBlobLoaded = new(), blobsLoaded = new();

    /// <summary>Ends when there is a session.</summary>
    public Task<bool> AcquiredSession => acquiredSession.Task;

    /// <summary>Ends when the player's record is there; cancelled when the records cannot be loaded.</summary>
    public Task<bool> PlayerBlobLoaded => playerBlobLoaded.Task;
    public Task<bool> BlobsLoaded => blobsLoaded.Task;

    /// <summary>Set by the loading flow when everything is initialised.</summary>
    public bool isInitializationDone { get; set; }

    /// <summary>0 to 100, as the loading screen shows it.</summary>
    public float LoadingPercentage { get; set; }

    internal T? Find<T>() where T : class => managers.GetValueOrDefault(typeof(T)) as T;

    internal void ConstructGame()
    {
        AssetManifest.ReadAhead();
        Make(Managers.BeforePackages);
    }

    internal void OnAppStartedGame()
    {
        SessionManager.Instance.LogPerformanceMetricFirstClick();
        Whereabouts.Watch();
        Make(Managers.WithPackages);
        var cvk = Game.Cvk;
        var strings = cvk.Localization.Translator!.ReloadStrings();
        if (!strings.IsSuccessful) Log<GameClasses>.Error("Error loading translation strings: " + strings.ErrorInfo);
    }

    /// <summary>Signs the player in, behind the loading screen.</summary>
    internal void Begin()
    {
        Belongings.TakeOver();
        var cvk = Game.Cvk;
        cvk.ServiceClient.Renew = cvk.Authentication.Flow.RenewSession;
        cvk.ServiceClient.SessionExpired += (_, _) => Restart();
        cvk.ServiceClient.AccountDeleted += (_, _) => StartAnew();
        RegionalAgeGateManager.Instance.OnRegionalAgeGateSuccess += EnableInstallAttribution;
        cvk.Net.NetStatus.StartPeriodicCheck();
        cvk.ServiceClient.WaitForReady().CallbackOrLogErrors(
            Log<GameClasses>.Instance, "Faulted while waiting for services available.",
            _ => AuthenticationAcquiredSession());
        CvTrackManager.Instance.LogCounter("session", 1, "login", "loading_start", "session_start");
        AuthenticationUtil.TellOfGivenUpAccounts();
        if (AuthenticationUtil.IsLoggedOut)
            AuthenticationUtil.ShowLogin();
        else
            GameStateManager.Instance.Add<GameStateLoadingScreen, GameStateLoadingScreenContext>(
                new() { LoginTask = AuthenticationUtil.Instance.SignIn() });
        FileCache.Init();
    }

    /// <summary>Until the player is known to be old enough, attribution only collects.</summary>
    public void EnableInstallAttribution() => Game.Cvk.UserAcquisition.Tracker.Enable();

    void AuthenticationAcquiredSession()
    {
        acquiredSession.TrySetResult(true);
        Game.Cvk.Analytics.AnalyticsService.SetGamePhase(GamePhase.InGame);
        Game.Cvk.Analytics.AnalyticsService.OnStartInteractive();
        Game.Cvk.CvTrack.Core.OnStartInteractive();
        CrashReporterWrapper.SetUser(LambdaService.PlayerId.ToString());
        SupportDeskUtil.SetUser(LambdaService.PlayerId.ToString());
        SupportDeskUtil.SetLanguage(LocaleCode);
        LocalNotificationManager.Instance.Receive(LambdaService.PlayerId);
        WaitForRecords(BlobManager.InitAllBlobs());
    }

    /// <summary>
    /// Opens the two gates of the records when they are loaded. When they cannot be, the gates are cancelled, and the
    /// start has failed.
    /// </summary>
    internal void WaitForRecords(Task load) => load.Callback(ended =>
    {
        foreach (var gate in (ReadOnlySpan<TaskCompletionSource<bool>>)[playerBlobLoaded, blobsLoaded])
        {
            if (ended.IsCompletedSuccessfully) gate.TrySetResult(true);
            else gate.TrySetCanceled();
        }
        if (ended.Exception is { } error) Log<GameClasses>.Error(error, "Task '{0}' has faulted.", "init_all_blobs");
    });

    internal void DisposeGame()
    {
        foreach (var place in Managers.BeforePackages.Concat(Managers.WithPackages).OrderBy(place => place.Disposed))
        {
            if (managers.GetValueOrDefault(place.Type) is IDisposable disposable
                && place.Disposed != ManagerPlace.Never)
                Guard(disposable.Dispose);
        }
    }

    void Make(ManagerPlace[] places)
    {
        foreach (var place in places) managers.Add(place.Type, place.Make());
    }

    static void StartAnew()
    {
        Log<GameClasses>.Error("Account deleted. Restarting new game");
        Game.Cvk.Authentication.Flow.Logout().Callback(
            _ => ComplianceManager.Instance.DeleteLocalDataAndReloadGame());
    }

    /// <summary>
    /// While the game loads, only after a pause: a session that is refused as soon as it is there would start the game
    /// for ever.
    /// </summary>
    static void Restart()
    {
        Log<GameClasses>.Error("Session expired. Restarting game");
        if (!AuthenticationUtil.HasAccount)
            AuthenticationUtil.AskForNewPassword();
        else if (GameStateManager.Instance.CurrentState() is GameStateLoadingScreen { ViewController: { } loading })
            loading.TryAgain();
        else Bootstrap.Reload();
    }

    /// <summary>One manager that fails must not keep the others from leaving their events.</summary>
    static void Guard(Action dispose)
    {
        try
        {
            dispose();
        }
        catch (Exception e)
        {
            Log<GameClasses>.Error(e, "A manager could not be taken down.");
        }
    }
}
