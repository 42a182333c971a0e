/*
 * Holds one player's public record and converts it between typed properties and the stored JSON.
 * List is the single table of member names: Members.Write runs it to collect the properties and
 * Members.Read runs it to fill them, so both directions share one mapping. Parse makes a document
 * from stored JSON; changes that come as JSON go through Update, which writes the present state,
 * lays the changes over it and reads the whole back. The string in others passes from one Read to
 * the next Write. The version stays outside this round trip and is set by Parse alone.
 */
namespace Pictaro.Social;

/// <summary>
/// What everybody may know of a player: found by searches, shown beside drawings, asked by the matchmaking. Times are
/// in seconds.
/// </summary>
public sealed class PlayerProfileDocument
{
    const string VersionKey = "_version";

    /// <summary>
    /// For these members Update skips a null, so the id the document already has stays. For other
    /// members a null is laid over the old value and reaches Members.Read.
    /// </summary>
    static readonly string[] keptWhenMissing = ["quickMatchGameID", "autoStartGameID"];

    public long PlayerID { get; set; }
    /// <summary>
    /// ShownName treats null, an empty name and the player's own GivenName alike. With id 1234567
    /// the name "player_1234567" counts as none, and the player is shown by the last four digits,
    /// 4567; id 120005 gives 0005, padded with zeros.
    /// </summary>
    public string? PlayerName { get; set; }
    public long QuickMatchReadyTimestamp { get; set; }
    public long LastGameAccessedTimestamp { get; set; }
    public long LastUpdatedTimeStamp { get; set; }
    public long PlayerLevel { get; set; }
    public long PlayerXP { get; set; }
    public long NumDrawings { get; set; }
    public long NumGames { get; set; }
    public long LongestStreak { get; set; }
    public long CorrectGuessesCount { get; set; }
    public long FailedGuessesCount { get; set; }
    public long PvpResponseTime { get; set; }

    /// <summary>These are averages in percent.</summary>
    public double RandomMatchAcceptanceRate { get; set; }
    public double DrawnWordGuessSuccessRate { get; set; }
    public double GuessSuccessRate { get; set; }
    public double EasyWordPicked { get; set; }
    public double MediumWordPicked { get; set; }
    public double HardWordPicked { get; set; }
    public double SpecialWordPicked { get; set; }

    public long NumOfActiveTurns { get; set; }

    /// <summary>Games that wait for anybody to take them. Empty once somebody has.</summary>
    public long QuickMatchGameTimestamp { get; set; }
    public string QuickMatchGameID { get; set; } = "";
    public long AutoStartGameTimestamp { get; set; }
    public string AutoStartGameID { get; set; } = "";

    /// <summary>How the player appears on a social network.</summary>
    public string PlayerPictureUrl { get; set; } = "";
    /// <summary>
    /// Goes before PlayerName in ShownName as soon as it is not empty.
    /// </summary>
    public string DisplayName { get; set; } = "";

    /// <summary>By which others know the player. Whoever has chosen no name has a number.</summary>
    public string ShownName => DisplayName != "" ? DisplayName
        : string.IsNullOrEmpty(PlayerName) || PlayerName == GivenName(PlayerID)
            ? T("Player_Nameless", $"{PlayerID % 10_000:0000}")
        : PlayerName;

    public long HardDrawingsCount { get; set; }

    /// <summary>
    /// The icon properties have private setters and are assigned in List, so a replacement has to
    /// come in as JSON through Update.
    /// </summary>
    public FrameMapping AllFrameIconsAchieved { get; private set; } = [];
    public BadgeMapping AllBadgeIconsAchieved { get; private set; } = [];
    public ShownIcon<BadgeType>? BadgeSelected { get; private set; }
    public ShownIcon<FrameType>? FrameSelected { get; private set; }

    /// <summary>The server's count of the changes. Without it a save can only create.</summary>
    public int? Version { get; private set; }

    /// <summary>
    /// What Members.Read returned last. GetParams hands it back to Members.Write, so it has to be
    /// replaced together with the properties, as Update does.
    /// </summary>
    string others = "";

    /// <summary>The name of a player who has chosen none. Nobody else can have it.</summary>
    public static string GivenName(long playerId) => "player_" + ConvertInvariant.ToString(playerId);

    /// <summary>
    /// None for whatever is no document. A member of the wrong kind keeps its value: one bad member must not hide a
    /// player.
    /// </summary>
    public static PlayerProfileDocument? Parse(object? stored)
    {
        // The player's id is the one member a document cannot do without; with any other member
        // absent the property keeps its default.
        if (stored is not JsonObject json || !json.ContainsKey("playerID")) return null;
        // The version is taken here because List does not name it and Update strips it from what
        // it reads.
        var document = new PlayerProfileDocument { Version = json.GetNullableInt(VersionKey, null) };
        document.Update(json);
        return document;
    }

    /// <summary>
    /// Runs the full round trip of Update for a single member, so several changes are cheaper in
    /// one Update. A null for one of keptWhenMissing changes nothing.
    /// </summary>
    public void UpdateProperty(string key, object? value) => Update(new() { [key] = value });

