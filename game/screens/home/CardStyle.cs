namespace Pictaro.Screens;

/// <summary>Reads the properties of a recommended player's card.</summary>
public static class CardStyle
{
    /// <summary>Why the player is recommended.</summary>
    public static string Label(CardProperties? properties) =>
        properties?.GetValueOrDefault("labeltext") switch
        {
            null => T("RECOMMENDED_TURN_TEXT"),
            "" => "",
            var key => T(key),
        };
}
