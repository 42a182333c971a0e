using SignInResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Account.LoginErrorInfo>;

namespace Pictaro.Account;

/// <summary>Usually somebody is signed in already when the choice is shown, and it is only about connecting the account.</summary>
public sealed class LoginController : BaseController<LoginModel, LoginScreen>
{
    const string Greeted = "guest_login";

    readonly UpdateManager frames = UpdateManager.Instance;

    static bool CanConnect => Flow.LoginChannels.Any(channel => channel.AuthenticationMethod == AuthenticationMethod.Facebook);
    static bool IsKnown => FTUEManager.Instance.CheckFTUECompleted(Greeted) && FTUEManager.Instance.CheckFTUECompleted("intro_ftue");
    static AuthenticationFlowBase Flow => Game.Cvk.Authentication.Flow;

    public LoginController(LoginModel model, LoginScreen view) : base(model, view)
    {
        Game.Cvk.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen);
        view.Show(model.screenVariant, CanConnect);
        view.Greeting.Active = !IsKnown;
        if (!IsKnown) CvTrackManager.Instance.LogCounter("tutorial", 1, "step_1", "welcome_login", "start");
        view.Guest.OnPointerUpEvent.AddListener(PlayAsGuest);
        view.Connect.OnPointerUpEvent.AddListener(Connect);
        frames.OnUpdate += CheckBackKey;
    }

    protected override void Dispose(bool disposing) => frames.OnUpdate -= CheckBackKey;

    void PlayAsGuest()
    {
        if (Flow.Account is null)
        {
            TransitionToLoading(SignInAsGuest);
            return;
        }
        if (!IsKnown && CanConnect)
        {
            Confirm().LogIfAnyErrors(Log<LoginController>.Instance, "guest_login");
            return;
        }
        if (!IsKnown) FTUEManager.Instance.SetFTUECOmpleted(Greeted);
        GameStateManager.Home(checkForPopups: true);
    }

    async Task Confirm()
    {
        view.Greeting.Active = false;
        var (cancelled, answer) = await PopupManager.Instance.ShowAndWait("guest_login_ftue");
        if (disposed) return;
        if (cancelled)
        {
            view.Greeting.Active = true;
            return;
        }
        var connects = answer is [true, ..];
        if (connects) Connect();
        else GameStateManager.Home(checkForPopups: true);
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_3", "page_1", "view", connects ? "fb_login" : "guest_login");
        FTUEManager.Instance.SetFTUECOmpleted(Greeted);
    }

    /// <summary>The account that was here comes first. Only when it is refused for good does a new one take its place.</summary>
    static async Task<SignInResult> SignInAsGuest()
    {
        Game.Cvk.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen, null);
        var known = await Flow.Login(true);
        return !known.IsSuccessful && known.ErrorValue!.LoginError == LoginError.InvalidAuthToken ? await Flow.LoginNew(false) : known;
    }

    void Connect() => AuthenticationUtil.Instance.AttachOrHandleConflictFlow(
        AuthenticationMethod.Facebook, TrackAuthenticationPromptSource.TitleScreen,
        onNoConflictSuccess: () => GameStateManager.Home(checkForPopups: true),
        onConflict: () => GameStateManager.Instance.Add<GameStateRecoveryScreen, GameStateContextBase>(new()),
        onAttachTaskCancelOrFaulted: () => CvTrackManager.Instance.LogCounter("fb_connect", 1, "connect", "fail"))
        .LogIfAnyErrors(Log<LoginController>.Instance, "attach_login");

    /// <summary>The loading screen is there before the login begins, so that even one that ends at once reaches it.</summary>
    static void TransitionToLoading(Func<Task<SignInResult>> login)
    {
        var ended = new TaskCompletionSource<SignInResult>();
        GameStateManager.Instance.Add<GameStateLoadingScreen, GameStateLoadingScreenContext>(new() { LoginTask = ended.Task });
        login().Callback(task => ended.MarshalResults(task));
    }

    void CheckBackKey()
    {
        if (!Keys.BackPressed || !GameStateManager.Instance.Current<LoginState>() || PopupManager.Instance.IsAnyPopUpActive()) return;
        Keys.UseBack();
        PopupManager.Instance.Show("exitGame");
    }
}
