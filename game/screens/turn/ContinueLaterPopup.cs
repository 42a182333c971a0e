namespace Pictaro.Screens;

/// <summary>Asks before the player leaves a turn unfinished. Cancelled when they stay.</summary>
public sealed class ContinueLaterPopup : Popup
{
    const string Id = "continue_later";

    TextGraphic text = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ContinueLaterPopup", Tone.Ink, T("continue_later_title"), "think");
        popup.IsAwaited = true;
        var view = popup.Object.Add<ContinueLaterPopup>();
        view.text = popup.Paragraph("Text", "");
        popup.Button("Leave", T("continue_later_leave"), Tone.Pale, "icon-leave", () => view.Hide(false));
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    /// <summary>Whoever can go on at another computer has to know that what is on the paper stays at this one.</summary>
    public static void Open(bool hasDrawing, PopupClosed closed) => PopupManager.Instance.Show(Id, [hasDrawing], closed);

    protected override void OnShowing(object?[]? inData) => text.Text = T(
        inData is [true] && !AuthenticationUtil.IsAnonymousAccount ? "continue_later_drawing" : "continue_later_text");
}
