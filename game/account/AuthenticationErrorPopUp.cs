/*
 * Shows why a login failed: Open passes the message through PopupManager, and OnShowing writes it
 * into the paragraph that Build left empty.
 */
namespace Pictaro.Account;

/// <summary>A login has failed.</summary>
public sealed class AuthenticationErrorPopUp : Popup
{
    public const string Id = "authenticationErrorPopUp";

    TextGraphic error = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("AuthenticationErrorPopUp", Tone.Ink, T("authenticationErrorPopUp_title"), "oops");
        var view = popup.Object.Add<AuthenticationErrorPopUp>();
        view.error = popup.Paragraph("Text", "");
        popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public static void Open(string message, AuthenticationMethod method, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [message, method], closed);

    /// <summary>
    /// Must match the array in Open, in length and order; a null message does not fit.
    /// </summary>
    public override bool Takes(object?[] values) => values is [string, AuthenticationMethod];

    /// <summary>
    /// Only the message is read here; without a leading string the paragraph is emptied, so no
    /// earlier text stays.
    /// </summary>
    protected override void OnShowing(object?[]? inData) => error.Text = inData is [string message, ..] ? message : "";
}
