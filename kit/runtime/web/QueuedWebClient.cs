/*
 * Puts a queue in front of another client. CreateRequest wraps what that client made in a
 * QueuedRequest, whose Send puts its Start in the queue through Schedule; Pump calls Start when
 * its turn comes. The end of a sent request lowers activeRequests and pumps again, which keeps the
 * queue moving. While offline, WaitForInternet arranges a single wait, after which the queue is
 * either pumped or purged. The queue, the count and the flags are shared without a lock, so calls
 * and callbacks must not run on several threads at once.
 */
namespace Corvane.Runtime;

/// <summary>Work that waits for its turn; with true it is given up.</summary>
public delegate void DelayedWebRequest(bool failure);

/// <summary>
/// Sends the requests of another client only while there is a connection, and only so many at a time. When the
/// connection stays away too long, everything that waits fails.
/// </summary>
public sealed class QueuedWebClient(WebClientBase wrappedClient, NetStatusBase netStatus, NetSettings settings) : WebClientBase
{
    const int MaxRequestQueueSize = 256;

    // What waits is called once: with nothing to start, or with the reason why it never will.
    readonly Queue<Action<string?>> waiting = [];
    /// <summary>
    /// Counts the requests handed to the wrapped client that have not ended. QueuedRequest.Start
    /// raises it and its last callback lowers it, so both must stay paired or slots are lost.
    /// </summary>
    int activeRequests;
    /// <summary>
    /// True while a RunWhenOnline callback is pending, so that a burst of requests made offline
    /// shares one wait and one time limit.
    /// </summary>
    bool waitingForInternet;
    bool pumpingQueue;
    bool disposed;

    public override Action<WebRequestBase>? RewriteHook { get => wrappedClient.RewriteHook; set => wrappedClient.RewriteHook = value; }

