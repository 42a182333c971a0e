namespace Pictaro.Solo;

// The two helps: a line drawing to trace, and the word itself. Each is paid once for a level.
public sealed partial class SoloDrawingController
{
    bool isBuying;

    void OfferHelps()
    {
        if (isCurrentScreenChanged) return;
        SoloDrawingScreen.Count("hint_help");
        Popups.Show("SoloHintPopup", [() => Start(OnHintButtonClicked()), () => Start(OnRevealWordClicked())]);
    }

    async Task OnHintButtonClicked()
    {
        if (!SoloEventManager.SoloPlayerData.HintRevealed)
        {
            var occasion = $"{model.LevelData.ID} {SoloEventManager.SoloPlayerData.LastHintUsedTime}";
            var price = PlayerManager.StillDue(
                SoloEventManager.SoloEventData.HintCoinAsk, PlayerManager.HintRevealed, occasion);
            Task<ActionResult> Pay() => PlayerManager.Instance.SaveOnHintRevealParams(occasion);
            if (!await Buy(price, Pay, "reveal_image")) return;
            Solo.SetCurrentLevelStatusToHintRevealed();
        }
        if (!disposed) view.ShowHint();
    }

    async Task OnRevealWordClicked()
    {
        if (!SoloEventManager.SoloPlayerData.WordRevealed)
        {
            var occasion = $"{model.LevelData.ID} {SoloEventManager.SoloPlayerData.LastRevealUsedTime}";
            var price = PlayerManager.StillDue(
                SoloEventManager.SoloEventData.WordRevealCoinAsk, PlayerManager.WordRevealed, occasion);
            Task<ActionResult> Pay() => PlayerManager.Instance.SaveOnWordRevealParams(occasion);
            if (!await Buy(price, Pay, "reveal_word")) return;
            Solo.SetCurrentLevelStatusToAnswerRevealed();
        }
        if (!disposed) view.ShowWordRevealPopup();
    }

    /// <summary>True when the server has taken the price. Else the player has been told why not.</summary>
    async Task<bool> Buy(int price, Func<Task<ActionResult>> pay, string spendName)
    {
        // Nobody pays for help with a riddle that cannot be won.
        if (!await model.IsReady || isBuying) return false;
        if (PlayerManager.Instance.Coins < price)
        {
            await OfferCoins();
            return false;
        }

        // A win in between would leave what is bought to the next level.
        var wasPending = view.isDelayBeforePassingToModel;
        StopAllPredictionWaits();
        view.Paper.TakeTouches(false);
        isBuying = true;
        var result = await TurnSteps.BehindSpinner(pay());
        isBuying = false;
        if (!disposed) view.Paper.TakeTouches(true);
        if (!disposed && wasPending) OnStrokeCompleted();

        if (result.IsAccepted) PlayerManager.Instance.Consume(price, CurrencyType.Coins, spendName);
        // Another copy of the game may have spent the coins.
        else if (PlayerManager.Instance.Coins < price) await OfferCoins();
        else Popups.Show("invalid_tx_blob_update", [TurnSteps.WhyUnpaid(result)], (_, _) => CountRefusal());
        return result.IsAccepted;

        static void CountRefusal() =>
            CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "solo_hint_use");
    }

    static async Task OfferCoins()
    {
        var (cancelled, _) = await Popups.ShowAndWait("not_enough_currency", CurrencyType.Coins);
        if (!cancelled) GameStateManager.GoToShop(StoreProductType.COIN);
        CvTrackManager.Instance.LogCounter("dialog_box", 1, "insufficient_dialog", "close", "coin",
            cancelled ? "cancel" : "buy");
    }
}
