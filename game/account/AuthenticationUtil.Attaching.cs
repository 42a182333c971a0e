using AttachResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Core.Either<Corvane.Account.AttachConflict, Corvane.Account.LoginErrorInfo>>;

namespace Pictaro.Account;

// Connecting the account with a login, changing to the account that the login has already, and signing out.
public sealed partial class AuthenticationUtil
{
    /// <summary>What the player has typed on the e-mail screen. Only there while its button is being answered.</summary>
    public static string EMAIL_TO_SIGN_UP { get; set; } = "";

    /// <summary>A login that has an account already leads there: the game begins anew as that player.</summary>
    public async Task AttachOrHandleConflictFlow(
        AuthenticationMethod method, TrackAuthenticationPromptSource source, Action? onNoConflictSuccess = null, Action? onBeforeAttachFlow = null,
        Action? onConflict = null, Action? onAttachTaskCancelOrFaulted = null)
    {
        Kit.Tracking.AuthenticationPrompt(source, method);
        onBeforeAttachFlow?.Invoke();
        await HandleAttachResult(Kit.Flow.Attach(method), method, onNoConflictSuccess, onConflict, onAttachTaskCancelOrFaulted);
    }

    /// <summary>Tells the player how it went, unless he has gone back himself.</summary>
    public async Task HandleAttachResult(
        Task<AttachResult> attach, AuthenticationMethod method, Action? onNoConflictSuccess = null, Action? onConflict = null, Action? onAttachTaskCancelOrFaulted = null)
    {
        AttachResult result;
        try
        {
            result = await attach;
        }
        catch (Exception e)
        {
            if (e is not OperationCanceledException) Log<AuthenticationUtil>.Error(e, "Attaching {0} failed.", method);
            onAttachTaskCancelOrFaulted?.Invoke();
            OpenGenericLoginFailure(T("Authentication_Method_Failure", method), method);
            return;
        }
        if (result.IsSuccessful)
        {
            onNoConflictSuccess?.Invoke();
            return;
        }
        var (conflict, error) = result.ErrorValue!.Match(found => ((AttachConflict?)found, LoginError.Unknown), info => (null, info.LoginError));
        if (conflict is not null)
        {
            onConflict?.Invoke();
            await ChangeAccount(conflict, method);
            return;
        }
        onAttachTaskCancelOrFaulted?.Invoke();
        if (error != LoginError.SecuringCanceledLogin) OpenGenericLoginFailure(Describe(error) ?? T("Authentication_Method_Failure", method), method);
    }

    /// <summary>Nothing of the player before may get into the records of the other one, so everything starts anew.</summary>
    async Task ChangeAccount(AttachConflict conflict, AuthenticationMethod method)
    {
        var result = await Kit.Flow.Login(conflict.LoginCredentials, false);
        Kit.Tracking.RecoverPrompt(conflict, result.PeekSuccessful ? TrackPromptAction.Success : TrackPromptAction.Fail);
        if (result.IsSuccessful)
        {
            Bootstrap.Reload();
            return;
        }
        GameStateManager.Instance.PopUntilAndIncluding<GameStateRecoveryScreen>();
        if (result.ErrorValue!.LoginError != LoginError.SecuringCanceledLogin) OpenGenericLoginFailure(Describe(result.ErrorValue.LoginError) ?? T("Recover_Failure"), method);
    }

    /// <summary>Lets go of one login. The account stays.</summary>
    public async Task SignOutByAuthenticationMethod(AuthenticationMethod method, Action? onSuccessLogout = null, Action? onBeforeSignOutFlow = null, Action? onFailureLogout = null)
    {
        onBeforeSignOutFlow?.Invoke();
        foreach (var channel in Kit.Flow.LoginChannels.Where(channel => channel.AuthenticationMethod == method))
        {
            var result = await channel.Logout();
            if (result.IsSuccessful)
            {
                onSuccessLogout?.Invoke();
                continue;
            }
            OpenGenericLoginFailure(T("Authentication_Method_Logout_Failure", method), method);
            onFailureLogout?.Invoke();
        }
    }

    /// <summary>Forgets the player on this computer and starts anew.</summary>
    public async Task LogOut()
    {
        Kit.Tracking.SettingsAction(TrackSettingsAction.Logout);
        await PlayerManager.Instance.SaveChanges();
        var result = await Kit.Flow.Logout();
        Kit.Tracking.SettingsAction(TrackSettingsAction.Logout, result.PeekSuccessful ? TrackPromptAction.Success : TrackPromptAction.Fail);
        if (!result.IsSuccessful)
        {
            OpenGenericLoginFailure(T("Authentication_Logout_Failure"), AuthenticationMethod.CorvaneSso);
            return;
        }
        Kit.AccountStore.DeleteAll();
        var preferences = Game.Cvk.Preferences;
        preferences.DeleteAll();
        preferences.Save();
        FileCache.ClearAll();
        Bootstrap.Reload();
    }

    public static void OpenGenericLoginFailure(string message, AuthenticationMethod method)
    {
        PopupManager.Instance.Show("authenticationErrorPopUp", [message], (_, _) => Count("close"));
        Count("view");

        void Count(string step)
        {
            if (method != AuthenticationMethod.CorvaneSso)
                CvTrackManager.Instance.LogCounter("dialog_box", 1, "login_error", step, method.ToString(), message, GameConstants.Version);
        }
    }

    static string? Describe(LoginError error) => error switch
    {
        LoginError.ChannelNotConfigured or LoginError.ChannelFailedLogin or LoginError.Impersonating or LoginError.InvalidEmailAddress => T("Invalid_Email_Address"),
        LoginError.AccountNotFound => T("Account_Not_Found"),
        LoginError.Unknown or LoginError.Preconditions or LoginError.InvalidAuthToken or LoginError.ChannelNotSupported
            or LoginError.RecoveringUndeliverableEmailAddress => null,
        _ => T("Security_Login"),
    };
}
