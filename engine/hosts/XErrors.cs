using static SDL.SDL3;

namespace Vaelo;

/// <summary>
/// When a window goes, SDL still asks X about the frame that the window manager is taking away. Left alone, the library
/// of X ends the program because there is no answer.
/// </summary>
static unsafe partial class XErrors
{
    public static void Outlive()
    {
        if (SDL_GetCurrentVideoDriver() == "x11") SetHandler(&Ignore);
    }

    [UnmanagedCallersOnly]
    static int Ignore(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6", EntryPoint = "XSetErrorHandler")]
    private static partial nint SetHandler(delegate* unmanaged<nint, nint, int> handler);
}
