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

    /// <summary>Ids of all payments for words.</summary>
    readonly HashSet<string> known = [];

    /// <summary>Those after which no other words were seen yet, with the game and what it had on offer.</summary>
    readonly Dictionary<string, (string GameId, string Offer)> unanswered = [];

    string offer = "";
    bool wasBombPaid, wasResultShown;
    int bombLetters;

    /// <summary>None while all is well.</summary>
    public string? Look()
    {
        FollowWords();
        return FindLostBomb() ?? FindUnpaidPrize();
    }

    /// <summary>To be asked when nothing is under way any more.</summary>
    public string? FindLostWords()
    {
        var lost = unanswered.Where(sale => line.HasTaken(sale.Key))
            .Select(sale => sale.Value.GameId).FirstOrDefault(game => !GameListManager.Instance.IsGameExists(game));
        return lost == null ? null : $"Other words were paid for in {lost}, which has ended before they came.";
    }

    string? FindLostBomb()
    {
        var isPaid = OpenAction.FindOccasion(PlayerManager.BombConsumed) != null;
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
        if (prize == 0 || OpenAction.FindOccasion("on_guess") is not { } guess) return null;
        var won = PlayerManager.Instance.Coins - OpenAction.Find("on_guess", guess)!.Before.Coins.Count;
        return won < prize ? $"The screen tells of {prize} coins, and {won} have come." : null;
    }

    void FollowWords()
    {
        var lists = new[] { "WordSelectPopup", "SpecialWordSelectPopup" }.Select(Shown).OfType<SceneObject>();
        var words = lists.SelectMany(list => list.GetAllBelow<WordMenu>()).SelectMany(menu => menu.WordItems)
            .Select(item => item.Word.WordText);
        if (string.Join(' ', words) is { Length: > 0 } shown) offer = shown;

        foreach (var (id, (gameId, before)) in unanswered.ToArray())
            if (offer != before || GameManager.Instance.GetGameFromCache(gameId) is { Data.IsSpecialWord: true })
                unanswered.Remove(id);
        foreach (var sale in WordSales)
            if (OpenAction.FindOccasion(sale) is { } occasion && OpenAction.Find(sale, occasion) is { } action
                && known.Add(action.Id))
                unanswered[action.Id] = (occasion.Split(' ')[0], offer);
    }
}
