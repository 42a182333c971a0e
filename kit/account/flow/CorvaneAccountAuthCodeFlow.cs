namespace Corvane.Account;

/// <summary>
/// Asks for the code that was mailed to an address. Ends once: with the right code, or when the player goes back.
/// </summary>
public sealed class CorvaneAccountAuthCodeFlow
{
    readonly AuthenticationFlowTracking tracking;
    readonly Func<LoginCredentials, Task<Result<LoginCredentials, AuthSecretError>>> submitFunc;
    readonly Func<Task<Result<IdentityServiceError>>> requestAuthCode;
    readonly TaskCompletionSource<LoginCredentials?> completionSource = new();

    public CorvaneAccountAuthCodeFlow(
        AuthenticationMethod authMethod, AuthenticationFlowTracking tracking, string identifier,
        AuthContext authContext,
        Func<LoginCredentials, Task<Result<LoginCredentials, AuthSecretError>>> submitFunc,
        Func<Task<Result<IdentityServiceError>>> requestAuthCode)
    {
        AuthMethod = authMethod;
        Identifier = identifier;
        AuthContext = authContext;
        this.tracking = tracking;
        this.submitFunc = submitFunc;
        this.requestAuthCode = requestAuthCode;
        var isWhole = Preconditions.NotNull(identifier, "identifier")
            & Given.All((tracking, "tracking"), (submitFunc, "submitFunc"), (requestAuthCode, "requestAuthCode"));
        if (isWhole) tracking.AuthCode(Reason, TrackPromptAction.View);
        else completionSource.SetResult(null);
    }

    /// <summary>The address that the code went to.</summary>
    public string Identifier { get; }
    public AuthContext AuthContext { get; }
    public AuthenticationMethod AuthMethod { get; }

    /// <summary>The account is there already and only unproved, so the player may go on without the code.</summary>
    public bool Optional => AuthContext == AuthContext.Create;

    public bool RequestAuthCodeIsNull => requestAuthCode is null;

    /// <summary>The login with the accepted code, or nothing when the player went back.</summary>
    public Task<LoginCredentials?> CompletionTask => completionSource.Task;

    TrackAuthCodeReason Reason => AuthContext switch
    {
        AuthContext.Create or AuthContext.Verify => TrackAuthCodeReason.OptionalVerification,
        AuthContext.SecurityChallenge => TrackAuthCodeReason.SecurityChallenge,
        AuthContext.ChangeEmail => TrackAuthCodeReason.UpdateEmail,
        AuthContext.Recover => TrackAuthCodeReason.LoginExisting,
        _ => UnexpectedReason(),
    };

    public void Cancel()
    {
        if (completionSource.Task.IsCompleted)
        {
            Log<CorvaneAccountAuthCodeFlow>.Error("Auth code flow: Cancel Return - Completed/Faulted/Canceled task");
            return;
        }
        tracking.AuthCode(Reason, TrackPromptAction.Cancel);
        completionSource.TrySetResult(null);
    }

    /// <summary>After a wrong code another one may be tried.</summary>
    public async Task<Result<AuthSecretError>> SubmitCode(string code)
    {
        if (completionSource.Task.IsCompleted) return Result<AuthSecretError>.Error(AuthSecretError.Invalid);
        if (!Preconditions.NotNullOrEmpty(code, "code"))
            return Result<AuthSecretError>.Error(AuthSecretError.Preconditions);
        tracking.AuthCode(Reason, TrackPromptAction.Submit);
        var credentials = new LoginCredentials(AuthenticationMethod.CorvaneEmailAuthCode, Identifier, code);
        var result = await submitFunc(credentials);
        if (!result.IsSuccessful)
        {
            tracking.AuthCode(Reason, TrackPromptAction.Fail, result.ErrorValue.ToString());
            return result;
        }
        tracking.AuthCode(Reason, TrackPromptAction.Success);
        completionSource.TrySetResult(credentials);
        return Result<AuthSecretError>.Success();
    }

    /// <summary>Has another code mailed.</summary>
    public Task<Result<IdentityServiceError>> ResendCode()
    {
        tracking.AuthCode(Reason, TrackPromptAction.Resend);
        return requestAuthCode();
    }

    TrackAuthCodeReason UnexpectedReason()
    {
        Log<CorvaneAccountAuthCodeFlow>.Error(
            "Unexpected AuthContext: {0} defaulting to  TrackAuthCodeReason.LoginExisting", AuthContext);
        return TrackAuthCodeReason.LoginExisting;
    }
}
