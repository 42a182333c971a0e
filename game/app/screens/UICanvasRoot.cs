namespace Pictaro.App;

/// <summary>The canvas of the game: screens, popups above them, and above all a notice.</summary>
public sealed class UICanvasRoot : SingletonComponent<UICanvasRoot>
{
    public enum CanvasLayer { Default, Overlay, Debug }

    public SceneObject uiRoot { get; private set; } = null!;
    public SceneObject PopupContainer { get; private set; } = null!;
    public SceneObject NoticeContainer { get; private set; } = null!;

    /// <summary>All layers lie on the one canvas.</summary>
    public SceneObject GetCanvas(CanvasLayer layer) => uiRoot;

    public static float GetCanvasScaleFactor() => CanvasRoot.ScaleFactor;

    internal static void Build()
    {
        var canvas = CanvasRoot.Root;
        // Between two screens the calm ground shows, never a black window.
        canvas.Panel("Ground", Theme.Ground, 0);
        var root = canvas.Add<UICanvasRoot>();
        root.uiRoot = canvas.Group("Screens");
        root.uiRoot.Add<SafeAreaHelper>();
        root.PopupContainer = canvas.Group("Popups");
        root.NoticeContainer = canvas.Group("Notices");
    }
}
