/*
 * Attaches a login to the signed-in account or detaches one. The public Attach methods get
 * credentials from an email prompt, the stored sign-on token or a channel, and hand them to the
 * private Attach, which asks the service, saves the changed account and offers verification. An
 * address the service does not know yet passes through CreateOrAttachEmail for the player's
 * consent; one it knows must first be proved with a code. Account is shared with the rest of the
 * class and can change while a prompt is open, so the private Attach reads it anew.
 */
using Category = Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

// Adding logins to the account that is signed in, and taking them away.
public sealed partial class AuthenticationFlow
{
    /// <summary>
    /// Asks the player for what the method needs. A conflict names the account that the login leads to already.
    /// </summary>
    public override async Task<AttachResult> Attach(AuthenticationMethod authMethod)
    {
        // Disposal outranks impersonation: a flow that is both disposed and impersonating answers
        // with Preconditions from the next line.
        if (impersonating && !isDisposed) return FailAttach(LoginError.Impersonating);
        if (isDisposed || Account is null) return FailAttach(LoginError.Preconditions);
        if (authMethod.IsEmail())
        {
            // The prompt gets AttachEmail to run on the credentials it collects, and the game gets
            // the prompt. This call then waits until the prompt completes, which may take as long
            // as the player does.
            var prompt = new CorvaneAccountLoginFlow(authMethod, tracking, false, AttachEmail);
            settings.AuthFlowCallbacks.OnPromptUserAccountLogin(prompt);
            return await prompt.CompletionTask;
        }
        // The sign-on token is read from the store and not from a channel, so with an empty store
        // there is nothing to ask the player for.
        if (authMethod == AuthenticationMethod.CorvaneSso)
            return ssoTokenStore.Get() is { } known
                ? await Attach(known.SsoToken)
                : FailAttach(LoginError.NoLoginAvailable);
        var login = await LoginThroughChannel(authMethod);
        return login.IsSuccessful
            ? await Attach(login.SuccessValue!, null)
            : AttachResult.Error(login.ErrorValue!, login.ErrorInfo!.Message, login.ErrorInfo.InnerError);
    }

    /// <summary>
    /// Does not look at Account itself; the private Attach refuses with Preconditions when nobody
    /// is signed in.
    /// </summary>
    public override async Task<AttachResult> Attach(SsoToken ssoToken)
    {
        if (impersonating && !isDisposed) return FailAttach(LoginError.Impersonating);
        return IsRefused(ssoToken, "ssoToken")
            ? FailAttach(LoginError.Preconditions)
            : await Attach(ToCredentials(ssoToken), null);
    }

    /// <summary>The account stays with the installations that hold it.</summary>
    public override async Task<SignInResult> Detach(AuthenticationMethod authMethod)
    {
        if (isDisposed || Account is not { } account) return Fail(LoginError.Preconditions);
        var result = await identityService.Detach(account.InstallCredentials, authMethod);
        if (!result.IsSuccessful) return Fail(LoginError.Unknown, "Detach failed.", result.ErrorInfo);
        var left = AccountDetails.From(result.SuccessValue!, account);
        // No user is left once the last login is gone, so the stored sign-on must go too.
        // ForgetSignOn is given the account as it was before, because the new one no longer names
        // the user.
        if (left.UserAccount is null) ForgetSignOn(account);
        return SaveAndSucceed(left);
    }

