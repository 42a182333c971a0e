namespace Pictaro.Economy;

/// <summary>
/// The band on which the banner lies. It hangs above its screen, out of sight until screens, popups and notices draw
/// back to make room: so a banner covers nothing.
/// </summary>
public static class AdSection
{
    const float Height = 240, Overhang = 120;

    public static SceneObject Build(SceneObject parent) =>
        parent.Panel("AdSection", Theme.Well, 0).At(-Overhang, -Height, CanvasRoot.Width + 2 * Overhang, Height).Object;

    internal static void MakeRoom(float height)
    {
        var canvas = UICanvasRoot.Instance.Object;
        (canvas.Get<BannerRoom>() ?? canvas.Add<BannerRoom>()).Height = height;
    }
}

/// <summary>
/// Pages are laid out in the height that a banner leaves. The screens of a turn become smaller as a whole: their paper
/// has the same proportions for everybody.
/// </summary>
sealed class BannerRoom : Component
{
    public float Height { get; set; }

    static bool IsTurn => GameStateManager.Instance.CurrentState()
        is GameStateDrawing or GameStateGuessing or GameStatePlayback or SoloDrawingState;

    protected override void Update()
    {
        var root = UICanvasRoot.Instance;
        var isTurn = IsTurn;
        foreach (var layer in new[] { root.uiRoot, root.PopupContainer, root.NoticeContainer })
        {
            layer.Box.Scale = new(isTurn ? 1 - Height / CanvasRoot.Height : 1);
            layer.Box.SizeDelta = new(0, isTurn ? 0 : -Height);
            layer.Box.Position = new(0, -Height / 2);
        }
    }
}
