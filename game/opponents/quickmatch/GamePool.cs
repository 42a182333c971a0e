namespace Pictaro.Opponents;

/// <summary>
/// Drawings that wait for anybody to guess them. Each is a game with a free seat, which its drawer names in his search
/// document.
/// </summary>
sealed record GamePool(string GameKey, string TimestampKey)
{
    public static readonly GamePool QuickMatch = new("quickMatchGameID", "quickMatchGameTimestamp");
    public static readonly GamePool AutoStart = new("autoStartGameID", "autoStartGameTimestamp");

    public static GamePool? Of(GameSource source) => source switch
    {
        GameSource.QUICKMATCH => QuickMatch,
        GameSource.DX_AUTOSTART or GameSource.TURNS_AUTOSTART => AutoStart,
        _ => null,
    };

    public string GameOf(PlayerProfileDocument drawer) =>
        this == QuickMatch ? drawer.QuickMatchGameID : drawer.AutoStartGameID;

    /// <summary>Strangers who have offered a game within the last seconds. Nobody when the search fails.</summary>
    public async Task<List<PlayerProfileDocument>> Find(int window, int count, GamePoolSortOrder order)
    {
        var finder = FinderManager.Instance;
        var direction = order == GamePoolSortOrder.FIFO ? "asc" : "desc";
        await FriendManager.Instance.LoadBlockLists();
        var excluded = finder.GetExcludedPlayerIdsForQuickMatch();
        return (await finder.FindGamesFromPool(TimestampKey, window, count, GameKey, direction, excluded))
            .SuccessOrDefault() ?? [];
    }

    public Task Offer(string gameId) => FinderManager.Instance.UpdateSelfPlayerDocument(new()
    {
        [GameKey] = gameId,
        [TimestampKey] = PXTimeUtil.SystemTimeInSeconds,
    });

    /// <summary>
    /// Takes a game out, with a second try; false when that fails too. A newer one that its drawer has offered
    /// meanwhile stays.
    /// </summary>
    public async Task<bool> Withdraw(PlayerProfileDocument drawer, string gameId, ITagLogger? logger, GameSource source)
    {
        if (await Update()) return true;
        var step = source == GameSource.QUICKMATCH ? "0-0 " : "";
        logger?.Log(
            source.ToString(), $"{step}Retrying game pool update for opponent {drawer.PlayerName} retryCount : 1");
        return await Update();

        async Task<bool> Update()
        {
            var finder = FinderManager.Instance;
            var latest = finder.GetPlayerDetails(drawer.PlayerID) ?? drawer;
            if (GameOf(latest) != "" && GameOf(latest) != gameId) return true;
            return await finder.UpdateOtherPlayerDocument(latest, new() { [GameKey] = "" }, logger, source);
        }
    }
}
