using System.Globalization;

namespace Corvane.Services;

/// <summary>Why a call to a service brought no usable answer.</summary>
public enum TransportError
{
    None = 1,
    Unknown = -1,
    InternalError = -2,
    CouldNotSerializeRequest = -3,
    CouldNotDeserializeResponse = -4,
    Timeout = -5,
    PreconditionFailed = -6,
}

/// <summary>How a call to a service ended. A failed one may have an answer too.</summary>
public sealed class ServiceClientResult<T> : Result<WebErrorInfo<TransportError>>
{
    public ServiceClientResult(T responseValue, WebRequestBase? request, IWebResponse? response)
    {
        ResponseValue = responseValue;
        Request = request;
        Response = response;
    }

    public ServiceClientResult(
        TransportError error, WebRequestBase? request = null, IWebResponse? response = null,
        string? errorMessage = null, ErrorInfo? innerError = null, bool isRetryable = false)
        : this(new ErrorInfo<WebErrorInfo<TransportError>>(new(error, request, response), errorMessage, innerError),
            request, response, isRetryable) { }

    public ServiceClientResult(ErrorInfo<WebErrorInfo<TransportError>> error, WebRequestBase? request,
        IWebResponse? response, bool isRetryable)
        : base(error)
    {
        ResponseValue = default!;
        Request = request;
        Response = response;
        IsRetryable = isRetryable;
    }

    /// <summary>Only there after success.</summary>
    public T ResponseValue { get; }
    public WebRequestBase? Request { get; }
    public IWebResponse? Response { get; }

    /// <summary>The same request may work another time.</summary>
    public bool IsRetryable { get; }

    // Without the value: this text ends up in logs, and the value may be somebody's secret.
    public override string ToString() => string.Create(CultureInfo.InvariantCulture,
        $"{(PeekSuccessful ? "Success" : $"Error: Info={error}")}, Request={Request}, Response={Response}, IsRetryable={IsRetryable}");
}
