/*
 * Asks the player to confirm one or five days of a category, or lets him choose between them when
 * it has run out. Ask opens the popup with a CategorySale and waits until it closes; a close that
 * was not cancelled means bought. Show keeps the sale, which the later steps read, and fills in
 * texts and prices. A press on a price goes to the offer's Purchase, whose callback closes the
 * popup and then informs the sale's follower.
 */
using static Pictaro.Economy.ArtBookBlocks;

namespace Pictaro.Economy;

/// <summary>A category that the player is about to buy.</summary>
/// <param name="Days">None when it has run out, and he may choose.</param>
/// <param name="UpdateState">Follows the purchase.</param>
public sealed record CategorySale(
    ArtBookCategoryMetaData Category, ArtBookOffer Offer, int? Days = null, Action? UpdateState = null);

/// <summary>Asks before a category is paid for, and closes when it is bought.</summary>
public sealed class ArtBookCategoryPurchasePopup : Popup, IOffer
{
    public const string Id = "artbook_category_purchase";

    const string ExpiryRealm = "categoryexpirydialog";

    /// <summary>
    /// Its prices come to lie on a word, half a second after that has come. A hand that was on its way there needs so
    /// long until it stops.
    /// </summary>
    const float SecondsToStop = 0.9f;

    readonly StoreManager store = StoreManager.Instance;
    CategorySale? sale;
    TextGraphic CategoryName = null!, requiredCredits = null!, lastsForDaysInfoMessage = null!,
        strikeThroughPricing = null!;
    Panel CategoryImage = null!;
    PushButton oneDay = null!, fiveDays = null!;
    Amount oneDayPrice = null!, fiveDayPrice = null!;

    /// <summary>
    /// Also true while there is no sale, which CountDialog relies on.
    /// </summary>
    bool IsRepurchase => sale?.Days == null;

    /// <summary>Only the question whether to go on comes by itself. Whoever has chosen one waits for this.</summary>
    double IOffer.ShownAt => IsRepurchase ? ShownAt : double.NegativeInfinity;

    /// <summary>Whoever goes on clicking for longer means it.</summary>
    bool IsUnread => IsRepurchase
        && Engine.RealTime - ShownAt < (PointerInput.Primary.IsRepeated ? 2 * SecondsToStop : SecondsToStop);

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ArtBookCategoryPurchasePopup", Tone.Sun, "", closable: true);
        var view = popup.Object.Add<ArtBookCategoryPurchasePopup>();
        view.CategoryName = popup.Title!;
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        view.CategoryImage = popup.Group("Picture").Sized(840, 260).CategoryPad(260).Pin(Alignment.MiddleCenter);
        view.lastsForDaysInfoMessage = popup.Text("Text", "", TextSize.Head);
        view.requiredCredits = popup.Label("RequiredCredits", "", TextSize.Text);
        view.oneDay = popup.Button("OneDay", "", clicked: () => view.OnPurchaseClicked(1));
        view.oneDayPrice = view.oneDay.Amount("Price", "coin", "", TextSize.Head);
        view.fiveDays = popup.Button("FiveDays", "", clicked: () => view.OnPurchaseClicked(5));
        view.fiveDayPrice = view.fiveDays.Amount("Price", "coin", "", TextSize.Head);
        view.oneDay.Object.Add<PaidAtOnce>();
        view.fiveDays.Object.Add<PaidAtOnce>();
        view.strikeThroughPricing = view.fiveDays.StruckPrice(Theme.White);
        return popup.Object;
    }

    /// <summary>Whether it was bought.</summary>
    public static async Task<bool> Ask(CategorySale sale) =>
        !(await PopupManager.Instance.ShowAndWait(Id, sale)).Cancelled;

    public override bool Takes(object?[] values) => values is [CategorySale];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        sale = inData?.FirstOrDefault() as CategorySale;
        // Without a sale there is nothing to fill in or to count, so only the base does its part.
        if (sale == null) return base.Show(inData, callback);
        var category = sale.Category;
        CategoryName.Text = category.Title;
        CategoryImage.UpdateStyling(category);
        requiredCredits.Text = category.RequiredCredits();
        lastsForDaysInfoMessage.Text = T(sale.Days switch
        {
            1 => "art_book_one_day_purchase_info_message",
            5 => "art_book_five_day_purchase_info_message",
            _ => "art_book_category_expired",
        });
        ShowPrices();
        CountDialog("view");
        return base.Show(inData, callback);
    }

    public override void Hide(bool cancelled, object?[]? outData)
    {
        // Only a refusal is counted here. A purchase was already counted when its button was
        // pressed.
        if (cancelled) CountDialog("close");
        base.Hide(cancelled, outData);
    }

    /// <summary>
    /// Price changes are heard only while the popup is enabled, so Show has to draw the prices
    /// itself as well. Each subscription needs its counterpart below, or ShowPrices would run
    /// several times for one change.
    /// </summary>
    protected override void OnEnabled() => store.PricesChanged += ShowPrices;

    protected override void OnDisabled() => store.PricesChanged -= ShowPrices;

    void ShowPrices()
    {
        if (sale == null) return;
        ShowPrice(oneDay, oneDayPrice, 1);
        ShowPrice(fiveDays, fiveDayPrice, 5);
        // Takes the full price of a day even if the player pays a discounted one: at 30 coins a
        // day, 150 is struck through beside the price for five days.
        var fullPrice = ArtBookManager.Instance.GetCategoryById(sale.Category.ID)?.ActualPrice1Day ?? 0;
        strikeThroughPricing.Text = PriceText(5 * fullPrice);
    }

    void ShowPrice(PushButton button, Amount price, int days)
    {
        // No price becomes -1 and hides the button, whereas 0 is a real price: the button stays,
        // says that it is free and loses its coin.
        var coins = ArtBookManager.Instance.GetCategoryPrice(sale!.Category.ID, days) ?? -1;
        // A sale with its days already chosen shows just that button, and without a label, since
        // the message above names the days. A repurchase shows both, labelled.
        button.Object.Active = coins >= 0 && (IsRepurchase || sale.Days == days);
        button.Text = IsRepurchase ? Days(days) : "";
        price.Text = PriceText(coins);
        price.Icon.Object.Active = coins > 0;
    }

    void OnPurchaseClicked(int days)
    {
        // When the question came by itself at second 10, a press at 10.5 is dropped and one at 11
        // counts; for repeated presses the limit is 11.8.
        if (sale is not { Category: var category } || IsUnread) return;
        // Counted at the press, before the outcome of the purchase is known.
        if (IsRepurchase) Count(ExpiryRealm, "categorypurchase", category.Name, "", days == 1 ? "short" : "long", days);
        else CountDialog("confirm");
        VFXManager.Instance.PlaySound("tap1");
        if (days == 1 && FTUEManager.Instance.IsFTUEActive())
            CvTrackManager.Instance.LogMilestone("artmastery", "ftue_mastery_intro_category_purchase_complete");
        // The popup stays open until the offer calls back; nothing here closes it earlier.
        sale.Offer.Purchase(category.ID, days, OnPurchaseClose);
    }

    void OnPurchaseClose()
    {
        Hide(false);
        // Still needs the sale after hiding. If Hide cleared the field, the follower would
        // silently not be told.
        sale?.UpdateState?.Invoke();
    }

    void CountDialog(string what)
    {
        // The other branch can rely on a sale, because without one IsRepurchase is true.
        if (IsRepurchase) Count(ExpiryRealm, "", what);
        else Count(ArtBookCategorySelectPopup.Realm, "categorypurchase", sale!.Category.Name,
            "confirmationdialog", what);
    }
}
