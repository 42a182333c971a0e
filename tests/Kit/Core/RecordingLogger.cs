using System.Globalization;
using Corvane.Core;

namespace Kit.Tests.Core;

/// <summary>Keeps what is logged, with the message of the exception in front.</summary>
sealed class RecordingLogger : LoggerBase
{
    public List<string> Lines { get; } = [];

    public override bool IsEnabled(LogLevel logLevel) => true;

    public override void Log(LogLevel level, Exception? e, string message, object?[] substitutions) =>
        Lines.Add((e == null ? "" : e.Message + ": ") + string.Format(CultureInfo.InvariantCulture, message, substitutions));
}
