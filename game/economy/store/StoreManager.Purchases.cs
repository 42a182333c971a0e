/*
 * Carries out purchases in the shop, for coins or for a film. OnPurchaseClicked sends listings
 * with a film to StartAdFlow and runs all others through TryToPurchase and PurchaseAsync, then
 * turns the resulting status into a popup, a callback or nothing. PurchaseAsync checks locally,
 * asks the server, and only after its consent calls Report and MarkAsOwned. Both ways end in
 * MarkAsOwned, which tells the open shop to redraw.
 */
namespace Pictaro.Economy;

// The server takes the price and gives the product.
public sealed partial class StoreManager
{
    /// <summary>With a server error nobody knows yet whether it was bought.</summary>
    public enum PurchaseStatus { INVALID, INSUFFICIENT_BALANCE, SERVER_ERROR, FAIL, SUCCESS, DECLINED }

    const string Transaction = "0";

    static PopupManager Popups => PopupManager.Instance;
    static CvTrackManager Track => CvTrackManager.Instance;

    /// <summary>Buys behind a spinner, and tells the player of whatever keeps him from it.</summary>
    public async Task OnPurchaseClicked(
        ProductListing listing, PopupClosed onNotEnoughCurrencyPopupClosed, Action<StoreProductBase> onPurchased)
    {
        var product = listing.Product;
        if (listing.AdsEnabled)
        {
            StartAdFlow(product, onPurchased);
            return;
        }
        // Read once, so that the request and the reports name the same price even if prices are
        // reloaded while the purchase runs.
        var price = GetPrice(product);
        Track.LogCounter("payments", 1, "iap_pack", "click", "", product.ID, $"{price}");
        switch (await Popups.BehindSpinner(TryToPurchase(price, product), "LoadingIndicatorPopup_Purchasing"))
        {
            case PurchaseStatus.SUCCESS:
                onPurchased(product);
                Track.LogCounter("payments", 1, "payment_confirmation", "view", "", product.ID);
                if (product is StoreProduct { type: StoreProductType.COIN } coins)
                    Track.LogCounter("economy", coins.Quantity, "coin_wallet", "coins_purchased", variety: $"{price}");
                break;
            case PurchaseStatus.INSUFFICIENT_BALANCE:
                NotEnoughCurrencyPopup.Open(CurrencyType.Coins, onNotEnoughCurrencyPopupClosed);
                break;
            case PurchaseStatus.SERVER_ERROR:
                InvalidTxBlobUpdatePopup.Open(reasonToStay: T("Store_Purchase_Unknown"));
                break;
            // The server asks another price. Nothing is shown from here, and nothing has been
            // marked as bought.
            case PurchaseStatus.DECLINED:
                break;
            // Reached by FAIL and INVALID.
            default:
                TellOfFailure(product);
                break;
        }
    }

    /// <summary>
    /// The order of the checks decides the answer: an unknown product is INVALID even for a player
    /// without coins, and a combo is FAIL at any price. A price of 0 is let through.
    /// </summary>
    public async Task<PurchaseStatus> PurchaseAsync(int price, string productID)
    {
        if (price < 0 || GetProduct(productID) is not { } product) return PurchaseStatus.INVALID;
        if (product is ComboProduct) return PurchaseStatus.FAIL;
        if (price > Player.Coins) return PurchaseStatus.INSUFFICIENT_BALANCE;

        var result = await CreditProductContentsAsync(product, price);
        // Has to come before the check for acceptance, or an open outcome would be told to the
        // player as a failure. An unsettled result that is in the record goes on to the checks
        // below.
        if (result is { IsUnsettled: true, IsInRecord: false }) return PurchaseStatus.SERVER_ERROR;
        if (result.Type == SecureBlobUpdateType.OTHER_PRICE) return PurchaseStatus.DECLINED;
        // The balance is compared a second time, as it may have changed while the server was
        // answering; a refusal for lack of coins then gets its own popup.
        if (!result.IsAccepted) return price > Player.Coins ? PurchaseStatus.INSUFFICIENT_BALANCE : PurchaseStatus.FAIL;
        // Comes before MarkAsOwned, whose event makes the shop redraw, so that the coins and the
        // credit are dealt with by then.
        Report(product, price);
        MarkAsOwned(product);
        return PurchaseStatus.SUCCESS;
    }

    /// <summary>For a listing that is paid by watching a film.</summary>
    public void StartAdFlow(StoreProductBase product, Action<StoreProductBase> onAdFinished)
    {
        // Got is handed over as the reward and does not run here. False means that no film could
        // be shown, and the player is told so.
        if (!AdManager.Instance.ShowFilmFor(Got, AdPointOf(product.type), "shop", product.ID))
            Popups.Show(AdManager.NoAdPopup);

        Task<bool> Got()
        {
            MarkAsOwned(product);
            onAdFinished(product);
            return Task.FromResult(true);
        }
    }

