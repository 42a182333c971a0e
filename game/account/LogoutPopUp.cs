namespace Pictaro.Account;

/// <summary>Asks before the player is forgotten on this computer, and says what that means for him.</summary>
public sealed class LogoutPopUp : Popup
{
    const string Id = "allLogout";

    PopupBox box = null!;
    PushButton leave = null!;
    TextGraphic text = null!;
    bool isWarning;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("LogoutPopUp", Tone.Ink, T("allLogout_title"), "think");
        var view = popup.Object.Add<LogoutPopUp>();
        view.box = popup;
        view.text = popup.Paragraph("Text", "");
        view.leave = popup.Button("LogOut", T("Log_Out"), Tone.Pale, clicked: () =>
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
        // Whoever wants to play next logs the guest out, and reads hardly more than this. A door has always led back.
        var isGuest = AuthenticationUtil.IsAnonymousAccount;
        box.Title!.Text = T(isGuest ? "guest_games_title" : "allLogout_title");
        box.Mascot!.Sprite = Assets.Sprite(isGuest ? "mascot-oops" : "mascot-think");
        leave.Icon = isGuest ? "icon-clear" : "icon-leave";
        text.Text = T(isWarning ? "Log_Out_Unheard"
            : isGuest ? "allLogout_guest_text"
            : AppSettings.IsElsewhere ? "allLogout_elsewhere_text"
            : "allLogout_text", GuestGamesPopup.Owner);
    }
}
