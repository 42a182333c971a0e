/*
 * Asks the player about a new price and answers whether the purchase may go on. Ask gives true
 * only if he agrees and his coins suffice. If he agrees without enough coins, it opens the shop at
 * the coins and gives false, so the caller has to stop there.
 */
namespace Pictaro.Economy;

/// <summary>Asks whether the player still wants it at its new price, or wants more coins first.</summary>
public sealed class PriceChangedPopup : Popup, IOffer
{
    public const string Id = "price_changed";

    TextGraphic text = null!;
    PushButton buy = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("PriceChangedPopup", Tone.Sun, T("Price_Changed_Title"), "think");
        var view = popup.Object.Add<PriceChangedPopup>();
        view.text = popup.Paragraph("Text", "");
        popup.Button("Leave", T("Marketing_No"), Tone.Pale, clicked: () => view.Hide(true));
        view.buy = popup.Button("Buy", "", clicked: () => view.Hide(false));
        view.buy.Object.Add<PaidAtOnce>();
        return popup.Object;
    }

    /// <summary>What is offered from now on has the new prices too.</summary>
    public static async Task<bool> Ask(int price)
    {
        await StoreManager.Instance.RefreshPrices();
        var (cancelled, _) = await PopupManager.Instance.ShowAndWait(Id, price);
        if (cancelled) return false;
        // Checked again, because the coins may have changed while the popup was open.
        if (CanPay(price)) return true;
        GameStateManager.GoToShop(StoreProductType.COIN);
        return false;
    }

    /// <summary>
    /// Must fit what Ask passes to ShowAndWait: exactly one int, the price.
    /// </summary>
    public override bool Takes(object?[] values) => values is [int];

    protected override void OnShowing(object?[]? inData)
    {
        if (inData is not [int price, ..]) return;
        // Decides only the wording; both versions of the button close the popup in the same way.
        var canPay = CanPay(price);
        text.Text = T(canPay ? "Price_Changed_Text" : "Price_Changed_Lacking", price, Counted("coin", price));
        buy.Text = canPay ? T("Price_Changed_Buy", price) : T("NotEnoughCurrencyPopup_cta_coin");
    }

    static bool CanPay(int price) => PlayerManager.Instance.Coins >= price;
}
