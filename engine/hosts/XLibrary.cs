using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>What SDL leaves to the library of X, or does not ask it.</summary>
static unsafe partial class XLibrary
{
    /// <summary>The part of a locale that tells which bytes are a letter.</summary>
    const int Letters = 0;

    /// <summary>
    /// To be called before there is a connection to X. In the locale in which a program begins, the library never comes to
    /// the end of a Vietnamese or Chinese word that is being composed.
    /// </summary>
    public static void LearnLetters()
    {
        if (OperatingSystem.IsLinux() && SetLocale(Letters, "C.UTF-8") == 0) SetLocale(Letters, "");
    }

    /// <summary>
    /// When a window goes, SDL still asks X about the frame that the window manager is taking away. Left alone, the
    /// library ends the program because there is no answer.
    /// </summary>
    public static void OutliveErrors()
    {
        if (SDL_GetCurrentVideoDriver() == "x11") SetErrorHandler(&Ignore);
    }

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

    [UnmanagedCallersOnly]
    static int Ignore(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6", EntryPoint = "XSetErrorHandler")]
    private static partial nint SetErrorHandler(delegate* unmanaged<nint, nint, int> handler);

    [LibraryImport("libX11.so.6", EntryPoint = "XDefaultRootWindow")]
    private static partial nuint GetRoot(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XGetGeometry")]
    private static partial int GetGeometry(nint display, nuint window, out nuint root, out int x, out int y,
        out uint width, out uint height, out uint border, out uint depth);

    [LibraryImport("libc", EntryPoint = "setlocale", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint SetLocale(int part, string locale);
}
