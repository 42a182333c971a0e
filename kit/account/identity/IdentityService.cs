using CreatedResult = Corvane.Core.Result<Corvane.Account.AccountCreated, Corvane.Account.IdentityServiceError>;
using UpdatedResult = Corvane.Core.Result<Corvane.Account.AccountUpdated, Corvane.Account.IdentityServiceError>;

namespace Corvane.Account;

public enum ServiceEnvironment { Production, Staging, Staging2 }

/// <summary>
/// The service that keeps accounts and the logins that lead to them. Its answers say themselves how a call went,
/// whatever the status of the response.
/// </summary>
public sealed partial class IdentityService(ServiceClientBase serviceClient, ServiceEnvironment environment)
{
    readonly bool hasClient = Preconditions.NotNull(serviceClient, "serviceClient");

    readonly string basePath = environment switch
    {
        ServiceEnvironment.Staging => "cvis-staging",
        ServiceEnvironment.Staging2 => "cvis-staging-2",
        _ => "cvis",
    };

    /// <summary>Without a login it makes the account of a guest.</summary>
    public Task<CreatedResult> Create(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn = null,
        IReadOnlyDictionary<AdvertisementIdentifier, string>? advertisementIdentifiers = null,
        SecurityLoginCredentials? securityLogin = null, IReadOnlyDictionary<string, string>? customAttributes = null)
    {
        var body = RequestJson(loginCredentials, securityLogin, locale, marketingOptIn, advertisementIdentifiers,
            attributes: customAttributes);
        return Ask([], () => SendPublic(WebMethod.Post, "/account/create", body).CallbackDisposeRequestOnSuccess(),
            Read(AccountCreated.Parse));
    }

    public Task<CreatedResult> Recover(
        LoginCredentials loginCredentials, string? locale, bool? marketingOptIn = null,
        IReadOnlyDictionary<AdvertisementIdentifier, string>? advertisementIdentifiers = null,
        SecurityLoginCredentials? securityLogin = null, IReadOnlyDictionary<string, string>? customAttributes = null)
    {
        var body = RequestJson(loginCredentials, securityLogin, locale, marketingOptIn, advertisementIdentifiers,
            attributes: customAttributes);
        return Ask([Has(loginCredentials)], () => SendPublic(WebMethod.Post, "/account/recover", body),
            Read(AccountCreated.Parse));
    }

    public Task<CreatedResult> RecoverWithCredentials(
        InstallCredentials? installCredentials, IReadOnlyDictionary<string, string>? customAttributes)
    {
        var body = RequestJson(install: installCredentials, attributes: customAttributes);
        return Ask([], () => SendPublic(WebMethod.Post, "/account/recover_with_credentials", body),
            Read(AccountCreated.Parse));
    }

    public Task<UpdatedResult> Attach(
        InstallCredentials installCredentials, LoginCredentials loginCredentials, string? locale,
        bool? marketingOptIn = null, SecurityLoginCredentials? securityLogin = null,
        IReadOnlyDictionary<string, string>? customAttributes = null)
    {
        var body = RequestJson(loginCredentials, securityLogin, locale, marketingOptIn,
            install: installCredentials, attributes: customAttributes);
        return Ask([HasUser(), Has(installCredentials), Has(loginCredentials)],
            () => SendSigned(WebMethod.Put, "/account/attach", body), Read(AccountUpdated.Parse));
    }

    /// <summary>From now on no login of this kind opens the account.</summary>
    public Task<UpdatedResult> Detach(InstallCredentials installCredentials, AuthenticationMethod method)
    {
        var body = RequestJson(new(method, null, null), install: installCredentials);
        return Ask([HasUser(), Has(installCredentials)],
            () => SendSigned(WebMethod.Put, "/account/detach", body), Read(AccountUpdated.Parse));
    }

