/*
 * Wraps a request so that Send waits for a place in the client's queue. Send hands Start to
 * Schedule, and the client later calls it with null to begin or with a reason to fail. Start takes
 * one of the active places, sends the wrapped request and completes source; Complete then gives
 * the place back and pumps the queue. Properties pass straight through to the wrapped request,
 * while events and results are rebuilt to name this request.
 */
namespace Corvane.Runtime;

public sealed partial class QueuedWebClient
{
    /// <summary>Is disposed by its client as soon as its result is out.</summary>
    public sealed class QueuedRequest : WebRequestBase
    {
        /// <summary>
        /// Stays null when an argument was missing. The request then counts as disposed from the
        /// start.
        /// </summary>
        readonly QueuedWebClient client = null!;
        readonly TaskCompletionSource<WebResult> source = new();
        bool disposed;

        public QueuedRequest(QueuedWebClient webClient, WebRequestBase request)
        {
            disposed = !Given.All((request, "request"), (webClient, "webClient"));
            if (disposed)
                return;
            client = webClient;
            WrappedRequest = request;
            request.OnRequestStarted += HandleStarted;
            request.OnError += HandleFinished;
            request.OnSuccess += HandleFinished;
        }

        public WebRequestBase WrappedRequest { get; } = null!;

        public override string Url { get => WrappedRequest.Url; set => WrappedRequest.Url = value; }
        public override WebMethod Method { get => WrappedRequest.Method; set => WrappedRequest.Method = value; }
        public override byte[]? Bytes { get => WrappedRequest.Bytes; set => WrappedRequest.Bytes = value; }
        public override string? Text { get => WrappedRequest.Text; set => WrappedRequest.Text = value; }
        public override Dictionary<string, string> Headers => WrappedRequest.Headers;
        public override TimeSpan AgeTimeSpan => WrappedRequest.AgeTimeSpan;
        public override float Progress => WrappedRequest.Progress;
        public override float UploadProgress => WrappedRequest.UploadProgress;
        public override bool HasSent() => WrappedRequest.HasSent();
        /// <summary>
        /// Accepts a missing wrapped request, so a request made with null arguments can still be
        /// printed.
        /// </summary>
        public override string? ToString() => WrappedRequest?.ToString();

        public override TimeSpan TimeoutTimeSpan
        {
            get => WrappedRequest.TimeoutTimeSpan;
            set => WrappedRequest.TimeoutTimeSpan = value;
        }

        public override TimeSpan ProgressTimeoutTimeSpan
        {
            get => WrappedRequest.ProgressTimeoutTimeSpan;
            set => WrappedRequest.ProgressTimeoutTimeSpan = value;
        }

        public override bool HoldCompletion
        {
            get => WrappedRequest.HoldCompletion;
            set => WrappedRequest.HoldCompletion = value;
        }

        public override Task<WebResult> Send()
        {
            // The order matters: client may be null when disposed is true.
            if (disposed || client.disposed)
                return Task.FromResult(Fail("QueuedRequest is disposed"));
            // Schedule pumps at once, so Start may already have run when it returns. It returns
            // false when the queue is full, and Start is then never called.
            return client.Schedule(Start) ? source.Task : Task.FromResult(Fail("QueuedRequest is overflown"));
        }

        /// <summary>
        /// Called once for each queued entry. On the failure path no place has been taken, so it
        /// disposes the request without going through Complete.
        /// </summary>
        void Start(string? failure)
        {
            if (failure is not null || disposed)
            {
                source.TrySetResult(Fail(failure ?? "QueuedRequest is disposed"));
                Dispose();
                return;
            }
            // Raised before sending, because the loop in Pump checks this count before it starts
            // the next request.
            client.activeRequests++;
            // As a step, so that a request that throws gives its place back too.
            Task.CompletedTask.Callback(_ => WrappedRequest.Send())
                .CallbackOrForwardErrors(source, sent => AsOwn(sent.Result))
                .Callback(_ => Complete());
        }

        void Complete()
        {
            // The place must be free before Pump runs, or the next request would not be started
            // here.
            client.activeRequests--;
            Dispose();
            client.Pump();
        }

        void HandleStarted(object? sender, WebRequestEventArgs args) => RaiseStarted(new(null, this));

        /// <summary>
        /// Listeners get this request as the sender's request, not the wrapped one they never saw.
        /// </summary>
        void HandleFinished(object? sender, WebRequestEventArgs args) =>
            RaiseFinished(new(AsOwn(args.Result!).DropErrors(), this));

        /// <summary>
        /// Marked retryable, since these failures come from the queue or from disposal and not from
        /// a server's answer.
        /// </summary>
        WebResult Fail(string message) => new(this, null, isRetryable: true, WebError.UnknownError, message);

        /// <summary>
        /// Copies the result because it carries its request. Without an error only the response is
        /// taken over; otherwise the error details and the retryable flag come along.
        /// </summary>
        WebResult AsOwn(WebResult result)
        {
            if (result.ErrorInfo is not { } error)
                return new(this, result.Response);
            return new(
                this, result.Response, result.IsRetryable,
                error.Error.ErrorType, error.Message, error.InnerError, error.Exception);
        }

        protected override void Dispose(bool disposing)
        {
            if (disposed)
                return;
            disposed = true;
            // Unsubscribes before disposing the wrapped request, so nothing it raises from then on
            // reaches the listeners here.
            WrappedRequest.OnRequestStarted -= HandleStarted;
            WrappedRequest.OnError -= HandleFinished;
            WrappedRequest.OnSuccess -= HandleFinished;
            WrappedRequest.Dispose();
        }
    }
}
