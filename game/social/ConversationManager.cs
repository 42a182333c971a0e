using Corvane.Social.Conversations;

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
/// Tells other players' games at once that something has changed for them. Whoever is not there finds it in the
/// records at the next refresh, so a message may get lost. Each game has a conversation of its own, named by its id.
/// </summary>
public sealed class ConversationManager : IDisposable
{
    const string TypeKey = "MessageType";

    static readonly TimeSpan usualLife = TimeSpan.FromDays(30);

    readonly ConversationPackage package;

    public ConversationManager(ConversationPackage package)
    {
        this.package = package;
        package.Notifier.ChatMessageReceived += HandleChatMessageReceived;
        Game.Cvk.Palvin.SessionEstablished += CatchUp;
    }

    public static ConversationManager Instance => Game.Get<ConversationManager>();

    /// <summary>Creates the conversation or joins it.</summary>
    public Task<Result<Conversation?, JoinConversationError>> CreateConversation(
        string gameID, List<Pid> subscribers, TimeSpan ttl = default, AccessType accessType = AccessType.Private,
        JsonObject? metadata = null) =>
        package.Service.Join(new(gameID)
        {
            AccessType = accessType,
            TimeToLive = ttl == TimeSpan.Zero ? usualLife : ttl,
            Subscribers = subscribers,
            MetaData = metadata,
        });

    public async Task<ErrandResult> SendMessage(string gameID, MessageType type, string text = "")
    {
        var metadata = new JsonObject { [TypeKey] = type.ToString() };
        var sent = await package.Service.Message(new(gameID, text, "en_us") { MetaData = metadata });
        if (sent.IsSuccessful) return ErrandResult.Done;
        return sent.ErrorValue == ConversationMessageError.InternalError
            ? ErrandResult.MayYetLand
            : ErrandResult.Refused;
    }

    /// <summary>Both in one: for a conversation that may not exist yet.</summary>
    public async Task<ErrandResult> Tell(string conversationId, List<Pid> subscribers, MessageType type)
    {
        var joined = await CreateConversation(conversationId, subscribers);
        if (joined.IsSuccessful) return await SendMessage(conversationId, type);
        return joined.ErrorValue == JoinConversationError.InternalError
            ? ErrandResult.MayYetLand
            : ErrandResult.Refused;
    }

    public void HandleChatMessageReceived(object? sender, ConversationMessageEventArgs? e)
    {
        if (e?.Message is not { } message || message.Pid.Value == LambdaService.PlayerId) return;
        if (ReadType(message) is not { } type) return;
        React(type, e.ConversationId, message.Pid).LogIfAnyErrors(Log<ConversationManager>.Instance, type.ToString());
    }

    /// <summary>By its name or its number. Any other text throws, which the realtime client logs.</summary>
    static MessageType? ReadType(Message message)
    {
        if (message.Meta?.ContainsKey(TypeKey) != true) return Complain("received no metadata");
        if (message.Meta.GetString(TypeKey, null) is not { } name) return Complain("Null message type");
        var type = Enum.Parse<MessageType>(name);
        return Enum.IsDefined(type) ? type : Complain("Unknown command type received");

        MessageType? Complain(string trouble)
        {
            Log<ConversationManager>.Error("HandleChatMessageReceived: {0} {1}", trouble, message.Text);
            return null;
        }
    }

    static Task React(MessageType type, string? conversationId, Pid sender)
    {
        switch (type)
        {
            case MessageType.GameUpdate:
                GameManager.RefreshGames(false);
                PlayerProfileManager.Instance.GetPlayerProfileData(sender.Value, forceRefresh: true);
                return Task.CompletedTask;
            case MessageType.BlockedMe:
                return FriendManager.Instance.BlockConversationReceived(conversationId, sender);
            case MessageType.UnBlockedMe:
                return FriendManager.Instance.UnBlockConversationReceived(conversationId, sender);
            case MessageType.ReloadSelfFinderDoc:
                return FinderManager.Instance.LoadPlayerDocument(LambdaService.PlayerId, getUpdatedDoc: true);
            default:
                return Task.CompletedTask;
        }
    }

    /// <summary>What was said while the line was down is lost.</summary>
    static void CatchUp(object? sender, EventArgs e)
    {
        if (GameManager.Instance.GameLoaded) GameManager.RefreshGames(false);
    }

    public void Dispose()
    {
        package.Notifier.ChatMessageReceived -= HandleChatMessageReceived;
        Game.Cvk.Palvin.SessionEstablished -= CatchUp;
    }
}