    /// <summary>A new token for an account that this installation holds; the old one may have expired.</summary>
    public Task<UpdatedResult> RefreshToken(
        InstallCredentials credentials, string tokenValue, SecurityLoginCredentials? securityLogin,
        string? ssoTokenValue, IReadOnlyDictionary<string, string>? customAttributes)
    {
        var body = RequestJson(install: credentials)
            .With("security_challenge_login", securityLogin?.ToJson())
            .With("sso_token", ssoTokenValue)
            .With("token", tokenValue)
            .With("custom_attributes", Attributes(customAttributes));
        return Ask([Has(credentials), Has(tokenValue)], () => SendPublic(WebMethod.Post, "/token/refresh/v2", body),
            Read(AccountUpdated.Parse));
    }

    /// <summary>
    /// This installation gives the account up. A guest's has then nobody, until its credentials are used again.
    /// </summary>
    /// <param name="next">Who plays there now, and was perhaps that guest.</param>
    public Task<Result<Unit, IdentityServiceError>> Abandon(InstallCredentials credentials, long? next)
    {
        var body = RequestJson(install: credentials).With("next_player", next);
        return Ask([Has(credentials)], () => SendPublic(WebMethod.Post, "/account/abandon", body), ReadNothing);
    }

    /// <summary>Has a code mailed to the address of the login.</summary>
    public Task<Result<VerificationMethod, IdentityServiceError>> RequestAuthCode(
        LoginCredentials loginCredentials, string? locale, AuthContext? authContext = null)
    {
        var body = RequestJson(loginCredentials, locale: locale, context: authContext);
        return Ask([Has(loginCredentials)], () => serviceClient.SimpleRequestString(AuthCodePath, WebMethod.Post, body),
            ReadMethod);
    }

    public Task<Result<VerificationMethod, IdentityServiceError>> VerifyAccount(
        LoginCredentials loginCredentials, string? locale, string? ssoTokenValue)
    {
        var body = RequestJson(loginCredentials, locale: locale, context: AuthContext.Verify, ssoToken: ssoTokenValue);
        return Ask([Has(loginCredentials)], () => serviceClient.RequestString(AuthCodePath, WebMethod.Post, body),
            ReadMethod);
    }

    /// <summary>Whose a login is. It must be proved, so this also tells whether a typed code is right.</summary>
    public Task<Result<AccountInfo, IdentityServiceError>> Info(
        LoginCredentials loginCredentials, IReadOnlyDictionary<string, string>? customAttributes)
    {
        var body = RequestJson(loginCredentials, attributes: customAttributes);
        return Ask([Has(loginCredentials)], () => SendPublic(WebMethod.Put, "/account/info", body),
            Read(AccountInfo.Parse));
    }

    public Task<Result<bool, IdentityServiceError>> UserAccountExists(LoginCredentials loginCredentials) =>
        Exists("/user_account/exists", "user_account_exists", loginCredentials);

    public Task<Result<bool, IdentityServiceError>> GameAccountExists(LoginCredentials loginCredentials) =>
        Exists("/account/game_account/exists", "game_account_exists", loginCredentials);

    /// <summary>Has a code mailed to the new address; the old one stays until the code has come back.</summary>
    public Task<Result<Unit, IdentityServiceError>> UpdateEmail(
        LoginCredentials loginCredentials, InstallCredentials installCredentials)
    {
        var body = RequestJson(loginCredentials, install: installCredentials);
        return Ask([HasUser(), Has(loginCredentials), Has(installCredentials)],
            () => SendSigned(WebMethod.Put, "/user_account/email/update", body), ReadNothing);
    }

    public Task<UpdatedResult> ConfirmUpdateEmail(
        LoginCredentials loginCredentials, InstallCredentials installCredentials,
        IReadOnlyDictionary<string, string>? customAttributes)
    {
        var body = RequestJson(loginCredentials, install: installCredentials, attributes: customAttributes);
        return Ask([HasUser(), Has(loginCredentials), Has(installCredentials)],
            () => SendSigned(WebMethod.Post, "/user_account/email/confirm_update", body), Read(AccountUpdated.Parse));
    }

    Task<Result<bool, IdentityServiceError>> Exists(string path, string key, LoginCredentials loginCredentials) =>
        Ask([Has(loginCredentials)], () => SendPublic(WebMethod.Put, path, RequestJson(loginCredentials)),
            reader => reader.ReadRecord()?.Flag(key) == true);
}
