namespace Corvane.Account;

public enum FrictionlessRecoveryChoice { RecoverOrCreateAttached, Cancel }

/// <summary>A login was found without the player's help.</summary>
public sealed record FrictionlessRecovery(AuthenticationMethod AuthenticationMethod);

/// <summary>How this game signs in.</summary>
public sealed record AuthenticationFlowSettings(AuthenticationFlowCallbacksBase AuthFlowCallbacks)
{
    /// <summary>Asked before the account behind such a login is taken.</summary>
    public Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>> HandleFrictionlessRecovery { get; init; } =
        _ => Task.FromResult(FrictionlessRecoveryChoice.RecoverOrCreateAttached);

    /// <summary>The language of mails.</summary>
    public string Locale { get; private set; } = "en_US";

    /// <summary>No sign-on token is kept or used.</summary>
    public bool DisableSso { get; init; }

    /// <summary>Told to the identity service with every request that changes an account.</summary>
    public IReadOnlyDictionary<string, string>? CustomAttributes { get; init; }

    public void ChangeLocale(string locale) => Locale = locale;
}

/// <summary>How the player wants to answer a security challenge.</summary>
public enum SecurityMethodChoice { Facebook, EmailAuth, EmailPassword, Captcha }

/// <summary>The opt-in is for marketing mails, and missing when the player was not asked.</summary>
public sealed record ConfirmCreateResult(bool Confirmed, bool? OptIn = null);

/// <summary>
/// What the flow asks the player. A prompt must be ended in the end, or the flow waits for ever; without screens everything
/// is declined at once.
/// </summary>
public class AuthenticationFlowCallbacksBase
{
    public virtual void OnPromptUserAccountLogin(CorvaneAccountLoginFlow loginFlow) => loginFlow.Cancel();

    /// <summary>Which way to take of those offered. Canceling the task cancels the sign-in.</summary>
    public virtual Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier, SecurityChallengeInfo info) =>
        Task.FromCanceled<SecurityMethodChoice>(new(true));

    public virtual void OnPromptAuthCode(CorvaneAccountAuthCodeFlow authCodeFlow) => authCodeFlow.Cancel();
    public virtual void OnPromptEmailChange(CorvaneAccountLoginFlow loginFlow) => loginFlow.Cancel();
    public virtual void OnPromptCaptcha(CaptchaChallengeFlow flow) => flow.Cancel();
    public virtual Task<ConfirmCreateResult> OnConfirmCreateAccount(string emailAddress, bool displayOptIn) => Task.FromResult(new ConfirmCreateResult(false, false));
    public virtual Task OnVerificationLinkSent(string emailAddress) => Task.CompletedTask;
}