    async Task<AttachResult> AttachEmail(LoginCredentials credentials)
    {
        // Decides between two ways. A new address is confirmed and attached at once, while a known
        // one needs a code from its mailbox, so that nobody attaches an address just by typing it.
        var exists = await identityService.UserAccountExists(credentials);
        if (!exists.IsSuccessful)
            return FailAttach(exists.ErrorValue!.Category switch
            {
                Category.NoConnection => LoginError.NoConnection,
                Category.InvalidEmailAddress => LoginError.InvalidEmailAddress,
                _ => LoginError.SecuringCanceledLogin,
            }, null, exists.ErrorInfo, credentials);
        if (!exists.SuccessValue) return await CreateOrAttachEmail(credentials, () => Attach(credentials, null));

        const string failed = "Attach account failed at requesting AuthCode";
        var requested = await identityService.RequestAuthCode(credentials, settings.Locale, AuthContext.Recover);
        if (!requested.IsSuccessful)
        {
            LogIfAddressIsRefused(nameof(Attach), credentials.Type, requested.ErrorValue!);
            // Builds the end of the message. RequestDenied gives "Attach account failed at
            // requesting AuthCode - request denied.", and a category not listed puts the service's
            // own message after a colon.
            var (error, text) = requested.ErrorValue!.Category switch
            {
                Category.InvalidEmailAddress => (LoginError.InvalidEmailAddress, " - invalid email address."),
                Category.UndeliverableEmailAddress =>
                    (LoginError.UndeliverableEmailAddress, " - undeliverable email address."),
                Category.RequestDenied => (LoginError.RequestDenied, " - request denied."),
                _ => (LoginError.RequestAuthCodeError, ": " + requested.ErrorValue.Message),
            };
            return FailAttach(error, failed + text, requested.ErrorInfo, credentials);
        }
        // Only a code can be prompted for here, so any other method ends before the player is
        // asked.
        if (requested.SuccessValue != VerificationMethod.Code)
            return FailAttach(LoginError.InvalidVerificationMethod,
                $"Verification method not implemented yet: {requested.SuccessValue}", null, credentials);
        // The loop returns null when no code was proved, which counts as the player's cancelling.
        // Otherwise its credentials, and not the ones typed at first, are attached.
        return await PromptAuthCodeLoop(credentials.Identifier!, AuthContext.Recover) is { } proved
            ? await Attach(proved, null)
            : FailAttach(LoginError.SecuringCanceledLogin, null, null, credentials);
    }

    async Task<AttachResult> Attach(LoginCredentials credentials, SecurityLoginCredentials? securityLogin)
    {
        // A prompt may have been open while the player signed out.
        if (Account is not { } account) return FailAttach(LoginError.Preconditions);
        var result = await identityService.Attach(account.InstallCredentials, credentials, settings.Locale, null,
            securityLogin, settings.CustomAttributes);
        if (result.IsSuccessful)
        {
            // Saved before verification is offered, because the service has attached the login by
            // now. If verification then fails, the result is an error although the account keeps
            // the login.
            SaveAndSetSession(AccountDetails.From(result.SuccessValue!, account));
            var verified = await OfferVerification(credentials, result.SuccessValue!.VerificationMethod);
            return verified.IsSuccessful
                ? ToAttachResult(verified)
                : await LogOutAfter(FailAttach(LoginError.Unknown,
                    "Error while refreshing token to validate the account.", verified.ErrorInfo));
        }
        var error = result.ErrorValue!;
        switch (error.Category)
        {
            case Category.InvalidExtToken:
                return FailAttach(LoginError.InvalidExtToken, "Attach failed - " + error.Message, result.ErrorInfo);
            // Returned as a conflict and not as a plain failure, and without a channel logout, so
            // the caller can still offer to switch to the other account.
            case Category.ExtLoginAttachedToDifferentAccount or Category.LoginAttachedToDifferentUserAccount:
                return AttachResult.Error(AttachConflict.Read(credentials, error));
            // To attach a login that is the user's own already counts as success, with the account
            // unchanged. Only a login that IsOwnLogin cannot match to the same user id, a failed
            // lookup included, ends as a failure.
            case Category.AuthMethodAlreadyAttached:
                return await IsOwnLogin(account, credentials)
                    ? AttachResult.Success(account)
                    : await LogOutAfter(FailAttach(LoginError.AuthMethodAlreadyAttached,
                        "Login already bound to account under different snuid", null, credentials));
            case Category.SecurityChallenge:
                var proof = await ResolveSecurityChallenge(SecurityChallengeInfo.ParseUnwrapping(error.Detail), null);
                // The repeat goes through the whole method again, so Account is read anew after
                // the challenge.
                return proof.IsSuccessful
                    ? await Attach(credentials, proof.SuccessValue)
                    : await LogOutAfter(AttachResult.Error(proof.ErrorValue!,
                        "Attach account failed because of security challenge", proof.ErrorInfo));
            case Category.NoConnection:
                return await LogOutAfter(FailAttach(LoginError.NoConnection, "Attach failed - no Internet connection",
                    result.ErrorInfo, credentials));
            case Category.InvalidEmailAddress:
                return FailAttach(LoginError.InvalidEmailAddress, "Attach failed - " + error.Message,
                    result.ErrorInfo, credentials);
            case Category.InvalidCaptcha:
                return await LogOutAfter(FailAttach(LoginError.CaptchaVerificationFailed,
                    "Attach failed - could not validate captcha token", result.ErrorInfo, credentials));
            case Category.RequestDenied:
                return FailAttach(LoginError.RequestDenied, "Attach failed - " + error.Message, result.ErrorInfo);
            case Category.InvalidInstallCredentials:
                return FailAttach(LoginError.InvalidInstallCredentials,
                    "The install credentials are invalid or have been revoked.", result.ErrorInfo);
            default:
                return await LogOutAfter(FailAttach(LoginError.Unknown, $"Unexpected securing error: {error.Category}",
                    result.ErrorInfo, credentials));
        }

        // Used where the channel should not stay logged in after a failure. A network still logged
        // in would hand the same token to the next attempt without asking, as
        // FacebookWrapper.Login does. If no channel has the method, null is passed on.
        Task<AttachResult> LogOutAfter(AttachResult failure) => Task.FromResult(failure).EnsureChannelLogoutOnFailure(
            LoginChannels.FirstOrDefault(channel => channel.AuthenticationMethod == credentials.Type));
    }

