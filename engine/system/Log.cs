namespace Vaelo;

public enum LogKind { Info, Warning, Error, Exception }

public static partial class Engine
{
    /// <summary>Text, stack trace (or empty) and kind of every message, on the thread that wrote it.</summary>
    public static event Action<string, string, LogKind>? MessageLogged;

    public static void Log(LogKind kind, string text) => Write(kind, text, "");

    public static void LogException(Exception e, string? where = null) =>
        Write(LogKind.Exception, (where == null ? "" : where + ": ") + Name(e), Trace(e));

    /// <summary>
    /// Writes a line for whoever started the program. Nobody may be there any more, or the disk be full; that stops no
    /// game.
    /// </summary>
    public static void Tell(string line)
    {
        try
        {
            // Standard output belongs to the answers of a scripted run.
            Console.Error.WriteLine(line);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
        }
    }

    static void Write(LogKind kind, string text, string trace)
    {
        var line = $"{kind}: {OnOneLine(text)}";
        Tell(trace == "" ? line : $"{line}\n{trace}");
        MessageLogged?.Invoke(text, trace, kind);
    }

    static string Name(Exception e) => $"{e.GetType().Name}: {OnOneLine(e.Message)}";

    /// <summary>
    /// What a server or another player has sent may be in it. A terminal would clear itself if that said so, and show
    /// what follows as if it came from the game: perhaps a line to be pasted there.
    /// </summary>
    static string OnOneLine(string text) =>
        string.Concat(text.ReplaceLineEndings(" | ").Select(letter => char.IsControl(letter) ? ' ' : letter));

    /// <summary>Where it happened, and what caused it: "no space left" lies within "could not be saved".</summary>
    static string Trace(Exception e)
    {
        var trace = e.StackTrace ?? "";
        IReadOnlyList<Exception> causes = e switch
        {
            AggregateException several => several.InnerExceptions,
            { InnerException: { } one } => [one],
            _ => [],
        };
        foreach (var cause in causes) trace += $"\ncaused by {Name(cause)}\n{Trace(cause)}";
        return trace.Trim('\n');
    }
}
