namespace Pictaro.Turns;

/// <summary>The player's games: starts and continues them, and keeps them in step with the server.</summary>
public sealed partial class GameManager
{
    readonly Dictionary<string, GameBlob> gameCache = [];

    public static GameManager Instance => Game.Get<GameManager>();

    public IReadOnlyDictionary<string, GameBlob> GameCache => gameCache;

    /// <summary>How often a game was changed here. Whoever has drawn the games compares it when he is seen again.</summary>
    public int Changes { get; private set; }

    static GameListManager List => GameListManager.Instance;
    static Pid Me => new(LambdaService.PlayerId);

    /// <summary>None when the record is missing on the server or could not be loaded.</summary>
    public GameBlob? GetGameFromCache(string? gameId) =>
        gameId != null && gameCache.TryGetValue(gameId, out var game) && game.StorageError == null && game.IsKnown
            ? game
            : null;

    /// <summary>The game comes from the server when it is not known yet, or when it is forced to.</summary>
    public async Task<GameBlob> LoadGame(long creator, string gameId, bool force)
    {
        if (!force && GetGameFromCache(gameId) is { } known) return known;
        var loaded = await BlobManager.LoadGameBlob(new(creator), gameId, create: false);
        if (!loaded.HasError) gameCache[gameId] = loaded;
        return loaded;
    }

    /// <summary>Games last, but for those that wait for somebody to take them.</summary>
    public async Task<Outcome> SaveGame(GameBlob game)
    {
        if (game.Data.GameType != GameType.UNASSIGNED) game.Ttl = null;
        gameCache[game.GameId] = game;
        Changes++;
        var outcome = await BlobManager.SaveGameBlob(game);
        // Whoever finds the game in the cache is to know that it has ended.
        if (outcome.DoesNotExist) game.LastLoad = outcome;
        if (!outcome.HasError) List.NotePaidWords(game);
        return outcome;
    }

    /// <summary>
    /// Saves a step that the player was to take; it may be called again until it has no error. A conflict with
    /// a nudge, or with an earlier try that has landed, is saved over. A game that has moved on is adopted instead.
    /// </summary>
    public async Task<Outcome> SaveTurn(GameBlob game)
    {
        var version = game.Cas;
        var outcome = await SaveGame(game);
        return outcome.IsConflict ? await SaveOver(game, version) : outcome;
    }

    /// <summary>
    /// The same after a save that has failed, or of which nobody knows: the stored game tells what has become of it.
    /// </summary>
    /// <param name="version">The one that it was to replace.</param>
    public async Task<Outcome> SaveOver(GameBlob game, Cas? version)
    {
        var stored = await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false);
        if (stored.HasError) return stored.LastLoad;
        // Another save of this game has met the same conflict and has gone on: what was loaded may be older.
        if (game.Cas != version) return await SaveTurn(game);
        // Whoever waits has only nudged, and does so anew: he knows nothing of the words that the other one has bought.
        var hasOnlyNudged = IsOpponentsTurn(game) && game.Step == stored.Step;
        if (hasOnlyNudged || !game.IsNewerThan(stored))
        {
            Adopt(game, stored);
            return new();
        }
        CopyConcurrentGameBlobUpdateParams(game, stored);
        if (game.Step == stored.Step) game.Data.AddBombedPlaces(stored.Data.GetBombedPlaces());
        if (!game.IsPlayerTurn && stored.IsPlayerTurn)
        {
            // A nudge for the turn that ends here must not keep the player from nudging in the next.
            game.Data.LastNudgeTime = 0;
            if (stored.Data.CurrentWord != game.Data.CurrentWord)
                WordManager.Instance.MakeUpForWords(stored, game.Data.CurrentWord);
        }
        if (game.ToStringData() != stored.ToStringData()) return await SaveGame(game);
        // It has landed, and only the answer was lost.
        Adopt(game, stored);
        return new();
    }

    internal void Adopt(GameBlob game, GameBlob stored)
    {
        game.Adopt(stored);
        List.NotePaidWords(game);
    }

    /// <summary>
    /// The player has gone on from steps that the server had not taken in time. His opponent still waits for them.
    /// </summary>
    public void StoreOpenSteps()
    {
        foreach (var game in Games.Where(game => game.IsStepOpen).ToArray())
            StoreOpenStep(game).LogIfAnyErrors(Log<GameManager>.Instance, "StoreOpenSteps");
    }

    async Task StoreOpenStep(GameBlob game)
    {
        // Whoever is in the game may be about to take the step again.
        var isOnScreen = GameStateManager.Instance.CurrentGameId == game.GameId;
        var outcome = isOnScreen ? new() : await SaveTurn(game);
        if (isOnScreen || outcome.MayYetLand) NetworkManager.Instance.TryLater(StoreOpenSteps);
        else if (outcome.DoesNotExist) await List.DeleteGame(game.GameId, isGameAlreadyDeleted: true);
        // It may have been the last one, for an opponent who has left.
        else if (!outcome.HasError && game.Data.GameType == GameType.REGULAR && !await TurnSteps.IsDeleted(game))
            TellOpponent(game);
    }

    /// <summary>
    /// Takes over from the stored game what the other player may change at any time, and its version.
    /// </summary>
    public static void CopyConcurrentGameBlobUpdateParams(GameBlob? game, GameBlob? stored)
    {
        if (game == null || stored == null || game.GameId != stored.GameId) return;
        game.Data.LastNudgeTime = stored.Data.LastNudgeTime;
        foreach (var (seat, storedSeat) in game.Data.Players.Zip(stored.Data.Players))
            seat.NudgeStatus = storedSeat.NudgeStatus;
        game.Cas = stored.Cas;
    }

    /// <summary>Somebody else has taken the game.</summary>
    public void RemoveAssignedGameFromCache(GameBlob game)
    {
        game.Data.GameType = GameType.UNASSIGNED;
        gameCache.Remove(game.GameId);
    }

    internal void RemoveFromCache(string gameId) => gameCache.Remove(gameId);
}
