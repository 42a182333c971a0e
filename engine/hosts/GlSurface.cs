using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>Draws on the graphics card.</summary>
sealed unsafe class GlSurface : WindowSurface
{
    const uint Rgba8 = 0x8058, Vendor = 0x1F00, Renderer = 0x1F01, Version = 0x1F02, VideoKilobytes = 0x9047;

    /// <summary>Bytes of pictures on the card. All of them lie in memory as well, so any may go.</summary>
    const long MostMemory = 96 << 20;

    /// <summary>What no picture has shown for so long may go as well.</summary>
    const long UnusedMilliseconds = 5_000;

    /// <summary>
    /// Drivers that imitate a graphics card. They stall for each kind of shape that is new to them, and keep several
    /// cores busy for what one does in memory.
    /// </summary>
    static readonly string[] imitations = ["llvmpipe", "softpipe", "SwiftShader", "Software Renderer", "Basic Render"];

    static readonly string[] linuxCards = ["/dev/dri", "/dev/nvidiactl", "/dev/dxg"];

    /// <summary>What tells whether the driver was reset, and where it does.</summary>
    static readonly (string Extension, string Function)[] resetStatuses =
    [
        ("GL_ARB_robustness", "glGetGraphicsResetStatusARB"),
        ("GL_EXT_robustness", "glGetGraphicsResetStatusEXT"),
    ];

    /// <summary>
    /// With 0 the game draws in memory, whatever the machine has. With anything else one without a graphics card can
    /// try what those with one do.
    /// </summary>
    static readonly string wish = Environment.GetEnvironmentVariable("VAELO_OPENGL") ?? "";

    static readonly bool isForced = wish is not ("" or "0");

    readonly SDL_GLContextState* gl;
    readonly GRContext card;
    readonly delegate* unmanaged<uint> resetStatus = FindResetStatus();
    bool waitsForDisplay;
    int knownKinds;

    GlSurface(SDL_Window* window, SDL_GLContextState* gl, GRContext card) : base(window)
    {
        this.gl = gl;
        this.card = card;
        card.SetResourceCacheLimit(MostMemory);
        FollowDisplay();
    }

    /// <summary>
    /// Where the drawing gets the functions of OpenGL from. Asking for the names of EGL crashes the process where
    /// OpenGL comes by another way.
    /// </summary>
    internal static Func<string, nint> FindFunction { get; set; } =
        static name => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name);

    /// <summary>
    /// Linux tells without OpenGL being loaded, whose imitation takes 50 MB that it never gives back.
    /// </summary>
    public static bool MayHaveCard =>
        isForced || wish == "" && (!OperatingSystem.IsLinux() || linuxCards.Any(Path.Exists));

    public override GraphicsCard Graphics { get; } = DescribeCard();

    public override bool WaitsForDisplay => waitsForDisplay;

    public override (long Used, long Reserved) VideoMemory
    {
        get
        {
            card.GetResourceCacheUsage(out _, out var used);
            return (used, card.GetResourceCacheLimit());
        }
    }

    /// <summary>The flag that a window needs to be drawn in by a card.</summary>
    public static SDL_WindowFlags PrepareWindow()
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DOUBLEBUFFER, 1);
        return SDL_WindowFlags.SDL_WINDOW_OPENGL;
    }

    public static GlSurface? TryCreate(SDL_Window* window)
    {
        var gl = CreateContext(window);
        if (gl == null) return null;
        if (!isForced && imitations.Any(Ask(Renderer).Contains))
        {
            SDL_GL_DestroyContext(gl);
            return null;
        }
        using var functions = GRGlInterface.Create(FindFunction.Invoke);
        if (functions != null && GRContext.CreateGl(functions) is { } card) return new(window, gl, card);
        SDL_GL_DestroyContext(gl);
        return null;
    }

    /// <summary>As when the driver is reset: nothing is drawn any more. False when there is no card to lose.</summary>
    public static bool Lose() => SDL_GL_GetCurrentContext() != null && SDL_GL_MakeCurrent(null, null);

    public override bool Present()
    {
        card.Flush();
        // A driver that was reset may take the picture all the same.
        if (!SDL_GL_SwapWindow(Window) || (resetStatus != null && resetStatus() != 0)) return false;
        if (knownKinds < ShapeKinds.All.Count) LearnKind(ShapeKinds.All[knownKinds++]);
        card.PurgeUnusedResources(UnusedMilliseconds);
        return true;
    }

    /// <summary>
    /// Where the display is about as fast as the game, every picture waits for it: all movement is even, and none is
    /// torn. A faster or slower one would set a wrong pace. On Wayland none is torn anyway, and SDL would go on waiting
    /// for ever when the session ends.
    /// </summary>
    public override void FollowDisplay()
    {
        var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(Window));
        waitsForDisplay = mode != null && mode->refresh_rate is >= 50 and <= 75
            && SDL_GetCurrentVideoDriver() != "wayland" && SDL_GL_SetSwapInterval(1);
        if (!waitsForDisplay) SDL_GL_SetSwapInterval(0);
    }

    public override void GiveBackMemory() => card.PurgeResources();

    public override void Dispose()
    {
        // What lies on the card goes with the context, and that may be lost already.
        card.AbandonContext();
        base.Dispose();
        card.Dispose();
        SDL_GL_DestroyContext(gl);
    }

    protected override SKSurface? Create(int width, int height)
    {
        using var target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, Rgba8));
        return SKSurface.Create(card, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
    }

    /// <summary>One a frame, so that the loading screen keeps moving.</summary>
    void LearnKind(Action<SKCanvas> paint)
    {
        using var unseen = SKSurface.Create(card, true, new SKImageInfo(ShapeKinds.Side, ShapeKinds.Side));
        if (unseen == null) return;
        unseen.Canvas.Translate(3, 7);
        paint(unseen.Canvas);
        card.Flush();
        Engine.Redraw();
    }

    /// <summary>One that tells of a reset, if the driver can.</summary>
    static SDL_GLContextState* CreateContext(SDL_Window* window)
    {
        // Older ways to make a context, which know nothing of resets, are taken where no profile is asked for.
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GL_CONTEXT_PROFILE_COMPATIBILITY);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_RESET_NOTIFICATION, (int)SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
        var gl = SDL_GL_CreateContext(window);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_RESET_NOTIFICATION, 0);
        return gl != null ? gl : SDL_GL_CreateContext(window);
    }

    static delegate* unmanaged<uint> FindResetStatus()
    {
        foreach (var (extension, function) in resetStatuses)
            if (SDL_GL_ExtensionSupported(extension))
                return (delegate* unmanaged<uint>)SDL_GL_GetProcAddress(function);
        return null;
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
