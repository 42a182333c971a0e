using System.Collections.Concurrent;
using Corvane.Core;

namespace Kit.Tests;

/// <summary>Collects every error that is logged, with the message of its exception in front.</summary>
sealed class LogCapture : AppenderBase, IDisposable
{
    readonly Config.LogConfig rule = new(true, LogLevel.Error, ".*", ["capture"], null, false);
    readonly ConcurrentQueue<string> lines = [];

    public LogCapture()
    {
        Config.RegisterAppender("capture", this);
        Config.Current.AddLogConfig(rule);
    }

    /// <summary>What was logged since the last call.</summary>
    public string[] Take()
    {
        var taken = lines.ToArray();
        lines.Clear();
        return taken;
    }

    public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace,
        DateTime timeOccurred) =>
        lines.Enqueue((e == null ? "" : e.Message + ": ") + message);

    public void Dispose()
    {
        Config.Current.RemoveLogConfig(rule);
        Config.UnRegisterAppender("capture");
    }
}
