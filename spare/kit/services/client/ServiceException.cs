namespace Corvane.Services;

/// <summary>For callers who would rather throw what a service had against a call.</summary>
public sealed class ServiceException(string category, string msg, IReadOnlyDictionary<string, string>? responseHeaders)
    : Exception($"Service error: {category} - {msg}")
{
    public string ServiceMessage { get; } = msg;
    public string ErrorCategory { get; } = category;
    public IReadOnlyDictionary<string, string>? ResponseHeaders => responseHeaders;
}

/// <summary>The same for a service that was not reached.</summary>
public sealed class ConnectException(WebError error, string msg, int errorCode)
    : Exception(FormattableString.Invariant(
        $"Failed to connect to server: {error}, error code: {errorCode}, message: {msg}"));
