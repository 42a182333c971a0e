namespace Corvane.Runtime;

/// <summary>What clients and requests both report: a request is on its way, and how it ended.</summary>
public abstract class WebEvents : IDisposable
{
    public event EventHandler<WebRequestEventArgs>? OnRequestStarted;
    public event EventHandler<WebRequestEventArgs>? OnError;
    public event EventHandler<WebRequestEventArgs>? OnSuccess;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    protected void RaiseStarted(WebRequestEventArgs args) =>
        EventsUtil.SafeInvoke(OnRequestStarted, Log<WebEvents>.Instance, this, args);

    protected void RaiseFinished(WebRequestEventArgs args) =>
        EventsUtil.SafeInvoke(args.Result!.PeekSuccessful ? OnSuccess : OnError, Log<WebEvents>.Instance, this, args);

    /// <summary>Reports as its own what the given request reports.</summary>
    protected void Forward(WebRequestBase request)
    {
        request.OnRequestStarted += (_, args) => RaiseStarted(args);
        request.OnError += (_, args) => RaiseFinished(args);
        request.OnSuccess += (_, args) => RaiseFinished(args);
    }

    protected virtual void DropSubscribers() => OnRequestStarted = OnError = OnSuccess = null;
}

/// <summary>Makes requests, and reports what becomes of them. Once disposed it makes none.</summary>
public abstract class WebClientBase : WebEvents
{
    /// <summary>Called just before a request goes out; may still change address, headers and body.</summary>
    public virtual Action<WebRequestBase>? RewriteHook { get; set; }

    /// <summary>Given to every request made afterwards.</summary>
    public bool HoldCompletion { get; set; }

    /// <summary>A POST that carries the parameters as a form.</summary>
    public abstract WebRequestBase? CreateRequest(string url, IReadOnlyDictionary<string, string>? parameters = null);
    public abstract WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload = null);
}

/// <summary>One exchange: set up, sent once, disposed by whoever made it.</summary>
public abstract class WebRequestBase : WebEvents
{
    public abstract string Url { get; set; }
    public abstract WebMethod Method { get; set; }

    /// <summary>Their names are the same in any letter case.</summary>
    public abstract Dictionary<string, string> Headers { get; }
    public virtual IReadOnlyDictionary<string, string>? Parameters { get; set; }

    /// <summary>The time since the request was sent.</summary>
    public abstract TimeSpan AgeTimeSpan { get; }

    /// <summary>The limit for the whole exchange with its repetitions; zero for none.</summary>
    public abstract TimeSpan TimeoutTimeSpan { get; set; }

    /// <summary>The longest stretch without any progress; zero for no limit.</summary>
    public abstract TimeSpan ProgressTimeoutTimeSpan { get; set; }

    public abstract byte[]? Bytes { get; set; }
    public abstract string? Text { get; set; }

    /// <summary>While set, a finished exchange is not reported.</summary>
    public abstract bool HoldCompletion { get; set; }

    /// <summary>Every failure of the network or the server is a result, never a fault of the task.</summary>
    public abstract Task<WebResult> Send();
    public abstract bool HasSent();
    public abstract float Progress { get; }
    public abstract float UploadProgress { get; }
}
