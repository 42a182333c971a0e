namespace Pictaro.Solo;

/// <summary>Asks before a riddle is left. Cancelled when they stay.</summary>
public sealed class SoloDrawingGoBackPopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloDrawingGoBackPopup", Tone.Ink, T("SoloDrawingGoBackPopup_title"), "think");
        popup.Paragraph("Text", T("SoloDrawingGoBackPopup_text"));
        var view = popup.Object.Add<SoloDrawingGoBackPopup>();
        popup.Button("Leave", T("SoloDrawingGoBackPopup_leave"), Tone.Pale, "icon-leave", () => view.Hide(false));
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) =>
        SoloDrawingScreen.Count("exit_confirm_popup", clazz: "view");
}
