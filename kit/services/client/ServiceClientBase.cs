namespace Corvane.Services;

/// <summary>What became of a new sign-in with the account of the session.</summary>
public enum SessionRenewal { Done, Unanswered, Refused, AccountDeleted }

/// <summary>
/// The one way to the in-house services. Every outcome is a result, never an exception. The operations whose names
/// begin with Request speak for the signed-in player; the Simple ones only send the headers that they are given.
/// Parameters are sent as JSON.
/// </summary>
public abstract class ServiceClientBase : IDisposable
{
    /// <summary>
    /// The services no longer accept the session, and it could not be renewed. Raised once until the client is ready
    /// again.
    /// </summary>
    public event EventHandler? SessionExpired;

    /// <summary>The account of the session is gone. Raised once until the client is ready again.</summary>
    public event EventHandler? AccountDeleted;

    public abstract event EventHandler? SessionIsSet;

    /// <summary>The client speaks for a player from now on. Raised for every new token.</summary>
    public abstract event EventHandler? Ready;

    /// <summary>
    /// Signs in again when a token has had its time. What was refused for that goes out once more. Without it the
    /// session ends with its token.
    /// </summary>
    public Func<Task<SessionRenewal>>? Renew { get; set; }

    public abstract ServicesSettings Settings { get; }
    public abstract ServiceSession? Session { get; }

    /// <summary>There is a session with a token, though it may have expired.</summary>
    public abstract bool HasUserAuth { get; }
    public abstract bool HasInternalAuth { get; }

    /// <summary>Ends when the client speaks for a player; at once when it does.</summary>
    public abstract Task WaitForReady();
    public abstract void SetSession(ServiceSession? session);

    /// <summary>True with a new token. Whoever asks while a sign-in is under way waits for that one.</summary>
    public abstract Task<bool> RenewSession();

    /// <summary>From now on the client speaks for the application and for no player.</summary>
    public abstract void SetInternalAuth();
    public abstract void SetCvtAppLoadId(long? cvtAppLoadId);

    public abstract Task<ServiceClientResult<JsonObject>> RequestJson(
        string path, WebMethod method, JsonObject? parameters = null, ServiceSession? session = null,
        ServicesSettings? settings = null, IReadOnlyDictionary<string, string>? headers = null);
    public abstract Task<ServiceClientResult<JsonObject>> RequestJsonWithString(string path, WebMethod method,
        string? json, ServicesSettings? settings = null);
    public abstract Task<ServiceClientResult<string>> RequestString(
        string path, WebMethod method, JsonObject? parameters = null, ServiceSession? session = null,
        ServicesSettings? settings = null, IReadOnlyDictionary<string, string>? headers = null);
    public abstract Task<ServiceClientResult<string>> RequestString(
        string path, WebMethod method, string? json, ServiceSession? session = null, ServicesSettings? settings = null,
        IReadOnlyDictionary<string, string>? headers = null);

    public abstract Task<ServiceClientResult<JsonObject>> SimpleRequestJson(
        string path, WebMethod method, JsonObject? parameters = null,
        IReadOnlyDictionary<string, string>? headers = null, ServicesSettings? settings = null);
    public abstract Task<ServiceClientResult<string>> SimpleRequestString(
        string path, WebMethod method, JsonObject? parameters = null,
        IReadOnlyDictionary<string, string>? headers = null, ServicesSettings? settings = null);
    public abstract Task<ServiceClientResult<string>> SimpleRequestString(
        string path, WebMethod method, string? json, IReadOnlyDictionary<string, string>? headers = null,
        ServicesSettings? settings = null);

    protected abstract void Dispose(bool disposing);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected void RaiseSessionExpired() =>
        EventsUtil.SafeInvoke(SessionExpired, Log<ServiceClientBase>.Instance, this, EventArgs.Empty);
    protected void RaiseAccountDeleted() =>
        EventsUtil.SafeInvoke(AccountDeleted, Log<ServiceClientBase>.Instance, this, EventArgs.Empty);
}
