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

    /// <summary>Seconds in which the same counts once. What has come meanwhile counts after them.</summary>
    const float Pause = 2;

    /// <summary>Nobody has so many opponents that send at once. What else they tell is in the records.</summary>
    const int MostHeard = 50;

    const long Everybody = 0;

    static readonly TimeSpan usualLife = TimeSpan.FromDays(30);

    readonly ConversationPackage package;

    /// <summary>What was heard just now, and what to do when it has come again since.</summary>
    readonly Dictionary<(MessageType Type, long Sender), Func<Task>?> heard = [];

    public ConversationManager(ConversationPackage package)
    {
        this.package = package;
        package.Notifier.ChatMessageReceived += HandleChatMessageReceived;
        Game.Cvk.Palvin.SessionEstablished += OnSessionEstablished;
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
        return sent.IsSuccessful ? ErrandResult.Done : WhatRemains(sent.ErrorInfo!);
    }

    /// <summary>Both in one: for a conversation that may not exist yet.</summary>
    public async Task<ErrandResult> Tell(string conversationId, List<Pid> subscribers, MessageType type)
    {
        var joined = await CreateConversation(conversationId, subscribers);
        return joined.IsSuccessful ? await SendMessage(conversationId, type) : WhatRemains(joined.ErrorInfo!);
    }

    /// <summary>A server that is busy has refused nothing, though it says so in words of its own.</summary>
    static ErrandResult WhatRemains(ErrorInfo error) =>
        error.Error is JoinConversationError.InternalError or ConversationMessageError.InternalError
        || ServiceUtils.IsPutOff(error.InnerError)
            ? ErrandResult.MayYetLand
            : ErrandResult.Refused;

    public void HandleChatMessageReceived(object? sender, ConversationMessageEventArgs? e)
    {
        if (e?.Message is not { } message || message.Pid.Value == LambdaService.PlayerId) return;
        if (ReadType(message) is not { } type) return;
        if (type == MessageType.GameUpdate) CatchUp();
        Once((type, message.Pid.Value), () => React(type, e.ConversationId, message.Pid));
    }

    void Once((MessageType Type, long Sender) signal, Func<Task> react)
    {
        if (heard.ContainsKey(signal)) heard[signal] = react;
        else if (heard.Count < MostHeard || signal.Sender == Everybody)
            ReactWithPauses(signal, react).LogIfAnyErrors(Log<ConversationManager>.Instance, signal.Type.ToString());
    }

    async Task ReactWithPauses((MessageType Type, long Sender) signal, Func<Task> react)
    {
        try
        {
            for (var next = react; next != null; next = heard[signal])
            {
                heard[signal] = null;
                await next();
                await DelayRoutineManager.Instance.Delay(Pause);
            }
        }
        finally
        {
            heard.Remove(signal);
        }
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

    /// <summary>
    /// What was said while the line was down is lost. The server also hangs up on whoever was just suspended.
    /// </summary>
    void OnSessionEstablished(object? sender, EventArgs e)
    {
        CatchUp();
        if (!GameManager.Instance.GameLoaded) return;
        PlayerManager.Instance.AskWhetherSuspended().LogIfAnyErrors(Log<ConversationManager>.Instance, "suspended");
    }

    /// <summary>
    /// One refresh brings what all have done. While a player's games are loading, it may be too late for them: then he
    /// gets it as soon as they are there.
    /// </summary>
    public void CatchUp()
    {
        var start = AuthenticationUtil.Instance;
        start.callBackOnTransition -= CatchUp;
        if (GameManager.Instance.GameLoaded) Once((MessageType.GameUpdate, Everybody), Refresh);
        else start.callBackOnTransition += CatchUp;

        static Task Refresh()
        {
            GameManager.RefreshGames(false);
            return Task.CompletedTask;
        }
    }

    public void Dispose()
    {
        package.Notifier.ChatMessageReceived -= HandleChatMessageReceived;
        Game.Cvk.Palvin.SessionEstablished -= OnSessionEstablished;
    }
}
