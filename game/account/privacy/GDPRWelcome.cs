/*
 * Shows the terms and the privacy policy and records that the player accepts them. Build puts
 * coloured links into the text and names the view as their handler, so a click on one comes back
 * to HandleLink. OnAccept reports, stores the accepted version, saves and only then hides the
 * popup. GDPRWelcomeBack differs by its title and by a greeting above the text.
 */
namespace Pictaro.Account;

/// <summary>The terms, for a new player. There is no way past them but to accept.</summary>
public class GDPRWelcome : Popup, IRichTextLinkHandler
{
    const string Terms = "tos", Privacy = "privacy", LinkColor = "#2A4BD0";

    public static SceneObject Build(SceneObject parent) => Build<GDPRWelcome>(parent, "");

    public void HandleLink(string link)
    {
        // A link with another name is ignored.
        if (link is Terms or Privacy)
            Engine.OpenAddress(link == Terms ? GameConstants.TosUrl : GameConstants.PolicyUrl);
    }

    protected static SceneObject Build<TPopup>(SceneObject parent, string greeting) where TPopup : GDPRWelcome, new()
    {
        var name = typeof(TPopup).Name;
        var popup = parent.Popup(name, Tone.Ink, T(name + "_title"), "wave");
        var view = popup.Object.Add<TPopup>();
        view.canAndroidBackClose = false;
        // The two constants go into the text as link names, the same ones that HandleLink
        // compares. The colour is wrapped around each link, so a translation has to close every
        // link it opens.
        var text = T("text_GDPRWelcome_Text_main_2", Terms, Privacy)
            .Replace("<link=", $"<color={LinkColor}><link=").Replace("</link>", "</link></color>");
        if (greeting != "") popup.Paragraph("Greeting", greeting);
        var description = popup.Paragraph("Text", text);
        description.Object.Add<RichTextLinkHandler>().LinkHandlers = [view];
        popup.Button("Accept", T("GDPR_Accept"), clicked: view.OnAccept);
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) => Report(CvTrackTermsOfService.EAction.View);

    void OnAccept()
    {
        Report(CvTrackTermsOfService.EAction.Accept);
        // The version must be set before the forced save, or the saved data would lack the consent
        // just given.
        PlayerManager.Instance.UpdateTOSPPVersion(ComplianceManager.Instance.TOSPP_Version);
        PlayerManager.Instance.SavePlayerBlob(force: true);
        Hide(true);
    }

    static void Report(CvTrackTermsOfService.EAction action) =>
        Game.Cvk.Analytics.AnalyticsService.LogEvent(new CvTrackTermsOfService { Action = action }.ToTrackEvent());
}

/// <summary>The same for somebody who has accepted older ones.</summary>
public sealed class GDPRWelcomeBack : GDPRWelcome
{
    public static new SceneObject Build(SceneObject parent) =>
        Build<GDPRWelcomeBack>(parent, T("text_GDPRWelcome_Text_main_1"));
}
