/*
 * Serves the game's requests for clipboard, icon, links and text input through SDL. The window can
 * be replaced while the game runs, so its handle is read from HostWindow at each use. ShowIcon and
 * ExpectText each remember their latest call, and Reopened repeats both on the new window.
 */
using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>The player's own machine, reached through the window.</summary>
sealed unsafe class WindowPlatform : Platform
{
    readonly HostWindow window;
    readonly Func<Vector2, Vector2> toWindow;
    /// <summary>
    /// They do nothing until the first real call, so a reopening before that is harmless.
    /// </summary>
    Action showIcon = () => { }, expectText = () => { };

    public WindowPlatform(HostWindow window, Func<Vector2, Vector2> toWindow)
    {
        this.window = window;
        this.toWindow = toWindow;
        window.Reopened += () =>
        {
            showIcon();
            expectText();
        };
    }

    public override string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public override void ShowIcon(SKImage icon)
    {
        // The image is read again for a new window, so it must not be disposed while the window
        // may still be reopened.
        showIcon = () => ShowIcon(icon);
        using var pixels = new SKBitmap(
            new SKImageInfo(icon.Width, icon.Height, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        icon.ReadPixels(pixels.PeekPixels());
        // The surface borrows the bitmap's memory, so it is destroyed before the bitmap goes. SDL
        // names the format by its packed value, which on little-endian machines lies in memory as
        // BGRA.
        var surface = SDL_CreateSurfaceFrom(pixels.Width, pixels.Height, SDL_PixelFormat.SDL_PIXELFORMAT_ARGB8888,
            pixels.GetPixels(), pixels.RowBytes);
        SDL_SetWindowIcon(window.Handle, surface);
        SDL_DestroySurface(surface);
    }

    /// <summary>
    /// Only the Linux tool is waited for; elsewhere the task is already complete.
    /// </summary>
    public override Task<bool> Open(Uri address) => OperatingSystem.IsLinux()
        ? LinuxDesktop.Open(address) : Task.FromResult<bool>(SDL_OpenURL(AddressFor(address)));

    /// <summary>Windows takes the escapes of a folder's address for letters of its code page, and finds no "Jörg".</summary>
    static string AddressFor(Uri place) =>
        place.IsFile && OperatingSystem.IsWindows() ? place.LocalPath : place.AbsoluteUri;

    public override void ExpectText(bool expected, Vector2 place, KeyboardHints hints)
    {
        // Stopping is remembered too, and the place is kept unconverted, so a repeat uses the
        // conversion that holds then.
        expectText = () => ExpectText(expected, place, hints);
        if (!expected)
        {
            SDL_StopTextInput(window.Handle);
            return;
        }
        var at = toWindow(place);
        var area = new SDL_Rect { x = (int)at.X, y = (int)at.Y, w = 1, h = 1 };
        // A spot of one pixel tells the input method where the text is, so that its suggestions
        // can appear there.
        SDL_SetTextInputArea(window.Handle, &area, 0);
        var wishes = SDL_CreateProperties();
        SDL_SetNumberProperty(wishes, SDL_PROP_TEXTINPUT_TYPE_NUMBER, (long)(hints.Type switch
        {
            KeyboardType.Name => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_NAME,
            KeyboardType.EmailAddress => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_EMAIL,
            KeyboardType.NumberPad => SDL_TextInputType.SDL_TEXTINPUT_TYPE_NUMBER,
            KeyboardType.Password => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT_PASSWORD_HIDDEN,
            _ => SDL_TextInputType.SDL_TEXTINPUT_TYPE_TEXT,
        }));
        SDL_SetBooleanProperty(wishes, SDL_PROP_TEXTINPUT_AUTOCORRECT_BOOLEAN, hints.AutoCorrect);
        SDL_SetBooleanProperty(wishes, SDL_PROP_TEXTINPUT_MULTILINE_BOOLEAN, hints.MultiLine);
        SDL_StartTextInputWithProperties(window.Handle, wishes);
        SDL_DestroyProperties(wishes);
    }
}
