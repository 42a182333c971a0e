namespace Vaelo;

/// <summary>
/// On Linux the memory of pictures that are gone stays with the program, in holes between the others: some forty
/// megabytes after an hour. It is given back now and then, since memory that is new is slow to use.
/// </summary>
static unsafe class SpareMemory
{
    const double SecondsBetween = 60;

    static readonly nint trim =
        NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "malloc_trim", out var found) ? found : 0;

    static double last;

    public static void GiveBackWhenDue()
    {
        if (trim == 0 || Math.Abs(Engine.GameTime - last) < SecondsBetween) return;
        last = Engine.GameTime;
        _ = Task.Run(static () => ((delegate* unmanaged<nuint, int>)trim)(0));
    }
}
