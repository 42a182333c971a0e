using Category = Corvane.Account.IdentityServiceErrorCategory;
using VerifyResult = Corvane.Core.Result<Corvane.Account.AccountDetails, Corvane.Account.VerifyErrorInfo>;

namespace Corvane.Account;

// The address of the account that is signed in.
public sealed partial class AuthenticationFlow
{
    /// <summary>Asks for a new address, and changes it once the code that is mailed there is typed.</summary>
    public override Task<AttachResult> UpdateEmail()
    {
        if (isDisposed) return Task.FromResult(FailAttach(LoginError.Preconditions));
        var prompt = new CorvaneAccountLoginFlow(AuthenticationMethod.CorvaneEmailUnverified, tracking,
            true, UpdateEmail);
        settings.AuthFlowCallbacks.OnPromptEmailChange(prompt);
        return prompt.CompletionTask;
    }

    async Task<AttachResult> UpdateEmail(LoginCredentials credentials)
    {
        if (Account is not { } account) return FailAttach(LoginError.Preconditions);
        var result = await identityService.UpdateEmail(credentials, account.InstallCredentials);
        if (!result.IsSuccessful)
            return result.ErrorValue!.Category switch
            {
                Category.InvalidEmailAddress => FailAttach(LoginError.InvalidEmailAddress),
                Category.AccountAlreadyExists => FailAttach(LoginError.AuthMethodAlreadyAttached),
                Category.UndeliverableEmailAddress => FailAttach(LoginError.UndeliverableEmailAddress),
                Category.RequestDenied =>
                    FailAttach(LoginError.RequestDenied, "Update Email failed - " + result.ErrorValue.Message,
                        result.ErrorInfo),
                Category.InvalidInstallCredentials => FailAttach(LoginError.InvalidInstallCredentials,
                    "The install credentials are invalid or have been revoked.", result.ErrorInfo),
                _ => FailAttach(LoginError.Unknown),
            };
        return await PromptConfirmAuthCodeLoop(credentials.Identifier!) is not null
            ? AttachResult.Success(Account!)
            : FailAttach(LoginError.SecuringCanceledLogin, "User canceled getting an auth code", null, credentials);
    }

    /// <summary>Lets the player prove the address of the account.</summary>
    public override async Task<VerifyResult> VerifyAccount()
    {
        if (Account is not { UserAccount.Email: { } email } account)
            return VerifyResult.Error(new VerifyErrorInfo(VerifyError.Preconditions));
        if (email.Verified) return VerifyResult.Error(new VerifyErrorInfo(VerifyError.AlreadyVerified));
        tracking.FlowStep(TrackCvisAccount.UserAccount, TrackFlowState.Verify, TrackPromptAction.Submit);
        var credentials = new LoginCredentials(AuthenticationMethod.CorvaneEmailAuthCode, email.Id, null);
        var result = await identityService.VerifyAccount(credentials, settings.Locale, account.SsoToken?.Token);
        if (!result.IsSuccessful)
        {
            var (error, text) = result.ErrorValue!.Category switch
            {
                Category.InvalidEmailAddress => (VerifyError.NotVerifiable, "invalid email address."),
                Category.UndeliverableEmailAddress =>
                    (VerifyError.UndeliverableEmailAddress, "undeliverable email address."),
                Category.AlreadyVerified => (VerifyError.AlreadyVerified, result.ErrorValue.Message),
                Category.AccountVerificationFailed => (VerifyError.NotVerifiable, result.ErrorValue.Message),
                _ => (VerifyError.ServiceError, result.ErrorValue.Message),
            };
            var message = "Verify account failed at requesting AuthCode - " + text;
            if (result.ErrorValue.Category is Category.InvalidEmailAddress or Category.UndeliverableEmailAddress)
                Log<AuthenticationFlow>.Error(message);
            tracking.FlowStep(TrackCvisAccount.UserAccount, TrackFlowState.Verify, TrackPromptAction.Fail, message);
            return VerifyResult.Error(new(error, message), message);
        }
        tracking.FlowStep(TrackCvisAccount.UserAccount, TrackFlowState.Verify, TrackPromptAction.Success,
            result.SuccessValue.ToString());
        if (result.SuccessValue == VerificationMethod.Link)
        {
            await TellOfLink(TrackEmailLinkReason.ManualVerification, email.Id);
            return VerifyResult.Success(account);
        }
        if (await PromptAuthCodeLoop(email.Id, AuthContext.Verify) is not { } proved)
            return VerifyResult.Error(new VerifyErrorInfo(VerifyError.Cancelled));
        var refreshed = await LoginAccount(account, ToSecurityLogin(proved));
        return refreshed.IsSuccessful
            ? VerifyResult.Success(refreshed.SuccessValue!)
            : VerifyResult.Error(new(VerifyError.ServiceError, refreshed.ErrorInfo!.Message),
                refreshed.ErrorInfo.Message);
    }
}
