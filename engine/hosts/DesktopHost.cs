using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vaelo;

public sealed class NoWindowException(string message) : Exception(message);

/// <summary>
/// Runs the frame loop in a window of its own. The portrait canvas is fitted into whatever size the window has.
/// </summary>
public sealed unsafe partial class DesktopHost : IDisposable
{
    /// <summary>How long the program goes on without its window while something is still to be done.</summary>
    static readonly TimeSpan longestEnd = TimeSpan.FromSeconds(2);

    /// <summary>Nanoseconds. What rests on the screen for longer, while another finger comes, is no finger.</summary>
    const ulong LongestTap = 500_000_000;

    const SDL_MouseButtonFlags left = SDL_MouseButtonFlags.SDL_BUTTON_LMASK;

    readonly HostWindow window;
    readonly FramePace pace;
    readonly SKColor backdrop;
    SKRect canvasPlace;

    /// <summary>The room on the last screen on which the window was seen to fit.</summary>
    int lastFitting;

    /// <summary>The game has heard that the left button went down.</summary>
    bool isPressed;

    /// <summary>With what the last press was made, and since when, in nanoseconds.</summary>
    SDL_MouseID presser;
    ulong pressedAt;

    /// <summary>Those that have come with it. It follows the first one.</summary>
    int fingers;

    /// <summary>
    /// The left button was released while the window was away, or outside it. On X11 SDL does not hear of it: it takes
    /// the button for held, and keeps the next press to itself.
    /// </summary>
    bool missesRelease;

    /// <summary>As the screen knows it, whatever the window was told.</summary>
    static bool IsHeld => (SDL_GetGlobalMouseState(null, null) & left) != 0;

