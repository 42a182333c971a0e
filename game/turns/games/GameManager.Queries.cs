namespace Pictaro.Turns;

public sealed partial class GameManager
{
    /// <summary>
    /// Games that are missing on the server have no players to show. One that was ended in the middle of a turn is off
    /// the list, though a late save may have brought it back into the cache. One that gives way to another is not shown
    /// either, however long it takes to end it.
    /// </summary>
    IEnumerable<GameBlob> Games => gameCache.Values.Where(game =>
        game.IsKnown && List.IsGameExists(game.GameId) && GameInPlaceOf(game) == null);

    /// <summary>
    /// Those with this opponent. The list knows them, so that a row for each friend is no search through all games.
    /// </summary>
    IEnumerable<GameBlob> GamesWith(long opponentId) => List.GetGameIdsWithPlayer(opponentId)
        .Select(gameId => gameCache.GetValueOrDefault(gameId)).OfType<GameBlob>()
        .Where(game => game.IsKnown && game.OpponentId == opponentId);

    /// <summary>
    /// People before bots and the latest first, as all lists here. Also those in which the first drawing is still to be
    /// sent.
    /// </summary>
    public IEnumerable<GameBlob> GetYourTurnGames() => Games
        .Where(game => game.IsPlayerTurn)
        .Where(game => game.Data is { GameType: not GameType.UNASSIGNED, IsDxAutoStartReserved: false })
        .OrderBy(IsWithBot).ThenByDescending(LastMove);

    public IEnumerable<GameBlob> GetTheirTurnGames() =>
        Games.Where(IsOpponentsTurn).OrderBy(IsWithBot).ThenByDescending(LastMove);

    /// <summary>What the player has to do now, or in a moment: a bot always answers soon.</summary>
    public int GetNumberOfGamesToPlay() =>
        GetYourTurnGames().Union(GetTheirTurnGames().Where(IsWithBot)).Count();

    /// <summary>For the home screen. A game that its other player has just ended is left out.</summary>
    public (List<GameBlob> Yours, List<GameBlob> Theirs) GetYoursAndTheirTurn() =>
        ([.. GetYourTurnGames().Where(game => game.GameId != deletedGameId)], [.. GetTheirTurnGames()]);

    public bool HasOpponentTurn(long opponentId) => GetGameIdWithOpponent(opponentId) != null;

    /// <summary>A game in which this opponent is to go on.</summary>
    public string? GetGameIdWithOpponent(long opponentId) =>
        GamesWith(opponentId).FirstOrDefault(IsOpponentsTurn)?.GameId;

    public IEnumerable<GameBlob> GetBotGames() =>
        Games.Where(IsWithBot).OrderByDescending(LastMove);

    /// <summary>
    /// He has drawn for the player, who has not answered yet, or with a drawing has not even guessed. Of somebody
    /// suspended nothing is known here, and his game has no card.
    /// </summary>
    public bool IsAwaitedBy(long opponentId, bool withDrawing = false) =>
        FriendManager.Instance.GetFacebookFriendCachedName(opponentId) != null
        && GetYourTurnGames().Any(game => game.OpponentId == opponentId && !game.IsUnsent
            && !(withDrawing && game.GameMode == GameMode.MODE_WORD_SELECTION));

    /// <summary>The game is there, and begins with the player's guess.</summary>
    public bool IsUntouched(string gameId) => GetGameFromCache(gameId) is
        { IsPlayerTurn: true, GameMode: not GameMode.MODE_WORD_SELECTION, Data.CurrentStreak: 1 };

    /// <summary>Games that were started for the player, who has not played in them yet.</summary>
    public int NumUnInitiatedTurnsAutoStartGames => Games.Count(game =>
        game.Data is { GameSource: GameSource.TURNS_AUTOSTART, CurrentStreak: 1 }
        && (game.GameMode is GameMode.MODE_GUESSING or GameMode.MODE_PLAYBACK
            || game is { GameMode: GameMode.MODE_WORD_SELECTION, Data.CurrentWord: "" }));

    /// <summary>
    /// As many as count towards the most that a player may have. Others must not be able to fill his table: games with
    /// the same opponent take one place, and an invitation takes none.
    /// </summary>
    public int GetNumberOfTotalGames() => Games
        .Where(game => game.Data is
            { GameType: not (GameType.UNASSIGNED or GameType.REGULAR_UNSENT), IsDxAutoStartReserved: false })
        .Where(game => (game.Data.CurrentWord != "" || game.IsPlayerTurn) && !IsInvitation(game))
        .DistinctBy(game => game.OpponentId).Count();

    /// <summary>Somebody else has begun it, and the player has not played in it yet.</summary>
    static bool IsInvitation(GameBlob game) =>
        List.GetGameListEntry(game.GameId) is { HasPlayed: false } entry && entry.Creator != Me.Value;

    public static int GetOverallLongestStreak() => PlayerManager.Instance.OverallLongestStreak;

    /// <summary>0 without a game.</summary>
    public int GetLongestStreakWithPlayer(long playerId) =>
        GamesWith(playerId).Select(game => Math.Max(1, game.Data.LongestStreak)).DefaultIfEmpty(0).Max();

    /// <summary>The longest that is running, as far as the player knows; 0 without a game.</summary>
    public int GetKnownStreakWithPlayer(long playerId) =>
        GamesWith(playerId).Select(game => game.KnownStreak).DefaultIfEmpty(0).Max();

    /// <summary>When one of the two has played last with the other; 0 without a game.</summary>
    public long GetLastMoveWithPlayer(long playerId) => GamesWith(playerId).Select(LastMove).DefaultIfEmpty(0).Max();

    /// <summary>What the player has to do next with somebody: "draw" or "guess".</summary>
    public async Task<string> DrawOrGuessForStats(long playerId)
    {
        if (playerId < 1 || List.GetGameIdWithPlayer(playerId) is not { } gameId) return "draw";
        var game = await LoadGame(List.GetGameListEntry(gameId)!.Creator, gameId, force: false);
        return game.HasError || game.GameMode == GameMode.MODE_WORD_SELECTION ? "draw" : "guess";
    }

    public static void IncrementGameBlobCorrectGuess(GameBlob game) => OwnSeat(game).CorrectNumGuessKey++;
    public static void IncrementGameBlobWrongGuess(GameBlob game) => OwnSeat(game).WrongNumGuessKey++;

    /// <summary>Whenever the player has drawn or guessed. True the first time in this game.</summary>
    public static bool TakePart(GameBlob game)
    {
        var seat = OwnSeat(game);
        var isFirst = seat is { HasPlayed: false, NumGuesses: 0 };
        seat.HasPlayed = true;
        List.TakePart(game.GameId);
        return isFirst;
    }

    internal static PlayerGameData OwnSeat(GameBlob game) =>
        game.Data.Players[game.Data.Players[0].PlayerId == Me.Value ? 0 : 1];

    static bool IsOpponentsTurn(GameBlob game) =>
        game is { IsPlayerTurn: false, Data.GameType: not (GameType.UNASSIGNED or GameType.REGULAR_UNSENT) };
    static bool IsWithBot(GameBlob game) => game.Data.GameType == GameType.BOT;
    static long LastMove(GameBlob game) => game.Data.LastMoveTime;
}
