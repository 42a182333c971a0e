namespace Pictaro.Turns;

// What the other player of a game has to hear of, or find done. Every step bears repetition.
public sealed partial class GameManager
{
    /// <summary>Turns that are being stored. Their opponents hear of them after that.</summary>
    readonly Dictionary<string, Task> passing = [];

    public GameManager()
    {
        Errands.Handle(ErrandKind.BeginGame, BeginGame);
        Errands.Handle(ErrandKind.EndGame, EndGame);
        Errands.Handle(ErrandKind.TellOfGame, TellOfGame);
    }

    static ErrandManager Errands => ErrandManager.Instance;

    /// <summary>
    /// Has the opponent's game bring in what is new. Whoever is not there finds it when he comes back.
    /// </summary>
    public static void TellOpponent(GameBlob game) => TellOpponent(game.GameId, game.OpponentId);

    public static void TellOpponent(string gameId, long opponentId) =>
        Errands.Add(new(ErrandKind.TellOfGame, opponentId, gameId));

    /// <summary>Whoever plays with this player has the new name in his list at once.</summary>
    public void TellOfNewName()
    {
        var withPeople = Games.Where(game => game.Data.GameType == GameType.REGULAR);
        foreach (var game in withPeople.DistinctBy(game => game.OpponentId).ToArray()) TellOpponent(game);
    }

    /// <summary>
    /// Stores a turn that goes to the opponent. If the program ends before the answer, the next start tells him.
    /// </summary>
    public async Task<bool> PassTurn(GameBlob game)
    {
        BotManager.Instance.PutOffLapserLN();
        if (game.Data.GameType != GameType.REGULAR) return await TurnSteps.StoreGame(game);
        var decision = new TaskCompletionSource();
        passing[game.GameId] = decision.Task;
        PushNotifManager.Instance.DropFrom(game.OpponentId);
        TellOpponent(game);
        try
        {
            await Engine.Prefs.SaveAndWait();
            return await TurnSteps.StoreGame(game);
        }
        finally
        {
            decision.SetResult();
        }
    }

    /// <summary>Ends when the new game is stored and its opponent invited, or when it cannot be.</summary>
    public static Task StoreNewGame(GameBlob game) =>
        Errands.Add(new(ErrandKind.BeginGame, game.OpponentId, game.GameId));

    static bool IsEnding(string gameId, long opponentId) =>
        Errands.IsOpen(new(ErrandKind.EndGame, opponentId, gameId));

    /// <summary>The opponent is invited last, so that he never has a game that its creator has lost.</summary>
    async Task<ErrandResult> BeginGame(Errand errand)
    {
        var entry = new GameListEntry
        {
            UniqueID = UniqueId(errand),
            Creator = Me.Value,
            OpponentID = errand.OpponentId,
        };
        List<Func<Task<Outcome>>> steps = [() => StoreRecord(entry), () => StoreInList(entry)];
        if (IsPerson(errand.OpponentId))
        {
            steps.Add(() => LoadDocument(errand.OpponentId));
            steps.Add(() => InboxManager.Send(errand.OpponentId, InboxCommandType.AddGame, entry.UniqueID));
            // Invited once before, the opponent may have ended it just before it came into the list again.
            steps.Add(() => StoreRecord(entry));
        }
        foreach (var step in steps)
        {
            // Also one that has given way meanwhile would come back into the list, and the player might draw in it.
            if (IsEnding(errand.Subject, errand.OpponentId)) return ErrandResult.Done;
            var outcome = await step();
            if (outcome.MayYetLand) return ErrandResult.MayYetLand;
            if (!outcome.HasError) continue;
            // The opponent has left for good, or has ended the game already.
            if (gameCache.TryGetValue(errand.Subject, out var game)) game.LastLoad = outcome;
            if (outcome.DoesNotExist) TellIfPlayed(errand.Subject);
            await List.DeleteGame(errand.Subject, isGameAlreadyDeleted: false);
            return ErrandResult.Refused;
        }
        if (IsPerson(errand.OpponentId)) TellOpponent(errand.Subject, errand.OpponentId);
        return ErrandResult.Done;
    }

