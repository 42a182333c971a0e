namespace Pictaro.App;

/// <summary>One message and a button.</summary>
public sealed class GenericInfoPopup : Popup
{
    public const string Id = "generic_info";

    TextGraphic infoText = null!;
    PushButton button = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Message("GenericInfoPopup", "", "think");
        var view = popup.Object.Add<GenericInfoPopup>();
        view.infoText = popup.Paragraph("Text", "", TextSize.Head);
        view.button = popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public static void Open(string message, PopupClosed? closed = null) =>
        PopupManager.Instance.Show(Id, [message, T("Okay")], closed);

    /// <summary>Whether the button was pressed.</summary>
    public static async Task<bool> Ask(string message, string? button = null) =>
        !(await PopupManager.Instance.ShowAndWait(Id, message, button ?? T("Okay"))).Cancelled;

    public override bool Takes(object?[] values) => values is [_, _];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [var info, var buttonText, ..])
        {
            infoText.Text = info?.ToString() ?? "";
            button.Text = buttonText?.ToString() ?? "";
        }
        return base.Show(inData, callback);
    }
}
