namespace Pictaro.Account;

public enum CCPAStatus { NotInCa, InCaNoStatus, OptedIn, OptedOut }

/// <summary>
/// Keeps the game in line with what the player has accepted, and with what he has asked for about his data.
/// </summary>
public sealed partial class ComplianceManager : IDisposable
{
    public const string CCPA_OptedOut = "OptedOut", CCPA_OptedIn = "OptedIn", CCPA_InCaNoStatus = "InCaNoStatus";
    public const string GDPRStateKey = "gdpr";

    const string Welcome = "GDPRWelcome", WelcomeBack = "GDPRWelcomeBack";
    const string Blocked = "GDPRAccountBlocked", Suspended = "GDPRAccountSuspended";

    /// <summary>
    /// Seconds between two looks at a status that keeps the player out. He may be changing it in the browser.
    /// </summary>
    public const float BlockedPause = 5;

    static readonly string[] questions =
        [Welcome, WelcomeBack, RegionalAgeGateManager.Question, RegionalAgeGateManager.Blocked];

    bool isChecked;

    public ComplianceManager() => Engine.FocusChanged += OnFocusChanged;

    public static ComplianceManager Instance => Game.Get<ComplianceManager>();

    public ComplianceStateV2? ComplianceState { get; private set; }

    /// <summary>
    /// Of the terms and the privacy policy that hold now. Nobody gets past them because a setting is missing.
    /// </summary>
    public int TOSPP_Version { get; private set; } = 1;
    public bool gdprBlocked { get; private set; }
    public bool IsCCPAOptedOut { get; private set; }

    /// <summary>The terms are accepted, or need not be.</summary>
    public bool HasConsent { get; private set; }

    /// <summary>The loading screen stays while this holds.</summary>
    public bool IsInTheWay => !isChecked || gdprBlocked || !HasConsent || IsAsking;

    public static bool IsAsking => questions.Any(PopupManager.Instance.IsPopUpActive);

    public static CCPAStatus CCPAState => PlayerManager.Instance.CCPAStatus switch
    {
        CCPA_InCaNoStatus => CCPAStatus.InCaNoStatus,
        CCPA_OptedIn => CCPAStatus.OptedIn,
        CCPA_OptedOut => CCPAStatus.OptedOut,
        _ => CCPAStatus.NotInCa,
    };

    public static bool CanDisplayGDPRModal() => true;

    public void LoadOVRAData()
    {
        var experiments = OvraManager.Instance;
        experiments.UseVariables(OVRAExperimentName.NEW_PX_COMPLIANCE,
            variables => TOSPP_Version = variables.Number("tosppVersion", TOSPP_Version));
        experiments.UseResult(OVRAExperimentName.CCPA_EXPERIMENT, GameManager.OnCCPAExperimentLoaded);
    }

    public void SetCCPAOptOutFlag(string? status) => IsCCPAOptedOut = status == CCPA_OptedOut;

    /// <summary>Asks for the terms, once for each version, and after them for the age.</summary>
    public async Task AskForConsent()
    {
        while (!OvraManager.Instance.isFirstOvraCallDone) await DelayRoutineManager.Instance.Delay(0.05f);
        var accepted = Math.Max(0, PlayerManager.Instance.TOSPPVersion);
        if (accepted < TOSPP_Version) await PopupManager.Instance.ShowAndWait(accepted > 0 ? WelcomeBack : Welcome);
        if (!NetworkManager.Instance.IsInternetAvailable) await NetworkManager.Instance.WaitForInternet();
        HasConsent = true;
        RegionalAgeGateManager.Instance.ShowAgeGateIfApplicable();
    }

    public async Task Init()
    {
        try
        {
            await ReadStatus();
            CheckGDPR();
            isChecked = true;
            await WaitWhileBlocked();
        }
        catch (Exception e)
        {
            isChecked = true;
            Engine.Log(LogKind.Error, "Failed to initialize Compliance due to exception: " + e);
        }
    }

