namespace Pictaro.Solo;

// Each help is paid once for a level.
public sealed partial class SoloDrawingController
{
    bool isBuying;

    void OnHintButtonClicked()
    {
        if (isCurrentScreenChanged) return;
        SoloDrawingScreen.Count("hint_help");
        SoloHintPopup.Open(help => Start(OnHelpClicked(help)));
    }

    async Task OnHelpClicked(SoloHelp help)
    {
        if (SoloEventManager.SoloPlayerData.UseOf(help).IsRevealed)
        {
            help.Show(view);
            return;
        }
        if (!await Buy(help)) return;
        Solo.SetRevealed(help);
        if (IsShown) help.Show(view);
        if (await EventManager.SaveEventBlobAndWait()) PlayerManager.OnHandedOver(help.Action);
    }

    /// <summary>True when the server has taken the price. Else the player has been told why not.</summary>
    async Task<bool> Buy(SoloHelp help)
    {
        var price = Solo.PriceOf(help);
        // Nobody pays for help with a riddle that cannot be won.
        if (!await model.IsReady || isBuying || !IsShown) return false;
        if (PlayerManager.Instance.Coins < price)
        {
            NotEnoughCurrencyPopup.OfferCoins();
            return false;
        }

        // A win in between would leave what is bought to the next level.
        var wasPending = view.isDelayBeforePassingToModel;
        StopAllPredictionWaits();
        view.Paper.TakeTouches(false);
        isBuying = true;
        var result = await Popups.BehindSpinner(PlayerManager.Instance.SaveOnHelpParams(help, price));
        isBuying = false;
        if (!disposed) view.Paper.TakeTouches(true);
        if (!disposed && wasPending) OnStrokeCompleted();

        if (result.IsAccepted) PlayerManager.Instance.Consume(price, CurrencyType.Coins, help.Report);
        else if (IsShown && result.Type != SecureBlobUpdateType.OTHER_PRICE)
            InvalidTxBlobUpdatePopup.TellWhyUnpaid(result, price, counted: "solo_hint_use");
        return result.IsAccepted;
    }
}
