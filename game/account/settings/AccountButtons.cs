namespace Pictaro.Account;

/// <summary>
/// Connecting from the settings and from the account screen. Both close for it, and "again" builds the one anew.
/// </summary>
static class AccountButtons
{
    const TrackAuthenticationPromptSource Source = TrackAuthenticationPromptSource.SettingsPage;

    public static string LoginKey =>
        AuthenticationUtil.IsFacebookLoggedIn || AuthenticationUtil.IsAppleSignedIn ? "Logged_In"
        : AuthenticationUtil.HasIdentity ? "social_login_existing"
        : "Login_With";

    public static void OnFacebookButtonClick(Action again)
    {
        VFXManager.Instance.PlaySound("tap1");
        if (AuthenticationUtil.IsFacebookLoggedIn) PopupManager.Instance.Show("facebookDisconnect");
        else AuthenticationUtil.Instance.Connect(Source, connected: again, before: CloseSettings, failed: again);
    }

    public static void OnAppleButtonClick(Action again) => AuthenticationUtil.Instance
        .AttachOrHandleConflictFlow(AuthenticationMethod.SignInWithApple, Source, again, CloseSettings, null, again)
        .LogIfAnyErrors(Log<AuthenticationUtil>.Instance, "attach_login");

    /// <summary>An account screen that was built anew has no settings below it.</summary>
    public static void CloseSettings()
    {
        GameStateManager.Instance.PopUntilAndIncluding<GameStateAccount>(recursive: true);
        GameStateManager.Instance.PopUntilAndIncluding<GameStateSetting>(recursive: true);
    }
}
