namespace Pictaro.App;

/// <summary>Keeps its object within the part of the screen that nothing hides.</summary>
public sealed class SafeAreaHelper : Component
{
    Rect lastSafeArea;

    /// <summary>Pixels that are hidden at the bottom.</summary>
    public static float CurrentSafeAreaYOffset { get; private set; }

    /// <summary>Pixels that are hidden at the top and the bottom together.</summary>
    public static float CurrentSafeAreaYOffsetDiff { get; private set; }

    public static Rect GetSafeArea() => Machine.SafeArea;

    public void Refresh()
    {
        if (GetSafeArea() != lastSafeArea) ApplySafeArea(GetSafeArea());
    }

    public void ApplySafeArea(Rect area)
    {
        lastSafeArea = area;
        Box.AnchorMin = area.Min / Machine.ScreenSize;
        Box.AnchorMax = new Vector2(area.XMax, area.YMax) / Machine.ScreenSize;
        CurrentSafeAreaYOffset = area.Y;
        CurrentSafeAreaYOffsetDiff = Machine.ScreenSize.Y - area.Height;
    }

    protected override void Created() => Refresh();

    protected override void Update() => Refresh();
}

/// <summary>Moves something out of the way on a tall screen, and may give its own object another size there.</summary>
public sealed class TransformChangeNotch : Component
{
    public Box? TargetTransform { get; set; }
    public Vector2 Delta { get; set; }
    public Vector2? Scale { get; set; }

    public void UpdateTransform() => TargetTransform?.Position += Delta;

    protected override void Started()
    {
        if (!Utils.IsLongScreenDevice) return;
        UpdateTransform();
        if (Scale is { } scale) Box.Scale = scale;
    }
}
