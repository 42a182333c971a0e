/*
 * Keeps a player's profile, settings and game progress, and turns them into the stored text and
 * back. The record has two parts, PlayerData and GameProgressData, and the record and both parts
 * each have a List method that names their members once. Members runs that list in both
 * directions: ToStringData collects the values with it, MergeFrom assigns them. A load fills the
 * two part objects in place. What a level does not know goes into that level's own others text,
 * and the next write puts it back. PlayerBlob ties the data to its owner and supplies a missing id
 * after a load.
 */
namespace Pictaro.Records;

/// <summary>What the player's own game keeps about the player.</summary>
public sealed class PlayerBlob : OwnBlob<PlayerBlobData>
{
    /// <summary>The name of everybody who has not got one yet.</summary>
    public const string NoName = "player";

    public PlayerBlob(Pid owner, bool create)
        : base(owner, "user", create, InitializePlayerData(owner.Value, NoName)) { }

    /// <summary>
    /// The nested initializer writes into the PlayerData that PlayerBlobData has already made, so
    /// that property has to start as an object, not as null.
    /// </summary>
    public static PlayerBlobData InitializePlayerData(long playerID, string playerName) =>
        new() { PlayerData = { PlayerID = playerID, PlayerName = playerName } };

    /// <summary>Changed since the last save.</summary>
    public bool IsDirty { get; set; }

    /// <summary>
    /// Saves and deletions go to this path below "blob", as "blob/playerBlob"; a load goes by
    /// ReadPath instead.
    /// </summary>
    internal override string Function => "playerBlob";

    public override void MergeFrom(string text)
    {
        base.MergeFrom(text);
        // The list reads a missing id as 0, even over the one set in the constructor, so the
        // owner's is put back here. This has to follow the merge. Any other stored id stays.
        if (Data.PlayerData.PlayerID == 0) Data.PlayerData.PlayerID = Owner.Value;
    }
}

public sealed class PlayerBlobData : BaseBlobData
{
    public PlayerData PlayerData { get; set; } = new();
    public GameProgressData GameProgressData { get; set; } = new();

    /// <summary>
    /// Only members beside the two parts. Unknown ones inside a part are kept by that part.
    /// </summary>
    string others = "";

    public override string ToStringData() => RecordText.Write(Members.Write(List, others));

    public override void MergeFrom(string text)
    {
        // Empty text changes nothing. Damaged text throws before any member is touched, and so
        // before LambdaService.Fill gives the record the stored version.
        if (RecordText.ReadObject(text) is { } json) others = Members.Read(json, List);
    }

    /// <summary>
    /// Runs for loading and for writing, and when writing each property just gets its own value
    /// back. A load runs it twice: once to assign, then once as a write to learn which keys are
    /// known.
    /// </summary>
    void List(Members m)
    {
        // Merge returns the object it was called on, so references to PlayerData stay good after a
        // load. Lists inside it are replaced by new ones.
        PlayerData = m.Other("PlayerData", PlayerData, player => player.Write(), PlayerData.Merge);
        GameProgressData =
            m.Other("GameProgressData", GameProgressData, progress => progress.Write(), GameProgressData.Merge);
    }
}

/// <summary>Profile, settings and the bookkeeping of features. Times are in seconds.</summary>
public sealed class PlayerData
{
    public long PlayerID { get; set; }
    public string? PlayerName { get; set; } = "";
    public string? PlayerEmailID { get; set; } = "";
    public string Language { get; set; } = "";

    /// <summary>
    /// An entry for each game with a bot. In this and the next three lists the parts of an entry are joined by ":".
    /// </summary>
    public List<string> PersistentBotData { get; set; } = [];
    public List<string> FollowUpGameParamsList { get; set; } = [];
    public List<string> SeenBotDrawings { get; set; } = [];
    public List<string> PersistentAutoStartDataList { get; set; } = [];

    /// <summary>Ids of tutorials.</summary>
    public List<string> CompletedFTUES { get; set; } = [];
    public long LastLoginTimestamp { get; set; }
    public bool IsFacebookAlreadyConnected { get; set; }
    public long SessionCount { get; set; }
    public string CCPAStatus { get; set; } = "";

    /// <summary>Of the terms and the privacy policy that the player accepted.</summary>
    public int TOSPPVersion { get; set; } = -1;
    public int DynamicPopupVersion { get; set; } = -1;
    public bool IsAutoStartEnabledByUX { get; set; } = true;
    public int NumTurnsAutoStartGames { get; set; }
    public long DxAutoStartBaseTimestamp { get; set; }

    /// <summary>When it was last checked whether the player has been away for long.</summary>
    public long SessionTime { get; set; }

    /// <summary>When it was last checked which friends have stopped playing.</summary>
    public long FacebookFriendsLapserTime { get; set; }
    public long StatsSessionDayStartTime { get; set; }
    public long StatsSessionDaySessionCount { get; set; }
    public string RegionalAgeGateState { get; set; } = "";
    public long RegionalAgeGateCooldown { get; set; }

