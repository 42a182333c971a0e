namespace Corvane.Social;

public enum JoinConversationError
{
    Unknown = -1,
    InternalError = -2,
    ReadAccessDenied = -3,
    UserIgnored = -4,
    PreconditionFailure = -5,
}

public enum ConversationMessageError
{
    Unknown = -1,
    InternalError = -2,
    ReadAccessDenied = -3,
    ConversationDoesNotExist = -4,
    MessageDoesNotExist = -5,
    WriteAccessDenied = -6,
    PreconditionFailure = -7,
}

/// <summary>Conversations between players. What one of them says in a conversation reaches the others at once, if they are there.</summary>
public sealed class ConversationService(ServiceClientBase serviceClient)
{
    static readonly Dictionary<string, JoinConversationError> joinErrors = new()
    {
        ["conversation.error.accessDenied"] = JoinConversationError.ReadAccessDenied,
        ["conversation.error.userIgnored"] = JoinConversationError.UserIgnored,
    };

    static readonly Dictionary<string, ConversationMessageError> messageErrors = new()
    {
        ["conversation.error.objectDoesNotExist|The Conversation"] = ConversationMessageError.ConversationDoesNotExist,
        ["conversation.error.objectDoesNotExist|The Message"] = ConversationMessageError.MessageDoesNotExist,
        ["conversation.error.accessDenied|Access Denied. The actor cvid does not have the 'read' permission."] = ConversationMessageError.ReadAccessDenied,
        ["conversation.error.accessDenied|Access Denied. The actor cvid does not have the 'write' permission."] = ConversationMessageError.WriteAccessDenied,
    };

    /// <summary>Creates a private conversation, or joins the one that exists.</summary>
    public Task<Result<JoinConversationError>> Join(string conversationId, IEnumerable<Pid> subscribers, TimeSpan timeToLive)
    {
        var checks = Check(conversationId);
        return checks.IsSuccessful
            ? serviceClient.RequestJson("conversation/join", WebMethod.Post, new JsonObject
            {
                ["id"] = conversationId,
                ["accessType"] = "private",
                ["ttl"] = (long)timeToLive.TotalSeconds,
                ["subscribers"] = subscribers.Select(player => (object?)player.ToString()).ToList(),
            }).CheckIfResponseSuccessful(joinErrors, JoinConversationError.Unknown, JoinConversationError.InternalError)
            : Task.FromResult(Result<JoinConversationError>.Error(JoinConversationError.PreconditionFailure, checks.ErrorMessage));
    }

    public Task<Result<ConversationMessageError>> Message(string conversationId, string text, JsonObject meta)
    {
        var checks = Check(conversationId);
        return checks.IsSuccessful
            ? serviceClient.RequestJson("conversation/message", WebMethod.Post, new JsonObject
            {
                ["filters"] = new JsonObject { ["attrs"] = new List<object?> { "messages" } },
                ["id"] = conversationId,
                ["text"] = text,
                ["meta"] = meta,
            }).CheckIfResponseSuccessful(messageErrors, ConversationMessageError.Unknown, ConversationMessageError.InternalError)
            : Task.FromResult(Result<ConversationMessageError>.Error(ConversationMessageError.PreconditionFailure, checks.ErrorMessage));
    }

    MultiPreconditions Check(string conversationId)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(conversationId, "conversationId");
        checks.CheckForFailure(ServicesPreconditions.HasUserAuth(serviceClient));
        return checks;
    }
}
