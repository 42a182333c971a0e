/*
 * Shows the answer in large letters until the player presses the button to start drawing. Open
 * passes the word through PopupManager to Show, which fills the text field made in Build.
 */
namespace Pictaro.Solo;

/// <summary>Tells the word.</summary>
public sealed class SoloWordRevealPopup : Popup
{
    public const string Id = "hint";

    const int LongWord = 12;

    TextGraphic hintText = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloWordRevealPopup", Tone.Tomato, T("SoloWordRevealPopup_title"), "point");
        var view = popup.Object.Add<SoloWordRevealPopup>();
        view.hintText = popup.Panel("Field", Theme.Field).Sized(840, 168).Text("Word", "", TextSize.Display);
        popup.Button("Okay", T("Solo_Start_Drawing"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public static void Open(string word) => PopupManager.Instance.Show(Id, [word]);

    public override bool Takes(object?[] values) => values is [string];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        hintText.Text = inData?.FirstOrDefault()?.ToString() ?? "";
        // Chosen anew at each showing, as the field is reused: 12 characters or more get size 45,
        // and a word of 11 gets 70 again.
        hintText.Size = hintText.Text.Length >= LongWord ? 45 : 70;
        return base.Show(inData, callback);
    }
}