    /// <summary>
    /// The button is up, and the window will not hear of it. Who ends a quick stroke has let go before its last moves
    /// are read: then the release is still to come. It comes always but on X11; and Wayland does not tell whether a pen
    /// or a finger is down.
    /// </summary>
    static bool IsReleaseLost
    {
        get
        {
            if (!IsOnX11 || IsHeld) return false;
            SDL_PumpEvents();
            return !SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP);
        }
    }

    static bool HasWindows => NativeLibrary.TryLoad("SDL3", typeof(SDL3).Assembly, null, out _);

    static bool IsOnX11 => SDL_GetCurrentVideoDriver() == "x11";

    /// <summary>There a window only hears whether it can be seen, and not that it is minimised.</summary>
    static bool IsOnWayland => SDL_GetCurrentVideoDriver() == "wayland";

    /// <summary>Pixels to a unit of the window.</summary>
    float Density => SDL_GetWindowPixelDensity(window.Handle);

    DesktopHost(string product, string title, SKColor backdrop)
    {
        this.backdrop = backdrop;
        // Or the list of open programs and the volume control speak of "dotnet".
        SDL_SetAppMetadata(product, null, product);
        // The click that makes the window active is meant for what lies under it.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        // Whoever leaves the game open still wants a screen that goes dark and a computer that locks itself.
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
        // One window among others: KDE would take the shadows and transparency from all of them.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        // Text fields show what an input method composes. Otherwise it would lie over the next field.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");
        XLibrary.ChooseLetters();
        if (!OpenDisplay() && !OpenAnyDisplay()) throw new NoWindowException(ExplainMissingWindow());
        if (IsOnX11 && XLibrary.ForgetMissingInputMethod())
        {
            CloseDisplay();
            OpenDisplay();
        }
        XLibrary.OutliveErrors();
        var (width, height) = ChooseSize(RoomOn(SDL_GetPrimaryDisplay()));
        window = new(title, width, height);
        pace = new();
    }

    /// <summary>Some have set "wayland" for all programs, and sit at X11 today.</summary>
    static bool OpenAnyDisplay() =>
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, (string?)null, SDL_HintPriority.SDL_HINT_OVERRIDE)
        && OpenDisplay();

    static bool OpenDisplay() => SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO);

    /// <summary>Not all of SDL: a speaker that a slow output holds up may still be using the rest.</summary>
    static void CloseDisplay() => SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);

    /// <summary>
    /// Opens the window, shows the loading picture (painted in canvas units from the top left) before anything of the
    /// game is built, then runs the game until it quits.
    /// </summary>
    public static void Run(EngineSettings settings, SKColor backdrop, Action<SKCanvas> paintLoading, Action start)
    {
        if (!HasWindows)
            throw new NoWindowException("""
                The library that opens windows, SDL3, can't be loaded.
                On Linux it needs a system from 2022 or later (glibc 2.34).
                """);
        using var host = new DesktopHost(settings.ProductName, settings.WindowTitle ?? settings.ProductName, backdrop);
        host.Draw(paintLoading);
        Engine.Log(LogKind.Info, "The window shows its first picture.");
        Engine.Platform = new WindowPlatform(host.window, place => host.ToWindow(place));
        Machine.Hardware = new WindowHardware(host.window);
        Machine.PreferredLocales = SystemLanguages.Read();
        Engine.Start(settings);
        using var requests = new EndRequests(Engine.Quit);
        using var speaker = new Speaker();
        try
        {
            start();
            host.Loop(speaker, paintLoading);
        }
        finally
        {
            Engine.Stop(longestEnd);
        }
    }

    /// <summary>
    /// For tests: takes the graphics card away, as a reset of its driver does. False when the window does without one.
    /// </summary>
    public static bool LoseCard() => GlSurface.Lose();

    /// <summary>For what has to be said before there is a window, or in place of one.</summary>
    public static void ShowMessage(string title, string text)
    {
        const uint error = 0x10;
        if (OperatingSystem.IsWindows()) _ = MessageBox(0, text, title, error);
        // A program that somebody has taken out of its folder has no SDL either.
        else if (HasWindows) SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null);
    }

    [LibraryImport("user32", EntryPoint = "MessageBoxW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int MessageBox(nint window, string text, string title, uint kind);

    public void Dispose()
    {
        Machine.Hardware = new();
        window.Dispose();
        CloseDisplay();
    }

    /// <summary>SDL itself takes a system without a library for one without a screen.</summary>
    static string ExplainMissingWindow()
    {
        string[] needed = Environment.GetEnvironmentVariable("DISPLAY") == null ? [] : ["libX11.so.6", "libXext.so.6"];
        var missing = Array.Find(needed, library => !NativeLibrary.TryLoad(library, out _));
        return missing != null
            ? $"A window can't be opened without the library {missing}. Install it, and start the game again."
            : $"There is no screen to open a window on: {SDL_GetError()}.";
    }

    void Loop(Speaker speaker, Action<SKCanvas> paintLoading)
    {
        while (!Engine.IsQuitting)
        {
            ReadEvents();
            window.NoticeSleep();
            Engine.BeginFrame();
            speaker.Follow();
            if (Engine.NeedsDrawing && !Engine.IsPaused)
            {
                Engine.NeedsDrawing = false;
                pace.Stir();
                if (Scene.Current.RootArray.Length == 0) Draw(paintLoading);
                else Draw(static canvas => TreePainter.Paint(canvas, CanvasRoot.ScaleFactor), inPixels: true);
                if (window.Surface.WaitsForDisplay) pace.HasWaited();
            }
            Engine.EndFrame();
            pace.Wait();
        }
    }

    void Draw(Action<SKCanvas> paint, bool inPixels = false)
    {
        int width, height;
        SDL_GetWindowSizeInPixels(window.Handle, &width, &height);
        if (window.Surface.Begin(width, height) is not { } canvas) return;
        var room = FreeOfCutouts(width, height);
        var scale = Math.Min(room.Width / CanvasRoot.Width, room.Height / CanvasRoot.Height);
        canvasPlace = SKRect.Create(
            MathF.Round(room.MidX - CanvasRoot.Width * scale / 2),
            MathF.Round(room.MidY - CanvasRoot.Height * scale / 2),
            CanvasRoot.Width * scale, CanvasRoot.Height * scale);
        CanvasRoot.ScaleFactor = scale;
        Machine.WindowSize = new(width, height);

        canvas.ResetMatrix();
        canvas.Clear(backdrop);
        canvas.Save();
        // Or dark layers cover the last row or column only in part, and a light line stays there.
        canvas.ClipRect(InWholePixels(canvasPlace));
        canvas.Translate(canvasPlace.Left, canvasPlace.Top);
        if (!inPixels) canvas.Scale(scale);
        paint(canvas);
        canvas.Restore();
        window.Present();
    }

    static SKRect InWholePixels(SKRect place)
    {
        // What lacks less than this is only rounding.
        const float lacking = 0.01f;
        return SKRect.Create(
            place.Left, place.Top, MathF.Floor(place.Width + lacking), MathF.Floor(place.Height + lacking));
    }

    /// <summary>
    /// The part of the window, in pixels, that no camera or round corner of the screen hides. The whole game lies in
    /// it.
    /// </summary>
    SKRect FreeOfCutouts(int width, int height)
    {
        SDL_Rect safe;
        return SDL_GetWindowSafeArea(window.Handle, &safe) && safe is { w: > 0, h: > 0 }
            ? SKRect.Create(safe.x * Density, safe.y * Density, safe.w * Density, safe.h * Density)
            : SKRect.Create(width, height);
    }

    void ReadEvents()
    {
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            pace.Stir();
            switch (e.Type)
            {
                case SDL_EventType.SDL_EVENT_QUIT:
                    Engine.Close();
                    // Whoever closes it from the taskbar is to see what he is asked.
                    if (!Engine.IsQuitting) window.ComeForward();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED: Engine.SetFocused(true); break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                    isPressed = false;
                    // The input method forgets its word without telling, and while one is composed all keys are its.
                    PointerInput.Selected?.Get<TextField>()?.KeepComposed();
                    Engine.SetFocused(false);
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED when IsOnWayland:
                case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                    Engine.SetPaused(true);
                    window.Surface.GiveBackMemory();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_RESTORED: Engine.SetPaused(false); break;
                case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED:
                case SDL_EventType.SDL_EVENT_DISPLAY_CURRENT_MODE_CHANGED: window.Surface.FollowDisplay(); break;
                case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                    if (IsOnWayland) Engine.SetPaused(false);
                    Engine.Redraw();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_SAFE_AREA_CHANGED:
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED: Engine.Redraw(); break;
                // On Wayland the mouse has a pointer of its own, and an arm may brush it while a finger or pen draws.
                case SDL_EventType.SDL_EVENT_MOUSE_MOTION when isPressed && ToolOf(e.motion.which) != presser: break;
                case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                    if (!isPressed && (e.motion.state & left) != 0) FindPress();
                    InputQueue.Feed(PointerAction.Move, ToCanvas(e.motion.x, e.motion.y));
                    break;
                case SDL_EventType.SDL_EVENT_FINGER_DOWN: fingers++; break;
                case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_ENTER:
                    FindRelease();
                    FitDisplay();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE: InputQueue.Feed(PointerAction.Leave); break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN:
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP: Button(e.button); break;
                case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                    InputQueue.Feed(PointerAction.Wheel, ToCanvas(e.wheel.mouse_x, e.wheel.mouse_y),
                        wheel: new(e.wheel.x, e.wheel.y));
                    break;
                case SDL_EventType.SDL_EVENT_KEY_DOWN: KeyDown(e.key); break;
                case SDL_EventType.SDL_EVENT_TEXT_INPUT: Keys.Feed(new Typing(Key.None, e.text.GetText() ?? "")); break;
                case SDL_EventType.SDL_EVENT_TEXT_EDITING: Keys.Composition = e.edit.GetText() ?? ""; break;
            }
        }
    }

    /// <summary>
    /// Finger, pen or mouse. Several mice count as one: some systems name them for presses, and not for movements.
    /// </summary>
    static SDL_MouseID ToolOf(SDL_MouseID device) =>
        device == SDL_TOUCH_MOUSEID || device == SDL_PEN_MOUSEID ? device : default;

    static int ToButton(byte button) => button switch { 1 => 0, 3 => 1, 2 => 2, _ => -1 };

    /// <summary>
    /// On X11 a press that makes the window active is not followed out of it, and nobody tells of a release there.
    /// </summary>
    void FindRelease()
    {
        if (!isPressed || !IsReleaseLost) return;
        isPressed = false;
        InputQueue.Feed(PointerAction.LetGo);
    }

    /// <summary>SDL takes the left button for held, and the game has heard of no press.</summary>
    void FindPress()
    {
        if (IsReleaseLost) missesRelease = true;
        else if (missesRelease && IsHeld) PressUnheard();
    }

    void PressUnheard()
    {
        InputQueue.Feed(PointerAction.Down);
        (isPressed, presser) = (true, default);
        missesRelease = false;
    }

    void Button(SDL_MouseButtonEvent e)
    {
        if (e.down && WindowGrip.IsHeld(window.Handle)) return;
        if (e.button == 1)
        {
            // It went down and up again where it was.
            if (missesRelease) PressUnheard();
            isPressed = e.down;
            if (e.down) (presser, pressedAt, fingers) = (ToolOf(e.which), e.timestamp, 0);
        }
        // The system takes a touch back when it was the palm of a hand, or the beginning of a gesture of its own.
        var isTakenBack = e.which == SDL_TOUCH_MOUSEID
            && (SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_FINGER_CANCELED)
                // Many a screen takes the hand that rests beside the pen for the first finger.
                || fingers > 1 && e.timestamp - pressedAt > LongestTap);
        var action = e.down ? PointerAction.Down : isTakenBack ? PointerAction.LetGo : PointerAction.Up;
        if (ToButton(e.button) is >= 0 and var button) InputQueue.Feed(action, ToCanvas(e.x, e.y), button);
        if (e.down || e.which != SDL_TOUCH_MOUSEID) return;
        // A finger that is lifted rests on nothing. Nor does it come into the window as a mouse does.
        InputQueue.Feed(PointerAction.Leave);
        FitDisplay();
    }

    static void KeyDown(SDL_KeyboardEvent e)
    {
        var key = e.key switch
        {
            SDL_Keycode.SDLK_ESCAPE or SDL_Keycode.SDLK_AC_BACK => Key.Escape,
            SDL_Keycode.SDLK_RETURN => Key.Enter,
            SDL_Keycode.SDLK_KP_ENTER => Key.KeypadEnter,
            SDL_Keycode.SDLK_TAB => Key.Tab,
            SDL_Keycode.SDLK_SPACE => Key.Space,
            SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
            SDL_Keycode.SDLK_INSERT => Key.Insert,
            SDL_Keycode.SDLK_DELETE => Key.Delete,
            SDL_Keycode.SDLK_LEFT => Key.Left,
            SDL_Keycode.SDLK_RIGHT => Key.Right,
            SDL_Keycode.SDLK_UP => Key.Up,
            SDL_Keycode.SDLK_DOWN => Key.Down,
            SDL_Keycode.SDLK_HOME => Key.Home,
            SDL_Keycode.SDLK_END => Key.End,
            SDL_Keycode.SDLK_PAGEUP => Key.PageUp,
            SDL_Keycode.SDLK_PAGEDOWN => Key.PageDown,
            SDL_Keycode.SDLK_A => Key.A,
            SDL_Keycode.SDLK_C => Key.C,
            SDL_Keycode.SDLK_V => Key.V,
            SDL_Keycode.SDLK_X => Key.X,
            SDL_Keycode.SDLK_Y => Key.Y,
            SDL_Keycode.SDLK_Z => Key.Z,
            _ => Key.None,
        };
        if (IsSilentDigit(e)) Keys.Feed(new Typing(Key.None, $"{(e.key - SDL_Keycode.SDLK_KP_1 + 1) % 10}"));
        if (key == Key.None) return;
        var control = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_GUI;
        // While an input method is composing, Return and the arrows are for it alone.
        if (Keys.Composition != "") return;
        Keys.Feed(new Typing(key, "", (e.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0, (e.mod & control) != 0, e.repeat));
    }

    /// <summary>
    /// One of the keypad, which brings no text without Num Lock. Behind the dots of a new password nobody would see that
    /// it is missing.
    /// </summary>
    static bool IsSilentDigit(SDL_KeyboardEvent e)
    {
        const SDL_Keymod others = SDL_Keymod.SDL_KMOD_NUM | SDL_Keymod.SDL_KMOD_SHIFT | SDL_Keymod.SDL_KMOD_CTRL
            | SDL_Keymod.SDL_KMOD_ALT | SDL_Keymod.SDL_KMOD_GUI;
        return e.key is >= SDL_Keycode.SDLK_KP_1 and <= SDL_Keycode.SDLK_KP_0 && (e.mod & others) == 0
            && !SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_TEXT_INPUT);
    }

    /// <summary>From the window's own units, y downwards, to pixels from the bottom left of the canvas.</summary>
    Vector2 ToCanvas(float x, float y) =>
        new(x * Density - canvasPlace.Left, canvasPlace.Bottom - y * Density);

    Vector2 ToWindow(Vector2 place) =>
        new Vector2(place.X + canvasPlace.Left, canvasPlace.Bottom - place.Y) / Density;

    /// <summary>
    /// Whoever has taken the window to a smaller screen would lose its lower part, and the buttons there. While he drags
    /// it, many systems allow no other size; and a screen may only be gone for a moment. Where it did fit, he has pulled
    /// it larger since, perhaps because the screen has grown: SDL does not always hear of that.
    /// </summary>
    void FitDisplay()
    {
        const SDL_WindowFlags filling = SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;
        int height;
        if ((SDL_GetWindowFlags(window.Handle) & filling) != 0 || !SDL_GetWindowSize(window.Handle, null, &height)) return;
        var room = (IsOnX11 ? XLibrary.HeightUnder(window.Handle) : null)
            ?? RoomOn(SDL_GetDisplayForWindow(window.Handle));
        // All screens are off for a moment.
        if (room == 0) return;
        if (height <= room) lastFitting = room;
        if (room == lastFitting) return;
        var (width, fitting) = ChooseSize(room);
        SDL_SetWindowSize(window.Handle, width, fitting);
    }

    /// <summary>As tall as the screen has room for, in the proportions of the canvas.</summary>
    static (int Width, int Height) ChooseSize(int room)
    {
        var height = Math.Clamp(room * 9 / 10, 384, 1920) / 16 * 16;
        return (height / 16 * 9, height);
    }

    /// <summary>The height that is left beside the system's bars. Where it does not tell, a common one.</summary>
    static int RoomOn(SDL_DisplayID display)
    {
        SDL_Rect room;
        return SDL_GetDisplayUsableBounds(display, &room) && room.h > 0 ? room.h : 1080;
    }
}
