namespace Pictaro.Turns;

/// <summary>
/// Whether the player's own records and the list of games were loaded as well, and the screen on top.
/// </summary>
public delegate void GamesRefreshed(bool refreshedPlayerBlobAndGameList, IGameState? currentState);

public sealed partial class GameManager
{
    /// <summary>The game that another player has ended last.</summary>
    string? deletedGameId;

    Task<bool> refresh = Task.FromResult(true);
    bool isRedrawAwaited;

    /// <summary>The player's own records did not come the last time.</summary>
    bool lacksOwnRecords;

    /// <summary>A refresh that was asked for during the present one, and what it is to load.</summary>
    bool? nextRefresh;

    /// <summary>The cache may have changed: lists are drawn anew.</summary>
    public event GamesRefreshed? OnGamesRefreshed;

    /// <summary>Set once the player has reached home.</summary>
    public bool GameLoaded { get; set; }

    /// <summary>
    /// Carries out what other players have left in the inbox; the list of games is to be saved afterwards. False when a
    /// block could not be stored, so that its command is still needed.
    /// </summary>
    public async Task<bool> ApplyInboxCommands()
    {
        var commands = InboxManager.Instance.Commands.ToArray();
        // Whether a sender blocks the player is what he said last. A game that was begun since an older block goes on.
        var outdated = commands.Where(command => command.IsOfBlock).GroupBy(command => command.SourceUserID)
            .SelectMany(ofOneSender => ofOneSender.SkipLast(1));
        return (await TaskUtil.WhenAll(commands.Except(outdated).Select(Apply))).All(isStored => isStored);
    }

    Task<bool> Apply(InboxCommand command)
    {
        switch (command.CommandType)
        {
            case InboxCommandType.AddGame:
                // The player may be just ending it, and this was read before.
                if (!IsEnding(GameListEntry.GamePrefix + command.UniqueID, command.SourceUserID))
                    List.AddGame(command.SourceUserID, Me.Value, command.UniqueID, updateIfExists: false);
                break;
            // Somebody has taken a game that waited for anybody. One that has its two players is not to be taken.
            case InboxCommandType.UpdateAndReassignGame
                when List.GetGameListEntry(GameListEntry.GamePrefix + command.UniqueID) is null or { OpponentID: 0 }:
                List.AddGame(Me.Value, command.SourceUserID, command.UniqueID, updateIfExists: true);
                // Whoever took the game has noted that in the player's document.
                FinderManager.Instance.LoadPlayerDocument(Me.Value, getUpdatedDoc: true)
                    .LogIfAnyErrors(Log<GameManager>.Instance, "LoadPlayerDocument");
                break;
            case InboxCommandType.DeleteGame:
                ShowEnd(GameListEntry.GamePrefix + command.UniqueID, command.SourceUserID);
                break;
            case InboxCommandType.BlockedBy:
                return FriendManager.Instance.BlockedBy(command.SourceUserID);
            case InboxCommandType.UnBlockedBy:
                return FriendManager.Instance.UnBlockedBy(command.SourceUserID);
        }
        return Task.FromResult(true);
    }

    /// <summary>Only somebody who plays in a game can end it.</summary>
    void ShowEnd(string gameId, long senderId)
    {
        if (List.GetGameListEntry(gameId) is not { } entry) return;
        if (entry.OpponentID != senderId && entry.Creator != senderId) return;
        deletedGameId = gameId;
        TellIfPlayed(gameId);
        List.RemoveGame(gameId);
    }

    /// <summary>
    /// The opponent has ended the game. Whoever is in the middle of it would go on for nothing. A result and its level
    /// can still be read, and the opponent be reported, who may have ended it for fear of that. What follows says the
    /// same.
    /// </summary>
    public static void TellIfPlayed(string gameId)
    {
        if (GameStateManager.Instance.CurrentGameId == gameId
            && !PopupManager.Instance.ActivePopups.Any(
                popup => popup is GuessResultPopup or LevelUpRewardPopup or PlayerPopup))
            PopupManager.Instance.Show("gameAlreadyDeleted");
    }

    /// <summary>
    /// Loads every listed game. The text is empty unless a request has failed. Without force only those come that are
    /// not cached.
    /// </summary>
    public async Task<string> LoadAllGameBlobs(bool force = true)
    {
        var games = new List<(GameBlob Cached, Cas? Version, GameBlob Stored)>();
        foreach (var entry in List.GameList.Where(entry => force || !gameCache.ContainsKey(entry.GameID)))
        {
            if (!gameCache.TryGetValue(entry.GameID, out var game))
                gameCache[entry.GameID] = game = new(new(entry.Creator), entry.GameID, create: false);
            games.Add((game, game.Cas, new(game.Owner, game.GameId, create: false)));
        }
        var failure = await BlobManager.LoadGameBlobs([.. games.Select(game => game.Stored)]);
        if (failure != "") return failure;
        // Of a game that was saved meanwhile the answer is stale.
        foreach (var (cached, _, stored) in games.Where(game => game.Cached.Cas == game.Version)) Merge(cached, stored);
        return "";
    }

