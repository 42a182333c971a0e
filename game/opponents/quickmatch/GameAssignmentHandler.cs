namespace Pictaro.Opponents;

/// <summary>
/// Claims games of a pool for the player. Of several who try at once, the server lets only the first one save a game.
/// To make it one like any other is an errand.
/// </summary>
public sealed class GameAssignmentHandler
{
    /// <summary>With these the lines of a hand-over begin: right after the claim, and later.</summary>
    const string Claimed = "1-4 ", Resumed = "Follow up: ";

    /// <summary>By game; each ends when it is known whose the game is.</summary>
    readonly Dictionary<string, Task> claims = [];

    public GameAssignmentHandler() => Errands.Handle(ErrandKind.TakeGame, HandOver);

    public static GameAssignmentHandler Instance => Game.Get<GameAssignmentHandler>();

    static ErrandManager Errands => ErrandManager.Instance;
    static long Me => LambdaService.PlayerId;

    /// <summary>True when the game is the player's, and in his list.</summary>
    public async Task<bool> AssignCurrentPlayerToGame(
        string gameId, PlayerProfileDocument opponentDoc, GameSource gameSource)
    {
        if (!gameId.StartsWith(GameListEntry.GamePrefix, StringComparison.Ordinal)) return false;
        var decision = new TaskCompletionSource();
        claims[gameId] = decision.Task;
        try
        {
            // Without an answer the save may have landed all the same, which the next try finds out.
            var isClaimed = await NetworkManager.Instance.AskUntilAnswered(
                () => Claim(gameId, opponentDoc, gameSource), isMine => isMine != null);
            if (isClaimed == true) List(new(gameId, opponentDoc.PlayerID, gameSource, Claimed));
            else GameManager.Instance.RemoveFromCache(gameId);
            return isClaimed == true;
        }
        finally
        {
            claims.Remove(gameId);
            decision.SetResult();
        }
    }

    /// <summary>At every start: earlier versions have kept what was left to do in the player's record.</summary>
    public static void FollowUpOnAssignedGames()
    {
        var player = PlayerManager.Instance;
        if (player.GetGamesToFollowUp() is not { Count: > 0 } games) return;
        foreach (var (gameId, opponentId, _) in games) Errands.Add(new(ErrandKind.TakeGame, opponentId, gameId));
        player.ClearFollowUpGameParamsList();
    }

    /// <summary>Null when the server has not said whose the game is.</summary>
    async Task<bool?> Claim(string gameId, PlayerProfileDocument drawer, GameSource source)
    {
        Log(source, "1-2 starting assignment process");
        var game = await GameManager.Instance.LoadGame(drawer.PlayerID, gameId, force: true);
        Log(source, "1-2.5 loaded " + gameId);
        if (game.HasError)
        {
            Log(source, game.DoesNotExist
                ? $"1-3 clone {gameId} has expired or doesn't exist"
                : "1-4 clone game load failed");
            return game.StorageError == null ? null : false;
        }
        if (IsMine(game)) return true;
        if (game.Data is not { GameType: GameType.UNASSIGNED, Players: [_, { PlayerId: 0 }] })
        {
            Log(source, $"1-4 clone {gameId} is no longer unassigned");
            await Withdraw(gameId, drawer, source);
            Log(source, $"1-4 clone {gameId} removed from game pool");
            return false;
        }

        // Written down first: a seat of which its holder does not know would be lost to everybody.
        var errand = new Errand(ErrandKind.TakeGame, drawer.PlayerID, gameId);
        if (!Errands.IsOpen(errand)) _ = Errands.Add(errand);
        await Engine.Prefs.SaveAndWait();
        game.Data.GameType = GameType.REGULAR;
        game.Data.GameSource = source;
        game.Data.IsDxAutoStartReserved = source == GameSource.DX_AUTOSTART;
        game.Data.Players[1].PlayerId = Me;
        var outcome = await GameManager.Instance.SaveGame(game);
        if (!outcome.HasError) return true;
        var reason = outcome.IsConflict ? "CAS mismatch" : "some internal issues";
        Log(source, $"1-4 clone {gameId} can't be updated because of {reason}");
        GameManager.Instance.RemoveAssignedGameFromCache(game);
        return outcome.IsUnanswered ? null : false;
    }

    static bool IsMine(GameBlob game) =>
        game is { HasError: false, Data.GameType: GameType.REGULAR } && game.Data.Players[1].PlayerId == Me;

