/*
 * Gets a session from what is at hand: the token of a held account, its install credentials, a
 * login found without prompting, or a new guest account. Each way asks identityService, then
 * either saves the account through SaveAndSucceed or maps the error's category to a LoginError.
 * LoginAccount falls back on RecoverWithCredentials when the token is refused, and
 * FrictionlessAuthentication on CreateNewAccount when no login is found or the player declines it.
 * Refresh and create answer a security challenge by resolving it and calling themselves again with
 * the proof.
 */
using Category = Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

// Accounts that need no login: those held already, and new guests.
public sealed partial class AuthenticationFlow
{
    /// <summary>Wherever accounts of guests are made, whatever the language of the game is.</summary>
    const string GuestLocale = "en_US";

    /// <summary>
    /// For an account whose token the service does not take any more. Only guests come back this way.
    /// </summary>
    public override Task<SignInResult> RecoverWithCredentials(InstallCredentials installCredentials) =>
        Unless(IsRefused(installCredentials, "installCredentials"), () => Recover(installCredentials));

    /// <summary>
    /// Sends the install credentials without any token, which is why it can still work after
    /// LoginAccount has had its token refused.
    /// </summary>
    async Task<SignInResult> Recover(InstallCredentials installCredentials)
    {
        TrackAccount(TrackFlowState.RecoverWithCredentials, TrackPromptAction.Submit);
        var result = await identityService.RecoverWithCredentials(installCredentials, settings.CustomAttributes);
        if (result.IsSuccessful)
        {
            TrackAccount(TrackFlowState.RecoverWithCredentials, TrackPromptAction.Success);
            return SaveAndSucceed(AccountDetails.From(result.SuccessValue!, Account));
        }
        var category = result.ErrorValue!.Category;
        TrackAccount(TrackFlowState.RecoverWithCredentials, TrackPromptAction.Fail, category.ToString());
        // A challenge is not resolved here, as it is in LoginAccount and CreateNewAccount. It
        // shows that the account is not a guest's, so the caller is told to use Login.
        return category switch
        {
            Category.NotFound => Fail(LoginError.AccountNotFound),
            Category.SecurityChallenge => Fail(LoginError.Preconditions,
                "Received security cChallenge. The account is not anonymous. Call Login method instead.",
                result.ErrorInfo),
            Category.NoConnection =>
                Fail(LoginError.NoConnection, "Error while attempting to recover the account - no Internet connection.",
                    result.ErrorInfo),
            _ => Fail(LoginError.Unknown, "Error while attempting to recover the account.", result.ErrorInfo),
        };
    }

    /// <summary>Gets a new token for an account that is held here.</summary>
    async Task<SignInResult> LoginAccount(AccountDetails account, SecurityLoginCredentials? securityLogin)
    {
        TrackAccount(TrackFlowState.Refresh, TrackPromptAction.Submit);
        // The first call has a null securityLogin; only the repeat after a challenge brings a
        // proof. The sign-on token goes along if the account has one.
        var result = await identityService.RefreshToken(
            account.InstallCredentials, account.CvisToken.Token, securityLogin, account.SsoToken?.Token,
            settings.CustomAttributes);
        if (result.IsSuccessful)
        {
            TrackAccount(TrackFlowState.Refresh, TrackPromptAction.Success);
            return SaveAndSucceed(AccountDetails.From(result.SuccessValue!, account));
        }
        var error = result.ErrorValue!;
        switch (error.Category)
        {
            case Category.NotFound:
                // The service knows no such account, so credentials kept here would only bring the
                // same answer at the next try.
                await RemoveAccountCredentials(account);
                return Fail(LoginError.AccountNotFound, "Token issue failed - account not found", result.ErrorInfo);
            case Category.SecurityChallenge:
                // Cancel closes the attempt that was challenged, and the repeated call opens a new
                // one. A challenge that is solved is thus tracked as Submit, Cancel, Submit,
                // Success. The service may challenge the repeat as well, which leads to another
                // round.
                TrackAccount(TrackFlowState.Refresh, TrackPromptAction.Cancel);
                var proof = await ResolveSecurityChallenge(SecurityChallengeInfo.ParseUnwrapping(error.Detail), null);
                return proof.IsSuccessful ? await LoginAccount(account, proof.SuccessValue) : Challenged(proof);
            case Category.NoConnection:
                return Fail(LoginError.NoConnection, "Token issue failed - no Internet connection.", result.ErrorInfo);
            case Category.RequestDenied:
                return Fail(LoginError.RequestDenied, "Token issue failed - " + error.Message, result.ErrorInfo);
            case Category.InvalidInstallCredentials:
                await RemoveAccountCredentials(account);
                TrackAccount(TrackFlowState.Refresh, TrackPromptAction.Fail, error.Category.ToString());
                return Fail(LoginError.InvalidInstallCredentials,
                    "The install credentials are invalid or have been revoked.", result.ErrorInfo);
            case Category.InvalidCvisToken:
                // The same token would be refused at every start. The credentials alone may still do.
                var recovered = await RecoverWithCredentials(account.InstallCredentials);
                // If recovery fails too, its own error is not passed on: the caller gets
                // InvalidAuthToken with the details of the refused refresh. A recovery that failed
                // for want of a connection is therefore reported as InvalidAuthToken, and its real
                // category is found only in the tracking step that Recover sends.
                return recovered.IsSuccessful
                    ? recovered
                    : Fail(LoginError.InvalidAuthToken, "Token exchange failed. Can't verify cvis auth token.",
                        result.ErrorInfo);
            default:
                TrackAccount(TrackFlowState.Refresh, TrackPromptAction.Fail, error.Category.ToString());
                return Fail(LoginError.Unknown, "Token issue failed.", result.ErrorInfo);
        }
    }

