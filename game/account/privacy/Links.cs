namespace Pictaro.Account;

/// <summary>
/// The pages that settings and privacy popups lead to. The browser comes when the tap has been heard.
/// </summary>
static class Links
{
    public static void OnTermsOfServiceClicked() => AfterTap(() =>
    {
        Engine.OpenAddress(GameConstants.TosUrl);
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "tos", "view");
    });

    public static void OnPrivacyPolicyClicked() => AfterTap(() => Engine.OpenAddress(GameConstants.PolicyUrl));

    public static void OnCustomerSupportClicked() => AfterTap(() => Engine.OpenAddress(GameConstants.HelpshiftWebpage));

    public static void AfterTap(Action open)
    {
        if (VFXManager.Instance.AreSoundsEnabled()) VFXManager.Instance.PlaySound("tap1", onAudioPlayFinished: open);
        else open();
    }

    /// <summary>Two quiet buttons side by side, below what a popup is about.</summary>
    public static void AddPair(INode popup, string name, (string Key, QuickAction Open) left,
        (string Key, QuickAction Open) right)
    {
        var pair = popup.Group(name).Sized(840, 88);
        pair.Button(left.Key, T(left.Key), Tone.Pale, ButtonSize.Small, clicked: left.Open).At(0, 0, 413);
        pair.Button(right.Key, T(right.Key), Tone.Pale, ButtonSize.Small, clicked: right.Open).At(427, 0, 413);
    }

    public static void AddLegal(INode popup) =>
        AddPair(popup, "Legal", ("Settings_Terms", OnTermsOfServiceClicked),
            ("Settings_Privacy", OnPrivacyPolicyClicked));
}
