namespace Pictaro.Account;

/// <summary>
/// Asks whether mails about news are welcome. Takes the address, and answers yes or no; no answer is a no.
/// </summary>
public sealed class MarketingOptPopup : Popup
{
    TextGraphic question = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Message("MarketingOptPopup", "", "point");
        var view = popup.Object.Add<MarketingOptPopup>();
        view.question = popup.Paragraph("Text", "", TextSize.Head);
        popup.Button("No", T("Marketing_No"), Tone.Pale, clicked: view.OnRejectionForMarketing);
        popup.Button("Yes", T("Marketing_Yes"), clicked: view.OnOptedForMarketing);
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) => question.Text = T("Marketing_Title", inData?[0]);

    void OnOptedForMarketing() => Hide(false, [true]);

    void OnRejectionForMarketing() => Hide(false, [false]);
}
