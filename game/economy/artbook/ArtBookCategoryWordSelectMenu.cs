/*
 * Shows the category in use above the words and leads to the list of all categories. Build leaves
 * the menu inactive; Init gives it an offer, fills in its texts and makes it visible.
 * AskForRepurchaseIfExpired works from the same stored offer, so it does nothing until Init has
 * been given one. A timer refreshes the remaining time every second.
 */
namespace Pictaro.Economy;

/// <summary>
/// Above the words to draw: the category that they come from, how long it lasts, and the way to another.
/// </summary>
public sealed class ArtBookCategoryWordSelectMenu : Component
{
    const float RepurchaseDelay = 0.5f;

    ArtBookOffer? offer;
    Panel categoryIcon = null!;
    TextGraphic categoryName = null!, validity = null!;
    PushButton change = null!;
    Routine? asking;

    static ArtBookManager ArtBook => ArtBookManager.Instance;
    static PopupManager Popups => PopupManager.Instance;

    public static ArtBookCategoryWordSelectMenu Build(INode parent)
    {
        var field = parent.Panel("ArtBook", Theme.Field).Sized(WordItem.Width, 136);
        var menu = field.Object.Add<ArtBookCategoryWordSelectMenu>();
        menu.categoryIcon = field.CategoryPad(104).At(16, 16);
        menu.categoryName = field.Text("Name", "", TextSize.Head, align: Alignment.MiddleLeft).At(140, 20, 420, 54);
        menu.validity = field.Label("Validity", "", align: Alignment.MiddleLeft).At(140, 74, 420, 40);
        menu.change = field.Button("ArtBookCategoryButton", "", Tone.White, ButtonSize.Small,
            clicked: menu.OnChangeArtBookCategoryClicked).At(576, 24, 244);
        field.Object.EverySecond(menu.RefreshCategoryExpiryTime);
        field.Object.Active = false;
        return menu;
    }

    /// <summary>Hidden without an offer.</summary>
    public void Init(ArtBookOffer? given)
    {
        offer = given;
        Object.Active = offer != null;
        if (offer == null) return;
        var category = ArtBook.CategoryInUse;
        categoryName.Text = category?.Title ?? T("art_book");
        change.Text = T(category == null ? "art_book_choose" : "art_book_change_category");
        change.Tone = category == null ? Tone.Jade : Tone.White;
        if (category == null)
        {
            categoryIcon.Color = Theme.White;
            // Init may run more than once, so the former picture is removed before the general
            // icon is added.
            categoryIcon.Object.DestroyChildren();
            categoryIcon.Image("Icon", "tab-art-book", 84, 84);
            validity.Text = T("artbook_category_select_title");
            validity.Color = Theme.Soft;
            return;
        }
        categoryIcon.UpdateStyling(category);
        RefreshCategoryExpiryTime();
        // Reached only with a category in use; both earlier returns skip this report.
        ScreenManager.Instance.ViewDoneLoading("artbook_category_word_select_menu");
    }

    /// <summary>
    /// A category that has run out is bought again or given up, for another that is paid for and not complete, if there
    /// is one. The way to the rest stays in the list.
    /// </summary>
    public void AskForRepurchaseIfExpired()
    {
        // Drops a question still waiting from an earlier call, so that two calls within the delay
        // ask once.
        Stop(asking);
        if (offer == null || ArtBook.CategoryInUse is not { } category || !ArtBook.IsCategoryExpired(category.ID))
            return;
        asking = Run(DelayRoutineManager.StartAfterDelay(RepurchaseDelay, () => _ = Repurchase(category, offer)));
    }

    static async Task Repurchase(ArtBookCategoryMetaData category, ArtBookOffer offer)
    {
        // The player may have left the choice of words during the delay; then nothing is asked and
        // the selection stays.
        if (!Popups.IsPopUpActive("word_select")) return;
        // A refusal selects the unfinished category with the most time left: with 3600 and 7200
        // seconds, the second. If none is running, LongestRunning is 0, which means words of all
        // kinds. After a yes nothing more is selected here.
        if (!await ArtBookCategoryPurchasePopup.Ask(new(category, offer))) offer.Select(ArtBook.LongestRunning);
    }

    void RefreshCategoryExpiryTime()
    {
        // The timer also ticks while no category is in use; the text set by Init then stays.
        if (ArtBook.CategoryInUse is { } category) validity.UpdateCategoryValidityTime(category.ID);
    }

    void OnChangeArtBookCategoryClicked()
    {
        ArtBookBlocks.Count("wordselectiondialog", "changebutton", "click");
        if (offer != null) ArtBookCategorySelectPopup.Open(offer);
    }
}
