using Cards = System.Collections.Generic.Dictionary<string, System.Collections.Generic.Dictionary<string, string>>;

namespace Pictaro.Opponents;

// The rules by which players are recommended, and how the card of each looks.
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

    /// <summary>By rule: the key of the label, and the colours as texts.</summary>
    public Cards CardProperties { get; } = new()
    {
        [PVPResponseTime] = Card("LABEL_2", "#0cb5fd", "#4e54ef", "#444786", "#e0ff17", "#eab403", "#d17600"),
        [DrawingsCount] = Card("LABEL_11", "#ff924d", "#fc686f", "#444786", "#3cf0cf", "#4181d8", "#0e489f"),
        [DWGSR] = Card("LABEL_6", "#00cee1", "#00a0e7", "#8A6F0A", "#ffa57e", "#ff4a86", "#9d0e66"),
        [EasyPicker] = Card("LABEL_13", "#ee0b15", "#b93366", "#2E5765", "#c0f46a", "#0a785b", "#0a785b"),
        [MediumPicker] = Card("LABEL_1", "#12affc", "#5746ed", "#0B1D28", "#3cf0cf", "#417fd7", "#0e489f"),
        [HardPicker] = Card("LABEL_3", "#e10044", "#e1002b", "#822525", "#faca22", "#ff693a", "#b82110"),
        [SpecialPicker] = Card("LABEL_5", "#f13f92", "#fc0ee5", "#8A6F0A", "#54e7f6", "#7b58f6", "#731ec4"),
        [GSR] = Card("LABEL_7", "#0fa1e1", "#1f47ba", "#8A6F0A", "#8dfca1", "#2ad7e5", "#0f97ae"),
        [PlayerLevel] = Card("LABEL_9", "#b6359c", "#e90e6f", "#8A6F0A", "#3ee0f6", "#4185d9", "#1e5faa"),
        [RMAR] = Card("LABEL_10", "#01d3c4", "#0088da", "#18739A", "#fff425", "#ff8816", "#c85000"),
        [LastActiveTime] = Card("LABEL_12", "#6f01e2", "#3825e6", "#427C90", "#56cfff", "#ab40ff", "#5f1ec4"),
        [LastOnlineTime] = Card("LABEL_4", "#00c970", "#008c4a", "#0A864A", "#00FFCD", "#2CA3FF", "#0a785b"),
        [CurrentTurns] = Card("LABEL_8", "#f69c07", "#e96700", "#444786", "#63f87a", "#1ba6b6", "#0a7378"),
        [YourTurns] = Card("YOUR_TURN_TEXT_LABEL", "#54ee34", "#01ca54", "#006c42", "#31ffd8", "#2b85f2", "#1A6298"),
        [TheirTurns] = Card("THEIR_TURN_TEXT_LABEL", "#ed3fb5", "#e91b77", "#630025", "#31ffd8", "#2b85f2", "#1A6298"),
    };

    /// <summary>All three are the one table.</summary>
    public Cards CardPropertiesForCarousel => CardProperties;
    public Cards CardPropertiesForTurnsList => CardProperties;
    public Cards CardPropertiesForFriendsList => CardProperties;

    /// <summary>The rules whose cards a bot may wear.</summary>
    public IReadOnlyList<string> RecommendedBotLabels { get; } =
        [PVPResponseTime, GSR, DWGSR, CurrentTurns, DrawingsCount];

    static Dictionary<string, string> Card(
        string label, string ribbonTop, string ribbonBottom, string shadow, string top, string bottom, string edge) =>
        new()
        {
            ["labeltext"] = label,
            ["ribbonColorTop"] = ribbonTop,
            ["ribbonColorBottom"] = ribbonBottom,
            ["ribbonShadowColor"] = shadow,
            ["cardColorTop"] = top,
            ["cardColorBottom"] = bottom,
            ["cardThicknessTop"] = edge,
            ["cardThicknessBottom"] = edge,
            ["labelTextColor"] = "#FFFFFF",
        };
}