    /// <summary>
    /// What the new owner of a game still has to do. Whether he has become that is only known here when the program has
    /// ended during the claim.
    /// </summary>
    async Task<ErrandResult> HandOver(Errand errand)
    {
        var (_, drawerId, gameId) = errand;
        var isResumed = !claims.TryGetValue(gameId, out var claim);
        if (claim != null) await claim;
        if (Errands.IsOpen(errand with { Kind = ErrandKind.EndGame })) return ErrandResult.Done;
        var game = await BlobManager.LoadGameBlob(new(drawerId), gameId, create: false);
        if (game.LastLoad.MayYetLand) return ErrandResult.MayYetLand;
        if (!IsMine(game)) return ErrandResult.Done;

        var taken = new TakenGame(gameId, drawerId, game.Data.GameSource, isResumed ? Resumed : Claimed);
        taken.Log($"game blob - {gameId} saved again with TTL : 0");
        var steps = await TaskUtil.WhenAll(KeepDrawing(taken), TellInbox(taken), SaveList(taken), LeavePool(taken));
        if (steps.Any(outcome => outcome.MayYetLand))
        {
            taken.Log("Unassigned game assignment failed due to some issue");
            return ErrandResult.MayYetLand;
        }
        // A drawer who is there sees at once who has taken his game.
        var told = await ConversationManager.Instance.Tell(
            gameId, [new(Me), new(drawerId)], MessageType.ReloadSelfFinderDoc);
        if (told == ErrandResult.MayYetLand) return told;
        GameManager.TellOpponent(gameId, drawerId);
        taken.Log("Unassigned game assignment complete - " + gameId);
        if (isResumed) await GameManager.Instance.LoadGame(drawerId, gameId, force: false);
        // Nobody may have known the drawer until now, and without a name there is no card.
        GameManager.Instance.RefreshGamesUI();
        return ErrandResult.Done;
    }

    /// <summary>The drawing was to vanish with the offer.</summary>
    static async Task<Outcome> KeepDrawing(TakenGame taken)
    {
        var key = new GameListEntry { UniqueID = taken.UniqueId }.DrawingKey;
        var drawing = await BlobManager.LoadDrawingBlob(new(taken.DrawerId), key, create: false);
        var result = drawing.HasError ? "Error retrieving drawing blob" : "Drawing blob fetched successfully";
        taken.Log($"{result} : {key}");
        if (drawing.HasError) return drawing.LastLoad;
        drawing.Ttl = null;
        var saved = await BlobManager.SaveDrawingBlob(drawing);
        if (saved.HasError)
        {
            taken.Log("Error saving TTL-updated drawing blob : " + key);
            return saved;
        }
        GameManager.Instance.RaiseDrawingBlobSaveDrawingScreenConflict(key, drawing);
        taken.Log("Drawing blob TTL updated successfully to : 0");
        return saved;
    }

    static Task<Outcome> TellInbox(TakenGame taken) =>
        InboxManager.Send(taken.DrawerId, InboxCommandType.UpdateAndReassignGame, taken.UniqueId);

    static async Task<Outcome> SaveList(TakenGame taken)
    {
        List(taken);
        var saved = await GameListManager.Instance.SaveBlob();
        if (!saved.HasError) taken.Log("Game saved in game list - " + taken.GameId);
        return saved;
    }

    static void List(TakenGame taken) =>
        GameListManager.Instance.AddGame(taken.DrawerId, Me, taken.UniqueId, updateIfExists: false);

    /// <summary>With the drawer's latest document, which his card at home needs as well.</summary>
    static async Task<Outcome> LeavePool(TakenGame taken)
    {
        var loaded = await FinderManager.Instance.LoadPlayerDocument(taken.DrawerId, getUpdatedDoc: true);
        var drawer = loaded.SuccessOrDefault();
        taken.Log("recent finder doc loaded for " + drawer?.PlayerName);
        return drawer == null || await Withdraw(taken.GameId, drawer, taken.Source) ? new() : new(null, 0);
    }

    static async Task<bool> Withdraw(string gameId, PlayerProfileDocument drawer, GameSource source) =>
        GamePool.Of(source) is not { } pool || await pool.Withdraw(drawer, gameId, LoggerOf(source), source);

    static void Log(GameSource source, string message) => LoggerOf(source)?.Log(source.ToString(), message);

    static ITagLogger? LoggerOf(GameSource source) => source switch
    {
        GameSource.SEARCH => null,
        GameSource.QUICKMATCH => QuickMatchManager.Instance,
        _ => AutoStartManager.Instance,
    };

    /// <param name="Step">With this its lines in the log begin.</param>
    readonly record struct TakenGame(string GameId, long DrawerId, GameSource Source, string Step)
    {
        public string UniqueId => GameId[GameListEntry.GamePrefix.Length..];

        public void Log(string message) => GameAssignmentHandler.Log(Source, Step + message);
    }
}
