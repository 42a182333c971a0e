using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>
/// With Alt or Super held, people on Linux take a window at any place and move it. That press is for the window manager
/// alone, but on X11 SDL hears of it, too. Under Wayland none comes through.
/// </summary>
static unsafe partial class WindowGrip
{
    /// <summary>Mod1Mask and Mod4Mask of X.</summary>
    const uint grips = 1 << 3 | 1 << 6;

    static readonly bool isWayland = Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") is { Length: > 0 };

    public static bool IsHeld(SDL_Window* window)
    {
        if (isWayland) return false;
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0) return false;
        var id = SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        // SDL's own list of held keys may still have the Alt of an Alt+Tab.
        QueryPointer(display, (nuint)id, out _, out _, out _, out _, out _, out _, out var held);
        return (held & grips) != 0;
    }

    [LibraryImport("libX11.so.6", EntryPoint = "XQueryPointer")]
    private static partial int QueryPointer(nint display, nuint window, out nuint root, out nuint child,
        out int rootX, out int rootY, out int x, out int y, out uint held);
}
