/*
 * Lets the player buy art book categories for a number of days, or pick one as the source of his
 * words. Open sends an ArtBookOffer through PopupManager to Show, which keeps it and calls Fill to
 * build a tile for each category. The tiles get a copy of the offer whose Select leads back to the
 * popup, so a choice made in a tile is counted, passed to the caller's Select and followed by
 * closing. Prices and the selection are read while a tile is built, so a change in prices rebuilds
 * the list; only the remaining time is refreshed every second.
 */
using static Pictaro.Economy.ArtBookBlocks;

namespace Pictaro.Economy;

/// <summary>What the server does for the choice of a category.</summary>
/// <param name="Purchase">Takes the category, the days, and what follows when it is bought.</param>
/// <param name="Select">0 is for words of all kinds.</param>
public sealed record ArtBookOffer(Action<int, int, Action> Purchase, Action<int> Select);

/// <summary>All categories, to be bought or chosen.</summary>
public sealed class ArtBookCategorySelectPopup : Popup
{
    public const string Id = "artbook_category_select", Realm = "categoryselectiondialog";

    readonly StoreManager store = StoreManager.Instance;
    ArtBookOffer? offer;
    ScrollList ListView = null!;
    PushButton random = null!;

    static ArtBookManager ArtBook => ArtBookManager.Instance;
    static int Selected => PlayerManager.Instance.SelectedArtBookCategoryID;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ArtBookCategorySelectPopup", Tone.Tomato, T("artbook_category_select_title"),
            closable: true);
        var view = popup.Object.Add<ArtBookCategorySelectPopup>();
        popup.Close!.OnPointerUpEvent.AddListener(view.onCloseClick);
        view.ListView = popup.List("ArtBookCategoryMenu", 14, default(Padding)).Sized(840, 1120);
        view.random = popup.Button("Random", T("artbook_category_select_random"), Tone.Pale, "icon-dice",
            () => view.OnCategorySelected(0));
        return popup.Object;
    }

    public static void Open(ArtBookOffer offer) => PopupManager.Instance.Show(Id, [offer]);

    /// <summary>
    /// Must match what Open passes: an array of exactly one element, an ArtBookOffer.
    /// </summary>
    public override bool Takes(object?[] values) => values is [ArtBookOffer];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Null data or a value of another type leaves no offer. Fill then empties the list, and a
        // choice reaches no Select but still hides the popup.
        offer = inData?.FirstOrDefault() as ArtBookOffer;
        // With 0 selected the words already come from all kinds, so the button's parent is
        // switched off and the button goes with it.
        random.Object.Parent!.Active = Selected != 0;
        Count(Realm, "wordcategorylist", "view", ArtBook.GetCategoryName(Selected));
        Fill();
        // Each showing starts at the top. Fill leaves the position alone because it also runs when
        // prices change under an open list.
        ListView.Content.Box.Position = default;
        return base.Show(inData, callback);
    }

    /// <summary>
    /// Paired with OnDisabled: the store is shared, and without the removal it would go on calling
    /// Fill for a popup that is disabled.
    /// </summary>
    protected override void OnEnabled() => store.PricesChanged += Fill;

    protected override void OnDisabled() => store.PricesChanged -= Fill;

    /// <summary>A frame later: the tutorial that has led here ends with the same click.</summary>
    protected override void OnShowing(object?[]? inData) => Run(DelayRoutineManager.StartAfterDelay(0, () =>
    {
        ArtBook.BypassFTUEsIfApplicable();
        FTUEManager.Instance.ShowFTUE(ArtBookManager.CategoryTutorial);
    }));

    void Fill()
    {
        // Fill runs again and again on the same list, so the old tiles must go first or the
        // categories would appear twice.
        ListView.Content.DestroyChildren();
        if (offer == null) return;
        // OrderBy is stable: categories of equal rank, such as those never bought, which share
        // long.MaxValue, keep their order from the category list. The copied offer replaces only
        // Select; Purchase stays the caller's.
        foreach (var category in ArtBook.ArtBookCategoryList.OrderBy(Rank))
            ArtbookCategorySelectItem.Build(ListView, category, offer with { Select = OnCategorySelected });
    }

    /// <summary>The chosen one, then those that were bought, the oldest first, then the rest.</summary>
    static long Rank(ArtBookCategoryMetaData category) => category.ID == Selected ? 0
        : category.Progress?.PurchaseTimestamp is > 0 and { } bought ? bought
        : long.MaxValue;

    void OnCategorySelected(int categoryId)
    {
        // GetCategoryName gives an empty string for 0, so the choice of all kinds is counted under
        // a fixed name instead.
        if (categoryId < 1) Count(Realm, "categoryselect", "defaultcategory");
        else Count(Realm, "categoryselect", ArtBook.GetCategoryName(categoryId),
            variety: $"{ArtBook.GetTimeRemaining(categoryId)}");
        offer?.Select(categoryId);
        Hide(false);
    }

    void onCloseClick()
    {
        Count(Realm, "wordcategorylist", "close", ArtBook.GetCategoryName(Selected));
        Hide(true);
    }
}

