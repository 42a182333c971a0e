namespace Pictaro.Social;

// The searches that the server knows. The id alone chooses one; the name of the index is not sent.
public sealed partial class FinderManager
{
    public const string PlayerDocumentsIndex = "player_data";

    public const string FindPlayerByNameQueryID = "find-player-by-name";
    public const string FindPlayerByNameSubstringQueryID = "find-player-by-name-substring";
    public const string FindPlayerByEmailQueryID = "find-player-by-emailID";
    public const string FindPlayersByIDsQueryID = "find-players-by-ids";
    public const string FindPlayersByTimestampQueryID = "find-players-by-timestamp-type";
    public const string FindPlayersByTimestampWithUpperThresholdQueryID = "find-players-by-timestamp-type-with-ut";
    public const string FindGameFromPoolQueryID = "find-game-from-pool";

    /// <summary>Each rule by which players are recommended has a search of its own.</summary>
    public static string RuleQueryID(string rule) => "find-players-by-" + rule;
}
