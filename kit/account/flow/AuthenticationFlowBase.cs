namespace Corvane.Account;

/// <summary>The flow as games use it. Other packages may put themselves around the real one.</summary>
public abstract class AuthenticationFlowBase : IDisposable
{
    public abstract AccountDetails? Account { get; }
    public abstract IReadOnlyList<LoginChannelBase> LoginChannels { get; }

    public abstract Task<SignInResult> Login(bool frictionlessRecover);
    public abstract Task<SignInResult> Login(AccountDetails accountToLogin);
    public abstract Task<SignInResult> Login(AuthenticationMethod authMethod, bool createGameAccountIfNotFound);
    public abstract Task<SignInResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound);
    public abstract Task<SignInResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound);
    public abstract Task<SignInResult> LoginNew(bool frictionlessRecover);
    public abstract Task<SignInResult> LoginExisting();
    public abstract Task<SignInResult> RecoverWithCredentials(InstallCredentials installCredentials);
    public abstract Task<AttachResult> Attach(AuthenticationMethod authMethod);
    public abstract Task<AttachResult> Attach(SsoToken ssoToken);
    public abstract Task<SignInResult> Detach(AuthenticationMethod authMethod);
    public abstract Task<AttachResult> UpdateEmail();
    public abstract Task<Result<AccountDetails, VerifyErrorInfo>> VerifyAccount();
    public abstract Task<Result<AccountDetails, ImpersonateError>> Impersonate(AccountImpersonated impersonated);
    public abstract Task<Result<LogoutError>> Logout();
    public abstract void Dispose();
}
