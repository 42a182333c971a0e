/*
 * Asks the player to confirm one special word, and hands the payment to the callbacks in the sale.
 * Build lays out empty parts, Show fills them from the sale it is opened with, and ShowPrice can
 * change the price while the rest stays. Neither way of paying hides the popup here; only the
 * close button does.
 */
namespace Pictaro.Screens;

/// <summary>A special word, and the ways to pay for it.</summary>
public sealed record SpecialWordSale(WordModel Word, int Price, Action<int> PayWithCoins, AdOffer? Ad);

/// <summary>Asks before a special word is paid for. Whoever is paid closes it.</summary>
public sealed class SpecialWordBuyPopup : Popup, IOffer
{
    public const string Id = "special_word_buy";

    SpecialWordSale sale = null!;
    TextGraphic word = null!, difficultyName = null!, message = null!;
    Difficulty squares = null!;
    Tag reward = null!;
    PushButton coinButton = null!;
    AdCooldownButton adButton = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SpecialWordBuyPopup", Tone.Tomato, "", closable: true);
        var view = popup.Object.Add<SpecialWordBuyPopup>();
        view.word = popup.Title!;
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));

        var tags = popup.Row("Tags", 20).Sized(null, 56);
        var difficulty = tags.Tag("Difficulty", "");
        view.squares = difficulty.Object.Difficulty("Squares", 1, Theme.Ink);
        view.difficultyName = difficulty.Label;
        difficulty.Label.Object.MoveToFront();
        view.reward = tags.Tag("Reward", "", "star");

        view.message = popup.Paragraph("Text", "");
        // The sale is read at the click, not while building, when there is none yet. So the
        // callback gets the price that was set last.
        view.coinButton = popup.Button("Buy", "", Tone.Jade, "coin", () => view.sale.PayWithCoins(view.sale.Price));
        view.adButton = AdCooldownButton.On(popup.Button("Watch", "", Tone.Pale), popup.Object.Toast("Toast"));
        return popup.Object;
    }

    public static void Open(SpecialWordSale sale) => PopupManager.Instance.Show(Id, [sale]);

    public override bool Takes(object?[] values) => values is [SpecialWordSale];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Without a sale the parts keep what they showed before, and only the base is told.
        if (inData is not [SpecialWordSale given, ..]) return base.Show(inData, callback);
        sale = given;
        word.Text = Spelling.Of(sale.Word.WordText);
        squares.Level = (int)sale.Word.Difficulty;
        difficultyName.Text = sale.Word.Difficulty.Name();
        reward.Text = T("Reward_Text", sale.Word.XPPayout);
        ShowPrice(sale.Price);
        adButton.Show(sale.Ad);
        return base.Show(inData, callback);
    }

    public void ShowPrice(int price)
    {
        // The coin button pays from the sale, so a new text alone would still charge the old
        // price.
        sale = sale with { Price = price };
        // What counts is that the sale has an ad, even while its button is still counting down.
        var question = sale.Ad == null ? "Special_Word_Buy_Coin_Message" : "Special_Word_Buy_Coin_Ad_Message";
        message.Text = T(question, price, Counted("coin", price));
        coinButton.Text = ConvertInvariant.ToString(price);
    }
}
