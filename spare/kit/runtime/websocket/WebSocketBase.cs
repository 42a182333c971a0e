/*
 * Gives sockets of different kinds one set of calls and events. A subclass implements the
 * connection and reports what happens through the FireOn methods, since only this class can raise
 * its events. Code that needs sockets gets them from a WebSocketFactoryBase, and
 * CvkDependencyCoreWebSocket registers the one that makes WsockWrapper.
 */
namespace Corvane.Runtime;

/// <summary>
/// The order gives the numbers 0 to 3, the same as readyState of a browser's WebSocket, so it must
/// not change.
/// </summary>
public enum ReadyState : ushort { Connecting, Open, Closing, Closed }

public sealed class WebSocketOpenEventArgs : EventArgs;

public sealed class WebSocketErrorEventArgs : EventArgs;

public sealed class WebSocketMessageEventArgs(Either<string, byte[]> data) : EventArgs
{
    /// <summary>A text message or a binary one.</summary>
    public Either<string, byte[]> Data { get; } = data;
}

/// <summary>
/// Carries the close code, the reason and whether the closing handshake was completed, as the
/// socket reported them.
/// </summary>
public sealed class WebSocketCloseEventArgs(ushort code, string reason, bool wasClean) : EventArgs
{
    public ushort Code { get; } = code;
    public string Reason { get; } = reason;
    public bool WasClean { get; } = wasClean;
}

/// <summary>A connection that carries messages. Its events come on any thread.</summary>
public abstract class WebSocketBase : IDisposable
{
    /// <summary>
    /// Handlers that touch state of one thread must move there themselves, as DesktopSockets does
    /// with Engine.Post.
    /// </summary>
    public event EventHandler<WebSocketOpenEventArgs>? OnOpen;
    public event EventHandler<WebSocketMessageEventArgs>? OnMessage;
    public event EventHandler<WebSocketCloseEventArgs>? OnClose;
    public event EventHandler<WebSocketErrorEventArgs>? OnError;

    public abstract ReadyState ReadyState { get; }
    /// <summary>
    /// Handlers should be attached before this call, because events may come from another thread
    /// before it returns.
    /// </summary>
    public abstract void Connect(Uri url, params string[] protocols);
    public abstract void Send(string data);
    public abstract void Send(byte[] data);
    public abstract void Close(ushort code, string? reason);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Does nothing here; a subclass that holds a connection overrides it to release it.
    /// </summary>
    protected virtual void Dispose(bool disposing) { }

    /// <summary>
    /// Uses &amp; instead of &amp;&amp;, so both arguments are checked even when the first is null.
    /// </summary>
    protected static bool AreGiven(Uri url, string[] protocols) =>
        Preconditions.NotNull(url, "url") & Preconditions.NotNull(protocols, "protocols");

    /// <summary>
    /// Takes object so that the text and the binary Send can share it.
    /// </summary>
    protected static bool IsGiven(object data) => Preconditions.NotNull(data, "data");

    /// <summary>
    /// Raised through SafeInvoke with this socket as the sender and the log of WebSocketBase,
    /// whichever subclass calls it.
    /// </summary>
    protected void FireOnOpen() => EventsUtil.SafeInvoke(OnOpen, Log<WebSocketBase>.Instance, this, new());
    protected void FireOnMessage(Either<string, byte[]> data) =>
        EventsUtil.SafeInvoke(OnMessage, Log<WebSocketBase>.Instance, this, new WebSocketMessageEventArgs(data));
    protected void FireOnClose(ushort code, string reason, bool wasClean) =>
        EventsUtil.SafeInvoke(OnClose, Log<WebSocketBase>.Instance, this,
            new WebSocketCloseEventArgs(code, reason, wasClean));
    protected void FireOnError() => EventsUtil.SafeInvoke(OnError, Log<WebSocketBase>.Instance, this, new());
}

public abstract class WebSocketFactoryBase
{
    /// <summary>
    /// Only forwards to CreateWebSocket, so a subclass has a single method to implement.
    /// </summary>
    public WebSocketBase New() => CreateWebSocket();
    public abstract WebSocketBase CreateWebSocket();
}

public sealed class WebSocketFactory : WebSocketFactoryBase
{
    public override WebSocketBase CreateWebSocket() => new WsockWrapper();
}

public sealed class WebSocketTestFactory : WebSocketFactoryBase
{
    public override WebSocketBase CreateWebSocket() => new WsockWrapperNoOp();
}

public sealed class CvkDependencyCoreWebSocket : Cvk.Dependency
{
    /// <summary>
    /// Registered under the base type, so users depend on WebSocketFactoryBase and another factory
    /// can take its place.
    /// </summary>
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory<WebSocketFactoryBase>(_ => new WebSocketFactory());
}
