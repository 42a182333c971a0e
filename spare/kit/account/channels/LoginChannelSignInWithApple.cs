/*
 * Login runs in two steps: the wrapper signs the user in at the platform, then the service
 * exchanges the resulting code for an access token, which becomes the secret of the credentials.
 * After success the user's id is kept in the preferences, where IsAuthenticated reads it to ask
 * the platform about its state. Logout deletes that entry.
 */
using ChannelResult = Corvane.Core.Result<Corvane.Account.LoginCredentials, Corvane.Account.LoginChannelErrorInfo>;

namespace Corvane.Account;

/// <summary>Signs in with the platform's own account, whose code the service exchanges for a token.</summary>
public sealed class LoginChannelSignInWithApple(
    SignInWithAppleWrapperBase signInWithAppleWrapper, ServiceClientBase serviceClient, PreferencesBase preferences,
    string key)
    : LoginChannelBase
{
    /// <summary>
    /// Includes the app id, so apps sharing the same preferences and key keep separate entries.
    /// </summary>
    readonly string preferencesKey = $"{key}_{serviceClient.Settings.CorvaneAppId}";

    public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.SignInWithApple;
    public override bool SupportsFrictionless => false;

    /// <summary>
    /// Without a stored entry the wrapper is asked with a null id. Any state other than Authorized
    /// means false.
    /// </summary>
    public override Task<bool> IsAuthenticated => signInWithAppleWrapper
        .GetCredentialState(GetSiwaCvisLoginInfoFromPreferences()?.LoginInfo?.UserId)
        .CallbackOrForwardErrors(state => state.Result == SignInWithAppleCredentialState.Authorized);

    public override async Task<ChannelResult> Login()
    {
        // Stays null until the platform has answered; failures after that carry the user's id,
        // earlier ones carry no credentials.
        LoginCredentials? credentials = null;
        try
        {
            var authenticated = await signInWithAppleWrapper.Authenticate();
            // Only NotSupported is passed on, so callers can tell a platform without this sign-in;
            // other errors become Unknown.
            if (!authenticated.IsSuccessful)
                return Fail(authenticated.ErrorValue == LoginChannelFailure.NotSupported
                    ? LoginChannelFailure.NotSupported
                    : LoginChannelFailure.Unknown);
            var info = authenticated.SuccessValue!;
            credentials = new(AuthenticationMethod, info.UserId, null);
            var issued = await IssueToken(info);
            if (!issued.IsSuccessful) return Fail(LoginChannelFailure.Unknown);
            // A token that is missing, empty or not a string is a parsing failure, though the
            // request itself succeeded.
            if (SiwaLoginInfo.Text(issued.ResponseValue, "accessToken") is not { } token)
                return Fail(LoginChannelFailure.ResponseParsing);
            // Reached only once the token is there, so a failed login leaves an earlier entry as
            // it was.
            SaveSiwaCvisLoginInfoInPreferences(new(info, token));
            return ChannelResult.Success(credentials with { Secret = token });
        }
        catch (OperationCanceledException)
        {
            // Must stand before the general catch, which would report a cancellation as Unknown.
            return Fail(LoginChannelFailure.Canceled);
        }
        catch (Exception e)
        {
            return Fail(LoginChannelFailure.Unknown, e);
        }

        // Reads credentials when called, not when declared, so each failure reports what was known
        // by then.
        ChannelResult Fail(LoginChannelFailure failure, Exception? cause = null) =>
            ChannelResult.Error(new(failure, credentials), exception: cause);
    }

    /// <summary>
    /// Matches SupportsFrictionless: the caller gets an error result, not an exception.
    /// </summary>
    public override Task<ChannelResult> LoginFrictionless() =>
        Task.FromResult(ChannelResult.Error(new LoginChannelErrorInfo(LoginChannelFailure.NotImplemented)));

    /// <summary>
    /// Acts only on the stored entry and asks neither platform nor service.
    /// </summary>
    public override Task<Result<LoginChannelErrorInfo>> Logout()
    {
        DeleteSiwaCvisLoginInfoFromPreferences();
        return Task.FromResult(Result<LoginChannelErrorInfo>.Success());
    }

    public SiwaCvisLoginInfo? GetSiwaCvisLoginInfoFromPreferences() =>
        preferences.HasKey(preferencesKey) ? SiwaCvisLoginInfo.Parse(new(preferences.GetString(preferencesKey))) : null;

    /// <summary>Only the user's id is ever read again, so no secret is written down.</summary>
    public void SaveSiwaCvisLoginInfoInPreferences(SiwaCvisLoginInfo info)
    {
        // The null members drop out in SiwaLoginInfo.ToJson, so loginInfo holds just userId, the
        // one value IsAuthenticated needs.
        preferences.SetString(preferencesKey,
            new SiwaCvisLoginInfo(new(null, null, info.LoginInfo?.UserId, null, null), null).ToString());
        preferences.Save();
    }

    public void DeleteSiwaCvisLoginInfoFromPreferences()
    {
        preferences.DeleteKey(preferencesKey);
        preferences.Save();
    }

    /// <summary>
    /// A missing code goes out as an empty header; the service's answer then decides.
    /// </summary>
    Task<ServiceClientResult<JsonObject>> IssueToken(SiwaLoginInfo info) =>
        serviceClient.SimpleRequestJson("issuetoken", WebMethod.Get, headers: new Dictionary<string, string>
        {
            ["app-id"] = serviceClient.Settings.CorvaneAppId,
            ["auth-code"] = info.AuthCode ?? "",
            ["network-id"] = "54",
        });
}
