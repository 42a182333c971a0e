using SignInResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Account.LoginErrorInfo>;

namespace Pictaro.Account;

/// <summary>Usually somebody is signed in already when the choice is shown, and it is only about connecting the account.</summary>
public sealed class LoginController : BaseController<LoginModel, LoginScreen>
{
    readonly UpdateManager frames = UpdateManager.Instance!;

    static AuthenticationFlow Flow => Game.Cvk!.Authentication.Flow;

    public LoginController(LoginModel model, LoginScreen view) : base(model, view)
    {
        Game.Cvk!.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen);
        view.Show(model.screenVariant, canConnect: Flow.LoginChannels.Any(channel => channel.AuthenticationMethod == AuthenticationMethod.Facebook));
        view.Guest.OnPointerUpEvent.AddListener(PlayAsGuest);
        view.Connect.OnPointerUpEvent.AddListener(Connect);
        frames.OnUpdate += CheckBackKey;
    }

    protected override void Dispose(bool disposing) => frames.OnUpdate -= CheckBackKey;

    void PlayAsGuest()
    {
        if (Flow.Account is not null) GameStateManager.Home(checkForPopups: true);
        else TransitionToLoading(SignInAsGuest);
    }

    /// <summary>The account that was here comes first. Only when it is refused again does a new one take its place.</summary>
    static async Task<SignInResult> SignInAsGuest()
    {
        Game.Cvk!.Authentication.Tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.TitleScreen, null);
        var known = await Flow.Login(true);
        return known.IsSuccessful || known.ErrorValue!.LoginError == LoginError.NoConnection ? known : await Flow.LoginNew(false);
    }

    void Connect() => AuthenticationUtil.Instance!.AttachOrHandleConflictFlow(
        AuthenticationMethod.Facebook, TrackAuthenticationPromptSource.TitleScreen,
        onNoConflictSuccess: () => GameStateManager.Home(checkForPopups: true),
        onConflict: () => GameStateManager.Instance!.Add<GameStateRecoveryScreen, GameStateContextBase>(new()),
        onAttachTaskCancelOrFaulted: () => CvTrackManager.Instance?.LogCounter("fb_connect", 1, "connect", "fail"))
        .LogIfAnyErrors(Log<LoginController>.Instance, "attach_login");

    /// <summary>The loading screen is there before the login begins, so that even one that ends at once reaches it.</summary>
    static void TransitionToLoading(Func<Task<SignInResult>> login)
    {
        var ended = new TaskCompletionSource<SignInResult>();
        GameStateManager.Instance!.Add<GameStateLoadingScreen, GameStateLoadingScreenContext>(new() { LoginTask = ended.Task });
        login().Callback(task => ended.MarshalResults(task));
    }

    void CheckBackKey()
    {
        if (!Keys.BackPressed || !GameStateManager.Instance!.Current<LoginState>() || PopupManager.Instance!.IsAnyPopUpActive()) return;
        Keys.UseBack();
        PopupManager.Instance.Show("exitGame");
    }
}
