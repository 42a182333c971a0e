using System.Text;

namespace Corvane.Runtime;

/// <summary>A request that is ended by hand.</summary>
public sealed class WebRequestManual(WebMethod method, string url, byte[]? bytes) : WebRequestBase
{
    TaskCompletionSource<WebResult>? source;
    WebResult? result;
    float sentTime;
    bool disposed;

    public override string Url { get; set; } = url;
    public override WebMethod Method { get; set; } = method;
    public override Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);
    public override TimeSpan AgeTimeSpan => TimeSpan.FromSeconds(TimeUtil.CurrentTime - sentTime);
    public override TimeSpan TimeoutTimeSpan { get; set; }
    public override TimeSpan ProgressTimeoutTimeSpan { get; set; }
    public override byte[]? Bytes { get; set; } = bytes;
    public override string? Text { get; set; } = bytes is null ? null : Encoding.UTF8.GetString(bytes);
    public override bool HoldCompletion { get; set; }
    public override float Progress => source?.Task.IsCompleted == true ? 1 : 0;
    public override float UploadProgress => HasSent() ? 1 : 0;
    public override bool HasSent() => source is not null;

    public override Task<WebResult> Send()
    {
        var sending = source = new();
        sending.Task.WhenEnded(() => RaiseFinished(new(sending.Task.Result, this)));
        sentTime = TimeUtil.CurrentTime;
        RaiseStarted(new(null, this));
        Complete();
        return sending.Task;
    }

    public void SetSuccess(IWebResponse? response)
    {
        result = new(this, response);
        Complete();
    }

    public void SetError(bool isRetryable, WebError error, string message)
    {
        result = new(this, null, isRetryable, error, message);
        Complete();
    }

    void Complete()
    {
        if (result is not null)
            source?.TrySetResult(result);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed)
            return;
        disposed = true;
        SetError(false, WebError.Canceled, "disposing");
    }
}

/// <summary>The web client of a program without a network: whatever it sends fails.</summary>
public sealed class WebClientNoOp : WebClientBase
{
    public override WebRequestBase CreateRequest(WebMethod method, string url, byte[]? payload = null)
    {
        var request = new WebRequestManual(method, url, payload);
        Forward(request);
        request.SetError(false, WebError.NoInternet, "WebClientNoOp always returning WebError.NoInternet");
        return request;
    }

    public override WebRequestBase CreateRequest(string url, IReadOnlyDictionary<string, string>? parameters = null)
    {
        var request = CreateRequest(WebMethod.Post, url);
        if (parameters is null)
            return request;
        request.Parameters = new Dictionary<string, string>(parameters);
        request.Text = string.Join('&', parameters.Select(pair => $"{pair.Key}={pair.Value}"));
        request.Bytes = Encoding.UTF8.GetBytes(request.Text);
        request.Headers["Content-Type"] = "application/x-www-form-urlencoded";
        return request;
    }

    protected override void Dispose(bool disposing) { }
}