    /// <summary>
    /// When the program has ended before the server had the game, only its errand is left, and it is made anew. One
    /// that has been ended since is refused.
    /// </summary>
    async Task<Outcome> StoreRecord(GameListEntry entry)
    {
        var game = await LoadGame(entry.Creator, entry.GameID, force: false);
        if (game.DoesNotExist) game = NewGame(entry, TypeOfGameWith(entry.OpponentID), GameSource.SEARCH);
        if (game.HasError) return game.LastLoad;
        if (!game.IsStored) return await SaveTurn(game);
        // The opponent may have ended it since it was stored.
        return (await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false)).LastLoad;
    }

    async Task<Outcome> StoreInList(GameListEntry entry)
    {
        if (List.IsGameExists(entry.GameID)) return await List.SaveBlob();
        List.AddGame(entry.Creator, entry.OpponentID, entry.UniqueID, updateIfExists: false);
        var outcome = await List.SaveBlob();
        // The player is at home already.
        RefreshGamesUI();
        return outcome;
    }

    /// <summary>Without it the game has no card at home. Somebody who has none yet gets one later.</summary>
    async Task<Outcome> LoadDocument(long playerId)
    {
        var loaded = await FinderManager.Instance.LoadPlayerDocument(playerId, getUpdatedDoc: true);
        // The player may be back at home by now.
        RefreshGamesUI();
        return loaded.ErrorInfo?.Message is "0" or "100" or "408" ? new(null, 0) : new();
    }

    /// <summary>A record that is gone already is as good as deleted, so only what may yet land is repeated.</summary>
    async Task<ErrandResult> EndGame(Errand errand)
    {
        // The list may have been loaded since, or an old invitation obeyed.
        List.RemoveGame(errand.Subject);
        var opponentId = IsPerson(errand.OpponentId) ? errand.OpponentId : 0;
        List<Func<Task<Outcome>>> steps =
        [
            InboxManager.Instance.FinishClearing, List.SaveBlob,
            .. DeleteRecords(UniqueId(errand), Me.Value, opponentId),
        ];
        if (opponentId > 0)
            steps.Add(() => InboxManager.Send(opponentId, InboxCommandType.DeleteGame, UniqueId(errand)));
        foreach (var step in steps)
            if ((await step()).MayYetLand) return ErrandResult.MayYetLand;
        if (opponentId == 0) return ErrandResult.Done;
        Engine.Log(LogKind.Info, "Log Info: Delete Game Inbox Message Sent " + errand.Subject);
        // Last, or he would look into his inbox too early.
        TellOpponent(errand.Subject, opponentId);
        return ErrandResult.Done;
    }

    /// <summary>
    /// Either player may have begun the game, and for nobody there is nothing to do. The game goes first, and takes the
    /// others with it: whoever leaves now leaves the opponent no game without its drawings.
    /// </summary>
    static IEnumerable<Func<Task<Outcome>>> DeleteRecords(string uniqueId, params long[] players)
    {
        var entry = new GameListEntry { UniqueID = uniqueId };
        foreach (var player in players) yield return () => BlobManager.DeleteGameBlob(player, entry.GameID);
        foreach (var player in players)
        {
            yield return () => BlobManager.DeleteDrawingBlob(player, entry.DrawingKey);
            yield return () => BlobManager.DeleteGuessBlob(player, entry.GuessTrackKey);
        }
    }

    async Task<ErrandResult> TellOfGame(Errand errand)
    {
        if (passing.Remove(errand.Subject, out var decision)) await decision;
        return await ConversationManager.Instance.Tell(
            errand.Subject, [Me, new(errand.OpponentId)], MessageType.GameUpdate);
    }

    static bool IsPerson(long playerId) => playerId > 0 && !BotManager.Instance.CheckIfBot(playerId);

    static string UniqueId(Errand errand) => errand.Subject[GameListEntry.GamePrefix.Length..];
}
