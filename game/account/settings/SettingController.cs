/*
 * Fills the settings screen with its groups of lines and answers their clicks. The constructor
 * adds account, game and help in the order they are seen, then the footer; each line gets its
 * starting value once and a callback. Callbacks pass the work to managers or to Links and count
 * the click. Visiting the data-sale portal sets a flag, and leaving by the back button then
 * reloads that choice.
 */
namespace Pictaro.Account;

public sealed class GameStateSetting : GameState<GameStateContextBase, SettingScreen, SettingController>
{
    protected override SettingController Control(SettingScreen view) => new(new(), view);
}

public sealed class SettingModel : ModelBase;

/// <summary>Fills the settings. When the account changes, they are built anew.</summary>
public sealed class SettingController : BaseController<SettingModel, SettingScreen>
{
    /// <summary>
    /// Remembers between two clicks that the player went to the portal, where his choice may have
    /// changed.
    /// </summary>
    bool isCCPAButtonClicked;

    static CvTrackManager Track => CvTrackManager.Instance;

    public SettingController(SettingModel model, SettingScreen view) : base(model, view)
    {
        view.Back.OnPointerUpEvent.AddListener(OnBackButtonClick);
        using (Scene.Build())
        {
            // The order of these calls is the order on the screen, since each group is appended to
            // the list and takes the lines that follow it.
            AddAccount();
            AddGame();
            AddHelp();
        }
        // Comes last because it is appended to the same list, below the final card.
        view.AddFooter(T("text_SettingsPage_BuildOn", GameConstants.CurrentAppVersion, GameConstants.Version));
        Game.Cvk.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.SettingsPage);
        view.InitializeAdSection();
    }

    public static void OnFaqLinkClick() => Links.AfterTap(SupportDeskUtil.ShowFAQs);

    void AddAccount()
    {
        // Only Facebook earns the tick. The label comes from LoginKey, which also says Logged_In
        // for an Apple sign-in, so that text can stand beside an arrow.
        var isConnected = AuthenticationUtil.IsFacebookLoggedIn;
        view.AddGroup("Account");
        view.AddLink("Account", "icon-person", "Account", GameStateManager.GoToAccountScreen);
        // When Facebook is already connected, this click opens the disconnect popup, and
        // GoToSettingScreen goes unused.
        view.AddLink("Connect", "icon-connect", AccountButtons.LoginKey,
            () => AccountButtons.OnFacebookButtonClick(GameStateManager.GoToSettingScreen), hasTick: isConnected);
        // AddLink returns the line, which is switched off here while its click stays wired.
        view.AddLink("appleSignInButton", "icon-connect", "Login_With",
            () => AccountButtons.OnAppleButtonClick(GameStateManager.GoToSettingScreen)).Active = false;
        view.AddLink("LogOut", "icon-leave", "Log_Out", () => PopupManager.Instance.Show("allLogout"));
    }

    void AddGame()
    {
        var sound = VFXManager.Instance;
        view.AddGroup("Settings_Game");
        // The starting position is read once. Later changes travel only from the switch to the
        // manager, so a change made elsewhere would not move the switch.
        view.AddSwitch("AutoStart", "icon-play", "Settings_Auto_Start", PlayerManager.Instance.IsAutoStartEnabledByUX,
            OnAutoStartToggleClicked);
        view.AddSwitch("Sounds", "icon-sound", "Settings_Sounds", sound.AreSoundsEnabled(), OnAudioToggleClicked);
        view.AddSwitch("Music", "icon-music", "Settings_Music", sound.IsMusicEnabled(), OnMusicToggleClicked);
    }

    void AddHelp()
    {
        view.AddGroup("Settings_Help_Heading");
        view.AddLink("Help", "icon-help", "Settings_Help", GoToHelpScreen);
        view.AddLink("Follow", "icon-people", "Settings_Follow", OpenFacebookPage);
        view.AddLink("Terms", "icon-document", "Settings_Terms", Links.OnTermsOfServiceClicked);
        view.AddLink("Privacy", "icon-shield", "Settings_Privacy", Links.OnPrivacyPolicyClicked);
        view.AddLink("MyData", "icon-copy", "Settings_My_Data",
            () => PopupManager.Instance.Show("GDPRPersonalDataRequest"));
        // With the feature off the state is not even read. NotInCa gives no line at all; OptedOut
        // gets its own label, and any other state counts as opted in.
        if (GameConstants.FeatureCCPAEnabled && ComplianceManager.CCPAState is not CCPAStatus.NotInCa and var state)
            view.AddLink("DataSale", "icon-lock", state == CCPAStatus.OptedOut ? "CCPA_OptedOut" : "CCPA_OptedIn",
                OnCCPAButtonClicked);
        view.AddLink("DeleteAccount", "icon-clear", "Settings_Delete_Account", OnGDPRDeleteClicked);
    }

    static void OnAutoStartToggleClicked(bool isOn)
    {
        AutoStartManager.Instance.OnAutoStartUXToggleClicked(isOn);
        Track.LogCounter(Stats.Settings, 1, "auto_start", "edit", isOn ? "enable" : "disable");
    }

    /// <summary>
    /// The counter receives True or False here and for music, but enable or disable for the
    /// automatic start. Reports that join them have to know both forms.
    /// </summary>
    static void OnAudioToggleClicked(bool isOn)
    {
        VFXManager.Instance.ToggleSounds(isOn);
        Track.LogCounter(Stats.Session, 1, "enable_sound", "edit", isOn.ToString());
    }

    static void OnMusicToggleClicked(bool isOn)
    {
        VFXManager.Instance.ToggleMusic(isOn);
        // There is none yet if the game was started without.
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu);
        Track.LogCounter(Stats.Session, 1, "enable_music", "edit", isOn.ToString());
    }

    static void GoToHelpScreen()
    {
        SupportDeskUtil.ShowFAQs();
        Track.LogCounter(Stats.Settings, 1, "help_support", "view");
    }

    static void OpenFacebookPage()
    {
        Engine.OpenAddress(GameConstants.SocialPageUrl);
        Track.LogCounter(Stats.Settings, 1, "follow_us", "click");
    }

    /// <summary>
    /// Counting and opening both wait for the tap sound, or happen at once when sounds are off.
    /// </summary>
    static void OnGDPRDeleteClicked() => Links.AfterTap(() =>
    {
        Track.LogCounter(Stats.Settings, 1, "delete_account", "click");
        ComplianceManager.Instance.OpenGDPRAccountDeleteUrl();
    });

    void OnCCPAButtonClicked()
    {
        // Set before the portal is opened, so that the back button finds it whatever becomes of
        // the call.
        isCCPAButtonClicked = true;
        ComplianceManager.Instance.OpenCCPAPrivacyPortalAsync();
    }

    void OnBackButtonClick()
    {
        // The reload is started but not awaited, so the screen closes at once. Without a visit to
        // the portal no request is made.
        if (isCCPAButtonClicked) LoadCCPAOVRAData();
        isCCPAButtonClicked = false;
        GameStateManager.Instance.Pop();
    }

    /// <summary>What the player has chosen in the browser comes as the variant of an experiment.</summary>
    static void LoadCCPAOVRAData()
    {
        var experiments = OvraManager.Instance;
        // UseResult is passed as the callback of the load, so that GameManager gets the variant
        // fetched now and not an earlier one. Errors go to the log, as nobody waits for the task.
        experiments.LoadExperimentVariantsAsync(
            () => experiments.UseResult(OVRAExperimentName.CCPA_EXPERIMENT, GameManager.OnCCPAExperimentLoaded),
            OVRALoadType.CCPA)
            .LogIfAnyErrors(Log<SettingController>.Instance, "LoadCCPAOVRAData");
    }
}