    /// <summary>Goes by the stored status, so that an account stays blocked when the server does not answer.</summary>
    public bool CheckGDPR()
    {
        if (!GameConstants.FeatureGDPREnabled) return false;
        gdprBlocked = false;
        CloseStatus();
        switch (Engine.Prefs.GetString(GDPRStateKey, ""))
        {
            case ComplianceStateV2.Deleted:
                Log<ComplianceManager>.Error(
                    "Compliance: Account has been Deleted, wiping player prefs and reloading as new player.");
                DeleteLocalDataAndReloadGame();
                break;
            case ComplianceStateV2.DeletePending:
                Log<ComplianceManager>.Error("Compliance: Account is Pending Deletion, showing Blocked dialog.");
                Block(Blocked);
                break;
            case ComplianceStateV2.Suspended:
                Log<ComplianceManager>.Error("Compliance: Account is Suspended, showing Suspended dialog.");
                Block(Suspended);
                break;
            case ComplianceStateV2.Live:
                Game.Cvk.Notifications.Center.EnablePushNotifications();
                break;
        }
        return gdprBlocked;
    }

    /// <summary>The player is told first, also in the middle of a turn.</summary>
    public void DeleteLocalDataAndReloadGame()
    {
        DeleteLocalData();
        CloseStatus();
        if (GameStateManager.Instance.CurrentState() is GameStateLoadingScreen { ViewController: { } loading })
            loading.TryAgain(T("Loading_Account_Deleted"));
        else
            PopupManager.Instance.Show("accountDeleted");
    }

    /// <summary>
    /// The next player here must not inherit the status, the PIN or the tokens of a deleted one. What others have begun
    /// here stays.
    /// </summary>
    public void DeleteLocalData()
    {
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "delete_account", "success");
        // By now he may be signed out.
        Belongings.Forget(LocalNotificationManager.Instance.ReceiverId);
        var preferences = Game.Cvk.Preferences;
        preferences.DeleteAll();
        VFXManager.Instance.KeepSwitches();
        // Others at this computer may want to sign in.
        preferences.SetBool(AuthenticationUtil.LoggedOut, true);
        preferences.Save();
        gdprBlocked = true;
    }

    public static void FetchGDPRPinAndDisplayPopup(string? popupId)
    {
        if (popupId != null) PopupManager.Instance.Show(popupId);
    }

    public void Dispose() => Engine.FocusChanged -= OnFocusChanged;

    /// <summary>On the page the player may just have asked for what closes the game.</summary>
    void OnFocusChanged(bool isFocused)
    {
        if (isFocused && hasPageOpened && !gdprBlocked)
            LookAgain().LogIfAnyErrors(Log<ComplianceManager>.Instance, "status");
    }

    async Task LookAgain()
    {
        if (await ReadStatus() && CheckGDPR()) await WaitWhileBlocked();
    }

    /// <summary>A deleted player has no status any more.</summary>
    async Task WaitWhileBlocked()
    {
        while (gdprBlocked && Game.Cvk.ServiceClient.HasUserAuth)
        {
            await DelayRoutineManager.Instance.Delay(BlockedPause);
            if (NetworkManager.Instance.IsInternetAvailable && await ReadStatus()) CheckGDPR();
        }
    }

    /// <summary>True when the status is another than the stored one.</summary>
    async Task<bool> ReadStatus()
    {
        ComplianceState = await ComplianceStateV2.Get(Game.Cvk.ServiceClient);
        if (ComplianceState is not { Status: not ComplianceStateV2.Failed and var status }) return false;
        if (status == Engine.Prefs.GetString(GDPRStateKey, "")) return false;
        Engine.Prefs.SetString(GDPRStateKey, status);
        Engine.Prefs.Save();
        return true;
    }

    static void CloseStatus()
    {
        PopupManager.Instance.CloseActivePopup(Blocked);
        PopupManager.Instance.CloseActivePopup(Suspended);
    }

    void Block(string popupId)
    {
        FetchGDPRPinAndDisplayPopup(popupId);
        LocalNotificationManager.Instance.UnscheduleAllLocalNotifications();
        Game.Cvk.Notifications.Center.DisablePushNotifications();
        gdprBlocked = true;
    }
}
