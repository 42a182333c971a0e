/*
 * Lets players and the application act against offenders, and undo it. Most methods name the
 * offenders through Against, which refuses an empty list, while suspending and reinstating take
 * one player and write his id directly. The calls that change how a conversation treats somebody
 * go through ForConversation and return that conversation. Those that hold everywhere send no
 * conversation id, and mostly report only success or failure.
 */
using static Corvane.Social.Conversations.ConversationReaders;

namespace Corvane.Social.Conversations;

// Against those who give offence. Hiding and blocking hold in one conversation, ignoring and suspending in all.
public sealed partial class ConversationService
{
    /// <summary>
    /// The target may be left out, so a player can hide others for himself.
    /// </summary>
    public Task<Result<Conversation?, ConversationReadError>> HideUsers(
        string conversationId, IEnumerable<Pid> offensivePids,
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        ForConversation(Request("hideUsers").About(conversationId).Against(offensivePids)
            .For(appAuthTarget, ignorePermissionChecks));

    /// <summary>
    /// Undoes HideUsers with the same body; only the operation tells them apart.
    /// </summary>
    public Task<Result<Conversation?, ConversationReadError>> ShowUsers(
        string conversationId, IEnumerable<Pid> offensivePids,
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        ForConversation(Request("showUsers").About(conversationId).Against(offensivePids)
            .For(appAuthTarget, ignorePermissionChecks));

    /// <summary>
    /// Here the target has no default, unlike in HideUsers, so the caller has to name the player
    /// for whom the application acts.
    /// </summary>
    public Task<Result<Conversation?, ConversationReadError>> BlockUsers(
        string conversationId, IEnumerable<Pid> offensivePids,
        Pid appAuthTarget, bool ignorePermissionChecks = false) =>
        ForConversation(Request("blockUsers").About(conversationId).Against(offensivePids)
            .For(appAuthTarget, ignorePermissionChecks));

    /// <summary>
    /// Takes the same arguments as BlockUsers, so a block can be lifted with the values that set
    /// it.
    /// </summary>
    public Task<Result<Conversation?, ConversationReadError>> UnblockUsers(
        string conversationId, IEnumerable<Pid> offensivePids,
        Pid appAuthTarget, bool ignorePermissionChecks = false) =>
        ForConversation(Request("unblockUsers").About(conversationId).Against(offensivePids)
            .For(appAuthTarget, ignorePermissionChecks));

    /// <summary>
    /// Two keys are easily confused here: cvids holds those who are removed, cvid the player in
    /// whose name it is done. The id is written with With, so only the list of users is checked,
    /// not the conversation.
    /// </summary>
    public Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(
        string conversationId, IEnumerable<Pid> offensivePids,
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("removePlayers").With("id", conversationId).Against(offensivePids, "cvids")
            .For(appAuthTarget, ignorePermissionChecks)
            .Send<ConversationRemoveUsersData, ConversationReadError>(ConversationRemoveUsersDataFromJson);

    /// <summary>
    /// Offenders, conversation and checks all come from the parameters object; a null one ends in a
    /// precondition failure without reasons.
    /// </summary>
    public Task<Result<Conversation?, ConversationReadError>> ReportUsers(ReportUsersParameters parameters) =>
        ForConversation(Request("reportUsers").From(parameters));

    /// <summary>
    /// Sends no conversation id, since ignoring is not bound to one.
    /// </summary>
    public Task<Result<ConversationReadError>> IgnoreUsers(
        IEnumerable<Pid> offensivePids, Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("ignoreUsers").Against(offensivePids).For(appAuthTarget, ignorePermissionChecks)
            .Send<ConversationReadError>();

    /// <summary>
    /// Takes back IgnoreUsers. The content of the answer is dropped here; GetIgnoredUsers posts the
    /// same operation with "0" as the offender and reads it.
    /// </summary>
    public Task<Result<ConversationReadError>> AcknowledgeUsers(
        IEnumerable<Pid> offensivePids, Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("acknowledgeUsers").Against(offensivePids).For(appAuthTarget, ignorePermissionChecks)
            .Send<ConversationReadError>();

    /// <summary>Acknowledges nobody: the service then tells who is still ignored.</summary>
    public Task<Result<IReadOnlyList<Pid>, ConversationReadError>> GetIgnoredUsers(
        Pid? appAuthTarget = null, bool ignorePermissionChecks = false) =>
        Request("acknowledgeUsers").With("offensiveCVIDs", "0").For(appAuthTarget, ignorePermissionChecks)
            .Send<IReadOnlyList<Pid>, ConversationReadError>(json =>
                [.. json.GetDictionaryOrDefault($"{appAuthTarget ?? Player}").Keys.Select(id => new Pid(id))]);

    /// <summary>
    /// Without a duration the key is left out, not sent as null or 0. Reasons must be withheld
    /// before Send, which reads them when a check has failed.
    /// </summary>
    public Task<Result<ConversationReadError>> SuspendUsers(
        Pid offensivePid, Pid appAuthTarget, long? durationSeconds = null) =>
        Request("suspendUsers").With("offensiveCVIDs", offensivePid.ToString()).ByApplicationFor(appAuthTarget)
            .WithAny("durationSeconds", durationSeconds).WithoutReasons().Send<ConversationReadError>();

    /// <summary>
    /// Ends a suspension early or an open-ended one alike: no duration is sent, only the offender
    /// and the acting player.
    /// </summary>
    public Task<Result<ConversationReadError>> ReinstateUsers(Pid offensivePid, Pid appAuthTarget) =>
        Request("reinstateUsers").With("offensiveCVIDs", offensivePid.ToString()).ByApplicationFor(appAuthTarget)
            .WithoutReasons().Send<ConversationReadError>();

    /// <summary>
    /// Names nobody but the target, so cvid is the only member of the body.
    /// </summary>
    public Task<Result<Dictionary<string, UserPreferences>, GetUserPreferencesError>> GetUserPreferences(
        Pid appAuthTarget) =>
        Request("getUserPreferences").ByApplicationFor(appAuthTarget).WithoutReasons()
            .Send<Dictionary<string, UserPreferences>, GetUserPreferencesError>(GetUserPreferencesFromJson);
}
