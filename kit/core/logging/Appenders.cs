/*
 * Defines a log sink and a base class that reduces it to one method. The short WriteMessage adds
 * the current UTC time and a null stack trace, then calls the abstract long one, which
 * ConsoleAppender implements.
 */
using System.Globalization;

namespace Corvane.Core;

/// <summary>A sink of the log.</summary>
public interface IAppender
{
    void WriteMessage(LogLevel level, string name, string message, Exception? e);
}

public abstract class AppenderBase : IAppender
{
    public virtual void WriteMessage(LogLevel level, string name, string message, Exception? e) =>
        WriteMessage(level, name, message, e, null, DateTime.UtcNow);

    public virtual bool UsesStackTrace => false;
    public virtual bool UsesStackTraceForLevel(LogLevel logLevel) => false;

    /// <summary>Writes now what was kept for later.</summary>
    public virtual void ProcessLoggedMessages() { }

    public abstract void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace,
        DateTime timeOccurred);
}

/// <summary>Writes lines to the standard output, with times in UTC.</summary>
public sealed class ConsoleAppender : AppenderBase
{
    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace,
        DateTime timeOccurred)
    {
        // The printed offset follows the kind of the time given: a UTC time shows +00:00, a local
        // one the offset of the machine.
        var line = string.Create(CultureInfo.InvariantCulture,
            $"{new DateTimeOffset(timeOccurred):yyyy-MM-dd HH:mm:sszzz} [{name}] {Indicator(level)}: {message}");
        if (e != null) line += $"\n  Exception: {e.GetType().FullName}: {e.Message}\n{e.StackTrace}";
        // The whole text goes out in one call, so entries from different threads do not mix.
        Console.Out.WriteLine(line);
    }

    internal static string Indicator(LogLevel level) => level.ToString().ToUpperInvariant();
}
