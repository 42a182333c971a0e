using Category = Corvane.Account.IdentityServiceErrorCategory;
using RollbackResult = Corvane.Core.Result<Corvane.Account.Vovad5Account, Corvane.Account.LoginErrorInfo>;

namespace Corvane.Account;

public interface ISecurityChallengeResolver
{
    Task<Result<SecurityLoginCredentials, LoginErrorInfo>> ResolveSecurityChallenge(
        SecurityChallengeInfo info, LoginCredentials? credentials);
}

public interface IAuthenticationStore
{
    void SaveAndSetSession(AccountDetails accountDetails);
}

/// <summary>
/// Brings accounts of the older identity system over, signs in with them, and can take one back. The second forms tell
/// of a login that leads to another account already; for the first ones that is an error like any other.
/// </summary>
public sealed class MigrationFlow(
    AuthenticationFlowSettings settings, IdentityService identityService,
    ISecurityChallengeResolver securityChallengeResolver, IAuthenticationStore authenticationStore) : IDisposable
{
    /// <summary>One of the two ways over: how it is called in messages and in the log, and its request.</summary>
    sealed record Way(
        string Name, string Operation, bool ChecksTokens,
        Func<SecurityLoginCredentials?, Task<Result<AccountCreated, IdentityServiceError>>> Ask);

    const string Migrating = "Migrate to CVIS";
    const string Recovering = "Recover and Migrate to CVIS";

    bool isDisposed = !Given.All((settings, "settings"), (identityService, "identityService"),
        (securityChallengeResolver, "securityChallengeResolver"), (authenticationStore, "authenticationStore"));

    public async Task<SignInResult> Migrate(
        LoginCredentials loginCredentials, IEnumerable<LoginCredentials>? externalLogins,
        bool partialFacebookMigrationEnabled) =>
        WithoutConflict(Migrating, await MigrateV2(loginCredentials, externalLogins, partialFacebookMigrationEnabled));

    public Task<AttachResult> MigrateV2(
        LoginCredentials loginCredentials, IEnumerable<LoginCredentials>? externalLogins,
        bool partialFacebookMigrationEnabled) =>
        MigrateWithSession(loginCredentials, externalLogins, partialFacebookMigrationEnabled, null);

    /// <summary>The session is that of the old account. It is good for the first try only.</summary>
    public Task<AttachResult> MigrateWithSession(
        LoginCredentials loginCredentials, IEnumerable<LoginCredentials>? externalLogins,
        bool partialFacebookMigrationEnabled, ServiceSession? session) =>
        Run(loginCredentials, new(Migrating, "MigrateToCVIS", ChecksTokens: true, proof => identityService.MigrateWithSession(
            loginCredentials, settings.Locale, externalLogins, partialFacebookMigrationEnabled, proof,
            settings.CustomAttributes, proof is null ? session : null)));

    public async Task<SignInResult> RecoverAndMigrate(LoginCredentials loginCredentials) =>
        WithoutConflict(Recovering, await RecoverAndMigrateV2(loginCredentials));

    public Task<AttachResult> RecoverAndMigrateV2(LoginCredentials loginCredentials) =>
        Run(loginCredentials, new(Recovering, "RecoverAndMigrateToCVIS", ChecksTokens: false, proof =>
            identityService.RecoverAndMigrate(loginCredentials, settings.Locale, proof, settings.CustomAttributes)));

    /// <summary>Nothing changes here: whoever asks signs in with the old account himself.</summary>
    public async Task<RollbackResult> RollbackCVISToVovad5(string cvisToken, string? password)
    {
        if (!MayRun(cvisToken, "cvisToken")) return RollbackResult.Error(new LoginErrorInfo(LoginError.Preconditions));
        var result = await identityService.RollbackCVISToVovad5(cvisToken, password);
        if (result.IsSuccessful) return RollbackResult.Success(result.SuccessValue!);
        return result.ErrorValue!.Category == Category.NoConnection
            ? RollbackResult.Error(new(LoginError.NoConnection), "Rollback - no Internet connection.", result.ErrorInfo)
            : RollbackResult.Error(new(LoginError.Unknown), "Rollback Failed", result.ErrorInfo);
    }

    public void Dispose() => isDisposed = true;

    bool MayRun(object? argument, string name) =>
        Preconditions.False(isDisposed, "isDisposed") && Preconditions.NotNull(argument, name);

    async Task<AttachResult> Run(LoginCredentials credentials, Way way, SecurityLoginCredentials? securityLogin = null)
    {
        if (!MayRun(credentials, "loginCredentials"))
            return AttachResult.Error(new LoginErrorInfo(LoginError.Preconditions));
        var result = await way.Ask(securityLogin);
        if (result.IsSuccessful)
        {
            var account = AccountDetails.From(result.SuccessValue!, null);
            authenticationStore.SaveAndSetSession(account);
            return AttachResult.Success(account);
        }
        var error = result.ErrorValue!;
        switch (error.Category)
        {
            case Category.InvalidExtToken when way.ChecksTokens:
                return Fail(LoginError.InvalidExtToken, " - invalid ext token");
            case Category.ExtLoginAttachedToDifferentAccount or Category.LoginAttachedToDifferentUserAccount:
                if (error.Detail is { Length: > 0 } && AttachConflictDetails.Parse(error.Detail) is null)
                    Log<MigrationFlow>.Error(
                        "{0} Attach conflict, error parsing ErrorInfo.Error.Detail", way.Operation);
                return AttachResult.Error(AttachConflict.Read(credentials, error));
            case Category.SecurityChallenge:
                var challenge = SecurityChallengeInfo.ParseUnwrapping(error.Detail);
                var proof = await securityChallengeResolver.ResolveSecurityChallenge(challenge, null);
                return proof.IsSuccessful
                    ? await Run(credentials, way, proof.SuccessValue)
                    : AttachResult.Error(
                        proof.ErrorValue!, "Create account failed because of security challenge", proof.ErrorInfo);
            case Category.NoConnection:
                return Fail(LoginError.NoConnection, " - no Internet connection.");
            default:
                return Fail(LoginError.Unknown, ".");
        }

        AttachResult Fail(LoginError reason, string ending) =>
            AttachResult.Error(new LoginErrorInfo(reason), way.Name + " failed" + ending, result.ErrorInfo);
    }

    static SignInResult WithoutConflict(string way, AttachResult result) => result.IsSuccessful
        ? SignInResult.Success(result.SuccessValue!)
        : result.ErrorValue!.Match(
            _ => SignInResult.Error(new(LoginError.Unknown), way + " failed due to Attach conflict", result.ErrorInfo),
            error => SignInResult.Error(error));
}
