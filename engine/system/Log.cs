namespace Vaelo;

public enum LogKind { Info, Warning, Error, Exception }

public static partial class Engine
{
    /// <summary>Text, stack trace (or empty) and kind of every message, on the thread that wrote it.</summary>
    public static event Action<string, string, LogKind>? MessageLogged;

    public static void Log(LogKind kind, string text) => Write(kind, text, "");

    public static void LogException(Exception e, string? where = null) =>
        Write(LogKind.Exception, $"{(where == null ? "" : where + ": ")}{e.GetType().Name}: {e.Message}",
            e.StackTrace ?? "");

    static void Write(LogKind kind, string text, string trace)
    {
        // Standard output belongs to the answers of a scripted run.
        Console.Error.WriteLine(trace == "" ? $"{kind}: {text}" : $"{kind}: {text}\n{trace}");
        MessageLogged?.Invoke(text, trace, kind);
    }
}
