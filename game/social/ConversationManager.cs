namespace Pictaro.Social;

/// <summary>What one player's game tells another's. These are the names on the wire.</summary>
public enum MessageType
{
    Chat,
    /// <summary>Something has happened in a game of the two.</summary>
    GameUpdate,
    DrawingCommandList,
    BlockedMe,
    UnBlockedMe,
    /// <summary>The receiver's search document was changed.</summary>
    ReloadSelfFinderDoc,
}

/// <summary>
/// Tells other players' games at once that something has changed for them. Whoever is not there finds it in the records at the next
/// refresh, so a message may get lost. Each game has a conversation of its own, named by its id.
/// </summary>
public sealed class ConversationManager : IDisposable
{
    const string TypeKey = "MessageType";

    static readonly TimeSpan lifetime = TimeSpan.FromDays(30);

    readonly ConversationService service;
    readonly ConversationNotifier notifier;

    public ConversationManager(ConversationService service, ConversationNotifier notifier)
    {
        this.service = service;
        this.notifier = notifier;
        notifier.ChatMessageReceived += HandleChatMessageReceived;
    }

    public static ConversationManager Instance => Game.Get<ConversationManager>();

    /// <summary>Creates the conversation or joins it.</summary>
    public Task<Result<JoinConversationError>> CreateConversation(string conversationId, IEnumerable<Pid> subscribers) => service.Join(conversationId, subscribers, lifetime);

    public Task<Result<ConversationMessageError>> SendMessage(string conversationId, MessageType type) =>
        service.Message(conversationId, "", new() { [TypeKey] = type.ToString() });

    /// <summary>Both in one: for a conversation that may not exist yet.</summary>
    public async Task Tell(string conversationId, IEnumerable<Pid> subscribers, MessageType type)
    {
        if ((await CreateConversation(conversationId, subscribers)).IsSuccessful) await SendMessage(conversationId, type);
    }

    void HandleChatMessageReceived(object? sender, ConversationMessageEventArgs message)
    {
        if (message.Sender.Value == LambdaService.PlayerId) return;
        if (message.Meta.GetString(TypeKey, null) is not { } name || !Enum.TryParse<MessageType>(name, out var type) || !Enum.IsDefined(type))
        {
            Log<ConversationManager>.Error("HandleChatMessageReceived: Unknown command type received " + message.Meta.GetString(TypeKey, ""));
            return;
        }
        React(message, type).LogIfAnyErrors(Log<ConversationManager>.Instance, name);
    }

    static Task React(ConversationMessageEventArgs message, MessageType type)
    {
        switch (type)
        {
            case MessageType.GameUpdate:
                GameManager.RefreshGames(false);
                return FinderManager.Instance.LoadPlayerDocument(message.Sender.Value, getUpdatedDoc: true);
            case MessageType.BlockedMe when FriendManager.IsBlockConversation(message.ConversationId, message.Sender, type):
                return FriendManager.Instance.BlockedBy(message.Sender.Value);
            case MessageType.UnBlockedMe when FriendManager.IsBlockConversation(message.ConversationId, message.Sender, type):
                return FriendManager.Instance.UnBlockedBy(message.Sender.Value);
            case MessageType.ReloadSelfFinderDoc:
                return FinderManager.Instance.LoadPlayerDocument(LambdaService.PlayerId, getUpdatedDoc: true);
            default:
                return Task.CompletedTask;
        }
    }

    public void Dispose() => notifier.ChatMessageReceived -= HandleChatMessageReceived;
}
