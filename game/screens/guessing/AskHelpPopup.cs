/*
 * Shows a screenshot of the puzzle and shares it on request. Open sends the picture through
 * PopupManager to Show, which gives it to Keep. From then on the popup owns it and disposes of it
 * when another replaces it or the popup is destroyed.
 */
namespace Pictaro.Screens;

/// <summary>Offers to show the puzzle to a friend. Keeps its picture until the next one comes.</summary>
public sealed class AskHelpPopup : Popup
{
    public const string Id = "askhelp_popup";

    const float PreviewWidth = 360, PreviewHeight = 640, CloseDelay = 0.1f;

    TargetGraphic preview = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("AskHelpPopup", Tone.Cobalt, T("askhelp_popup_title"), "think");
        var view = popup.Object.Add<AskHelpPopup>();
        var window = new SceneObject("Preview", popup.Row("Picture").Sized(null, PreviewHeight).Object)
            .Sized(PreviewWidth, PreviewHeight);
        window.Add<Clip>().Radius = Theme.InnerRadius;
        view.preview = window.Group("Screenshot").Add<TargetGraphic>();
        var line = window.Panel("Line", Color.Clear, Theme.InnerRadius);
        (line.Line, line.LineColor) = (Theme.Line, Theme.Well);
        popup.Paragraph("Text", T("askhelp_popup_text"));
        popup.Button("More", T("giveup_popup_keep_going"), Tone.Pale, clicked: () => view.Hide(false));
        popup.Button("Share", T("Share"), icon: "icon-share", clicked: view.onShareClick);
        return popup.Object;
    }

    public static void Open(RenderTarget screenshot) => PopupManager.Instance.Show(Id, [screenshot]);

    /// <summary>
    /// Exactly one value, and a null does not match.
    /// </summary>
    public override bool Takes(object?[] values) => values is [RenderTarget];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Shown without values, the popup keeps its last picture.
        if (inData is [var screenshot, ..]) Keep(screenshot as RenderTarget);
        return base.Show(inData, callback);
    }

    protected override void Destroyed() => Keep(null);

    void Keep(RenderTarget? screenshot)
    {
        var before = preview.Target;
        preview.Target = screenshot;
        // Disposed of only after the preview has let go of it. The same picture handed in twice
        // must survive, as it is still on show.
        if (before != screenshot) before?.Dispose();
    }

    void onShareClick()
    {
        var text = T("AskAFriend_Drawing_Subject") + "\n" + T("AskAFriend_Drawing_Text");
        if (preview.Target is { } screenshot)
            ShareUtil.TellPlace(ShareUtil.DoShare(screenshot, text, GameConstants.InviteFriendsUrl));
        // The popup closes a tenth of a second after the click, whether or not there was a picture
        // to share.
        Run(DelayRoutineManager.StartAfterDelay(CloseDelay, () => Hide(false)));
    }
}
