using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>Where the pictures of a window are drawn: on the graphics card, or in memory when there is none.</summary>
abstract unsafe class WindowSurface(SDL_Window* window) : IDisposable
{
    SKSurface? surface;
    SKSizeI size;

    public virtual GraphicsCard Graphics => GraphicsCard.None;

    public virtual (long Used, long Reserved) VideoMemory => default;

    protected SDL_Window* Window { get; } = window;

    /// <summary>A canvas in pixels for the whole window; null when there is nothing to draw on.</summary>
    public SKCanvas? Begin(int width, int height)
    {
        if (surface == null || size != new SKSizeI(width, height))
        {
            surface?.Dispose();
            surface = width > 0 && height > 0 ? Create(width, height) : null;
            size = new(width, height);
        }
        return surface?.Canvas;
    }

    /// <summary>Whether showing a picture waits until the display is ready for it.</summary>
    public virtual bool WaitsForDisplay => false;

    /// <summary>Shows what was drawn. False when it is lost, and this surface with it.</summary>
    public abstract bool Present();

    /// <summary>The window lies on another display, or that one has another rhythm now.</summary>
    public virtual void FollowDisplay() { }

    /// <summary>Nobody looks at the window for some time.</summary>
    public virtual void GiveBackMemory() { }

    public virtual void Dispose() => surface?.Dispose();

    protected abstract SKSurface? Create(int width, int height);
}

sealed unsafe class MemorySurface : WindowSurface
{
    SKBitmap? pixels;

    public MemorySurface(SDL_Window* window) : base(window)
    {
        // These take pixels as they are; left alone, SDL would hand them to OpenGL after all.
        if (SDL_GetCurrentVideoDriver() is "x11" or "offscreen") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    }

    public override bool Present()
    {
        var target = SDL_GetWindowSurface(Window);
        if (target == null || pixels == null) return true;
        // On a screen with ten bits a colour SDL would take it for one of high dynamic range, where white is grey.
        SDL_SetSurfaceColorspace(target, SDL_Colorspace.SDL_COLORSPACE_SRGB);
        var source = SDL_CreateSurfaceFrom(pixels.Width, pixels.Height, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888,
            pixels.GetPixels(), pixels.RowBytes);
        SDL_BlitSurface(source, null, target, null);
        SDL_DestroySurface(source);
        SDL_UpdateWindowSurface(Window);
        return true;
    }

    public override void Dispose()
    {
        base.Dispose();
        pixels?.Dispose();
    }

    protected override SKSurface? Create(int width, int height)
    {
        pixels?.Dispose();
        pixels = new SKBitmap(new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Opaque));
        return SKSurface.Create(pixels.Info, pixels.GetPixels(), pixels.RowBytes);
    }
}
