/*
 * Builds the question with its two buttons and fits its text to whether anything has been drawn.
 * The answer goes back through the callback given to Open, where true means that the player stays.
 */
namespace Pictaro.Solo;

/// <summary>Asks before a riddle is left. Cancelled when they stay.</summary>
public sealed class SoloDrawingGoBackPopup : Popup
{
    public const string Id = "SoloDrawingGoBackPopup";

    TextGraphic text = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup(Id, Tone.Ink, T("SoloDrawingGoBackPopup_title"), "think");
        var view = popup.Object.Add<SoloDrawingGoBackPopup>();
        view.text = popup.Paragraph("Text", T("SoloDrawingGoBackPopup_text"));
        popup.Button("Leave", T("SoloDrawingGoBackPopup_leave"), Tone.Pale, "icon-leave", () => view.Hide(false));
        popup.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    /// <summary>
    /// The flag travels as the only value, which is the shape that Takes demands.
    /// </summary>
    public static void Open(bool hasDrawing, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [hasDrawing], closed);

    public override bool Takes(object?[] values) => values is [bool];

    protected override void OnShowing(object?[]? inData)
    {
        // Only exactly one false chooses the text for an empty paper; null or anything else gives
        // the one for a drawing.
        text.Text = T("SoloDrawingGoBackPopup_" + (inData is [false] ? "empty" : "text"));
        SoloDrawingScreen.Count("exit_confirm_popup", clazz: "view");
    }
}
