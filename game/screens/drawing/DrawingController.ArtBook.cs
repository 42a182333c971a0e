namespace Pictaro.Screens;

// The category of the art book that the words come from.
public sealed partial class DrawingController
{
    static ArtBookManager ArtBook => ArtBookManager.Instance;

    ArtBookOffer? OfferArtBook() => ArtBook.IsFeatureEnabled
        ? new(
            Purchase: (id, days, then) => Start(OnArtBookCategoryPurchaseClicked(id, days, then)),
            Select: id => Start(OnArtBookCategorySelected(id)))
        : null;

    List<WordModel> WordsToOffer(bool refresh)
    {
        if (ArtBook.CategoryInUse != null && Words.GetArtBookCategoryWordsToDraw(game, refresh) is { Count: > 0 } words)
            return words;
        if (refresh || persistedWordsToDraw == null) persistedWordsToDraw = Words.GetWordsToDraw(game, refresh);
        return persistedWordsToDraw;
    }

    async Task OnArtBookCategoryPurchaseClicked(int categoryId, int numDays, Action updateStateCallback)
    {
        if (ArtBook.GetCategoryPrice(categoryId, numDays) is not { } price || Player.Coins < price)
        {
            Popups.Show("not_enough_currency", [CurrencyType.Coins], OnNotEnoughCurrencyPopupClosed);
            return;
        }
        var isBought = await ChangeCategory(categoryId,
            loaded => Player.SaveOnArtBookCategoryPurchasedParams(categoryId, numDays, loaded));
        if (!isBought) return;
        var name = ArtBook.GetCategoryName(categoryId);
        Track.LogEconomyTracker(price, "coin", (int)Player.Coins, "category_purchase", name, currencyFlow: "free_spend",
            amount3: price);
        Track.LogMilestone($"px_artmastery_{name}_purchase", Text(numDays));
        updateStateCallback();
    }

    Task OnArtBookCategorySelected(int categoryId) =>
        ChangeCategory(categoryId, loaded => Player.SaveOnArtBookCategorySelectedParams(categoryId, loaded));

    /// <summary>True when the record shows the category as chosen. Otherwise the player has been told.</summary>
    /// <param name="action">Takes what it calls when the record has been loaded anew.</param>
    async Task<bool> ChangeCategory(int categoryId, Func<Action, Task<ActionResult>> action)
    {
        if (Popups.IsPopUpActive("loading_spinner")) return false;
        Popups.Show("loading_spinner", [T("LoadingIndicatorPopup_Processing")]);
        ActionResult result;
        try
        {
            var loaded = new TaskCompletionSource();
            result = await action(loaded.SetResult);
            if (result.Type == SecureBlobUpdateType.SUCCESS) await loaded.Task;
        }
        finally
        {
            Close("loading_spinner");
        }
        if (Player.SelectedArtBookCategoryID != categoryId
            || (categoryId != 0 && ArtBook.IsCategoryExpired(categoryId)))
        {
            // Also after a refusal: the game has offered what the server's record does not allow.
            if (!result.IsUnsettled) Start(Player.LoadSecurePlayerBlobUntilItComes());
            TurnSteps.ShowRefusal(reasonToStay: result.Type == SecureBlobUpdateType.INVALID
                ? null
                : T("Store_Purchase_Unknown"));
            return false;
        }
        ArtBook.ResetCategoryExpiredToastMessageShownStatus();
        (Popups.GetPopupById(WordList) as WordSelectPopup)?.UpdateUI(WordsToOffer(refresh: false));
        return true;
    }

    static void CountArtBookWord(WordModel word)
    {
        if (!ArtBook.IsFeatureEnabled) return;
        var category = word.CategoryId == 0 ? ArtBookManager.DefaultCategory : ArtBook.GetCategoryName(word.CategoryId);
        var credits = word.CategoryId == 0 ? 0 : ArtBook.GetCreditsIncrement((int)word.Difficulty, word.XPPayout, 1);
        Track.LogCounter("artmastery", 1, "wordselectiondialog", "select_word", word.WordText, category, Text(credits));
    }

    /// <param name="isInRecord">The record was loaded after the server had counted the drawing.</param>
    ArtBookResult AddCredits(DrawnWord word, bool wasEnabled, bool isInRecord)
    {
        var result = ArtBook.UpdateArtBookProgress(wasEnabled, selectedWordCategoryId, word.Reward, word.Difficulty, 1,
            isInRecord);
        ArtBook.LogCredits(result, "draw", word.Text);
        return result;
    }
}
