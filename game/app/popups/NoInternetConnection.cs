namespace Pictaro.App;

/// <summary>
/// Stays until the server answers again. The back key offers to leave the game instead. The player is online all the
/// time: a server elsewhere may be closed by its host, and the one at home is started anew.
/// </summary>
public sealed class NoInternetConnection : Popup
{
    public override bool CanAndroidBackClose => false;
    protected override bool StaysInSight => false;
    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("NoInternetConnection", Tone.Ink, T("network_interrupt_title"), "oops");
        popup.Spinner();
        popup.Paragraph("Text", T(
            AppSettings.IsElsewhere ? "network_interrupt_elsewhere_text" : "network_interrupt_text"));
        popup.Object.Add<NoInternetConnection>();
        return popup.Object;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        CvTrackManager.Instance.LogCounter("dialog_box", 1, "no_internet", "view");
        return base.Show(inData, callback);
    }

    public static void onBackButtonClicked() => PopupManager.Instance.Show("exitGame");
}