    public static AdSurfacingPoint AdPointOf(StoreProductType type) => type switch
    {
        StoreProductType.COIN => AdSurfacingPoint.COIN_PACK,
        StoreProductType.BOMB => AdSurfacingPoint.BOMB_PACK,
        StoreProductType.COLORS => AdSurfacingPoint.COLOR_PACK_EXTENSION,
        _ => AdSurfacingPoint.NONE,
    };

    /// <summary>Whole days for which a pack still lasts.</summary>
    public int DaysLeft(string productID)
    {
        // The server granted it a moment ago: without this margin its days would be counted one short.
        const int margin = 120;
        // A pack of 7 days granted 5 seconds ago has 604795 seconds left: with the margin that
        // makes 7 days, without it 6. An expiry of 0 gives a large negative number, which is why
        // Report tests the expiry before LogColors.
        return (int)((GetProductExpiry(productID) + margin - SessionManager.ServerTime) / 86400);
    }

    /// <summary>
    /// Whatever is neither coins nor bombs is credited as colours; combos do not get here, since
    /// PurchaseAsync has turned them away.
    /// </summary>
    static Task<ActionResult> CreditProductContentsAsync(StoreProductBase product, int price) => product.type switch
    {
        StoreProductType.COIN => Player.CreditCoinsPurchased(product.ID, Transaction, price),
        StoreProductType.BOMB => Player.CreditBombsPurchased(product.ID, Transaction, price),
        _ => Player.CreditColorPacksPurchased(product.ID, Transaction, price),
    };

    /// <summary>
    /// An exception may come after the request has reached the server, so it counts as an unknown
    /// outcome and not as a failure.
    /// </summary>
    async Task<PurchaseStatus> TryToPurchase(int price, StoreProductBase product)
    {
        try
        {
            return await PurchaseAsync(price, product.ID);
        }
        catch (Exception e)
        {
            Log<StoreManager>.Error(e, "A purchase has broken off.");
            return PurchaseStatus.SERVER_ERROR;
        }
    }

    void Report(StoreProductBase product, int price)
    {
        Player.Consume(price, CurrencyType.Coins, product.ID, fireEconomyStats: false);
        if (product is StoreProduct pack)
        {
            // Any StoreProduct that is not coins is credited as bombs.
            var currency = pack.type == StoreProductType.COIN ? CurrencyType.Coins : CurrencyType.Bombs;
            if (currency == CurrencyType.Bombs) UAManager.Instance.LogCustomEvent("bomb_" + pack.ID);
            Player.AddCredit(pack.Quantity, currency, isPaid: true, pack.ID, $"{pack.Price}");
        }
        if (product is not ColorProduct colors) return;
        UAManager.Instance.LogCustomEvent("cp_" + colors.ID);
        // Without an expiry still ahead there are no days to report.
        if (SessionManager.ServerTime < GetProductExpiry(colors.ID)) LogColors(colors, price);
    }

    /// <summary>
    /// Products that can be bought again are not recorded, or they would count as owned. TryAdd
    /// leaves an existing entry as it is, and the event is raised in either case.
    /// </summary>
    void MarkAsOwned(StoreProductBase product)
    {
        if (!product.IsRePurchaseable)
        {
            product.IsPurchased = true;
            Player.SecurePlayerBlob.Data.PurchasedProductIDs.TryAdd(product.ID, [Transaction]);
        }
        RaiseUpdateStoreUI(product);
    }

    void LogColors(ColorProduct pack, int price)
    {
        var (days, count) = (DaysLeft(pack.ID), pack.ColorList.Count);
        Track.LogCounter("economy", days, "color_wallet", "color_purchased", pack.ID, variety: $"{price}");
        Track.LogEconomyTracker(
            count, "color", Player.ColorList.Count, pack.ID, $"{days}", currencyFlow: "paid_spend", amount2: count);
    }

    /// <summary>
    /// The report says FAIL for an invalid purchase too, since both end up here.
    /// </summary>
    static void TellOfFailure(StoreProductBase product)
    {
        const string title = "Store_Purchase_Failed";
        Track.LogCounter("dialog_box", 1, "purchase_failed", "view", nameof(PurchaseStatus.FAIL), product.ID, title);
        PurchaseFailedPopup.Open(T(title), T("Purchase_Failed_Message"), T("Okay"),
            (_, _) => Track.LogCounter("dialog_box", 1, "purchase_failed", "close"));
    }
}
