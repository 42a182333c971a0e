/*
 * Queues entries and writes them to the engine's log in the order in which they were queued.
 * WriteMessage drains the queue at once on the main thread and otherwise posts the draining; Write
 * then formats each entry and splits a long one.
 */
using System.Collections.Concurrent;
using System.Globalization;

namespace Corvane.Core;

/// <summary>
/// Writes to the engine's log, with times in local time. Only the main thread writes; what others log waits for the
/// next frame.
/// </summary>
public sealed class VaeloConsoleAppender : AppenderBase
{
    const int MaxEntryLength = 900;

    readonly ConcurrentQueue<LogMessage> waiting = [];

    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace,
        DateTime timeOccurred)
    {
        // Queued on the main thread too, so that entries already waiting from other threads come
        // out first.
        waiting.Enqueue(new(level, name, message, e, stackTrace, timeOccurred));
        if (Engine.IsMainThread) ProcessLoggedMessages();
        else Engine.Post(ProcessLoggedMessages);
    }

    public override void ProcessLoggedMessages()
    {
        // Logger.ProcessLoggedMessages may run on another thread; the entries then stay queued.
        if (!Engine.IsMainThread) return;
        while (waiting.TryDequeue(out var entry))
            Write(entry.Level, entry.Name, entry.Message, entry.Exception, entry.TimeOccurred);
    }

    static void Write(LogLevel level, string name, string message, Exception? e, DateTime time)
    {
        var prefix = string.Create(CultureInfo.InvariantCulture,
            $"{time.ToLocalTime():yyyy-MM-dd HH:mm:ss.fffffffzzz} [{name}] {ConsoleAppender.Indicator(level)}: ");
        var suffix = e == null ? "" : $" - with exception {e.GetType().FullName}:";
        var kind = level switch
        {
            LogLevel.Error => LogKind.Error,
            LogLevel.Warn => LogKind.Warning,
            _ => LogKind.Info,
        };
        // A total of 899 characters still goes out as one entry; 900 is split.
        if (prefix.Length + message.Length + suffix.Length < MaxEntryLength)
        {
            Engine.Log(kind, prefix + message + suffix);
        }
        else
        {
            var lines = message.ReplaceLineEndings("\n").Split('\n');
            // Put on the last line, so that it stands next to the exception logged below.
            lines[^1] += suffix;
            // Each line gets the prefix, but a cut one only in its first chunk: 1000 characters
            // with a prefix of 60 give chunks of 900 and 160.
            foreach (var line in lines)
                foreach (var chunk in (prefix + line).Chunk(MaxEntryLength)) Engine.Log(kind, new string(chunk));
        }
        if (e != null) Engine.LogException(e);
    }
}
