/*
 * Creates, joins, fetches, edits and removes conversations, and holds what all the operations of
 * the service share. Each operation starts with Request, which notes the player of the current
 * session and opens a ConversationRequest. Chained steps then add members and checks, and Send
 * posts the body or returns the failure. The reader runs only when the answer has come, and takes
 * the player from Player, not from the session.
 */
using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;
using static Corvane.Social.Conversations.ConversationReaders;

namespace Corvane.Social.Conversations;

/// <summary>
/// Conversations between players. Each operation is one request, is not repeated, and ends in a result whatever
/// happens. A target is named only by the application, which then acts for that player.
/// </summary>
public sealed partial class ConversationService
{
    public const int GET_SUBSCRIBER_MAX_COUNT = 50;

    /// <summary>
    /// Null when the constructor was given null; requests can still be built then, and the
    /// authorization check receives the null.
    /// </summary>
    readonly ServiceClientBase? serviceClient;

    public ConversationService(ServiceClientBase serviceClient)
    {
        // A null client does not throw here but leaves the field unset.
        if (Preconditions.NotNull(serviceClient, "serviceClient")) this.serviceClient = serviceClient;
    }

    /// <summary>Who has asked last. When the answer is read his session may be over.</summary>
    Pid? Player { get; set; }

    public Task<Result<Conversation?, CreateConversationError>> Create(CreateParameters parameters) =>
        Request("create").From(parameters).Send<Conversation?, CreateConversationError>(ReadConversation);

    public Task<Result<Conversation?, JoinConversationError>> Join(JoinParameters parameters) =>
        Request("join").From(parameters).Send<Conversation?, JoinConversationError>(ReadConversation);

    public Task<Result<Conversation?, ConversationReadError>> Get(GetParameters parameters) =>
        ForConversation(Request("get").From(parameters));

    /// <summary>
    /// Fetches several conversations at once, and returns them by key. An entry may itself be null.
    /// </summary>
    public Task<Result<Dictionary<string, Conversation?>, ConversationReadError>> Get(
        IEnumerable<string> ids, ConversationFilter filterAttributes = 0, IReadOnlyList<Pid>? filterPids = null,
        Range? filterRange = null, Pid? appAuthTarget = null, bool ignorePermissionChecks = false)
    {
        // The single id stays null because the ids travel separately, as the second argument of
        // Write.
        var parameters = new GetParameters(null)
        {
            FilterAttributes = filterAttributes,
            FilterPids = filterPids,
            FilterRange = filterRange,
            AppAuthTarget = appAuthTarget,
            IgnorePermissionChecks = ignorePermissionChecks,
        };
        // Calls Write directly, since From has no place for a list of ids. The ids are copied at
        // once, so changing the sequence later has no effect on the request; a null sequence is
        // passed on as null.
        return parameters.Write(Request("get"), ids?.ToList<object?>())
            .Send<Dictionary<string, Conversation?>, ConversationReadError>(
                json => CreateConversationsFromJson(json, Player));
    }

    /// <summary>
    /// A failed check yields only the error code, without its text.
    /// </summary>
    public Task<Result<Dictionary<string, SubscribedConversation>, SubscribedConversationsError>>
        GetSubscribedConversations(GetSubscribedConversationsParameters parameters) =>
        Request("getSubscribedConversations").From(parameters).WithoutReasons()
            .Send<Dictionary<string, SubscribedConversation>, SubscribedConversationsError>(
                CreateSubscribedConversationsFromJson);

    public Task<Result<Conversation?, ConversationReadError>> Subscribe(
        string conversationId, Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        ForConversation(Request("subscribe").About(conversationId).For(appAuthTarget, ignorePermissionChecks));

    public Task<Result<Conversation?, ConversationReadError>> Unsubscribe(
        string conversationId, Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        ForConversation(Request("unsubscribe").About(conversationId).For(appAuthTarget, ignorePermissionChecks));

    public Task<Result<EditConversationData, ConversationReadError>> EditMeta(EditMetaParameters parameters) =>
        Request("editConversationMeta").From(parameters)
            .Send<EditConversationData, ConversationReadError>(CreateEditConversationDataFromJson);

    /// <summary>
    /// ByApplicationFor does not take the permission flag as For does, so Unchecked has to follow
    /// it.
    /// </summary>
    public Task<Result<ConversationRemoveError>> RemoveConversation(
        string conversationId, Pid appAuthTarget, bool ignorePermissionChecks = false) =>
        Request("remove").About(conversationId).ByApplicationFor(appAuthTarget).Unchecked(ignorePermissionChecks)
            .Send<ConversationRemoveError>();

    /// <summary>The id under which the service itself speaks in this conversation. No player has one so low.</summary>
    public static Pid GenerateServerCvid(string conversationId)
    {
        // MD5 serves only to spread the ids evenly and repeatably, not to protect anything. A null
        // conversation id throws here.
        var digest = MD5.HashData(Encoding.UTF8.GetBytes(conversationId));
        // The first eight bytes are read as a signed number, in a fixed byte order so that every
        // machine gets the same id. The remainder keeps the sign and lies between -999,999 and
        // 999,999; adding a million brings it to 1 through 1,999,999. So -3,000,005 leaves -5 and
        // gives 999,995, while 1,234,567 leaves 234,567 and gives 1,234,567.
        return new(BinaryPrimitives.ReadInt64LittleEndian(digest) % 1_000_000 + 1_000_000);
    }

    ConversationRequest Request(string operation)
    {
        // Noted before anything is sent, because the session may have ended when the answer is
        // read. Null without a client or a session.
        Player = serviceClient?.Session?.PlayerId;
        return new(serviceClient, operation);
    }

    /// <summary>
    /// For the operations that answer with a conversation and fail with ConversationReadError;
    /// Create and Join have their own errors and call Send themselves.
    /// </summary>
    Task<Result<Conversation?, ConversationReadError>> ForConversation(ConversationRequest request) =>
        request.Send<Conversation?, ConversationReadError>(ReadConversation);

    /// <summary>
    /// Reads Player when the answer arrives, not when the request is built.
    /// </summary>
    Conversation? ReadConversation(JsonObject json) => CreateConversationFromJson(json, Player);
}
