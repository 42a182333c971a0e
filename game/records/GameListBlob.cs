namespace Pictaro.Records;

/// <summary>All games that the player takes part in, in the order in which they came.</summary>
public sealed class GameListBlob(Pid owner, bool create) : BaseBlob<GameListData>(owner, "gamelist", create, new(owner.Value))
{
    internal override string Function => "gameListBlob";

    public GameListEntry? Get(string gameId) => Data.GameList.Find(entry => entry.GameID == gameId);
    public bool HasGameWithGameId(string gameId) => Get(gameId) != null;
    public bool HasGameWithPlayer(long opponentId) => GameIdWithPlayer(opponentId) != null;
    public string? GameIdWithPlayer(long opponentId) => GameIdsWithPlayer(opponentId).FirstOrDefault();

    /// <summary>Whoever created the game.</summary>
    public IEnumerable<string> GameIdsWithPlayer(long opponentId) =>
        Data.GameList.Where(entry => entry.OpponentID == opponentId || entry.Creator == opponentId).Select(entry => entry.GameID);

    public IEnumerable<string> GameIdsForPlayerIds(IEnumerable<long> playerIds) => playerIds.Where(id => id > 0).SelectMany(GameIdsWithPlayer);

    /// <summary>A game that is listed already stays as it is, unless it is to be updated: then it moves to the end.</summary>
    public GameListEntry AddGame(long playerId, long opponentId, string uniqueId, bool updateIfExists)
    {
        var known = Data.GameList.Find(entry => entry.UniqueID == uniqueId);
        if (known != null && !updateIfExists) return known;
        if (known != null) Data.GameList.Remove(known);
        var entry = new GameListEntry
        {
            UniqueID = uniqueId,
            Creator = playerId,
            OpponentID = opponentId,
            CreationTime = known is { CreationTime: > 0 } ? known.CreationTime : PXTimeUtil.SystemTimeInSeconds,
        };
        Data.GameList.Add(entry);
        return entry;
    }

    /// <summary>Whether the stored list is without the game now.</summary>
    public async Task<bool> DeleteGame(string gameId) =>
        Get(gameId) is not { } entry || Data.GameList.Remove(entry) && !(await BlobManager.SaveGameListBlob(this)).HasError;
}

public sealed class GameListData(long owner) : BaseBlobData
{
    public long Owner { get; } = owner;
    public List<GameListEntry> GameList { get; private set; } = [];

    /// <summary>The owner goes first; the server takes it out, so that every element of the stored list is a game.</summary>
    public override string ToStringData() =>
        RecordText.Write(GameList.Select(entry => Members.Write(entry.List)).Prepend(new() { ["Owner"] = Owner }).ToList());

    public override void MergeFrom(string text)
    {
        if (RecordText.ReadList(text) is { } json) GameList = json.ConvertAll(GameListEntry.Read);
    }
}

/// <summary>A game in the list. The names of all its records follow from its id.</summary>
public sealed class GameListEntry
{
    public string UniqueID { get; set; } = "";

    /// <summary>0 while nobody has the second seat.</summary>
    public long OpponentID { get; set; }

    /// <summary>Also the owner of the game's record.</summary>
    public long Creator { get; set; }

    /// <summary>Seconds.</summary>
    public long CreationTime { get; set; }
    public bool IsMarkForDelete { get; set; }

    public string GameID => "game_" + UniqueID;
    public string DrawingKey => "drawing_" + UniqueID;
    public string GuessTrackKey => "guessing_" + UniqueID;

    internal static GameListEntry Read(object? stored)
    {
        var entry = new GameListEntry();
        Members.Read(stored as JsonObject ?? [], entry.List);
        return entry;
    }

    internal void List(Members m)
    {
        UniqueID = m.Text("UniqueID", UniqueID);
        Creator = m.Number("Creator", Creator);
        OpponentID = m.Number("OpponentID", OpponentID);
        CreationTime = m.Number("CreationTime", CreationTime);
        IsMarkForDelete = m.Flag("IsMarkForDelete", IsMarkForDelete);
    }
}
