/*
 * Sends invitations to a conversation, takes them back, answers them and lists those still
 * pending. Each method builds one request, lets For check who is asking, and hands the answer to a
 * reader. The conversation id goes in through With and not through About, so it is not checked
 * before the request is sent.
 */
using static Corvane.Social.Conversations.ConversationReaders;

namespace Corvane.Social.Conversations;

public sealed partial class ConversationService
{
    /// <summary>
    /// A null from Wire.Ids becomes an empty list, so cvids is always present. The reader is given
    /// the conversation id from the call.
    /// </summary>
    public Task<Result<InviteData, InviteError>> Invite(
        string conversationId, IEnumerable<Pid> pids, Pid? appAuthTarget = null) =>
        Request("invite").With("id", conversationId).With("cvids", Wire.Ids(pids) ?? []).For(appAuthTarget)
            .Send<InviteData, InviteError>(json => CreateInviteDataFromJson(json, conversationId));

    public Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(
        string conversationId, IEnumerable<Pid> pids, Pid? appAuthTarget = null) =>
        Request("cancelInvite").With("id", conversationId).With("cvids", Wire.Ids(pids) ?? []).For(appAuthTarget)
            .Send<CancelInviteData, CancelInviteError>(json => CreateCancelInviteDataFromJson(json, conversationId));

    /// <summary>
    /// Accepting and declining send the same body and share their errors; only the operation
    /// differs.
    /// </summary>
    public Task<Result<RespondToInviteError>> AcceptInvite(string conversationId, Pid? appAuthTarget = null) =>
        Request("accept").With("id", conversationId).For(appAuthTarget).Send<RespondToInviteError>();

    public Task<Result<RespondToInviteError>> DeclineInvite(string conversationId, Pid? appAuthTarget = null) =>
        Request("decline").With("id", conversationId).For(appAuthTarget).Send<RespondToInviteError>();

    /// <summary>
    /// Needs no conversation id: the body holds at most the cvid of the named target.
    /// </summary>
    public Task<Result<List<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites(
        Pid? appAuthTarget = null) =>
        Request("getIncomingPendingInvites").For(appAuthTarget)
            .Send<List<IncomingInvitation>, PendingInvitesError>(CreateIncomingInvitationsFromJson,
                tellsErrorsApart: false);

    /// <summary>
    /// Differs from the incoming list in its operation and its reader, because the entries are of
    /// another type.
    /// </summary>
    public Task<Result<List<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites(
        Pid? appAuthTarget = null) =>
        Request("getOutgoingPendingInvites").For(appAuthTarget)
            .Send<List<OutgoingInvitation>, PendingInvitesError>(CreateOutgoingInvitationsFromJson,
                tellsErrorsApart: false);
}
