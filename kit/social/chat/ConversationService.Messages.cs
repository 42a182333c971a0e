/*
 * Sends, edits, removes and reports chat messages, and marks them as read. The methods that
 * concern a message's content end in ForMessage, which reads the message out of the answer, while
 * MarkRead only learns whether it succeeded. Where parameters come as one object, it writes itself
 * into the request through From; otherwise the chain adds and checks them one by one.
 */
namespace Corvane.Social.Conversations;

public sealed partial class ConversationService
{
    /// <summary>Reaches the other subscribers at once, if they are there.</summary>
    public Task<Result<Message?, ConversationMessageError>> Message(MessageParameters parameters) =>
        ForMessage(Request("message").From(parameters));

    /// <summary>
    /// Null metadata, an empty conversation id or a message id below 1 each keep the request from
    /// being sent.
    /// </summary>
    public Task<Result<Message?, ConversationMessageError>> EditMessage(
        string conversationId, long messageId, JsonObject metadata,
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        ForMessage(Request("editMessage").Check(Preconditions.NotNull(metadata, "metadata"))
            .About(conversationId).AboutMessage(messageId).With("meta", metadata)
            .For(appAuthTarget, ignorePermissionChecks));

    /// <summary>
    /// Only the application may remove a message. Each bit of ignoreChecks becomes a key of its
    /// own, and the default of 0 sends neither.
    /// </summary>
    public Task<Result<Message?, ConversationMessageError>> RemoveMessage(
        string conversationId, long messageId, Pid appAuthTarget, IgnoreInternalChecks ignoreChecks = 0) =>
        ForMessage(Request("removeMessage").About(conversationId).AboutMessage(messageId)
            .ByApplicationFor(appAuthTarget)
            .Unchecked(ignoreChecks.HasFlag(IgnoreInternalChecks.PermissionChecks))
            .WithFlag("ignoreSuspendedChecks", ignoreChecks.HasFlag(IgnoreInternalChecks.SuspendedChecks)));

    public Task<Result<Message?, ConversationMessageError>> ReportMessage(ReportMessageParameters parameters) =>
        ForMessage(Request("reportMessage").From(parameters));

    /// <summary>
    /// With the default filter of 0 the request still carries a filters member.
    /// </summary>
    public Task<Result<ConversationReadError>> MarkRead(
        string conversationId, long messageId, ConversationFilter filterAttributes = 0,
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("markRead").Showing(filterAttributes).About(conversationId).AboutMessage(messageId)
            .For(appAuthTarget, ignorePermissionChecks).Send<ConversationReadError>();

    /// <summary>
    /// Can be static because reading a message, unlike reading a conversation, does not depend on
    /// Player. The message may be null even on success.
    /// </summary>
    static Task<Result<Message?, ConversationMessageError>> ForMessage(ConversationRequest request) =>
        request.Send<Message?, ConversationMessageError>(ConversationReaders.CreateMessageFromJson);
}
