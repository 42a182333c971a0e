/*
 * Tells the player what was just added: an amount of coins or bombs, new colours, or more days for
 * colours he has. The two Open methods wrap a bought product or a film reward in a list of one
 * value, the only shape that Takes accepts. Show hides both rows, then matches the value by its
 * kind and lets ShowAmount or ShowColors bring back the row it needs. All this happens before the
 * call to the base.
 */
namespace Pictaro.Economy;

/// <summary>Coins or bombs for a film, or the days for which a pack of colours lasts longer.</summary>
public sealed record FilmReward(StoreProductType Type, int Amount, ColorProduct? Pack = null);

/// <summary>Shows what the player has just got.</summary>
public sealed class InventoryAddedPopup : Popup
{
    public const string Id = "inventory_added";

    /// <summary>
    /// Eight swatches of 98 with seven gaps of 8 fill 8 * 98 + 7 * 8 = 840. A pack with more
    /// colours shows its first eight.
    /// </summary>
    const int MostColors = 8;

    SceneObject product = null!, swatches = null!;
    CvImage productImage = null!;
    Panel[] colorImages = [];
    TextGraphic message = null!, currencyValue = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("InventoryAddedPopup", Tone.Jade, T("inventory_added_title"), "cheer");
        var view = popup.Object.Add<InventoryAddedPopup>();
        view.product = popup.Row("Product", 24).Sized(null, 220).Object;
        view.productImage = view.product.Image("Picture", null, 180, 180);
        view.currencyValue = view.product.Text("Amount", "", TextSize.Letter);
        view.swatches = popup.Row("Colors", 8).Sized(null, 160).Object;
        view.colorImages = [.. Enumerable.Range(0, MostColors).Select(view.AddSwatch)];
        view.message = popup.Paragraph("Text", "");
        popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public static void Open(StoreProductBase bought) => PopupManager.Instance.Show(Id, [bought]);

    public static void Open(FilmReward reward) => PopupManager.Instance.Show(Id, [reward]);

    public override bool Takes(object?[] values) => values is [StoreProductBase or FilmReward];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // The same view may be shown again, so what the last product left is cleared first. Data
        // that matches none of the patterns below leaves both rows hidden and the text empty.
        product.Active = swatches.Active = false;
        message.Text = "";
        if (inData is [FilmReward { Type: StoreProductType.COIN } freeCoins])
            ShowAmount("W2E_Inventory_Added_Success", "coin", freeCoins.Amount, "coin");
        if (inData is [FilmReward { Type: StoreProductType.BOMB } freeBombs])
            ShowAmount("W2E_Inventory_Added_Success_bomb", "bomb", freeBombs.Amount, "Bomb");
        // Here the presence of a pack decides, not Type, and Amount counts days instead of pieces.
        if (inData is [FilmReward { Pack: { } pack } longer])
            ShowLongerColors(pack.ColorList, pack.GetTitle(), longer.Amount);
        // A bought product names its own sprite in ImageFile, while the film rewards above use
        // fixed ones.
        if (inData is [StoreProduct { type: StoreProductType.COIN } coins])
            ShowAmount("Store_Purchase_Success", "coin", coins.Quantity, coins.ImageFile);
        if (inData is [StoreProduct { type: StoreProductType.BOMB } bombs])
            ShowAmount("Store_Purchase_Success_bomb", "bomb", bombs.Quantity, bombs.ImageFile);
        if (inData is [ColorProduct colors]) ShowNewColors(colors);
        return base.Show(inData, callback);
    }

    /// <summary>
    /// The amount goes into the text twice, as a bare number and with its unit counted to match;
    /// beside the picture 5 reads "x5".
    /// </summary>
    public void ShowAmount(string textKey, string unit, int amount, string sprite)
    {
        product.Active = true;
        productImage.Sprite = UIManager.Instance.GetSprite(sprite);
        currencyValue.Text = "x" + amount;
        message.Text = T(textKey, amount, Counted(unit, amount));
    }

    public void ShowNewColors(ColorProduct pack) => ShowColors(pack.ColorList,
        $"{T("Store_Purchase_Success_colorpack")}\n{T("Store_Expiry_Item", pack.expiryDuration)}");

    /// <summary>
    /// The colours are the same as before, so the text gives the title of the pack and the days
    /// that were added.
    /// </summary>
    public void ShowLongerColors(IReadOnlyList<Color> colors, string packTitle, int days) =>
        ShowColors(colors, T("Color_Pack_Extension_Success", packTitle, days, Counted("day", days)));

    protected override void OnShowing(object?[]? inData) => VFXManager.Instance.PlaySound("earn");

    Panel AddSwatch(int place) => swatches.Panel("Color" + place, Theme.Empty, Theme.InnerRadius).Sized(98, 119);

    /// <summary>
    /// Goes through the swatches and not the colours, so that those left from a larger pack are
    /// switched off: with five colours, places 0 to 4 are lit and 5 to 7 hidden.
    /// </summary>
    void ShowColors(IReadOnlyList<Color> colors, string text)
    {
        swatches.Active = true;
        message.Text = text;
        foreach (var (place, swatch) in colorImages.Index())
        {
            swatch.Object.Active = place < colors.Count;
            if (place < colors.Count) swatch.Color = colors[place];
        }
    }
}
