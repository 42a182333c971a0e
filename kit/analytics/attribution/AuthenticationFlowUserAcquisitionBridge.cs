/*
 * Wraps another authentication flow and passes each call straight on to it. Only the two Attach
 * overloads do more: both go through Register, which waits for the outcome and reports each
 * attached method to the tracker as a registration. Callers get the inner flow's result either
 * way. Disposing the bridge also disposes the wrapped flow and ends the reporting.
 */
using Corvane.Account;

namespace Corvane.Attribution;

/// <summary>Tells the tracker of every login that was attached. All else is the flow's own.</summary>
public sealed class AuthenticationFlowUserAcquisitionBridge(AuthenticationFlowBase flow, UATrackerBase tracker)
    : AuthenticationFlowBase
{
    /// <summary>A login that is attached meanwhile has nobody to be told to any more.</summary>
    bool isDisposed;

    public override AccountDetails? Account => flow.Account;
    public override IReadOnlyList<LoginChannelBase> LoginChannels => flow.LoginChannels;

    public override Task<AttachResult> Attach(AuthenticationMethod authMethod) =>
        Register(flow.Attach(authMethod), [authMethod]);
    /// <summary>
    /// One token may stand for several authentication methods, and each of them is reported
    /// separately.
    /// </summary>
    public override Task<AttachResult> Attach(SsoToken ssoToken) =>
        Register(flow.Attach(ssoToken), ssoToken.AuthenticationContexts);

    public override Task<SignInResult> Login(bool frictionlessRecover) => flow.Login(frictionlessRecover);
    public override Task<SignInResult> Login(AccountDetails accountToLogin) => flow.Login(accountToLogin);
    public override Task<SignInResult> Login(AuthenticationMethod authMethod, bool createGameAccountIfNotFound) =>
        flow.Login(authMethod, createGameAccountIfNotFound);
    public override Task<SignInResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound) =>
        flow.Login(ssoToken, createGameAccountIfNotFound);
    public override Task<SignInResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound) =>
        flow.Login(loginCredentials, createGameAccountIfNotFound);
    public override Task<SignInResult> LoginNew(bool frictionlessRecover) => flow.LoginNew(frictionlessRecover);
    public override Task<SignInResult> LoginExisting() => flow.LoginExisting();
    public override Task<SignInResult> RecoverWithCredentials(InstallCredentials installCredentials) =>
        flow.RecoverWithCredentials(installCredentials);
    public override Task<SignInResult> Detach(AuthenticationMethod authMethod) => flow.Detach(authMethod);
    public override Task<AttachResult> UpdateEmail() => flow.UpdateEmail();
    public override Task<Result<AccountDetails, VerifyErrorInfo>> VerifyAccount() => flow.VerifyAccount();
    public override Task<Result<AccountDetails, ImpersonateError>> Impersonate(AccountImpersonated impersonated) =>
        flow.Impersonate(impersonated);
    public override Task<Result<LogoutError>> Logout() => flow.Logout();

    public override void Dispose()
    {
        // Set before the inner flow is disposed, so that an attach which ends during that disposal
        // is no longer reported.
        isDisposed = true;
        flow.Dispose();
    }

    /// <summary>
    /// The inner attach is already running when this is called. The methods are gone through only
    /// once it has succeeded.
    /// </summary>
    Task<AttachResult> Register(Task<AttachResult> attaching, IEnumerable<AuthenticationMethod> methods) =>
        attaching.CallbackOrForwardErrors(ended =>
        {
            // An unsuccessful attach reports nothing. The flag is read when the attach ends, not
            // when it begins, so disposal in between counts.
            if (ended.Result.PeekSuccessful && !isDisposed)
                foreach (var method in methods) tracker.OnRegistration(method.ToSnid());
            // Hands on the very result of the inner flow, whether or not anything was reported.
            return ended.Result;
        });
}