/// <summary>A category in that list: its two prices, or how long it still lasts.</summary>
public sealed class ArtbookCategorySelectItem : Component
{
    /// <summary>
    /// The two rows of buttons end at the same edge. Buying: 252 wide at 204, then 2 * 302 - 252 =
    /// 352 wide at 468, up to 820. Choosing: 302 wide at 204 + 302 + 12 = 518, also up to 820,
    /// which leaves 20 of the tile's 840.
    /// </summary>
    const float Left = 204, ButtonWidth = 302, DayWidth = 252, ButtonTop = 118;

    ArtBookCategoryMetaData category = null!;
    ArtBookOffer offer = null!;
    SceneObject BuyState = null!, TimerState = null!;
    TextGraphic validity = null!;

    public static void Build(INode parent, ArtBookCategoryMetaData category, ArtBookOffer offer)
    {
        var tile = parent.Panel(category.Name, Theme.Field).Sized(840, 224);
        var item = tile.Object.Add<ArtbookCategorySelectItem>();
        item.category = category;
        item.offer = offer;
        tile.CategoryPad(164).At(20, 30).UpdateStyling(category);
        tile.Text("Name", category.Title, TextSize.Head, align: Alignment.MiddleLeft).At(Left, 16, 600, 54);
        tile.Label("RequiredCredits", category.RequiredCredits(), align: Alignment.MiddleLeft).At(Left, 68, 616, 40);

        item.BuyState = tile.Group("Buy");
        item.AddBuyButton("OneDay", 1, Left, DayWidth);
        item.AddBuyButton("FiveDays", 5, Left + DayWidth + 12, 2 * ButtonWidth - DayWidth);
        item.TimerState = tile.Group("Timer");
        item.validity = item.TimerState.Text("Validity", "", align: Alignment.MiddleLeft)
            .At(Left, ButtonTop, ButtonWidth, 80);
        item.AddSelection();
        // Needed once at the start, since the timer below only takes over from its first tick.
        // From then on a category that runs out changes to its buy buttons by itself.
        item.UpdateState();
        tile.Object.EverySecond(item.UpdateState);
    }

    void AddBuyButton(string name, int days, float x, float width)
    {
        // An unknown category has no price and gets no button. A price of 0, as for the first day
        // of FirstCategory when nothing was ever bought, gives a Jade button without the coin.
        var price = ArtBookManager.Instance.GetCategoryPrice(category.ID, days) ?? -1;
        if (price < 0) return;
        var tone = price == 0 ? Tone.Jade : Tone.White;
        var button = BuyState.Button(name, Days(days), tone, ButtonSize.Small, clicked: () => Ask(days));
        button.At(x, ButtonTop, width);
        if (price > 0) button.Amount("Price", "coin", PriceText(price));
        else button.Text = PriceText(price);
        // Strikes what five single days would cost at the undiscounted price: with a day at 100,
        // 500 is struck beside the real five-day price.
        if (days == 5) button.StruckPrice(Theme.Soft).Text = PriceText(5 * category.ActualPrice1Day);
    }

    /// <summary>
    /// Decided once, while the tile is built. Both variants sit in TimerState, so they show only
    /// while the category has time left.
    /// </summary>
    void AddSelection()
    {
        if (PlayerManager.Instance.SelectedArtBookCategoryID == category.ID)
            TimerState.Tag("Selected", T("art_book_chosen"), Tone.Sun, "icon-check")
                .Pin(Alignment.LowerRight, -20, -34);
        else TimerState.Button("Select", T("art_book_choose"), Tone.Jade, ButtonSize.Small, clicked: OnCategorySelected)
            .At(Left + ButtonWidth + 12, ButtonTop, ButtonWidth);
    }

    void UpdateState()
    {
        // 0 seconds counts as run out, and a category never begun gives -1, so both show the buy
        // group. Exactly one of the two groups is active after this.
        TimerState.Active = ArtBookManager.Instance.GetTimeRemaining(category.ID) > 0;
        BuyState.Active = !TimerState.Active;
        if (TimerState.Active) validity.UpdateCategoryValidityTime(category.ID);
    }

    void Ask(int days)
    {
        var length = days == 1 ? "short" : "long";
        Count(ArtBookCategorySelectPopup.Realm, "categorypurchase", category.Name, "", length, days);
        _ = ArtBookCategoryPurchasePopup.Ask(new(category, offer, days, OnCategorySelected));
    }

    /// <summary>
    /// This offer is the copy made in Fill, so the call goes to the popup's OnCategorySelected
    /// first and from there to the caller.
    /// </summary>
    void OnCategorySelected() => offer.Select(category.ID);
}
