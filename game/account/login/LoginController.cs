using SignInResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Account.LoginErrorInfo>;

namespace Pictaro.Account;

/// <summary>
/// Usually somebody is signed in already when the choice is shown, and it is only about connecting the account.
/// </summary>
public sealed class LoginController : BaseController<LoginModel, LoginScreen>
{
    const string Greeted = "guest_login";

    /// <summary>Whoever gets no tutorials needs no explanation here either.</summary>
    static bool IsKnown => FTUEManager.Instance is var tutorials
        && (!tutorials.IsFTUEOVRAActive
            || (tutorials.CheckFTUECompleted(Greeted) && tutorials.CheckFTUECompleted("intro_ftue")));

    static AuthenticationFlowBase Flow => Game.Cvk.Authentication.Flow;

    public LoginController(LoginModel model, LoginScreen view) : base(model, view)
    {
        Game.Cvk.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen);
        view.Init(model.screenVariant);
        view.Greeting.Active = !IsKnown;
        if (!IsKnown) CvTrackManager.Instance.LogCounter("tutorial", 1, "step_1", "welcome_login", "start");
        // On a family's computer that may be somebody else.
        if (AuthenticationUtil.IsAnonymousAccount && FriendManager.OwnName != "")
            view.Owner.Text = Texts.T("login_guest_owner", GuestGamesPopup.Owner);
        view.Guest.OnPointerUpEvent.AddListener(PressButtonAnonymous);
        view.Connect.OnPointerUpEvent.AddListener(PressButtonFacebook);
        view.appleSignInButton.OnPointerUpEvent.AddListener(PressButtonApple);
    }

    void PressButtonAnonymous()
    {
        if (Flow.Account is null)
        {
            TransitionToLoading(HandleButtonPressedAnonymous);
            return;
        }
        if (!IsKnown)
        {
            Confirm().LogIfAnyErrors(Log<LoginController>.Instance, "guest_login");
            return;
        }
        GameStateManager.Home(checkForPopups: true);
    }

    async Task Confirm()
    {
        view.Greeting.Active = false;
        var (cancelled, answer) = await PopupManager.Instance.ShowAndWait("guest_login_ftue");
        if (disposed) return;
        view.Greeting.Active = true;
        if (cancelled) return;
        var connects = answer is [true, ..];
        if (connects) PressButtonFacebook();
        else GameStateManager.Home(checkForPopups: true);
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_3", "page_1", "view",
            connects ? "fb_login" : "guest_login");
        PlayerManager.Instance.SetFTUECompleted(Greeted);
    }

    /// <summary>
    /// The account that was here comes first. Only when it is refused for good, and no sign-on token leads back to it,
    /// does a new one take its place.
    /// </summary>
    static async Task<SignInResult> HandleButtonPressedAnonymous()
    {
        Game.Cvk.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen, null);
        var known = await Flow.Login(true);
        if (known.IsSuccessful || known.ErrorValue!.LoginError != LoginError.InvalidAuthToken) return known;
        return AuthenticationUtil.HasRecoveryScreenToShow
            ? await AuthenticationUtil.OnFrictionlessRecoverCallback(() => Flow.LoginNew(true))
            : await Flow.LoginNew(true);
    }

    static void PressButtonFacebook()
    {
        if (Flow.Account is null)
        {
            HandleButtonPressedFacebook();
            return;
        }
        const TrackAuthenticationPromptSource source = TrackAuthenticationPromptSource.TitleScreen;
        AuthenticationUtil.Instance.Connect(source, conflict: ShowRecovery, connected: () =>
        {
            GameStateManager.Home(checkForPopups: true);
            UpdatePlayerNameOnFacebookLogin().LogIfAnyErrors(Log<LoginController>.Instance, "social_name");
        });
    }

    /// <summary>Nobody is signed in whose account could be connected: the network's login says who plays.</summary>
    static void HandleButtonPressedFacebook()
    {
        Game.Cvk.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen,
            AuthenticationMethod.Facebook);
        AuthenticationUtil.ForgetIdentity();
        TransitionToLoading(AuthenticationUtil.SignInWithFacebook);
    }

    static void PressButtonApple() => AuthenticationUtil.Instance.AttachOrHandleConflictFlow(
        AuthenticationMethod.SignInWithApple, TrackAuthenticationPromptSource.TitleScreen,
        () => GameStateManager.Home(checkForPopups: true), onConflict: ShowRecovery)
        .LogIfAnyErrors(Log<LoginController>.Instance, "attach_login");

    static void ShowRecovery() => GameStateManager.Instance.Add<GameStateRecoveryScreen, GameStateContextBase>(new());

    static async Task UpdatePlayerNameOnFacebookLogin()
    {
        var hasName = PlayerManager.Instance.ChosenName != "";
        var me = await FriendManager.Instance.GetMySnIdUserInfo();
        if (hasName && me != null) await PlayerManager.Instance.TakeNameOf(me);
    }

    /// <summary>
    /// The loading screen is there before the login begins, so that even one that ends at once reaches it.
    /// </summary>
    static void TransitionToLoading(Func<Task<SignInResult>> login)
    {
        var ended = new TaskCompletionSource<SignInResult>();
        GameStateManager.Instance.Add<GameStateLoadingScreen, GameStateLoadingScreenContext>(
            new() { LoginTask = ended.Task });
        NetworkManager.Instance.AskUntilAnswered(login, IsAnswered).Callback(task => ended.MarshalResults(task));
    }

    static bool IsAnswered(SignInResult result) =>
        result.PeekSuccessful || result.ErrorValue?.LoginError != LoginError.NoConnection;
}
