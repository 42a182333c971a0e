namespace Pictaro.Account;

// What the player is told when a login has failed.
public sealed partial class AuthenticationUtil
{
    const string Unconfirmed = "Security_Login";

    /// <summary>The key of the text; none for errors that have none of their own.</summary>
    static string? GENERIC_LOGIN_ERROR(LoginError error) => error switch
    {
        LoginError.ChannelNotConfigured or LoginError.ChannelFailedLogin or LoginError.Impersonating
            or LoginError.InvalidEmailAddress => "Invalid_Email_Address",
        LoginError.AccountNotFound => "Account_Not_Found",
        LoginError.NoConnection => "Player_Action_Failed",
        LoginError.Unknown or LoginError.Preconditions or LoginError.InvalidAuthToken or LoginError.ChannelNotSupported
            or LoginError.RecoveringUndeliverableEmailAddress or LoginError.SecuringCanceledLogin => null,
        _ => Unconfirmed,
    };

    static string? GENERIC_LOGIN_CHANNEL_ERROR(LoginChannelFailure? failure) =>
        failure
            is LoginChannelFailure.Canceled or LoginChannelFailure.NotImplemented or LoginChannelFailure.ResponseParsing
            ? Unconfirmed
            : null;

    /// <summary>The callback does not wait for the popup.</summary>
    public static void OpenGenericLoginFailure(string message, AuthenticationMethod method, Action? callback = null)
    {
        AuthenticationErrorPopUp.Open(message, method, (_, _) => Count("close"));
        Count("view");
        callback?.Invoke();

        void Count(string step)
        {
            if (method != AuthenticationMethod.CorvaneSso)
                CvTrackManager.Instance.LogCounter("dialog_box", 1, "login_error", step, method.ToString(), message,
                    GameConstants.Version);
        }
    }

    /// <summary>
    /// For a code that could not be checked at all. What was wrong with one that was, its own screen says.
    /// </summary>
    public static void OnCallbackAuthCodeSubmission(Task<Result<AuthSecretError>> submission)
    {
        if (submission is { IsCompleted: false } or { IsCompletedSuccessfully: true, Result: not null }) return;
        var message = T(submission.IsCompletedSuccessfully ? "Email_Auth_NoResult" : "Email_Auth_Aborted");
        OpenGenericLoginFailure(message, AuthenticationMethod.CorvaneSso,
            () => GameStateManager.GoToProfileOf(LambdaService.PlayerId));
    }

    /// <summary>
    /// The flow has the same error for going back and for some failures of the service, which it names as the cause.
    /// </summary>
    static bool HasGoneBack(LoginError error, ErrorInfo? info) =>
        error == LoginError.SecuringCanceledLogin
            && (info is null || (info.Error is not IdentityServiceError && HasGoneBack(error, info.InnerError)));

    static string NameOf(AuthenticationMethod method) => T(method.IsEmail() ? "Method_Email" : "Method_Social");
}
