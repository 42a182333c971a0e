/*
 * Anchors its box to the safe area as fractions of the screen size, checked on creation and on
 * every update but written only when the area differs from the last one applied.
 */
namespace Corvane.Ui;

/// <summary>Keeps its object within the part of the screen that nothing hides.</summary>
public class SafeAreaPanel : Component
{
    Rect lastSafeArea;

    public static Rect GetSafeArea() => Machine.SafeArea;

    public void Refresh()
    {
        if (GetSafeArea() != lastSafeArea) ApplySafeArea(GetSafeArea());
    }

    public virtual void ApplySafeArea(Rect area)
    {
        // Refresh compares with this, so an override that leaves it unset is called again on later
        // updates.
        lastSafeArea = area;
        Box.AnchorMin = area.Min / Machine.ScreenSize;
        Box.AnchorMax = new Vector2(area.XMax, area.YMax) / Machine.ScreenSize;
    }

    protected override void Created() => Refresh();

    protected override void Update() => Refresh();
}
