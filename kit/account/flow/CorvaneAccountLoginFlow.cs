namespace Corvane.Account;

/// <summary>
/// Asks for an e-mail address: to sign in with, to attach, or to take the place of the old one. Ends once.
/// </summary>
public sealed class CorvaneAccountLoginFlow
{
    readonly AuthenticationMethod authMethod;
    readonly AuthenticationFlowTracking tracking;
    readonly bool isUpdateEmailFlow;
    readonly Func<LoginCredentials, Task<AttachResult>> submitFunc;
    readonly TaskCompletionSource<AttachResult> taskSource = new();

    public CorvaneAccountLoginFlow(
        AuthenticationMethod authMethod, AuthenticationFlowTracking tracking, bool isUpdateEmailFlow,
        Func<LoginCredentials, Task<AttachResult>> submitFunc)
    {
        this.authMethod = authMethod;
        this.tracking = tracking;
        this.isUpdateEmailFlow = isUpdateEmailFlow;
        this.submitFunc = submitFunc;
        if (Given.All((tracking, "tracking"), (submitFunc, "submitFunc"))) Track(TrackPromptAction.View);
        else taskSource.SetResult(AttachResult.Error(new LoginErrorInfo(LoginError.Preconditions)));
    }

    public Task<AttachResult> CompletionTask => taskSource.Task;

    public bool IsClosed => taskSource.Task.IsCompleted;

    public void Cancel()
    {
        if (RefuseWhenClosed("Cancel")) return;
        Track(TrackPromptAction.Cancel);
        taskSource.TrySetResult(AttachResult.Error(new LoginErrorInfo(LoginError.SecuringCanceledLogin)));
    }

    public void Fail(ErrorInfo<Either<AttachConflict, LoginErrorInfo>> errorInfo)
    {
        if (RefuseWhenClosed("Fail") || !Preconditions.NotNull(errorInfo, "errorInfo")) return;
        taskSource.TrySetResult(AttachResult.Error(errorInfo));
    }

    /// <summary>After an error another address may be tried.</summary>
    public async Task<AttachResult> SubmitIdentifier(string identifier)
    {
        if (IsClosed) return AttachResult.Error(new LoginErrorInfo(LoginError.Unknown));
        if (!Preconditions.NotNullOrEmpty(identifier, "identifier"))
            return AttachResult.Error(new LoginErrorInfo(LoginError.Preconditions));
        Track(TrackPromptAction.Submit);
        var credentials = new LoginCredentials(authMethod, identifier, null);
        if (authMethod.IsEmail() && !AuthenticationFlowUtils.IsValidEmail(identifier))
        {
            Track(TrackPromptAction.Fail, "InvalidEmailAddress");
            return AttachResult.Error(new LoginErrorInfo(LoginError.InvalidEmailAddress, credentials));
        }
        Track(TrackPromptAction.Success);
        var result = await submitFunc(credentials);
        if (result.PeekSuccessful) taskSource.TrySetResult(result);
        return result;
    }

    bool RefuseWhenClosed(string operation)
    {
        if (!IsClosed) return false;
        Log<CorvaneAccountLoginFlow>.Error(
            "Account login flow: {0} Return - Completed/Faulted/Canceled task", operation);
        return true;
    }

    void Track(TrackPromptAction action, string? context = null)
    {
        if (isUpdateEmailFlow) tracking.EmailEditAction(action, context);
        else tracking.FlowStep(authMethod, TrackFlowState.Connect, action, context);
    }
}
