namespace Pictaro.App;

/// <summary>One message and a button. Takes both texts.</summary>
public sealed class GenericInfoPopup : Popup
{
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
