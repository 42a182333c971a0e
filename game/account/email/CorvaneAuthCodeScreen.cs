/*
 * Lets the player type the code that was mailed to him and passes it to the login flow. The game
 * state takes the flow from its context, wraps it in a model and gives it to the controller
 * together with the screen. The screen holds the widgets, while the controller connects them to
 * the flow and shows each outcome in the mascot's speech. A right code does not close the screen
 * directly: the flow's CompletionTask does.
 */
namespace Pictaro.Account;

public sealed class CorvaneEmailAuthCodeContext : GameStateContextBase
{
    public required CorvaneAccountAuthCodeFlow corvaneAccountAuthCodeFlowBase { get; init; }
}

public sealed class GameStateCorvaneEmailAuthCode
    : GameState<CorvaneEmailAuthCodeContext, CorvaneAuthCodeScreen, CorvaneEmailAuthCodeController>
{
    protected override CorvaneEmailAuthCodeController Control(CorvaneAuthCodeScreen view) =>
        new(new(Context.corvaneAccountAuthCodeFlowBase), view);
}

public sealed class CorvaneSignUpAuthCodeModel(CorvaneAccountAuthCodeFlow prompt) : ModelBase
{
    public CorvaneAccountAuthCodeFlow corvaneAccountAuthCodeFlowBase { get; } = prompt;
}

/// <summary>A field for the code that was mailed.</summary>
public sealed class CorvaneAuthCodeScreen : Screen
{
    TextGraphic message = null!;

    public TextInput authCode { get; private set; } = null!;
    public PushButton Verify { get; private set; } = null!;
    public PushButton SendAgain { get; private set; } = null!;
    public PushButton Back { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var (screen, page) = EmailPage.Build(parent, "AuthCodeScreen", T("Email_Code_Title"), "");
        var view = screen.Add<CorvaneAuthCodeScreen>();
        view.id = "auth_code_screen";
        (view.Back, view.message) = (page.Back, page.Speech.Label);
        view.authCode = screen.TextInput("Code", "123456", 12).At(Theme.Margin, 1070, 1008);
        view.Verify = screen.Button("Verify", T("Email_Verify"), Tone.Jade, icon: "icon-check")
            .At(Theme.Margin, 1220, 1008);
        view.SendAgain = screen.Button("SendAgain", T("Email_Send_Again"), Tone.White, icon: "icon-mail")
            .At(Theme.Margin, 1376, 1008);
        view.Say(T("Email_Code_Text", "name@example.org"));
        return screen;
    }

    /// <summary>One can type at once.</summary>
    public override void Show(Action? opened, bool back, bool immediate)
    {
        base.Show(opened, back, immediate);
        authCode.Field.Focused = true;
    }

    public void Say(string text) => message.Text = text;
}

/// <summary>The prompt lives as long as the screen: going back cancels it, and its end closes the screen.</summary>
public sealed class CorvaneEmailAuthCodeController : BaseController<CorvaneSignUpAuthCodeModel, CorvaneAuthCodeScreen>
{
    CorvaneAccountAuthCodeFlow Prompt => model.corvaneAccountAuthCodeFlowBase;

    public CorvaneEmailAuthCodeController(CorvaneSignUpAuthCodeModel model, CorvaneAuthCodeScreen view)
        : base(model, view)
    {
        view.Say(T("Email_Code_Text", Prompt.Identifier));
        view.Back.OnPointerUpEvent.AddListener(Prompt.Cancel);
        view.Verify.OnPointerUpEvent.AddListener(OnGetAuthCodeVerifyClicked);
        view.authCode.Field.Submitted += _ => OnGetAuthCodeVerifyClicked();
        view.SendAgain.OnPointerUpEvent.AddListener(
            () => SendAgain().LogIfAnyErrors(Log<CorvaneEmailAuthCodeController>.Instance, "resend_code"));
        // The flow can also end because Dispose cancels it. The check keeps a controller that is
        // already disposed from popping states.
        Prompt.CompletionTask.Callback(_ =>
        {
            if (!disposed) GameStateManager.Instance.PopUntilAndIncluding<GameStateCorvaneEmailAuthCode>();
        });
    }

    protected override void Dispose(bool disposing)
    {
        // Covers a screen that is removed without Back being pressed. A flow that has already
        // completed is left alone.
        if (!Prompt.CompletionTask.IsCompleted) Prompt.Cancel();
    }

    void OnGetAuthCodeVerifyClicked()
    {
        // Submitting from the text field does not go through the button, so its Interactable is
        // tested here as a busy flag. Without this, Enter could send a second code while the first
        // is still pending.
        if (view.Verify.Interactable)
            Submit().LogIfAnyErrors(Log<CorvaneEmailAuthCodeController>.Instance, "submit_code");
    }

    async Task Submit()
    {
        view.Verify.Interactable = false;
        var submission = Prompt.SubmitCode(view.authCode.Text.Trim());
        // WhenAny waits for the end without throwing, so the button comes back and the callback
        // gets the task even when the submission has failed. The await further down then passes
        // the exception on to the log. The player may have left in the meantime, hence the check
        // before the view is touched.
        await Task.WhenAny(submission);
        if (disposed) return;
        view.Verify.Interactable = true;
        AuthenticationUtil.OnCallbackAuthCodeSubmission(submission);
        var result = await submission;
        if (result.IsSuccessful) return;
        view.authCode.IsWrong = true;
        view.Say(result.ErrorValue switch
        {
            AuthSecretError.Invalid or AuthSecretError.Preconditions => T("Email_Code_Wrong"),
            AuthSecretError.Expired => T("Email_Code_Expired"),
            AuthSecretError.NotFound => T("Account_Not_Found"),
            _ => T("Email_Auth_NoResult"),
        });
    }

    async Task SendAgain()
    {
        view.SendAgain.Interactable = false;
        var request = Prompt.ResendCode();
        await Task.WhenAny(request);
        if (disposed) return;
        view.SendAgain.Interactable = true;
        // A request that threw, was cancelled or came back with an unsuccessful result counts as
        // not sent.
        var isSent = request is { IsCompletedSuccessfully: true, Result.IsSuccessful: true };
        view.Say(isSent ? T("Email_Code_Text", Prompt.Identifier) : T("Email_Auth_NoResult"));
        // The request has ended by now; awaiting it again only lets its exception reach the log,
        // after the player has been told.
        await request;
    }
}
