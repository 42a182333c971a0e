namespace Corvane.Runtime;

/// <summary>One attempt of a request, looked at once a frame.</summary>
sealed class VaeloWebRequestWrapper : IDisposable
{
    readonly IVaeloWebRequestProxy call;
    float lastProgress;
    float lastProgressChangeTime = Engine.RealTime;
    bool disposed;

    public VaeloWebRequestWrapper(WebRequestBase request, string url, Func<string, string, IVaeloWebRequestProxy>? createProxy)
    {
        var method = request.Method.ToString().ToUpperInvariant();
        call = createProxy?.Invoke(url, method) ?? new VaeloWebRequestProxy(url, method);
        if (request.Bytes is { Length: > 0 } bytes)
            call.Upload = bytes;
        foreach (var (name, value) in request.Headers)
            call.SetRequestHeader(name, value);
        HoldCompletion = request.HoldCompletion;
        ProgressTimeout = (float)request.ProgressTimeoutTimeSpan.TotalSeconds;
    }

    public bool HoldCompletion { get; set; }

    /// <summary>Seconds; 0 for none.</summary>
    public float ProgressTimeout { get; init; }

    /// <summary>Whole seconds; 0 for none.</summary>
    public int RequestTimeout { set => call.Timeout = value; }

    public bool IsTimedOut => call.IsTimedOut;

    /// <summary>The exchange is over and may be reported.</summary>
    public bool IsFinished => !disposed && call.IsDone && !HoldCompletion;

    public int ResponseCode => (int)call.ResponseCode;
    public IReadOnlyDictionary<string, string>? ResponseHeaders => call.ResponseHeaders;
    public string? Error => call.Error;
    public string? DownloadedText => call.Text;
    public byte[]? DownloadedBytes => call.Data;
    public float DownloadProgress => call.DownloadProgress;
    public float UploadProgress => call.UploadProgress;

    public void Send() => call.Send();

    /// <summary>Whether to look again in the next frame. A held exchange makes no progress either.</summary>
    public bool KeepWaiting()
    {
        if (disposed || call.IsTimedOut || IsFinished)
            return false;
        var progress = DownloadProgress + UploadProgress;
        if (progress != lastProgress)
        {
            lastProgress = progress;
            lastProgressChangeTime = Engine.RealTime;
        }
        return ProgressTimeout == 0 || Engine.RealTime - lastProgressChangeTime <= ProgressTimeout;
    }

    public void Dispose()
    {
        if (disposed)
            return;
        disposed = true;
        call.Dispose();
    }
}
