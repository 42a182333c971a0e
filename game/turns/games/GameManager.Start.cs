using System.Globalization;

namespace Pictaro.Turns;

public sealed partial class GameManager
{
    /// <summary>From here on a game that waits in a pool is stored for good.</summary>
    const int LongestTimeToLive = 30 * 86400;

    /// <summary>Seconds for which a new game waits to be stored before it is played.</summary>
    const float PatienceWithStart = 1;

    /// <summary>
    /// Goes on with the player's game with somebody, or begins one if that is wanted. Home, and nothing, when one has
    /// blocked the other.
    /// </summary>
    public async Task<ActiveGameInfo?> StartGame(
        long playerId, bool createNewGame, GameType gameType, GameSource gameSource, Action? beforeStart = null)
    {
        if (FriendManager.Instance.IsFriendBlocked(playerId))
        {
            GameStateManager.Home(checkForPopups: true);
            return null;
        }
        beforeStart?.Invoke();
        if (List.GetGameIdWithPlayer(playerId) is { } gameId)
        {
            AutoStartManager.Instance.BringUp(gameId);
            var info = await StartGame(gameId);
            // Both may have begun at once, and only its record tells that the other one has drawn nothing yet.
            if (!createNewGame || List.IsGameExists(playerId)) return info;
        }
        return createNewGame ? await CreateGame(playerId, gameType, gameSource) : new();
    }

    /// <summary>
    /// Goes on with a listed game. A game that is not listed any more is begun anew with the same opponent.
    /// </summary>
    public async Task<ActiveGameInfo?> LoadGame(string gameId, long opponentId, bool loadSubBlobs) =>
        List.IsGameExists(gameId)
            ? await StartGame(gameId, loadSubBlobs)
            : await StartGame(opponentId, createNewGame: true, GameType.REGULAR, GameSource.SEARCH);

    /// <summary>
    /// Loads a listed game, with the drawings and guesses that the player needs in this turn. Nothing when it is over.
    /// </summary>
    public async Task<ActiveGameInfo> StartGame(string gameId, bool loadSubBlobs = true)
    {
        if (List.GetGameListEntry(gameId) is not { } entry) return new();
        var info = new ActiveGameInfo { GameListEntry = entry };
        if (loadSubBlobs) await LoadTurn(info);
        else info.GameBlob = await LoadGame(entry.Creator, gameId, force: false);
        return info;
    }

    /// <summary>Loads what is not there yet, or did not arrive the last time.</summary>
    async Task LoadTurn(ActiveGameInfo info)
    {
        var entry = info.GameListEntry!;
        info.GameBlob = await LoadGame(entry.Creator, entry.GameID, force: false);
        if (info.GameBlob.HasError)
        {
            Log<GameManager>.Error("GameBlob NULL when trying to start game");
            return;
        }
        // An earlier version may have ended before it invited the opponent. Whoever is invited twice has the game once.
        if (info.GameBlob.Data.GameType == GameType.REGULAR_UNSENT && entry.Creator == Me.Value)
            _ = StoreNewGame(info.GameBlob);
        // Whatever is asked for comes into being, and the opponent's game would take it for a move.
        if (!info.IsPlayerTurn) return;
        var isBot = info.GameBlob.Data.GameType == GameType.BOT;
        if (info.GameMode == GameMode.MODE_WORD_SELECTION)
        {
            await TakeAlong(info.GameBlob);
            info.PlayerDrawingBlob = await LoadOwnDrawing(info);
        }
        if (info.GameMode == GameMode.MODE_PLAYBACK)
        {
            var drawing = LoadOwnDrawing(info);
            var guess = isBot
                ? null
                : Load(info.OpponentGuessBlob, OpponentOf(info), entry.GuessTrackKey, BlobManager.LoadGuessingBlob);
            info.PlayerDrawingBlob = await drawing;
            info.OpponentGuessBlob = guess == null ? null : await guess;
            // Whoever plays second has drawn nothing yet that could have been guessed.
            if (info.GameBlob.Data.GameType == GameType.REGULAR && info.OpponentGuessBlob is { DoesNotExist: true })
            {
                info.GameBlob.GameMode = GameMode.MODE_GUESSING;
                (info.PlayerDrawingBlob, info.OpponentGuessBlob) = (null, null);
            }
        }
        if (info.GameMode != GameMode.MODE_GUESSING) return;
        if (isBot) return;
        var opponentDrawing =
            Load(info.OpponentDrawingBlob, OpponentOf(info), entry.DrawingKey, BlobManager.LoadDrawingBlob);
        info.PlayerGuessBlob =
            await Load(info.PlayerGuessBlob, Me, entry.GuessTrackKey, BlobManager.LoadGuessingBlob, create: true);
        info.OpponentDrawingBlob = await opponentDrawing;
    }

    static Pid OpponentOf(ActiveGameInfo info) => new(info.GameBlob!.OpponentId);

