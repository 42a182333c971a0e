/*
 * Carries one log entry to the code that writes it, such as VaeloConsoleAppender, which queues
 * entries; only LogStackTrace can change after construction.
 */
using System.Diagnostics;

namespace Corvane.Core;

/// <summary>A finished message that waits to be written.</summary>
public sealed class LogMessage(
    LoggerBase? logger, LogLevel level, string name, string message, Exception? exception, string? stackTrace,
    DateTime timeOccurred)
{
    public LogMessage(LogLevel level, string name, string message, Exception? exception, DateTime time)
        : this(null, level, name, message, exception, null, time) { }

    public LogMessage(LogLevel level, string name, string message, Exception? exception, string? trace, DateTime time)
        : this(null, level, name, message, exception, trace, time) { }

    /// <summary>
    /// A literal null for the trace does not compile with six arguments, as it fits both this
    /// constructor and the one taking a string; the shorter constructor serves that case.
    /// </summary>
    public LogMessage(
        LogLevel level, string name, string message, Exception? exception, StackTrace? trace, DateTime time)
        : this(level, name, message, exception, time) => LogStackTrace = trace;

    public LoggerBase? Logger => logger;
    public LogLevel Level => level;
    public string Name => name;
    public string Message => message;
    public Exception? Exception => exception;
    public DateTime TimeOccurred => timeOccurred;
    public StackTrace? LogStackTrace { get; set; }
    /// <summary>
    /// The text given at construction wins over LogStackTrace, which is turned into text on each
    /// read; null if there is neither.
    /// </summary>
    public string? LogStackTraceAsString => stackTrace ?? LogStackTrace?.ToString();
}
