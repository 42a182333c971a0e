/*
 * Shows a suspended player his number and a way to support, and keeps checking whether the
 * suspension still holds. OnShowing starts WaitWhileSuspended without awaiting it; that loop
 * reloads the player blob and hides the popup itself, since no button here does.
 */
namespace Pictaro.Account;

/// <summary>Those who look after the game have closed the account. The popup stays until they open it again.</summary>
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

    protected override void OnShowing(object?[]? inData)
    {
        // Build makes the tag empty, so the number is filled in at each showing.
        dynamicText.Text = PlayerNumber.Text;
        WaitWhileSuspended().LogIfAnyErrors(Log<CSAccountSuspended>.Instance, "suspended");
    }

    async Task WaitWhileSuspended()
    {
        do
        {
            // The pause comes before the first check. Offline the reload is skipped, and the flag
            // is simply read again.
            await DelayRoutineManager.Instance.Delay(ComplianceManager.BlockedPause);
            if (NetworkManager.Instance.IsInternetAvailable) await PlayerManager.Instance.LoadSecurePlayerBlob();
        }
        while (PlayerManager.Instance.IsAccountSuspended);
        Hide(false);
    }
}
