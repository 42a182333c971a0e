using System.Text;

namespace Corvane.Services;

/// <summary>Sends over a web client, and watches the answers for the end of the session.</summary>
public class ServiceClient : ServiceClientCommon
{
    readonly WebClientBase webClient;
    readonly DeviceInfoBase deviceInfo;

    // An answer to a request from before the last sign-in says nothing about the session of now.
    int sessionRestoredRequestId = -1;
    bool isSessionValid;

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

    protected override Task<ServiceClientResult<string>> DoRequest(
        string path, WebMethod method, string? json, ServiceSession? session, ServicesSettings? settings,
        IReadOnlyDictionary<string, string>? headers)
    {
        var all = new Dictionary<string, string>(headers ?? new Dictionary<string, string>())
        {
            ["app-id"] = (settings ?? Settings).CorvaneAppId,
        };
        if (IsInternalAuth)
        {
            all["auth-type"] = "app";
        }
        else if ((session ?? Session) is { HasToken: true } speaker)
        {
            all["Authorization"] = "token " + speaker.Token;
            all["network-id"] = StringUtil.ToStringInvariant((int)speaker.Snid);
        }
        var requestId = CurrentRequestId;
        return DoSimpleRequest(path, method, json, all, settings).CallbackOrForwardErrors(ended =>
        {
            WatchSession(requestId, ended.Result.Response);
            return ended.Result;
        });
    }

    protected override Task<ServiceClientResult<string>> DoSimpleRequest(
        string path, WebMethod method, string? json, IReadOnlyDictionary<string, string>? headers,
        ServicesSettings? settings)
    {
        settings ??= Settings;
        var body = method == WebMethod.Get || json is null ? null : Encoding.UTF8.GetBytes(json);
        var packed = body?.Length >= settings.MinimumCompressionLength ? Compress(body) : null;
        var isPacked = packed?.Length < body?.Length;
        var url = settings.CorvaneServiceUrl + (path.StartsWith('/') ? path[1..] : path);
        if (webClient.CreateRequest(method, url, isPacked ? packed : body) is not { } request)
            return Task.FromResult(new ServiceClientResult<string>(TransportError.PreconditionFailed,
                errorMessage: "The web client is disposed."));

        if (body is not null) request.Headers["Content-Type"] = "application/json";
        foreach (var (name, value) in headers ?? new Dictionary<string, string>()) request.Headers[name] = value;
        if (isPacked) request.Headers["Content-Encoding"] = "gzip";
        request.Headers.TryAdd("app-id", settings.CorvaneAppId);
        request.Headers["client-id"] = StringUtil.ToStringInvariant((int)deviceInfo.ClientId);
        if (CvtAppLoadId is { } loadId) request.Headers["Cvt-App-Load-Id"] = StringUtil.ToStringInvariant(loadId);
        CurrentRequestId++;

        var source = new TaskCompletionSource<ServiceClientResult<string>>();
        request.Send().CallbackWithTimeout((ended, timedOut) =>
        {
            if (ended.IsFaulted) source.SetException(ended.Exception.InnerExceptions[0]);
            else source.SetResult(ReadResult(request, ended, timedOut));
        }, settings.ServiceTimeoutTimeSpan, settings.ThreadDispatcher);
        return source.Task;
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

    /// <summary>
    /// Tells the game when the answer to the request with this number shows that the session or its account is no more.
    /// </summary>
    protected void WatchSession(int requestId, IWebResponse? response)
    {
        if (!isSessionValid || requestId < sessionRestoredRequestId || response?.Status != 403) return;
        if (HeaderIs("ERROR-CATEGORY", "cvis.auth.Expired")
            || HeaderIs("ERROR-CATEGORY", "cvis.auth.NetworkTokenInvalid"))
        {
            isSessionValid = false;
            RaiseSessionExpired();
        }
        else if (HeaderIs("ERROR-CATEGORY", "cvis.auth.Exception")
            && HeaderIs("ERROR-MESSAGE", "cvis.account.accountNotFound"))
        {
            isSessionValid = false;
            RaiseAccountDeleted();
        }

        bool HeaderIs(string name, string value) =>
            string.Equals(response.GetHeader(name), value, StringComparison.OrdinalIgnoreCase);
    }
}
