namespace Corvane.Account;

public enum ServiceEnvironment { Production, Staging, Staging2 }

/// <summary>
/// The service that keeps accounts and the logins that lead to them. Its answers say themselves how a call went, whatever
/// the status of the response.
/// </summary>
public sealed partial class IdentityService(ServiceClientBase serviceClient, ServiceEnvironment environment)
{
    readonly string basePath = environment switch
    {
        ServiceEnvironment.Staging => "cvis-staging",
        ServiceEnvironment.Staging2 => "cvis-staging-2",
        _ => "cvis",
    };

    /// <summary>Without a login it makes the account of a guest.</summary>
    public Task<Result<AccountCreated, IdentityServiceError>> Create(
        LoginCredentials? loginCredentials, string locale, SecurityLoginCredentials? securityLogin, IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(default, () => SendPublic(WebMethod.Post, "/account/create", CreationBody(loginCredentials, locale, securityLogin, customAttributes)), Read(AccountCreated.Parse));

    public Task<Result<AccountCreated, IdentityServiceError>> Recover(
        LoginCredentials loginCredentials, string locale, SecurityLoginCredentials? securityLogin, IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(default, () => SendPublic(WebMethod.Post, "/account/recover", CreationBody(loginCredentials, locale, securityLogin, customAttributes)), Read(AccountCreated.Parse));

    public Task<Result<AccountCreated, IdentityServiceError>> RecoverWithCredentials(
        InstallCredentials installCredentials, IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(default, () => SendPublic(WebMethod.Post, "/account/recover_with_credentials", new JsonObject()
            .With("install_credentials", installCredentials.ToJson()).With("custom_attributes", Attributes(customAttributes))), Read(AccountCreated.Parse));

    public Task<Result<AccountUpdated, IdentityServiceError>> Attach(
        InstallCredentials installCredentials, LoginCredentials loginCredentials, string locale, SecurityLoginCredentials? securityLogin,
        IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(ServicesPreconditions.HasUserAuth(serviceClient), () => SendSigned(WebMethod.Put, "/account/attach", new JsonObject { ["login"] = loginCredentials.ToJson() }
            .With("security_challenge_login", securityLogin?.ToJson()).With("locale", locale)
            .With("install_credentials", installCredentials.ToJson()).With("custom_attributes", Attributes(customAttributes))), Read(AccountUpdated.Parse));

    /// <summary>A new token for an account that this installation holds; the old one may have expired.</summary>
    public Task<Result<AccountUpdated, IdentityServiceError>> RefreshToken(
        InstallCredentials installCredentials, string token, SecurityLoginCredentials? securityLogin, string? ssoToken,
        IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(default, () => SendPublic(WebMethod.Post, "/token/refresh/v2", new JsonObject { ["install_credentials"] = installCredentials.ToJson() }
            .With("security_challenge_login", securityLogin?.ToJson()).With("sso_token", ssoToken).With("token", token)
            .With("custom_attributes", Attributes(customAttributes))), Read(AccountUpdated.Parse));

    /// <summary>Has a code mailed to the address of the login.</summary>
    public Task<Result<VerificationMethod, IdentityServiceError>> RequestAuthCode(LoginCredentials loginCredentials, string locale, AuthContext context) =>
        Ask(default, () => serviceClient.SimpleRequestString(AuthCodePath, WebMethod.Post, AuthCodeBody(loginCredentials, locale, context)), Read(ReadMethod));

    public Task<Result<VerificationMethod, IdentityServiceError>> VerifyAccount(LoginCredentials loginCredentials, string locale, string? ssoToken) =>
        Ask(default, () => serviceClient.RequestString(AuthCodePath, WebMethod.Post,
            AuthCodeBody(loginCredentials, locale, AuthContext.Verify).With("sso_token", ssoToken)), Read(ReadMethod));

    /// <summary>Whose a login is. It must be proved, so this also tells whether a typed code is right.</summary>
    public Task<Result<AccountInfo, IdentityServiceError>> Info(LoginCredentials loginCredentials, IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(default, () => SendPublic(WebMethod.Put, "/account/info", new JsonObject { ["login"] = loginCredentials.ToJson() }
            .With("custom_attributes", Attributes(customAttributes))), Read(AccountInfo.Parse));

    public Task<Result<bool, IdentityServiceError>> UserAccountExists(LoginCredentials loginCredentials) =>
        Ask(default, () => SendPublic(WebMethod.Put, "/user_account/exists", new() { ["login"] = loginCredentials.ToJson() }), Read(data => data.Flag("user_account_exists")));

    public Task<Result<bool, IdentityServiceError>> GameAccountExists(LoginCredentials loginCredentials) =>
        Ask(default, () => SendPublic(WebMethod.Put, "/account/game_account/exists", new() { ["login"] = loginCredentials.ToJson() }), Read(data => data.Flag("game_account_exists")));

    /// <summary>Has a code mailed to the new address; the old one stays until the code has come back.</summary>
    public Task<Result<Unit, IdentityServiceError>> UpdateEmail(LoginCredentials loginCredentials, InstallCredentials installCredentials) =>
        Ask(ServicesPreconditions.HasUserAuth(serviceClient), () => SendSigned(WebMethod.Put, "/user_account/email/update", new()
        {
            ["login"] = loginCredentials.ToJson(),
            ["install_credentials"] = installCredentials.ToJson(),
        }), reader =>
        {
            reader.ReadNull();
            return default(Unit);
        });

    public Task<Result<AccountUpdated, IdentityServiceError>> ConfirmUpdateEmail(
        LoginCredentials loginCredentials, InstallCredentials installCredentials, IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(ServicesPreconditions.HasUserAuth(serviceClient), () => SendSigned(WebMethod.Post, "/user_account/email/confirm_update", new JsonObject
        {
            ["login"] = loginCredentials.ToJson(),
            ["install_credentials"] = installCredentials.ToJson(),
        }.With("custom_attributes", Attributes(customAttributes))), Read(AccountUpdated.Parse));

    string AppPath => $"{basePath}/v2/app/{serviceClient.Settings.CorvaneAppId}";
    string AuthCodePath => $"{basePath}/v3/app/{serviceClient.Settings.CorvaneAppId}/auth_code/request";

    Task<ServiceClientResult<string>> SendPublic(WebMethod method, string path, JsonObject body) => serviceClient.SimpleRequestString(AppPath + path, method, body);
    Task<ServiceClientResult<string>> SendSigned(WebMethod method, string path, JsonObject body) => serviceClient.RequestString(AppPath + path, method, body);

    static JsonObject CreationBody(
        LoginCredentials? login, string locale, SecurityLoginCredentials? securityLogin, IReadOnlyDictionary<string, string>? customAttributes) =>
        new JsonObject().With("login", login?.ToJson()).With("security_challenge_login", securityLogin?.ToJson())
            .With("locale", locale).With("custom_attributes", Attributes(customAttributes));

    static JsonObject AuthCodeBody(LoginCredentials login, string locale, AuthContext context) =>
        new() { ["login"] = login.ToJson(), ["locale"] = locale, ["context"] = context.ToServiceString() };

    static JsonObject? Attributes(IReadOnlyDictionary<string, string>? attributes) => attributes?.ToDictionary(pair => pair.Key, pair => (object?)pair.Value);

    static VerificationMethod ReadMethod(JsonObject data) =>
        data.Text("method") is { } method ? IdentityServiceUtils.StringToVerificationMethod(method) : VerificationMethod.Code;

    static Func<JsonReader, T> Read<T>(Func<JsonObject, T> parse) => reader => parse(reader.ReadDictionary() ?? []);

    static async Task<Result<T, IdentityServiceError>> Ask<T>(PreconditionsResult isAllowed, Func<Task<ServiceClientResult<string>>> send, Func<JsonReader, T> read)
    {
        if (isAllowed.ErrorMessage is { } refused) return Fail<T>(1, IdentityServiceErrorCategory.PreconditionFailure, refused);
        ServiceClientResult<string> result;
        try
        {
            result = await send();
        }
        catch (OperationCanceledException)
        {
            return Fail<T>(0, IdentityServiceErrorCategory.Unknown, "Task was canceled.");
        }
        catch (Exception e)
        {
            return Fail<T>(0, IdentityServiceErrorCategory.Unknown, "Task was faulted.", e);
        }
        result.DiscardErrors();
        // A call that ran out of time has an answer of the client's own making, without text.
        if (string.IsNullOrEmpty(result.Response?.Text)) return Fail<T>(0, IdentityServiceErrorCategory.NoConnection, "No Internet connection.");
        try
        {
            return result.ParseCvsr(data => read(data!), error => IdentityServiceError.Parse(error!.ReadDictionary()!))!.Result.Match(
                Result<T, IdentityServiceError>.Success, error => Result<T, IdentityServiceError>.Error(error, error.Message));
        }
        catch (Exception e)
        {
            return Fail<T>(0, IdentityServiceErrorCategory.Unknown, "Failed to parse result.", e);
        }
    }

    static Result<T, IdentityServiceError> Fail<T>(int code, IdentityServiceErrorCategory category, string message, Exception? cause = null) =>
        Result<T, IdentityServiceError>.Error(new(code, category, message), message, exception: cause);
}

public sealed class CvkDependencyServicesIdentity : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => ServiceEnvironment.Production);
        builder.SetFactory(init => new IdentityService(init.Get<ServiceClientBase>(), init.Get<ServiceEnvironment>()));
    }
}
