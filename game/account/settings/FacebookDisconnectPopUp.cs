/*
 * Asks for confirmation before signing out of Facebook. Staying only hides the popup; confirming
 * starts the sign-out, which closes the settings first and opens them anew whether it succeeds or
 * fails.
 */
namespace Pictaro.Account;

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
        // The sign-out is not awaited, so the popup hides while it may still be running. Whatever
        // has to follow its end belongs in the callbacks.
        AuthenticationUtil.Instance
            .SignOutByAuthenticationMethod(AuthenticationMethod.Facebook,
                onBeforeSignOutFlow: AccountButtons.CloseSettings,
                onSuccessLogout: () => GoBack("success"),
                onFailureLogout: () => GoBack("fail"))
            .LogIfAnyErrors(Log<FacebookDisconnectPopUp>.Instance, "disconnect");
        Hide(false);

        // Static, so it needs nothing from the popup, which is hidden by then. The outcome only
        // changes what is counted.
        static void GoBack(string outcome)
        {
            GameStateManager.GoToSettingScreen();
            CvTrackManager.Instance.LogCounter("fb_connect", 1, "disconnect", outcome);
        }
    }
}
