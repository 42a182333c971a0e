using System.Diagnostics;

namespace Corvane.Core;

/// <summary>Passes the engine's errors on to a logger. Its owner subscribes <see cref="Handler"/>.</summary>
public sealed class LogCallbackForwarder(LoggerBase logger, bool preventRecursion) : IDisposable
{
    public LogCallbackForwarder(string logName, bool preventRecursion)
        : this(LoggerFactory.Instance.ForName(logName), preventRecursion) { }
    public LogCallbackForwarder() : this(typeof(LogCallbackForwarder).FullName!, true) { }

    public void Handler(string condition, string stackTrace, LogKind type)
    {
        if (type is not (LogKind.Error or LogKind.Exception)) return;
        // The trace is that of an exception; what has written the message is still running.
        if (preventRecursion && (ContainsRecursion(stackTrace) || ContainsRecursion($"{new StackTrace(1)}"))) return;
        logger.Error("{0}\n{1}", condition, stackTrace);
    }

    /// <summary>The message comes from the log itself.</summary>
    public static bool ContainsRecursion(string stackTrace) =>
        stackTrace.Contains("ConsoleAppender") || stackTrace.Contains("CvLogger")
            || stackTrace.Contains("LogCallbackForwarder");

    public void Dispose() => logger.Dispose();
}
