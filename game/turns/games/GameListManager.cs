namespace Pictaro.Turns;

/// <summary>Holds the list of the player's games. Every game that comes or goes passes through it.</summary>
public sealed class GameListManager
{
    public static GameListManager Instance => Game.Get<GameListManager>();

    public GameListBlob GameListBlob => field ??= new(new Pid(LambdaService.PlayerId), create: true);
    public IReadOnlyList<GameListEntry> GameList => GameListBlob.Data.GameList;

    /// <summary>Called with the id of a game that the player has ended.</summary>
    public Action<string>? OnGameDeleted { get; set; }

    public Task<GameListBlob> LoadBlob() => BlobManager.LoadGameListBlob(GameListBlob);

    /// <summary>
    /// When another copy of the game has saved its list meanwhile, the changes of both are saved together.
    /// </summary>
    public async Task<Outcome> SaveBlob()
    {
        var outcome = await BlobManager.SaveGameListBlob(GameListBlob);
        return outcome.IsConflict && !(await LoadBlob()).HasError
            ? await BlobManager.SaveGameListBlob(GameListBlob)
            : outcome;
    }

    public GameListEntry? GetGameListEntry(string gameId) => GameListBlob.Get(gameId);
    public bool IsGameExists(string gameId) => GameListBlob.HasGameWithGameId(gameId);
    public bool IsGameExists(long playerId) => GetGameIdWithPlayer(playerId) != null;

    /// <summary>
    /// Of several games the one in which there is most to do. Where the other player has drawn nothing yet, nobody knows
    /// whether he ever will: that is no game with him.
    /// </summary>
    public string? GetGameIdWithPlayer(long playerId) => GetGameIdsWithPlayer(playerId)
        .Where(gameId => GameManager.Instance.GetGameFromCache(gameId) is not { IsPlayerTurn: false, IsUnsent: true })
        .MaxBy(gameId => GameManager.Instance.GetGameFromCache(gameId) switch
        {
            { IsPlayerTurn: true, IsUnsent: false } => 2,
            { IsPlayerTurn: true } => 1,
            _ => 0,
        });

    public List<string> GetGameIdsWithPlayer(long playerId) => GameListBlob.GameIdsWithPlayer(playerId);
    public List<string> GetGameIdsForPlayerIds(IEnumerable<long> playerIds) =>
        GameListBlob.GameIdsForPlayerIds(playerIds);

    /// <summary>Until the next save only here.</summary>
    public GameListEntry AddGame(long creator, long opponentId, string uniqueId, bool updateIfExists) =>
        GameListBlob.AddGame(creator, opponentId, uniqueId, updateIfExists);

    /// <summary>The player has drawn or guessed in it. Only of an invitation that has to be noted.</summary>
    public void TakePart(string gameId)
    {
        if (GetGameListEntry(gameId) is not { HasPlayed: false } entry || entry.Creator == LambdaService.PlayerId) return;
        GameListBlob.Data.Change(entry, entry with { HasPlayed = true });
        SaveBlob().LogIfAnyErrors(Log<GameListManager>.Instance, "TakePart");
    }

    /// <summary>Whenever a game is stored or loaded.</summary>
    public void NotePaidWords(GameBlob game)
    {
        if (GetGameListEntry(game.GameId) is not { } entry) return;
        var noted = entry with
        {
            HasSpecialWords = game.IsPlayerTurn && game.Data.GetPaidWordOptions().Length > 0,
            HasRefreshedWords = game.IsPlayerTurn && game.Data.PlayerToMove!.HasRefreshedWords,
        };
        if (noted == entry) return;
        GameListBlob.Data.Change(entry, noted);
        SaveBlob().LogIfAnyErrors(Log<GameListManager>.Instance, "NotePaidWords");
    }

    /// <summary>
    /// Takes the game off the list. Unless the opponent has ended it, its records go off the server and he hears of it,
    /// however long that takes. False when the list could not be saved.
    /// </summary>
    public async Task<bool> DeleteGame(string gameId, bool isGameAlreadyDeleted)
    {
        if (RemoveGame(gameId) is not { } entry) return true;
        if (isGameAlreadyDeleted) return !(await SaveBlob()).HasError;
        _ = ErrandManager.Instance.Add(new(ErrandKind.EndGame, entry.OtherPlayer, gameId));
        return true;
    }

    /// <summary>Until the next save only here. None when the game is not listed.</summary>
    public GameListEntry? RemoveGame(string gameId)
    {
        GameManager.Instance.RemoveFromCache(gameId);
        BegunTurn.Forget(gameId);
        var entry = GetGameListEntry(gameId);
        if (entry == null) return null;
        // Nobody will draw what was paid for any more.
        if (entry.HasSpecialWords) PlayerManager.Instance.OnLost(PlayerManager.SpecialCategorySelected);
        if (entry.HasRefreshedWords) PlayerManager.Instance.OnLost(PlayerManager.WordsRefreshed);
        GameListBlob.Data.Remove(entry);
        FormerOpponents.Add(entry.OtherPlayer);
        BotManager.Instance.UnscheduleBotLN(entry.OpponentID);
        if (!GameManager.Instance.IsAwaitedBy(entry.OtherPlayer)) PushNotifManager.Instance.DropFrom(entry.OtherPlayer);
        // Whoever stands before its card would open it once more.
        GameManager.Instance.RefreshGamesUI();
        return entry;
    }
}
