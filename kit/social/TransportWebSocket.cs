/*
 * Passes each line as one web socket message, so nothing needs cutting or joining. Open wraps the
 * socket in a Connection, which closes it on disposal and is the mark by which Continue drops
 * events of a socket already given up.
 */
namespace Corvane.Social;

/// <summary>Lines as the messages of a web socket.</summary>
public sealed class TransportWebSocket(ThreadDispatcherBase threadDispatcher, PalvinSettings settings, WebSocketFactoryBase webSocketFactory) : TransportCommon(threadDispatcher)
{
    const ushort normalClosure = 1000;

    sealed class Connection(WebSocketBase socket) : IDisposable
    {
        public void Dispose()
        {
            if (socket.ReadyState == ReadyState.Open) socket.Close(normalClosure, "");
            socket.Dispose();
        }
    }

    WebSocketBase? socket;

    public override void Send(string line)
    {
        if (State == ConnectionState.Connected && socket!.ReadyState == ReadyState.Open) socket.Send(line);
    }

    protected override void Open()
    {
        var opened = socket = webSocketFactory.CreateWebSocket();
        var connection = new Connection(opened);
        // Comes before Connect, since Continue drops the events of a connection that has not
        // begun.
        Begin(connection);
        opened.OnOpen += (_, _) => Continue(connection, HandleConnected);
        opened.OnMessage += (_, args) => Continue(connection, () => args.Data.Match(HandleMessage, _ => { }));
        // If a failure raises both error and close, the second finds its connection given up and
        // does nothing.
        opened.OnClose += (_, _) => Continue(connection, Disconnect);
        opened.OnError += (_, _) => Continue(connection, Disconnect);
        opened.Connect(settings.WebSocketUri!);
    }
}
