namespace Corvane.Account;

public enum CaptchaChallengeFlowError { Internal = -1, Network = -2, Cancel = -3, NotSupported = -4,
    Preconditions = -5 }

/// <summary>Asks the player to solve a captcha on a page. Ends once.</summary>
public sealed class CaptchaChallengeFlow
{
    readonly AuthenticationFlowTracking tracking;
    readonly TaskCompletionSource<Result<string, CaptchaChallengeFlowError>> completionSource = new();

    public CaptchaChallengeFlow(Uri captchaUri, AuthenticationFlowTracking tracking)
    {
        CaptchaUrl = captchaUri;
        this.tracking = tracking;
        if (Preconditions.NotNull(captchaUri, "captchaUri")) tracking.CaptchaChallengePrompt(TrackPromptAction.View);
        else Log<CaptchaChallengeFlow>.Error("Captcha flow: constuctor Return - Preconditions check failed");
    }

    public Uri CaptchaUrl { get; }
    public Task<Result<string, CaptchaChallengeFlowError>> CompletionTask => completionSource.Task;

    /// <summary>The token is what the page answers with.</summary>
    public void CompleteChallenge(string token)
    {
        if (!Preconditions.NotNullOrEmpty(token, "token"))
            Fail(CaptchaChallengeFlowError.Preconditions);
        else if (completionSource.TrySetResult(Result<string, CaptchaChallengeFlowError>.Success(token)))
            tracking.CaptchaChallengePrompt(TrackPromptAction.Submit);
        else
            Log<CaptchaChallengeFlow>.Error("Captcha flow: CompleteChallenge Return - TrySetResult returned false");
    }

    public void Cancel()
    {
        if (!End(CaptchaChallengeFlowError.Cancel))
            Log<CaptchaChallengeFlow>.Error("Captcha flow: Cancel Return - Completed/Faulted/Canceled task");
        tracking.CaptchaChallengePrompt(TrackPromptAction.Cancel, CaptchaChallengeFlowError.Cancel);
    }

    public void Fail(CaptchaChallengeFlowError error)
    {
        if (!End(error))
            Log<CaptchaChallengeFlow>.Error(
                "Captcha flow: Fail with {0} error Return - Completed/Faulted/Canceled task.", error);
        tracking.CaptchaChallengePrompt(TrackPromptAction.Fail, error);
    }

    bool End(CaptchaChallengeFlowError error) =>
        completionSource.TrySetResult(Result<string, CaptchaChallengeFlowError>.Error(error));
}
