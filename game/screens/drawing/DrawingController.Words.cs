namespace Pictaro.Screens;

// The choice of the word, and what it may cost.
public sealed partial class DrawingController
{
    const string WordList = "word_select", SpecialList = "special_word_select", SpecialSale = "special_word_buy";

    /// <summary>Fetched once, so that opening a list again brings no new words.</summary>
    List<WordModel>? persistedWordsToDraw, persistedSpecialWordsToDraw;

    void OnChangeDrawingWordClicked()
    {
        if (isDrawingSent) return;
        Close(SpecialList);
        if (Popups.IsPopUpActive(WordList)) return;
        var offer = new WordOffer(WordsToOffer(refresh: false), Words.wordShuffleFee, () => Start(OnRefreshClick()))
        {
            HasSelectedWord = selectedWord != "",
            ArtBook = OfferArtBook(),
            RefreshAd = OfferAd(AdSurfacingPoint.REFRESH_WORDS, OnAdRefreshClick),
            SpecialCategory = categoryModel?.Category ?? "",
            SpecialCategoryFee = IsCategoryCharged ? Words.specialCategoryFee : null,
            SpecialCategoryAccess = () => Start(OnSpecialCategoryClickedForCoins()),
            SpecialCategoryAd = OfferAd(AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, OnSpecialCategoryClickedForAd),
        };
        Popups.Show(WordList, [offer], onWordSelectPopupAction);
    }

    void onWordSelectPopupAction(bool cancelled, object?[]? outData)
    {
        if (outData is [WordSelectAction.OPEN_SPECIAL_CATEGORY]) OnSpecialCategoryClicked();
        if (outData is not [WordSelectAction.WORD_SELECT, WordModel word]) return;
        CountArtBookWord(word);
        Take(word);
    }

    void Take(WordModel word)
    {
        Close(SpecialSale, SpecialList);
        ReInitDrawingCanvas(word.WordText, word.CategoryId, word.IsSpecialWord,
            bypassSetDrawingWordInGameBlob: false, fireDeleteStats: word.IsSpecialWord);
        view.ShowCoverPopup(game);
    }

    async Task OnRefreshClick()
    {
        var offered = string.Join(',', WordsToOffer(refresh: false).Select(word => word.ID));
        if (await Pay(Words.wordShuffleFee, () => Player.SaveOnWordsRefreshParams($"{game.GameId} {offered}"),
            "words_refresh", "RefreshingWords"))
            OnWordRefreshProcessed();
    }

    void OnAdRefreshClick()
    {
        Track.LogCounter("ads", 1, "w2e_ads", "refresh_word", family: "ad_option_select");
        WatchAd(AdSurfacingPoint.REFRESH_WORDS, "refresh_word", OnWordRefreshProcessed);
    }

    void OnWordRefreshProcessed() =>
        (Popups.GetPopupById(WordList) as WordSelectPopup)?.ReInitWordMenu(WordsToOffer(refresh: true));

    async Task OnSpecialCategoryClickedForCoins()
    {
        if (await PayForSpecialWords()) OnSpecialCategoryClicked();
    }

    void OnSpecialCategoryClickedForAd()
    {
        Track.LogCounter("ads", 1, "w2e_ads", "special_category", family: "ad_option_select");
        WatchAd(AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, "special_category", OnSpecialCategoryClicked);
    }

    void OnSpecialCategoryClicked()
    {
        if (categoryModel == null) return;
        Close(WordList);
        var words = persistedSpecialWordsToDraw ??= Words.GetSpecialWordsToDraw();
        var fee = Words.specialCategoryFee;
        var offer = new SpecialWordOffer(categoryModel.Category, words, fee, OnSpecialWordSelectPopupAction)
        {
            IsPaid = IsCategoryCharged,
            EnableAds = showAdInSpecialWordMenu,
        };
        Popups.Show(SpecialList, [offer], onSpecialWordSelectPopupCloseAction);
    }

    void onSpecialWordSelectPopupCloseAction(bool cancelled, object?[]? outData)
    {
        if (cancelled) OnChangeDrawingWordClicked();
    }

    void OnSpecialWordSelectPopupAction(WordModel word)
    {
        if (IsCategoryCharged)
        {
            Take(word);
            return;
        }
        Track.LogCounter("choose_word", 1, "confirmation_dialog", "special_category", family: "view");
        var ad = OfferAd(AdSurfacingPoint.SPECIAL_CATEGORIES_INSIDE, () => BuyWithAd(word));
        var sale = new SpecialWordSale(word, Words.specialCategoryFee, () => Start(BuyWithCoins(word)), ad);
        Popups.Show(SpecialSale, [sale]);
    }

    async Task BuyWithCoins(WordModel word)
    {
        Track.LogCounter("choose_word", 1, "coin", "special_category", "spend_coin_option", "click");
        if (await PayForSpecialWords()) Take(word);
    }

    void BuyWithAd(WordModel word)
    {
        Track.LogCounter("choose_word", 1, "w2e_ads", "special_category", "view_ad_option", "click");
        WatchAd(AdSurfacingPoint.SPECIAL_CATEGORIES_INSIDE, "special_category", () => Take(word));
    }

    /// <summary>Whoever gets true opens the words, so that they are not owed to the player any longer.</summary>
    async Task<bool> PayForSpecialWords()
    {
        var isPaid = await Pay(Words.specialCategoryFee, Player.SaveOnSpecialCategorySelectParams,
            "special_category_select", "Processing");
        if (isPaid) Player.OnSpecialCategoryOpened();
        return isPaid;
    }

    /// <summary>True when the server has taken the coins. Otherwise the player has been told why.</summary>
    async Task<bool> Pay(int fee, Func<Task<ActionResult>> action, string eventName, string spinner)
    {
        if (Player.Coins < fee)
        {
            Popups.Show("not_enough_currency", [CurrencyType.Coins], OnNotEnoughCurrencyPopupClosed);
            return false;
        }
        var result = await Popups.BehindSpinner("LoadingIndicatorPopup_" + spinner, action());
        if (result.IsAccepted) Player.Consume(fee, CurrencyType.Coins, eventName);
        else TurnSteps.ShowRefusal();
        return result.IsAccepted;
    }

    void OnNotEnoughCurrencyPopupClosed(bool cancelled, object?[]? outData)
    {
        // The lists close when the screen is left, and come back with it.
        if (!cancelled) GameStateManager.GoToShop(StoreProductType.COIN);
        Track.LogCounter("dialog_box", 1, "insufficient_dialog", "close", "coin", cancelled ? "cancel" : "buy");
    }
}
