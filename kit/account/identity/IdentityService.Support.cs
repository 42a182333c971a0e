namespace Corvane.Account;

// Calls for support staff, and for games whose accounts come from the older identity system.
public sealed partial class IdentityService
{
    public Task<Result<AccountImpersonated, IdentityServiceError>> Impersonate(Pid playerId) =>
        Ask(default, () => serviceClient.RequestString(basePath + "/v1/token/impersonate", WebMethod.Post, new JsonObject
        {
            ["app_id"] = serviceClient.Settings.CorvaneAppId,
            ["cvid"] = playerId.ToString(),
        }), Read(AccountImpersonated.Parse));

    /// <summary>The accounts of those logins that have one.</summary>
    public Task<Result<Dictionary<LoginCredentials, GameAccount?>, IdentityServiceError>> GameAccountsFromLoginCredentials(IReadOnlyList<LoginCredentials> logins)
    {
        var checks = new MultiPreconditions();
        checks.CheckForFailure(ServicesPreconditions.HasUserOrInternalAuth(serviceClient));
        checks.True(logins.Count > 0, "logins");
        return Ask(checks.AsPreconditionsResult, () => SendSigned(WebMethod.Post, "/accounts", new()
        {
            ["logins"] = logins.Select(login => new JsonObject { ["type"] = login.Type.ToServiceString(), ["id"] = login.Identifier }).ToList(),
        }), reader =>
        {
            // The answer has no names, only the order of the question.
            var accounts = reader.ReadList() ?? [];
            if (accounts.Count > logins.Count) throw new FormatException("There are more accounts than were asked for.");
            var found = new Dictionary<LoginCredentials, GameAccount?>();
            for (var i = 0; i < accounts.Count; i++) found[logins[i]] = GameAccount.Parse(accounts[i] as JsonObject);
            return found;
        });
    }

    /// <summary>Makes an account out of one of the older system.</summary>
    public Task<Result<AccountCreated, IdentityServiceError>> MigrateWithSession(
        LoginCredentials loginCredentials, string locale, IReadOnlyCollection<LoginCredentials>? externalLogins, bool partialFacebookMigrationEnabled,
        SecurityLoginCredentials? securityLogin, IReadOnlyDictionary<string, string>? customAttributes, ServiceSession? session) =>
        Ask(default, () => serviceClient.RequestString(AppPath + "/migrate", WebMethod.Post, new JsonObject { ["auth_login"] = loginCredentials.ToJson(), ["locale"] = locale }
            .With("external_logins", externalLogins?.Select(login => new JsonObject { ["type"] = login.Type.ToServiceString(), ["secret"] = login.Secret }).ToList())
            .With("partial_facebook_migration_enabled", partialFacebookMigrationEnabled)
            .With("security_challenge_login", securityLogin?.ToJson()).With("custom_attributes", Attributes(customAttributes)), session), Read(AccountCreated.Parse));

    public Task<Result<AccountCreated, IdentityServiceError>> RecoverAndMigrate(
        LoginCredentials loginCredentials, string locale, SecurityLoginCredentials? securityLogin, IReadOnlyDictionary<string, string>? customAttributes) =>
        Ask(default, () => SendSigned(WebMethod.Post, "/recoverAndMigrate", new JsonObject { ["login"] = loginCredentials.ToJson(), ["locale"] = locale }
            .With("security_challenge_login", securityLogin?.ToJson()).With("custom_attributes", Attributes(customAttributes))), Read(AccountCreated.Parse));

    /// <summary>Back to the older system.</summary>
    public Task<Result<Vovad5Account, IdentityServiceError>> RollbackCVISToVovad5(string cvisToken, string? password) =>
        Ask(default, () => SendSigned(WebMethod.Post, "/rollback", new() { ["token"] = cvisToken, ["password"] = password }), Read(Vovad5Account.Parse));
}