    string others = "";

    internal JsonObject Write() => Members.Write(List, others);

    internal PlayerData Merge(object? stored)
    {
        // When the part is absent or no object, nothing changes: members keep their values and
        // others keeps what an earlier load found.
        if (stored is JsonObject json) others = Members.Read(json, List);
        return this;
    }

    /// <summary>
    /// What a missing member becomes depends on the call: Number and Flag keep the present value
    /// unless told otherwise, Text gives "", TextOrNone gives null, and Texts gives an empty list.
    /// </summary>
    void List(Members m)
    {
        PlayerID = m.Number("PlayerID", PlayerID, missing: 0);
        // A stored record without a name gives null here, not the NoName that the constructor set.
        PlayerName = m.TextOrNone("PlayerName", PlayerName);
        PlayerEmailID = m.TextOrNone("PlayerEmailID", PlayerEmailID);
        Language = m.Text("Language", Language);
        PersistentBotData = m.Texts("PersistentBotData", PersistentBotData);
        FollowUpGameParamsList = m.Texts("FollowUpGameParamsList", FollowUpGameParamsList);
        SeenBotDrawings = m.Texts("SeenBotDrawings", SeenBotDrawings);
        LastLoginTimestamp = m.Number("LastLoginTimestamp", LastLoginTimestamp);
        IsFacebookAlreadyConnected = m.Flag("IsFacebookAlreadyConnected", IsFacebookAlreadyConnected);
        SessionCount = m.Number("SessionCount", SessionCount);
        IsAutoStartEnabledByUX = m.Flag("IsAutoStartEnabledByUX", IsAutoStartEnabledByUX);
        DxAutoStartBaseTimestamp = m.Number("DxAutoStartBaseTimestamp", DxAutoStartBaseTimestamp);
        // The key differs from the property's name, as it does for FacebookFriendsLapserTime. The
        // keys are the stored format: under a changed one, the old value would no longer be read
        // and would end up among the others.
        PersistentAutoStartDataList = m.Texts("PersistentAutoStartData", PersistentAutoStartDataList);
        NumTurnsAutoStartGames = m.Number("NumTurnsAutoStartGames", NumTurnsAutoStartGames);
        CCPAStatus = m.Text("CCPAStatus", CCPAStatus);
        TOSPPVersion = m.Number("TOSPPVersion", TOSPPVersion);
        DynamicPopupVersion = m.Number("DynamicPopupVersion", DynamicPopupVersion);
        SessionTime = m.Number("SessionTime", SessionTime);
        FacebookFriendsLapserTime = m.Number("FacebookLapserTimeKey", FacebookFriendsLapserTime);
        StatsSessionDayStartTime = m.Number("StatsSessionDayStartTime", StatsSessionDayStartTime);
        StatsSessionDaySessionCount = m.Number("StatsSessionDaySessionCount", StatsSessionDaySessionCount);
        CompletedFTUES = m.Texts("CompletedFTUES", CompletedFTUES);
        RegionalAgeGateState = m.Text("RegionalAgeGateState", RegionalAgeGateState);
        RegionalAgeGateCooldown = m.Number("RegionalAgeGateCooldown", RegionalAgeGateCooldown);
    }
}

/// <summary>How the player has got on. Whatever is missing in the stored record starts anew.</summary>
public sealed class GameProgressData
{
    public List<string> LastDrawnWords { get; set; } = [];
    public List<string> LastGuessedWords { get; set; } = [];
    public int NumDrawings { get; set; }
    public int NumGamesPlayed { get; set; }
    public int NumTurns { get; set; }
    public int NumCorrectGuesses { get; set; }
    public int NumFailGuesses { get; set; }
    public int EasyWordsCount { get; set; }
    public int MediumWordsCount { get; set; }
    public int HardWordsCount { get; set; }
    public int SpecialWordsCount { get; set; }

    /// <summary>Since the player began. The four before it are those of the current day.</summary>
    public int HardDrawings { get; set; }

    /// <summary>Guesses of the current day.</summary>
    public int CurrentNumCorrectGuesses { get; set; }
    public int CurrentNumFailGuesses { get; set; }
    /// <summary>
    /// Holds only until a load: a stored part without this member makes it null.
    /// </summary>
    public string? CurrentDay { get; set; } = "01/01/2001 00:00:00";
    public string? RollingAverageData { get; set; } = "";

    /// <summary>Never proposed as opponents.</summary>
    public List<long> ExcludedPlayerIDs { get; set; } = [];
    /// <summary>
    /// A new object starts at 1, but a stored part without this member gives 0.
    /// </summary>
    public int CurrentWordDifficulty { get; set; } = 1;

