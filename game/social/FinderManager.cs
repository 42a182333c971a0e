using System.Globalization;

using FoundPlayer = Corvane.Core.Result<Pictaro.Social.PlayerProfileDocument?, string>;
using FoundPlayers = Corvane.Core.Result<System.Collections.Generic.List<Pictaro.Social.PlayerProfileDocument>, string>;

namespace Pictaro.Social;

/// <summary>
/// Knows players by their search documents, and finds others. Every search tells whether it was answered: nobody found
/// is a success.
/// </summary>
public sealed partial class FinderManager
{
    const int MostByNameSubstring = 20;

    /// <summary>No search answers with more documents.</summary>
    const int LargestPage = 200;

    /// <summary>Known players. Some are known before their documents are.</summary>
    readonly Dictionary<long, PlayerProfileDocument?> playerDocs = [];

    public static FinderManager Instance => Game.Get<FinderManager>();

    /// <summary>A document has arrived from the server.</summary>
    public event Action<PlayerProfileDocument>? OnDocumentLoaded;

    /// <summary>What is known of a player without asking.</summary>
    public PlayerProfileDocument? GetPlayerDetails(long playerId) => playerDocs.GetValueOrDefault(playerId);

    /// <summary>From now on the player's document is loaded with those of the other opponents.</summary>
    public void AddPlayer(long playerId, PlayerProfileDocument? document = null)
    {
        if (playerId > 0 && (document != null || !playerDocs.ContainsKey(playerId))) playerDocs[playerId] = document;
    }

    /// <summary>The player's document; the newest one, if wanted.</summary>
    public async Task<FoundPlayer> LoadPlayerDocument(long playerId, bool getUpdatedDoc)
    {
        if (!getUpdatedDoc && playerDocs.TryGetValue(playerId, out var known)) return FoundPlayer.Success(known);
        var result = await LambdaService.Instance.GetFinderDocument(playerId);
        return result.IsSuccessful && PlayerProfileDocument.Parse(result.Results) is { } document
            ? FoundPlayer.Success(OnSuccessFullDocParse(document))
            : FoundPlayer.Error(result.ErrorInfo?.Message ?? "The document cannot be read.");
    }

