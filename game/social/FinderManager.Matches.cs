using FoundPlayers = Corvane.Core.Result<System.Collections.Generic.List<Pictaro.Social.PlayerProfileDocument>, string>;

namespace Pictaro.Social;

// Players to play with, for whoever matches them.
public sealed partial class FinderManager
{
    /// <summary>Whoever is known offers nothing to the player by chance.</summary>
    public List<long> GetExcludedPlayerIdsForQuickMatch() =>
        [.. playerDocs.Keys.Where(id => id != LambdaService.PlayerId).Union(GetAvoidedPlayerIds())];

    /// <summary>
    /// Those whom the player has or had a game with, or does not want to meet. All others are welcome when they are there,
    /// friends too: on a server of one's own everybody who is connected is one.
    /// </summary>
    public IEnumerable<long> GetAvoidedPlayerIds() =>
        GameListManager.Instance.GameList.Select(entry => entry.OtherPlayer)
            .Union(FormerOpponents.All)
            .Union(FriendManager.Instance.GetAllBlockedPlayerIds())
            .Union(AuthenticationUtil.PerhapsHimself is { } player ? [player] : []);

    /// <summary>
    /// Players whose time of this type lies within the last seconds. A document's fields are named as the server knows
    /// them; with an upper threshold, that field is at most the given value.
    /// </summary>
    public Task<FoundPlayers> FindQuickMatchReadyPlayers(
        string timestampType, long window, int maxCount, string sortField, string order,
        string upperThresholdField = "", long maxValue = 0, IEnumerable<long>? excludedIds = null)
    {
        if (!IsWindow(timestampType, window, maxCount))
            return Task.FromResult(FoundPlayers.Error("Nothing is asked for."));
        var parameters = MakeWindow(timestampType, window, maxCount, order, excludedIds);
        parameters["sortField"] = sortField.Length > 0 ? sortField : timestampType;
        if (upperThresholdField.Length == 0) return Find(FindPlayersByTimestampQueryID, parameters);
        parameters["upperThresholdField"] = upperThresholdField;
        parameters["maxValue"] = maxValue;
        return Find(FindPlayersByTimestampWithUpperThresholdQueryID, parameters);
    }

    /// <summary>
    /// Documents that offer a game, put there within the last seconds. Its id stands in the field of this type.
    /// </summary>
    public Task<FoundPlayers> FindGamesFromPool(
        string timestampType, long window, int maxCount, string gameIdType, string order,
        IEnumerable<long>? excludedIds = null)
    {
        if (!IsWindow(timestampType, window, maxCount))
            return Task.FromResult(FoundPlayers.Error("Nothing is asked for."));
        var parameters = MakeWindow(timestampType, window, maxCount, order, excludedIds);
        parameters["sortField"] = timestampType;
        parameters["gameIdType"] = gameIdType;
        return Find(FindGameFromPoolQueryID, parameters);
    }

    /// <summary>A search by one of the rules of the matchmaking, which makes its parameters by itself.</summary>
    public Task<FoundPlayers> FindPlayerByMatchMakingRules(string queryId, JsonObject parameters) =>
        Find(queryId, parameters);

    static bool IsWindow(string timestampType, long window, int maxCount) =>
        timestampType.Length > 0 && window > 0 && maxCount > 0;

    static JsonObject MakeWindow(
        string timestampType, long window, int maxCount, string order, IEnumerable<long>? excludedIds)
    {
        var now = PXTimeUtil.SystemTimeInSeconds;
        return new()
        {
            ["page_offset"] = 0,
            ["page_size"] = maxCount,
            ["excludedIds"] = GetPlayersListQueryParams([.. excludedIds ?? [], LambdaService.PlayerId]),
            ["timestampType"] = timestampType,
            ["minTimestamp"] = now - window,
            ["maxTimestamp"] = now,
            ["order"] = order,
        };
    }
}
