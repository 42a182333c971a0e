/*
 * Defines the socket calls of a browser and two ways to answer them without one. NoNativeSockets
 * only logs an error. DesktopSockets keeps one real socket per reference and turns its events into
 * JSON messages for PluginCallbackBridge. Create must come first for a reference, and the close
 * event ends its entry.
 */
using static Corvane.Runtime.WebSocketJavascript;

namespace Corvane.Runtime;

/// <summary>The browser's side of its sockets. It knows each by the identifier under which it reports events.</summary>
public interface INativeSockets
{
    void Create(string reference, string url);
    void Send(string? reference, string data);
    /// <summary>
    /// Only the first length bytes of data belong to the message.
    /// </summary>
    void Send(string? reference, byte[] data, int length);
    void Close(string? reference, ushort code, string? reason);
    ReadyState GetReadyState(string? reference);
}

/// <summary>Where there is no browser and nobody stands in for one.</summary>
sealed class NoNativeSockets : INativeSockets
{
    public void Create(string reference, string url) => Complain();
    public void Send(string? reference, string data) => Complain();
    public void Send(string? reference, byte[] data, int length) => Complain();
    public void Close(string? reference, ushort code, string? reason) => Complain();

    public ReadyState GetReadyState(string? reference)
    {
        // The default is Connecting, the enum's zero value.
        Complain();
        return default;
    }

    static void Complain() =>
        Log<WebSocketJavascript>.Error("Executing stub method, should only call when VAELO_WEBGL && !VAELO_EDITOR");
}

/// <summary>Answers as a browser does, with sockets of this machine. For the main thread only.</summary>
public sealed class DesktopSockets(WebSocketFactoryBase factory) : INativeSockets
{
    /// <summary>
    /// Filled by Create and emptied by Report when a socket closes.
    /// </summary>
    readonly Dictionary<string, WebSocketBase> sockets = [];

    public void Create(string reference, string url)
    {
        // The socket is registered and its handlers attached before Connect, so that no early
        // event is lost.
        var socket = sockets[reference] = factory.New();
        socket.OnOpen += (_, _) => Report(reference, EventType.Open, []);
        socket.OnError += (_, _) => Report(reference, EventType.Error, []);
        socket.OnMessage += (_, args) => Report(reference, EventType.Message, args.Data.Match<JsonObject>(
            text => new() { ["type"] = "string", ["data"] = text },
            bytes => new() { ["type"] = "byte[]", ["data"] = Convert.ToBase64String(bytes) }));
        socket.OnClose += (_, args) => Report(
            reference, EventType.Close,
            new() { ["code"] = args.Code, ["reason"] = args.Reason, ["wasClean"] = args.WasClean });
        socket.Connect(new(url));
    }

    public void Send(string? reference, string data) => Find(reference)?.Send(data);
    public void Send(string? reference, byte[] data, int length) => Find(reference)?.Send(data[..length]);
    public void Close(string? reference, ushort code, string? reason) => Find(reference)?.Close(code, reason);
    /// <summary>
    /// A socket leaves the dictionary once its close is reported, so an unknown reference counts as
    /// Closed.
    /// </summary>
    public ReadyState GetReadyState(string? reference) => Find(reference)?.ReadyState ?? ReadyState.Closed;

    /// <summary>
    /// A dictionary lookup throws for a null key, so null is replaced first.
    /// </summary>
    WebSocketBase? Find(string? reference) => sockets.GetValueOrDefault(reference ?? "");

    /// <summary>
    /// Socket events come on any thread. Posting moves both the dictionary change and the callback
    /// to where Engine runs its posted work.
    /// </summary>
    void Report(string reference, EventType type, JsonObject data) => Engine.Post(() =>
    {
        // Removed before the callback, so a handler that asks for the state already sees Closed.
        if (type == EventType.Close && sockets.Remove(reference, out var closed))
            closed.Dispose();
        data["eventType"] = (int)type;
        // A text "hi" on socket "7" arrives as callbackId "7" with data holding type "string",
        // data "hi" and the number of the event type.
        var message = new JsonObject { ["callbackId"] = reference, ["data"] = data };
        PluginCallbackBridge.Instance.InvokeCallback(Json.Serialize(message));
    });
}
