using Cards = System.Collections.Generic.Dictionary<string, System.Collections.Generic.Dictionary<string, string>>;

namespace Pictaro.Opponents;

// The rules by which players are recommended, and what the card of each says.
public sealed partial class PlayerRecommendationManager
{
    public const string PVPResponseTime = "pvpresponsetime";
    public const string DrawingsCount = "drawingscount";
    public const string DWGSR = "dwgsr";
    public const string EasyPicker = "easypicker";
    public const string MediumPicker = "mediumpicker";
    public const string HardPicker = "hardpicker";
    public const string SpecialPicker = "specialpicker";
    public const string GSR = "gsr";
    public const string PlayerLevel = "playerlevel";
    public const string RMAR = "rmar";
    public const string LastActiveTime = "lastactivetime";
    public const string LastOnlineTime = "lastonlinetime";
    public const string CurrentTurns = "currentturns";

    /// <summary>These two find nobody: they are the cards of running games.</summary>
    public const string YourTurns = "yourturns";
    public const string TheirTurns = "theirturns";

    /// <summary>By rule: the key of the label. All cards have the colours of the theme.</summary>
    public Cards CardProperties { get; } = new()
    {
        [PVPResponseTime] = Card("LABEL_2"),
        [DrawingsCount] = Card("LABEL_11"),
        [DWGSR] = Card("LABEL_6"),
        [EasyPicker] = Card("LABEL_13"),
        [MediumPicker] = Card("LABEL_1"),
        [HardPicker] = Card("LABEL_3"),
        [SpecialPicker] = Card("LABEL_5"),
        [GSR] = Card("LABEL_7"),
        [PlayerLevel] = Card("LABEL_9"),
        [RMAR] = Card("LABEL_10"),
        [LastActiveTime] = Card("LABEL_12"),
        [LastOnlineTime] = Card("LABEL_4"),
        [CurrentTurns] = Card("LABEL_8"),
        [YourTurns] = Card("YOUR_TURN_TEXT_LABEL"),
        [TheirTurns] = Card("THEIR_TURN_TEXT_LABEL"),
    };

    /// <summary>All three are the one table.</summary>
    public Cards CardPropertiesForCarousel => CardProperties;
    public Cards CardPropertiesForTurnsList => CardProperties;
    public Cards CardPropertiesForFriendsList => CardProperties;

    /// <summary>
    /// The rules whose cards a bot may wear. None says that he plays or draws a lot: by his profile he has done about as
    /// much as the player.
    /// </summary>
    public IReadOnlyList<string> RecommendedBotLabels { get; } = [PVPResponseTime, GSR, DWGSR, RMAR];

    static Dictionary<string, string> Card(string label) => new() { ["labeltext"] = label };
}
