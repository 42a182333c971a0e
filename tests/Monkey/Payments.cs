using Pictaro.Economy;
using Pictaro.Player;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Turns;
using static Monkey.Hands;

namespace Monkey;

/// <summary>
/// Watches the wallet frame by frame: what is paid has an effect or stays paid, prices hold, a drawing is paid once,
/// and what a screen says was won has come.
/// </summary>
sealed class Payments(Line line)
{
    /// <summary>So many places of the pen tell two drawings apart.</summary>
    const int PlacesCompared = 20;

    const string SecondPay = "One drawing was paid twice.";

    readonly Sale[] sales =
    [
        new(PlayerManager.BombConsumed, CountExplodedLetters),
        new(PlayerManager.WordsRefreshed, NameWords),
        new(PlayerManager.SpecialCategorySelected, NameWords),
    ];

    /// <summary>Those that have not gone out yet, by what was drawn, with their games.</summary>
    readonly Dictionary<string, string> paidDrawings = [];

    (string Id, string Drawing) sent;

    /// <summary>
    /// A drawing that was taken a second time, with the wallet that was there: only the next one shows whether it was
    /// paid.
    /// </summary>
    (OpenAction Action, SecurePlayerBlob Wallet)? doubt;

    bool wasResultShown;

    /// <summary>The last one. It is over before the result is shown.</summary>
    OpenAction? guess;

    /// <summary>Coins before that guess.</summary>
    long spent;

    /// <summary>
    /// Also one that home does not show any more: his opponent has begun too, and what he has here goes on there.
    /// </summary>
    static IEnumerable<GameBlob> Turns => GameManager.Instance.GameCache.Values.Where(game => game.IsPlayerTurn);

    /// <summary>None while all is well.</summary>
    public string? Look() =>
        sales.Select(sale => sale.FindLoss(line)).FirstOrDefault(loss => loss != null)
            ?? FindOldPrice() ?? FindSecondPay() ?? FindUnpaidPrize();

    /// <summary>The game may be killed before it has the next wallet, and nobody would look at that then.</summary>
    public string? FindOpenDoubt() => doubt == null ? null : SecondPay;

    string? FindOldPrice()
    {
        if (line.RefusedPrice is not { } refused) return null;
        line.RefusedPrice = null;
        return $"A price was shown that does not hold: {refused}";
    }

    /// <summary>
    /// Also one that waits for its turn in another game is the same drawing. Of two who have sent theirs to each other
    /// at the same moment, the one whose game gives way sends his once more, and the server takes that without paying.
    /// </summary>
    string? FindSecondPay()
    {
        var open = OpenAction.Find(PlayerManager.WordDrawn);
        if (doubt is var (second, old))
        {
            var wallet = PlayerManager.Instance.SecurePlayerBlob;
            var isKnown = wallet != old && line.IsIn(wallet, second.Id);
            // The turn must not pass before the wallet is there.
            if (!isKnown && open?.Id == second.Id) return null;
            doubt = null;
            if (!isKnown || PlayerManager.Instance.PlayerXP != second.Before.PlayerXP)
                return SecondPay;
        }
        if (open is not { } action) return null;
        foreach (var (drawing, gameId) in paidDrawings)
            if (GameManager.Instance.GetGameFromCache(gameId) is { IsPlayerTurn: false }) paidDrawings.Remove(drawing);
        if (sent.Id != action.Id) sent = (action.Id, ReadDrawing());
        if (sent.Drawing == "" || !line.HasTaken(action.Id)) return null;
        var isNew = paidDrawings.TryAdd(sent.Drawing, GameStateManager.Instance.CurrentGameId ?? "");
        sent.Drawing = "";
        if (!isNew) doubt = (action, PlayerManager.Instance.SecurePlayerBlob);
        return null;
    }

    static string ReadDrawing()
    {
        if (GameManager.Instance.GetGameFromCache(GameStateManager.Instance.CurrentGameId) is not { } game) return "";
        var drawing = new DrawingParser();
        drawing.SetData(BegunTurn.Find(game));
        drawing.ReadCommands();
        var places = drawing.DrawingCommands.Where(command => command.Type == DrawingCommandType.MovePen)
            .Select(command => command.PenPosition).Take(PlacesCompared);
        return string.Join(' ', places);
    }