    /// <summary>Changes the members that are named.</summary>
    public void Update(JsonObject changes)
    {
        // Starting from the present state is what lets a change be partial: a member that is not
        // named is read back with the value it had.
        var members = GetParams();
        foreach (var (key, value) in changes)
            if (value is not null || !keptWhenMissing.Contains(key)) members[key] = value;
        // Keeps the version out of others, and so out of what GetParams returns later. A version
        // inside the changes therefore does not alter Version either.
        members.Remove(VersionKey);
        // Fills the properties through List and renews others in the same step.
        others = Members.Read(members, List);
    }

    /// <summary>Everything that a save sends.</summary>
    public JsonObject GetParams()
    {
        var members = Members.Write(List, others);
        // Icons that are null or an empty object are left out of the save altogether instead of
        // being sent as such. Update starts from this same result, so they are absent there too
        // unless the changes name them.
        foreach (var key in new[] { "frameIconTypes", "badgeIconTypes", "badgeSelected", "frameSelected" })
            if (members[key] is null or JsonObject { Count: 0 }) members.Remove(key);
        return members;
    }

    /// <summary>
    /// Runs for reading and for writing, so each line must pass the present value and assign the
    /// result to the same property. A new member needs one line here, and its name must not change
    /// afterwards, or documents already stored lose the value.
    /// </summary>
    void List(Members m)
    {
        PlayerID = m.Number("playerID", PlayerID);
        PlayerName = m.TextOrNone("playerName", PlayerName);
        QuickMatchReadyTimestamp = m.Number("quickMatchReadyTimestamp", QuickMatchReadyTimestamp);
        LastGameAccessedTimestamp = m.Number("lastGameAccessedTimestamp", LastGameAccessedTimestamp);
        LastUpdatedTimeStamp = m.Number("lastUpdatedTimestamp", LastUpdatedTimeStamp);
        // The stored name often differs from the property's: level for PlayerLevel, drawingsCount
        // for NumDrawings, hardWordsCount for HardDrawingsCount. Callers of UpdateProperty must
        // use the stored one.
        PlayerLevel = m.Number("level", PlayerLevel);
        PlayerXP = m.Number("XP", PlayerXP);
        NumDrawings = m.Number("drawingsCount", NumDrawings);
        NumGames = m.Number("gamesCount", NumGames);
        LongestStreak = m.Number("longestStreak", LongestStreak);
        CorrectGuessesCount = m.Number("correctGuessCount", CorrectGuessesCount);
        FailedGuessesCount = m.Number("failedGuessCount", FailedGuessesCount);
        PvpResponseTime = m.Number("pvpResponseTime", PvpResponseTime);
        RandomMatchAcceptanceRate = m.Real("randomMatchAcceptanceRate", RandomMatchAcceptanceRate);
        DrawnWordGuessSuccessRate = m.Real("drawnWordGuessSuccessRate", DrawnWordGuessSuccessRate);
        GuessSuccessRate = m.Real("guessSuccessRate", GuessSuccessRate);
        EasyWordPicked = m.Real("easyWordPicked", EasyWordPicked);
        MediumWordPicked = m.Real("mediumWordPicked", MediumWordPicked);
        HardWordPicked = m.Real("hardWordPicked", HardWordPicked);
        SpecialWordPicked = m.Real("specialWordPicked", SpecialWordPicked);
        NumOfActiveTurns = m.Number("numOfActiveTurns", NumOfActiveTurns);
        QuickMatchGameTimestamp = m.Number("quickMatchGameTimestamp", QuickMatchGameTimestamp);
        QuickMatchGameID = m.Text("quickMatchGameID", QuickMatchGameID);
        AutoStartGameTimestamp = m.Number("autoStartGameTimestamp", AutoStartGameTimestamp);
        AutoStartGameID = m.Text("autoStartGameID", AutoStartGameID);
        PlayerPictureUrl = m.Text("playerPictureUrl", PlayerPictureUrl);
        DisplayName = m.Text("displayName", DisplayName);
        HardDrawingsCount = m.Number("hardWordsCount", HardDrawingsCount);
        // Icons have a form of their own in JSON, so each of these four lines gives a pair of
        // functions, the first for writing and the second for parsing. The two must stay each
        // other's inverse.
        AllFrameIconsAchieved = m.Other("frameIconTypes", AllFrameIconsAchieved, IconLists.GetBlobSaveObject,
            IconLists.ParseFrameIconsOfEvents);
        AllBadgeIconsAchieved = m.Other("badgeIconTypes", AllBadgeIconsAchieved, IconLists.GetBlobSaveObject,
            IconLists.ParseBadgeIconsOfType);
        BadgeSelected = m.Other("badgeSelected", BadgeSelected, IconLists.GetBadgeSelectedBlobSave,
            IconLists.ParseBadgeSelected);
        FrameSelected = m.Other("frameSelected", FrameSelected, IconLists.GetFrameSelectedBlobSave,
            IconLists.ParseFrameSelected);
    }
}
