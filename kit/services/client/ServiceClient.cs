using System.Text;

namespace Corvane.Services;

/// <summary>Sends over a web client, and watches the answers for the end of the session.</summary>
public class ServiceClient : ServiceClientCommon
{
    /// <summary>
    /// The second token may have expired too: it is that of another sign-in, whose answer the computer has slept over.
    /// </summary>
    const int MostTries = 3;

    /// <summary>Bytes a second. Over a telephone whose volume is used up a long drawing would never arrive.</summary>
    const double SlowestLine = 4096;

    readonly WebClientBase webClient;
    readonly DeviceInfoBase deviceInfo;

    // An answer to a request from before the last sign-in says nothing about the session of now.
    int sessionRestoredRequestId = -1;
    bool isSessionValid;
    Task<bool>? renewal;

    public ServiceClient(WebClientBase webClient, ServicesSettings settings)
        : this(webClient, settings, DeviceInfo.Instance) { }

    public ServiceClient(WebClientBase webClient, ServicesSettings settings, DeviceInfoBase deviceInfo)
    {
        Preconditions.NotNull(webClient);
        Preconditions.NotNull(settings);
        this.webClient = webClient;
        this.deviceInfo = deviceInfo;
        Settings = settings;
        Ready += (_, _) =>
        {
            isSessionValid = true;
            sessionRestoredRequestId = CurrentRequestId;
        };
    }

    public override ServicesSettings Settings { get; }

    /// <summary>The number that the next request gets.</summary>
    protected int CurrentRequestId { get; private set; }

    protected override async Task<ServiceClientResult<string>> DoRequest(
        string path, WebMethod method, string? json, ServiceSession? session, ServicesSettings? settings,
        IReadOnlyDictionary<string, string>? headers)
    {
        var isRenewable = session is null && Renew is not null;
        for (var tries = 1; ; tries++)
        {
            var requestId = CurrentRequestId;
            var result = await DoSimpleRequest(
                path, method, json, Sign(headers, session ?? Session, settings ?? Settings), settings);
            if (!isRenewable || tries == MostTries || IsDisposed || !HasExpired(result.Response))
                return Watch(requestId, result);

            // A request from before the last sign-in only needs the token that has come since.
            // By the time that a renewal is heard of, the game that has asked may be over.
            if (requestId >= sessionRestoredRequestId && !await RenewSession() || IsDisposed)
                return isSessionValid ? Unrenewed(result) : result;
            result.DiscardErrors();
        }
    }

    Dictionary<string, string> Sign(
        IReadOnlyDictionary<string, string>? headers, ServiceSession? session, ServicesSettings settings)
    {
        var all = new Dictionary<string, string>(headers ?? new Dictionary<string, string>())
        {
            ["app-id"] = settings.CorvaneAppId,
        };
        if (IsInternalAuth)
        {
            all["auth-type"] = "app";
        }
        else if (session is { HasToken: true })
        {
            all["Authorization"] = "token " + session.Token;
            all["network-id"] = StringUtil.ToStringInvariant((int)session.Snid);
        }
        return all;
    }

    /// <summary>The request itself was never judged, so it is worth another try.</summary>
    static ServiceClientResult<string> Unrenewed(ServiceClientResult<string> refused) =>
        new(TransportError.Timeout, refused.Request, new BasicWebResponse(408, "", null, null),
            "The session could not be renewed.", refused.ErrorInfo, isRetryable: true);

