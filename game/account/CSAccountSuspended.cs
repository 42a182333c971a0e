namespace Pictaro.Account;

/// <summary>The account was closed by those who look after the game. It gets no further, so the popup stays.</summary>
public sealed class CSAccountSuspended : Popup
{
    Tag dynamicText = null!;

    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("CSAccountSuspended", Tone.Ink, T("CSAccountSuspended_title"), "oops");
        popup.Paragraph("Text", T("CSAccountSuspended_text"));
        var view = popup.Object.Add<CSAccountSuspended>();
        view.canAndroidBackClose = false;
        view.dynamicText = PlayerNumber.Build(popup);
        popup.Button("ContactUs", T("Contact_Us"), clicked: SupportDeskUtil.ShowFAQs);
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) => dynamicText.Text = PlayerNumber.Text;
}