    /// <summary>Makes the account of a guest.</summary>
    async Task<SignInResult> CreateNewAccount(SecurityLoginCredentials? securityLogin)
    {
        TrackAccount(TrackFlowState.Create, TrackPromptAction.Submit);
        var result = await identityService.Create(null, GuestLocale, null, null, securityLogin,
            settings.CustomAttributes);
        if (result.IsSuccessful)
        {
            TrackAccount(TrackFlowState.Create, TrackPromptAction.Success);
            // No earlier account is handed to From, so nothing of one can pass into the new
            // guest's. Refresh and Detach hand in the account they started with.
            return SaveAndSucceed(AccountDetails.From(result.SuccessValue!, null));
        }
        var error = result.ErrorValue!;
        switch (error.Category)
        {
            case Category.SecurityChallenge:
                TrackAccount(TrackFlowState.Create, TrackPromptAction.Cancel);
                var proof = await ResolveSecurityChallenge(SecurityChallengeInfo.ParseUnwrapping(error.Detail), null);
                if (proof.IsSuccessful) return await CreateNewAccount(proof.SuccessValue);
                // Tracked with the reason the proof failed, so an unsolved challenge reads Submit,
                // Cancel, Fail. With a proof the method has already returned through the repeated
                // call.
                TrackAccount(TrackFlowState.Create, TrackPromptAction.Fail, proof.ErrorValue!.LoginError.ToString());
                return Challenged(proof);
            case Category.NoConnection:
                return Fail(LoginError.NoConnection, "Create account failed - no Internet connection.",
                    result.ErrorInfo);
            case Category.InvalidEmailAddress:
                return Fail(LoginError.InvalidEmailAddress, "Create account failed - invalid email address.",
                    result.ErrorInfo);
            case Category.RequestDenied:
                return Fail(LoginError.RequestDenied, "Create account failed - " + error.Message, result.ErrorInfo);
            default:
                TrackAccount(TrackFlowState.Create, TrackPromptAction.Fail, error.Category.ToString());
                return Fail(LoginError.Unknown, "Create account failed.", result.ErrorInfo);
        }
    }

