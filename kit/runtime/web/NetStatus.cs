namespace Corvane.Runtime;

/// <summary>
/// Learns from every request of a client whether the game is online, and asks a host of its own in between.
/// </summary>
public sealed class NetStatus : NetStatusBase
{
    readonly WebClientBase webClient;

    public NetStatus(WebClientBase webClient, ThreadDispatcherBase threadDispatcher, NetSettings settings)
        : base(settings, threadDispatcher)
    {
        this.webClient = webClient;
        if (!(Preconditions.NotNull(webClient, "webClient") & Preconditions.NotNull(threadDispatcher, "threadDispatcher")))
            return;
        webClient.OnRequestStarted += HandleOnRequestStarted;
        webClient.OnSuccess += HandleOnSuccess;
        webClient.OnError += HandleOnError;
    }

    /// <summary>The resolver and the socket are not used: every check goes through the client.</summary>
    public NetStatus(WebClientBase webClient, ThreadDispatcherBase threadDispatcher, NetSettings settings,
        IDnsResolver? dnsResolver, TcpWrapperBase? tcpWrapper)
        : this(webClient, threadDispatcher, settings) { }

    /// <summary>Makes every check of its own find the game offline.</summary>
    public bool ForceFailPeriodicCheck { get; set; }

    protected override Task ActiveCheck()
    {
        var request = webClient.CreateRequest(WebMethod.Get, $"https://{Settings.ActiveCheckUrl}/");
        if (request is null)
        {
            IsOnline = false;
            return Task.CompletedTask;
        }
        request.TimeoutTimeSpan = Settings.ActiveCheckTimeoutTimeSpan;
        return request.Send().Callback(sent =>
        {
            request.Dispose();
            if (!IsDisposed)
                IsOnline = !ForceFailPeriodicCheck && sent.IsCompletedSuccessfully
                    && sent.Result is { IsSuccessful: true, Response.Status: 200 or 0 };
        });
    }

    void HandleOnRequestStarted(object? sender, WebRequestEventArgs args) =>
        NotifyRequestStarted(args.Request!.TimeoutTimeSpan);
    void HandleOnSuccess(object? sender, WebRequestEventArgs args) => NotifyRequestSuccess(args);

    void HandleOnError(object? sender, WebRequestEventArgs args)
    {
        // After any other error somebody has answered, so there is a network.
        if (IsOffline(args.Result!.ErrorInfo!))
            NotifyRequestError();
        else
            NotifyRequestSuccess(args);
    }

    static bool IsOffline(ErrorInfo<WebErrorInfo<WebError>> error) => error.Error.ErrorType switch
    {
        WebError.NoInternet or WebError.NoDns or WebError.Timeout or WebError.ProgressTimeout or WebError.SslError =>
            true,
        WebError.UnknownError =>
            error.Message.Contains("Cannot connect to destination host")
                || error.Message.Contains("No Internet Connection"),
        _ => false,
    };

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed)
            return;
        IsOnline = false;
        webClient?.OnRequestStarted -= HandleOnRequestStarted;
        webClient?.OnSuccess -= HandleOnSuccess;
        webClient?.OnError -= HandleOnError;
        base.Dispose(disposing);
    }
}
