namespace Pictaro.App;

/// <summary>What the designers have set.</summary>
public static class GameSettings
{
    /// <summary>The pencil colours that everybody has, in their order in the tray.</summary>
    public static IReadOnlyList<Color> colorList { get; } =
    [
        .. new[]
        {
            "#000000", "#FFFFFF", "#8C97AD", "#9A5B32", "#D9381E", "#F47B3B", "#FFC12E", "#FFE3B0",
            "#0B8457", "#7CC96B", "#2A4BD0", "#8FC7F2", "#7A4BC2", "#F0718A", "#FFB9C0", "#2CA6A4",
        }.Select(Color.Parse),
    ];
}
