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
    /// Shows a film for a reward; or hands over that of one which was watched before, and has brought nothing yet. False
    /// when there is neither.
    /// </summary>
    /// <param name="receive">
    /// Hands over what the server has paid for. False when that came too late: then the film counts for the next time.
    /// </param>
    public bool ShowFilmFor(Func<Task<bool>> receive, AdSurfacingPoint point, string sector, string productID = "")
    {
        if (PlayerManager.FindOpenFilm(point, productID) is not { } watched) return Show();
        ShowSpinner();
        _ = Redeem(point, watched, receive, productID, () =>
        {
            if (!Show()) PopupManager.Instance.Show(NoAdPopup);
        });
        return true;

        bool Show() => ShowRewardedAdIfApplicable(
            point, credit => _ = Redeem(point, credit, receive, productID), sector);
    }

    /// <summary>
    /// Has the server pay a credit. The spinner closes however that ends; then the player either gets his reward, or is
    /// told. True when the server has paid.
    /// </summary>
    /// <param name="refused">Runs in place of the message, when it is too old to be paid.</param>
    public async Task<bool> Redeem(AdSurfacingPoint point, Credit credit, Func<Task<bool>> receive,
        string productID = "", Action? refused = null)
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
        if (result is { IsAccepted: true })
        {
            if (await receive()) PlayerManager.OnFilmRewarded(point, productID);
            return true;
        }
        // It has paid before, and must not stay open.
        if (result?.Type == SecureBlobUpdateType.DUPLICATE) PlayerManager.OnFilmRewarded(point, productID);
        if (result?.Type != SecureBlobUpdateType.INVALID) TellOfLostReward();
        else if (refused != null) refused();
        else InvalidTxBlobUpdatePopup.Open();
        return false;
    }

    public void OnW2EButtonClickedInStore(AdSurfacingPoint point, string productID, Action? updated)
    {
        if (!ShowFilmFor(ShowWhatWasAdded, point, "shop", productID)) PopupManager.Instance.Show(NoAdPopup);

        // The record has it already.
        Task<bool> ShowWhatWasAdded()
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
            return Task.FromResult(true);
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
