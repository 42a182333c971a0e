namespace Corvane.Social.Conversations;

/// <summary>Why a message is not to be shown.</summary>
public enum MessageVisibility { MessageHidden, MessageBlocked, UserHidden, UserBlocked, UserIgnored }

public enum Audience { Unspecified, OneToOne, OneToMany }

/// <summary>The subscribers come with the time at which each has joined.</summary>
public sealed record Conversation(
    string? ConversationId, Snid Snid, string? AppId, Dictionary<Pid, DateTime> Subscribers, Pid Creator,
    DateTime CreationTime, DateTime ModifiedTime, long UnreadMessages, long MaxUnreadMessagesOtherSubscribers,
    IReadOnlyList<Message> Messages)
{
    public JsonObject Meta { get; init; } = [];

    /// <summary>How far the others have read makes no difference.</summary>
    public bool Equals(Conversation? other) =>
        other is not null
        && (ConversationId, Snid, AppId, Creator) == (other.ConversationId, other.Snid, other.AppId, other.Creator)
        && (CreationTime, ModifiedTime) == (other.CreationTime, other.ModifiedTime)
        && UnreadMessages == other.UnreadMessages
        && CollectionsUtil.SameContents(Subscribers, other.Subscribers)
        && CollectionsUtil.SequenceEqual(Messages, other.Messages)
        && CollectionsUtil.SameContents(Meta, other.Meta);

    public override int GetHashCode() => ConversationId?.GetHashCode() ?? 0;
}

public sealed record Message(
    long MessageId, Pid Pid, DateTime CreationTime, string? Text, JsonObject? Meta,
    MessageVisibility? Visibility = null, string? Language = null, Dictionary<string, string>? Translations = null)
{
    /// <summary>How it is shown to one reader makes no difference.</summary>
    public bool Equals(Message? other) =>
        other is not null
        && (MessageId, Pid, CreationTime, Text) == (other.MessageId, other.Pid, other.CreationTime, other.Text)
        && CollectionsUtil.SameContents(Meta, other.Meta);

    public override int GetHashCode() => MessageId.GetHashCode();
}

/// <summary>A line in the list of a player's conversations. The count is -1 when it was not asked for.</summary>
public sealed record SubscribedConversation(
    string? ConversationId, DateTime CreationTime, DateTime ModifiedTime, int UnreadMessageCount, Message LastMessage,
    JsonObject? Meta, IReadOnlyList<Pid> Subscribers);

/// <summary>What has become of each who was to be invited.</summary>
public sealed record InviteData(
    HashSet<Pid> InviteSentPids, HashSet<Pid> InviteFailedPids, HashSet<Pid> InviteBlockedPids,
    HashSet<Pid> ConversationBlockedPids, HashSet<Pid> AlreadyInvitedPids, HashSet<Pid> AlreadySubscribedPids,
    string? ConversationId, DateTime Timestamp);

public sealed record CancelInviteData(
    HashSet<Pid> CancelledInvitePids, HashSet<Pid> CancelledInviteFailedPids, HashSet<Pid> InviteUnavailablePids,
    string? ConversationId, DateTime Timestamp);

public sealed record EditConversationData(
    string? ConversationId, Audience Audience, DateTime CreationTime, DateTime ModifiedTime);

public sealed record ConversationRemoveUsersData(string? ConversationId, IReadOnlyList<Pid> RemovedPids);

public abstract record InvitationCommon(string? ConversationId, DateTime Timestamp);

public sealed record IncomingInvitation(string? ConversationId, Pid Sender, DateTime Timestamp)
    : InvitationCommon(ConversationId, Timestamp);

public sealed record OutgoingInvitation(string? ConversationId, Pid Receiver, DateTime Timestamp)
    : InvitationCommon(ConversationId, Timestamp);

public sealed record UserPreferences(
    Dictionary<string, TimeRange>? IgnoredUsers, Dictionary<string, TimeRange>? IgnoredBy,
    Dictionary<string, TimeRange>? Suspensions, Dictionary<string, TimeRange>? Bans, DateTime ModifiedTime);

public sealed record TimeRange(DateTime? BeginTime, DateTime? EndTime);

/// <summary>Which messages are wanted, by their ids, and how many at most. A limit of 0 is none.</summary>
public sealed record Range(long Begin, long End, int Limit)
{
    public Range(int limit) : this(long.MinValue, long.MaxValue, limit) { }

    public JsonObject ToJson()
    {
        var json = new JsonObject();
        if (Begin != long.MinValue) json["begin"] = Begin;
        if (End != long.MaxValue) json["end"] = End;
        if (Limit > 0) json["limit"] = Limit;
        return json;
    }
}
