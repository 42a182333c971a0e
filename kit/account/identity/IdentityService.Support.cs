using CreatedResult = Corvane.Core.Result<Corvane.Account.AccountCreated, Corvane.Account.IdentityServiceError>;

namespace Corvane.Account;

// Calls for support staff, and for games whose accounts come from the older identity system.
public sealed partial class IdentityService
{
    public Task<Result<AccountImpersonated, IdentityServiceError>> Impersonate(Pid playerId) =>
        Ask([], () => serviceClient.RequestString(basePath + "/v1/token/impersonate", WebMethod.Post, new JsonObject
        {
            ["app_id"] = serviceClient.Settings.CorvaneAppId,
            ["cvid"] = playerId.ToString(),
        }), Read(AccountImpersonated.ReadAnswer));

    /// <summary>The accounts of those logins that have one.</summary>
    public Task<Result<IReadOnlyDictionary<LoginCredentials, GameAccount?>, IdentityServiceError>> GameAccountsFromLoginCredentials(
        IEnumerable<LoginCredentials> loginCredentials)
    {
        var logins = loginCredentials?.ToList() ?? [];
        var body = new JsonObject
        {
            ["logins"] = logins.ConvertAll(login => Typed(login.Type.ToServiceString(), "id", login.Identifier)),
        };
        PreconditionsResult[] guards =
            [ServicesPreconditions.HasUserOrInternalAuth(serviceClient),
                Preconditions.True(logins.Count > 0, "loginCredentials")];
        return Ask(guards, () => SendSigned(WebMethod.Post, "/accounts", body), ReadAccounts);

        // The answer has no names, only the order of the question.
        IReadOnlyDictionary<LoginCredentials, GameAccount?> ReadAccounts(JsonReader reader)
        {
            var accounts = reader.ReadObject() as List<object?> ?? [];
            if (accounts.Count > logins.Count)
                throw new FormatException("There are more accounts than were asked for.");
            var found = new Dictionary<LoginCredentials, GameAccount?>();
            for (var i = 0; i < accounts.Count; i++) found[logins[i]] = GameAccount.Parse(accounts[i] as JsonObject);
            return found;
        }
    }

    /// <summary>Makes an account out of one of the older system.</summary>
    public Task<CreatedResult> Migrate(
        LoginCredentials loginCredentials, string? locale, IEnumerable<LoginCredentials>? externalLogins,
        bool partialFacebookMigrationEnabled, SecurityLoginCredentials? securityLogin,
        IReadOnlyDictionary<string, string>? customAttributes) =>
        MigrateWithSession(
            loginCredentials, locale, externalLogins, partialFacebookMigrationEnabled, securityLogin,
            customAttributes, session: null);

    public Task<CreatedResult> MigrateWithSession(
        LoginCredentials loginCredentials, string? locale, IEnumerable<LoginCredentials>? externalLogins,
        bool partialFacebookMigrationEnabled, SecurityLoginCredentials? securityLogin,
        IReadOnlyDictionary<string, string>? customAttributes, ServiceSession? session)
    {
        var others = externalLogins?.Select(login => Typed(login.Type.ToServiceString(), "secret", login.Secret));
        var body = new JsonObject()
            .With("auth_login", loginCredentials?.ToJson())
            .With("locale", locale)
            .With("external_logins", others?.ToList())
            .With("partial_facebook_migration_enabled", partialFacebookMigrationEnabled)
            .With("security_challenge_login", securityLogin?.ToJson())
            .With("custom_attributes", Attributes(customAttributes));
        return Ask([Has(loginCredentials)],
            () => serviceClient.RequestString(AppPath + "/migrate", WebMethod.Post, body, session),
            Read(AccountCreated.Parse));
    }

    public Task<CreatedResult> RecoverAndMigrate(
        LoginCredentials loginCredentials, string? locale, SecurityLoginCredentials? securityLogin,
        IReadOnlyDictionary<string, string>? customAttributes)
    {
        var body = RequestJson(loginCredentials, locale: locale)
            .With("security_challenge_login", securityLogin?.ToJson())
            .With("custom_attributes", Attributes(customAttributes));
        return Ask([Has(loginCredentials)], () => SendSigned(WebMethod.Post, "/recoverAndMigrate", body),
            Read(AccountCreated.Parse));
    }

    /// <summary>Back to the older system.</summary>
    public Task<Result<Vovad5Account, IdentityServiceError>> RollbackCVISToVovad5(string cvisToken, string? password) =>
        Ask([Has(cvisToken)],
            () => SendSigned(WebMethod.Post, "/rollback", new() { ["token"] = cvisToken, ["password"] = password }),
            Read(Vovad5Account.Parse));
}
