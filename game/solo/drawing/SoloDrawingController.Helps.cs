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
        var use = SoloEventManager.SoloPlayerData.UseOf(help);
        if (!use.IsRevealed)
        {
            if (!await Buy(help, occasion: $"{model.LevelData.ID} {use.LastTime}")) return;
            Solo.SetRevealed(help);
        }
        if (IsShown) help.Show(view);
    }

    /// <summary>True when the server has taken the price. Else the player has been told why not.</summary>
    async Task<bool> Buy(SoloHelp help, string occasion)
    {
        var price = SoloEventManager.SoloEventData.PriceOf(help);
        var due = PlayerManager.StillDue(price, help.Action, occasion);
        // Nobody pays for help with a riddle that cannot be won.
        if (!await model.IsReady || isBuying) return false;
        if (PlayerManager.Instance.Coins < due)
        {
            NotEnoughCurrencyPopup.OfferCoins();
            return false;
        }

        // A win in between would leave what is bought to the next level.
        var wasPending = view.isDelayBeforePassingToModel;
        StopAllPredictionWaits();
        view.Paper.TakeTouches(false);
        isBuying = true;
        var result = await Popups.BehindSpinner(PlayerManager.Instance.SaveOnHelpParams(help, occasion, price));
        isBuying = false;
        if (!disposed) view.Paper.TakeTouches(true);
        if (!disposed && wasPending) OnStrokeCompleted();

        if (result.IsAccepted) PlayerManager.Instance.Consume(due, CurrencyType.Coins, help.Report);
        else if (result.Type == SecureBlobUpdateType.OTHER_PRICE) return false;
        else InvalidTxBlobUpdatePopup.TellWhyUnpaid(result, due, counted: "solo_hint_use");
        return result.IsAccepted;
    }
}
