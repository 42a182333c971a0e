/*
 * Wraps a service client so that one part of a program can use other settings over the same
 * connection state. Session, authorization and readiness go straight to the wrapped client, so a
 * change made here is seen by whoever else uses it. Requests go there too, but with the settings
 * filled in first: those of the call, then the decorator's own, then the wrapped client's.
 * Disposing the decorator disposes the wrapped client.
 */
using Headers = System.Collections.Generic.IReadOnlyDictionary<string, string>;

namespace Corvane.Services;

/// <summary>
/// Sends through another client, with settings of its own where a call names none. Of the end of a session only that
/// client tells.
/// </summary>
public sealed class ServiceClientDecorator : ServiceClientBase
{
    readonly ServiceClientBase client;
    /// <summary>
    /// Null means that the wrapped client's settings apply.
    /// </summary>
    readonly ServicesSettings? ownSettings;
    bool disposed;

    public ServiceClientDecorator(ServiceClientBase decoratedInstance, ServicesSettings? settings = null)
    {
        Preconditions.NotNull(decoratedInstance, "decoratedInstance");
        client = decoratedInstance;
        ownSettings = settings;
    }

    /// <summary>
    /// Handlers are attached to the wrapped client itself. They stay there until they are removed,
    /// and this object holds no list of them.
    /// </summary>
    public override event EventHandler? SessionIsSet
    {
        add => client.SessionIsSet += value;
        remove => client.SessionIsSet -= value;
    }

    public override event EventHandler? Ready
    {
        add => client.Ready += value;
        remove => client.Ready -= value;
    }

    /// <summary>
    /// Looked up at each use, so without own settings a later change in the wrapped client's
    /// settings shows here as well.
    /// </summary>
    public override ServicesSettings Settings => ownSettings ?? client.Settings;
    public override ServiceSession? Session => client.Session;
    public override bool HasUserAuth => client.HasUserAuth;
    public override bool HasInternalAuth => client.HasInternalAuth;

    public override Task WaitForReady() => client.WaitForReady();
    /// <summary>
    /// Two decorators over one client share this session, even when their settings differ.
    /// </summary>
    public override void SetSession(ServiceSession? session) => client.SetSession(session);
    public override Task<bool> RenewSession() => client.RenewSession();
    public override void SetInternalAuth() => client.SetInternalAuth();
    public override void SetCvtAppLoadId(long? cvtAppLoadId) => client.SetCvtAppLoadId(cvtAppLoadId);

    /// <summary>
    /// The settings are resolved here and not left null, or the wrapped client would not learn of
    /// the decorator's own. A null session is passed on as it is, which leaves that choice to the
    /// wrapped client.
    /// </summary>
    public override Task<ServiceClientResult<JsonObject>> RequestJson(
        string path, WebMethod method, JsonObject? parameters = null, ServiceSession? session = null,
        ServicesSettings? settings = null, Headers? headers = null) =>
        client.RequestJson(path, method, parameters, session, settings ?? Settings, headers);

    /// <summary>
    /// This form has no session or headers to pass on; only the settings are filled in.
    /// </summary>
    public override Task<ServiceClientResult<JsonObject>> RequestJsonWithString(
        string path, WebMethod method, string? json, ServicesSettings? settings = null) =>
        client.RequestJsonWithString(path, method, json, settings ?? Settings);

    public override Task<ServiceClientResult<string>> RequestString(
        string path, WebMethod method, JsonObject? parameters = null, ServiceSession? session = null,
        ServicesSettings? settings = null, Headers? headers = null) =>
        client.RequestString(path, method, parameters, session, settings ?? Settings, headers);

    public override Task<ServiceClientResult<string>> RequestString(
        string path, WebMethod method, string? json, ServiceSession? session = null,
        ServicesSettings? settings = null, Headers? headers = null) =>
        client.RequestString(path, method, json, session, settings ?? Settings, headers);

    /// <summary>
    /// The simple requests follow the same order of settings, and they take no session.
    /// </summary>
    public override Task<ServiceClientResult<JsonObject>> SimpleRequestJson(
        string path, WebMethod method, JsonObject? parameters = null, Headers? headers = null,
        ServicesSettings? settings = null) =>
        client.SimpleRequestJson(path, method, parameters, headers, settings ?? Settings);

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string path, WebMethod method, JsonObject? parameters = null, Headers? headers = null,
        ServicesSettings? settings = null) =>
        client.SimpleRequestString(path, method, parameters, headers, settings ?? Settings);

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string path, WebMethod method, string? json, Headers? headers = null, ServicesSettings? settings = null) =>
        client.SimpleRequestString(path, method, json, headers, settings ?? Settings);

    protected override void Dispose(bool disposing)
    {
        // Lets the wrapped client be disposed from here once at most.
        if (disposed) return;
        disposed = true;
        // Other users of the wrapped client lose it too, so dispose the decorator only when they
        // are done.
        if (disposing) client.Dispose();
    }
}
