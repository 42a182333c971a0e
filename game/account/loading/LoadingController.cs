using System.Diagnostics;

namespace Pictaro.Account;

/// <summary>Gets the game ready when everything has come, and begins anew when something has not.</summary>
public sealed class LoadingController : BaseController<LoadingModel, LoadingScreen>
{
    /// <summary>Seconds. The first pause is long enough to read why.</summary>
    const double ShortestPause = 2, LongestPause = 30;
    const int MostRefusals = 3;
    const int MillisecondsPerFrame = 4;

    /// <summary>Starts in a row that have failed.</summary>
    static int failures;

    /// <summary>Before this start the player had chosen how to be signed in. He is not asked again.</summary>
    static bool hadChosen;

    readonly WebClientBase web = Game.Cvk.Net.WebClient;
    bool isTryingAgain, isDiskFull;

    public LoadingController(LoadingModel model, LoadingScreen view) : base(model, view)
    {
        web.OnError += LookForFullDisk;
        ShowPlayer().LogIfAnyErrors(Log<LoadingController>.Instance, "show_player");
        Load().LogIfAnyErrors(Log<LoadingController>.Instance, "load_game");
    }

    /// <summary>The player has chosen how to be signed in.</summary>
    public static bool HasChosen => hadChosen || IsAboveLogin;

    /// <summary>He has just done so, and can go back there.</summary>
    static bool IsAboveLogin => GameStateManager.Instance.Contains<LoginState>();

    protected override void Dispose(bool disposing) => web.OnError -= LookForFullDisk;

    /// <summary>Why the player is asked again how he wants to be signed in.</summary>
    static void Explain(string key) =>
        AuthenticationUtil.OpenGenericLoginFailure(T(key), AuthenticationMethod.CorvaneSso);

    /// <summary>The back end answers, and has no room even for a new session.</summary>
    void LookForFullDisk(object? sender, WebRequestEventArgs e) =>
        isDiskFull |= e.Result?.Response?.GetHeader("ERROR-CATEGORY") == "service.diskFull";

    async Task ShowPlayer()
    {
        await Game.Cvk.ServiceClient.WaitForReady();
        if (!disposed) view.DisplayPlayerId(LambdaService.PlayerId);
    }

    async Task Load() => HandleLoadingEvent(await model.LoadingEvent);

    public void HandleLoadingEvent(LoadingEvent outcome)
    {
        if (disposed || isTryingAgain) return;
        SessionManager.Instance.LogPerformanceMetricLobby();
        switch (outcome)
        {
            case LoadingEvent.Successful:
                DelayRoutineManager.Instance.StartRoutine(Begin());
                break;
            case LoadingEvent.Canceled when IsAboveLogin:
                GameStateManager.Instance.PopUntil<LoginState>();
                break;
            case LoadingEvent.Failed when IsAboveLogin && Game.Cvk.Authentication.Flow.Account is null:
                GameStateManager.Instance.PopUntil<LoginState>();
                Explain(isDiskFull ? "Disk_Full" : "Player_Action_Failed");
                break;
            case LoadingEvent.AccountNotFound:
                Log<LoadingController>.Error("Account deleted. Restarting game with new session");
                ComplianceManager.Instance.DeleteLocalData();
                TryAgain(T("Loading_Account_Deleted"));
                break;
            case LoadingEvent.SignedOut:
                AuthenticationUtil.AskForNewPassword();
                break;
            case LoadingEvent.Refused when failures >= MostRefusals:
                LoginState.Show("");
                Explain("Recover_Failure");
                break;
            case LoadingEvent.ComplianceBlocked:
                view.SetErrorMessage("Unexpected Loading Event");
                break;
            default:
                Log<LoadingController>.Error("The game could not be loaded. {0}", model.Failure);
                TryAgain();
                break;
        }
    }

    /// <summary>Over several frames: in a program that has just been started every step takes its time.</summary>
    IEnumerator<object?> Begin()
    {
        var frame = Stopwatch.StartNew();
        foreach (var step in StartUpSteps.All)
        {
            if (frame.ElapsedMilliseconds >= MillisecondsPerFrame)
            {
                yield return null;
                frame.Restart();
            }
            if (disposed || isTryingAgain) yield break;
            try
            {
                step();
            }
            catch (Exception e)
            {
                Log<LoadingController>.Error(e, "The game could not be made ready.");
                TryAgain();
                yield break;
            }
        }
        Game.Instance.isInitializationDone = true;
        UpdateManager.Instance.OnUpdate -= AuthenticationUtil.Instance.CheckForTransition;
        UpdateManager.Instance.OnUpdate += AuthenticationUtil.Instance.CheckForTransition;
    }

    /// <summary>The game begins anew as the player who has just signed in.</summary>
    public static void BeginAsChosen()
    {
        hadChosen = true;
        Bootstrap.Reload();
    }

    /// <summary>The loading screen has led on.</summary>
    public static void Succeed()
    {
        failures = 0;
        hadChosen = false;
    }

    /// <summary>
    /// Says why, and starts the whole game anew: soon at first, and then after longer and longer pauses.
    /// </summary>
    public void TryAgain(string? reason = null)
    {
        if (isTryingAgain) return;
        isTryingAgain = true;
        hadChosen = HasChosen;
        Game.Instance.isInitializationDone = false;
        view.SetErrorMessage(reason ?? T(isDiskFull ? "Disk_Full" : "Loading_Error"));
        var pause = Math.Min(LongestPause, ShortestPause * Math.Pow(2, failures++));
        DelayRoutineManager.Instance.DoAfterDelay((float)pause, () =>
        {
            if (NetworkManager.Instance.IsInternetAvailable) Bootstrap.Reload();
            else NetworkManager.Instance.AddPostInternetRestoredCallback(Reload);
        });
    }

    public static void HandleErrorButtonPressed() => Bootstrap.Reload();

    /// <summary>Forgets the settings of this profile, and its account.</summary>
    public static void HandleHardResetButtonPressed()
    {
        Game.Cvk.Preferences.DeleteAll();
        Game.Cvk.Preferences.Save();
        Bootstrap.Reload();
    }

    static void Reload(object?[]? restoreData) => Bootstrap.Reload();
}
