using static Pictaro.Economy.AdSurfacingPoint;

namespace Pictaro.Economy;

// From a credit to its reward, which only the server can give.
public sealed partial class AdManager
{
    public const string NoAdPopup = "ad_not_available_popup";

    public static SceneObject BuildNoAdPopup(SceneObject parent)
    {
        var popup = parent.Message("AdNotAvailablePopup", T("ad_not_available_popup_text"), "oops");
        var view = popup.Object.Add<Popup>();
        popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    /// <summary>
    /// Has the server pay a credit. The spinner closes however that ends; then either the success step runs, or the
    /// player is told. True when the server has paid.
    /// </summary>
    /// <param name="isWanted">
    /// Asked when the server has paid. When the reward would come too late, the film counts for the next time.
    /// </param>
    public async Task<bool> Redeem(AdSurfacingPoint point, Credit credit, Action? onSuccess, string productID = "",
        Func<Task<bool>>? isWanted = null)
    {
        ActionResult? result = null;
        try
        {
            result = await PlayerManager.Instance.VerifyW2ECredit(point, credit, productID);
        }
        catch (Exception e)
        {
            Log<AdManager>.Error(e, "The credit of an ad could not be verified.");
        }
        CloseSpinner();
        var showNext = showInPlaceOfOpen;
        showInPlaceOfOpen = null;
        if (result is { IsAccepted: true })
        {
            if (isWanted != null && !await isWanted()) return true;
            onSuccess?.Invoke();
            PlayerManager.OnFilmRewarded(point, productID);
            return true;
        }
        // It has paid before, and must not stay open.
        if (result?.Type == SecureBlobUpdateType.DUPLICATE) PlayerManager.OnFilmRewarded(point, productID);
        if (result?.Type != SecureBlobUpdateType.INVALID) TellOfLostReward();
        else if (showNext != null) showNext();
        else InvalidTxBlobUpdatePopup.Open();
        return false;
    }

    public void OnW2EButtonClickedInStore(AdSurfacingPoint point, string productID, Action? updated)
    {
        if (!ShowRewardedAdIfApplicable(point, Earned, "shop", productID: productID))
            PopupManager.Instance.Show(NoAdPopup);

        void Earned(Credit credit) => _ = Redeem(point, credit, ShowWhatWasAdded, productID);

        void ShowWhatWasAdded()
        {
            switch (point)
            {
                case COIN_PACK:
                    LogW2ECoinCredit(productID);
                    ShowAdded(new(StoreProductType.COIN, CoinGrantValue));
                    break;
                case BOMB_PACK:
                    LogW2EBombCredit(productID);
                    ShowAdded(new(StoreProductType.BOMB, BombGrantValue));
                    break;
                case COLOR_PACK_EXTENSION:
                    LogW2EColorPackExtension();
                    var pack = StoreManager.Instance.GetProduct(productID) as ColorProduct;
                    ShowAdded(new(StoreProductType.COLORS, ColorPackExtensionValue, pack));
                    break;
            }
        }

        void ShowAdded(FilmReward reward)
        {
            InventoryAddedPopup.Open(reward);
            updated?.Invoke();
        }
    }

    public void LogW2ECoinCredit(string productID) => LogFreeCredit(CoinGrantValue, "coin", productID);

    public void LogW2EBombCredit(string productID) => LogFreeCredit(BombGrantValue, "bomb", productID);

    public void LogW2EColorPackExtension() =>
        Count("w2e_ads", "shop", "color_ad_pack", "extension_granted", $"{ColorPackExtensionValue}");

    static void LogFreeCredit(int amount, string currency, string productID) =>
        CvTrackManager.Instance.LogEconomyTracker(amount, currency, null, productID, currencyFlow: "free_credit");

    static void ShowSpinner() => LoadingIndicatorPopup.Open(T("LoadingIndicatorPopup_Processing"));

    static void CloseSpinner() => PopupManager.Instance.CloseActivePopup(LoadingIndicatorPopup.Id);

    static void TellOfLostReward()
    {
        CloseSpinner();
        GenericInfoPopup.Open(T("Ad_Reward_Failed"));
    }
}