    /// <summary>Whether another player has the name. Null when the server does not answer.</summary>
    public async Task<bool?> IsNameTaken(string name)
    {
        var found = await SearchPlayerDocuments("playerName", name.ToLowerInvariant(), FindPlayerByNameQueryID);
        // Also those are found who are only shown by it, or were called so before they connected as somebody else.
        return found.SuccessOrDefault()?.Exists(player => player.PlayerID != LambdaService.PlayerId
            && string.Equals(player.PlayerName, name, StringComparison.OrdinalIgnoreCase)
            && string.Concat(player.ShownName.Where(char.IsLetterOrDigit))
                .StartsWith(name, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>
    /// The one player who goes by this name. Names are the same whatever their letters' size.
    /// </summary>
    public async Task<FoundPlayer> LoadPlayerDocumentByPlayerName(string name, bool getUpdatedDoc)
    {
        if (!getUpdatedDoc && playerDocs.Values.FirstOrDefault(HasName) is { } known) return FoundPlayer.Success(known);
        if (FiguresOfNameless(name) != null)
            return (await SearchPlayerDocumentByPlayerNameSubstring(name)).Map(found =>
                found.MaxBy(player => (playerDocs.ContainsKey(player.PlayerID), player.LastUpdatedTimeStamp))
                    is { } likeliest ? Replace(likeliest) : null);
        return await LoadPlayerDocument("playerName", name.ToLowerInvariant(), FindPlayerByNameQueryID);

        bool HasName(PlayerProfileDocument? document) =>
            string.Equals(document?.PlayerName, name, StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>The one player whom a search finds by this value. He is known from now on.</summary>
    public async Task<FoundPlayer> LoadPlayerDocument(string key, string value, string queryId) =>
        (await SearchPlayerDocuments(key, value, queryId, most: 1))
            .Map(found => found is [var document] ? Replace(document) : null);

    public async Task<FoundPlayers> SearchPlayerDocumentByPlayerNameSubstring(string text)
    {
        if (FiguresOfNameless(text) is not { } figures)
            return await SearchPlayerDocuments("playerName", text.ToLowerInvariant(), FindPlayerByNameSubstringQueryID);
        var found = await SearchPlayerDocuments("playerName", figures, FindPlayerByNameSubstringQueryID, LargestPage);
        return found.Map(players => players.FindAll(player =>
            player.ShownName == T("Player_Nameless", figures)));
    }

    /// <summary>
    /// Whoever has chosen no name is shown by the last figures of his number, of which the server knows only the whole.
    /// None for any other name.
    /// </summary>
    static string? FiguresOfNameless(string name)
    {
        var figures = string.Concat(name.Where(char.IsAsciiDigit));
        return figures.Length == 4
            && string.Compare(name, T("Player_Nameless", figures), CultureInfo.InvariantCulture,
                CompareOptions.IgnoreCase | CompareOptions.IgnoreSymbols) == 0
                    ? figures
                    : null;
    }

    public Task<FoundPlayers> SearchPlayerDocuments(
        string key, string value, string queryId, int most = MostByNameSubstring) =>
        Find(queryId, new() { ["page_offset"] = 0, ["page_size"] = most, [key] = value });

    /// <summary>Brings in what has changed about all opponents.</summary>
    public Task<FoundPlayers> LoadOpponentDocuments()
    {
        foreach (var entry in GameListManager.Instance.GameList)
        {
            AddPlayer(entry.Creator);
            AddPlayer(entry.OpponentID);
        }
        return LoadPlayerDocuments(GetOpponentPlayerIDs());
    }

    /// <summary>The newest documents of these players, in as few requests as will do.</summary>
    public async Task<FoundPlayers> LoadPlayerDocuments(IReadOnlyCollection<long> playerIds)
    {
        var documents = new List<PlayerProfileDocument>();
        foreach (var page in playerIds.Chunk(LargestPage))
        {
            var found = await Find(FindPlayersByIDsQueryID, new()
            {
                ["page_offset"] = 0,
                ["page_size"] = page.Length,
                ["playerIDs"] = GetPlayersListQueryParams(page),
            });
            if (!found.IsSuccessful) return found;
            // A stranger's server may name others, and whoever is known here is asked for each time.
            var there = found.SuccessValue!.FindAll(document => page.Contains(document.PlayerID)).ConvertAll(Replace);
            documents.AddRange(there);
            // Of whoever has deleted his account or is suspended there is no document any more.
            var gone = page.Except(there.Select(document => document.PlayerID)).Where(playerDocs.ContainsKey);
            foreach (var id in gone.ToArray())
            {
                playerDocs[id] = null;
                FriendManager.Instance.Forget(id);
            }
        }
        return FoundPlayers.Success(documents);
    }

    /// <summary>Everybody known but the player and those whom a block hides.</summary>
    public List<long> GetOpponentPlayerIDs() =>
        [.. playerDocs.Keys.Where(id => id != LambdaService.PlayerId && !FriendManager.Instance.IsFriendBlocked(id))];

    /// <summary>A document never makes way for an older one.</summary>
    public PlayerProfileDocument OnSuccessFullDocParse(PlayerProfileDocument document)
    {
        var known = playerDocs.GetValueOrDefault(document.PlayerID);
        if (known is null || known.Version is null || document.Version > known.Version)
        {
            if (document.PlayerID == LambdaService.PlayerId) document.Update(unsaved);
            playerDocs[document.PlayerID] = document;
        }
        OnDocumentLoaded?.Invoke(document);
        PlayerProfileManager.Instance.TellOfDocument();
        return playerDocs[document.PlayerID]!;
    }

    /// <summary>
    /// What a search brings counts, whatever was changed here in vain. Only the player's own changes outlive it.
    /// </summary>
    PlayerProfileDocument Replace(PlayerProfileDocument document)
    {
        if (document.PlayerID != LambdaService.PlayerId) playerDocs[document.PlayerID] = document;
        return OnSuccessFullDocParse(document);
    }

    static async Task<FoundPlayers> Find(string queryId, JsonObject parameters)
    {
        var result = await LambdaService.Instance.FindDocuments(queryId, parameters);
        if (!result.IsSuccessful) return FoundPlayers.Error(result.ErrorInfo!.Message);
        // A stranger's server may answer with more than was asked for.
        var most = parameters.GetInt("page_size", int.MaxValue);
        var matches = result.Results.GetListOrDefault<JsonObject>("matches").Take(most);
        return FoundPlayers.Success([.. matches.Select(PlayerProfileDocument.Parse).OfType<PlayerProfileDocument>()]);
    }

    /// <summary>
    /// The server puts the list into its query as it stands, so every element says whether another one follows. None
    /// for no ids.
    /// </summary>
    public static List<object?>? GetPlayersListQueryParams(IReadOnlyCollection<long> ids) => ids.Count == 0
        ? null
        : [.. ids.Select((id, i) => new JsonObject { ["value"] = id, ["comma"] = i < ids.Count - 1 })];
}
