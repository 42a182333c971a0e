namespace Pictaro.Account;

/// <summary>Asks before the player is forgotten on this computer.</summary>
public sealed class LogoutPopUp : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("LogoutPopUp", Tone.Ink, T("allLogout_title"), "think");
        popup.Paragraph("Text", T("allLogout_text"));
        var view = popup.Object.Add<LogoutPopUp>();
        popup.Button("LogOut", T("Log_Out"), Tone.Pale, "icon-leave", () =>
        {
            view.Hide(false);
            LocalNotificationManager.Instance.UnscheduleAllLocalNotifications();
            AuthenticationUtil.Instance.LogOut().LogIfAnyErrors(Log<LogoutPopUp>.Instance, "log_out");
        });
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }
}
