namespace Pictaro.Screens;

public sealed partial class GuessingController
{
    /// <summary>However quickly the server answers, the fuse is heard.</summary>
    const float FuseSeconds = 0.45f;

    int bombsUsed;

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
        VFXManager.Instance.PlaySound("fuse");
        var fuse = DelayRoutineManager.Instance.Delay(FuseSeconds);
        try
        {
            var bombs = Player.Bombs;
            var result = await Player.SaveOnBombConsumedParams();
            if (result.IsAccepted) Player.Consume(1, CurrencyType.Bombs, "guess_bomb_use");
            // Only the record can tell whether a bomb without an answer has been taken.
            else await Player.LoadSecurePlayerBlob();
            await fuse;
            if (disposed) return;
            var isPaid = result.IsAccepted || result.IsUnsettled && Player.Bombs < bombs;
            view.UpdateBombCount(fireBombStats: isPaid);
            if (isPaid) Explode();
            else TurnSteps.ShowRefusal();
        }
        finally
        {
            Rack.IsBombLoading = false;
        }
    }

    void Explode()
    {
        VFXManager.Instance.PlaySound("explosion");
        bombsUsed++;
        Rack.UseBomb();
    }
}
