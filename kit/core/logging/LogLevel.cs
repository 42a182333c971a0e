/*
 * Ranks severities from 0 to 4; rules compare these values and Logger indexes its masks with them.
 */
namespace Corvane.Core;

public enum LogLevel
{
    Trace = 0,
    Debug = 1,
    Info = 2,
    Warn = 3,
    Error = 4,
}
