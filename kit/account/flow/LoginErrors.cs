namespace Corvane.Account;

/// <summary>Why nobody is signed in, or why a login was not attached.</summary>
public enum LoginError
{
    Unknown,
    Preconditions,
    ChannelNotConfigured,
    ChannelFailedLogin,
    /// <summary>The player went back instead of answering.</summary>
    SecuringCanceledLogin,
    Impersonating,
    InvalidEmailAddress,
    NoLoginAvailable,
    EmailUpdateRequestExpired,
    SecurityChallenge,
    AuthMethodAlreadyAttached,
    NoConnection,
    InvalidExtToken,
    InvalidAuthToken,
    ChannelNotSupported,
    AccountNotFound,
    RequestAuthCodeError,
    InvalidVerificationMethod,
    CaptchaVerificationFailed,
    RequestDenied,
    InvalidInstallCredentials,
    UndeliverableEmailAddress,
    RecoveringUndeliverableEmailAddress,
}

/// <summary>The error with the login that it is about, if any.</summary>
public sealed record LoginErrorInfo(LoginError LoginError, LoginCredentials? LoginCredentials = null)
{
    public override string ToString() => $"LoginError: {LoginError}, LoginCredentials: {LoginCredentials}";
}

/// <summary>The login that was to be attached leads to another account already.</summary>
public sealed record AttachConflict(LoginCredentials LoginCredentials, Pid? PlayerId)
{
    public Pid? PlayerId { get; } = Preconditions.NotNull(LoginCredentials, "loginCredentials") ? PlayerId : null;

    /// <summary>The service names the other account in the error's detail.</summary>
    internal static AttachConflict Read(LoginCredentials credentials, IdentityServiceError error) =>
        new(credentials,
            AttachConflictDetails.Parse(error.Detail)?.RemotePlayerId is { Value: > 0 } other ? other : null);
}

public enum VerifyError { Unknown, Preconditions, AlreadyVerified, NotVerifiable, ServiceError,
    UndeliverableEmailAddress, Cancelled }

public sealed record VerifyErrorInfo(VerifyError Error, string? ErrMesg = null);

public enum ImpersonateError { Unknown, InvalidEmailAddress, Preconditions }

public enum LogoutError { Unknown, Preconditions, NotLoggedIn }

/// <summary>What was wrong with a typed code.</summary>
public enum AuthSecretError
{
    Unknown,
    Invalid,
    NotFound,
    Inactive,
    ServerInternal,
    Expired,
    Cancel,
    Preconditions,
    RequestDenied,
    InvalidEmailAddress,
    UndeliverableEmailAddress,
}
