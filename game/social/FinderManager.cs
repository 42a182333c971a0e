using FoundPlayer = Corvane.Core.Result<Pictaro.Social.PlayerProfileDocument?, string>;
using FoundPlayers = Corvane.Core.Result<System.Collections.Generic.List<Pictaro.Social.PlayerProfileDocument>, string>;

namespace Pictaro.Social;

/// <summary>
/// Knows players by their search documents, and finds others. Every search tells whether it was answered: nobody found is a
/// success.
/// </summary>
public sealed partial class FinderManager
{
    const int MostByNameSubstring = 20;

    /// <summary>Known players. Some are known before their documents are.</summary>
    readonly Dictionary<long, PlayerProfileDocument?> playerDocs = [];

    public static FinderManager Instance => Game.Get<FinderManager>();

    /// <summary>A document has arrived from the server.</summary>
    public event Action<PlayerProfileDocument>? OnDocumentLoaded;

    /// <summary>What is known of a player without asking.</summary>
    public PlayerProfileDocument? GetPlayerDetails(long playerId) => playerDocs.GetValueOrDefault(playerId);

    /// <summary>From now on the player's document is loaded with those of the other opponents.</summary>
    public void AddPlayer(long playerId)
    {
        if (playerId > 0) playerDocs.TryAdd(playerId, null);
    }

    /// <summary>The player's document; the newest one, if wanted.</summary>
    public async Task<FoundPlayer> LoadPlayerDocument(long playerId, bool getUpdatedDoc)
    {
        if (!getUpdatedDoc && playerDocs.TryGetValue(playerId, out var known)) return FoundPlayer.Success(known);
        var result = await LambdaService.Instance.GetFinderDocument(playerId);
        return result.IsSuccessful && PlayerProfileDocument.Parse(result.Results) is { } document
            ? FoundPlayer.Success(Take(document)) : FoundPlayer.Error(result.ErrorInfo?.Message ?? "The document cannot be read.");
    }

    /// <summary>The one player of this name. Names are the same whatever their letters' size.</summary>
    public async Task<FoundPlayer> LoadPlayerDocumentByPlayerName(string name, bool getUpdatedDoc)
    {
        if (!getUpdatedDoc && playerDocs.Values.FirstOrDefault(HasName) is { } known) return FoundPlayer.Success(known);
        return (await FindByName("find-player-by-name", name, 1)).Map(found => found.Find(HasName) is { } document ? Take(document) : null);

        bool HasName(PlayerProfileDocument? document) => string.Equals(document?.PlayerName, name, StringComparison.OrdinalIgnoreCase);
    }

    public Task<FoundPlayers> SearchPlayerDocumentByPlayerNameSubstring(string text) => FindByName("find-player-by-name-substring", text, MostByNameSubstring);

    /// <summary>Brings in what has changed about all opponents, in one request.</summary>
    public async Task<FoundPlayers> LoadOpponentDocuments()
    {
        foreach (var entry in GameListManager.Instance.GameList)
        {
            AddPlayer(entry.Creator);
            AddPlayer(entry.OpponentID);
        }
        var ids = GetOpponentPlayerIDs();
        if (ids.Count == 0) return FoundPlayers.Success([]);
        var found = await Find("find-players-by-ids", new() { ["page_offset"] = 0, ["page_size"] = ids.Count, ["playerIDs"] = GetPlayersListQueryParams(ids) });
        foreach (var document in found.SuccessOrDefault() ?? []) Take(document);
        return found;
    }

    /// <summary>Everybody known but the player and those whom a block hides.</summary>
    public List<long> GetOpponentPlayerIDs() => [.. playerDocs.Keys.Where(id => id != LambdaService.PlayerId && !FriendManager.Instance.IsFriendBlocked(id))];

    /// <summary>A document never makes way for an older one.</summary>
    PlayerProfileDocument Take(PlayerProfileDocument document)
    {
        var known = playerDocs.GetValueOrDefault(document.PlayerID);
        if (known is null || known.Version is null || document.Version > known.Version)
        {
            if (document.PlayerID == LambdaService.PlayerId) document.Update(unsaved);
            playerDocs[document.PlayerID] = document;
        }
        OnDocumentLoaded?.Invoke(document);
        return playerDocs[document.PlayerID]!;
    }

    Task<FoundPlayers> FindByName(string queryId, string name, int most) =>
        Find(queryId, new() { ["page_offset"] = 0, ["page_size"] = most, ["playerName"] = name.ToLowerInvariant() });

    static async Task<FoundPlayers> Find(string queryId, JsonObject parameters)
    {
        var result = await LambdaService.Instance.FindDocuments(queryId, parameters);
        return result.IsSuccessful
            ? FoundPlayers.Success([.. result.Results.GetListOrDefault<JsonObject>("matches").Select(PlayerProfileDocument.Parse).OfType<PlayerProfileDocument>()])
            : FoundPlayers.Error(result.ErrorInfo!.Message);
    }

    /// <summary>
    /// The server puts the list into its query as it stands, so every element says whether another one follows. None for
    /// no ids.
    /// </summary>
    public static List<object?>? GetPlayersListQueryParams(IReadOnlyCollection<long> ids) => ids.Count == 0
        ? null
        : [.. ids.Select((id, i) => new JsonObject { ["value"] = id, ["comma"] = i < ids.Count - 1 })];
}
