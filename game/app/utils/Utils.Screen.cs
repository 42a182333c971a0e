namespace Pictaro.App;

public static partial class Utils
{
    /// <summary>What the window shows, in units of the canvas.</summary>
    public static float WorldHeight => CanvasRoot.Height;
    public static float WorldWidth => CanvasRoot.Width;

    /// <summary>Pixels to a unit of the canvas.</summary>
    public static float XScale => Machine.ScreenSize.X / CanvasRoot.Width;
    public static float YScale => Machine.ScreenSize.Y / CanvasRoot.Height;

    /// <summary>Taller than twice its width.</summary>
    public static bool IsLongScreenDevice => Machine.WindowSize.Y >= 2 * Machine.WindowSize.X;

    /// <summary>Only a large Android device is one; a window is laid out as a phone is.</summary>
    public static bool IsTablet => OperatingSystem.IsAndroid()
        && MathF.Max(Machine.ScreenSize.X, Machine.ScreenSize.Y) >= 800
        && Machine.ScreenSize.Length() / Machine.ScreenDensity >= 6.5f;

    /// <summary>In pixels. As with a finger, there is none while nothing presses.</summary>
    public static Vector2 MousePosition => PointerInput.IsHeld ? PointerInput.Primary.Position : default;

    /// <summary>Both in this frame.</summary>
    public static bool MouseDown => PointerInput.WentDown;
    public static bool MouseUp => PointerInput.WentUp;
    public static bool MouseNone => !PointerInput.IsHeld;

    /// <summary>Where the pivot of one lies in the other, seen from that one's lower left corner.</summary>
    public static Vector2 SwitchToRectangle(Box from, Box to) =>
        to.ToLocal(CanvasRoot.ToScreen(from.WorldPosition)) - new Vector2(to.Rect.X, to.Rect.Y);

    /// <summary>None for an object that hangs on no canvas.</summary>
    public static UICanvasRoot? GetCanvas(SceneObject child) => child.GetAbove<UICanvasRoot>();

    public static void DestroyAllChildren(SceneObject parent)
    {
        foreach (var child in parent.Children.Reverse().ToList()) child.Destroy();
    }

    /// <summary>Seconds of the clip that was started last, if that is its name; else 0.</summary>
    public static float GetAnimationLength(Animator? animator, string animationName) =>
        animator?.Current == animationName ? animator.LengthOf(animationName) : 0;
}
