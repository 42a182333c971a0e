namespace Pictaro.App;

/// <summary>What the design of the game fixes for everybody.</summary>
public static class GameSettings
{
    /// <summary>The colours that every player can draw with, in the order of the panel.</summary>
    public static IReadOnlyList<Color> colorList => Theme.Pencil;
}
