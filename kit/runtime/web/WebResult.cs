using System.Globalization;

namespace Corvane.Runtime;

public enum WebMethod { Get, Post, Put, Delete, Patch }

/// <summary>Why a request failed. The numbers reach logs and analytics.</summary>
public enum WebError
{
    None = 1,
    UnknownError = -1,
    NoInternet = -2,
    NoDns = -3,
    Timeout = -4,
    ConnectionLost = -5,

    /// <summary>The server answered with an error status.</summary>
    Status = -6,
    ProgressTimeout = -7,
    BadRequest = -8,
    SslError = -9,
    NetworkingError = -10,
    Canceled = -11,
}

/// <summary>What failed: the kind of error, the request and the answer when there were any.</summary>
public sealed class WebErrorInfo<T>(T errorType, WebRequestBase? request, IWebResponse? response)
{
    public T ErrorType { get; } = errorType;
    public WebRequestBase? Request { get; } = request;
    public IWebResponse? Response { get; } = response;

    public override string ToString() => string.Create(
        CultureInfo.InvariantCulture, $"[WebErrorInfo: ErrorType={ErrorType}, Request={Request}, Response={Response}]");
}

/// <summary>How a request ended. An error may carry an answer too.</summary>
public sealed class WebResult : Result<WebErrorInfo<WebError>>
{
    public WebResult(WebRequestBase request, IWebResponse? response)
    {
        Request = request;
        Response = response;
    }

    public WebResult(
        WebRequestBase request, IWebResponse? response, bool isRetryable, WebError error, string? message = null,
        ErrorInfo? innerError = null, Exception? exception = null)
        : base(new ErrorInfo<WebErrorInfo<WebError>>(new(error, request, response), message, innerError, exception))
    {
        Request = request;
        Response = response;
        IsRetryable = isRetryable;
    }

    public WebRequestBase Request { get; }
    public IWebResponse? Response { get; }

    /// <summary>The same request may work another time.</summary>
    public bool IsRetryable { get; }

    public override string ToString() => PeekSuccessful
        ? $"Success - Request: {Request}\nResponse: {Response}"
        : $"Error - Error Info: {error}, Retryable: {IsRetryable}, Request: {Request}\nResponse: {Response}";
}

public sealed class WebRequestEventArgs(WebResult? result, WebRequestBase? request) : EventArgs
{
    public WebRequestBase? Request { get; } = request;

    /// <summary>None while the request is under way.</summary>
    public WebResult? Result { get; } = result;
    public IWebResponse? Response => Result?.Response;
}
