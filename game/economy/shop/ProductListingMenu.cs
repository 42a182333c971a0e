/*
 * Builds one section of the shop and lays out its items on a grid three columns wide. Build
 * settles the section's type first, because the film and the event listings are picked by it, and
 * then adds the film, the section's own listings and those of events. Each item goes through
 * Place, which keeps the free column, the top of the current row and the lowest edge so far. That
 * edge gives the section its height, so everything has to be placed before Build sizes it.
 */
namespace Pictaro.Economy;

/// <summary>A section of the shop: its title, its film, and its products three in a row.</summary>
public sealed class ProductListingMenu : Component
{
    const int Columns = 3;
    /// <summary>
    /// A cell is a column with the gap to its right, so WidthOf takes one gap off again: three
    /// columns give exactly the page width.
    /// </summary>
    const float Gap = 15, TitleHeight = 92, Cell = (PageParts.Width + Gap) / Columns;

    int column;
    float rowTop = TitleHeight, bottom = TitleHeight;

    public StoreProductType menuType { get; private set; }

    /// <param name="otherwise">The type of a section without listings.</param>
    public static ProductListingMenu Build(
        INode parent, ProductListingSection section, StoreProductType otherwise, StoreMenu shop)
    {
        var menu = parent.Group(section.TitleKey + "Section").Sized(PageParts.Width, 0).Add<ProductListingMenu>();
        var listings = section.ProductListings;
        menu.menuType = section.HasComboProducts ? StoreProductType.COMBO
            : listings is [.., var last] ? last.Product.type
            : otherwise;
        menu.Text("Title", section.GetTitle(), TextSize.Head, align: Alignment.MiddleLeft)
            .At(0, 20, PageParts.Width, 60);
        // Counts only the section's own listings: products of events, added below, do not make the
        // film narrower.
        menu.AddRewardedAdMenuItem(shop, isAlone: listings.Count == 0);
        foreach (var listing in listings.Concat(menu.EventListings())) menu.AddMenuItem(listing, shop);
        return menu.Sized(PageParts.Width, menu.bottom + Gap);
    }

    public static float WidthOf(int columns) => columns * Cell - Gap;

    public float GetMenuHeight() => Box.Height;

    IEnumerable<ProductListing> EventListings() =>
        (StoreManager.Instance.EventPacks.GetEventProductListing(menuType)?.ProductListings ?? [])
        .Where(listing => EventManager.IsProductAvailableToDisplay(listing.ProductID));

    void AddRewardedAdMenuItem(StoreMenu shop, bool isAlone)
    {
        if (menuType is not (StoreProductType.COIN or StoreProductType.BOMB)) return;
        var columns = isAlone ? Columns : 2;
        if (AdManager.Instance.IsAdSurfacingAllowed(StoreManager.AdPointOf(menuType), bypassTimeCheck: true))
            Place(FilmItem.Build(this, menuType, WidthOf(columns), shop), columns);
        else if (isAlone && menuType == StoreProductType.COIN) AddCoinsHint();
    }

    void AddCoinsHint()
    {
        var hint = this.Panel("CoinsHint", Theme.WaitingCard, Theme.CardRadius).Sized(PageParts.Width, 160);
        hint.Image("Picture", "pack-coins-2", 128, 128).At(28, 16);
        hint.Paragraph("Text", T("Store_Coins_Hint"), color: Theme.Soft, align: Alignment.MiddleLeft)
            .Fill(184, 0, 28, 0);
        Place(hint, Columns);
    }

    void AddMenuItem(ProductListing listing, StoreMenu shop)
    {
        if (listing.Product is ComboProduct combo) Place(ComboProductItem.Build(this, listing, combo, shop), Columns);
        else if (listing.Product is ColorProduct pack) Place(ColorProductItem.Build(this, listing, pack, shop), 1);
        else Place(RegularProductItem.Build(this, listing, shop), 1);
    }

    /// <summary>
    /// A film of two columns leaves column 2 to one product. For the next one 3 + 1 &gt; 3, so it
    /// starts a new row, one gap below the tallest item so far.
    /// </summary>
    void Place(INode item, int columns)
    {
        if (column + columns > Columns)
        {
            column = 0;
            rowTop = bottom + Gap;
        }
        item.At(column * Cell, rowTop);
        column += columns;
        bottom = MathF.Max(bottom, rowTop + item.Object.Box.Height);
    }
}
