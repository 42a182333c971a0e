using Category = Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

// Signing in with a login: to the account that it leads to, or with a new one.
public sealed partial class AuthenticationFlow
{
    async Task<SignInResult> CreateOrRecoverAccount(LoginCredentials credentials, bool createIfNotFound)
    {
        if (!createIfNotFound) return await RecoverExistingAccount(credentials, null, false);
        var hasAccount = await identityService.GameAccountExists(credentials);
        if (!hasAccount.IsSuccessful) return Unanswered(hasAccount, "GameAccountExists", credentials);
        if (hasAccount.SuccessValue)
        {
            tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.View);
            return await RecoverExistingAccount(credentials, null, true);
        }
        if (credentials.Type != AuthenticationMethod.CorvaneEmailUnverified)
            return await CreateEmailAccount(credentials);
        var hasUser = await identityService.UserAccountExists(credentials);
        if (!hasUser.IsSuccessful) return Unanswered(hasUser, "UserAccountExists", credentials);
        // An address that somebody uses in another game has to be proved first.
        return hasUser.SuccessValue
            ? await CreateNewAccount(new(AuthenticationMethod.CorvaneEmailAuthCode, credentials.Identifier, ""), null)
            : await CreateEmailAccount(credentials);
    }

    static SignInResult Unanswered(Result<bool, IdentityServiceError> result, string call, LoginCredentials credentials)
    {
        var isForGame = call == "GameAccountExists";
        var (error, text) = result.ErrorValue!.Category switch
        {
            Category.InvalidExtToken when isForGame => (LoginError.InvalidExtToken, "invalid external token."),
            Category.NoConnection => (LoginError.NoConnection, "no Internet connection."),
            Category.InvalidEmailAddress => (LoginError.InvalidEmailAddress, "invalid email address."),
            Category.RequestDenied => (LoginError.RequestDenied, "request denied."),
            Category.UndeliverableEmailAddress =>
                (LoginError.UndeliverableEmailAddress, "undeliverable email address."),
            _ => (LoginError.Unknown, isForGame ? "." : ""),
        };
        return Fail(error, $"{call}() request failed: {text}", result.ErrorInfo, credentials);
    }

    async Task<SignInResult> RecoverExistingAccount(LoginCredentials credentials,
        SecurityLoginCredentials? securityLogin, bool createIfNotFound)
    {
        if (credentials.Type == AuthenticationMethod.CorvaneEmailUnverified)
            return await RecoverWithCode(credentials, securityLogin, createIfNotFound);

        tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Submit);
        var result = await identityService.Recover(credentials, settings.Locale, null, null, securityLogin,
            settings.CustomAttributes);
        if (result.IsSuccessful)
        {
            tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Success);
            return SaveAndSucceed(AccountDetails.From(result.SuccessValue!, null));
        }
        var error = result.ErrorValue!;
        switch (error.Category)
        {
            case Category.SecurityChallenge:
                var proof = await ResolveSecurityChallenge(SecurityChallengeInfo.ParseUnwrapping(error.Detail), null);
                if (proof.IsSuccessful)
                {
                    tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Cancel);
                    return await RecoverExistingAccount(credentials, proof.SuccessValue, false);
                }
                tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Fail,
                    proof.ErrorInfo!.Message);
                return proof.ErrorValue!.LoginError == LoginError.UndeliverableEmailAddress
                    ? Fail(LoginError.RecoveringUndeliverableEmailAddress, proof.ErrorInfo!.Message, null,
                        proof.ErrorValue.LoginCredentials)
                    : SignInResult.Error(proof.ErrorInfo!);
            case Category.NotFound when createIfNotFound:
                return await CreateNewAccount(credentials, securityLogin);
            case Category.NoConnection:
                return Fail(LoginError.NoConnection,
                    "Error while attempting to recover the account - no Internet connection.",
                    result.ErrorInfo, credentials);
            case Category.InvalidEmailAddress:
                return Fail(LoginError.InvalidEmailAddress, "Recover account failed - invalid email address",
                    result.ErrorInfo, credentials);
            case Category.RequestDenied:
                return Fail(LoginError.RequestDenied, "Recover account failed - " + error.Message, result.ErrorInfo);
            case Category.UndeliverableEmailAddress:
                return Fail(LoginError.RecoveringUndeliverableEmailAddress,
                    "Recover account failed - undeliverable email address", result.ErrorInfo, credentials);
            default:
                tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Fail,
                    error.Category.ToString());
                return Fail(LoginError.Unknown, "Error while attempting to recover the account.",
                    result.ErrorInfo, credentials);
        }
    }

    /// <summary>An address alone opens no account: its owner has to type the code that is mailed to it.</summary>
    async Task<SignInResult> RecoverWithCode(LoginCredentials credentials, SecurityLoginCredentials? securityLogin,
        bool createIfNotFound)
    {
        var requested = await identityService.RequestAuthCode(credentials, settings.Locale, AuthContext.Recover);
        if (!requested.IsSuccessful)
        {
            LogIfAddressIsRefused(nameof(RecoverExistingAccount), credentials.Type, requested.ErrorValue!);
            var message = "Recover account failed at requesting AuthCode: " + requested.ErrorValue!.Message;
            tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Fail, message);
            var (error, text) = requested.ErrorValue.Category switch
            {
                Category.InvalidEmailAddress => (LoginError.InvalidEmailAddress, " - invalid email address."),
                Category.UndeliverableEmailAddress =>
                    (LoginError.RecoveringUndeliverableEmailAddress, " - undeliverable email address."),
                Category.RequestDenied => (LoginError.RequestDenied, " - request denied."),
                _ => (LoginError.RequestAuthCodeError, null),
            };
            return Fail(error, text is null ? message : "Recover account failed at requesting AuthCode" + text,
                requested.ErrorInfo, credentials);
        }
        if (requested.SuccessValue != VerificationMethod.Code)
        {
            var message = $"Verification method not implemented yet: {requested.SuccessValue}";
            tracking.FlowStep(credentials.Type, TrackFlowState.AccountRecovery, TrackPromptAction.Fail, message);
            return Fail(LoginError.InvalidVerificationMethod, message, null, credentials);
        }
        return await PromptAuthCodeLoop(credentials.Identifier!, AuthContext.Recover) is { } proved
            ? await RecoverExistingAccount(proved, securityLogin, createIfNotFound)
            : Fail(LoginError.SecuringCanceledLogin, "User canceled getting an auth code", null, credentials);
    }

    async Task<SignInResult> CreateNewAccount(LoginCredentials credentials, SecurityLoginCredentials? securityLogin)
    {
        if (credentials is { Type: AuthenticationMethod.CorvaneEmailAuthCode, Secret: null or "" })
            return await CreateWithCode(credentials);

        tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Submit);
        var result = await identityService.Create(credentials, settings.Locale, null, null, securityLogin,
            settings.CustomAttributes);
        if (result.IsSuccessful)
        {
            tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Success);
            SaveAndSetSession(AccountDetails.From(result.SuccessValue!, null));
            return await OfferVerification(credentials, result.SuccessValue!.VerificationMethod);
        }
        var error = result.ErrorValue!;
        if (error.Category == Category.SecurityChallenge)
        {
            tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Cancel);
            var proof = await ResolveSecurityChallenge(
                SecurityChallengeInfo.ParseUnwrapping(error.Detail), credentials);
            return proof.IsSuccessful
                ? await CreateNewAccount(credentials, proof.SuccessValue)
                : SignInResult.Error(proof.ErrorInfo!);
        }
        tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Fail, error.Category.ToString());
        // It had none a moment ago: the account is there, and only the answer was lost.
        if (error.Category == Category.AccountAlreadyExists)
            return await RecoverExistingAccount(credentials, securityLogin, false);
        var (loginError, text) = error.Category switch
        {
            Category.InvalidExtToken => (LoginError.InvalidExtToken, error.Message),
            Category.NoConnection => (LoginError.NoConnection, "no Internet connection."),
            Category.InvalidEmailAddress or Category.UndeliverableEmailAddress =>
                (LoginError.InvalidEmailAddress, "invalid email address."),
            Category.RequestDenied => (LoginError.RequestDenied, error.Message),
            _ => (LoginError.Unknown, error.Message),
        };
        return Fail(loginError, "Create account failed: " + text, result.ErrorInfo, credentials);
    }

    /// <summary>The account is made as soon as the right code is typed.</summary>
    async Task<SignInResult> CreateWithCode(LoginCredentials credentials)
    {
        var requested = await identityService.RequestAuthCode(credentials, settings.Locale, AuthContext.Recover);
        if (!requested.IsSuccessful)
        {
            var category = requested.ErrorValue!.Category;
            tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Fail, category.ToString());
            var (error, text) = category switch
            {
                Category.InvalidEmailAddress => (LoginError.InvalidEmailAddress, "invalid email address."),
                Category.UndeliverableEmailAddress =>
                    (LoginError.RecoveringUndeliverableEmailAddress, "undeliverable email address."),
                Category.RequestDenied => (LoginError.RequestDenied, "request denied."),
                _ => (LoginError.RequestAuthCodeError, category.ToString()),
            };
            return Fail(error, "CreateNewAccount(CorvaneEmailAuthCode) failed at requesting AuthCode: " + text,
                requested.ErrorInfo, credentials);
        }
        if (requested.SuccessValue != VerificationMethod.Code)
        {
            var message =
                $"CreateNewAccount(CorvaneEmailAuthCode) got invalid verification method: {requested.SuccessValue}.";
            tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Fail, message);
            return Fail(LoginError.InvalidVerificationMethod, message, null, credentials);
        }
        if (await PromptCreateAuthCodeLoop(credentials.Identifier!) is not null) return SignInResult.Success(Account!);
        tracking.FlowStep(credentials.Type, TrackFlowState.Create, TrackPromptAction.Cancel);
        return Fail(LoginError.SecuringCanceledLogin, "User canceled submitting an auth code", null, credentials);
    }

    /// <summary>A new address may be proved at once; whoever does not want to is signed in all the same.</summary>
    async Task<SignInResult> OfferVerification(LoginCredentials credentials, VerificationMethod? method)
    {
        if (credentials.Type != AuthenticationMethod.CorvaneEmailUnverified || method is null)
            return SignInResult.Success(Account!);
        if (method == VerificationMethod.Link)
        {
            await TellOfLink(TrackEmailLinkReason.OptionalVerification, credentials.Identifier!);
            return SignInResult.Success(Account!);
        }
        return await PromptAuthCodeLoop(credentials.Identifier!, AuthContext.Create) is { } proved
            ? await LoginAccount(Account!, ToSecurityLogin(proved))
            : SignInResult.Success(Account!);
    }

    async Task TellOfLink(TrackEmailLinkReason reason, string address)
    {
        tracking.EmailLink(reason, TrackPromptAction.View);
        await settings.AuthFlowCallbacks.OnVerificationLinkSent(address);
        tracking.EmailLink(reason, TrackPromptAction.Success);
    }

    static SecurityLoginCredentials ToSecurityLogin(LoginCredentials proved) =>
        new(SecurityLoginType.CorvaneEmailAuth, proved.Identifier, proved.Secret);
}