    string? FindUnpaidPrize()
    {
        if (OpenAction.Find(PlayerManager.WordGuessed) is { } open && open.Id != guess?.Id)
            (guess, spent) = (open, line.Spent);
        var wasShown = wasResultShown;
        wasResultShown = Shown("GuessResultPopup") != null;
        if (wasShown || !wasResultShown) return null;
        if (GameStateManager.Instance.CurrentState() is not GameStateGuessing) return null;
        // He may have spent it at the other computer.
        if (Shown("MultiDevicePlayPopup") != null) return null;
        var game = GameManager.Instance.GetGameFromCache(GameStateManager.Instance.CurrentGameId);
        var prize = RewardManager.Instance.CoinsToGrantForStreak(game?.Data.CurrentStreak ?? 1);
        var told = Scene.Current.Find("GuessResultPopup/Window/Box/CoinProgress/Prompt/Text")?.Get<TextGraphic>()?.Text;
        if (prize == 0 || told != Texts.T("Streak_Completed_Text_Prompt", prize)) return null;
        // A guess that was counted before he was cut off was also paid then, and is shown once more.
        if (guess == null || !line.HasTaken(guess.Id)) return null;
        // Whoever was cut off may have been in the shop before he is told.
        var won = PlayerManager.Instance.Coins + line.Spent - spent - guess.Before.Coins.Count;
        return won < prize ? $"The screen tells of {prize} coins, and {won} have come." : null;
    }

    /// <summary>
    /// By the guesses that are kept: he may leave in the frame in which it explodes. One that came too late for a guess
    /// explodes in the next, which has a count of its own.
    /// </summary>
    static IEnumerable<(string Place, string Goods)> CountExplodedLetters() =>
        from game in Turns
        let isGuess = game.GameMode == GameMode.MODE_GUESSING
        select ($"{game.GameId} {game.Step}", $"{(isGuess ? ReadGuess(game).Count(IsExplosion) : 0)}");

    static List<GuessCommand> ReadGuess(GameBlob game)
    {
        var guess = new GuessParser();
        guess.SetData(BegunTurn.Find(game));
        guess.ReadCommands();
        return guess.GuessCommands;
    }

    static bool IsExplosion(GuessCommand command) =>
        command.Type is GuessCommandType.MoveTileLocked or GuessCommandType.SwapTilesLocked;

    static IEnumerable<(string Place, string Goods)> NameWords() =>
        from game in Turns
        let seat = game.Data.PlayerToMove
        let ofArtBook = WordOptions.ConvertArtBookWordOptionsDictToString(seat?.ArtBookWordOptions)
        select (game.GameId, $"{seat?.RegularWordOptions} {seat?.PaidWordOptions} {ofArtBook}");

    /// <summary>Something that the game hands over by itself, and by which one sees that it has.</summary>
    /// <param name="look">What there is of it in each game that goes on.</param>
    sealed class Sale(string action, Func<IEnumerable<(string Place, string Goods)>> look)
    {
        /// <summary>Since it was bought.</summary>
        readonly Dictionary<string, string> before = [];

        string? openId;
        long buyer;

        /// <summary>It counts as handed over, and no game that is still there has got anything.</summary>
        public string? FindLoss(Line line)
        {
            var id = OpenAction.Find(action)?.Id;
            // Another player has purchases of his own.
            var isClosed = openId != null && id != openId && buyer == LambdaService.PlayerId;
            var isLost = isClosed && line.HasTaken(openId!) && !look().Any(HasCome);
            if (id != openId) before.Clear();
            (openId, buyer) = (id, LambdaService.PlayerId);
            if (id != null)
                foreach (var (place, goods) in look()) before.TryAdd(place, goods);
            return isLost ? $"What was paid with {action} has not come." : null;
        }

        // A bomb may have completed the word, and the game has gone on since the last look.
        bool HasCome((string Place, string Goods) now) =>
            !before.TryGetValue(now.Place, out var goods) || goods != now.Goods;
    }
}
