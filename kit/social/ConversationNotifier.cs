namespace Corvane.Social;

/// <summary>What somebody has said in a conversation. The sender is known to the service, whatever the message claims.</summary>
public sealed class ConversationMessageEventArgs(string conversationId, Pid sender, string? text, JsonObject? meta) : EventArgs
{
    public string ConversationId => conversationId;
    public Pid Sender => sender;
    public string? Text => text;
    public JsonObject? Meta => meta;
}

/// <summary>Hears over the realtime line what is said in the player's conversations.</summary>
public sealed class ConversationNotifier : IDisposable
{
    const string serviceName = "conversation";

    readonly PalvinClient palvinClient;

    public ConversationNotifier(PalvinClient palvinClient)
    {
        this.palvinClient = palvinClient;
        palvinClient.SetHandler(serviceName, OnMessageReceived);
    }

    /// <summary>Raised on the main thread.</summary>
    public event EventHandler<ConversationMessageEventArgs>? ChatMessageReceived;

    void OnMessageReceived(string text)
    {
        if (Json.Deserialize(text) is not JsonObject notification)
        {
            Log<ConversationNotifier>.Error("Ignoring conversation message received that could not be parsed. The JSON could be malformed. Found JSON: {0}", text);
            return;
        }
        if (notification.GetString("type", null) != "message") return;
        ChatMessageReceived?.Invoke(this, new(notification.GetString("conversationID", "")!, new Pid(notification.GetString("actor", null)),
            notification.GetString("text", null), notification.GetDictionary("meta", null)));
    }

    public void Dispose() => palvinClient.RemoveHandler(serviceName);
}
