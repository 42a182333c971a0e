namespace Pictaro.Records;

/// <summary>All games that the player takes part in, in the order in which they came.</summary>
public sealed class GameListBlob(Pid owner, bool create) : BaseBlob<GameListData>(owner, "gamelist", create, new(owner.Value))
{
    internal override string Function => "gameListBlob";

    internal override Action OnSaving(string text) => () => Data.OnSaved(text);
}

public sealed class GameListData(long owner) : BaseBlobData
{
    /// <summary>The list as it last stood on the server.</summary>
    List<GameListEntry> stored = [];

    public long Owner { get; } = owner;
    public List<GameListEntry> GameList { get; private set; } = [];

    /// <summary>The owner goes first; the server takes it out, so that every element of the stored list is a game.</summary>
    public override string ToStringData() =>
        RecordText.Write(GameList.Select(entry => Members.Write(entry.List)).Prepend(new() { ["Owner"] = Owner }).ToList());

    /// <summary>Games that were added or deleted here since the last save stay so: another copy of the game may have saved its list meanwhile.</summary>
    public override void MergeFrom(string text)
    {
        if (Read(text) is not { } loaded) return;
        var changed = GameList.Except(stored).ToList();
        var removed = stored.Except(GameList).ToHashSet();
        GameList = [.. loaded.Where(entry => !removed.Contains(entry) && !changed.Exists(mine => mine.UniqueID == entry.UniqueID)), .. changed];
        stored = loaded;
    }

    internal void OnSaved(string text) => stored = Read(text) ?? [];

    static List<GameListEntry>? Read(string text) => RecordText.ReadList(text)?.ConvertAll(GameListEntry.Read).FindAll(entry => entry.UniqueID.Length > 0);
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

    public string GameID => GamePrefix + UniqueID;
    public string DrawingKey => "drawing_" + UniqueID;
    public string GuessTrackKey => "guessing_" + UniqueID;

    public const string GamePrefix = "game_";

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
