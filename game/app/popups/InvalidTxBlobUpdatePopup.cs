namespace Pictaro.App;

/// <summary>
/// The back end has refused a change. Where the way home would cost the player something, a text says so, and he may
/// stay.
/// </summary>
public sealed class InvalidTxBlobUpdatePopup : InfoPopup
{
    public const string Id = "invalid_tx_blob_update";

    TextGraphic message = null!;
    PushButton home = null!, stay = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = Build<InvalidTxBlobUpdatePopup>(parent, Id, "oops");
        var view = popup.Get<InvalidTxBlobUpdatePopup>()!;
        view.message = popup.Find("Box/Text")!.Get<TextGraphic>()!;
        view.home = popup.Find("Buttons/Button")!.Get<PushButton>()!;
        view.stay = popup.Get<PopupBox>()!.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        view.stay.Object.Active = false;
        return popup;
    }

    public static void Open(PopupClosed? closed = null, string? reasonToStay = null) =>
        PopupManager.Instance.Show(Id, [reasonToStay], closed);

    public override bool Takes(object?[] values) => values is [] or [string or null];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        var reasonToStay = inData?.FirstOrDefault() as string;
        message.Text = reasonToStay ?? T("invalid_tx_blob_update_text");
        if (LambdaService.Instance.IsDiskFull) message.Text = $"{T("Disk_Full")} {message.Text}";
        stay.Object.Active = reasonToStay != null;
        home.Tone = reasonToStay == null ? Tone.Jade : Tone.Pale;
        CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "view");
        return base.Show(inData, callback);
    }

    protected override void OnButtonClick()
    {
        GameStateManager.Home(checkForPopups: true);
        Hide(true);
    }
}
