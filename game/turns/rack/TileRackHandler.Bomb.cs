namespace Pictaro.Turns;

public sealed partial class TileRackHandler
{
    bool isBombLoading;

    /// <summary>Waits while a bomb is on its way.</summary>
    public CvSelectable? bombButton { get; set; }

    /// <summary>What the next bomb costs in coins, by the number of those bought here. The shop knows; without it none is sold.</summary>
    public Func<int, int>? GetBombPrice { get; set; }

    /// <summary>Bombs bought with coins while this screen is open.</summary>
    public int bombsUsed { get; private set; }

    public Action<bool>? OnBombConsumed { get; private set; }

    /// <summary>From the click until the letter lies in its place. Whoever cannot light the bomb ends it, or the button stays dead.</summary>
    public bool IsBombLoading
    {
        get => isBombLoading;
        set
        {
            isBombLoading = value;
            if (bombButton.Alive() is { } button) button.Interactable = !value;
        }
    }

    /// <summary>The bomb button. A player without bombs buys one, if there are coins enough.</summary>
    public void OnUseBombClicked()
    {
        if (IsBombLoading || !CanPlay) return;
        var player = PlayerManager.Instance;
        if (!FTUEManager.Instance.CheckFTUECompleted("guessing_ftue"))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "guess_ftue", "bomb_select", "success");
        var price = GetBombPrice?.Invoke(bombsUsed);
        IsBombLoading = player.Bombs > 0 || player.Coins >= price;
        if (player.Bombs > 0 || !IsBombLoading) OnBombConsumed?.Invoke(IsBombLoading);
        else BuyBomb(player, price!.Value).LogIfAnyErrors(Log<TileRackHandler>.Instance, "on_zero_bomb_purchase");
    }

    /// <summary>Only what the server has sold can be lit.</summary>
    async Task BuyBomb(PlayerManager player, int price)
    {
        ActionResult? bought = null;
        try
        {
            bought = await player.SaveOnZeroBombPurchaseParams(bombsUsed);
        }
        finally
        {
            IsBombLoading = bought is { IsAccepted: true };
        }
        PopupManager.Instance.CloseActivePopup("loading_spinner");
        if (bought.Type == SecureBlobUpdateType.INVALID)
            PopupManager.Instance.Show("invalid_tx_blob_update", null, (_, _) => CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "close"));
        if (!bought.IsAccepted) return;
        bombsUsed++;
        player.Consume(price, CurrencyType.Coins, "use_bomb");
        player.AddCredit(1, CurrencyType.Bombs, true, "tile_bomb_use");
        if (IsAlive) OnBombConsumed?.Invoke(true);
    }

    /// <summary>Puts one letter where it belongs, for good. Nothing happens when all are there.</summary>
    public void UseBomb()
    {
        IsBombLoading = false;
        var word = TileRackModel.Word;
        bool IsRight(int place) => WordCells[place].LetterTile?.TileLetter == word[place];

        // A tile for each letter of the word; those that lie right already stay out of it.
        var matched = new List<GridLetterCell>();
        foreach (var letter in word)
            if (AllCells.FirstOrDefault(cell => cell.LetterTile?.TileLetter == letter && !matched.Contains(cell)) is { } cell)
                matched.Add(cell);
        var candidates = matched.Where(cell => !cell.IsInWord || !IsRight(cell.Index)).ToArray();
        if (!tileRackActive || candidates.Length == 0) return;

        var from = candidates[Random.Shared.Next(candidates.Length)];
        var place = Enumerable.Range(0, word.Length).First(i => word[i] == from.LetterTile!.TileLetter && !IsRight(i));
        var to = WordCells[place];
        Report(new()
        {
            Type = to.LetterTile == null ? GuessCommandType.MoveTileLocked : GuessCommandType.SwapTilesLocked,
            SourceIndex = (uint)from.Index,
            DestinationIndex = (uint)to.Index,
        });
        Explosion.At(from);
        Exchange(from, to, true);
    }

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
