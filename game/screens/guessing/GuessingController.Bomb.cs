namespace Pictaro.Screens;

public sealed partial class GuessingController
{
    /// <summary>However quickly the server answers, the fuse is heard.</summary>
    const float FuseSeconds = 0.45f, FuseFade = 0.1f;

    Voice? fuse;

    void OnBombClicked(bool canConsumeBomb)
    {
        if (canConsumeBomb)
        {
            LightBomb().LogIfAnyErrors(Log<GuessingController>.Instance, "on_bomb_consumed");
            return;
        }
        CvTrackManager.Instance.LogCounter("guess", Player.Bombs, "bomb_usage", "click");
        GameStateManager.GoToShop(StoreProductType.BOMB);
    }

    async Task LightBomb()
    {
        view.UpdateBombCount(fireBombStats: false);
        fuse = VFXManager.Instance.StartSound("fuse");
        var leastTime = DelayRoutineManager.Instance.Delay(FuseSeconds);
        try
        {
            var result = await Player.SaveOnBombConsumedParams();
            var isPaid = result.IsAccepted;
            if (isPaid) Player.Consume(1, CurrencyType.Bombs, "guess_bomb_use");
            await leastTime;
            // A bomb that comes too late for this guess is kept for the next.
            if (disposed || isGuessOver || !GameListManager.Instance.IsGameExists(game.GameId)) return;
            if (isPaid) Explode();
            else InvalidTxBlobUpdatePopup.TellWhyUnpaid(result);
            view.UpdateBombCount(fireBombStats: isPaid);
        }
        finally
        {
            fuse.Stop(FuseFade);
            Rack.IsBombLoading = false;
        }
    }

    void Explode()
    {
        VFXManager.Instance.PlaySound("explosion");
        Rack.UseBomb();
        Keep();
        Player.OnBombExploded();
        CountForQuest(GameAction.Bomb);
    }
}
