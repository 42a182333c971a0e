/*
 * Runs web sockets on ClientWebSocket, and offers a stand-alone echo with the same interface.
 * Connect starts a background task that opens the socket, raises messages from Receive until a
 * close arrives, and ends with a close event. Sends and closes take another path: Enqueue chains
 * them one after the other on a shared task. Events of the real socket are therefore raised from
 * background work, not from the thread that called Connect.
 */
using System.Net.WebSockets;
using System.Text;

namespace Corvane.Runtime;

/// <summary>A connection to a server.</summary>
public sealed class WsockWrapper : WebSocketBase
{
    readonly Lock sendLock = new();
    ClientWebSocket? websocket;
    /// <summary>
    /// The last send in the queue; the next one waits for it. Read and replaced under sendLock.
    /// </summary>
    Task sending = Task.CompletedTask;

    /// <summary>
    /// Without a socket the value is null, which falls to the last case and reads as Closed, as an
    /// aborted socket does.
    /// </summary>
    public override ReadyState ReadyState => (HasSocket() ? websocket?.State : null) switch
    {
        WebSocketState.None or WebSocketState.Connecting => ReadyState.Connecting,
        WebSocketState.Open => ReadyState.Open,
        WebSocketState.CloseSent or WebSocketState.CloseReceived => ReadyState.Closing,
        _ => ReadyState.Closed,
    };

    public override void Connect(Uri url, params string[] protocols)
    {
        if (!AreGiven(url, protocols))
            return;
        // The task works with this local, so it keeps its own socket when Dispose clears the
        // field.
        var socket = websocket = new();
        foreach (var protocol in protocols)
            socket.Options.AddSubProtocol(protocol);
        _ = Task.Run(async () =>
        {
            try
            {
                await socket.ConnectAsync(url, CancellationToken.None);
                FireOnOpen();
                await Receive(socket);
                // In this state the server has closed first and still expects an answer, so its
                // own status goes back. After a close from this side, the server's frame has
                // already completed the exchange.
                if (socket.State == WebSocketState.CloseReceived)
                    await socket.CloseOutputAsync(socket.CloseStatus ?? WebSocketCloseStatus.NormalClosure,
                        socket.CloseStatusDescription, CancellationToken.None);
                FireOnClose((ushort)(socket.CloseStatus ?? WebSocketCloseStatus.Empty),
                    socket.CloseStatusDescription ?? "", true);
            }
            catch (Exception)
            {
                FireOnError();
                FireOnClose(1006, "", false); // the code for a connection that just went away
            }
        });
    }

    async Task Receive(ClientWebSocket socket)
    {
        var buffer = new byte[8 * 1024];
        var message = new MemoryStream();
        // A message can come in several parts, for instance when it is longer than the 8192 bytes
        // of the buffer. They are gathered and decoded only at the end, because a part may stop in
        // the middle of a UTF-8 character.
        while (await socket.ReceiveAsync(buffer, CancellationToken.None) is { MessageType: not WebSocketMessageType.Close } part)
        {
            message.Write(buffer, 0, part.Count);
            if (!part.EndOfMessage)
                continue;
            var data = message.ToArray();
            message.SetLength(0);
            FireOnMessage(part.MessageType == WebSocketMessageType.Binary ? data : Encoding.UTF8.GetString(data));
        }
    }

    public override void Send(string data)
    {
        if (IsGiven(data))
            Send(Encoding.UTF8.GetBytes(data), WebSocketMessageType.Text);
    }

    /// <summary>
    /// The array is queued without a copy, so it must not change until it has gone out.
    /// </summary>
    public override void Send(byte[] data)
    {
        if (IsGiven(data))
            Send(data, WebSocketMessageType.Binary);
    }

    /// <summary>
    /// Queued like a message, so it follows those sent earlier. It only sends the close frame; the
    /// server's answer is read by the loop in Receive.
    /// </summary>
    public override void Close(ushort code, string? reason) =>
        Enqueue(socket => socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, CancellationToken.None));

    void Send(byte[] data, WebSocketMessageType type) =>
        Enqueue(socket => socket.SendAsync(data, type, endOfMessage: true, CancellationToken.None));

    bool HasSocket() => Preconditions.NotNull(websocket, "websocket");

    // The socket takes one message at a time.
    void Enqueue(Func<ClientWebSocket, Task> send)
    {
        if (!HasSocket())
            return;
        // Reading and replacing the task must be one step, or two callers could wait for the same
        // send and then write together.
        lock (sendLock)
            sending = SendAfter(sending, websocket!, send);
    }

    /// <summary>
    /// Failures are caught and raised as an error event, so that one failed send does not stop
    /// those waiting behind it.
    /// </summary>
    async Task SendAfter(Task earlier, ClientWebSocket socket, Func<ClientWebSocket, Task> send)
    {
        await earlier.ConfigureAwait(false);
        try
        {
            await send(socket).ConfigureAwait(false);
        }
        catch (Exception)
        {
            FireOnError();
        }
    }

    protected override void Dispose(bool disposing)
    {
        // This breaks off a pending receive, which the task in Connect reports as an error and a
        // close with 1006.
        websocket?.Dispose();
        websocket = null;
    }
}

/// <summary>Sends everything back, without a network. The text "ERROR" raises an error.</summary>
public sealed class WsockWrapperNoOp : WebSocketBase
{
    ReadyState readyState = ReadyState.Closed;

    public override ReadyState ReadyState => readyState;

    public override void Connect(Uri url, params string[] protocols)
    {
        if (!AreGiven(url, protocols))
            return;
        readyState = ReadyState.Open;
        // Raised from another thread, so Connect can return before the handlers have run.
        Task.Run(FireOnOpen);
    }

    public override void Send(string data)
    {
        if (!IsGiven(data))
            return;
        if (data.Equals("ERROR", StringComparison.OrdinalIgnoreCase))
            FireOnError();
        else
            FireOnMessage(data);
    }

    /// <summary>
    /// Bytes come back as text, decoded as UTF-8, and not as bytes.
    /// </summary>
    public override void Send(byte[] data)
    {
        if (IsGiven(data))
            FireOnMessage(Encoding.UTF8.GetString(data));
    }

    public override void Close(ushort code, string? reason)
    {
        readyState = ReadyState.Closed;
        FireOnClose(code, reason ?? "", true);
    }
}
