using Category = Corvane.Account.IdentityServiceErrorCategory;
using ImpersonateResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Account.ImpersonateError>;
using LoginResult = Corvane.Core.Result<Corvane.Account.LoginCredentials, Corvane.Account.LoginErrorInfo>;

namespace Corvane.Account;

/// <summary>
/// Signs the player in: with an account that this installation holds, as a new guest, or with a login. It also attaches
/// logins to the account, and signs out. Whatever succeeds is stored and becomes the session of the service client;
/// what fails leaves the player as he was. Several operations may run at once, and the last that succeeds counts.
/// </summary>
public sealed partial class AuthenticationFlow
    : AuthenticationFlowBase, ISecurityChallengeResolver, IAuthenticationStore
{
    readonly AuthenticationFlowSettings settings;
    readonly AccountStorePreferences accountStore;
    readonly SingularSsoTokenStore ssoTokenStore;
    readonly AuthenticationFlowTracking tracking;
    readonly IdentityService identityService;
    readonly MessagingService messagingService;
    readonly ServiceClientBase serviceClient;
    AccountDetails? current;
    bool isDisposed;
    bool impersonating;

    public AuthenticationFlow(
        AuthenticationFlowSettings settings, AccountStorePreferences accountStore, SingularSsoTokenStore ssoTokenStore,
        AuthenticationFlowTracking tracking, IdentityService identityService, MessagingService messagingService,
        ServiceClientBase serviceClient, IEnumerable<LoginChannelBase> loginChannels)
    {
        isDisposed = !Given.All((settings, "settings"), (accountStore, "accountStore"),
            (ssoTokenStore, "ssoTokenStore"),
            (tracking, "tracking"), (identityService, "identityService"), (messagingService, "messagingService"),
            (serviceClient, "serviceClient"), (loginChannels, "loginChannels"));
        this.settings = settings;
        this.accountStore = accountStore;
        this.ssoTokenStore = ssoTokenStore;
        this.tracking = tracking;
        this.identityService = identityService;
        this.messagingService = messagingService;
        this.serviceClient = serviceClient;
        LoginChannels = isDisposed
            ? []
            : [.. loginChannels.Select(channel => new LoginChannelTracked(channel, tracking))];
    }

    /// <summary>Who is signed in.</summary>
    public override AccountDetails? Account => current;

    public override IReadOnlyList<LoginChannelBase> LoginChannels { get; }

    /// <summary>
    /// The sign-in of every start: the account that was used last, and a new one only when there is none.
    /// </summary>
    public override Task<SignInResult> Login(bool frictionlessRecover) =>
        Unless(isDisposed,
            () => accountStore.GetLastUsedAccount() is { } account ? Login(account) : LoginNew(frictionlessRecover));

    /// <summary>
    /// Leaves stored accounts alone. A login that is found without asking may lead to an older account.
    /// </summary>
    public override Task<SignInResult> LoginNew(bool frictionlessRecover) => Unless(isDisposed, () =>
        frictionlessRecover && settings.HandleFrictionlessRecovery is not null
            ? FrictionlessAuthentication()
            : CreateNewAccount(null));

    public override Task<SignInResult> LoginExisting() => Unless(isDisposed, () =>
        accountStore.GetLastUsedAccount() is { } account
            ? Login(account)
            : Task.FromResult(Fail(LoginError.NoLoginAvailable)));

    public override Task<SignInResult> Login(AccountDetails accountToLogin) =>
        Unless(IsRefused(accountToLogin, "accountToLogin"), () => LoginAccount(accountToLogin, null));

    public override Task<SignInResult> Login(SsoToken ssoToken, bool createGameAccountIfNotFound) =>
        Unless(IsRefused(ssoToken, "ssoToken"), () => Login(ToCredentials(ssoToken), createGameAccountIfNotFound));

    public override Task<SignInResult> Login(LoginCredentials loginCredentials, bool createGameAccountIfNotFound) =>
        Unless(IsRefused(loginCredentials, "loginCredentials"),
            () => CreateOrRecoverAccount(loginCredentials, createGameAccountIfNotFound));

    /// <summary>Asks the player for what the method needs.</summary>
    public override Task<SignInResult> Login(
        AuthenticationMethod authMethod, bool createGameAccountIfNotFound) => Unless(isDisposed, async () =>
    {
        if (authMethod.IsEmail())
        {
            var prompt = new CorvaneAccountLoginFlow(authMethod, tracking, false, async credentials =>
                ToAttachResult(await CreateOrRecoverAccount(credentials, createGameAccountIfNotFound)));
            settings.AuthFlowCallbacks.OnPromptUserAccountLogin(prompt);
            return ToSignInResult(await prompt.CompletionTask);
        }
        if (authMethod == AuthenticationMethod.CorvaneSso)
            return ssoTokenStore.Get() is { } known
                ? await Login(known.SsoToken, false)
                : Fail(LoginError.NoLoginAvailable);
        var login = await LoginThroughChannel(authMethod);
        return login.IsSuccessful
            ? await CreateOrRecoverAccount(login.SuccessValue!, createGameAccountIfNotFound)
            : SignInResult.Error(login.ErrorInfo!);
    });

    /// <summary>Acts as another player until <see cref="Logout"/>. Nothing is stored.</summary>
    public override Task<ImpersonateResult> Impersonate(AccountImpersonated impersonated)
    {
        if (IsRefused(impersonated, "impersonated"))
            return Task.FromResult(ImpersonateResult.Error(ImpersonateError.Preconditions));
        impersonating = true;
        current = AccountDetails.From(impersonated);
        serviceClient.SetSession(current.ToUserSession());
        return Task.FromResult(ImpersonateResult.Success(current));
    }

    /// <summary>The account is forgotten here. A guest's account is lost with it.</summary>
    public override async Task<Result<LogoutError>> Logout()
    {
        if (isDisposed) return Result<LogoutError>.Error(LogoutError.Preconditions);
        if (Account is not { } account) return Result<LogoutError>.Error(LogoutError.NotLoggedIn);
        await Task.WhenAll(LoginChannels.Where(channel => IsUsedBy(account.UserAccount, channel.AuthenticationMethod))
            .Select(AuthenticationFlowUtils.LogOutOf));
        Forget(account);
        serviceClient.SetSession(null);
        impersonating = false;
        current = null;
        return Result<LogoutError>.Success();
    }

    /// <summary>
    /// The account becomes the current one, now and at the next start. What ends only after the game has begun anew
    /// changes nothing: somebody else may be playing by then.
    /// </summary>
    public void SaveAndSetSession(AccountDetails accountDetails)
    {
        if (isDisposed) return;
        current = accountDetails;
        accountStore.Save(accountDetails);
        if (accountDetails is { UserAccount: { } user, SsoToken: { } token }) ssoTokenStore.Save(new(user, token));
        serviceClient.SetSession(accountDetails.ToUserSession());
    }

    public override void Dispose() => isDisposed = true;

    SignInResult SaveAndSucceed(AccountDetails accountDetails)
    {
        SaveAndSetSession(accountDetails);
        return SignInResult.Success(accountDetails);
    }

    /// <summary>The service no longer knows the credentials, so the next start must not try them again.</summary>
    async Task RemoveAccountCredentials(AccountDetails account)
    {
        if (account.IsSameAccount(Account)) (await Logout()).DiscardErrors();
        else Forget(account);
    }

    void Forget(AccountDetails account)
    {
        if (isDisposed) return; // so are the stores, and the next start finds out again
        accountStore.Delete(account.InstallCredentials.Identifier);
        ForgetSignOn(account);
    }

    void ForgetSignOn(AccountDetails account)
    {
        if (account.UserAccount is { } user && ssoTokenStore.Get()?.UserAccount.Id == user.Id) ssoTokenStore.Delete();
    }

    static bool IsUsedBy(UserAccount? user, AuthenticationMethod method) =>
        method.IsEmail()
            ? user?.Email is not null
            : method != AuthenticationMethod.Facebook || user?.Facebook is not null;

    async Task<LoginResult> LoginThroughChannel(AuthenticationMethod authMethod)
    {
        if (LoginChannels.FirstOrDefault(channel => channel.AuthenticationMethod == authMethod) is not { } channel)
            return LoginResult.Error(new LoginErrorInfo(LoginError.ChannelNotConfigured));
        var login = await channel.Login();
        if (login.IsSuccessful) return LoginResult.Success(login.SuccessValue!);
        var credentials = login.ErrorValue?.LoginCredentials;
        return login.ErrorValue?.LoginChannelFailure switch
        {
            LoginChannelFailure.Canceled =>
                LoginResult.Error(new(LoginError.SecuringCanceledLogin, credentials),
                    $"login {authMethod} canceled login"),
            LoginChannelFailure.NotSupported =>
                LoginResult.Error(new(LoginError.ChannelNotSupported, credentials),
                    $"login {authMethod} not supported"),
            _ =>
                LoginResult.Error(new(LoginError.ChannelFailedLogin, credentials),
                    $"login {authMethod} failed to login", login.ErrorInfo),
        };
    }

    static LoginCredentials ToCredentials(SsoToken token) => new(AuthenticationMethod.CorvaneSso, null, token.Token);

    bool IsRefused(object? argument, string name) => isDisposed || !Preconditions.NotNull(argument, name);

    /// <summary>The log goes to the back end, so the address stays out of it.</summary>
    static void LogIfAddressIsRefused(string operation, AuthenticationMethod? method, IdentityServiceError error)
    {
        if (error.Category is not (Category.InvalidEmailAddress or Category.UndeliverableEmailAddress)) return;
        var kind = error.Category == Category.InvalidEmailAddress ? "invalid" : "undeliverable";
        Log<AuthenticationFlow>.Error("{0}({1}) failed at requesting AuthCode: {2} email address.",
            operation, method, kind);
    }

    static Task<SignInResult> Unless(bool refused, Func<Task<SignInResult>> operation) =>
        refused ? Task.FromResult(Fail(LoginError.Preconditions)) : operation();

    static SignInResult Fail(LoginError error, string? message = null, ErrorInfo? cause = null,
        LoginCredentials? credentials = null) =>
        SignInResult.Error(new(error, credentials), message, cause);

    static AttachResult FailAttach(LoginError error, string? message = null, ErrorInfo? cause = null,
        LoginCredentials? credentials = null) =>
        AttachResult.Error(new LoginErrorInfo(error, credentials), message, cause);

    static AttachResult ToAttachResult(SignInResult result) => result.ErrorInfo is { } error
        ? AttachResult.Error(error.Error, error.Message, error.InnerError)
        : AttachResult.Success(result.SuccessValue!);

    static SignInResult ToSignInResult(AttachResult result) => result.ErrorInfo is { } error
        ? SignInResult.Error(
            error.Error.Match(_ => new LoginErrorInfo(LoginError.Unknown), info => info),
            error.Message, error.InnerError)
        : SignInResult.Success(result.SuccessValue!);
}
