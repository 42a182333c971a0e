using Pictaro.Records;
using Pictaro.Economy;
using Pictaro.Player;
using Pictaro.Screens;
using Pictaro.Turns;
using static Monkey.Hands;

namespace Monkey;

/// <summary>
/// Watches the wallet frame by frame: what is paid has an effect or stays paid, and what a screen says was won has
/// come.
/// </summary>
sealed class Payments(Line line)
{
    static readonly string[] WordSales = [PlayerManager.WordsRefreshed, PlayerManager.SpecialCategorySelected];

    /// <summary>The ids of what is open of them, and whether the words of a game have changed since.</summary>
    readonly Dictionary<string, (string Id, bool HasCome)> sales = [];

    long player;
    (string? GameId, string Words) onOffer;
    bool wasBombPaid, wasResultShown;
    int bombLetters;

    /// <summary>None while all is well, and while he is away: it waits for him.</summary>
    public string? Look()
    {
        var now = LambdaService.PlayerId;
        if (now == 0) return null;
        if (now != player) Forget();
        player = now;
        return FindLostWords() ?? FindLostBomb() ?? FindUnpaidPrize();
    }

    /// <summary>A guest has left, and somebody else plays here.</summary>
    void Forget()
    {
        sales.Clear();
        (onOffer, wasBombPaid, wasResultShown, bombLetters) = (default, false, false, 0);
    }

    string? FindLostWords()
    {
        var gameId = GameStateManager.Instance.CurrentGameId;
        var data = GameManager.Instance.GetGameFromCache(gameId)?.Data.PlayerToMove;
        var ofArtBook = WordOptions.ConvertArtBookWordOptionsDictToString(data?.ArtBookWordOptions);
        var now = (gameId, $"{data?.RegularWordOptions} {data?.PaidWordOptions} {ofArtBook}");
        var haveCome = now.gameId == onOffer.GameId && now != onOffer;
        onOffer = now;
        var isLost = false;
        foreach (var sale in WordSales)
        {
            var open = OpenAction.Find(sale)?.Id;
            var (id, hadCome) = sales.GetValueOrDefault(sale);
            hadCome |= haveCome;
            isLost |= id != null && id != open && !hadCome && line.HasTaken(id);
            if (open == null) sales.Remove(sale);
            else sales[sale] = (open, id == open && hadCome);
        }
        return isLost ? "Other words were paid for, and have not come." : null;
    }

    string? FindLostBomb()
    {
        var isPaid = OpenAction.Find(PlayerManager.BombConsumed) != null;
        var cells = Shown("TileRack")?.Get<TileRackHandler>()?.WordCells ?? [];
        var letters = cells.Count(cell => cell.LetterTile is { BombLocked: true });
        var isLost = wasBombPaid && !isPaid && letters <= bombLetters;
        (wasBombPaid, bombLetters) = (isPaid, letters);
        return isLost ? "A bomb was paid, and has placed no letter." : null;
    }

    string? FindUnpaidPrize()
    {
        var isNew = !wasResultShown;
        wasResultShown = Shown("GuessResultPopup") != null;
        if (!wasResultShown || !isNew || GameStateManager.Instance.CurrentState() is not GameStateGuessing) return null;
        var game = GameManager.Instance.GetGameFromCache(GameStateManager.Instance.CurrentGameId);
        var prize = RewardManager.Instance.CoinsToGrantForStreak(game?.Data.CurrentStreak ?? 1);
        if (prize == 0 || OpenAction.Find("on_guess") is not { } guess) return null;
        var won = PlayerManager.Instance.Coins - guess.Before.Coins.Count;
        return won < prize ? $"The screen tells of {prize} coins, and {won} have come." : null;
    }
}
