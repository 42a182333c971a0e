namespace Pictaro.Solo;

/// <summary>Asks before a riddle is left. Takes whether something is drawn. Cancelled when they stay.</summary>
public sealed class SoloDrawingGoBackPopup : Popup
{
    TextGraphic text = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloDrawingGoBackPopup", Tone.Ink, T("SoloDrawingGoBackPopup_title"), "think");
        var view = popup.Object.Add<SoloDrawingGoBackPopup>();
        view.text = popup.Paragraph("Text", T("SoloDrawingGoBackPopup_text"));
        popup.Button("Leave", T("SoloDrawingGoBackPopup_leave"), Tone.Pale, "icon-leave", () => view.Hide(false));
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        text.Text = T("SoloDrawingGoBackPopup_" + (inData is [false] ? "empty" : "text"));
        SoloDrawingScreen.Count("exit_confirm_popup", clazz: "view");
    }
}
