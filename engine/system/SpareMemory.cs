namespace Vaelo;

/// <summary>
/// The memory of pictures that are gone, on Linux. Memory that is new is slow to use: a third of the frame in which a
/// popup opens. So it is kept for the next picture. But it also collects in holes between the others, some forty
/// megabytes after an hour, and so it is given back now and then.
/// </summary>
static unsafe class SpareMemory
{
    const double SecondsBetween = 60;

    /// <summary>Room for the pictures of a screen and a popup.</summary>
    const int Reserve = 8 << 20;

    /// <summary>Options of the allocator: how much may lie free, and what is too large for the heap.</summary>
    const int TrimThreshold = -1, MapThreshold = -3;

    static readonly nint trim = Find("malloc_trim"), setOption = Find("mallopt");

    static double last;

    public static void Keep()
    {
        if (setOption == 0) return;
        ((delegate* unmanaged<int, int, int>)setOption)(TrimThreshold, 2 * Reserve);
        ((delegate* unmanaged<int, int, int>)setOption)(MapThreshold, Reserve);
    }

    public static void GiveBackWhenDue()
    {
        if (trim == 0 || Math.Abs(Engine.GameTime - last) < SecondsBetween) return;
        last = Engine.GameTime;
        _ = Task.Run(static () => ((delegate* unmanaged<nuint, int>)trim)(Reserve));
    }

    static nint Find(string name) =>
        NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), name, out var found) ? found : 0;
}
