/*
 * A card that gives coins or bombs for watching a film. Build sets it up for one currency and has
 * DisplayAdAvailableUX renew its look every second. OnClick asks again whether a film is allowed,
 * and then either has the shop start it or tells the shop that the button was inactive.
 */
namespace Pictaro.Economy;

/// <summary>Coins or bombs for watching a film, or the time until the next one.</summary>
public sealed class FilmItem : Component
{
    StoreProductType type;
    StoreMenu shop = null!;
    CardButton card = null!;
    CvImage icon = null!;
    TextGraphic line = null!;

    static AdManager Ads => AdManager.Instance;

    AdSurfacingPoint Point => StoreManager.AdPointOf(type);
    /// <summary>
    /// Serves both as the noun in the title and as the name in the tracking. Every type but COIN
    /// counts as bombs.
    /// </summary>
    string Currency => type == StoreProductType.COIN ? "coin" : "bomb";
    bool IsActive => Ads.IsAdSurfacingAllowed(Point);

    public static FilmItem Build(INode parent, StoreProductType type, float width, StoreMenu shop)
    {
        var card = parent.CardButton("Film", Tone.Jade, width, ProductItem.Height);
        var item = card.Object.Add<FilmItem>();
        // Set before the title is made, since Currency depends on it.
        item.type = type;
        item.shop = shop;
        item.card = card;
        card.OnPointerUpEvent.AddListener(item.OnClick);
        item.icon = card.Icon("Icon", "icon-advert", 96).At(40, 44);
        // Read once: the title keeps this amount, while the refresh changes only the tone, the
        // icon and the line.
        var amount = type == StoreProductType.COIN ? Ads.CoinGrantValue : Ads.BombGrantValue;
        var title = T("Counted_Thing", amount, Counted(item.Currency, amount));
        card.Text("Title", title, TextSize.Head, align: Alignment.MiddleLeft).Fill(172, 36, 24, 92);
        item.line = card.Text("Line", "", align: Alignment.MiddleLeft).Fill(172, 98, 24, 36);
        // Fills the line, which is created empty, without leaving that to the timer.
        item.DisplayAdAvailableUX();
        card.Object.EverySecond(item.DisplayAdAvailableUX);
        return item;
    }

    void DisplayAdAvailableUX()
    {
        // The seconds choose icon and text, IsActive the tone. With 0 seconds left and no film
        // allowed, the card has the disabled tone but still invites to watch.
        var seconds = Ads.GetTimeRemainingForAdSurfacing(Point);
        card.Block.Tone = IsActive ? Tone.Jade : Tone.Disabled;
        icon.Sprite = Assets.Sprite(seconds > 0 ? "icon-clock" : "icon-advert");
        line.Text = seconds > 0
            ? T("W2E_Ad_Next_Available", PXTimeUtil.GetTimeRemainingInTimeFormat(seconds))
            : T("Store_Watch_Film");
    }

    void OnClick()
    {
        if (!IsActive)
        {
            shop.onInactiveAdButtonClicked();
            return;
        }
        CvTrackManager.Instance.LogCounter("ads", 1, "w2e_ads", "shop", Currency + "_ad_pack", "click");
        // No product is named, as the film pays in currency. A colour pack passes its ID here.
        shop.OnW2EAdClicked(type, "");
    }
}
