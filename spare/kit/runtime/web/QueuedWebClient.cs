namespace Corvane.Runtime;

/// <summary>Work that waits for its turn; with true it is given up.</summary>
public delegate void DelayedWebRequest(bool failure);

/// <summary>
/// Sends the requests of another client only while there is a connection, and only so many at a time. When the
/// connection stays away too long, everything that waits fails.
/// </summary>
public sealed partial class QueuedWebClient(
    WebClientBase wrappedClient, NetStatusBase netStatus, NetSettings settings,
    ThreadDispatcherBase? threadDispatcher = null) : WebClientBase
{
    const int MaxRequestQueueSize = 256;

    // What waits is called once: with nothing to start, or with the reason why it never will.
    readonly Queue<Action<string?>> waiting = [];
    int activeRequests;
    bool waitingForInternet;
    bool pumpingQueue;
    bool disposed = !Given.All((netStatus, "netStatus"), (settings, "settings"), (wrappedClient, "wrappedClient"));

    public override Action<WebRequestBase>? RewriteHook
    {
        get => wrappedClient.RewriteHook;
        set => wrappedClient.RewriteHook = value;
    }

    public override WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload = null) =>
        Preconditions.False(disposed, "disposed") ? Wrap(wrappedClient.CreateRequest(method, url, payload)) : null;

    public override WebRequestBase? CreateRequest(string url, IReadOnlyDictionary<string, string>? parameters = null) =>
        Preconditions.False(disposed, "disposed") ? Wrap(wrappedClient.CreateRequest(url, parameters)) : null;

    public void QueueDelayedRequest(DelayedWebRequest requestFunc)
    {
        if (Preconditions.False(disposed, "disposed") && Preconditions.NotNull(requestFunc, "requestFunc"))
            Schedule(failure => requestFunc(failure is not null));
    }

    QueuedRequest? Wrap(WebRequestBase? request)
    {
        if (request is null)
            return null;
        request.HoldCompletion = HoldCompletion;
        var queued = new QueuedRequest(this, request);
        Forward(queued);
        return queued;
    }

    bool Schedule(Action<string?> start)
    {
        var hasRoom = waiting.Count < MaxRequestQueueSize;
        if (hasRoom)
            waiting.Enqueue(start);
        Pump();
        return hasRoom;
    }

    void Pump()
    {
        if (pumpingQueue || disposed)
            return;
        pumpingQueue = true;
        try
        {
            while (MaySend && waiting.TryDequeue(out var start))
                start(null);
        }
        finally
        {
            pumpingQueue = false;
        }
        // Also when what has just been sent has found the connection gone.
        if (!netStatus.IsOnline)
            WaitForInternet();
    }

    bool MaySend => activeRequests < settings.MaxConcurrentRequests && netStatus.IsOnline;

    void WaitForInternet()
    {
        var limit = settings.WebQueueWaitForInternetTimeoutTimeSpan;
        if (waitingForInternet || waiting.Count == 0)
            return;
        if (limit == TimeSpan.Zero)
        {
            Purge("No Internet connection, failing immediately.");
            return;
        }
        waitingForInternet = true;
        netStatus.WaitUntilOnline().CallbackWithTimeout(EndWait, limit, threadDispatcher ?? netStatus.ThreadDispatcher);

        void EndWait(Task wait, bool timedOut)
        {
            waitingForInternet = false;
            if (!disposed && netStatus.IsOnline)
                Pump();
            else
                Purge($"No Internet connection after {limit:c}");
        }
    }

    void Purge(string reason)
    {
        while (waiting.TryDequeue(out var start))
            start("Purging all web requests: " + reason);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed)
            return;
        disposed = true;
        Purge("The QueuedWebClient is being disposed.");
    }
}
