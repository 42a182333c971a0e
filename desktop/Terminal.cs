using System.Runtime.InteropServices;
using System.Text;

namespace Pictaro.Desktop;

/// <summary>The terminal that the program was started in, if any.</summary>
static partial class Terminal
{
    const int OfTheParent = -1, Inherited = 1;

    /// <summary>
    /// Windows gives none to a program with a window, or an empty black one would stand beside it, and it reads texts
    /// in the country's old code unless told otherwise.
    /// </summary>
    public static void Join()
    {
        if (OperatingSystem.IsWindows())
        {
            _ = AttachConsole(OfTheParent);
            Console.InputEncoding = Console.OutputEncoding = new UTF8Encoding(false);
        }
        Console.SetError(new TerminalLines(Console.Error));
    }

    /// <summary>What ends the programs of the terminal no longer ends this one.</summary>
    public static void Leave()
    {
        if (OperatingSystem.IsWindows()) _ = FreeConsole();
        else _ = NewSession();
    }

    /// <summary>
    /// On Windows a started program holds what this one was given as well. Whoever waits for the end of the game's
    /// output would wait for the back end.
    /// </summary>
    public static void KeepFromChildren()
    {
        if (!OperatingSystem.IsWindows()) return;
        foreach (var stream in (ReadOnlySpan<int>)[-10, -11, -12])
            _ = SetHandleInformation(GetStdHandle(stream), Inherited, 0);
    }

    [LibraryImport("libc", EntryPoint = "setsid")]
    private static partial int NewSession();

    [LibraryImport("kernel32")]
    private static partial int AttachConsole(int process);

    [LibraryImport("kernel32")]
    private static partial int FreeConsole();

    [LibraryImport("kernel32")]
    private static partial nint GetStdHandle(int stream);

    [LibraryImport("kernel32")]
    private static partial int SetHandleInformation(nint handle, int mask, int flags);
}
