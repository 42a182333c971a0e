using System.Runtime.InteropServices;
using Vaelo;

namespace Bench;

/// <summary>Stands between the drawing and OpenGL, and counts what is slow with every graphics card.</summary>
static unsafe class CardCounts
{
    static delegate* unmanaged<uint, void> link;
    static delegate* unmanaged<uint, int, int, int, int, int, uint, uint, nint, void> upload;

    /// <summary>Shader programs that were compiled.</summary>
    public static int Programs { get; private set; }

    /// <summary>What was sent to the card.</summary>
    public static long Pixels { get; private set; }

    /// <summary>To be called before the window is opened.</summary>
    public static void Begin()
    {
        var find = GlSurface.FindFunction;
        GlSurface.FindFunction = name => Replace(name, find(name));
    }

    static nint Replace(string name, nint found)
    {
        switch (name)
        {
            case "glLinkProgram":
                link = (delegate* unmanaged<uint, void>)found;
                return (nint)(delegate* unmanaged<uint, void>)&Link;
            case "glTexSubImage2D":
                upload = (delegate* unmanaged<uint, int, int, int, int, int, uint, uint, nint, void>)found;
                return (nint)(delegate* unmanaged<uint, int, int, int, int, int, uint, uint, nint, void>)&Upload;
            default:
                return found;
        }
    }

    [UnmanagedCallersOnly]
    static void Link(uint program)
    {
        Programs++;
        link(program);
    }

    [UnmanagedCallersOnly]
    static void Upload(uint target, int level, int x, int y, int width, int height, uint format, uint type, nint pixels)
    {
        Pixels += (long)width * height;
        upload(target, level, x, y, width, height, format, type, pixels);
    }
}
