/*
 * Takes a call up to the point of sending: it refuses what cannot go out, turns parameters into
 * JSON text, hands that to DoRequest or DoSimpleRequest of the subclass, and reads the answer back
 * into an object where one is wanted. It also tracks readiness: SetSession and each later token of
 * that session lead to UpdateReadiness, which raises Ready and completes the task that
 * WaitForReady gives out. Disposal only sets a flag, which requests and setters check before they
 * act.
 */
namespace Corvane.Services;

/// <summary>
/// All of a service client but the sending itself: guards, JSON on both ways, the session and who waits for it.
/// </summary>
public abstract class ServiceClientCommon : ServiceClientBase
{
    ServiceSession? session;
    TaskCompletionSource ready = new();

    public override event EventHandler? SessionIsSet;
    public override event EventHandler? Ready;

    protected bool IsDisposed { get; private set; }
    protected bool IsInternalAuth { get; private set; }
    protected long? CvtAppLoadId { get; private set; }

    public override ServiceSession? Session => IsUsable() ? session : null;
    /// <summary>
    /// Internal authentication wins: a session with a token does not count once IsInternalAuth is
    /// set, and nothing sets that back.
    /// </summary>
    public override bool HasUserAuth => IsUsable() && session is { HasToken: true } && !IsInternalAuth;
    public override bool HasInternalAuth => IsUsable() && IsInternalAuth;

    /// <summary>Sends for the session, the client's own when none is given.</summary>
    protected abstract Task<ServiceClientResult<string>> DoRequest(
        string path, WebMethod method, string? json, ServiceSession? session, ServicesSettings? settings,
        IReadOnlyDictionary<string, string>? headers);
    /// <summary>
    /// Adds nothing of the session. ServiceClient sends through it from DoRequest too, with headers
    /// it has signed itself.
    /// </summary>
    protected abstract Task<ServiceClientResult<string>> DoSimpleRequest(
        string path, WebMethod method, string? json, IReadOnlyDictionary<string, string>? headers,
        ServicesSettings? settings);

    /// <summary>
    /// On a disposed client the task is already canceled, so awaiting it throws instead of waiting
    /// for a sign-in that SetSession would ignore.
    /// </summary>
    public override Task WaitForReady() => IsUsable() ? ready.Task : Task.FromCanceled(new CancellationToken(true));

    public override void SetInternalAuth()
    {
        if (IsUsable()) IsInternalAuth = true;
    }

    public override void SetCvtAppLoadId(long? cvtAppLoadId)
    {
        if (IsUsable()) CvtAppLoadId = cvtAppLoadId;
    }

    public override void SetSession(ServiceSession? session)
    {
        if (!IsUsable()) return;
        this.session = session;
        if (session is null) return;
        // The session is stored by now, so handlers can read it. One that already has a token then
        // makes the client ready at once.
        SessionIsSet?.Invoke(this, EventArgs.Empty);
        UpdateReadiness();
        session.TokenSet += (_, _) =>
        {
            // The session holds this handler even after the client is disposed. The plain flag is
            // read because HasUserAuth would fail a precondition then.
            if (!IsDisposed) UpdateReadiness();
        };
    }

    /// <summary>
    /// Whoever waits comes last. His first call already belongs to this sign-in, and is renewed with it.
    /// </summary>
    void UpdateReadiness()
    {
        if (HasUserAuth)
        {
            Ready?.Invoke(this, EventArgs.Empty);
            // A renewed token gets here with the task already completed, where SetResult would
            // throw.
            ready.TrySetResult();
        }
        else if (ready.Task.IsCompleted)
        {
            // Only a completed source is replaced; a pending one stays, or those who already wait
            // on it would never be woken.
            ready = new(); // whoever waits now waits for the next sign-in
        }
    }

    /// <summary>
    /// Needs no guard of its own: Send answers for a disposed client with a failed result, which
    /// ReadObject passes on.
    /// </summary>
    public override Task<ServiceClientResult<JsonObject>> RequestJson(
        string path, WebMethod method, JsonObject? parameters = null, ServiceSession? session = null,
        ServicesSettings? settings = null, IReadOnlyDictionary<string, string>? headers = null) =>
        ReadObject(RequestString(path, method, parameters, session, settings, headers));

