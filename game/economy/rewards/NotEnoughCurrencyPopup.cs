namespace Pictaro.Economy;

/// <summary>Takes the currency that is lacking. Unless it is cancelled, the player wants to get more.</summary>
public sealed class NotEnoughCurrencyPopup : Popup
{
    TextGraphic title = null!, message = null!;
    PushButton buttonText = null!;
    CvImage mainImage = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("NotEnoughCurrencyPopup", Tone.Sun, "", closable: true);
        var view = popup.Object.Add<NotEnoughCurrencyPopup>();
        view.title = popup.Title!;
        view.mainImage = popup.Image("Picture", null, 240, 240);
        view.message = popup.Paragraph("Text", "");
        view.buttonText = popup.Button("GetMore", "", clicked: () => view.Hide(false));
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        view.Describe("coin", "coins");
        return popup.Object;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [CurrencyType.Coins, ..]) Describe("coin", "coins");
        if (inData is [CurrencyType.Bombs, ..]) Describe("bomb", "bombs");
        CvTrackManager.Instance.LogCounter("dialog_box", 1, "insufficient_dialog", "view", inData is [CurrencyType.Coins, ..] ? "coin" : "bomb");
        return base.Show(inData, callback);
    }

    /// <summary>In the next frame, so that the press that closes it is over for whatever comes then.</summary>
    public override void Hide(bool cancelled, object?[]? outData) =>
        DelayRoutineManager.Instance.DoAfterDelay(0, () => base.Hide(cancelled, outData));

    void Describe(string currency, string sprite)
    {
        title.Text = T("NotEnoughCurrencyPopup_title_" + currency);
        message.Text = T("NotEnoughCurrencyPopup_desc_" + currency);
        buttonText.Text = T("NotEnoughCurrencyPopup_cta_" + currency);
        mainImage.Sprite = Assets.Sprite(sprite);
    }
}
