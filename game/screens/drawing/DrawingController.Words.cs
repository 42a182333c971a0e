/*
 * Runs the word lists of a drawing turn and the purchases made in them. OnChangeDrawingWordClicked
 * opens the list with what OfferWords puts together, and a chosen word goes to Take, which begins
 * a new paper. A refresh or special words are paid for with coins through Buy or with a video
 * through WatchAd. Both roads share the same receiving step: it changes the game, then Receive
 * stores it and shows the result. Fees come from CurrentFees, and FollowPrices carries changes
 * into open popups.
 */
namespace Pictaro.Screens;

// The choice of the word, and what it may cost.
public sealed partial class DrawingController
{
    const string WordList = WordSelectPopup.Id, SpecialList = SpecialWordSelectPopup.Id;
    const string SpecialSale = SpecialWordBuyPopup.Id;

    /// <summary>
    /// Buy reports the same two keys to OnHandedOver after delivery, so they must match here and
    /// there. Where nothing is due, OfferAd gives no video either.
    /// </summary>
    static (int Refresh, int Special) CurrentFees => (
        Player.StillDue(Words.wordShuffleFee, PlayerManager.WordsRefreshed),
        Player.StillDue(Words.specialCategoryFee, PlayerManager.SpecialCategorySelected));

    /// <summary>Looking costs nothing: the whole list has been paid for, or each of its words has a price.</summary>
    bool IsSpecialListOpen => !IsCategoryCharged || Words.GetPaidWords(game).Count > 0;

    void OnChangeDrawingWordClicked()
    {
        if (isDrawingSent) return;
        // Finishing leads into Send, where TrySend returns the result kept in unanswered, so the
        // drawing is not paid for a second time.
        if (HasLandedUnheard)
        {
            // It is too late for another word, and time that the player hears of it.
            view.drawingHandler.OnFinish();
            return;
        }
        Close(SpecialList);
        if (Popups.IsPopUpActive(WordList)) return;
        WordSelectPopup.Open(OfferWords(), onWordSelectPopupAction);
        view.BeReady();
    }

    /// <summary>
    /// A null SpecialCategoryFee says that no payment stands before the special list, which is not
    /// the same as a fee of 0.
    /// </summary>
    WordOffer OfferWords()
    {
        // They may change while the list is open, and what it shows is what is paid.
        var (refreshFee, specialFee) = CurrentFees;
        return new(WordsToOffer(refresh: false), refreshFee, () => Start(OnRefreshClick(refreshFee)))
        {
            HasSelectedWord = selectedWord != "",
            ArtBook = OfferArtBook(),
            RefreshAd = OfferAd(AdSurfacingPoint.REFRESH_WORDS, refreshFee, OnAdRefreshClick),
            SpecialCategory = categoryModel?.Category ?? "",
            SpecialCategoryFee = IsSpecialListOpen ? null : specialFee,
            SpecialCategoryAccess = () => Start(OnSpecialCategoryClickedForCoins(specialFee)),
            SpecialCategoryAd = OfferAd(
                AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, specialFee, OnSpecialCategoryClickedForAd),
        };
    }

    void onWordSelectPopupAction(bool cancelled, object?[]? outData)
    {
        if (outData is [WordSelectAction.OPEN_SPECIAL_CATEGORY]) OnSpecialCategoryClicked();
        // Any other outcome, a plain close included, leaves word and drawing as they are.
        if (outData is not [WordSelectAction.WORD_SELECT, WordModel word]) return;
        CountArtBookWord(word);
        Take(word);
    }

    void Take(WordModel word)
    {
        Close(SpecialSale, SpecialList);
        // Choosing the word on the paper again keeps the drawing. The same text under another art
        // book category, or as a special word, counts as a different word and clears it.
        if (IsDrawing(word.WordText, word.CategoryId, word.IsSpecialWord)) return;
        ReInitDrawingCanvas(word.WordText, word.CategoryId, word.IsSpecialWord,
            bypassSetDrawingWordInGameBlob: false, fireDeleteStats: word.IsSpecialWord);
        view.ShowCoverPopup(game);
    }

    Task OnRefreshClick(int price) => Buy(PlayerManager.WordsRefreshed, price, Player.SaveOnWordsRefreshParams,
        "words_refresh", "RefreshingWords", OnWordRefreshProcessed);

    /// <summary>Whatever is offered stays where it is, at the prices that hold now.</summary>
    void FollowPrices()
    {
        if (!IsShown) return;
        FindOpen<WordSelectPopup>(WordList)?.ShowPrices(OfferWords());
        FindOpen<SpecialWordSelectPopup>(SpecialList)?.ShowPrice(CurrentFees.Special);
        FindOpen<SpecialWordBuyPopup>(SpecialSale)?.ShowPrice(CurrentFees.Special);
    }

    void OnAdRefreshClick()
    {
        Track.LogCounter("ads", 1, "w2e_ads", "refresh_word", family: "ad_option_select");
        WatchAd(AdSurfacingPoint.REFRESH_WORDS, "refresh_word", OnWordRefreshProcessed);
    }

    Task<bool> OnWordRefreshProcessed()
    {
        var words = WordsToOffer(refresh: true);
        // Set before Receive, so that the mark is stored together with the new words.
        game.Data.PlayerToMove?.HasRefreshedWords = true;
        return Receive(() => FindOpen<WordSelectPopup>(WordList)?.ReInitWordMenu(words));
    }

    Task OnSpecialCategoryClickedForCoins(int price) => BuySpecialWords(price, GetSpecialCategory);

