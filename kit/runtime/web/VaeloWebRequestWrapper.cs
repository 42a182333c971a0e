using System.Text;

namespace Corvane.Runtime;

/// <summary>
/// One attempt of a request, looked at once a frame. A test can put an answer in place of the real one.
/// </summary>
public sealed class VaeloWebRequestWrapper : IDisposable
{
    readonly IVaeloWebRequestProxy call;
    readonly int uploadSize;
    TaskCompletionSource<bool>? taskSource;
    string? fakeText;
    string? fakeError;
    IReadOnlyDictionary<string, string>? fakeResponseHeaders;
    bool fakeTimeout;
    float lastProgress;
    double lastProgressChangeTime = Engine.RealTime;
    bool disposed;

    public VaeloWebRequestWrapper(
        string url, WebMethod method, IReadOnlyDictionary<string, string> headers, byte[]? bytesToUpload,
        Func<string, string, IVaeloWebRequestProxy>? createProxy = null)
    {
        Url = url;
        call = (createProxy ?? VaeloWebRequestProxy.CreateProxy)(url, method.ToString().ToUpperInvariant());
        uploadSize = bytesToUpload?.Length ?? 0;
        if (uploadSize > 0)
            call.Upload = bytesToUpload;
        foreach (var (name, value) in headers)
            call.SetRequestHeader(name, value);
    }

    public string Url { get; }

    /// <summary>While set, a finished exchange is not reported, and makes no progress either.</summary>
    public bool HoldCompletion { get; set; }

    /// <summary>Seconds; 0 for none.</summary>
    public float ProgressTimeout { get; set; }

    /// <summary>Whole seconds; 0 for none.</summary>
    public int RequestTimeout
    {
        get => IsUsable() ? call.Timeout : 0;
        set
        {
            if (IsUsable())
                call.Timeout = value;
        }
    }

    public bool IsWebRequestTimedOut => fakeTimeout || call.IsTimedOut;
    public int ResponseCode => IsUsable() ? (int)call.ResponseCode : 0;
    public IReadOnlyDictionary<string, string>? ResponseHeaders =>
        IsUsable() ? fakeResponseHeaders ?? call.ResponseHeaders : null;
    public string? Error => IsUsable() ? fakeError ?? call.Error : null;
    public string? DownloadedText => IsUsable() ? fakeText ?? call.Text : null;
    public byte[]? DownloadedBytes =>
        !IsUsable() ? null : fakeText is null ? call.Data : Encoding.UTF8.GetBytes(fakeText);
    public float DownloadProgress => IsUsable() ? call.DownloadProgress : 0;
    public float UploadProgress => IsUsable() ? call.UploadProgress : 0;

    /// <summary>Stands in for the measured progress.</summary>
    public float? FakeProgress { get; set; }

    bool IsFinished => !disposed && call.IsDone && !HoldCompletion;

    /// <summary>True when the exchange is over and may be reported, false when it ended in any other way.</summary>
    public Task<bool> Run()
    {
        if (!IsUsable())
            return Task.FromResult(false);
        var source = taskSource = new();
        var watching = VaeloTaskUtil.RunVaeloCoroutine(Watch());
        watching.WhenEnded(() =>
        {
            if (watching.IsFaulted)
                Log<VaeloWebRequestWrapper>.Error(watching.FirstError(), "A web request could not be carried out.");
            source.TrySetResult(!watching.IsFaulted && IsFinished);
        });
        return source.Task;
    }

    public void FakeResponse(string? error, IReadOnlyDictionary<string, string>? responseHeaders, string? text)
    {
        if (!IsUsable())
            return;
        fakeError = error;
        fakeResponseHeaders = responseHeaders;
        fakeText = text;
        taskSource?.TrySetResult(true);
    }

    public void FakeTimeout() => fakeTimeout = true;

    IEnumerator<object?> Watch()
    {
        NetworkProfiler.RegisterNetworkOutgoingTransfer(Url, (ulong)uploadSize);
        call.Send();
        while (!disposed && !IsWebRequestTimedOut && !IsFinished && !IsStuck())
            yield return null;
    }

    bool IsStuck()
    {
        var progress = FakeProgress ?? call.DownloadProgress + call.UploadProgress;
        if (progress != lastProgress)
        {
            lastProgress = progress;
            lastProgressChangeTime = Engine.RealTime;
        }
        return ProgressTimeout != 0 && Engine.RealTime - lastProgressChangeTime > ProgressTimeout;
    }

    bool IsUsable() => Preconditions.False(disposed, "disposed");

    public void Dispose()
    {
        if (disposed)
            return;
        disposed = true;
        call.Dispose();
    }
}
