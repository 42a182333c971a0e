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

    /// <summary>To be called before the window is made, which takes these flags.</summary>
    public static SDL_WindowFlags Prepare()
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
        return GlSurface.MayHaveCard ? SDL_WindowFlags.SDL_WINDOW_OPENGL : 0;
    }

    public static WindowSurface Create(SDL_Window* window) =>
        (WindowSurface?)GlSurface.TryCreate(window) ?? new MemorySurface(window);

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

    public abstract void Present();

    public virtual void Dispose() => surface?.Dispose();

    protected abstract SKSurface? Create(int width, int height);
}

sealed unsafe class GlSurface : WindowSurface
{
    const uint Rgba8 = 0x8058, Vendor = 0x1F00, Renderer = 0x1F01, Version = 0x1F02, VideoKilobytes = 0x9047;

    /// <summary>
    /// Drivers that imitate a graphics card. They stall for each kind of shape that is new to them, and keep several
    /// cores busy for what one does in memory.
    /// </summary>
    static readonly string[] imitations = ["llvmpipe", "softpipe", "SwiftShader", "Software Renderer", "Basic Render"];

    static readonly string[] linuxCards = ["/dev/dri", "/dev/nvidiactl", "/dev/dxg"];

    /// <summary>So a machine without a graphics card can try what those with one do.</summary>
    static readonly bool isForced = Environment.GetEnvironmentVariable("VAELO_OPENGL") != null;

    readonly SDL_GLContextState* gl;
    readonly GRContext card;

    GlSurface(SDL_Window* window, SDL_GLContextState* gl, GRContext card) : base(window)
    {
        this.gl = gl;
        this.card = card;
    }

    /// <summary>
    /// Linux tells without OpenGL being loaded, whose imitation takes 50 MB that it never gives back.
    /// </summary>
    public static bool MayHaveCard => isForced || !OperatingSystem.IsLinux() || linuxCards.Any(Path.Exists);

    public override GraphicsCard Graphics { get; } = DescribeCard();

    public override (long Used, long Reserved) VideoMemory
    {
        get
        {
            card.GetResourceCacheUsage(out _, out var used);
            return (used, card.GetResourceCacheLimit());
        }
    }

    public static GlSurface? TryCreate(SDL_Window* window)
    {
        var gl = SDL_GL_CreateContext(window);
        if (gl == null) return null;
        if (!isForced && imitations.Any(Ask(Renderer).Contains))
        {
            SDL_GL_DestroyContext(gl);
            return null;
        }
        // The loop keeps its own pace. Waiting for the screen as well would halve it on some of them.
        SDL_GL_SetSwapInterval(0);
        // Asking for the names of EGL crashes the process where OpenGL comes by another way.
        using var functions = GRGlInterface.Create(
            static name => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name));
        if (functions != null && GRContext.CreateGl(functions) is { } card) return new(window, gl, card);
        SDL_GL_DestroyContext(gl);
        return null;
    }

    public override void Present()
    {
        card.Flush();
        SDL_GL_SwapWindow(Window);
    }

    public override void Dispose()
    {
        base.Dispose();
        card.Dispose();
        SDL_GL_DestroyContext(gl);
    }

    protected override SKSurface? Create(int width, int height)
    {
        using var target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, Rgba8));
        return SKSurface.Create(card, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
    }

    static GraphicsCard DescribeCard()
    {
        // "4.6.0 and the driver", or "OpenGL ES 3.2 and the driver"
        var version = Ask(Version);
        var api = version.StartsWith("OpenGL ES 2", StringComparison.Ordinal) ? GraphicsApi.OpenGLES2
            : version.StartsWith("OpenGL ES", StringComparison.Ordinal) ? GraphicsApi.OpenGLES3
            : GraphicsApi.OpenGLCore;
        if (api == GraphicsApi.OpenGLCore)
            version = $"OpenGL {string.Join('.', version.Split('.', ' ').Take(2))} ({version})";
        var kilobytes = 0;
        if (SDL_GL_ExtensionSupported("GL_NVX_gpu_memory_info"))
            ((delegate* unmanaged<uint, int*, void>)SDL_GL_GetProcAddress("glGetIntegerv"))(VideoKilobytes, &kilobytes);
        return new(api, Ask(Vendor), Ask(Renderer), version, kilobytes / 1024);
    }

    static string Ask(uint name) =>
        Marshal.PtrToStringUTF8(((delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString"))(name)) ?? "";
}

sealed unsafe class MemorySurface : WindowSurface
{
    SKBitmap? pixels;

    public MemorySurface(SDL_Window* window) : base(window)
    {
        // X takes pixels as they are; left alone, SDL would hand them to OpenGL after all.
        if (SDL_GetCurrentVideoDriver() == "x11") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    }

    public override void Present()
    {
        var target = SDL_GetWindowSurface(Window);
        if (target == null || pixels == null) return;
        var source = SDL_CreateSurfaceFrom(pixels.Width, pixels.Height, SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888,
            pixels.GetPixels(), pixels.RowBytes);
        SDL_BlitSurface(source, null, target, null);
        SDL_DestroySurface(source);
        SDL_UpdateWindowSurface(Window);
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
