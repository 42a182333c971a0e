using System.ComponentModel;

namespace Pictaro.App;

/// <summary>Asks before the game ends, and says what is lost by it.</summary>
public sealed class ExitGamePopup : Popup
{
    const string Id = "exitGame";

    TextGraphic text = null!;

    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ExitGamePopup", Tone.Ink, T("exitGame_title"), "wave");
        var view = popup.Object.Add<ExitGamePopup>();
        view.text = popup.Paragraph("Text", "");
        popup.Button("Leave", T("exitGame_leave"), Tone.Pale, "icon-leave", OnClickYes);
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    /// <summary>Before the window closes. Who closes it again all the same means it.</summary>
    public static void AskIfDrawing(CancelEventArgs closing)
    {
        var popups = PopupManager.Instance;
        if (!GameStateManager.Instance.HasDrawingToLose || popups.IsPopUpActive(Id)) return;
        popups.Show(Id);
        closing.Cancel = true;
    }

    protected override void OnShowing(object?[]? inData) =>
        text.Text = T(GameStateManager.Instance.HasDrawingToLose ? "exitGame_drawing" : "exitGame_text");

    static void OnClickYes() => Engine.Quit();
}