    void OnSpecialCategoryClickedForAd()
    {
        Track.LogCounter("ads", 1, "w2e_ads", "special_category", family: "ad_option_select");
        WatchAd(AdSurfacingPoint.SPECIAL_CATEGORIES_OUTSIDE, "special_category", GetSpecialCategory);
    }

    Task<bool> GetSpecialCategory()
    {
        // The keys must be in the game before Receive stores it. They are merged with those paid
        // earlier: "a,b" joined by b and c becomes "a,b,c".
        game.Data.AddPaidWordOptions(Words.GetSpecialWordsToDraw(game, categoryModel).Select(word => word.Key));
        return Receive(OnSpecialCategoryClicked);
    }

    void OnSpecialCategoryClicked()
    {
        if (categoryModel == null) return;
        Close(WordList);
        var (words, fee) = (Words.GetSpecialWordsToDraw(game, categoryModel), CurrentFees.Special);
        var offer = new SpecialWordOffer(categoryModel.Category, words, fee, OnSpecialWordSelectPopupAction)
        {
            PaidWords = Words.GetPaidWords(game),
            EnableAds = showAdInSpecialWordMenu,
        };
        SpecialWordSelectPopup.Open(offer, onSpecialWordSelectPopupCloseAction);
    }

    void onSpecialWordSelectPopupCloseAction(bool cancelled, object?[]? outData)
    {
        // Backing out leads to the word list again, which was closed when this one opened.
        if (cancelled) OnChangeDrawingWordClicked();
    }

    void OnSpecialWordSelectPopupAction(WordModel word)
    {
        // A word already paid for in this turn is taken at once, without another sale.
        if (Words.GetPaidWords(game).Contains(word))
        {
            Take(word);
            return;
        }
        Track.LogCounter("choose_word", 1, "confirmation_dialog", "special_category", family: "view");
        var fee = CurrentFees.Special;
        var ad = OfferAd(AdSurfacingPoint.SPECIAL_CATEGORIES_INSIDE, fee, () => BuyWithAd(word));
        // The price to pay comes back from the popup and not from fee, since FollowPrices may have
        // changed it while the popup was open.
        SpecialWordBuyPopup.Open(new(word, fee, price => Start(BuyWithCoins(word, price)), ad));
    }

    Task BuyWithCoins(WordModel word, int price)
    {
        Track.LogCounter("choose_word", 1, "coin", "special_category", "spend_coin_option", "click");
        return BuySpecialWords(price, () => GetSpecialWord(word));
    }

    void BuyWithAd(WordModel word)
    {
        Track.LogCounter("choose_word", 1, "w2e_ads", "special_category", "view_ad_option", "click");
        WatchAd(AdSurfacingPoint.SPECIAL_CATEGORIES_INSIDE, "special_category", () => GetSpecialWord(word));
    }

    Task<bool> GetSpecialWord(WordModel word)
    {
        game.Data.AddPaidWordOptions([word.Key]);
        return Receive(() => Take(word));
    }

    /// <summary>
    /// The whole list and a single word are the same kind of purchase; only what receive hands over
    /// differs.
    /// </summary>
    Task BuySpecialWords(int price, Func<Task<bool>> receive) => Buy(PlayerManager.SpecialCategorySelected, price,
        Player.SaveOnSpecialCategorySelectParams, "special_category_select", "Processing", receive);

    /// <summary>For coins. The player is told whatever keeps him from it, as long as he is here.</summary>
    async Task Buy(string what, int price, Func<int, Task<ActionResult>> pay, string eventName, string spinner,
        Func<Task<bool>> receive)
    {
        // Too few coins end it before pay is called. A price of 0 passes even with no coins, and
        // still goes through pay and receive.
        if (Player.Coins < price)
        {
            NotEnoughCurrencyPopup.OfferCoins();
            return;
        }
        var result = await Popups.BehindSpinner(pay(price), "LoadingIndicatorPopup_" + spinner);
        if (result.IsAccepted)
        {
            Player.Consume(price, CurrencyType.Coins, eventName);
            // Only goods stored while the turn is still open count as handed over. After false the
            // purchase is not reported, and stays paid.
            if (await receive()) PlayerManager.OnHandedOver(what);
        }
        else if (IsShown && result.Type != SecureBlobUpdateType.OTHER_PRICE)
            InvalidTxBlobUpdatePopup.TellWhyUnpaid(result, price);
        // Needed after a refusal too: OTHER_PRICE brings no message, so the player sees the reason
        // only in the prices shown anew.
        FollowPrices();
    }

    /// <summary>
    /// What was paid for is the player's as soon as it is stored with the game. False when that has not been possible:
    /// then it stays paid, for the next turn if this one is over.
    /// </summary>
    async Task<bool> Receive(Action show)
    {
        // The turn may pass while the game is being stored, so a successful store counts only if
        // there is still a drawing to make.
        var isStored = await Popups.BehindSpinner(TurnSteps.StoreGame(game)) && IsToDraw;
        // After a good store the game list tells whether the game still exists; otherwise
        // TurnSteps has to find out whether it was deleted.
        var isOver = isStored ? !GameListManager.Instance.IsGameExists(game.GameId) : await TurnSteps.IsDeleted(game);
        if (isOver)
        {
            GameManager.TellIfPlayed(game.GameId);
            return false;
        }
        // When storing failed but the game lives on, the goods are shown all the same, as the game
        // in memory holds them. The false result keeps Buy from reporting them as handed over.
        if (IsShown) show();
        return isStored;
    }
}
