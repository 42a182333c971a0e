namespace Pictaro.Account;

/// <summary>Asks before the player is forgotten on this computer, and says what that means for him.</summary>
public sealed class LogoutPopUp : Popup
{
    const string Id = "allLogout";

    TextGraphic title = null!, text = null!;
    bool isWarning;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("LogoutPopUp", Tone.Ink, T("allLogout_title"), "think");
        var view = popup.Object.Add<LogoutPopUp>();
        view.title = popup.Title!;
        view.text = popup.Paragraph("Text", "");
        popup.Button("LogOut", T("Log_Out"), Tone.Pale, "icon-leave", () =>
        {
            view.Hide(false);
            AuthenticationUtil.Instance.LogOut(view.isWarning).LogIfAnyErrors(Log<LogoutPopUp>.Instance, "log_out");
        });
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    /// <summary>He wants to go, but others are still to hear of something.</summary>
    public static void Warn() => PopupManager.Instance.Show(Id, [true]);

    protected override void OnShowing(object?[]? inData)
    {
        isWarning = inData is [true];
        // Whoever wants to play next logs the guest out, and reads hardly more than this.
        var isGuest = AuthenticationUtil.IsAnonymousAccount;
        title.Text = T(isGuest ? "guest_games_title" : "allLogout_title");
        text.Text = T(isWarning ? "Log_Out_Unheard"
            : isGuest ? "allLogout_guest_text"
            : AppSettings.IsElsewhere ? "allLogout_elsewhere_text"
            : "allLogout_text", GuestGamesPopup.Owner);
    }
}
