namespace Pictaro.Account;

public enum AccountState { ACCOUNT_EXIST, SSO_TOKEN_ACCOUNT_EXIST, NEW_ACCOUNT }

/// <summary>
/// The game's side of signing in: who plays, where the start leads, and what the player is told when a login fails.
/// </summary>
public sealed partial class AuthenticationUtil
{
    /// <summary>Kept until somebody has signed in again.</summary>
    public const string LoggedOut = "logged_out";

    public static AuthenticationUtil Instance => Game.Get<AuthenticationUtil>();

    static AuthenticationPackage Kit => Game.Cvk.Authentication;
    static AccountDetails? Account => Kit.Flow.Account;

    /// <summary>As it was before this start signed anybody in.</summary>
    public AccountState AccountState { get; private set; } = AccountState.NEW_ACCOUNT;

    public static bool HasAccount => Kit.AccountStore.GetLastUsedAccount() is not null;

    /// <summary>The last player has logged out or is deleted, and nobody has signed in since.</summary>
    public static bool IsLoggedOut => !HasAccount && Game.Cvk.Preferences.GetBool(LoggedOut, false);

    public static bool HasSsoToken => Kit.SsoTokenStore.Get() is not null;
    public static bool HasSsoTokenUserAccount => Kit.SsoTokenStore.Get()?.UserAccount is not null;

    /// <summary>The account is anonymous: nobody could get at it from another computer.</summary>
    public static bool IsAnonymousAccount => Account?.IsAnonymous == true;

    public static bool HasRecoveryScreenToShow => HasSsoToken && !Kit.Settings.DisableSso;

    /// <summary>The address at which the player can be reached for certain; empty while there is none.</summary>
    public static string GetSignedUpEmailId() =>
        Account?.UserAccount?.Email is { Verified: true } email ? email.Id : "";

    /// <summary>Whether the player wants the account back that a sign-on token leads to.</summary>
    public static Task<bool> SsoAccountRecoveryOption(SsoTokenInfo info) =>
        WelcomePopup.Ask(info.UserAccount.Email?.Id is { Length: > 0 } address ? address : info.UserAccount.Name ?? "");

    public static AccountState GetAccountState() =>
        HasAccount ? AccountState.ACCOUNT_EXIST
        : HasSsoTokenUserAccount ? AccountState.SSO_TOKEN_ACCOUNT_EXIST
        : AccountState.NEW_ACCOUNT;

    /// <summary>Signs in as the last player here, or as a new guest.</summary>
    public Task<Result<AccountDetails, LoginErrorInfo>> SignIn()
    {
        AccountState = GetAccountState();
        return Kit.Flow.Login(HasSsoTokenUserAccount);
    }

    /// <summary>
    /// A sign-on token was tried. Whoever was playing here before must not be mixed up with the one whom it leads to.
    /// </summary>
    public static async Task<Result<AccountDetails, LoginErrorInfo>> OnFrictionlessRecoverCallback(
        Func<Task<Result<AccountDetails, LoginErrorInfo>>> recover)
    {
        var previous = Account?.GameAccount.PlayerId;
        var result = await recover();
        if (!result.PeekSuccessful) OpenGenericLoginFailure(T("Sso_Failure"), AuthenticationMethod.CorvaneSso);
        else if (previous == result.SuccessValue!.GameAccount.PlayerId)
            GameStateManager.GoToProfileOf(LambdaService.PlayerId);
        else if (previous != null) Bootstrap.Reload();
        return result;
    }

    /// <summary>
    /// How the game presents itself to the identity service. A stranger's server could ask for a code with words of its
    /// own, and would get whatever the player types.
    /// </summary>
    public static AuthenticationFlowSettings MakeSettings(DeviceInfoBase device) =>
        new(AppSettings.IsVisit ? new AuthenticationFlowCallbacksNoOp() : new AuthCallbacks())
    {
        HandleFrictionlessRecovery = GetCustomHandlingOfFrictionlessRecovery(),
        CustomAttributes = GetCustomAttributes(device),
    };

    /// <summary>Only a token that was left here by this player's own account leads back without asking.</summary>
    public static Func<FrictionlessRecovery, Task<FrictionlessRecoveryChoice>>
        GetCustomHandlingOfFrictionlessRecovery() => _ => Task.FromResult(HasSsoTokenUserAccount
            ? FrictionlessRecoveryChoice.RecoverOrCreateAttached
            : FrictionlessRecoveryChoice.Cancel);

    public static Dictionary<string, string> GetCustomAttributes(DeviceInfoBase device) => new()
    {
        ["request.client.appversion"] = GameConstants.Version,
        ["request.client.client_id"] = StringUtil.ToStringInvariant((int)device.ClientId),
        ["request.client.platform"] = device.Platform.ToString(),
        ["request.client.disableCaptcha"] = GameConstants.DisableCaptcha.ToString(),
    };
}
