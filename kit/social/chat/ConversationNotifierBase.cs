/*
 * Reads one notification, a JSON object, and raises the event that belongs to its "type". An heir
 * calls ProcessConversationCommand for each notification; the call unwraps an enclosed one,
 * settles the id, sender and time, and then picks the event. Handlers run before that call
 * returns, on the same thread, and what they throw goes up to the heir. Apart from the handlers
 * attached to the events, nothing is remembered between calls.
 */
namespace Corvane.Social.Conversations;

/// <summary>
/// Turns what the service tells of the player's conversations into events. An heir brings it the news.
/// </summary>
public abstract class ConversationNotifierBase : IDisposable
{
    public event EventHandler<ConversationMessageEventArgs>? ChatMessageReceived;
    public event EventHandler<ConversationMessageDeletedEventArgs>? MessageDeleted;
    public event EventHandler<ConversationMessageEditedEventArgs>? MessageEdited;
    public event EventHandler<ConversationCreateEventArgs>? ConversationCreated;
    public event EventHandler<ConversationEditedEventArgs>? ConversationEdited;
    public event EventHandler<ConversationDeleteEventArgs>? ConversationDeleted;
    public event EventHandler<ConversationLikedEventArgs>? ConversationLiked;
    public event EventHandler<ConversationUnlikedEventArgs>? ConversationUnliked;
    public event EventHandler<IncomingInvitationNotifEventArgs>? InvitationReceived;
    public event EventHandler<IncomingInvitationNotifEventArgs>? InvitationCancelled;
    public event EventHandler<OutgoingInvitationNotifEventArgs>? InvitationAccepted;
    public event EventHandler<OutgoingInvitationNotifEventArgs>? InvitationDeclined;
    public event EventHandler<ConversationJoinEventArgs>? PlayerSubscribed;
    public event EventHandler<ConversationLeaveEventArgs>? PlayerUnsubscribed;
    public event EventHandler<PlayersKickedEventArgs>? PlayersKicked;
    public event EventHandler<PlayersKickedEventArgs>? CurrentPlayerKicked;
    public event EventHandler<UserBlockedEventArgs>? UsersBlocked;
    public event EventHandler<UserUnblockedEventArgs>? UsersUnblocked;

    /// <summary>Raises at most one event. A sender that is given counts, whomever the notification names.</summary>
    protected void ProcessConversationCommand(JsonObject? json, Pid? senderPid = null)
    {
        if (!Preconditions.NotNull(json, "json")) return;
        var id = json.GetString("conversationID", null);
        // Some notifications come wrapped: {"msg": {"conversationID": "a", "type": "like"}} is
        // read as the inner object alone, with the given sender passed on. An id on the outside
        // stops the unwrapping. With neither id nor "msg" the reading goes on, and the id in the
        // event is null.
        if (id is null && json.GetDictionary("msg", null) is { } enclosed)
        {
            ProcessConversationCommand(enclosed, senderPid);
            return;
        }
        var meta = json.GetDictionary("meta", null);
        // Settled before the type is known, so a notification without a sender is logged as an
        // error even when its event does not carry one.
        var sender = senderPid ?? FindSender(json!);
        var time = json.GetTimeOrNow("timestamp");
        // A missing or unknown type matches no case and raises nothing.
        switch (json.GetString("type", null))
        {
            // The arguments are built only when a handler is attached, so without one ReadMessage
            // does not run and cannot fail on a badly shaped message.
            case "message": ChatMessageReceived?.Invoke(this, new(id, ReadMessage())); break;
            case "deleteMessage": MessageDeleted?.Invoke(this, new(id, ReadMessage())); break;
            case "editMessage": MessageEdited?.Invoke(this, new(id, ReadMessage())); break;
            case "create": ConversationCreated?.Invoke(this, new(id, sender, time)); break;
            case "editConversation": ConversationEdited?.Invoke(this, new(id, sender, meta, time)); break;
            case "delete": ConversationDeleted?.Invoke(this, new(id, sender, time)); break;
            case "like": ConversationLiked?.Invoke(this, new(id, sender, time)); break;
            case "unlike": ConversationUnliked?.Invoke(this, new(id, sender, time)); break;
            // For an invitation and its withdrawal the sender is the one who invites; for "accept"
            // and "decline" below he is the one who was invited.
            case "invite": InvitationReceived?.Invoke(this, new(new(id, sender, time))); break;
            case "cancelInvite": InvitationCancelled?.Invoke(this, new(new(id, sender, time))); break;
            case "accept": InvitationAccepted?.Invoke(this, new(new(id, sender, time))); break;
            case "decline": InvitationDeclined?.Invoke(this, new(new(id, sender, time))); break;
            case "joinConversation": PlayerSubscribed?.Invoke(this, new(id, sender, time)); break;
            case "leaveConversation": PlayerUnsubscribed?.Invoke(this, new(id, sender, time)); break;
            case "removedPlayersFromChat": PlayersKicked?.Invoke(this, new(id, ReadPlayers(), time)); break;
            // The list stays empty because the current player is the one removed.
            case "removePlayer": CurrentPlayerKicked?.Invoke(this, new(id, [], time)); break;
            case "blockUsers": UsersBlocked?.Invoke(this, new(id, sender, time)); break;
            case "unblockUsers": UsersUnblocked?.Invoke(this, new(id, sender, time)); break;
        }

        List<Pid> ReadPlayers() => [.. json.GetPids("cvid")];

        // Text that is not a string becomes null instead of failing. Translations without a text
        // are skipped here, while ConversationReaders.JsonToMessage throws on them.
        Message ReadMessage() => new(
            json.GetLong("messageID", -1), sender, time, json.GetObject("text", null) as string, meta, Visibility: null,
            json.GetString("language", null), json.GetTranslations(skipsNull: true));
    }

    static Pid FindSender(JsonObject json)
    {
        // The presence of the key decides, and "actor" goes before "cvid": when both are there,
        // "cvid" is not looked at.
        if (json.ContainsKey("actor")) return new(json.GetStringOrThrow("actor"));
        if (json.ContainsKey("cvid")) return new(json.GetStringOrThrow("cvid"));
        Log<ConversationNotifierBase>.Error("The conversation service sent us a notification with no sender PID.  "
            + "Using default(Pid), which may cause issues elsewhere.");
        return default;
    }

    /// <summary>
    /// The base holds nothing to release. An heir that overrides this to close its connection
    /// should still call the base, which spares the object its finalizer.
    /// </summary>
    public virtual void Dispose() => GC.SuppressFinalize(this);
}

/// <summary>For a game without a realtime line: nothing is ever heard.</summary>
public sealed class ConversationNotifierNoOp : ConversationNotifierBase;
