/*
 * Fills the scrolling shop with sections and keeps the shortcuts above it in step with the scroll
 * position. Build makes only the frame; InitializeMenus has to be called to put sections into it.
 * Positions are found by adding up the heights in productListingMenuList, so that list must match
 * the children of the scroll list in order. While enabled, the menu listens to the store: a
 * changed product refreshes the items, and a new set of sections makes Refresh build them all
 * again.
 */
namespace Pictaro.Economy;

/// <summary>The shop below its top bar: a section for each kind of product, and shortcuts to them.</summary>
public sealed class StoreMenu : Component
{
    const float StripTop = 172, ListTop = 300;

    readonly Dictionary<StoreProductType, Choice> shortcuts = [];
    readonly List<ProductListingMenu> productListingMenuList = [];
    readonly StoreManager store = StoreManager.Instance;
    IReadOnlyList<ProductListingSection> sections = [];
    ScrollList list = null!;
    Toast toast = null!;

    /// <summary>The reports of the tab call the shortcut to the bombs otherwise.</summary>
    public string BombsRealm { get; set; } = "shop";

    static CvTrackManager Track => CvTrackManager.Instance;

    public static StoreMenu Build(SceneObject page)
    {
        var menu = page.Group("Store").Add<StoreMenu>();
        var strip = menu.ChoiceStrip("Shortcuts").At(Theme.Margin, StripTop, PageParts.Width);
        menu.AddShortcut(strip, StoreProductType.COIN, "Coins");
        menu.AddShortcut(strip, StoreProductType.BOMB, "Bombs");
        menu.AddShortcut(strip, StoreProductType.COLORS, "Colors");
        menu.list = menu.List("Scroll", 0, new(Theme.Margin, Theme.Margin, 0, 0)).Fill(0, ListTop, 0, 6);
        menu.list.Object.Add<ScrollListener>();
        menu.list.Object.Add<OfferList>();
        menu.list.Scroll.Scrolled += _ => menu.ScrollMenuSelectListener();
        menu.toast = menu.Toast("Toast");
        return menu;
    }

    /// <summary>Builds all sections anew: films, events and prices may have changed.</summary>
    public void InitializeMenus(StoreProductType target)
    {
        // Must come first: the scroll target is worked out from the heights of the new sections.
        BuildSections();
        ScrollToSection(target);
    }

    void BuildSections()
    {
        list.Content.DestroyChildren();
        productListingMenuList.Clear();
        // Kept to be compared by reference in Refresh: the store makes a new list whenever it
        // reads its products, even if the contents are equal.
        sections = store.ProductListingSections;
        foreach (var section in sections)
        {
            // The first one is that of the coins, also when none are sold.
            var otherwise = productListingMenuList.Count == 0 ? StoreProductType.COIN : StoreProductType.NONE;
            productListingMenuList.Add(ProductListingMenu.Build(list, section, otherwise, this));
        }
        // Room for the last one to come up to the top.
        var rest = list.Box.Height - (productListingMenuList.LastOrDefault()?.GetMenuHeight() ?? 0);
        // With a list 1500 high and a last section of 600, the filler is 900. A last section
        // taller than the list needs none.
        list.Group("End").Sized(PageParts.Width, MathF.Max(0, rest));
        Layout.RebuildNow(list.Content.Box);
    }

    /// <summary>To the first one when there is none of this type.</summary>
    public void ScrollToSection(StoreProductType target)
    {
        // Without a match the index is -1; Take(-1) is empty and the sum 0, which is the top. Of
        // several sections with one type the last is taken.
        var index = productListingMenuList.FindLastIndex(menu => menu.menuType == target);
        // Stops a scroll still under way, which would carry the list past the target.
        list.Scroll.Velocity = default;
        list.Content.Box.Position = new(0, productListingMenuList.Take(index).Sum(menu => menu.GetMenuHeight()));
        ScrollMenuSelectListener();
    }

    public void OnShortcutClicked(StoreProductType type)
    {
        ScrollToSection(type);
        var (realm, section) = type switch
        {
            StoreProductType.BOMB => (BombsRealm, "bomb"),
            StoreProductType.COLORS => ("shop", "color"),
            _ => ("shop", "coin"),
        };
        Track.LogCounter("navigate", 1, realm, "view", section);
    }

    public void OnPurchaseClicked(ProductListing listing) => store
        .OnPurchaseClicked(listing, OnNotEnoughCurrencyPopupClosed, OnPurchased)
        .Callback(_ => Refresh())
        .LogIfAnyErrors(Log<StoreMenu>.Instance, "purchase");

    public void OnW2EAdClicked(StoreProductType type, string productID) =>
        AdManager.Instance.OnW2EButtonClickedInStore(StoreManager.AdPointOf(type), productID, Refresh);

    public void onInactiveAdButtonClicked() => AdCooldownButton.TellOfNoAd(toast);

    /// <summary>
    /// OnDisabled has to undo each of these, or the store would go on calling a menu that is not
    /// shown.
    /// </summary>
    protected override void OnEnabled()
    {
        store.UpdateStoreUI += RefreshStoreProduct;
        store.OpenMenu = this;
        store.PricesChanged += Refresh;
    }

    protected override void OnDisabled()
    {
        store.UpdateStoreUI -= RefreshStoreProduct;
        // Another menu may have been enabled in the meantime and must stay the open one.
        if (store.OpenMenu == this) store.OpenMenu = null;
        store.PricesChanged -= Refresh;
        // Build sets the toast only after adding the component, so it can still be null here.
        toast?.Hide();
    }

    void AddShortcut(INode strip, StoreProductType type, string title) =>
        shortcuts[type] = strip.AddChoice(title, T(title), "", () => OnShortcutClicked(type));

    /// <summary>Lights the shortcut of the section that is at the top.</summary>
    void ScrollMenuSelectListener()
    {
        const float slack = 120;
        var left = list.Content.Box.Position.Y + slack;
        // The search itself counts left down. With heights 700 and 500 and a position of 650, left
        // starts at 770, falls to 70 and then to -430, so the second section is the one at the
        // top. The slack lets a section count as reached 120 early.
        var top = productListingMenuList.Find(menu => (left -= menu.GetMenuHeight()) < 0);
        // Sections without a shortcut, such as combos, leave the last choice lit.
        if (top != null) shortcuts.GetValueOrDefault(top.menuType)?.ShowAsChosen();
    }

    void RefreshStoreProduct(StoreProductBase product) => Refresh();

    /// <summary>
    /// Also runs after a purchase or a film, when the menu may be gone already; hence the check for
    /// life.
    /// </summary>
    void Refresh()
    {
        if (!IsAlive) return;
        // Prices that have changed meanwhile.
        if (sections != store.ProductListingSections) BuildSections();
        foreach (var item in list.Content.GetAllBelow<ProductItem>(true)) item.RefreshStoreProduct();
    }

    void OnPurchased(StoreProductBase product)
    {
        Refresh();
        InventoryAddedPopup.Open(product);
    }

    /// <summary>
    /// Not cancelled means that the player wants more coins, so he is taken to where they are sold.
    /// </summary>
    void OnNotEnoughCurrencyPopupClosed(bool cancelled, object?[]? outData)
    {
        if (!cancelled && IsAlive) ScrollToSection(StoreProductType.COIN);
        Track.LogCounter("dialog_box", 1, "insufficient_dialog", "close", "coin", cancelled ? "cancel" : "buy");
    }
}
