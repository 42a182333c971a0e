using static Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

public enum IdentityServiceErrorCategory
{
    Unknown,
    PreconditionFailure,
    InvalidAppId,
    AuthMalformed,
    ExternalLoginNotAttached,
    InvalidExtToken,
    InvalidAuthToken,
    Secure,
    NotFound,
    Inactive,
    ExtLoginAttachedToDifferentAccount,
    AuthMethodAlreadyAttached,
    ServerInternal,
    MalformedRequest,
    RequestParseException,
    SecurityChallenge,
    LoginAttachedToDifferentUserAccount,
    NoConnection,
    MigrationFailed,
    InvalidEmailAddress,
    InvalidAuthCode,
    AccountAlreadyExists,
    EmailUpdateRequestExpired,
    InvalidCaptcha,
    RequestDenied,
    InvalidInstallCredentials,
    ExternalServiceFailure,
    AlreadyVerified,
    ExpiredExtToken,
    AccessDenied,
    AnonymousAccount,
    FbMappingNotFound,
    ExtLoginNotConnected,
    AccountNotAttached,
    InvalidExtLoginCvid,
    InvalidAdvertisingMetadata,
    InvalidSsoToken,
    InvalidCvisToken,
    InvalidAuthType,
    MissingPassword,
    RecoverVerifiedAccountWithPasswordFailed,
    InvalidPassword,
    EmailNotFound,
    NoProviderLoginAttached,
    NoPasswordAttached,
    UndeliverableEmailAddress,
    AccountVerificationFailed,
    MigratingAccountExists,
    MigrationCvidMismatch,
    RollbackFailed,
    AttachDiffVovadFailed,
    PasswordTypeNotSupported,
}

/// <summary>
/// Why the identity service refused a request. The detail is text or JSON, by category; it may name an address, so it
/// isn't printed.
/// </summary>
public sealed record IdentityServiceError(int Code, IdentityServiceErrorCategory Category, string? Message,
    string? Detail = null)
    : IIdentityRecord<IdentityServiceError>
{
    static readonly OrderedDictionary<string, IdentityServiceErrorCategory> categories = new()
    {
        ["cvis.request.invalidAppId"] = InvalidAppId,
        ["cvis.auth.malformed"] = AuthMalformed,
        ["cvis.auth.extLoginNotAttached"] = ExternalLoginNotAttached,
        ["cvis.auth.accountSecure"] = Secure,
        ["cvis.auth.invalidExtToken"] = InvalidExtToken,
        ["cvis.auth.codeInvalid"] = InvalidAuthCode,
        ["cvis.gdpr.account.accountNotFound"] = NotFound,
        ["cvis.account.accountNotFound"] = NotFound,
        ["cvis.cvua.accountNotFound"] = NotFound,
        ["cvis.auth.accountInactive"] = Inactive,
        ["cvis.account.extLoginAttachedToDifferentAccount"] = ExtLoginAttachedToDifferentAccount,
        ["cvis.account.sameProviderExtLoginAlreadyAttached"] = AuthMethodAlreadyAttached,
        ["cvis.userAccount.emailAlreadyAttached"] = AuthMethodAlreadyAttached,
        ["cvis.userAccount.facebookAlreadyAttached"] = AuthMethodAlreadyAttached,
        ["cvis.userAccount.siwaAlreadyAttached"] = AuthMethodAlreadyAttached,
        ["cvis.server.internalError"] = ServerInternal,
        ["cvis.request.malformed"] = MalformedRequest,
        ["cvis.auth.securityChallenge"] = SecurityChallenge,
        ["cvis.cvua.loginAttachedToDifferentUserAccount"] = LoginAttachedToDifferentUserAccount,
        ["cvis.migration.failed"] = MigrationFailed,
        ["cvis.userAccount.invalidEmailAddress"] = InvalidEmailAddress,
        ["cvis.auth.invalidToken"] = InvalidAuthToken,
        ["cvis.cvua.exists"] = AccountAlreadyExists,
        ["cvis.userAccount.emailUpdateRequestExpired"] = EmailUpdateRequestExpired,
        ["cvis.auth.invalidCaptcha"] = InvalidCaptcha,
        ["cvis.request.denied"] = RequestDenied,
        ["cvis.auth.invalidAccountCredentials"] = InvalidInstallCredentials,
        ["cvis.server.externalServiceFailure"] = ExternalServiceFailure,
        ["cvis.userAccount.emailAlreadyVerified"] = AlreadyVerified,
        ["cvis.auth.expiredExtToken"] = ExpiredExtToken,
        ["cvis.auth.accessDenied"] = AccessDenied,
        ["cvis.auth.accountAnon"] = AnonymousAccount,
        ["cvis.account.fbMappingNotFound"] = FbMappingNotFound,
        ["cvis.account.extLoginNotConnected"] = AlreadyVerified,
        ["cvis.account.exists"] = AccountAlreadyExists,
        ["cvis.cvua.accountNotAttached"] = AccountNotAttached,
        ["cvis.extLoginCvid.invalid"] = InvalidExtLoginCvid,
        ["cvis.adv.metadata.invalid"] = InvalidAdvertisingMetadata,
        ["cvis.sso.invalid"] = InvalidSsoToken,
        ["cvis.token.invalid"] = InvalidCvisToken,
        ["cvis.invalid.auth.type"] = InvalidAuthType,
        ["cvis.recover.invalid.pwdMissing"] = InvalidAuthType,
        ["cvis.recover.invalid.pwdVerified"] = InvalidAuthType,
        ["cvis.auth.passwordInvalid"] = InvalidPassword,
        ["cvis.userAccount.emailNotFound"] = EmailNotFound,
        ["cvis.userAccount.noEmailAttached"] = NoProviderLoginAttached,
        ["cvis.userAccount.noFacebookAttached"] = NoProviderLoginAttached,
        ["cvis.userAccount.noSiwaAttached"] = NoProviderLoginAttached,
        ["cvis.userAccount.noOtherAuthAttached"] = NoProviderLoginAttached,
        ["cvis.userAccount.noPasswordAttached"] = NoPasswordAttached,
        ["cvis.userAccount.undeliverableEmailAddress"] = UndeliverableEmailAddress,
        ["cvis.userAccount.verificationFailed"] = AccountVerificationFailed,
        ["cvis.migration.accountExists"] = MigratingAccountExists,
        ["cvis.migration.cvidmismatch"] = MigrationCvidMismatch,
        ["cvis.rollback.failed"] = RollbackFailed,
        ["cvis.attach.failed"] = AttachDiffVovadFailed,
        ["cvis.auth.passwordTypeNotSupported"] = PasswordTypeNotSupported,
        ["cvis.server.mysqlError"] = ServerInternal,
    };

    /// <summary>A category with several names is written by its first.</summary>
    public JsonObject ToJson() => new()
    {
        ["code"] = Code,
        ["category"] = categories.FirstOrDefault(row => row.Value == Category).Key ?? "unknown",
        ["message"] = Message,
        ["detail"] = Detail,
    };

    public static IdentityServiceError? Parse(JsonObject? json) => json is null ? null : new(
        json.GetInt("code", 0), categories.GetValueOrDefault(json.Text("category") ?? ""), json.Text("message"),
        json.GetValueOrDefault("detail") switch
        {
            null => null,
            string text => text,
            var other => Json.Serialize(other),
        });

    public override string ToString() => $"{Category} ({Code}): {Message}";
}
