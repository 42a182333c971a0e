using Category = Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

/// <summary>Brings accounts of the older identity system over, signs in with them, and can take one back. For games that have such accounts.</summary>
public sealed class MigrationFlow(AuthenticationFlowSettings settings, IdentityService identityService, AuthenticationFlow authenticationFlow) : IDisposable
{
    bool isDisposed;

    /// <summary>The session is that of the old account, the current one when none is given.</summary>
    public Task<AttachResult> Migrate(
        LoginCredentials loginCredentials, IReadOnlyCollection<LoginCredentials>? externalLogins, bool partialFacebookMigrationEnabled, ServiceSession? session = null) =>
        Run("Migrate to CVIS failed", loginCredentials, securityLogin => identityService.MigrateWithSession(
            loginCredentials, settings.Locale, externalLogins, partialFacebookMigrationEnabled, securityLogin, settings.CustomAttributes,
            securityLogin is null ? session : null));

    public Task<AttachResult> RecoverAndMigrate(LoginCredentials loginCredentials) =>
        Run("Recover and Migrate to CVIS failed", loginCredentials, securityLogin =>
            identityService.RecoverAndMigrate(loginCredentials, settings.Locale, securityLogin, settings.CustomAttributes));

    /// <summary>Nothing changes here: whoever asks signs in with the old account himself.</summary>
    public async Task<Result<Vovad5Account, LoginErrorInfo>> RollbackCVISToVovad5(string cvisToken, string? password)
    {
        if (isDisposed) return Result<Vovad5Account, LoginErrorInfo>.Error(new LoginErrorInfo(LoginError.Preconditions));
        var result = await identityService.RollbackCVISToVovad5(cvisToken, password);
        if (result.IsSuccessful) return Result<Vovad5Account, LoginErrorInfo>.Success(result.SuccessValue!);
        return result.ErrorValue!.Category == Category.NoConnection
            ? Result<Vovad5Account, LoginErrorInfo>.Error(new(LoginError.NoConnection), "Rollback - no Internet connection.", result.ErrorInfo)
            : Result<Vovad5Account, LoginErrorInfo>.Error(new(LoginError.Unknown), "Rollback Failed", result.ErrorInfo);
    }

    public void Dispose() => isDisposed = true;

    async Task<AttachResult> Run(
        string failed, LoginCredentials credentials, Func<SecurityLoginCredentials?, Task<Result<AccountCreated, IdentityServiceError>>> migrate,
        SecurityLoginCredentials? securityLogin = null)
    {
        if (isDisposed) return AttachResult.Error(new LoginErrorInfo(LoginError.Preconditions));
        var result = await migrate(securityLogin);
        if (result.IsSuccessful)
        {
            var account = AccountDetails.From(result.SuccessValue!, null);
            authenticationFlow.SaveAndSetSession(account);
            return AttachResult.Success(account);
        }
        var error = result.ErrorValue!;
        switch (error.Category)
        {
            case Category.InvalidExtToken:
                return AttachResult.Error(new LoginErrorInfo(LoginError.InvalidExtToken), failed + " - invalid ext token", result.ErrorInfo);
            case Category.ExtLoginAttachedToDifferentAccount or Category.LoginAttachedToDifferentUserAccount:
                return AttachResult.Error(AttachConflict.Read(credentials, error));
            case Category.SecurityChallenge:
                var proof = await authenticationFlow.ResolveSecurityChallenge(SecurityChallengeInfo.ParseUnwrapping(error.Detail), null);
                return proof.IsSuccessful
                    ? await Run(failed, credentials, migrate, proof.SuccessValue)
                    : AttachResult.Error(proof.ErrorValue!, "Create account failed because of security challenge", proof.ErrorInfo);
            case Category.NoConnection:
                return AttachResult.Error(new LoginErrorInfo(LoginError.NoConnection), failed + " - no Internet connection.", result.ErrorInfo);
            default:
                return AttachResult.Error(new LoginErrorInfo(LoginError.Unknown), failed + ".", result.ErrorInfo);
        }
    }
}
