using CodeResult = Corvane.Core.Result<Corvane.Account.LoginCredentials, Corvane.Account.AuthSecretError>;
using ProofResult = Corvane.Core.Result<Corvane.Account.SecurityLoginCredentials, Corvane.Account.LoginErrorInfo>;
using Category = Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

// What the player has to show or type: the codes that are mailed, and the answers to security challenges. A code prompt
// stays until the right code is typed or the player goes back; then it gives nothing.
public sealed partial class AuthenticationFlow
{
    /// <summary>The code is only tried here. It stays good for the step that it was asked for.</summary>
    Task<LoginCredentials?> PromptAuthCodeLoop(string address, AuthContext context)
    {
        return Prompt(AuthenticationMethod.CorvaneEmailUnverified, address, context, async code =>
        {
            var info = await identityService.Info(code, settings.CustomAttributes);
            if (info.IsSuccessful) return CodeResult.Success(code);
            if (info.ErrorValue!.Category is not (Category.AuthMalformed or Category.MalformedRequest))
                return Refuse(info.ErrorValue.Category);
            (await RequestCode()).DiscardErrors();
            return CodeResult.Error(AuthSecretError.Expired);
        }, RequestCode);

        async Task<Result<IdentityServiceError>> RequestCode()
        {
            var credentials = new LoginCredentials(AuthenticationMethod.CorvaneEmailUnverified, address, null);
            return OnlyCode(context == AuthContext.Verify
                ? await identityService.VerifyAccount(credentials, settings.Locale, null)
                : await identityService.RequestAuthCode(credentials, settings.Locale, context));
        }
    }

    /// <summary>The right code changes the address.</summary>
    Task<LoginCredentials?> PromptConfirmAuthCodeLoop(string address)
    {
        tracking.EmailEditVerifyAction(TrackPromptAction.View);
        return Prompt(AuthenticationMethod.CorvaneEmailUnverified, address, AuthContext.ChangeEmail, async code =>
        {
            if (Account is not { } account) return CodeResult.Error(AuthSecretError.Preconditions);
            tracking.EmailEditVerifyAction(TrackPromptAction.Submit);
            var result = await identityService.ConfirmUpdateEmail(code, account.InstallCredentials,
                settings.CustomAttributes);
            if (!result.IsSuccessful)
            {
                tracking.EmailEditVerifyAction(TrackPromptAction.Fail,
                    result.ErrorValue!.Category.ToAuthSecretError().ToString());
                return Refuse(result.ErrorValue.Category);
            }
            SaveAndSetSession(AccountDetails.From(result.SuccessValue!, account));
            tracking.EmailEditVerifyAction(TrackPromptAction.Success);
            return CodeResult.Success(code);
        }, async () =>
        {
            if (Account is not { } account)
                return Result<IdentityServiceError>.Error(
                    new IdentityServiceError(1, Category.PreconditionFailure, "Nobody is signed in."));
            tracking.EmailEditVerifyAction(TrackPromptAction.Resend);
            return await identityService.UpdateEmail(new(AuthenticationMethod.CorvaneEmailUnverified, address, null),
                account.InstallCredentials);
        });
    }

    /// <summary>The right code makes the account.</summary>
    Task<LoginCredentials?> PromptCreateAuthCodeLoop(string address) =>
        Prompt(AuthenticationMethod.CorvaneEmailAuthCode, address, AuthContext.Recover, async code =>
        {
            var result = await CreateNewAccount(code, null);
            return result.IsSuccessful
                ? CodeResult.Success(code)
                : CodeResult.Error(result.ErrorValue!.LoginError.ToAuthSecretError(), result.ErrorInfo!.Message);
        }, async () => OnlyCode(
            await identityService.RequestAuthCode(new(AuthenticationMethod.CorvaneEmailAuthCode, address, ""),
                settings.Locale, AuthContext.Recover)));

    Task<LoginCredentials?> Prompt(
        AuthenticationMethod method, string address, AuthContext context,
        Func<LoginCredentials, Task<CodeResult>> submit, Func<Task<Result<IdentityServiceError>>> request)
    {
        var prompt = new CorvaneAccountAuthCodeFlow(method, tracking, address, context, submit, request);
        settings.AuthFlowCallbacks.OnPromptAuthCode(prompt);
        return prompt.CompletionTask;
    }

    static CodeResult Refuse(Category category) => CodeResult.Error(category.ToAuthSecretError());

    /// <summary>A link in a mail is no use to a prompt for a code.</summary>
    static Result<IdentityServiceError> OnlyCode(Result<VerificationMethod, IdentityServiceError> requested) =>
        !requested.IsSuccessful || requested.SuccessValue == VerificationMethod.Code
            ? requested
            : Result<IdentityServiceError>.Error(new IdentityServiceError(400, Category.InvalidAuthToken,
                $"Wrong Verification method in response: {requested.SuccessValue}"));

