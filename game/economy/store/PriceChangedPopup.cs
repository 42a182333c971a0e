namespace Pictaro.Economy;

/// <summary>Asks whether the player still wants it. Takes the new price.</summary>
public sealed class PriceChangedPopup : Popup
{
    public const string Id = "price_changed";

    TextGraphic text = null!;
    PushButton buy = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("PriceChangedPopup", Tone.Sun, T("Price_Changed_Title"), "think");
        var view = popup.Object.Add<PriceChangedPopup>();
        view.text = popup.Paragraph("Text", "");
        view.buy = popup.Button("Buy", T("Okay"), clicked: () => view.Hide(false));
        popup.Button("Leave", T("Marketing_No"), Tone.Pale, clicked: () => view.Hide(true));
        return popup.Object;
    }

    /// <summary>What is offered from now on has the new prices too.</summary>
    public static async Task<bool> Ask(int price)
    {
        await OvraManager.Instance.LoadExperimentVariantsAsync(() =>
        {
            WordManager.Instance.LoadOVRAData();
            StoreManager.Instance.LoadOVRAData();
        });
        var (cancelled, _) = await PopupManager.Instance.ShowAndWait(Id, price);
        return !cancelled;
    }

    protected override void OnShowing(object?[]? inData)
    {
        if (inData is not [int price, ..]) return;
        text.Text = T("Price_Changed_Text", price);
        buy.Interactable = PlayerManager.Instance.Coins >= price;
    }
}
