// Not in use: the program never comes here.
namespace Pictaro.Account;

public sealed class CorvaneEmailContext : GameStateContextBase
{
    /// <summary>Asks for a new address. Without it the address is attached to the account.</summary>
    public CorvaneAccountLoginFlow? corvaneAccountLoginFlowBase { get; init; }
}

public sealed class GameStateCorvaneEmail
    : GameState<CorvaneEmailContext, CorvaneEmailSignUpScreen, CorvaneEmailSignUpController>
{
    protected override CorvaneEmailSignUpController Control(CorvaneEmailSignUpScreen view) =>
        new(new(Context.corvaneAccountLoginFlowBase), view);
}

/// <summary>
/// A null prompt means that the address is to be attached to the current account. Submit and
/// Dispose both branch on this.
/// </summary>
public sealed class CorvaneSignUpEmailModel(CorvaneAccountLoginFlow? prompt) : ModelBase
{
    public CorvaneAccountLoginFlow? corvaneAccountLoginFlowBase { get; } = prompt;
}

/// <summary>A field for an e-mail address.</summary>
public sealed class CorvaneEmailSignUpScreen : Screen
{
    public TextInput playerEmailID { get; private set; } = null!;
    public PushButton GetCode { get; private set; } = null!;
    public PushButton Back { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var (screen, page) = EmailPage.Build(parent, "EmailSignUpScreen", T("Email_Title"), T("Email_Text"));
        var view = screen.Add<CorvaneEmailSignUpScreen>();
        view.id = "email_screen";
        view.Back = page.Back;
        view.playerEmailID = screen.TextInput("Address", "name@example.org", 254).At(Theme.Margin, 1070, 1008);
        view.GetCode = screen.Button("GetCode", T("Email_Get_Code"), Tone.Jade, icon: "icon-mail")
            .At(Theme.Margin, 1220, 1008);
        return screen;
    }

    /// <summary>One can type at once.</summary>
    public override void Show(Action? opened, bool back, bool immediate)
    {
        base.Show(opened, back, immediate);
        playerEmailID.Field.Focused = true;
    }
}

/// <summary>The prompt lives as long as the screen: going back cancels it, and its end closes the screen.</summary>
public sealed class CorvaneEmailSignUpController : BaseController<CorvaneSignUpEmailModel, CorvaneEmailSignUpScreen>
{
    public CorvaneEmailSignUpController(CorvaneSignUpEmailModel model, CorvaneEmailSignUpScreen view)
        : base(model, view)
    {
        // Back only pops the state. Cancelling the flow, if there is one, is left to Dispose.
        view.Back.OnPointerUpEvent.AddListener(() => GameStateManager.Instance.Pop());
        view.GetCode.OnPointerUpEvent.AddListener(OnGetAuthCodeClicked);
        view.playerEmailID.Field.Submitted += _ => OnGetAuthCodeClicked();
    }

    protected override void Dispose(bool disposing)
    {
        // Matches only a flow that exists and is still open, so a null or closed one is not
        // cancelled.
        if (model.corvaneAccountLoginFlowBase is { IsClosed: false } prompt) prompt.Cancel();
    }

    // Two attempts at once would mail two codes, of which only the second is good.
    void OnGetAuthCodeClicked()
    {
        if (view.GetCode.Interactable)
            Submit().LogIfAnyErrors(Log<CorvaneEmailSignUpController>.Instance, "submit_address");
    }

    async Task Submit()
    {
        const AuthenticationMethod method = AuthenticationMethod.CorvaneEmailUnverified;
        var address = view.playerEmailID.Text.Trim();
        // Only emptiness is checked here, after trimming: three spaces end in the failure message
        // too. It returns before the button is locked, so there is nothing to undo.
        if (address == "")
        {
            AuthenticationUtil.OpenGenericLoginFailure(T("Invalid_Email_Address"), method);
            return;
        }
        view.GetCode.Interactable = false;
        try
        {
            // With a flow, the address is the answer that flow is waiting for, and the result is
            // handled by the shared callback.
            if (model.corvaneAccountLoginFlowBase is { } prompt)
            {
                await AuthenticationUtil.Instance.OnAttachOrHandleConflictFlowCallback(
                    prompt.SubmitIdentifier(address), method, Leave);
                return;
            }
            // AttachOrHandleConflictFlow takes no address, so it is handed over in a static field.
            // The field is cleared as soon as the call returns its task and before that task is
            // awaited. The callee must therefore read it before its first real suspension;
            // whatever runs later finds it cleared.
            AuthenticationUtil.EMAIL_TO_SIGN_UP = address;
            var attached = AuthenticationUtil.Instance.AttachOrHandleConflictFlow(method,
                TrackAuthenticationPromptSource.Inbox, Leave);
            AuthenticationUtil.EMAIL_TO_SIGN_UP = "";
            await attached;
        }
        finally
        {
            // Runs after success, failure and exceptions alike. Leave may have closed the screen
            // by then, so the button is touched only while the view is alive.
            if (view.IsAlive) view.GetCode.Interactable = true;
        }
    }

    /// <summary>
    /// Given to both sign-up paths as a callback. It may be called after the player has gone back,
    /// and must not pop anything then.
    /// </summary>
    void Leave()
    {
        if (!disposed) GameStateManager.Instance.PopUntilAndIncluding<GameStateCorvaneEmail>();
    }
}