    /// <summary>
    /// Lets the player prove who he is, so that a refused request can be sent again. The credentials are those that
    /// were refused.
    /// </summary>
    public async Task<ProofResult> ResolveSecurityChallenge(SecurityChallengeInfo info, LoginCredentials? credentials)
    {
        if (isDisposed) return ProofResult.Error(new LoginErrorInfo(LoginError.Preconditions));
        tracking.SecurityChallengePrompt(TrackPromptAction.View);
        var choice = await settings.AuthFlowCallbacks.OnHandleSecurityChallenge(credentials?.Identifier, info);
        tracking.SecurityChallengePrompt(TrackPromptAction.Submit, choice);
        switch (choice)
        {
            case SecurityMethodChoice.EmailAuth:
                return info.EmailAuthId?.Id is { Length: > 0 } address
                    ? await ProveAddress(address, credentials)
                    : ProofResult.Error(new(LoginError.NoLoginAvailable),
                        "No email id found in securityChallengeInfo, resulution: SecurityMethodChoice.EmailAuth");
            case SecurityMethodChoice.Captcha:
                return await SolveCaptcha(info.Captcha, credentials);
            case SecurityMethodChoice.Facebook:
                tracking.SecurityChallengePrompt(TrackPromptAction.Fail, choice, "not implemented");
                return ProofResult.Error(new(LoginError.NoLoginAvailable),
                    $"Fb security challenge not implemented {choice}.");
            case SecurityMethodChoice.EmailPassword:
                tracking.SecurityChallengePrompt(TrackPromptAction.Fail, choice, "not implemented");
                return ProofResult.Error(new(LoginError.NoLoginAvailable), $"Password not implemented enum: {choice}.");
            default:
                tracking.SecurityChallengePrompt(TrackPromptAction.Fail, choice, "unknown");
                return ProofResult.Error(new(LoginError.NoLoginAvailable),
                    $"Unknown SecurityMethodChoice enum: {choice}.");
        }
    }

    async Task<ProofResult> ProveAddress(string address, LoginCredentials? refused)
    {
        var credentials = new LoginCredentials(AuthenticationMethod.CorvaneEmailAuthCode, address, null);
        var requested = await identityService.RequestAuthCode(credentials, settings.Locale,
            AuthContext.SecurityChallenge);
        if (!requested.IsSuccessful)
        {
            var refusal = requested.ErrorValue!;
            LogIfAddressIsRefused(nameof(ResolveSecurityChallenge), refused?.Type, refusal);
            tracking.SecurityChallengePrompt(TrackPromptAction.Fail, SecurityMethodChoice.EmailAuth, refusal.Message);
            const string failed = "Resolve security challenge failed at requesting AuthCode - ";
            var (error, text) = refusal.Category switch
            {
                Category.InvalidEmailAddress => (LoginError.InvalidEmailAddress, failed + "invalid email address."),
                Category.UndeliverableEmailAddress =>
                    (LoginError.UndeliverableEmailAddress, failed + "undeliverable email address."),
                Category.RequestDenied => (LoginError.RequestDenied, failed + "request denied."),
                _ => (LoginError.SecuringCanceledLogin, refusal.Message),
            };
            return ProofResult.Error(new(error, credentials), text, requested.ErrorInfo);
        }
        if (requested.SuccessValue != VerificationMethod.Code)
        {
            var message = $"Verification method not supported for security challenge: {requested.SuccessValue}";
            tracking.SecurityChallengePrompt(TrackPromptAction.Fail, SecurityMethodChoice.EmailAuth, message);
            return ProofResult.Error(new(LoginError.SecuringCanceledLogin, credentials), message);
        }
        if (await PromptAuthCodeLoop(address, AuthContext.SecurityChallenge) is { } proved)
        {
            tracking.SecurityChallengePrompt(TrackPromptAction.Success, SecurityMethodChoice.EmailAuth);
            return ProofResult.Success(ToSecurityLogin(proved));
        }
        tracking.SecurityChallengePrompt(TrackPromptAction.Fail, SecurityMethodChoice.EmailAuth);
        return ProofResult.Error(new(LoginError.SecuringCanceledLogin, credentials),
            "User canceled getting an auth code");
    }

    async Task<ProofResult> SolveCaptcha(SecurityChallengeInfo.Option? captcha, LoginCredentials? credentials)
    {
        // On some systems a bare path counts as the absolute address of a file.
        if (!Uri.TryCreate(captcha?.Label, UriKind.Absolute, out var page) || page.Scheme is not ("http" or "https"))
        {
            const string invalid = "SecurityMethodChoice.Captcha: Uri is not valid.";
            Log<AuthenticationFlow>.Error(invalid);
            return ProofResult.Error(new(LoginError.Unknown, credentials), invalid);
        }
        var prompt = new CaptchaChallengeFlow(page, tracking);
        settings.AuthFlowCallbacks.OnPromptCaptcha(prompt);
        var solved = await prompt.CompletionTask;
        if (solved.IsSuccessful)
            return ProofResult.Success(new(SecurityLoginType.Captcha, captcha!.Id, solved.SuccessValue));

        var isCanceled = solved.ErrorValue == CaptchaChallengeFlowError.Cancel;
        tracking.SecurityChallengePrompt(isCanceled ? TrackPromptAction.Cancel : TrackPromptAction.Fail,
            SecurityMethodChoice.Captcha);
        var message = isCanceled ? "User canceled resolving the captcha challenge." : "Captcha flow failed.";
        return ProofResult.Error(
            new(isCanceled ? LoginError.SecuringCanceledLogin : LoginError.CaptchaVerificationFailed, credentials),
            message, new ErrorInfo(solved.ErrorValue.ToString(), message));
    }
}
