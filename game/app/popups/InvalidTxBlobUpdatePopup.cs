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

    /// <param name="closed">In either way.</param>
    /// <param name="counted">How its end is called in the statistics.</param>
    public static void Open(Action? closed = null, string? reasonToStay = null, string counted = "close") =>
        PopupManager.Instance.Show(Id, [reasonToStay], (_, _) =>
        {
            CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", counted);
            closed?.Invoke();
        });

    /// <summary>Nobody loses what he has begun because something beside it could not be had.</summary>
    /// <param name="price">Another copy of the game may have spent the coins.</param>
    public static void TellWhyUnpaid(ActionResult result, int price = 0, string counted = "close")
    {
        var isRefused = result.Type == SecureBlobUpdateType.INVALID;
        if (PlayerManager.Instance.Coins < price) NotEnoughCurrencyPopup.OfferCoins();
        else Open(reasonToStay: T(isRefused ? "Payment_Refused" : "Store_Purchase_Unknown"), counted: counted);
    }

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
