/*
 * Carries what one notification says about a conversation to the handlers of the events in
 * ConversationNotifierBase. ProcessConversationCommand there builds the instance, and only when
 * the event has a handler. The constructor parameters are handed out unchecked through properties
 * without setters. Conversation events share ConversationEventArgs for the id, while the two
 * invitation events stand apart from it because the invitation record already holds its own id.
 */
namespace Corvane.Social.Conversations;

public abstract class ConversationEventArgs(string? conversationId) : EventArgs
{
    /// <summary>
    /// Null when the notification has neither a "conversationID" nor a "msg" object in which to
    /// look for one.
    /// </summary>
    public string? ConversationId => conversationId;
}

/// <summary>The sender of the message is the one whom the service knows, whatever the message claims.</summary>
public class ConversationMessageEventArgs(string? conversationId, Message message)
    : ConversationEventArgs(conversationId)
{
    /// <summary>
    /// As the notifier builds it, MessageId is -1 when the notification has none, and Visibility is
    /// null.
    /// </summary>
    public Message Message => message;
}

public sealed class ConversationMessageDeletedEventArgs(string? conversationId, Message message)
    : ConversationMessageEventArgs(conversationId, message);

public sealed class ConversationMessageEditedEventArgs(string? conversationId, Message message)
    : ConversationMessageEventArgs(conversationId, message);

public sealed class ConversationEditedEventArgs(
    string? conversationId, Pid editor, JsonObject? meta, DateTime timeChanged) : ConversationEventArgs(conversationId)
{
    public Pid Editor => editor;
    public JsonObject? Meta => meta;
    public DateTime TimeChanged => timeChanged;
}

public sealed class IncomingInvitationNotifEventArgs(IncomingInvitation invitation) : EventArgs
{
    public IncomingInvitation Invitation => invitation;
}

public sealed class OutgoingInvitationNotifEventArgs(OutgoingInvitation invitation) : EventArgs
{
    /// <summary>
    /// An answer comes from the one who was invited, so the notifier puts the notification's sender
    /// in as the Receiver.
    /// </summary>
    public OutgoingInvitation Invitation => invitation;
}

public sealed class PlayersKickedEventArgs(
    string? conversationId, IReadOnlyList<Pid> kickedPlayers, DateTime timeKicked)
    : ConversationEventArgs(conversationId)
{
    /// <summary>
    /// Empty with CurrentPlayerKicked, where the event itself says who was removed. For
    /// PlayersKicked it is read from the list under "cvid".
    /// </summary>
    public IReadOnlyList<Pid> KickedPlayers => kickedPlayers;
    public DateTime TimeKicked => timeKicked;
}

/// <summary>Who has done it, and when.</summary>
public abstract class ConversationActEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationEventArgs(conversationId)
{
    /// <summary>
    /// This is default(Pid) when neither the notifier's caller nor the notification names a sender.
    /// </summary>
    public Pid Pid => pid;
    /// <summary>
    /// The time of reading stands in when the notification has no timestamp.
    /// </summary>
    public DateTime Timestamp => timestamp;
}

public sealed class ConversationCreateEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class ConversationDeleteEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class ConversationLikedEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class ConversationUnlikedEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class ConversationJoinEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class ConversationLeaveEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class UserBlockedEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);

public sealed class UserUnblockedEventArgs(string? conversationId, Pid pid, DateTime timestamp)
    : ConversationActEventArgs(conversationId, pid, timestamp);
