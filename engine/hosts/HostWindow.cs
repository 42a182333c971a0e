using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>
/// The window and what draws in it. A graphics card may be refused, and forgets its pictures while the computer sleeps
/// or when its driver is reset. Then the surface is made anew. A card that is lost again soon is used no more.
/// </summary>
sealed unsafe class HostWindow : IDisposable
{
    static readonly TimeSpan soon = TimeSpan.FromMinutes(1);

    /// <summary>When there was no frame for so long, the computer has slept.</summary>
    static readonly TimeSpan sleep = TimeSpan.FromSeconds(5);

    readonly string title;
    readonly (int Width, int Height) usualSize;
    DateTime lastLoss;
    DateTime lastFrame = DateTime.UtcNow;
    bool hasSlept;

    public HostWindow(string title, int width, int height)
    {
        this.title = title;
        usualSize = (width, height);
        Surface = OpenWithCard(width, height) ?? OpenPlain(width, height);
        SDL_ShowWindow(Handle);
    }

    /// <summary>The window is another one, which knows nothing of what the old one was told.</summary>
    public event Action? Reopened;

    public SDL_Window* Handle { get; private set; }

    public WindowSurface Surface { get; private set; }

    /// <summary>To be called in every frame: not every driver tells what was lost while the computer slept.</summary>
    public void NoticeSleep()
    {
        var now = DateTime.UtcNow;
        hasSlept |= now - lastFrame > sleep;
        lastFrame = now;
        // A window that is put away stays so, and is seen to when it comes back.
        if (!hasSlept || Engine.IsPaused) return;
        hasSlept = false;
        if (Surface is not GlSurface) return;
        Engine.Log(LogKind.Info, "After the sleep everything is drawn anew.");
        Renew(mayUseCard: true);
    }

    /// <summary>Shows what was drawn. If it is lost, the next frame is drawn on a new surface.</summary>
    public void Present()
    {
        if (Surface.Present()) return;
        Engine.Log(LogKind.Warning, "The graphics card was lost.");
        var now = DateTime.UtcNow;
        Renew(mayUseCard: now - lastLoss > soon);
        lastLoss = now;
    }

    public void ComeForward()
    {
        // Restoring would also make a large window small.
        if ((SDL_GetWindowFlags(Handle) & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0) SDL_RestoreWindow(Handle);
        SDL_RaiseWindow(Handle);
    }

    public void Dispose()
    {
        Surface.Dispose();
        SDL_DestroyWindow(Handle);
    }

    void Renew(bool mayUseCard)
    {
        Surface.Dispose();
        Surface = (mayUseCard ? GlSurface.TryCreate(Handle) : null) ?? Reopen();
        Engine.Redraw();
    }

    GlSurface? OpenWithCard(int width, int height)
    {
        if (!GlSurface.MayHaveCard) return null;
        Handle = Open(width, height, GlSurface.PrepareWindow());
        return Handle != null ? GlSurface.TryCreate(Handle) : null;
    }

    /// <summary>In its old place, without a card.</summary>
    WindowSurface Reopen()
    {
        int x, y, width, height;
        SDL_GetWindowPosition(Handle, &x, &y);
        SDL_GetWindowSize(Handle, &width, &height);
        var fillsScreen = (SDL_GetWindowFlags(Handle) & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0;
        if (fillsScreen) (width, height) = usualSize;
        var surface = OpenPlain(width, height);
        SDL_SetWindowPosition(Handle, x, y);
        if (fillsScreen) SDL_MaximizeWindow(Handle);
        SDL_ShowWindow(Handle);
        Reopened?.Invoke();
        return surface;
    }

    /// <summary>A window that was made for a card may show nothing else, so it gives way to another.</summary>
    WindowSurface OpenPlain(int width, int height)
    {
        if (Handle != null) SDL_DestroyWindow(Handle);
        Handle = Open(width, height, 0);
        if (Handle == null) throw new NoWindowException($"The window could not be opened: {SDL_GetError()}.");
        return new MemorySurface(Handle);
    }

    /// <summary>It is hidden until it is known that it will stay.</summary>
    SDL_Window* Open(int width, int height, SDL_WindowFlags flags)
    {
        flags |= SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        XLibrary.UseLetters(all: false);
        var window = SDL_CreateWindow(title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_HIDDEN);
        XLibrary.UseLetters(all: true);
        if (window != null) SDL_SetWindowMinimumSize(window, 216, 384);
        return window;
    }
}
