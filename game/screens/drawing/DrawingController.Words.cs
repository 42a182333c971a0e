namespace Pictaro.Screens;

// The choice of the word, and what it may cost.
public sealed partial class DrawingController
{
    const string WordList = WordSelectPopup.Id, SpecialList = SpecialWordSelectPopup.Id;
    const string SpecialSale = SpecialWordBuyPopup.Id;

    (int Refresh, int Special) offeredFees;

    static (int Refresh, int Special) CurrentFees => (Words.wordShuffleFee, Words.specialCategoryFee);

    /// <summary>Looking costs nothing: the whole list has been paid for, or each of its words has a price.</summary>
    bool IsSpecialListOpen => !IsCategoryCharged || Words.GetPaidWords(game).Count > 0;

    void OnChangeDrawingWordClicked()
    {
        if (isDrawingSent) return;
        Close(SpecialList);
        if (Popups.IsPopUpActive(WordList)) return;
        // They may change while the list is open, and what it shows is what is paid.
        var (refreshFee, specialFee) = offeredFees = CurrentFees;
        var offer = new WordOffer(WordsToOffer(refresh: false), refreshFee, () => Start(OnRefreshClick(refreshFee)))
        {
            HasSelectedWord = selectedWord != "",
            ArtBook = OfferArtBook(),
            RefreshAd = OfferAd(AdSurfacingPoint.REFRESH_WORDS, OnAdRefreshClick),
            SpecialCategory = categoryModel?.Category ?? "",
            SpecialCategoryFee = IsSpecialListOpen ? null : specialFee,
            SpecialCategoryAccess = () => Start(OnSpecialCategoryClickedForCoins(specialFee)),
            SpecialCategoryAd = OfferAd(AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, OnSpecialCategoryClickedForAd),
        };
        WordSelectPopup.Open(offer, onWordSelectPopupAction);
        view.BeReady();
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

    async Task OnRefreshClick(int price)
    {
        var offered = string.Join(',', WordsToOffer(refresh: false).Select(word => word.ID));
        var occasion = $"{game.GameId} {offered}";
        var fee = PlayerManager.StillDue(price, PlayerManager.WordsRefreshed, occasion);
        if (!await Pay(fee, PlayerManager.WordsRefreshed, () => Player.SaveOnWordsRefreshParams(occasion, price),
            "words_refresh", "RefreshingWords"))
            return;
        OnWordRefreshProcessed();
        if (price != Words.wordShuffleFee) OfferAnew();
    }

    /// <summary>With the prices that hold now.</summary>
    void OfferAnew()
    {
        Close(SpecialSale, SpecialList, WordList);
        OnChangeDrawingWordClicked();
    }

    void OnAdRefreshClick()
    {
        Track.LogCounter("ads", 1, "w2e_ads", "refresh_word", family: "ad_option_select");
        WatchAd(AdSurfacingPoint.REFRESH_WORDS, "refresh_word", OnWordRefreshProcessed);
    }

    void OnWordRefreshProcessed() =>
        (Popups.GetPopupById(WordList) as WordSelectPopup)?.ReInitWordMenu(WordsToOffer(refresh: true));

    async Task OnSpecialCategoryClickedForCoins(int price)
    {
        if (await PayForSpecialWords("", price)) OpenPaidCategory();
    }

    void OnSpecialCategoryClickedForAd()
    {
        Track.LogCounter("ads", 1, "w2e_ads", "special_category", family: "ad_option_select");
        WatchAd(AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, "special_category", OpenPaidCategory);
    }

    void OpenPaidCategory()
    {
        WordManager.OnWordsPaid(game, Words.GetSpecialWordsToDraw(game, categoryModel));
        OnSpecialCategoryClicked();
    }

    void OnSpecialCategoryClicked()
    {
        if (categoryModel == null) return;
        Close(WordList);
        var (words, fee) = (Words.GetSpecialWordsToDraw(game, categoryModel), Words.specialCategoryFee);
        var offer = new SpecialWordOffer(categoryModel.Category, words, fee, OnSpecialWordSelectPopupAction)
        {
            PaidWords = Words.GetPaidWords(game),
            EnableAds = showAdInSpecialWordMenu,
        };
        SpecialWordSelectPopup.Open(offer, onSpecialWordSelectPopupCloseAction);
    }

    void onSpecialWordSelectPopupCloseAction(bool cancelled, object?[]? outData)
    {
        if (cancelled) OnChangeDrawingWordClicked();
    }

    void OnSpecialWordSelectPopupAction(WordModel word)
    {
        if (Words.GetPaidWords(game).Contains(word))
        {
            Take(word);
            return;
        }
        Track.LogCounter("choose_word", 1, "confirmation_dialog", "special_category", family: "view");
        var ad = OfferAd(AdSurfacingPoint.SPECIAL_CATEGORIES_INSIDE, () => BuyWithAd(word));
        var price = Words.specialCategoryFee;
        var sale = new SpecialWordSale(word, price, () => Start(BuyWithCoins(word, price)), ad);
        SpecialWordBuyPopup.Open(sale);
    }

    async Task BuyWithCoins(WordModel word, int price)
    {
        Track.LogCounter("choose_word", 1, "coin", "special_category", "spend_coin_option", "click");
        if (await PayForSpecialWords(word.Key, price)) TakePaid(word);
    }

    void BuyWithAd(WordModel word)
    {
        Track.LogCounter("choose_word", 1, "w2e_ads", "special_category", "view_ad_option", "click");
        WatchAd(AdSurfacingPoint.SPECIAL_CATEGORIES_INSIDE, "special_category", () => TakePaid(word));
    }

    void TakePaid(WordModel word)
    {
        WordManager.OnWordsPaid(game, [word]);
        Take(word);
    }

    /// <summary>Once in a turn.</summary>
    /// <param name="what">A word, or nothing for all of them.</param>
    Task<bool> PayForSpecialWords(string what, int price)
    {
        var occasion = $"{game.GameId} {game.Data.LastMoveTime} {what}";
        var fee = PlayerManager.StillDue(price, PlayerManager.SpecialCategorySelected, occasion);
        return Pay(fee, PlayerManager.SpecialCategorySelected,
            () => Player.SaveOnSpecialCategorySelectParams(occasion, price), "special_category_select", "Processing");
    }

    /// <summary>
    /// True when the server has taken the coins and the turn can have what they are for. When it is over, the next one
    /// has that. Otherwise the player knows why not.
    /// </summary>
    async Task<bool> Pay(int fee, string name, Func<Task<ActionResult>> action, string eventName, string spinner)
    {
        if (Player.Coins < fee)
        {
            // The prices were asked for when the coins were lacking before.
            if (offeredFees != CurrentFees) OfferAnew();
            else NotEnoughCurrencyPopup.OfferCoins();
            return false;
        }
        var result = await Popups.BehindSpinner(action(), "LoadingIndicatorPopup_" + spinner);
        if (result.IsAccepted) Player.Consume(fee, CurrencyType.Coins, eventName);
        var isPlaying = result.IsAccepted ? await IsPlaying() : IsShown;
        if (!isPlaying) PlayerManager.LeaveToNextTurn(name);
        else if (result.Type == SecureBlobUpdateType.OTHER_PRICE) OfferAnew();
        else if (!result.IsAccepted) InvalidTxBlobUpdatePopup.TellWhyUnpaid(result, fee);
        return isPlaying && result.IsAccepted;
    }
}
