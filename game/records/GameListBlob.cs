namespace Pictaro.Records;

/// <summary>All games that the player takes part in, in the order in which they came.</summary>
public sealed class GameListBlob(Pid owner, bool create)
    : BaseBlob<GameListData>(owner, "gamelist", create, new(owner.Value))
{
    internal override string Function => "gameListBlob";

    public GameListEntry? Get(string gameId) => Data.Find(gameId);
    public bool HasGameWithGameId(string gameId) => Get(gameId) != null;

    /// <summary>The oldest one first, whoever created them.</summary>
    public List<string> GameIdsWithPlayer(long opponentId) =>
        [.. Data.With(opponentId).Select(entry => entry.GameID)];

    public List<string> GameIdsForPlayerIds(IEnumerable<long> playerIds) =>
        [.. playerIds.Where(id => id > 0).SelectMany(GameIdsWithPlayer)];

    /// <summary>
    /// A game that is listed already stays as it is, unless it is to be updated: then it moves to the end.
    /// </summary>
    public GameListEntry AddGame(long playerId, long opponentId, string uniqueId, bool updateIfExists)
    {
        var known = Data.Find(GameListEntry.GamePrefix + uniqueId);
        if (known != null && !updateIfExists) return known;
        if (known != null) Data.Remove(known);
        var entry = (known ?? new()) with
        {
            UniqueID = uniqueId,
            Creator = playerId,
            OpponentID = opponentId,
            CreationTime = known is { CreationTime: > 0 } ? known.CreationTime : PXTimeUtil.SystemTimeInSeconds,
            IsMarkForDelete = false,
        };
        Data.Add(entry);
        return entry;
    }

    /// <summary>False when the list could not be saved without the game.</summary>
    public async Task<bool> DeleteGame(string gameId)
    {
        if (Get(gameId) is not { } entry) return true;
        Data.Remove(entry);
        return !(await GameListManager.Instance.SaveBlob()).HasError;
    }

    internal override Action OnSaving(string text) => () => Data.OnSaved(text);
}

public sealed class GameListData(long owner) : BaseBlobData
{
    /// <summary>The list as it last stood on the server.</summary>
    List<GameListEntry> stored = [];

    List<GameListEntry> games = [];

    /// <summary>Made anew after each change, when somebody asks.</summary>
    Dictionary<string, GameListEntry>? byId;
    ILookup<long, GameListEntry>? byPlayer;

    public long Owner { get; } = owner;

    public IReadOnlyList<GameListEntry> GameList => games;

    public GameListEntry? Find(string gameId)
    {
        byId ??= games.DistinctBy(entry => entry.GameID).ToDictionary(entry => entry.GameID);
        return byId.GetValueOrDefault(gameId);
    }

    /// <summary>Those that a player has begun or was asked to.</summary>
    public IEnumerable<GameListEntry> With(long playerId)
    {
        byPlayer ??= games.SelectMany(entry => entry.Players, (entry, player) => (entry, player))
            .ToLookup(seat => seat.player, seat => seat.entry);
        return byPlayer[playerId];
    }

    public void Add(GameListEntry entry)
    {
        games.Add(entry);
        ForgetPlaces();
    }

    /// <summary>In the same place.</summary>
    public void Change(GameListEntry entry, GameListEntry changed)
    {
        games[games.IndexOf(entry)] = changed;
        ForgetPlaces();
    }

    public void Remove(GameListEntry entry)
    {
        games.Remove(entry);
        ForgetPlaces();
    }

    void ForgetPlaces() => (byId, byPlayer) = (null, null);

    /// <summary>
    /// The owner goes first; the server takes it out, so that every element of the stored list is a game.
    /// </summary>
    public override string ToStringData() =>
        RecordText.Write(games.Select(entry => entry.Write()).Prepend(new() { ["Owner"] = Owner }).ToList());

    /// <summary>
    /// Games that were added, changed or ended here since the last save stay so: another copy of the game may have
    /// saved its list meanwhile. Whatever one has noted of a game, it is over when the other has ended it.
    /// </summary>
    public override void MergeFrom(string text)
    {
        if (Read(text) is not { } loaded) return;
        var changed = games.Except(stored).ToList();
        var ended = stored.Select(Id).Except(games.Select(Id).Intersect(loaded.Select(Id))).ToList();
        games = [.. loaded.ExceptBy(changed.Select(Id), Id).Concat(changed).ExceptBy(ended, Id)];
        ForgetPlaces();
        stored = loaded;

        static string Id(GameListEntry entry) => entry.UniqueID;
    }

    internal void OnSaved(string text) => stored = Read(text) ?? [];

    /// <summary>Some lists are stored with single quotes; none of their texts holds one.</summary>
    static List<GameListEntry>? Read(string text)
    {
        try
        {
            if (RecordText.Decode(text).StartsWith("[{'", StringComparison.Ordinal))
                text = RecordText.Encode(RecordText.Decode(text).Replace('\'', '"'));
            return RecordText.ReadList(text)?.ConvertAll(GameListEntry.Read)
                .FindAll(entry => entry.UniqueID.Length > 0);
        }
        catch (FormatException e)
        {
            Log<GameListBlob>.Error("Blob Merge Failed From GameList Blob " + e.Message);
            // The load has to fail, or the next save would be the end of all these games.
            throw;
        }
    }
}

/// <summary>A game in the list. The names of all its records follow from its id.</summary>
public sealed record GameListEntry
{
    public string UniqueID { get; set; } = "";

    /// <summary>0 while nobody has the second seat.</summary>
    public long OpponentID { get; set; }

    /// <summary>Also the owner of the game's record.</summary>
    public long Creator { get; set; }

    /// <summary>Seconds.</summary>
    public long CreationTime { get; set; }
    public bool IsMarkForDelete { get; set; }

    /// <summary>
    /// The owner of the list has drawn or guessed in this game, which somebody else has begun. The game's own record says
    /// so, too, but both players write that one.
    /// </summary>
    public bool HasPlayed { get; set; }

    /// <summary>
    /// It is his turn, and he has paid for special words in it, or for other regular ones. The record of the game says
    /// so too, but is gone when the opponent ends the game.
    /// </summary>
    public bool HasSpecialWords { get; set; }
    public bool HasRefreshedWords { get; set; }

    internal IEnumerable<long> Players => Creator == OpponentID ? [Creator] : [Creator, OpponentID];

    /// <summary>The opponent is the player himself in a game that somebody else has begun.</summary>
    internal long OtherPlayer => OpponentID == LambdaService.PlayerId ? Creator : OpponentID;

    public string GameID => GamePrefix + UniqueID;
    public string DrawingKey => "drawing_" + UniqueID;
    public string GuessTrackKey => "guessing_" + UniqueID;

    public const string GamePrefix = "game_";

    string others = "";

    internal static GameListEntry Read(object? stored)
    {
        var entry = new GameListEntry();
        entry.others = Members.Read(stored as JsonObject ?? [], entry.List);
        return entry;
    }

    internal JsonObject Write() => Members.Write(List, others);

    void List(Members m)
    {
        UniqueID = m.Text("UniqueID", UniqueID);
        Creator = m.Number("Creator", Creator);
        OpponentID = m.Number("OpponentID", OpponentID);
        CreationTime = m.Number("CreationTime", CreationTime);
        IsMarkForDelete = m.Flag("IsMarkForDelete", IsMarkForDelete);
        HasPlayed = m.Flag("HasPlayed", HasPlayed);
        HasSpecialWords = m.Flag("HasSpecialWords", HasSpecialWords);
        HasRefreshedWords = m.Flag("HasRefreshedWords", HasRefreshedWords);
    }
}
