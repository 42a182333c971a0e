namespace Pictaro.Account;

/// <summary>
/// Connecting from the settings and from the account screen. Both close for it, and "again" builds the one anew.
/// </summary>
static class AccountButtons
{
    const TrackAuthenticationPromptSource Source = TrackAuthenticationPromptSource.SettingsPage;

    public static string LoginKey =>
        AuthenticationUtil.IsFacebookLoggedIn || AuthenticationUtil.IsAppleSignedIn ? "Logged_In" : "Login_With";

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

/// <summary>Asks before the player lets go of the social network.</summary>
public sealed class FacebookDisconnectPopUp : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("FacebookDisconnectPopUp", Tone.Ink, T("facebookDisconnect_title"), "think");
        var view = popup.Object.Add<FacebookDisconnectPopUp>();
        popup.Paragraph("Text", T("facebookDisconnect_text"));
        popup.Button("Disconnect", T("facebookDisconnect_button"), Tone.Pale, clicked: view.ConfirmLogout);
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    void ConfirmLogout()
    {
        AuthenticationUtil.Instance.SignOutByAuthenticationMethod(AuthenticationMethod.Facebook, OnSuccess, AccountButtons.CloseSettings, () => Count("fail"))
            .LogIfAnyErrors(Log<FacebookDisconnectPopUp>.Instance, "disconnect");
        Hide(false);

        static void OnSuccess()
        {
            GameStateManager.GoToSettingScreen();
            Count("success");
        }

        static void Count(string outcome) => CvTrackManager.Instance.LogCounter("fb_connect", 1, "disconnect", outcome);
    }
}
