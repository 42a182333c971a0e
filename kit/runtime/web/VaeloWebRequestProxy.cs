namespace Corvane.Runtime;

/// <summary>The engine's web call as one attempt uses it: started once, then polled.</summary>
public interface IVaeloWebRequestProxy : IDisposable
{
    byte[]? Upload { set; }

    /// <summary>Whole seconds; 0 for none.</summary>
    int Timeout { get; set; }
    void SetRequestHeader(string name, string value);
    void Send();

    bool IsDone { get; }
    bool IsTimedOut { get; }
    long ResponseCode { get; }
    string? Error { get; }
    byte[]? Data { get; }
    string? Text { get; }
    IReadOnlyDictionary<string, string>? ResponseHeaders { get; }
    float UploadProgress { get; }
    float DownloadProgress { get; }
}

public sealed class VaeloWebRequestProxy(string url, string method) : IVaeloWebRequestProxy
{
    readonly WebCall call = new(url, method);
    readonly bool isCutOff = BackEndWatch.IsCutOff;
    long sentIn;
    long? sentAt; // by the clock that the call's own time limit goes by

    public static IVaeloWebRequestProxy CreateProxy(string url, string method) => new VaeloWebRequestProxy(url, method);

    public byte[]? Upload { set => call.Upload = value; }
    public int Timeout { get => call.Timeout; set => call.Timeout = value; }
    public void SetRequestHeader(string name, string value) => call.SetHeader(name, value);

    public void Send()
    {
        sentIn = Engine.FrameCount;
        sentAt = Environment.TickCount64;
        if (!isCutOff)
            call.Send();
    }

    // However quick the answer, it is taken in a later frame: whoever has sent the request goes on first.
    public bool IsDone => isCutOff ? sentAt is not null : call.IsDone && Engine.FrameCount > sentIn;
    public bool IsTimedOut => Timeout > 0 && Environment.TickCount64 - sentAt >= Timeout * 1000L
        && IsDone && Error == VaeloWebRequest.ClientTimeoutWindows;
    public long ResponseCode => call.ResponseCode;
    public string? Error => isCutOff ? VaeloWebRequest.NoInternet3 : call.Error;
    public byte[]? Data => call.Data;
    public string? Text => call.Text;
    public IReadOnlyDictionary<string, string>? ResponseHeaders => call.ResponseHeaders;
    public float UploadProgress => call.UploadProgress;
    public float DownloadProgress => call.DownloadProgress;
    public void Dispose() => call.Dispose();
}
