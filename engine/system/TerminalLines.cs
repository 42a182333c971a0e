using System.Collections.Concurrent;
using System.Text;

namespace Vaelo;

/// <summary>
/// Passes on what whoever started the program reads in his terminal. He may have paused it, on Windows by a click into
/// its text: nobody here waits for him.
/// </summary>
public sealed class TerminalLines : TextWriter
{
    /// <summary>What no longer fits is left out.</summary>
    const int Most = 10_000;

    const string End = "\0";

    static readonly TimeSpan longestEnd = TimeSpan.FromSeconds(1);

    readonly BlockingCollection<string> waiting = new(Most);
    readonly TextWriter terminal;

    public TerminalLines(TextWriter terminal)
    {
        this.terminal = terminal;
        var writer = new Thread(WriteAll) { IsBackground = true, Name = "terminal" };
        writer.Start();
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            if (waiting.TryAdd(End)) writer.Join(longestEnd);
        };
    }

    public override Encoding Encoding => terminal.Encoding;

    public override void WriteLine(string? value) => waiting.TryAdd(value ?? "");

    public override void Write(char value) => terminal.Write(value);

    void WriteAll()
    {
        foreach (var line in waiting.GetConsumingEnumerable().TakeWhile(line => line != End))
            try
            {
                terminal.WriteLine(line);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Nobody is there any more, or the disk is full.
            }
    }
}
