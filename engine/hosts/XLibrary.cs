using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>What SDL leaves to the library of X, or does not ask it.</summary>
static unsafe partial class XLibrary
{
    /// <summary>The part of a locale that tells which bytes are a letter.</summary>
    const int Letters = 0;

    /// <summary>
    /// To be called before there is a connection to X: SDL opens the input method in the locale that the environment
    /// names. In one without all letters the first Vietnamese or Chinese word that is composed ends the program.
    /// </summary>
    public static void ChooseLetters()
    {
        if (!OperatingSystem.IsLinux()) return;
        var named = Marshal.PtrToStringUTF8(SetLocale(Letters, ""));
        if (named?.Contains("utf", StringComparison.OrdinalIgnoreCase) != true)
            SetVariable("LC_ALL", "C.UTF-8", overwrite: 1);
    }

    /// <summary>
    /// Where the environment names an input method that isn't running, SDL takes each byte of a letter for one, and
    /// nobody sees that in a password. True when it has looked for one in vain, and has to look again.
    /// </summary>
    public static bool ForgetMissingInputMethod()
    {
        if (Environment.GetEnvironmentVariable("XMODIFIERS") is null or ""
            || OpenDisplay(0) is var display && display == 0) return false;
        UseLetters(all: true);
        SetModifiers("");
        var method = OpenInputMethod(display, 0, 0, 0);
        if (method != 0) CloseInputMethod(method);
        else SetVariable("XMODIFIERS", "@im=none", overwrite: 1);
        UseLetters(all: false);
        CloseDisplay(display);
        return method == 0;
    }

    /// <summary>
    /// In the locale in which a program begins, the library never comes to the end of such a word. But in any other, some
    /// programs can't read the title that a window is opened with.
    /// </summary>
    public static void UseLetters(bool all)
    {
        if (OperatingSystem.IsLinux()) SetLocale(Letters, all ? "" : "C");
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
    /// Of the screen on which the window's upper edge lies. SDL also knows those that were switched off with their cable
    /// in, and does not hear of every one that is turned, moved or grows. 0 where none is lit, null without the library.
    /// </summary>
    public static int? HeightUnder(SDL_Window* window)
    {
        if (!NativeLibrary.TryLoad("libXrandr.so.2", out _)) return null;
        int x, y, width;
        SDL_GetWindowPosition(window, &x, &y);
        SDL_GetWindowSize(window, &width, null);
        var middle = new SDL_Point { x = x + width / 2, y = y };
        var display = SDL_GetPointerProperty(
            SDL_GetWindowProperties(window), SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        var screens = GetMonitors(display, GetRoot(display), onlyLit: 1, out var count);
        var height = 0;
        for (var i = 0; i < count; i++)
        {
            var place = screens[i].Place;
            if (SDL_PointInRect(&middle, &place)) height = place.h;
        }
        if (screens != null) FreeMonitors(screens);
        return height;
    }

    [UnmanagedCallersOnly]
    static int Ignore(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6", EntryPoint = "XOpenDisplay")]
    private static partial nint OpenDisplay(nint name);

    [LibraryImport("libX11.so.6", EntryPoint = "XCloseDisplay")]
    private static partial int CloseDisplay(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XSetLocaleModifiers", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint SetModifiers(string added);

    [LibraryImport("libX11.so.6", EntryPoint = "XOpenIM")]
    private static partial nint OpenInputMethod(nint display, nint resources, nint name, nint group);

    [LibraryImport("libX11.so.6", EntryPoint = "XCloseIM")]
    private static partial int CloseInputMethod(nint method);

    [LibraryImport("libX11.so.6", EntryPoint = "XSetErrorHandler")]
    private static partial nint SetErrorHandler(delegate* unmanaged<nint, nint, int> handler);

    [LibraryImport("libX11.so.6", EntryPoint = "XDefaultRootWindow")]
    private static partial nuint GetRoot(nint display);

    [LibraryImport("libXrandr.so.2", EntryPoint = "XRRGetMonitors")]
    private static partial Monitor* GetMonitors(nint display, nuint root, int onlyLit, out int count);

    [LibraryImport("libXrandr.so.2", EntryPoint = "XRRFreeMonitors")]
    private static partial void FreeMonitors(Monitor* monitors);

    [LibraryImport("libc", EntryPoint = "setlocale", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint SetLocale(int part, string locale);

    /// <summary>For libraries: what .NET sets, they do not see.</summary>
    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);

    /// <summary>Of what the library tells of a screen, behind its name and three numbers.</summary>
    [StructLayout(LayoutKind.Explicit, Size = 56)]
    readonly record struct Monitor([field: FieldOffset(20)] SDL_Rect Place);
}
