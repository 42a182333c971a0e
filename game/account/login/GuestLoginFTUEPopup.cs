/*
 * Serves LoginController.Confirm, which awaits it when a player who still needs the explanation
 * chooses guest. Either button hides it with a one-element answer, true for connecting.
 */
namespace Pictaro.Account;

/// <summary>Tells a new player what it means to be a guest. Answers whether he would rather connect.</summary>
public sealed class GuestLoginFTUEPopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("GuestLoginFTUEPopup", Tone.Ink, T("guest_login_ftue_title"), "think", closable: true);
        popup.Paragraph("Text", T("guest_login_ftue_text"));
        var view = popup.Object.Add<GuestLoginFTUEPopup>();
        // Confirm returns early when cancelled, so "guest_login" isn't marked completed and the
        // explanation can come again.
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        popup.Button("Guest", T("login_guest"), Tone.Pale, clicked: () => view.Hide(false, [false]));
        popup.Button("Connect", T("Login_With"), icon: "icon-people", clicked: () => view.Hide(false, [true]));
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) =>
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_2", "fb_connect_confirm", "view");
}
