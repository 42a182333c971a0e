namespace Pictaro.Economy;

/// <summary>
/// The band on which the banner lies. It hangs above its screen, out of sight until screens and popups draw back
/// to make room: so a banner covers nothing, and no screen needs a second layout.
/// </summary>
public static class AdSection
{
    const float Height = 240, Overhang = 120;

    public static SceneObject Build(SceneObject parent) =>
        parent.Panel("AdSection", Theme.Well, 0).At(-Overhang, -Height, CanvasRoot.Width + 2 * Overhang, Height).Object;

    internal static void MakeRoom(float height)
    {
        foreach (var layer in new[] { UICanvasRoot.Instance.uiRoot.Box, UICanvasRoot.Instance.PopupContainer.Box })
        {
            layer.Scale = new(1 - height / CanvasRoot.Height);
            layer.Position = new(0, -height / 2);
        }
    }
}