    public override Task<ServiceClientResult<JsonObject>> RequestJsonWithString(string path, WebMethod method,
        string? json, ServicesSettings? settings = null) =>
        IsUsable() ? ReadObject(RequestString(path, method, json, null, settings)) : Disposed();

    public override Task<ServiceClientResult<string>> RequestString(
        string path, WebMethod method, JsonObject? parameters = null, ServiceSession? session = null,
        ServicesSettings? settings = null, IReadOnlyDictionary<string, string>? headers = null) =>
        Send(path, parameters, json => DoRequest(path, method, json, session, settings, headers), headers != null);

    public override Task<ServiceClientResult<string>> RequestString(
        string path, WebMethod method, string? json, ServiceSession? session = null, ServicesSettings? settings = null,
        IReadOnlyDictionary<string, string>? headers = null) =>
        Send(path, null, _ => DoRequest(path, method, json, session, settings, headers), headers != null);

    public override Task<ServiceClientResult<JsonObject>> SimpleRequestJson(
        string path, WebMethod method, JsonObject? parameters = null,
        IReadOnlyDictionary<string, string>? headers = null, ServicesSettings? settings = null) =>
        IsUsable() ? ReadObject(SimpleRequestString(path, method, parameters, headers, settings)) : Disposed();

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string path, WebMethod method, JsonObject? parameters = null,
        IReadOnlyDictionary<string, string>? headers = null, ServicesSettings? settings = null) =>
        Send(path, parameters, json => DoSimpleRequest(path, method, json, headers, settings));

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string path, WebMethod method, string? json, IReadOnlyDictionary<string, string>? headers = null,
        ServicesSettings? settings = null) =>
        Send(path, null, _ => DoSimpleRequest(path, method, json, headers, settings));

    /// <summary>
    /// Runs the guards and the serialization before send is called, so a refused call never reaches
    /// the web client. hasOwnHeaders changes only the wording of the checks.
    /// </summary>
    Task<ServiceClientResult<string>> Send(
        string path, JsonObject? parameters, Func<string?, Task<ServiceClientResult<string>>> send,
        bool hasOwnHeaders = false)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, hasOwnHeaders ? "Service Client is disposed" : "disposed");
        checks.NotNull(path, hasOwnHeaders ? "Uri is null" : "uri");
        if (!checks.IsSuccessful)
            return Task.FromResult(new ServiceClientResult<string>(TransportError.PreconditionFailed,
                errorMessage: "Service Client is disposed or uri is null"));
        string? json = null;
        try
        {
            if (parameters is not null) json = Json.Serialize(parameters);
        }
        catch (Exception e)
        {
            Log<ServiceClientCommon>.Error(e, "Request param serialization error");
            return Task.FromResult(new ServiceClientResult<string>(TransportError.CouldNotSerializeRequest));
        }
        return send(json);
    }

    static async Task<ServiceClientResult<JsonObject>> ReadObject(Task<ServiceClientResult<string>> asking)
    {
        var result = await asking;
        // The failed result is rebuilt for the other type with its answer and IsRetryable, so
        // callers can still judge the status and try again.
        if (!result.IsSuccessful)
            return new ServiceClientResult<JsonObject>(result.ErrorInfo!, result.Request, result.Response,
                result.IsRetryable);
        // JSON that is no object counts as a failure even though the call worked. IsRetryable
        // keeps its default of false there.
        return Json.Deserialize(result.ResponseValue) is JsonObject value
            ? new ServiceClientResult<JsonObject>(value, result.Request, result.Response)
            : new ServiceClientResult<JsonObject>(TransportError.CouldNotDeserializeResponse, result.Request,
                result.Response);
    }

    static Task<ServiceClientResult<JsonObject>> Disposed() => Task.FromResult(
        new ServiceClientResult<JsonObject>(
            TransportError.PreconditionFailed, errorMessage: "Service Client is disposed"));

    bool IsUsable() => Preconditions.False(IsDisposed, "disposed");

    /// <summary>
    /// Requests under way are not stopped. ServiceClient reads the flag after its awaits, to leave
    /// out another try and the session events.
    /// </summary>
    protected override void Dispose(bool disposing) => IsDisposed = true;
}
