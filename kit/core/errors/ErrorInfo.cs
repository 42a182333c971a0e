/*
 * Bundles an error value, a message, an inner error and an exception into one immutable object and
 * renders them as text for logs. The generic form passes its value to the base as an object and
 * keeps a typed one beside it, so both kinds of reader are served.
 */
using System.Globalization;

namespace Corvane.Core;

/// <summary>
/// What went wrong. Without a message of its own it takes that of its value, inner error or exception.
/// </summary>
public class ErrorInfo(object? error = null, string? message = null, ErrorInfo? innerError = null,
    Exception? exception = null)
{
    public object? Error { get; } = error;
    /// <summary>
    /// Only null falls through, so an empty message is kept; a value of 404 with no message gives
    /// "404".
    /// </summary>
    public string Message { get; } = message ?? error?.ToString() ?? innerError?.Message ?? exception?.Message ?? "";
    public Exception? Exception { get; } = exception;
    public ErrorInfo? InnerError { get; } = innerError;

    public override string ToString()
    {
        var text = string.Create(CultureInfo.InvariantCulture, $"Error={Error}, Message={Message}");
        // With an exception the text ends here, and an inner error is not printed.
        if (Exception != null)
            return text + $", Exception Type={Exception.GetType().FullName}, Exception Message={Exception.Message}"
                + $", Stack Trace: {Exception.StackTrace}";
        return text + "." + (InnerError == null ? "" : "  Inner Error: " + Environment.NewLine + InnerError);
    }
}

public class ErrorInfo<TError>(TError error, string? message = null, ErrorInfo? innerError = null,
    Exception? exception = null)
    : ErrorInfo(error, message, innerError, exception)
{
    public new TError Error { get; } = error;
}
