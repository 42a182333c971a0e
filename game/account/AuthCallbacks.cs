namespace Pictaro.Account;

/// <summary>What the game answers, or lets the player answer, when signing in asks for something.</summary>
public sealed class AuthCallbacks : AuthenticationFlowCallbacksBase
{
    /// <summary>
    /// The address has been typed already. One that will not do ends the attempt, and the screen is still there for the
    /// next.
    /// </summary>
    public override void OnPromptUserAccountLogin(CorvaneAccountLoginFlow loginFlow)
    {
        Submit().LogIfAnyErrors(Log<AuthCallbacks>.Instance, "SubmitIdentifier");

        async Task Submit()
        {
            var result = await loginFlow.SubmitIdentifier(AuthenticationUtil.EMAIL_TO_SIGN_UP);
            if (!result.IsSuccessful) loginFlow.Fail(result.ErrorInfo!);
        }
    }

    public override void OnPromptEmailChange(CorvaneAccountLoginFlow loginFlow) =>
        GameStateManager.GoToCorvaneEmailSignUpScreen(loginFlow);

    public override void OnPromptAuthCode(CorvaneAccountAuthCodeFlow authCodeFlow) =>
        GameStateManager.GoToCorvaneEmailAuthCode(authCodeFlow);

    public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier,
        SecurityChallengeInfo info) =>
        Task.FromResult(SecurityMethodChoice.EmailAuth);

    public override async Task<ConfirmCreateResult> OnConfirmCreateAccount(string emailAddress, bool displayOptIn)
    {
        if (!displayOptIn) return new(true);
        return await MarketingOptPopup.Ask(emailAddress);
    }
}
