namespace Pictaro.Backend.Actions;

/// <summary>
/// The server's own account of a game, since its record is written by the players. A step is paid only where it
/// follows from the steps accepted before. One that a restarted game takes again is told apart from one out of turn.
/// </summary>
/// <param name="Watcher">Whose drawing has been guessed at, and who may see that.</param>
/// <param name="IsNextPaid">The next drawing was paid for in a game that gave way to this one.</param>
sealed record Turns(Turns.Move Last, long By, int Streak, long Watcher, bool HasWatched, bool IsNextPaid)
{
    public enum Move { None, Drawing, Guess, GiveUp }

    static readonly Turns Fresh = new(Move.None, 0, 1, 0, false, false);

    bool IsFirstDrawing => Last == Move.Drawing && Watcher == 0;

    /// <summary>False when this drawing has been paid for already.</summary>
    public static bool Draw(PlayerAction action)
    {
        var (game, turns, isBot) = Read(action);
        var me = action.Player;
        if (turns.Last == Move.Drawing && turns.By == me)
            throw new DuplicateAction();
        Require(action, game, turns.Last == Move.None ? me == game.Creator : turns.By == me);
        action.Catalogue.Quest.CountTurn(action, isGuess: false);
        var isToPay = !turns.IsNextPaid;
        turns = turns with { Last = Move.Drawing, By = me, IsNextPaid = false };
        // Nobody can prove a bot's guess, so each drawing counts as guessed.
        Write(action.Db, game, isBot ? turns.Guessed(game, watcher: me) : turns);
        return isToPay;
    }

    /// <summary>
    /// Gives the streak that a solved one is paid for. Whoever gives up, and is cut off before he is told the word, can
    /// still solve it.
    /// </summary>
    public static int Guess(PlayerAction action, bool isSolved)
    {
        var (game, turns, isBot) = Read(action);
        var me = action.Player;
        var hasGivenUp = turns.Last == Move.GiveUp && turns.By == me;
        if (turns.Last == Move.Guess && turns.By == me || hasGivenUp && !isSolved)
            throw new DuplicateAction();
        Require(action, game, isBot || hasGivenUp || turns.Last == Move.Drawing && turns.By != me);
        if (!hasGivenUp)
        {
            action.Catalogue.Quest.CountTurn(action, isGuess: true);
            turns = turns.Guessed(game, watcher: game.Other(me));
        }
        turns = turns with { Last = isSolved ? Move.Guess : Move.GiveUp, By = me };
        Write(action.Db, game, turns);
        return Paid(action, turns.Streak, isBot);
    }

    /// <summary>Gives the streak that is paid for. Whoever quits at the result sees the same playback again.</summary>
    public static int Watch(PlayerAction action)
    {
        var (game, turns, isBot) = Read(action);
        if (turns.Watcher == action.Player && turns.HasWatched)
            throw new DuplicateAction();
        Require(action, game, turns.Watcher == action.Player);
        Write(action.Db, game, turns with { HasWatched = true });
        return Paid(action, Math.Min(turns.Streak, game.Streak), isBot);
    }

    /// <summary>A copy of a drawing that was sent in another game waits for anybody to guess it.</summary>
    public static void Copied(Connection db, Game game) =>
        Write(db, game, Fresh with { Last = Move.Drawing, By = game.Creator });

    /// <summary>What a game can have come to. Of copies there are only those of first drawings.</summary>
    public static int LongestStreak(Connection db, Game game) => (Find(db, game.Id) ?? Fresh).Streak;

    /// <summary>Nobody has guessed at its first drawing.</summary>
    public static bool IsUnanswered(Connection db, Game game) => Find(db, game.Id) is { IsFirstDrawing: true };

    /// <summary>The other player is to guess what he has drawn.</summary>
    public static bool WasDrawnBy(Connection db, Game game, long player) =>
        Find(db, game.Id) is { Last: Move.Drawing } turns && turns.By == player;

    /// <summary>He is to draw for the other player.</summary>
    public static bool WasGuessedBy(Connection db, Game game, long player) =>
        Find(db, game.Id) is { Last: Move.Guess or Move.GiveUp } turns && turns.By == player;

    /// <summary>
    /// Two who have begun with each other at once go on with one of the games, and its second player sends there what
    /// he has drawn in his own.
    /// </summary>
    public static void GiveWay(Connection db, Game ended)
    {
        if (Find(db, ended.Id) is not { IsFirstDrawing: true }) return;
        foreach (var game in Game.AllBegun(db, ended.Other(ended.Creator), ended.Creator))
            if (Find(db, game.Id) is { IsFirstDrawing: true } turns)
                Write(db, game, turns with { IsNextPaid = true });
    }

    /// <summary>
    /// A streak grows by one a guess at most. Only the record ends it: a guess that was given up, cut off and made
    /// again may have been solved after all.
    /// </summary>
    Turns Guessed(Game game, long watcher) =>
        this with { Streak = Math.Min(Streak, game.Streak) + 1, Watcher = watcher, HasWatched = false };

    /// <summary>A bot falls silent above its limit, which leaves the player two more steps.</summary>
    static int Paid(PlayerAction action, int streak, bool isBot) =>
        isBot && streak - 2 > action.Catalogue.Streaks.BotLimit ? 0 : streak;

    static void Require(PlayerAction action, Game game, bool follows)
    {
        if (game.ToMove != action.Player || game.First == game.Second)
            throw new InvalidAction("It is not the player's turn.");
        if (!follows)
            throw new InvalidAction("The step before this one is missing.");
    }

    static (Game Game, Turns Turns, bool IsBot) Read(PlayerAction action)
    {
        var game = action.Game();
        var turns = Find(action.Db, game.Id) ?? Fresh;
        var other = game.Other(action.Player);
        return (game, turns, game.IsWithBot && other != 0 && !Accounts.Exists(action.Db, other));
    }

    static Turns? Find(Connection db, string game) => db.First(
        "SELECT last, player, streak, watcher, watched, next_paid FROM turns WHERE game = $1",
        row => new Turns((Move)row.GetInt32(0), row.GetInt64(1), row.GetInt32(2), row.GetInt64(3), row.GetBoolean(4),
            row.GetBoolean(5)),
        game);

    static void Write(Connection db, Game game, Turns turns) => db.Run(
        "INSERT OR REPLACE INTO turns VALUES ($1, $2, $3, $4, $5, $6, $7)",
        game.Id, (int)turns.Last, turns.By, turns.Streak, turns.Watcher, turns.HasWatched, turns.IsNextPaid);
}