    protected override Task<ServiceClientResult<string>> DoSimpleRequest(
        string path, WebMethod method, string? json, IReadOnlyDictionary<string, string>? headers,
        ServicesSettings? settings)
    {
        settings ??= Settings;
        var body = method == WebMethod.Get || json is null ? null : Encoding.UTF8.GetBytes(json);
        var packed = body?.Length >= settings.MinimumCompressionLength ? Compress(body) : null;
        var isPacked = packed?.Length < body?.Length;
        var sent = isPacked ? packed : body;
        var url = settings.CorvaneServiceUrl + (path.StartsWith('/') ? path[1..] : path);
        if (webClient.CreateRequest(method, url, sent) is not { } request)
            return Task.FromResult(new ServiceClientResult<string>(TransportError.PreconditionFailed,
                errorMessage: "The web client is disposed."));

        if (body is not null) request.Headers["Content-Type"] = "application/json";
        foreach (var (name, value) in headers ?? new Dictionary<string, string>()) request.Headers[name] = value;
        if (isPacked) request.Headers["Content-Encoding"] = "gzip";
        request.Headers.TryAdd("app-id", settings.CorvaneAppId);
        request.Headers["client-id"] = StringUtil.ToStringInvariant((int)deviceInfo.ClientId);
        if (CvtAppLoadId is { } loadId) request.Headers["Cvt-App-Load-Id"] = StringUtil.ToStringInvariant(loadId);
        CurrentRequestId++;
        request.TimeoutTimeSpan = WithTimeToSend(request.TimeoutTimeSpan);

        var source = new TaskCompletionSource<ServiceClientResult<string>>();
        request.Send().CallbackWithTimeout((ended, timedOut) =>
        {
            if (ended.IsFaulted) source.SetException(ended.Exception.InnerExceptions[0]);
            else source.SetResult(ReadResult(request, ended, timedOut));
        }, WithTimeToSend(settings.ServiceTimeoutTimeSpan), settings.ThreadDispatcher);
        return source.Task;

        TimeSpan WithTimeToSend(TimeSpan limit) =>
            limit > TimeSpan.Zero ? limit + TimeSpan.FromSeconds((sent?.Length ?? 0) / SlowestLine) : limit;
    }

    ServiceClientResult<string> ReadResult(WebRequestBase request, Task<WebResult> ended, bool timedOut)
    {
        if (timedOut)
            return new(TransportError.Timeout, request, new BasicWebResponse(408, "", null, null),
                "Web request timed out", isRetryable: true);
        if (ended.IsCanceled)
            return new(TransportError.Unknown, request, null, "Web request canceled.");
        var result = ended.Result;
        var response = result.Response;
        if (!result.IsSuccessful)
            return new(TransportError.InternalError, request, response, "Web request error.", result.ErrorInfo,
                result.IsRetryable);
        return response?.Text is not null || Settings.AllowNullHttpResponses
            ? new(response?.Text!, request, response)
            : new(TransportError.InternalError, request, response,
                "Response text is null, which is not allowed by ServicesSettings.", isRetryable: result.IsRetryable);
    }

    static byte[] Compress(byte[] body)
    {
        using var packed = new MemoryStream();
        using (var gzip = ServiceUtils.CreateGzipCompressionStream(packed)) gzip.Write(body);
        return packed.ToArray();
    }

    public override Task<bool> RenewSession() =>
        renewal is { IsCompleted: false } ? renewal : renewal = SignInAgain();

    async Task<bool> SignInAgain()
    {
        if (!isSessionValid || IsDisposed) return false;
        var outcome = Renew is null ? SessionRenewal.Refused : await Renew();
        if (outcome is SessionRenewal.Refused) End(RaiseSessionExpired);
        if (outcome is SessionRenewal.AccountDeleted) End(RaiseAccountDeleted);
        return outcome is SessionRenewal.Done && !IsDisposed;
    }

    /// <summary>
    /// Tells the game when the answer to the request with this number shows that the session or its account is no more.
    /// </summary>
    ServiceClientResult<string> Watch(int requestId, ServiceClientResult<string> result)
    {
        if (!isSessionValid || requestId < sessionRestoredRequestId) return result;
        if (HasExpired(result.Response)) End(RaiseSessionExpired);
        else if (IsRefusedFor(result.Response, "cvis.auth.Exception")
            && HeaderIs(result.Response, "ERROR-MESSAGE", "cvis.account.accountNotFound"))
            End(RaiseAccountDeleted);
        return result;
    }

    /// <summary>The game that was played with a disposed client is over, and another one may be running.</summary>
    void End(Action raise)
    {
        isSessionValid = false;
        if (!IsDisposed) raise();
    }

    static bool HasExpired(IWebResponse? response) =>
        IsRefusedFor(response, "cvis.auth.Expired") || IsRefusedFor(response, "cvis.auth.NetworkTokenInvalid");

    static bool IsRefusedFor(IWebResponse? response, string category) =>
        response?.Status == 403 && HeaderIs(response, "ERROR-CATEGORY", category);

    static bool HeaderIs(IWebResponse? response, string name, string value) =>
        string.Equals(response?.GetHeader(name), value, StringComparison.OrdinalIgnoreCase);
}
