namespace Pictaro.Account;

/// <summary>A login has failed. Takes the message.</summary>
public sealed class AuthenticationErrorPopUp : Popup
{
    TextGraphic error = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("AuthenticationErrorPopUp", Tone.Ink, T("authenticationErrorPopUp_title"), "oops");
        var view = popup.Object.Add<AuthenticationErrorPopUp>();
        view.error = popup.Paragraph("Text", "");
        popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) => error.Text = inData is [string message, ..] ? message : "";
}