    public override WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload = null) =>
        Preconditions.False(disposed, "disposed") ? Wrap(wrappedClient.CreateRequest(method, url, payload)) : null;

    public override WebRequestBase? CreateRequest(string url, IReadOnlyDictionary<string, string>? parameters = null) =>
        Preconditions.False(disposed, "disposed") ? Wrap(wrappedClient.CreateRequest(url, parameters)) : null;

    public void QueueDelayedRequest(DelayedWebRequest requestFunc)
    {
        // Delayed work waits for a free slot like a request but takes none itself, since only
        // QueuedRequest.Start raises activeRequests. What it sends through this client queues up
        // again on its own.
        if (Preconditions.False(disposed, "disposed") && Preconditions.NotNull(requestFunc, "requestFunc"))
            Schedule(failure => requestFunc(failure is not null));
    }

    QueuedRequest? Wrap(WebRequestBase? request)
    {
        if (request is null)
            return null;
        // This client's own setting goes over whatever the wrapped client gave the request.
        request.HoldCompletion = HoldCompletion;
        var queued = new QueuedRequest(this, request);
        Forward(queued);
        return queued;
    }

    bool Schedule(Action<string?> start)
    {
        // Counts only what waits, not what is running: with 256 waiting the next one is refused,
        // and Send turns that into a failed result.
        var hasRoom = waiting.Count < MaxRequestQueueSize;
        if (hasRoom)
            waiting.Enqueue(start);
        Pump();
        return hasRoom;
    }

    void Pump()
    {
        // A started entry may schedule another or end at once, and both lead back here. The loop
        // that is already running picks up the change, so nothing nests.
        if (pumpingQueue)
            return;
        if (!netStatus.IsOnline)
        {
            WaitForInternet();
            return;
        }
        pumpingQueue = true;
        try
        {
            // All three conditions are read anew each round because start can change them. With a
            // limit of 2 and three requests, two start and the third waits; when one ends the
            // count falls from 2 to 1 and the third starts.
            while (activeRequests < settings.MaxConcurrentRequests && netStatus.IsOnline && waiting.TryDequeue(out var start))
                start(null);
        }
        finally
        {
            // Reset even if an entry throws; otherwise each later Pump would return at once and
            // the queue would stand still.
            pumpingQueue = false;
        }
    }

    void WaitForInternet()
    {
        var limit = settings.WebQueueWaitForInternetTimeoutTimeSpan;
        if (waitingForInternet || waiting.Count == 0)
            return;
        // A limit of zero means not waiting at all: whatever is queued fails now.
        if (limit == TimeSpan.Zero)
        {
            Purge("No Internet connection, failing immediately.");
            return;
        }
        waitingForInternet = true;
        netStatus.RunWhenOnline(
            online =>
            {
                // Cleared first, because Pump may find the connection gone again and must then be
                // able to begin a new wait.
                waitingForInternet = false;
                if (online)
                    Pump();
                else
                    Purge($"No Internet connection after {limit:c}");
            },
            limit);
    }

    void Purge(string reason)
    {
        // Each entry leaves the queue before it is called, so it can be called only once.
        while (waiting.TryDequeue(out var start))
            start("Purging all web requests: " + reason);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed)
            return;
        // Set before the purge, so that callbacks run by it can no longer create requests here.
        disposed = true;
        Purge("The QueuedWebClient is being disposed.");
    }

    /// <summary>Is disposed by its client as soon as its result is out.</summary>
    sealed class QueuedRequest : WebRequestBase
    {
        readonly QueuedWebClient client;
        readonly WebRequestBase request;
        readonly TaskCompletionSource<WebResult> source = new();
        bool disposed;

        public QueuedRequest(QueuedWebClient client, WebRequestBase request)
        {
            this.client = client;
            this.request = request;
            // Events of the inner request are raised again with this wrapper as the request, so
            // listeners see the object that CreateRequest gave them.
            request.OnRequestStarted += (_, _) => RaiseStarted(new(null, this));
            request.OnError += (_, args) => RaiseFinished(new(AsOwn(args.Result!), this));
            request.OnSuccess += (_, args) => RaiseFinished(new(AsOwn(args.Result!), this));
        }

        public override string Url { get => request.Url; set => request.Url = value; }
        public override WebMethod Method { get => request.Method; set => request.Method = value; }
        public override Dictionary<string, string> Headers => request.Headers;
        public override TimeSpan AgeTimeSpan => request.AgeTimeSpan;
        public override TimeSpan TimeoutTimeSpan { get => request.TimeoutTimeSpan; set => request.TimeoutTimeSpan = value; }
        public override TimeSpan ProgressTimeoutTimeSpan { get => request.ProgressTimeoutTimeSpan; set => request.ProgressTimeoutTimeSpan = value; }
        public override byte[]? Bytes { get => request.Bytes; set => request.Bytes = value; }
        public override string? Text { get => request.Text; set => request.Text = value; }
        public override bool HoldCompletion { get => request.HoldCompletion; set => request.HoldCompletion = value; }
        public override float Progress => request.Progress;
        public override float UploadProgress => request.UploadProgress;
        public override bool HasSent() => request.HasSent();
        public override string? ToString() => request.ToString();

        public override Task<WebResult> Send()
        {
            if (disposed)
                return Task.FromResult(Fail("QueuedRequest is disposed"));
            return client.Schedule(Start) ? source.Task : Task.FromResult(Fail("QueuedRequest is overflown"));
        }

        void Start(string? failure)
        {
            // The request may have been disposed while it waited; it then ends with a failure and
            // never takes a slot.
            if (failure is not null || disposed)
            {
                source.TrySetResult(Fail(failure ?? "QueuedRequest is disposed"));
                Dispose();
                return;
            }
            // Raised before Send, because a request that ends at once lowers the count within the
            // same call.
            client.activeRequests++;
            request.Send().CallbackOrForwardErrors(source, sent => AsOwn(sent.Result)).Callback(_ =>
            {
                // The slot is given back before Pump, which would otherwise still count this
                // request and might start nothing.
                client.activeRequests--;
                Dispose();
                client.Pump();
            });
        }

        /// <summary>
        /// Failures of the queue itself carry no response and are marked retryable, since the
        /// request never went out.
        /// </summary>
        WebResult Fail(string message) => new(this, null, isRetryable: true, WebError.UnknownError, message);

        /// <summary>
        /// Builds a new result that names this wrapper as its request and copies the rest. The
        /// event and the task each get an instance of their own.
        /// </summary>
        WebResult AsOwn(WebResult result) => result.IsSuccessful
            ? new(this, result.Response)
            : new(this, result.Response, result.IsRetryable, result.ErrorInfo!.Error.ErrorType, result.ErrorInfo.Message,
                result.ErrorInfo.InnerError, result.ErrorInfo.Exception);

        protected override void Dispose(bool disposing)
        {
            disposed = true;
            request.Dispose();
        }
    }
}
