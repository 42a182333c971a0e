using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>What only X itself can be asked for.</summary>
static unsafe partial class XScreen
{
    /// <summary>
    /// The height of all screens together. SDL does not hear of a screen that is turned where a Wayland desktop shows the
    /// windows of X.
    /// </summary>
    public static int HeightAround(SDL_Window* window)
    {
        var display = SDL_GetPointerProperty(
            SDL_GetWindowProperties(window), SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        return GetGeometry(display, GetRoot(display), out _, out _, out _, out _, out var height, out _, out _) != 0
            ? (int)height
            : int.MaxValue;
    }

    [LibraryImport("libX11.so.6", EntryPoint = "XDefaultRootWindow")]
    private static partial nuint GetRoot(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XGetGeometry")]
    private static partial int GetGeometry(nint display, nuint window, out nuint root, out int x, out int y,
        out uint width, out uint height, out uint border, out uint depth);
}
