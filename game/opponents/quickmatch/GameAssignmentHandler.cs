namespace Pictaro.Opponents;

/// <summary>
/// Claims a game of a pool for the player. Of several who try at once, the server lets only the first one save it. The
/// winner then makes it a game like any other. Until that is done it stands in his record, so that a start can go on
/// where the program ended.
/// </summary>
public sealed class GameAssignmentHandler(string gameId, GameSource gameSource, ITagLogger? tagLogger)
{
    /// <summary>Seconds for which a connection that is back may settle.</summary>
    const float Pause = 2;

    /// <summary>With these the lines of a hand-over begin: right after the claim, and at a later start.</summary>
    const string Claimed = "1-4 ", Resumed = "Follow up: ";

    /// <summary>How far a claim has come. The numbers are stored.</summary>
    public enum State
    {
        NOT_STARTED,
        STARTED,
        GAMEBLOB_SAVED,
        DRAWINGBLOB_SAVED,
        INBOX_COMMAND_SENT,
        RECENT_FINDER_DOC_LOADED,
        GAME_LIST_SAVED,
        ALL_DONE,
    }

    static long Me => LambdaService.PlayerId;

    string UniqueId => gameId[GameListEntry.GamePrefix.Length..];

    /// <summary>True when the game is the player's, and in his list. It is taken out of its pool then.</summary>
    public async Task<bool> AssignCurrentPlayerToGame(PlayerProfileDocument opponentDoc, bool forceLoad = false)
    {
        if (!gameId.StartsWith(GameListEntry.GamePrefix, StringComparison.Ordinal)) return false;
        var drawerId = opponentDoc.PlayerID;
        var isClaimed = await Claim(opponentDoc, forceLoad);
        while (isClaimed == null && await MayRetry(State.STARTED))
            isClaimed = await Claim(opponentDoc, forceLoad: true);
        // Without an answer the save may have landed all the same.
        if (isClaimed == null && IsMine(await GameManager.Instance.LoadGame(drawerId, gameId, force: true)))
            isClaimed = true;
        if (isClaimed != true)
        {
            GameManager.Instance.RemoveFromCache(gameId);
            if (isClaimed == false) PlayerManager.Instance.RemoveFollowUpGameParamsList(gameId);
            return false;
        }
        await HandOver(drawerId, State.GAMEBLOB_SAVED, Claimed);
        _ = Announce(opponentDoc).LogIfAnyErrors(Log<GameAssignmentHandler>.Instance, "AssignCurrentPlayerToGame");
        return true;
    }

    /// <summary>At every start: finishes the claims during which the program has ended.</summary>
    public static void FollowUpOnAssignedGames()
    {
        foreach (var (gameId, opponentId, state) in PlayerManager.Instance.GetGamesToFollowUp().ToArray())
            FollowUp(gameId, opponentId, (State)state)
                .LogIfAnyErrors(Log<GameAssignmentHandler>.Instance, "FollowUpOnAssignedGames");
    }

    static async Task FollowUp(string gameId, long opponentId, State state)
    {
        var game = await GameManager.Instance.LoadGame(opponentId, gameId, force: true);
        if (game is { HasError: true, DoesNotExist: false }) return;
        if (!IsMine(game))
        {
            GameManager.Instance.RemoveFromCache(gameId);
            PlayerManager.Instance.RemoveFollowUpGameParamsList(gameId);
            return;
        }
        var source = game.Data.GameSource;
        await new GameAssignmentHandler(gameId, source, LoggerOf(source)).Resume(opponentId, state);
    }

    static ITagLogger? LoggerOf(GameSource source) => source switch
    {
        GameSource.SEARCH => null,
        GameSource.QUICKMATCH => QuickMatchManager.Instance,
        _ => AutoStartManager.Instance,
    };

    async Task Resume(long opponentId, State state)
    {
        Log("Follow up: Retrying pending ops, current state : " + state);
        var isDone = await HandOver(opponentId, state, Resumed);
        Log($"Follow up: 0-0 follow up {(isDone ? "succeeded" : "failed for some reason")}, for {gameId}");
        GameManager.Instance.RefreshGamesUI(0, GameStateManager.Instance.CurrentState());
        if (FinderManager.Instance.GetPlayerDetails(opponentId) is not { } drawer) return;
        Log("Follow up: 0-0 finder doc loaded for " + drawer.PlayerName);
        Log("Follow up: 0-0 removing game from game pool");
        await Announce(drawer);
    }

    /// <summary>Null when the server has not said whose the game is.</summary>
    async Task<bool?> Claim(PlayerProfileDocument drawer, bool forceLoad)
    {
        Log("1-2 starting assignment process");
        var game = await GameManager.Instance.LoadGame(drawer.PlayerID, gameId, forceLoad);
        Log("1-2.5 loaded " + gameId);
        if (game.HasError)
        {
            Log(game.DoesNotExist ? $"1-3 clone {gameId} has expired or doesn't exist" : "1-4 clone game load failed");
            return game.StorageError == null ? null : false;
        }
        if (IsMine(game)) return true;
        if (game.Data is not { GameType: GameType.UNASSIGNED, Players: [_, { PlayerId: 0 }] })
        {
            Log($"1-4 clone {gameId} is no longer unassigned");
            await Withdraw(drawer);
            Log($"1-4 clone {gameId} removed from game pool");
            return false;
        }

        // Stored first: a seat of which its holder does not know would be lost to everybody.
        PlayerManager.Instance.AddToFollowUpGameParamsList(gameId, drawer.PlayerID, (int)State.STARTED);
        await PlayerManager.Instance.SaveChanges();
        game.Data.GameType = GameType.REGULAR;
        game.Data.GameSource = gameSource;
        game.Data.IsDxAutoStartReserved = gameSource == GameSource.DX_AUTOSTART;
        game.Data.Players[1].PlayerId = Me;
        var outcome = await GameManager.Instance.SaveGame(game);
        if (!outcome.HasError) return true;
        var reason = outcome.IsConflict ? "CAS mismatch" : "some internal issues";
        Log($"1-4 clone {gameId} can't be updated because of {reason}");
        GameManager.Instance.RemoveAssignedGameFromCache(game);
        return outcome.IsUnanswered ? null : false;
    }