    /// <summary>Looks for a login that needs no help from the player; a guest's account is what remains.</summary>
    async Task<SignInResult> FrictionlessAuthentication()
    {
        // Having found no login is no failure: the player simply starts as a guest.
        if (await FindFrictionlessLogin() is not { } credentials) return await CreateNewAccount(null);
        tracking.FlowStep(credentials.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.View);
        // The handler may be null by its type, and the exclamation mark checks nothing at run
        // time. Whoever calls this method has to know that it is set.
        var choice = await settings.HandleFrictionlessRecovery!(new(credentials.Type));
        switch (choice)
        {
            case FrictionlessRecoveryChoice.RecoverOrCreateAttached:
                tracking.FlowStep(credentials.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.Success);
                return await CreateOrRecoverAccount(credentials, true);
            case FrictionlessRecoveryChoice.Cancel:
                // To decline the login that was found is not to give up signing in. The choice is
                // tracked as View, then Cancel, and a guest account is made next.
                tracking.FlowStep(credentials.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.Cancel);
                return await CreateNewAccount(null);
            // Reached by a value the switch does not know, such as a choice added to the enum
            // later. No account is made then, and the failure carries the credentials that were
            // found.
            default:
                tracking.FlowStep(credentials.Type, TrackFlowState.FrictionlessChoice, TrackPromptAction.Fail,
                    "Unknown: " + choice);
                return Fail(LoginError.Unknown, $"Unknown FrictionlessRecoveryChoice enum: {choice}.",
                    null, credentials);
        }
    }

    /// <summary>The first that is found: the sign-on token, then the channels in their order.</summary>
    async Task<LoginCredentials?> FindFrictionlessLogin()
    {
        if (await Try(AuthenticationMethod.CorvaneSso, FindSignOnToken) is { } known) return known;
        // A channel's error result becomes null, just as a login that is not there, and the next
        // channel is asked. Channels after the first that answers with credentials are not asked,
        // so the order of LoginChannels decides which login is offered.
        foreach (var channel in LoginChannels.Where(channel => channel.SupportsFrictionless))
            if (await Try(channel.AuthenticationMethod,
                    async () => (await channel.LoginFrictionless()).GetValueOrDefaultOnError()) is { } found)
                return found;
        return null;

        static async Task<LoginCredentials?> Try(AuthenticationMethod method, Func<Task<LoginCredentials?>> find)
        {
            // Keeps one broken channel from ending the whole search: the exception is logged and
            // counts as nothing found. A cancelled operation is passed over without a log entry.
            try
            {
                return await find();
            }
            catch (Exception e)
            {
                if (e is not OperationCanceledException)
                    Log<AuthenticationFlow>.Error(e, "login {0} failed frictionless login", method);
                return null;
            }
        }
    }

    async Task<LoginCredentials?> FindSignOnToken()
    {
        if (settings.DisableSso || ssoTokenStore.Get() is not { } info) return null;
        tracking.FlowStep(AuthenticationMethod.CorvaneSso, TrackFlowState.ConnectFrictionless,
            TrackPromptAction.Submit);
        // Success means here that a token was found in the store. Whether the service has an
        // account for it is asked only afterwards and gets no step of its own.
        tracking.FlowStep(AuthenticationMethod.CorvaneSso, TrackFlowState.ConnectFrictionless,
            TrackPromptAction.Success);
        var credentials = new LoginCredentials(AuthenticationMethod.CorvaneSso, info.UserAccount.Id.ToString(),
            info.SsoToken.Token);
        // Three outcomes: a request that fails gives null, an account that exists gives the
        // credentials, and one that does not is logged and gives null. With null the search goes
        // on to the channels.
        var exists = await identityService.UserAccountExists(credentials);
        if (!exists.IsSuccessful) return null;
        if (exists.SuccessValue) return credentials;
        Log<AuthenticationFlow>.Error("login {0} failed frictionless login: SsoToken does not have user account",
            AuthenticationMethod.CorvaneSso);
        return null;
    }

    /// <summary>
    /// Call it only with a failed proof, since ErrorValue is read unchecked. Refresh and create
    /// share it, text included, so the LoginError inside is what tells cases apart.
    /// </summary>
    static SignInResult Challenged(Result<SecurityLoginCredentials, LoginErrorInfo> proof) =>
        SignInResult.Error(proof.ErrorValue!, "Create account failed because of security challenge", proof.ErrorInfo);

    /// <summary>
    /// Requests can outlast the flow; an answer that arrives after disposal is no longer tracked
    /// here.
    /// </summary>
    void TrackAccount(TrackFlowState state, TrackPromptAction action, string? context = null)
    {
        if (!isDisposed) tracking.FlowStep(TrackCvisAccount.GameAccount, state, action, context);
    }
}
