namespace Corvane.Account;

public enum FrictionlessRecoveryChoice { RecoverOrCreateAttached, Cancel }

/// <summary>A login was found without the player's help.</summary>
public sealed record FrictionlessRecovery(AuthenticationMethod AuthenticationMethod);

/// <summary>How this game signs in.</summary>
public sealed record AuthenticationFlowSettings(AuthenticationFlowCallbacksBase AuthFlowCallbacks)
{
    string locale = "en_US";

    public AuthenticationFlowCallbacksBase AuthFlowCallbacks { get; init; } =
        Preconditions.NotNull(AuthFlowCallbacks, "callbacks")
            ? AuthFlowCallbacks
            : new AuthenticationFlowCallbacksNoOp();

    /// <summary>Asked before the account behind such a login is taken. Without it none is looked for.</summary>
    public Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>>? HandleFrictionlessRecovery { get; init; } =
        _ => Task.FromResult(FrictionlessRecoveryChoice.RecoverOrCreateAttached);

    /// <summary>The language of mails.</summary>
    public string Locale
    {
        get => locale;
        init => ChangeLocale(value);
    }

    /// <summary>A wish of the game's; whether a new address is to be proved is for the service to say.</summary>
    public bool VerifyOnCreate { get; init; } = true;

    /// <summary>No sign-on token is kept or used.</summary>
    public bool DisableSso { get; init; }

    /// <summary>Told to the identity service with every request that changes an account.</summary>
    public IReadOnlyDictionary<string, string>? CustomAttributes { get; init; }

    public void ChangeLocale(string locale)
    {
        if (Preconditions.NotNullOrEmpty(locale, "locale")) this.locale = locale;
    }
}

/// <summary>How the player wants to answer a security challenge.</summary>
public enum SecurityMethodChoice { Facebook, EmailAuth, EmailPassword, Captcha }

/// <summary>The opt-in is for marketing mails, and missing when the player was not asked.</summary>
public sealed record ConfirmCreateResult(bool Confirmed, bool? OptIn = null);

/// <summary>What the flow asks the player. Every prompt must be ended some time, or the flow waits for ever.</summary>
public abstract class AuthenticationFlowCallbacksBase
{
    public abstract void OnPromptUserAccountLogin(CorvaneAccountLoginFlow loginFlow);

    /// <summary>Which way to take of those offered. Canceling the task cancels the sign-in.</summary>
    public abstract Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier,
        SecurityChallengeInfo info);

    public abstract void OnPromptAuthCode(CorvaneAccountAuthCodeFlow authCodeFlow);
    public abstract void OnPromptEmailChange(CorvaneAccountLoginFlow loginFlow);

    /// <summary>A game that has no page for it goes back.</summary>
    public virtual void OnPromptCaptcha(CaptchaChallengeFlow flow) => flow.Cancel();

    public virtual Task<ConfirmCreateResult> OnConfirmCreateAccount(string emailAddress, bool displayOptIn) =>
        Task.FromResult(new ConfirmCreateResult(true));

    public virtual Task OnVerificationLinkSent(string emailAddress) => Task.CompletedTask;
}

/// <summary>For a game without screens for signing in: everything is declined at once.</summary>
public sealed class AuthenticationFlowCallbacksNoOp : AuthenticationFlowCallbacksBase
{
    public override void OnPromptUserAccountLogin(CorvaneAccountLoginFlow loginFlow) => loginFlow.Cancel();
    public override void OnPromptAuthCode(CorvaneAccountAuthCodeFlow authCodeFlow) => authCodeFlow.Cancel();
    public override void OnPromptEmailChange(CorvaneAccountLoginFlow loginFlow) => loginFlow.Cancel();

    public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier,
        SecurityChallengeInfo info) =>
        Task.FromCanceled<SecurityMethodChoice>(new(true));

    public override Task<ConfirmCreateResult> OnConfirmCreateAccount(string emailAddress, bool displayOptIn) =>
        Task.FromResult(new ConfirmCreateResult(false, false));
}
