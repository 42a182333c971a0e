/*
 * Passes a web socket's calls on to native functions and turns what comes back through the plugin
 * callback into the events of the base class. Connect registers PluginCallback and keeps the
 * reference it gets, which then names this socket in the native calls. Results arrive in
 * PluginCallback, which logs errors and missing data and gives the rest to Handle to raise the
 * event. Connect has to come before Send and Close, because they pass that reference along.
 */
namespace Corvane.Runtime;

/// <summary>A socket that a browser holds. Its events come on the main thread, through the callback bridge.</summary>
public sealed class WebSocketJavascript(INativeSockets native) : WebSocketBase
{
    /// <summary>
    /// The number under "eventType" is cast straight to this type, so the order counts: 1 is Open,
    /// 2 Message, 3 Close and 4 Error.
    /// </summary>
    public enum EventType { Unknown, Open, Message, Close, Error }

    /// <summary>
    /// Null before Connect and again after Dispose, which takes null to mean that there is nothing
    /// to close.
    /// </summary>
    string? reference;

    public WebSocketJavascript() : this(new NoNativeSockets()) { }

    public override ReadyState ReadyState => native.GetReadyState(reference);

    /// <summary>The protocols are not passed on.</summary>
    public override void Connect(Uri url, params string[] protocols)
    {
        if (!AreGiven(url, protocols))
            return;
        // One registration serves all events of the socket, so it must outlive the first callback;
        // Dispose ends it.
        reference = PluginCallbackBridge.RegisterPluginCallback(PluginCallback, keepRegisteredOnCallback: true)!;
        native.Create(reference, url.AbsoluteUri);
    }

    public override void Send(string data)
    {
        if (IsGiven(data))
            native.Send(reference, data);
    }

    public override void Send(byte[] data)
    {
        if (IsGiven(data))
            native.Send(reference, data, data.Length);
    }

    public override void Close(ushort code, string? reason) => native.Close(reference, code, reason);

    protected override void Dispose(bool disposing)
    {
        if (reference is null)
            return;
        // Closing needs the reference, so it comes before the reference is given up.
        Close(1000, null);
        PluginCallbackBridge.UnregisterCallback(reference);
        reference = null;
    }

    public void PluginCallback(PluginCallbackResult result)
    {
        if (!Preconditions.NotNull(result, "pluginCallbackResult"))
            return;
        if (result.HasError)
            Log<WebSocketJavascript>.Error("PluginCallback error: {0}", result);
        else if (result.DataAsDictionary is { } data)
            Handle((EventType)data.GetInt("eventType", 0), data);
        else
            Log<WebSocketJavascript>.Error("PluginCallback null data: {0}", result);
    }

    void Handle(EventType type, JsonObject data)
    {
        try
        {
            switch (type)
            {
                case EventType.Open:
                    FireOnOpen();
                    break;
                case EventType.Message:
                    FireOnMessage(ReadMessage(data));
                    break;
                case EventType.Close:
                    // Checked, so that 70000 throws and is logged below instead of passing as
                    // 4464.
                    var code = checked((ushort)data.GetIntOrThrow("code"));
                    FireOnClose(code, data.GetStringOrThrow("reason"), data.GetBoolOrThrow("wasClean"));
                    break;
                case EventType.Error:
                    FireOnError();
                    break;
                default:
                    Log<WebSocketJavascript>.Error("PluginCallback unknown event type: {0}", type);
                    break;
            }
        }
        catch (Exception e)
        {
            Log<WebSocketJavascript>.Error(e, "HandleEventType{0} error parsing {1}", type, Json.Serialize(data));
        }
    }

    /// <summary>
    /// Bytes travel as base64 text: "AQI=" becomes the bytes 1 and 2. An unknown type throws, and
    /// Handle logs it.
    /// </summary>
    static Either<string, byte[]> ReadMessage(JsonObject data) => data.GetStringOrThrow("type") switch
    {
        "string" => new(data.GetStringOrThrow("data")),
        "byte[]" => new(Convert.FromBase64String(data.GetStringOrThrow("data"))),
        var type => throw new FormatException($"Unexpected message data type {type}"),
    };
}
