using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.Runtime;

public sealed class InternalWebErrorEventArgs(WebRequestBase request, string error, bool willRetry) : EventArgs
{
    public WebRequestBase Request { get; } = request;
    public string Error { get; } = error;
    public bool WillRetry { get; } = willRetry;
}

/// <summary>
/// A request on the engine's web calls. It repeats what the network dropped, within one time limit for all attempts,
/// and ends on the main thread.
/// </summary>
public sealed partial class VaeloWebRequest(
    Action<WebRequestBase>? rewriteHook, NetSettings settings,
    Func<string, string, IVaeloWebRequestProxy>? createProxy = null)
    : WebRequestBase
{
    float sentTime;
    bool sent;
    bool disposed;
    bool holdCompletion;
    VaeloWebRequestWrapper? attempt;

    /// <summary>The network dropped an attempt.</summary>
    public event EventHandler<InternalWebErrorEventArgs>? OnInternalWebError;

    public override string Url { get; set; } = "";
    public override WebMethod Method { get; set; }
    public override Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);
    public override TimeSpan TimeoutTimeSpan { get; set; } = settings.DefaultTimeoutTimeSpan;
    public override TimeSpan ProgressTimeoutTimeSpan { get; set; } = settings.DefaultProgressTimeoutTimeSpan;
    public override TimeSpan AgeTimeSpan => TimeSpan.FromSeconds(TimeUtil.CurrentTime - sentTime);
    public override byte[]? Bytes { get; set; }

    public override string? Text
    {
        get => !IsUsable() || Bytes is null ? null : Encoding.UTF8.GetString(Bytes);
        set
        {
            if (IsUsable())
                Bytes = value is null ? null : Encoding.UTF8.GetBytes(value);
        }
    }

    public override bool HoldCompletion
    {
        get => IsUsable() && holdCompletion;
        set
        {
            if (!IsUsable())
                return;
            holdCompletion = value;
            attempt?.HoldCompletion = value;
        }
    }

    /// <summary>The attempt under way; after giving up, the last one.</summary>
    public VaeloWebRequestWrapper? WrappedRequest => IsUsable() ? attempt : null;
    public VaeloWebRequestWrapper? WebRequest => WrappedRequest;

    public override float Progress => WrappedRequest?.DownloadProgress ?? 0;
    public override float UploadProgress => WrappedRequest?.UploadProgress ?? 0;
    public override bool HasSent() => IsUsable() && sent;

    bool IsUsable() => Preconditions.False(disposed, "disposed");

    public override Task<WebResult> Send()
    {
        var checks = new MultiPreconditions();
        checks.False(disposed, "disposed");
        checks.False(sent, "sent");
        checks.NotNullOrEmpty(Url, "No URL specified for web request.");
        if (!checks.IsSuccessful)
            return Task.FromResult(Fail(WebError.UnknownError, checks.ErrorMessage));

        sent = true;
        return Task.CompletedTask.Callback(_ => Begin());
    }

    Task<WebResult> Begin()
    {
        rewriteHook?.Invoke(this);
        sentTime = TimeUtil.CurrentTime;
        Uri uri;
        try
        {
            uri = new(Url, UriKind.Absolute);
            // On some systems a bare path counts as the absolute address of a file.
            if (uri.IsFile && !Url.StartsWith("file:", StringComparison.OrdinalIgnoreCase))
                throw new UriFormatException("It has no scheme.");
        }
        catch (UriFormatException e)
        {
            return Task.FromResult(Fail(WebError.UnknownError, $"The URL given was not valid: {Url}.  Exception: {e}"));
        }

        RaiseStarted(new(null, this));
        return Attempt(uri.AbsoluteUri, settings.MaxInternalErrorRetries);
    }

    async Task<WebResult> Attempt(string url, int retriesLeft)
    {
        DropAttempt();
        if (disposed)
            return Complete(Canceled());
        if (HasRunOutOfTime)
            return Complete(TimedOut());
        attempt = new(url, Method, Headers, Bytes, createProxy)
        {
            HoldCompletion = holdCompletion,
            ProgressTimeout = (float)ProgressTimeoutTimeSpan.TotalSeconds,
        };
        if (TimeoutTimeSpan > TimeSpan.Zero)
            attempt.RequestTimeout = Math.Max(1, (int)Math.Ceiling((TimeoutTimeSpan - AgeTimeSpan).TotalSeconds));
        var isFinished = await attempt.Run();
        if (attempt is null)
            return Complete(Canceled());
        if (attempt.IsWebRequestTimedOut)
            return Complete(TimedOut());
        if (!isFinished)
            return Complete(Stuck());
        if (attempt.Error is not { } error || !IsLowLevelError(error))
            return Complete(ReadAnswer(attempt));

        EventsUtil.SafeInvoke(OnInternalWebError, Log<VaeloWebRequest>.Instance, this,
            new(this, error, retriesLeft > 0));
        return retriesLeft > 0
            ? await Attempt(url, retriesLeft - 1)
            : Report(Fail(Classify(error), "Gave up retrying after low-level network error: " + error));
    }

    WebResult Complete(WebResult result)
    {
        DropAttempt();
        return Report(result);
    }

    WebResult Report(WebResult result)
    {
        RaiseFinished(new(result, this));
        return result;
    }

    bool HasRunOutOfTime => TimeoutTimeSpan > TimeSpan.Zero && AgeTimeSpan >= TimeoutTimeSpan;

    WebResult TimedOut() => Fail(WebError.Timeout, $"Request timed out after {Seconds(TimeoutTimeSpan)} seconds.");

    WebResult Stuck() => Fail(
        WebError.ProgressTimeout,
        $"Request made no progress for {Seconds(ProgressTimeoutTimeSpan)} seconds and timed out.");

    WebResult Canceled() => Fail(WebError.Canceled, "Request canceled.");

    WebResult Fail(WebError error, string message) => new(this, null, isRetryable: true, error, message);

    static string Seconds(TimeSpan time) => time.TotalSeconds.ToString(CultureInfo.InvariantCulture);

    WebResult ReadAnswer(VaeloWebRequestWrapper answer)
    {
        var code = answer.ResponseCode > 0 ? answer.ResponseCode : FindStatus(answer);
        var status = Math.Max(code, 0);
        var error = Classify(answer.Error);
        if (status is 301 or 302 or 303 or 307 or 308)
            error = WebError.Status; // the engine follows no redirects
        else if (error != WebError.UnknownError)
            error = status >= 400 ? WebError.Status : error;
        else if (status != 200 && code >= 1)
            error = WebError.Status;
        else if (HasRunOutOfTime)
            error = WebError.Timeout;

        var hasBody = code > 399 || string.IsNullOrEmpty(answer.Error);
        var bytes = hasBody ? answer.DownloadedBytes : null;
        var response =
            new BasicWebResponse(status, hasBody ? answer.DownloadedText : null, bytes, answer.ResponseHeaders);
        NetworkProfiler.RegisterNetworkIncomingTransfer(answer.Url, (ulong)(bytes?.Length ?? 0));
        if (error == WebError.None)
            return new(this, response);

        var isRetryable = status is 502 or 503 or 504 || error is WebError.NoInternet or WebError.NoDns
            or WebError.Timeout
            or WebError.ProgressTimeout or WebError.NetworkingError;
        return new(this, response, isRetryable, error, answer.Error);
    }

    /// <summary>
    /// Some platforms give the status only in a header of its own, or at the start of the error text.
    /// </summary>
    static int FindStatus(VaeloWebRequestWrapper answer)
    {
        if (answer.ResponseHeaders?.GetValueOrDefault("STATUS") is { } header)
        {
            var match = StatusPattern().Match(header);
            if (TryParse(match.Success ? match.Groups[1].Value : header, out var status))
                return status;
        }
        else if (answer.Error is { Length: >= 5 } text && text[3] == ':' && TryParse(text[..3], out var status))
            return status;
        return answer.ResponseCode;
    }

    [GeneratedRegex("HTTP.* ([0-9]+)")]
    private static partial Regex StatusPattern();

    void DropAttempt()
    {
        attempt?.Dispose();
        attempt = null;
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed)
            return;
        disposed = true;
        DropAttempt();
        DropSubscribers();
        OnInternalWebError = null;
    }

    public override string ToString()
    {
        var text = new StringBuilder($"{Method} {Url}");
        if (Bytes is not null)
            text.Append(
                $"  {(Headers.ContainsKey("Content-Encoding") ? "Encoded Payload" : "Payload")}: {Bytes.Length} bytes");
        WebText.AppendHeaders(text.Append('\n'), "request", Headers);
        return text.ToString();
    }
}