    /// <summary>The login is attached to this very user.</summary>
    async Task<bool> IsOwnLogin(AccountDetails account, LoginCredentials credentials) =>
        account.UserAccount is { } user
        && (await identityService.Info(credentials, settings.CustomAttributes))
            .GetValueOrDefaultOnError()?.UserAccount?.Id == user.Id;

    /// <summary>
    /// Borrows the confirmation from attaching. The new account's result is wrapped as an
    /// AttachResult for that purpose and turned back at the end.
    /// </summary>
    async Task<SignInResult> CreateEmailAccount(LoginCredentials credentials) =>
        ToSignInResult(await CreateOrAttachEmail(credentials,
            async () => ToAttachResult(await CreateNewAccount(credentials, null))));

    /// <summary>
    /// Before an address is used for the first time the player confirms it and, where he has to be asked, agrees to
    /// mails or not.
    /// </summary>
    async Task<AttachResult> CreateOrAttachEmail(LoginCredentials credentials, Func<Task<AttachResult>> attach)
    {
        // An account that has a user already, or a login that is no email, is attached with no
        // prompt, and no contact is saved.
        if (Account?.UserAccount is not null || !credentials.Type.IsEmail()) return await attach();
        var address = credentials.Identifier!;
        var showConsent = true;
        if (Account is not null)
        {
            var isNeeded = await messagingService.ShouldShowConsentPrompt(address);
            // Consent is asked for unless the service clearly says it is not needed. With no
            // account, or when the request fails, showConsent stays true.
            showConsent = !isNeeded.IsSuccessful || isNeeded.SuccessValue!.ShowConsent;
        }
        var requested = showConsent ? "optin_requested" : "na";
        tracking.FlowStep(credentials.Type, TrackFlowState.CreateConfirm, TrackPromptAction.View, requested);
        var answer = await settings.AuthFlowCallbacks.OnConfirmCreateAccount(address, showConsent);
        if (!answer.Confirmed)
        {
            tracking.FlowStep(credentials.Type, TrackFlowState.CreateConfirm, TrackPromptAction.Cancel, requested);
            return FailAttach(LoginError.SecuringCanceledLogin, null, null, credentials);
        }
        // An answer to a question that was not shown does not count: with showConsent false, even
        // an OptIn of true becomes null and is tracked as na.
        var optIn = showConsent ? answer.OptIn : null;
        var decision = optIn switch { true => "optin", false => "optout", null => "na" };
        tracking.FlowStep(credentials.Type, TrackFlowState.CreateConfirm, TrackPromptAction.Submit, decision);
        var result = await attach();
        if (result.IsSuccessful)
        {
            tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Success, decision);
            // Runs only after success and is not awaited, so a contact that cannot be saved
            // neither delays nor changes the result; it is logged.
            _ = SaveContact(address, optIn).LogIfAnyErrors(Log<AuthenticationFlow>.Instance, "Save Email Contact");
        }
        else
        {
            // The error is either a conflict or a LoginErrorInfo, so the step carries the word
            // AttachConflict or the name of the LoginError.
            tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Fail,
                result.ErrorValue!.Match(_ => nameof(AttachConflict), info => info.LoginError.ToString()));
        }
        return result;
    }

    /// <summary>
    /// A null optIn means that the player gave no decision. It is passed on as null and not as a
    /// refusal.
    /// </summary>
    async Task SaveContact(string address, bool? optIn)
    {
        var saved = await messagingService.SaveEmailContact(address, settings.Locale, optIn);
        if (!saved.IsSuccessful) Log<AuthenticationFlow>.Error("Save Email Contact Failed - {0}", saved.ErrorValue);
    }
}
