namespace Pictaro.Economy;

/// <summary>Names the currency that is lacking. Unless it is cancelled, the player wants to get more.</summary>
public sealed class NotEnoughCurrencyPopup : Popup
{
    public const string Id = "not_enough_currency";

    TextGraphic title = null!, message = null!;
    PushButton buttonText = null!;
    CvImage mainImage = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("NotEnoughCurrencyPopup", Tone.Sun, "", closable: true);
        var view = popup.Object.Add<NotEnoughCurrencyPopup>();
        view.title = popup.Title!;
        view.mainImage = new SceneObject("Picture", popup.Inside).Sized(840, 240).Image("Image", null, 0, 0);
        view.message = popup.Paragraph("Text", "");
        view.buttonText = popup.Button("GetMore", "", clicked: () => view.Hide(false));
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        view.DescribeCoins();
        return popup.Object;
    }

    public static void Open(CurrencyType lacking, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [lacking], closed);

    /// <summary>Tells the player that he lacks the coins, and takes him to the shop if he wants more.</summary>
    public static void OfferCoins() =>
        Open(CurrencyType.Coins, (cancelled, _) =>
        {
            if (!cancelled) GameStateManager.GoToShop(StoreProductType.COIN);
            CvTrackManager.Instance.LogCounter(
                "dialog_box", 1, "insufficient_dialog", "close", "coin", cancelled ? "cancel" : "buy");
        });

    public override bool Takes(object?[] values) => values is [CurrencyType];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [CurrencyType.Coins, ..]) DescribeCoins();
        if (inData is [CurrencyType.Bombs, ..]) Describe("bomb", "bomb_bag", 240);
        CvTrackManager.Instance.LogCounter(
            "dialog_box", 1, "insufficient_dialog", "view", inData is [CurrencyType.Coins, ..] ? "coin" : "bomb");
        return base.Show(inData, callback);
    }

    /// <summary>What the player lacks the coins for may cost less by now, and is offered at that price from then on.</summary>
    protected override void OnShowing(object?[]? inData)
    {
        if (NetworkManager.Instance.IsInternetAvailable && Game.Cvk.ServiceClient.HasUserAuth)
            StoreManager.Instance.RefreshPrices().LogIfAnyErrors(Log<NotEnoughCurrencyPopup>.Instance, "refresh_prices");
    }

    /// <summary>In the next frame, so that the press that closes it is over for whatever comes then.</summary>
    public override void Hide(bool cancelled, object?[]? outData) =>
        DelayRoutineManager.Instance.DoAfterDelay(0, () => base.Hide(cancelled, outData));

    /// <summary>The stacks fill only a strip of their picture.</summary>
    void DescribeCoins() => Describe("coin", "coins", 460);

    void Describe(string currency, string sprite, float size)
    {
        mainImage.Sized(size, size);
        title.Text = T("NotEnoughCurrencyPopup_title_" + currency);
        message.Text = T("NotEnoughCurrencyPopup_desc_" + currency);
        buttonText.Text = T("NotEnoughCurrencyPopup_cta_" + currency);
        mainImage.Sprite = UIManager.Instance.GetSprite(sprite);
    }
}
