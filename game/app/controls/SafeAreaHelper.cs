namespace Pictaro.App;

/// <summary>A panel within the safe area that also tells the game how much of the screen is hidden.</summary>
public sealed class SafeAreaHelper : SafeAreaPanel
{
    /// <summary>Pixels that are hidden at the bottom.</summary>
    public static float CurrentSafeAreaYOffset { get; private set; }

    /// <summary>Pixels that are hidden at the top and the bottom together.</summary>
    public static float CurrentSafeAreaYOffsetDiff { get; private set; }

    public override void ApplySafeArea(Rect area)
    {
        base.ApplySafeArea(area);
        CurrentSafeAreaYOffset = area.Y;
        CurrentSafeAreaYOffsetDiff = Machine.ScreenSize.Y - area.Height;
    }
}
