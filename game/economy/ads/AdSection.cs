namespace Pictaro.Economy;

/// <summary>
/// The band on which the banner lies. It hangs above its screen, out of sight until screens, popups and notices draw
/// back to make room: so a banner covers nothing, and no screen needs a second layout.
/// </summary>
public static class AdSection
{
    const float Height = 240, Overhang = 120;

    public static SceneObject Build(SceneObject parent) =>
        parent.Panel("AdSection", Theme.Well, 0).At(-Overhang, -Height, CanvasRoot.Width + 2 * Overhang, Height).Object;

    internal static void MakeRoom(float height)
    {
        var root = UICanvasRoot.Instance;
        foreach (var layer in new[] { root.uiRoot, root.PopupContainer, root.NoticeContainer })
        {
            layer.Box.Scale = new(1 - height / CanvasRoot.Height);
            layer.Box.Position = new(0, -height / 2);
        }
    }
}
