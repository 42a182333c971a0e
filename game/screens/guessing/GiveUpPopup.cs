namespace Pictaro.Screens;

/// <summary>Asks before a guess is given up. Cancelled when the player goes on.</summary>
public sealed class GiveUpPopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("GiveUpPopup", Tone.Cobalt, T("giveup_popup_title"), "oops");
        popup.Paragraph("Text", T("giveup_popup_text"));
        var view = popup.Object.Add<GiveUpPopup>();
        popup.Button("Confirm", T("Action_Give_Up"), Tone.Pale, "icon-give-up", () => view.Hide(false));
        popup.Button("KeepGoing", T("giveup_popup_keep_going"), clicked: () => view.Hide(true));
        return popup.Object;
    }
}