    static Task<DrawingBlob> LoadOwnDrawing(ActiveGameInfo info) =>
        Load(info.PlayerDrawingBlob, Me, info.GameListEntry!.DrawingKey, BlobManager.LoadDrawingBlob, create: true);

    static Task<T> Load<T>(T? loaded, Pid owner, string key, Func<Pid, string, bool, Task<T>> load, bool create = false)
        where T : BaseBlob =>
        loaded is { StorageResponseErrorCode: null } ? Task.FromResult(loaded) : load(owner, key, create);

    /// <summary>
    /// Begins a game, and tells the opponent unless that is a bot or still to be found. Whoever has begun a game can
    /// play while it is being stored, however long the server takes.
    /// </summary>
    public async Task<ActiveGameInfo> CreateGame(long opponentId, GameType gameType, GameSource gameSource)
    {
        if (gameType == GameType.UNASSIGNED) opponentId = 0;
        var entry = List.AddGame(Me.Value, opponentId, Utils.RandomString(24), updateIfExists: false);
        var game = NewGame(entry, gameType, gameSource);
        CvTrackManager.Instance.LogMilestone("new_px_streak_start", opponentId.ToString(CultureInfo.InvariantCulture));
        await Task.WhenAny(StoreNewGame(game), DelayRoutineManager.Instance.Delay(PatienceWithStart));
        return new()
        {
            IsGameCreated = true,
            GameBlob = game,
            GameListEntry = entry,
            PlayerDrawingBlob = new(Me, entry.DrawingKey, create: true),
        };
    }

    /// <summary>
    /// Offers a drawing that has just been sent to anybody who looks for a game, as a game of its own with the second
    /// seat free. It vanishes after the time to live, in seconds.
    /// </summary>
    public async Task<ActiveGameInfo> CreateGameClone(
        GameBlob refGameBlob, DrawingBlob refDrawingBlob, int timeToLive, ITagLogger? tagLogger = null)
    {
        var entry = List.AddGame(Me.Value, 0, Utils.RandomString(24), updateIfExists: false);
        var game = NewGame(entry, GameType.UNASSIGNED, GameSource.SEARCH);
        game.Ttl = timeToLive < LongestTimeToLive ? timeToLive : null;
        game.Data.CurrentPlayer = TurnPlayer.PlayerTwo;
        game.Data.GameMode = refGameBlob.GameMode;
        game.Data.CurrentWord = refGameBlob.Data.CurrentWord;
        game.Data.WordLanguage = refGameBlob.Data.WordLanguage;
        var drawing = new DrawingBlob(Me, entry.DrawingKey, create: true) { Ttl = game.Ttl };
        drawing.Data.MergeFrom(refDrawingBlob.Data.DrawingData ?? []);
        var outcomes = await TaskUtil.WhenAll(SaveGame(game), List.SaveBlob(), BlobManager.SaveDrawingBlob(drawing));
        Tell(outcomes[0].HasError
            ? $"0-0 Clone game save returned with error {outcomes[0].StorageError}"
            : $"0-0 Clone game : {game.GameId} saved with TTL : {game.Ttl}");
        Tell(outcomes[2].HasError
            ? $"0-0 Clone game drawing blob save returned with error {outcomes[2].StorageError}"
            : $"0-0 Clone game drawing blob : {drawing.BlobId} saved with TTL : {drawing.Ttl}");
        Tell("0-0 Clone game created : " + game.GameId);
        return new()
        {
            GameBlob = game,
            GameListEntry = entry,
            PlayerDrawingBlob = drawing,
            IsGameBlobSaveError = outcomes[0].HasError || outcomes[2].HasError,
        };

        void Tell(string message) => tagLogger?.Log(nameof(GameSource.QUICKMATCH), message);
    }

    /// <summary>
    /// A new game of the player, who has the first seat and the first turn. Until the first drawing is sent, a game
    /// with a person bears a mark.
    /// </summary>
    GameBlob NewGame(GameListEntry entry, GameType type, GameSource source)
    {
        var now = PXTimeUtil.SystemTimeInSeconds;
        var data = new GameData(entry.GameID)
        {
            CreationTime = now,
            LastMoveTime = now,
            Creator = entry.Creator,
            CurrentPlayer = TurnPlayer.PlayerOne,
            CurrentWord = "",
            GameMode = GameMode.MODE_WORD_SELECTION,
            GameType = type == GameType.REGULAR ? GameType.REGULAR_UNSENT : type,
            GameSource = source,
            IsDxAutoStartReserved = source == GameSource.DX_AUTOSTART,
            Players = [Seat(entry.Creator), Seat(entry.OpponentID)],
        };
        Changes++;
        return gameCache[entry.GameID] = new(data, Me, entry.GameID, create: true);

        PlayerGameData Seat(long player) =>
            new() { PlayerId = player, DrawingKey = entry.DrawingKey, GuessTrackKey = entry.GuessTrackKey };
    }
}
