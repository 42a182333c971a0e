namespace Pictaro.Turns;

public sealed partial class TileRackHandler
{
    const string Lesson = "guessing_ftue";

    public Action<bool>? OnBombConsumed { get; private set; }

    /// <summary>
    /// From the click until the letter lies in its place. Whoever cannot light the bomb ends it, or the button stays
    /// dead.
    /// </summary>
    public bool IsBombLoading
    {
        get;
        set
        {
            field = value;
            if (Actions.Bomb.IsAlive) Actions.Bomb.Interactable = !value;
        }
    }

    /// <summary>The bomb button. A player without bombs buys one, if there are coins enough.</summary>
    public void OnUseBombClicked()
    {
        if (IsBombLoading || !CanPlay || PointerInput.Primary.IsRepeated || DandGCoverPopup.IsOnlyJustGone) return;
        var tutorials = FTUEManager.Instance;
        if (!tutorials.CheckFTUECompleted(Lesson))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "guess_ftue", "bomb_select", "success");
        // Whoever is told what a bomb does has not asked for one yet.
        if (tutorials.IsFTUEActive(Lesson)) return;
        var player = PlayerManager.Instance;
        var price = Actions.BombPrice;
        var hasBomb = player.BombsAtHand > 0;
        IsBombLoading = hasBomb || player.Coins >= price;
        if (hasBomb || !IsBombLoading) OnBombConsumed?.Invoke(IsBombLoading);
        else BuyBomb(player, price).LogIfAnyErrors(Log<TileRackHandler>.Instance, "on_zero_bomb_purchase");
    }

    /// <summary>Only what the server has sold can be lit.</summary>
    async Task BuyBomb(PlayerManager player, int price)
    {
        ActionResult result;
        try
        {
            result = await player.SaveOnZeroBombPurchaseParams(player.BombsBought, price);
            if (result.IsAccepted)
            {
                player.Consume(price, CurrencyType.Coins, "use_bomb");
                player.AddCredit(1, CurrencyType.Bombs, true, "tile_bomb_use");
            }
        }
        finally
        {
            // A bomb that comes too late for this guess is kept for the next.
            IsBombLoading = player.Bombs > 0 && IsAlive && CanPlay;
        }
        if (IsBombLoading) OnBombConsumed?.Invoke(true);
        else if (result.Type == SecureBlobUpdateType.OTHER_PRICE)
            Actions.ShowBombs(player.Bombs, StoreManager.Instance.GetBombPrice(player.BombsBought));
        else if (IsRunning && CanPlay) InvalidTxBlobUpdatePopup.TellWhyUnpaid(result, price);
    }

    /// <summary>Puts one letter where it belongs, for good. False when there is none left to place.</summary>
    public bool UseBomb()
    {
        var word = TileRackModel.Word;
        // The letter is drawn among those that are still lacking, so there is always a place for it.
        var open = WordCells.Where(cell => !IsRight(cell)).ToArray();
        if (!tileRackActive || open.Length == 0) return false;
        var letter = word[open[Random.Shared.Next(open.Length)].Index];
        var to = open.First(cell => word[cell.Index] == letter);
        if (FindTileFor(to) is not { } from) return false;
        Explosion.At(from);
        Exchange(from, to, true);
        return true;
    }

    /// <summary>
    /// What bombs have done before, at another computer. A letter that the player has put there himself stays as well.
    /// </summary>
    public void PlaceForGood(IEnumerable<int> places)
    {
        foreach (var to in WordCells.Where(cell => places.Contains(cell.Index)))
            if ((IsRight(to) ? to : FindTileFor(to)) is { } from)
                Exchange(from, to, true);
    }

    bool IsRight(GridLetterCell cell) => cell.IsInWord && cell.LetterTile?.TileLetter == TileRackModel.Word[cell.Index];

    GridLetterCell? FindTileFor(GridLetterCell place) => AllCells.FirstOrDefault(
        cell => cell.LetterTile?.TileLetter == TileRackModel.Word[place.Index] && !IsRight(cell));

    /// <summary>Blows the tiles of these cells away: a bit for each number.</summary>
    public void ApplyBombMask(uint mask)
    {
        foreach (var cell in AllCells)
        {
            if ((mask >> cell.Index & 1) == 0 || cell.LetterTile is not { } tile) continue;
            Explosion.At(cell);
            tile.Object.Destroy();
            cell.LetterTile = null;
        }
    }
}
