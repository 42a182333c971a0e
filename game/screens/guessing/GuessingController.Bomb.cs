namespace Pictaro.Screens;

public sealed partial class GuessingController
{
    /// <summary>However quickly the server answers, the fuse is heard.</summary>
    const float FuseSeconds = 0.45f, FuseFade = 0.1f;

    /// <summary>
    /// Whoever lights one bomb after another sees first what the last one has done, and reads what the next one costs.
    /// </summary>
    const float LookSeconds = 0.8f;

    /// <summary>
    /// When his own bombs are used up. He has looked at the letters, and not at the button that has a price now.
    /// </summary>
    const float FirstPriceSeconds = 2.5f;

    Voice? fuse;

    void ShowBombs() => view.UpdateBombCount(fireBombStats: false);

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
        ShowBombs();
        fuse = VFXManager.Instance.StartSound("fuse");
        var leastTime = DelayRoutineManager.Instance.Delay(FuseSeconds);
        try
        {
            var result = await Player.SaveOnBombConsumedParams();
            await leastTime;
            // Whoever looks at a profile is to see it explode. One that comes too late for this guess, or after its last
            // letter, stays paid for the next.
            if (!await IsPlaying() || isGuessOver || IsOvertaken) return;
            var hasExploded = result.IsAccepted && Rack.UseBomb();
            if (hasExploded) OnExploded();
            view.UpdateBombCount(fireBombStats: hasExploded);
            if (!result.IsAccepted) InvalidTxBlobUpdatePopup.TellWhyUnpaid(result);
        }
        finally
        {
            fuse.Stop(FuseFade);
            var isFirstPrice = Player is { Bombs: 0, BombsBought: 0 };
            await DelayRoutineManager.Instance.Delay(isFirstPrice ? FirstPriceSeconds : LookSeconds);
            Rack.IsBombLoading = false;
        }
    }

    void OnExploded()
    {
        VFXManager.Instance.PlaySound("explosion");
        Keep();
        StoreBombedPlaces().LogIfAnyErrors(Log<GuessingController>.Instance, "StoreBombedPlaces");
        PlayerManager.OnHandedOver(PlayerManager.BombConsumed);
        Player.Consume(1, CurrencyType.Bombs, "guess_bomb_use");
        CountForQuest(GameAction.Bomb);
    }

    /// <summary>With the game, for the player may go on at another computer, which has nothing of this guess.</summary>
    async Task StoreBombedPlaces()
    {
        if (isGuessOver) return;
        game.Data.AddBombedPlaces(BombedPlaces);
        var stored = await GameManager.Instance.SaveTurn(game);
        // Its player has finished this guess elsewhere, or the other one has just ended the game.
        if (!isGuessOver && (IsOvertaken || stored.DoesNotExist)) Player.OnLost(PlayerManager.BombConsumed);
    }

    int[] BombedPlaces =>
        [.. Rack.WordCells.Where(cell => cell.LetterTile is { BombLocked: true }).Select(cell => cell.Index)];
}
