/*
 * Builds the popups for a player whose data is asked for, blocked, suspended or deleted. Each
 * static Build lays out one popup and wires its buttons, and OnShowing fills in the player's
 * numbers when it appears. The suspended popup is the blocked one with a further button, both made
 * by one generic Build that finds its texts by the type's name. The way to the privacy portal and
 * the PIN come from ComplianceManager.
 */
namespace Pictaro.Account;

/// <summary>Tells the two numbers that open the player's privacy pages.</summary>
public sealed class GDPRPersonalDataRequest : Popup
{
    const string PinLabel = "PIN : ";

    TextGraphic CorvaneID = null!, Pin = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup =
            parent.Popup("GDPRPersonalDataRequest", Tone.Ink, T("GDPRPersonalDataRequest_title"), closable: true);
        var view = popup.Object.Add<GDPRPersonalDataRequest>();
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        popup.Paragraph("Text", T("GDPRPersonalDataRequest_text"));
        var numbers = popup.Panel("Numbers", Theme.Field).Sized(840, 168);
        // The two texts swap their insets of 20 and 84, so in a panel 168 high each gets 168 - 20
        // - 84 = 64 and neither covers the other.
        view.CorvaneID = numbers.Text("Player", "", TextSize.Head).Fill(24, 20, 24, 84);
        view.Pin = numbers.Text("Pin", PinLabel, TextSize.Head).Fill(24, 84, 24, 20);
        // AfterTap opens the portal when the tap sound has ended, or at once if sounds are off.
        popup.Button("Portal", T("GDPRPersonalDataRequest_button"),
            clicked: () => Links.AfterTap(ComplianceManager.Instance.OpenGDPRPrivacyPortal));
        // Not wrapped in AfterTap, because the method in Links that it calls waits for the tap
        // itself.
        popup.Column.Button("Support", T("Contact_Us"), Tone.Pale, ButtonSize.Small, clicked: OnSupportClicked);
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        CorvaneID.Text = $"{T("Corvane_Id")} : {ConvertInvariant.ToString(LambdaService.PlayerId)}";
        // Not awaited, so the popup does not wait for the PIN; an exception from the task ends in
        // the log.
        ShowPin().LogIfAnyErrors(Log<GDPRPersonalDataRequest>.Instance, "GetPin");
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "data_request", "view");
    }

    async Task ShowPin()
    {
        // The ellipsis also covers a PIN left from an earlier showing. A null answer then replaces
        // the whole line, label included, with the failure text.
        Pin.Text = PinLabel + "…";
        Pin.Text = await ComplianceManager.Instance.GetPin() is { } pin ? PinLabel + pin : T("Player_Action_Failed");
    }

    static void OnSupportClicked()
    {
        // Returns before the page opens if a tap sound is played, so the click is counted first.
        Links.OnCustomerSupportClicked();
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "data_request", "click");
    }
}

/// <summary>The account is about to be deleted. Only the privacy pages lead on.</summary>
public class GDPRAccountBlocked : Popup
{
    Tag dynamicText = null!;

    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent) => Build<GDPRAccountBlocked>(parent).Object;

    /// <summary>
    /// The type's name becomes the popup's name and the stem of its text keys: GDPRAccountSuspended
    /// looks up GDPRAccountSuspended_title and GDPRAccountSuspended_text. Renaming a class
    /// therefore means renaming its texts.
    /// </summary>
    protected static PopupBox Build<TPopup>(SceneObject parent) where TPopup : GDPRAccountBlocked, new()
    {
        var name = typeof(TPopup).Name;
        var popup = parent.Popup(name, Tone.Ink, T(name + "_title"), "think");
        GDPRAccountBlocked view = popup.Object.Add<TPopup>();
        // The back key of Android would otherwise be a way past the block.
        view.canAndroidBackClose = false;
        popup.Paragraph("Text", T(name + "_text"));
        view.dynamicText = PlayerNumber.Build(popup);
        popup.Button("Portal", T("GDPRPersonalDataRequest_button"),
            clicked: () => ComplianceManager.Instance.OpenGDPRPrivacyPortal());
        return popup;
    }

    protected override void OnShowing(object?[]? inData) => dynamicText.Text = PlayerNumber.Text;
}

/// <summary>The player's data may not be used for now.</summary>
public sealed class GDPRAccountSuspended : GDPRAccountBlocked
{
    public static new SceneObject Build(SceneObject parent)
    {
        // The type argument picks the texts; the button added next exists only on this popup.
        var popup = Build<GDPRAccountSuspended>(parent);
        popup.Column.Button("Privacy", T("Settings_Privacy"), Tone.Pale, ButtonSize.Small,
            clicked: Links.OnPrivacyPolicyClicked);
        return popup.Object;
    }
}

/// <summary>There is nobody any more whose game this was.</summary>
public sealed class AccountDeletedPopup : InfoPopup
{
    public override bool IsLastWord => true;
    public override bool CanAndroidBackClose => false;

    public static SceneObject Build(SceneObject parent) =>
        Build<AccountDeletedPopup>(parent, "accountDeleted", "wave");

    /// <summary>
    /// Starts the game over instead of hiding the popup, as there is no account to go back to.
    /// </summary>
    protected override void OnButtonClick() => Bootstrap.Reload();
}
