namespace Pictaro.Screens;

/// <summary>Asks before the player leaves a turn unfinished. Cancelled when they stay.</summary>
public sealed class ContinueLaterPopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ContinueLaterPopup", Tone.Ink, T("continue_later_title"), "think");
        popup.Paragraph("Text", T("continue_later_text"));
        var view = popup.Object.Add<ContinueLaterPopup>();
        popup.Button("Leave", T("continue_later_leave"), Tone.Pale, "icon-leave", () => view.Hide(false));
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }
}
