using System.ComponentModel;

namespace Pictaro.App;

/// <summary>Asks before the game ends, and says what is lost by it.</summary>
public sealed class ExitGamePopup : Popup
{
    const string Id = "exitGame";

    static double shownAt;

    TextGraphic text = null!;

    public override bool IsLastWord => true;

    /// <summary>It leads nowhere, and what is coming may wait for a lost line.</summary>
    protected override bool StaysInSight => false;

    /// <summary>
    /// The text that says what is lost. Drawings of turns are kept, and only a full disk has no room for them. One of a
    /// riddle never outlives the program.
    /// </summary>
    static string? Loss =>
        GameStateManager.Instance.HasDrawingToLose || BegunTurn.HasDrawingToLose ? "exitGame_drawing"
        : SoloDrawingController.IsDrawingWaiting ? "exitGame_riddle"
        : null;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ExitGamePopup", Tone.Ink, T("exitGame_title"), "wave");
        var view = popup.Object.Add<ExitGamePopup>();
        view.text = popup.Paragraph("Text", "");
        popup.Button("Leave", T("exitGame_leave"), Tone.Pale, "icon-leave", OnClickYes);
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    /// <summary>
    /// Before the window closes. Who closes it again all the same means it, but for the second half of a double click.
    /// </summary>
    public static void AskIfDrawing(CancelEventArgs closing)
    {
        var popups = PopupManager.Instance;
        var isAsked = popups.IsPopUpActive(Id);
        if (Loss == null || isAsked && Engine.RealTime - shownAt > PopupBox.ReadingTime) return;
        if (!isAsked) popups.Show(Id);
        closing.Cancel = true;
    }

    protected override void OnShowing(object?[]? inData)
    {
        shownAt = Engine.RealTime;
        text.Text = T(Loss ?? "exitGame_text");
    }

    static void OnClickYes() => Engine.Quit();
}
