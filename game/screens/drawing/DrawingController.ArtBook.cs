/*
 * Lets the player buy or pick an art book category in the middle of a turn, and puts its words
 * into the word list. OfferArtBook hands both actions to the list. They run through
 * ChangeCategory, which saves the player's record first and updates an open list only once the
 * category is in it. WordsToOffer decides between the category's words and the regular ones.
 */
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

    /// <summary>
    /// The regular words stand in when no category is in use or the one in use yields nothing. A
    /// refresh therefore touches them only in those cases.
    /// </summary>
    List<WordModel> WordsToOffer(bool refresh) =>
        ArtBook.CategoryInUse != null && Words.GetArtBookCategoryWordsToDraw(game, refresh) is { Count: > 0 } words
            ? words
            : Words.GetWordsToDraw(game, refresh);

    async Task OnArtBookCategoryPurchaseClicked(int categoryId, int numDays, Action updateStateCallback)
    {
        // A category without a price for this many days ends here like a lack of coins, before
        // anything is saved.
        if (ArtBook.GetCategoryPrice(categoryId, numDays) is not { } price || Player.Coins < price)
        {
            NotEnoughCurrencyPopup.OfferCoins();
            return;
        }
        if (!await ChangeCategory(
                categoryId, () => Player.SaveOnArtBookCategoryPurchasedParams(categoryId, numDays, price)))
            return;
        var name = ArtBook.GetCategoryName(categoryId);
        Track.LogEconomyTracker(price, "coin", (int)Player.Coins, "category_purchase", name, currencyFlow: "free_spend",
            amount3: price);
        Track.LogMilestone($"px_artmastery_{name}_purchase", Text(numDays));
        updateStateCallback();
    }

    Task OnArtBookCategorySelected(int categoryId) =>
        ChangeCategory(categoryId, () => Player.SaveOnArtBookCategorySelectedParams(categoryId));

    /// <summary>True when the record has come with the category in it. Otherwise the player has been told.</summary>
    async Task<bool> ChangeCategory(int categoryId, Func<Task<ActionResult>> action)
    {
        // A spinner means that other work is under way, such as the sending or another purchase,
        // so this change is dropped without a popup.
        if (Popups.IsPopUpActive("loading_spinner")) return false;
        var result = await Popups.BehindSpinner(action());
        if (result.Type == SecureBlobUpdateType.OTHER_PRICE) return false;
        // Acceptance alone is not enough: without the category in the record, the list is not
        // updated and no purchase is logged.
        if (result is not { IsAccepted: true, IsInRecord: true })
        {
            if (IsShown) InvalidTxBlobUpdatePopup.TellWhyUnpaid(result);
            return false;
        }
        ArtBook.ResetCategoryExpiredToastMessageShownStatus();
        if (IsShown) FindOpen<WordSelectPopup>(WordList)?.UpdateUI(WordsToOffer(refresh: false));
        return true;
    }

    static void CountArtBookWord(WordModel word)
    {
        if (!ArtBook.IsFeatureEnabled) return;
        // A word with category 0 is counted under the default category, with 0 credits.
        var category = word.CategoryId == 0 ? ArtBookManager.DefaultCategory : ArtBook.GetCategoryName(word.CategoryId);
        var credits = word.CategoryId == 0 ? 0 : ArtBook.GetCreditsIncrement((int)word.Difficulty, word.XPPayout, 1);
        Track.LogCounter("artmastery", 1, "wordselectiondialog", "select_word", word.WordText, category, Text(credits));
    }
}