    /// <summary>How many words of that difficulty have been offered.</summary>
    public int CurrentWordDifficultyCount { get; set; }

    /// <summary>
    /// Over all games. Others could once write any number into a game: one far beyond what the player's own guesses allow,
    /// of which earlier versions have lost some, counts as none.
    /// </summary>
    public int OverallLongestStreak
    {
        // With 10 correct guesses the limit is 1020, so 1020 is given as it is and 1021 as 0. The
        // write pass at the end of each load assigns this result back, so a refused number is then
        // gone from the field too.
        get => field <= 2 * NumCorrectGuesses + 1000 ? field : 0;
        set;
    }
    public Dictionary<string, bool> SoloLevelsPlayed { get; set; } = [];

    string others = "";

    internal JsonObject Write() => Members.Write(List, others);

    internal GameProgressData Merge(object? stored)
    {
        if (stored is JsonObject json) others = Members.Read(json, List);
        return this;
    }

    void List(Members m)
    {
        LastDrawnWords = m.Other("LastDrawnWords", LastDrawnWords, JoinWords, SplitWords);
        LastGuessedWords = m.Other("LastGuessedWords", LastGuessedWords, JoinWords, SplitWords);
        CurrentWordDifficulty = m.Number("CurrWordDifficulty", CurrentWordDifficulty, missing: 0);
        CurrentWordDifficultyCount = m.Number("CurrWordDiffCount", CurrentWordDifficultyCount, missing: 0);
        NumDrawings = m.Number("NumDrawings", NumDrawings, missing: 0);
        NumGamesPlayed = m.Number("NumGamesPlayed", NumGamesPlayed, missing: 0);
        NumCorrectGuesses = m.Number("NumCorrectGuesses", NumCorrectGuesses, missing: 0);
        NumFailGuesses = m.Number("NumFailGuesses", NumFailGuesses, missing: 0);
        NumTurns = m.Number("NumTurns", NumTurns, missing: 0);
        CurrentNumCorrectGuesses = m.Number("CurrentNumCorrectGuesses", CurrentNumCorrectGuesses, missing: 0);
        CurrentNumFailGuesses = m.Number("CurrentNumFailGuesses", CurrentNumFailGuesses, missing: 0);
        CurrentDay = m.TextOrNone("CurrentDay", CurrentDay);
        RollingAverageData = m.TextOrNone("RollingAverageData", RollingAverageData);
        EasyWordsCount = m.Number("EasyWordsCount", EasyWordsCount, missing: 0);
        MediumWordsCount = m.Number("MediumWordsCount", MediumWordsCount, missing: 0);
        HardWordsCount = m.Number("HardWordsCount", HardWordsCount, missing: 0);
        SpecialWordsCount = m.Number("SpecialWordsCount", SpecialWordsCount, missing: 0);
        // Has to come after HardWordsCount, whose freshly loaded value stands in when this member
        // is missing: a record with 7 hard words and no HardDrawings starts at 7.
        HardDrawings = m.Number("HardDrawings", HardDrawings, missing: HardWordsCount);
        ExcludedPlayerIDs = m.Other("ExcludedPlayerIDs", ExcludedPlayerIDs, ids => string.Join(',', ids), ReadIds);
        OverallLongestStreak = m.Number("OverallLongestStreak", OverallLongestStreak, missing: 0);
        SoloLevelsPlayed = m.Other("SoloLevelsPlayed", SoloLevelsPlayed, Utils.GetObjectDict, ReadLevels);
    }

    /// <summary>
    /// A word must not contain a comma, or it comes back as two.
    /// </summary>
    static string JoinWords(List<string> words) => string.Join(',', words);

    /// <summary>
    /// Empty pieces are dropped, so "" gives an empty list and not one empty word. Anything stored
    /// that is not text gives an empty list as well.
    /// </summary>
    static List<string> SplitWords(object? stored) =>
        stored is string words ? [.. words.Split(',', StringSplitOptions.RemoveEmptyEntries)] : [];

    /// <summary>Only digits count, whatever stands between them.</summary>
    static List<long> ReadIds(object? stored)
    {
        var ids = new List<long>();
        // "[12, 34]" gives 12 and 34. A piece without digits, or with a number too large for a
        // long, is passed over; a minus sign is lost, and duplicates stay.
        foreach (var piece in (stored as string ?? "").Split(','))
            if (long.TryParse(string.Concat(piece.Where(char.IsAsciiDigit)), out var id)) ids.Add(id);
        return ids;
    }

    /// <summary>
    /// Builds a new dictionary with an entry for each stored level, so levels known only here do
    /// not survive a load. Anything but an object gives an empty one.
    /// </summary>
    static Dictionary<string, bool> ReadLevels(object? stored) =>
        stored is JsonObject levels
            ? levels.Keys.ToDictionary(level => level, level => Utils.GetBoolOrDefault(levels, level))
            : [];
}
