namespace Vaelo;

/// <summary>
/// The portrait canvas on which everything lies. World positions are its units, measured from its centre, y upwards.
/// </summary>
public static class CanvasRoot
{
    public const float Width = 1080;
    public const float Height = 1920;

    static SceneObject? root;
    static float scaleFactor = 1;

    public static Rect Rect => new(-Width / 2, -Height / 2, Width, Height);

    /// <summary>Screen pixels per canvas unit; the host sets it when the window gets another size.</summary>
    public static float ScaleFactor
    {
        get => scaleFactor;
        set
        {
            if (!float.IsFinite(value) || value <= 0 || value == scaleFactor) return;
            scaleFactor = value;
            Engine.Redraw();
        }
    }

    /// <summary>The object under which screens and popups are built; each scene has its own.</summary>
    public static SceneObject Root
    {
        get
        {
            if (root is { IsAlive: true }) return root;
            root = new SceneObject("Canvas");
            root.Box.Fill();
            return root;
        }
    }

    /// <summary>From screen pixels, which have their origin at the bottom left, to a world position.</summary>
    public static Vector2 ToWorld(Vector2 screen) => screen / ScaleFactor + Rect.Min;

    public static Vector2 ToScreen(Vector2 world) => (world - Rect.Min) * ScaleFactor;
}
