namespace Corvane.Ui;

/// <summary>
/// Sets how far a press may move before it is a drag. All controls and gestures compare with this one threshold.
/// </summary>
public sealed class CvEventSystem : Component
{
    bool useScreenDpi = true;
    int dpiDragThreshold = 50;

    /// <summary>Measures the threshold in units of the canvas, so that it is the same way on every screen.</summary>
    public bool UseScreenDPIForDragThreshold
    {
        get => useScreenDpi;
        set
        {
            useScreenDpi = value;
            if (value) SetDragThresholdBasedOnDPI();
        }
    }

    public int DpiDragThreshold
    {
        get => dpiDragThreshold;
        set
        {
            dpiDragThreshold = value;
            if (useScreenDpi) SetDragThresholdBasedOnDPI();
        }
    }

    public static SceneObject RootCanvas => CanvasRoot.Root;

    public void SetDragThresholdBasedOnDPI() => PointerInput.DragDistance = dpiDragThreshold;

    /// <summary>Whether the pointer is now too far from where it went down for a click.</summary>
    internal static bool IsBeyondThreshold(PointerEvent e) =>
        (int)Vector2.Distance(e.Position, e.PressPosition) > PointerInput.DragThreshold;

    protected override void OnEnabled()
    {
        if (useScreenDpi) SetDragThresholdBasedOnDPI();
    }
}
