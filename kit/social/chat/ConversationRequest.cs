/*
 * Gathers the JSON body of one conversation call together with the outcome of its checks, then
 * posts it or answers with a failure. The chained methods change and return the same instance, so
 * an instance belongs to a single call. A failed check does not break the chain: later steps still
 * run and still write to the body. Only Send looks at the outcome, and either returns a finished
 * task with the precondition error or posts the body and has the answer turned into a result.
 */
namespace Corvane.Social.Conversations;

/// <summary>
/// One request in the making: its members in their order, and its checks. If one fails, nothing is sent.
/// </summary>
sealed class ConversationRequest(ServiceClientBase? serviceClient, string operation)
{
    readonly JsonObject body = [];
    /// <summary>
    /// Used without ever being assigned, so it works as a default struct. It must not become
    /// readonly: CheckForFailure would then change a copy, and the failure would be lost.
    /// </summary>
    MultiPreconditions checks;
    bool hidesReasons;

    /// <summary>
    /// Null hides only the text; the caller still gets the PreconditionFailure code.
    /// </summary>
    string? Reasons => hidesReasons ? null : checks.ErrorMessage;

    public ConversationRequest Check(PreconditionsResult result)
    {
        checks.CheckForFailure(result);
        return this;
    }

    /// <summary>What the checks find is only logged.</summary>
    public ConversationRequest WithoutReasons()
    {
        hidesReasons = true;
        return this;
    }

    public ConversationRequest With(string key, object? value)
    {
        // Written even after a failed check, which does no harm because Send then never posts the
        // body.
        body[key] = value;
        return this;
    }

    /// <summary>
    /// Null leaves the key out altogether, whereas With would put a null under it.
    /// </summary>
    public ConversationRequest WithAny(string key, object? value) => value is null ? this : With(key, value);

    /// <summary>
    /// False is expressed by the missing key, so this does not suit a setting that must be switched
    /// off.
    /// </summary>
    public ConversationRequest WithFlag(string key, bool isSet) => isSet ? With(key, true) : this;

    /// <summary>
    /// Null parameters fall through to a check that is bound to fail, so the chain still gets a
    /// request to go on with and Send refuses it.
    /// </summary>
    public ConversationRequest From(ConversationParameters? parameters) =>
        parameters?.Write(this) ?? Check(Preconditions.NotNull(parameters, "parameters")).WithoutReasons();

    public ConversationRequest About(string? conversationId, string name = "conversationId") =>
        Check(Preconditions.NotNullOrEmpty(conversationId, name)).With("id", conversationId);

    /// <summary>
    /// Zero and negative ids fail; 1 is the lowest that passes.
    /// </summary>
    public ConversationRequest AboutMessage(long messageId) =>
        Check(Preconditions.True(messageId > 0, "Must be higher then zero.")).With("messageID", messageId);

    /// <summary>
    /// The sequence goes to Wire.Ids before it is checked, so Wire.Ids has to bear null. A null
    /// from it counts as nobody named and fails the second check.
    /// </summary>
    public ConversationRequest Against(IEnumerable<Pid>? offensivePids, string key = "offensiveCVIDs")
    {
        var ids = Wire.Ids(offensivePids);
        Check(Preconditions.NotNull(offensivePids, "offensivePids"));
        return Check(Preconditions.True(ids is not null, "Must provide at least one user.")).With(key, ids);
    }

    /// <summary>
    /// The filters are sent even when Wire.Names gives null: attrs is then empty, not missing.
    /// </summary>
    public ConversationRequest Showing(ConversationFilter attributes) =>
        With("filters", new JsonObject { ["attrs"] = Wire.Names(attributes) ?? [] });

    /// <summary>A player speaks for himself, the application for the one whom it names.</summary>
    public ConversationRequest For(Pid? appAuthTarget, bool ignorePermissionChecks = false) =>
        Check(ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthTarget))
            .WithAny("cvid", appAuthTarget?.ToString())
            .Unchecked(ignorePermissionChecks);

    /// <summary>
    /// Stricter than For: a player's own session is not enough, and cvid is written in every case.
    /// </summary>
    public ConversationRequest ByApplicationFor(Pid appAuthTarget) =>
        Check(ServicesPreconditions.HasInternalAuth(serviceClient)).With("cvid", appAuthTarget.ToString());

    public ConversationRequest Unchecked(bool ignorePermissionChecks) =>
        WithFlag("ignorePermissionChecks", ignorePermissionChecks);

    /// <summary>For an operation that only succeeds or fails.</summary>
    public Task<Result<TError>> Send<TError>() where TError : struct, Enum => checks.IsSuccessful
        ? Post().CheckIfResponseSuccessful(ConversationErrors.Of<TError>.Table,
            ConversationErrors.Of<TError>.Unknown, ConversationErrors.Of<TError>.InternalError)
        : Task.FromResult(Result<TError>.Error(ConversationErrors.Of<TError>.PreconditionFailure, Reasons));

    /// <summary>
    /// For one that brings something. Unless its errors are told apart, every failure is an internal one.
    /// </summary>
    public Task<Result<T, TError>> Send<T, TError>(Func<JsonObject, T> read, bool tellsErrorsApart = true)
        where TError : struct, Enum
    {
        // Has to come before Post, which uses the client without testing it.
        if (!checks.IsSuccessful)
            return Task.FromResult(Result<T, TError>.Error(ConversationErrors.Of<TError>.PreconditionFailure, Reasons));
        var answer = Post().CallbackDisposeRequestOnSuccess();
        var unknown = ConversationErrors.Of<TError>.Unknown;
        var internalError = ConversationErrors.Of<TError>.InternalError;
        // Both ways use the same reader; only the first hands over the table by which error codes
        // are told apart.
        return tellsErrorsApart
            ? answer.ExtractResponse(ConversationErrors.Of<TError>.Table, unknown, internalError, read)
            : answer.ExtractResponse(unknown, internalError, read);
    }

    /// <summary>
    /// The operation ends the path, so "join" goes to /conversation/join. The client may be null
    /// here, so a chain needs a check that fails without one.
    /// </summary>
    Task<ServiceClientResult<JsonObject>> Post() =>
        serviceClient!.RequestJson("/conversation/" + operation, WebMethod.Post, body);
}
