/*
 * Asks the player a yes-or-no question about marketing mails and hands the answer to whoever
 * awaits Ask. The address travels through the popup manager to OnShowing, which puts it into the
 * question; either button hides the popup with a single bool as its result.
 */
namespace Pictaro.Account;

/// <summary>Asks whether mails about news are welcome. Answers yes or no; no answer is a no.</summary>
public sealed class MarketingOptPopup : Popup
{
    public const string Id = "marketing_opt";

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

    public static Task<ConfirmCreateResult> Ask(string emailAddress) =>
        PopupManager.Instance.ShowInReturnToConfirmation(Id, emailAddress);

    /// <summary>
    /// Matches exactly one non-null string, as Ask sends it; an empty array, a null entry or two
    /// values do not fit.
    /// </summary>
    public override bool Takes(object?[] values) => values is [string];

    protected override void OnShowing(object?[]? inData) =>
        question.Text = T("Marketing_Title", inData?.FirstOrDefault());

    void OnOptedForMarketing() => Hide(false, [true]);

    void OnRejectionForMarketing() => Hide(false, [false]);
}
