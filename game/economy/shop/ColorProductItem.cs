/*
 * Offers a pack of colours that the player has only for a time. Build creates the card and ends
 * with SetPricing, which adds the flags, refreshes the card and repeats that every second. The
 * base class chooses between price, film and owned state; this class decides by the time left what
 * counts as owned. A click buys the pack, or starts the film that extends it.
 */
namespace Pictaro.Economy;

/// <summary>A pack of colours. While the player has it, it counts down, and a film makes it last longer once.</summary>
public sealed class ColorProductItem : ProductItem
{
    ColorProduct pack = null!;
    TextGraphic expiryDurationTime = null!;
    Tag levelUnlock = null!, earlyUnlock = null!;

    static AdManager Ads => AdManager.Instance;

    /// <summary>
    /// Takes the place of the base's test for a purchase: once the time has run out, the pack can
    /// be bought again.
    /// </summary>
    protected override bool IsOwned => SecondsLeft > 0;

    /// <summary>
    /// With an expiry of 1000 and a server time of 940, 60 seconds are left. An expiry of 0 never
    /// gives more than 0, so the pack is not owned. A negative server time counts as 0 and cannot
    /// lengthen the rest.
    /// </summary>
    long SecondsLeft => StoreManager.Instance.GetProductExpiry(pack.ID) - Math.Max(0, SessionManager.ServerTime);

    /// <summary>
    /// Any earlier extension that is counted for this pack rules out another.
    /// </summary>
    bool CanBeExtended => PlayerManager.Instance.GetNumTimesProductExpiryExtended(pack.ID) == 0
        && Ads.IsAdSurfacingAllowed(AdSurfacingPoint.COLOR_PACK_EXTENSION, bypassTimeCheck: true);

    bool IsEarly => StoreManager.Instance.IsEarly(pack);

    public static ColorProductItem Build(INode parent, ProductListing listing, ColorProduct pack, StoreMenu shop)
    {
        const float width = 290;
        var item = Create<ColorProductItem>(parent, listing, shop, 1, 308);
        // Has to be set before SetPricing, whose first refresh already asks for the pack's expiry.
        item.pack = pack;
        item.Card.Text("Title", pack.GetTitle(), bold: true).At(18, 28, width, 46);
        var swatches = item.Card.Shares("Colors", 84, 8).At(18, 80, width);
        // The swatches let the pointer through, so that a press on them reaches the card.
        foreach (var color in pack.ColorList) swatches.Panel("Color", color, Theme.SmallRadius).BlocksPointer = false;
        item.levelUnlock = item.Card.Tag("LevelUnlock", T("Store_level_unlock", pack.UnlockLevel), "icon-lock")
            .Pin(Alignment.UpperCenter, 0, 94);
        item.expiryDurationTime = item.Card.Label("Time", "").At(12, 170, width + 12, 42);
        // Comes last, because the refresh in it writes to the tag and the label created above.
        item.SetPricing(width);
        return item;
    }

    public override void RefreshStoreProduct()
    {
        base.RefreshStoreProduct();
        // Both follow the same condition, but earlyUnlock lies in Flags, which the base hides
        // while the pack is owned.
        earlyUnlock.Object.Active = levelUnlock.Object.Active = IsEarly;
        expiryDurationTime.Text = IsOwned
            ? T("Store_Expiry_Time", Utils.SecondsAsFormattedString(SecondsLeft, 2, "dhms%"))
            : T("Store_Expiry_Item", pack.expiryDuration);
    }

    protected override void AddFlags()
    {
        // Creates Flags, so it must run before a tag is added there.
        base.AddFlags();
        earlyUnlock = Flags.Tag("EarlyUnlock", T("Store_Early_Unlock"), Tone.Tomato);
    }

    protected override void ShowOwned()
    {
        var days = Ads.ColorPackExtensionValue;
        if (CanBeExtended)
            ShowInField("icon-advert", T("Color_Pack_Extension_Message", days, Counted("day", days)), Tone.Jade);
        else base.ShowOwned();
    }

    /// <summary>
    /// An owned pack that cannot be extended ignores the click.
    /// </summary>
    protected override void OnClick()
    {
        if (!IsOwned) base.OnClick();
        else if (CanBeExtended)
        {
            CvTrackManager.Instance.LogCounter("ads", Ads.ColorPackExtensionValue, "w2e_ads", "shop", "color_ad_pack",
                "click", pack.ID);
            Shop.OnW2EAdClicked(StoreProductType.COLORS, pack.ID);
        }
    }
}
