/*
 * Carries the lines of a realtime connection over a web socket. Open makes a new socket for each
 * connection, attaches the handlers and then connects; Write sends on the latest one. Events go
 * through Continue together with the connection they belong to, and both a close and an error lead
 * to Disconnect.
 */
namespace Corvane.Social;

/// <summary>Lines as the messages of a web socket.</summary>
public sealed class TransportWebSocket : TransportCommon
{
    const ushort normalClosure = 1000;

    sealed class Connection(WebSocketBase socket) : IDisposable
    {
        public void Dispose()
        {
            // The closing handshake makes sense only on an open socket; otherwise it is just
            // disposed.
            if (socket.ReadyState == ReadyState.Open) socket.Close(normalClosure, "");
            socket.Dispose();
        }
    }

    readonly PalvinSettings settings;
    readonly WebSocketFactoryBase webSocketFactory;
    WebSocketBase? socket;

    public TransportWebSocket(
        ThreadDispatcherBase threadDispatcher, PalvinSettings settings, WebSocketFactoryBase webSocketFactory)
        : base(threadDispatcher)
    {
        IsDisposed = !Given.To(nameof(TransportWebSocket),
            (threadDispatcher, "threadDispatcher"), (settings, "settings"), (webSocketFactory, "webSocketFactory"));
        this.settings = settings;
        this.webSocketFactory = webSocketFactory;
    }

    protected override void Write(string line)
    {
        // A line written while the socket is not open is dropped. Open must have run before, or
        // there is no socket.
        if (socket!.ReadyState == ReadyState.Open) socket.Send(line);
    }

    protected override void Open()
    {
        // The handlers keep this local, because the field moves on to the next socket.
        var opened = socket = webSocketFactory.New();
        var connection = new Connection(opened);
        Begin(connection);
        opened.OnOpen += (_, _) => Continue(connection, "OnOpenHandler exception", () =>
        {
            if (opened.ReadyState == ReadyState.Open) HandleConnected();
            else Disconnect();
        });
        opened.OnMessage += (_, args) => Continue(connection, "Failed to receive data", () =>
        {
            // Only text is handled; binary messages are ignored.
            if (State == ConnectionState.Connected) args.Data.Match(HandleMessage, _ => { });
        });
        opened.OnClose += (_, _) => Continue(connection, "Error cleanup the socket", Disconnect);
        opened.OnError += (_, _) => Continue(connection, "Error cleanup the socket", Disconnect);
        opened.Connect(settings.WebSocketUri);
    }
}