    /// <summary>
    /// A turn that is not stored yet, or in which the player is, gives way only to a game that has moved on without it.
    /// At another computer he may have chosen another word than he draws here.
    /// </summary>
    void Merge(GameBlob cached, GameBlob stored)
    {
        var isBeingCreated = cached is { IsKnown: true, Cas: null };
        if (stored.HasError && isBeingCreated) return;
        var isInTurn = GameStateManager.Instance.CurrentGameId == cached.GameId && cached.Step == stored.Step;
        if (!stored.HasError && !isInTurn && !cached.IsNewerThan(stored)) Adopt(cached, stored);
        cached.LastLoad = stored.LastLoad;
    }

    /// <summary>
    /// Takes those games off the list that were offered to anybody and that nobody has taken in time. The server has
    /// none of them any more, and every drawing would leave some behind.
    /// </summary>
    public async Task ForgetExpiredGames()
    {
        var expired = List.GameList.Where(entry => entry.OpponentID == 0)
            .Where(entry => gameCache.GetValueOrDefault(entry.GameID) is { DoesNotExist: true }).ToArray();
        foreach (var entry in expired) List.RemoveGame(entry.GameID);
        if (expired.Length > 0) await List.SaveBlob();
    }

    /// <summary>
    /// Brings in what other players have done; the player's own records too, if wanted. There is one refresh at a time,
    /// because the next one would clear commands from the inbox that this one has not carried out: who asks meanwhile
    /// gets another after it.
    /// </summary>
    public static void RefreshGames(bool refreshPlayerBlobAndGameList) =>
        Instance.BringUpToDate(refreshPlayerBlobAndGameList);

    /// <summary>The same for whoever waits for it. False when the games did not come.</summary>
    public Task<bool> BringUpToDate(bool withOwnRecords)
    {
        nextRefresh = nextRefresh == true || withOwnRecords;
        return refresh.IsCompleted
            ? refresh = Refresh().LogIfAnyErrors(Log<GameManager>.Instance, "RefreshGames")
            : refresh;
    }

    async Task<bool> Refresh()
    {
        var haveCome = false;
        while (nextRefresh is { } isWhole)
        {
            nextRefresh = null;
            try
            {
                var own = isWhole ? LoadOwnRecords() : Task.FromResult(true);
                haveCome = await LoadChanges(isWhole);
                var isComplete = haveCome && await own;
                if (isWhole) lacksOwnRecords = !isComplete;
                // The signal that asked for the refresh does not come again.
                if (!isComplete) NetworkManager.Instance.TryLater(RefreshAgain);
            }
            finally
            {
                OnGamesRefreshed?.Invoke(isWhole, GameStateManager.Instance.CurrentState());
            }
        }
        return haveCome;
    }

    void RefreshAgain() => RefreshGames(lacksOwnRecords);

    static async Task<bool> LoadOwnRecords()
    {
        var player = PlayerManager.Instance;
        var (record, wallet) = (player.LoadPlayerBlob(), player.LoadSecurePlayerBlob());
        return !(await record).HasError & !(await wallet).HasError;
    }

    /// <summary>
    /// The commands stay in the inbox until the list that they have changed is saved. False when the games did not
    /// come.
    /// </summary>
    async Task<bool> LoadChanges(bool withList)
    {
        var (list, inbox) = (List, InboxManager.Instance);
        var listLoad = withList ? list.LoadBlob() : null;
        if ((await inbox.LoadBlob()).HasError || listLoad != null && (await listLoad).HasError) return false;
        var hasCommands = inbox.Commands.Count > 0;
        var applied = ApplyInboxCommands();
        var players = FinderManager.Instance.LoadOpponentDocuments();
        var haveCome = await LoadAllGameBlobs() == "";
        if (haveCome && hasCommands && !(await list.SaveBlob()).HasError) await inbox.ClearBlob(applied);
        if (haveCome) await SettleDoubles();
        await players;
        return haveCome;
    }

    /// <summary>
    /// The player has been elsewhere while a drawing for a riddle lay here. True when nothing has gone on without it.
    /// None when the server does not say.
    /// </summary>
    public static async Task<bool?> TakeBackRiddle()
    {
        var player = PlayerManager.Instance;
        var version = player.SecurePlayerBlob.Cas;
        var wallet = await NetworkManager.Instance.AskUntilAnswered(
            player.LoadSecurePlayerBlob, record => !record.HasError);
        return wallet.HasError ? null : wallet.Cas == version;
    }

    /// <summary>Only has the lists drawn anew. One such call at a time is enough.</summary>
    public void RefreshGamesUI(float waitTime = 0, IGameState? gameState = null)
    {
        if (isRedrawAwaited) return;
        isRedrawAwaited = true;
        DelayRoutineManager.Instance.DoAfterDelay(waitTime, () =>
        {
            isRedrawAwaited = false;
            OnGamesRefreshed?.Invoke(false, gameState ?? GameStateManager.Instance.CurrentState());
        });
    }

    public void OnApplicationPaused(bool paused)
    {
        if (!paused && GameLoaded) RefreshGames(false);
    }
}
