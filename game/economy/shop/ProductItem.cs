namespace Pictaro.Economy;

/// <summary>
/// A card of the shop. It is pressed as a whole, and a small field on it tells what that costs or does.
/// </summary>
public abstract class ProductItem : Component
{
    public const float Height = 196;

    (string Icon, string Text, Tone? Tone) shownInField;
    Panel field = null!;

    /// <summary>When the card has last begun to offer something else.</summary>
    double changed = double.NegativeInfinity;

    protected ProductListing productListing { get; private set; } = null!;
    protected StoreMenu Shop { get; private set; } = null!;
    protected CardButton Card { get; private set; } = null!;

    /// <summary>Over the upper edge, while it can be bought.</summary>
    protected Row Flags { get; private set; } = null!;

    /// <summary>It cannot be bought now, for the player has it.</summary>
    protected virtual bool IsOwned => productListing.Product is { IsRePurchaseable: false, IsPurchased: true };

    AdSurfacingPoint AdPoint => StoreManager.AdPointOf(productListing.Product.type);
    int SecondsToFilm =>
        AdManager.Instance.GetTimeRemainingForAdSurfacing(AdPoint, productListing.Product.ID);
    bool IsFilmReady =>
        SecondsToFilm < 1 && AdManager.Instance.IsAdSurfacingAllowed(AdPoint, bypassTimeCheck: true);

    public virtual void RefreshStoreProduct()
    {
        Flags.Object.Active = !IsOwned;
        if (IsOwned) ShowOwned();
        else if (productListing.AdsEnabled) ShowFilm();
        else ShowInField("coin", Formatter.formatNumber(StoreManager.Instance.GetPrice(productListing.Product), ""));
    }

    protected static TItem Create<TItem>(INode parent, ProductListing listing, StoreMenu shop, int columns,
        float height)
        where TItem : ProductItem, new()
    {
        var card = parent.CardButton(listing.ProductID, Tone.White, ProductListingMenu.WidthOf(columns), height);
        var item = card.Object.Add<TItem>();
        item.productListing = listing;
        item.Shop = shop;
        item.Card = card;
        card.OnPointerUpEvent.AddListener(item.Press);
        card.Object.Add<PaidAtOnce>();
        return item;
    }

    /// <summary>Adds the field with the price at the lower right, and the flags over the upper edge.</summary>
    protected void SetPricing(float fieldWidth)
    {
        field = Card.Panel("Price", Theme.Field, Theme.SmallRadius).Sized(fieldWidth, 60)
            .Pin(Alignment.LowerRight, -18, -18);
        field.BlocksPointer = false;
        AddFlags();
        RefreshStoreProduct();
        Object.EverySecond(RefreshStoreProduct);
    }

    protected virtual void ShowOwned() => ShowInField("icon-check", T("Store_Owned"));

    protected void ShowInField(string icon, string text, Tone? tone = null)
    {
        if (shownInField == (icon, text, tone)) return;
        if (shownInField.Icon is { } before && before != icon) changed = Engine.RealTime;
        shownInField = (icon, text, tone);
        field.Color = tone?.Face ?? Theme.Field;
        field.Object.DestroyChildren();
        var row = field.Row("Content", 8).Fill(8, 0, 8, 0);
        row.Icon("Icon", icon, 38, tone?.Text ?? Theme.Ink);
        row.Text("Text", text, color: tone?.Text ?? Theme.Ink, bold: true);
    }

    /// <summary>Whoever wants a film for his colours, just as they run out, does not buy them anew by that.</summary>
    void Press()
    {
        // Whoever goes on clicking on "Okay" has not chosen what lies below it.
        if (PointerInput.Primary.IsRepeated) return;
        RefreshStoreProduct();
        if (Engine.RealTime - changed >= PopupBox.ReadingTime) OnClick();
    }

    protected virtual void OnClick()
    {
        if (IsOwned) return;
        if (productListing.AdsEnabled && !IsFilmReady) Shop.onInactiveAdButtonClicked();
        else Shop.OnPurchaseClicked(productListing);
    }

    protected virtual void AddFlags()
    {
        Flags = Card.Row("Flags", 10).Hug(width: true).Sized(null, 56).Pin(Alignment.UpperLeft, 12, -14);
        Flags.Box.Scale = new(0.8f);
        var (discount, bonus) = (productListing.Discount.Percentage, productListing.BonusAmount.Percentage);
        if (discount > 0 || bonus > 0)
            Flags.Tag("Percent", T("Store_discount_percent", bonus > 0 ? $"+{bonus}" : $"−{discount}"), Tone.Tomato);
        if (discount < 1 && productListing.Tag != "")
            Flags.Tag("Tag", T(productListing.Tag), Tone.Tomato);
    }

    void ShowFilm()
    {
        var seconds = SecondsToFilm;
        var (icon, text) = seconds > 0
            ? ("icon-clock", PXTimeUtil.GetTimeRemainingInTimeFormat(seconds))
            : ("icon-advert", T("Free"));
        ShowInField(icon, text, IsFilmReady ? null : Tone.Disabled);
    }
}

/// <summary>Coins or bombs.</summary>
public sealed class RegularProductItem : ProductItem
{
    public static RegularProductItem Build(INode parent, ProductListing listing, StoreMenu shop)
    {
        var item = Create<RegularProductItem>(parent, listing, shop, 1, Height);
        var picture = item.Card.Image("Picture", null, 132, 132).At(10, 36);
        picture.Sprite = UIManager.Instance.GetSprite(listing.Product.ImageFile);
        item.Card.Text("Title", listing.Product.GetTitle(), TextSize.Title).At(148, 32, 160, 68);
        item.SetPricing(160);
        return item;
    }
}

/// <summary>A bundle. Of its parts those that can be counted are shown.</summary>
public sealed class ComboProductItem : ProductItem
{
    public static ComboProductItem Build(INode parent, ProductListing listing, ComboProduct combo, StoreMenu shop)
    {
        var item = Create<ComboProductItem>(parent, listing, shop, 3, Height);
        item.Card.Image("Picture", null, 148, 148).At(18, 22).Sprite = UIManager.Instance.GetSprite(combo.ImageFile);
        item.Card.Text("Title", combo.GetTitle(), TextSize.Head, align: Alignment.MiddleLeft).At(186, 24, 780, 60);
        item.SetComponentProducts([.. combo.componentProducts.OfType<StoreProduct>()]);
        item.SetPricing(180);
        return item;
    }

    /// <summary>Moves the picture and the parts to the left, for a screen that is narrow for its height.</summary>
    public void AdjustLongScreenUI()
    {
        foreach (var part in new[] { "Picture", "Components" })
            Object.Find(part)?.Box.Position *= new Vector2(0.8f, 1);
    }

    void SetComponentProducts(StoreProduct[] parts)
    {
        if (parts.Length is < 2 or > 4) return;
        var row = Card.Row("Components", 24, Alignment.MiddleLeft).At(186, 100, 600, 64);
        foreach (var part in parts)
            row.Amount(part.ID, "coin", part.GetTitle(), TextSize.Head).Icon.Sprite =
                UIManager.Instance.GetSprite(part.ImageFile);
    }
}
