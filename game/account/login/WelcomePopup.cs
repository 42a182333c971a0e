/*
 * Puts a yes-or-no question about one address or name. Ask hands that text to PopupManager,
 * OnShowing writes it into the title, and the two buttons hide the popup with true for the
 * existing account or false for a new one.
 */
namespace Pictaro.Account;

/// <summary>Asks a player whom this computer knows from before whether it is him. Answers yes or no.</summary>
public sealed class WelcomePopup : Popup
{
    public const string Id = "welcome_popup";

    TextGraphic title = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Message("WelcomePopup", "", "wave");
        var view = popup.Object.Add<WelcomePopup>();
        view.title = popup.Paragraph("Title", "", TextSize.Head);
        popup.Button("CreateNew", T("Sso_Create_New"), Tone.Pale, clicked: () => view.Hide(false, [false]));
        popup.Button("UseExisting", T("Sso_Use_Existing"), clicked: () => view.Hide(false, [true]));
        return popup.Object;
    }

    public static Task<bool> Ask(string addressOrName) =>
        PopupManager.Instance.ShowInReturnToSelection(Id, addressOrName);

    public override bool Takes(object?[] values) => values is [string];

    protected override void OnShowing(object?[]? inData)
    {
        // An empty name passes Takes but leaves the title as it was.
        if (inData is [string { Length: > 0 } name, ..]) title.Text = T("Sso_Title", name);
    }
}