    static bool IsMine(GameBlob game) =>
        game is { HasError: false, Data.GameType: GameType.REGULAR } && game.Data.Players[1].PlayerId == Me;

    /// <summary>
    /// Does the steps after the one that is stored as done, all at once; each bears repetition. What fails while there
    /// is a connection is left to the next start; then the answer is false.
    /// </summary>
    async Task<bool> HandOver(long opponentId, State state, string step)
    {
        Func<long, string, Task<bool>>[] steps = [KeepDrawing, TellInbox, LoadDrawer, ListGame];
        Log($"{step}game blob - {gameId} saved again with TTL : 0");
        do
        {
            var first = Math.Max(0, state - State.GAMEBLOB_SAVED);
            var done = await TaskUtil.WhenAll(steps.Skip(first).Select(run => run(opponentId, step)));
            if (done.All(isDone => isDone))
            {
                PlayerManager.Instance.RemoveFollowUpGameParamsList(gameId);
                Log($"{step}Unassigned game assignment complete - {gameId}");
                return true;
            }
            state = State.GAMEBLOB_SAVED + first + done.TakeWhile(isDone => isDone).Count();
            PlayerManager.Instance.AddToFollowUpGameParamsList(gameId, opponentId, (int)state);
            Log(step + "Unassigned game assignment failed due to some issue");
        }
        while (await MayRetry(state));
        return false;
    }

    /// <summary>The drawing was to vanish with the offer.</summary>
    async Task<bool> KeepDrawing(long opponentId, string step)
    {
        var key = new GameListEntry { UniqueID = UniqueId }.DrawingKey;
        var drawing = await BlobManager.LoadDrawingBlob(new(opponentId), key, create: false);
        var outcome = drawing.HasError ? "Error retrieving drawing blob" : "Drawing blob fetched successfully";
        Log($"{step}{outcome} : {key}");
        if (drawing.HasError) return drawing.DoesNotExist;
        drawing.Ttl = null;
        if ((await BlobManager.SaveDrawingBlob(drawing)).HasError)
        {
            Log($"{step}Error saving TTL-updated drawing blob : {key}");
            return false;
        }
        GameManager.Instance.RaiseDrawingBlobSaveDrawingScreenConflict(key, drawing);
        Log(step + "Drawing blob TTL updated successfully to : 0");
        return true;
    }

    async Task<bool> TellInbox(long opponentId, string step)
    {
        var inbox = await InboxManager.Send(opponentId, InboxCommandType.UpdateAndReassignGame, UniqueId);
        if (inbox.HasError) return inbox.DoesNotExist;
        if (step == Resumed) Log(step + "0-0 follow up, inbox blob saved");
        return true;
    }

    async Task<bool> LoadDrawer(long opponentId, string step)
    {
        var drawer = await FinderManager.Instance.LoadPlayerDocument(opponentId, getUpdatedDoc: true);
        Log($"{step}recent finder doc loaded for {drawer.SuccessOrDefault()?.PlayerName}");
        // Every refresh of the games loads it again.
        return true;
    }

    async Task<bool> ListGame(long opponentId, string step)
    {
        GameListManager.Instance.AddGame(opponentId, Me, UniqueId, updateIfExists: false);
        if ((await GameListManager.Instance.SaveBlob()).HasError) return false;
        Log($"{step}Game saved in game list - {gameId}");
        return true;
    }

    /// <summary>Takes the game out of its pool, and lets a drawer who is there see at once who has taken it.</summary>
    async Task Announce(PlayerProfileDocument drawer)
    {
        while (!await Withdraw(drawer) && await WaitForConnection())
            Log(gameSource == GameSource.QUICKMATCH
                ? "1-5 Internet restored, retry starting assigned game"
                : "Internet restored, retry scheduling assigned game");
        await ConversationManager.Instance.Tell(
            gameId, [new(Me), new(drawer.PlayerID)], MessageType.ReloadSelfFinderDoc);
        GameManager.TellOpponent(gameId, drawer.PlayerID);
    }

    async Task<bool> Withdraw(PlayerProfileDocument drawer) =>
        GamePool.Of(gameSource) is not { } pool || await pool.Withdraw(drawer, gameId, tagLogger, gameSource);

    async Task<bool> MayRetry(State state)
    {
        if (!await WaitForConnection()) return false;
        Log("Follow up: Retrying pending ops, current state : " + state);
        return true;
    }

    /// <summary>False, and at once, when it is not the connection that is missing.</summary>
    static async Task<bool> WaitForConnection()
    {
        if (NetworkManager.Instance.IsInternetAvailable) return false;
        await NetworkManager.Instance.WaitForInternet();
        await DelayRoutineManager.Instance.Delay(Pause);
        return true;
    }

    void Log(string message) => tagLogger?.Log(gameSource.ToString(), message);
}
