/*
 * Shows notices and yes-or-no questions in the same box: Open, Tell and Ask hand their texts to
 * PopupManager, Show fills them in, and the button pressed decides the cancelled flag that Ask
 * turns into its answer.
 */
namespace Pictaro.App;

/// <summary>One message and a button, or two where the player is asked for something.</summary>
public sealed class GenericInfoPopup : Popup
{
    public const string Id = "generic_info";

    TextGraphic infoText = null!;
    PushButton refuse = null!, button = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Message("GenericInfoPopup", "", "think");
        var view = popup.Object.Add<GenericInfoPopup>();
        view.infoText = popup.Paragraph("Text", "", TextSize.Head);
        view.refuse = popup.Button("Refuse", T("Not_Now"), Tone.Pale, clicked: () => view.Hide(true));
        view.refuse.Object.Active = false;
        view.button = popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public static void Open(string message, PopupClosed? closed = null) =>
        PopupManager.Instance.Show(Id, [message, T("Okay")], closed);

    /// <summary>Ends when he has read it.</summary>
    public static Task Tell(string message) => PopupManager.Instance.ShowAndWait(Id, message, T("Okay"));

    /// <summary>Whether he does what the button says.</summary>
    public static async Task<bool> Ask(string message, string button) =>
        !(await PopupManager.Instance.ShowAndWait(Id, message, button, true)).Cancelled;

    /// <summary>
    /// Two values make a notice, and a third has to be a bool: [message, label, true] fits,
    /// [message, label, 1] does not.
    /// </summary>
    public override bool Takes(object?[] values) => values is [_, _] or [_, _, bool];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Without values the texts and buttons stay as they were.
        if (inData is [var info, var buttonText, ..])
        {
            infoText.Text = info?.ToString() ?? "";
            button.Text = buttonText?.ToString() ?? "";
            // Set both ways, so that a notice shown after a question does not keep the button to
            // refuse.
            refuse.Object.Active = inData is [_, _, true];
        }
        return base.Show(inData, callback);
    }
}
