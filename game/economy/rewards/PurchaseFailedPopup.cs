namespace Pictaro.Economy;

/// <summary>Takes its title, its text and that of its button.</summary>
public sealed class PurchaseFailedPopup : Popup
{
    TextGraphic title = null!, mainText = null!;
    PushButton mainButtonText = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("PurchaseFailedPopup", Tone.Ink, T("Store_Purchase_Failed"), "oops");
        var view = popup.Object.Add<PurchaseFailedPopup>();
        view.title = popup.Title!;
        view.mainText = popup.Paragraph("Text", T("Purchase_Failed_Message"));
        view.mainButtonText = popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [var heading, var text, var button, ..])
        {
            title.Text = $"{heading}";
            mainText.Text = $"{text}";
            mainButtonText.Text = $"{button}";
        }
        return base.Show(inData, callback);
    }
}
