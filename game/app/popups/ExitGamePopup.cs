namespace Pictaro.App;

/// <summary>Asks before the game ends.</summary>
public sealed class ExitGamePopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ExitGamePopup", Tone.Ink, T("exitGame_title"), "wave");
        popup.Paragraph("Text", T("exitGame_text"));
        var view = popup.Object.Add<ExitGamePopup>();
        popup.Button("Leave", T("exitGame_leave"), Tone.Pale, "icon-leave", OnClickYes);
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    static void OnClickYes() => Engine.Quit();
}
