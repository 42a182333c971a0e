/*
 * Names what can go wrong with each kind of conversation request, and the text by which the
 * service's report is recognised. The rows pair an error with that text; Of picks the rows of one
 * enum into Table and finds the three values common to the enums, so generic code can use them
 * without knowing which enum it has. Each enum has its own numbering: PreconditionFailure is -4 in
 * CreateConversationError but -5 in InviteError, so numbers must not be carried from one to
 * another.
 */
namespace Corvane.Social.Conversations;

/// <summary>
/// Zero is no member here or in the enums below, so a default value names no error.
/// </summary>
public enum CreateConversationError
{
    Unknown = -1,
    InternalError = -2,
    ConversationAlreadyExists = -3,
    PreconditionFailure = -4,
}

/// <summary>
/// No row covers a missing conversation, so that report matches nothing in this kind's Table.
/// </summary>
public enum JoinConversationError
{
    Unknown = -1,
    InternalError = -2,
    ReadAccessDenied = -3,
    UserIgnored = -4,
    PreconditionFailure = -5,
}

public enum ConversationReadError
{
    Unknown = -1,
    InternalError = -2,
    ReadAccessDenied = -3,
    ConversationDoesNotExist = -4,
    PreconditionFailure = -5,
}

public enum ConversationRemoveError
{
    Unknown = -1,
    InternalError = -2,
    AccessDenied = -3,
    ConversationDoesNotExist = -4,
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

public enum InviteError
{
    Unknown = -1,
    InternalError = -2,
    InviteAccessDenied = -3,
    ConversationDoesNotExist = -4,
    PreconditionFailure = -5,
}

/// <summary>
/// NoInvite needs the message as well as the category; other bad input matches no row of this kind.
/// </summary>
public enum RespondToInviteError
{
    Unknown = -1,
    InternalError = -2,
    NoInvite = -3,
    PreconditionFailure = -4,
}

public enum UserLanguageError
{
    Unknown = -1,
    InternalError = -2,
    BadInput = -3,
    PreconditionFailure = -4,
}

/// <summary>
/// From here on the enums have no rows: their Table is empty, and only the three common values
/// remain.
/// </summary>
public enum SubscribedConversationsError { Unknown = -1, InternalError = -2, PreconditionFailure = -3 }
public enum GetUserPreferencesError { Unknown = -1, InternalError = -2, PreconditionFailure = -3 }
public enum CancelInviteError { Unknown = -1, InternalError = -2, PreconditionFailure = -3 }
public enum PendingInvitesError { Unknown = -1, InternalError = -2, PreconditionFailure = -3 }
public enum SupportedLanguagesError { Unknown = -1, InternalError = -2, PreconditionFailure = -3 }
public enum TranslationStatusError { Unknown = -1, InternalError = -2, PreconditionFailure = -3 }

/// <summary>
/// The service tells an error by "category|message". Of the rows that occur in that, the first counts.
/// </summary>
static class ConversationErrors
{
    const string exists = "conversation.error.objectExists";
    const string missing = "conversation.error.objectDoesNotExist";
    const string denied = "conversation.error.accessDenied";
    /// <summary>
    /// Stops just before the name of the right, so that adding 'read' or 'write' tells two errors
    /// of one category apart.
    /// </summary>
    const string lacksRight = denied + "|Access Denied. The actor cvid does not have the ";
    const string badInput = "conversation.error.badInput";

    static readonly (Enum Error, string Report)[] rows =
    [
        (CreateConversationError.ConversationAlreadyExists, exists),
        (ConversationReadError.ConversationDoesNotExist, missing),
        (ConversationReadError.ReadAccessDenied, denied),
        (ConversationRemoveError.ConversationDoesNotExist, missing),
        (ConversationRemoveError.AccessDenied, denied),
        (JoinConversationError.ReadAccessDenied, denied),
        (JoinConversationError.UserIgnored, "conversation.error.userIgnored"),
        (ConversationMessageError.ConversationDoesNotExist, missing + "|The Conversation"),
        (ConversationMessageError.MessageDoesNotExist, missing + "|The Message"),
        (ConversationMessageError.ReadAccessDenied, lacksRight + "'read' permission."),
        (ConversationMessageError.WriteAccessDenied, lacksRight + "'write' permission."),
        (InviteError.InviteAccessDenied, denied),
        (InviteError.ConversationDoesNotExist, missing),
        (RespondToInviteError.NoInvite, badInput + "|no pending invite available"),
        (UserLanguageError.BadInput, badInput),
    ];

    /// <summary>The rows of one kind of error, and the three values that every kind has.</summary>
    public static class Of<TError> where TError : struct, Enum
    {
        /// <summary>
        /// Made once for each TError; for InviteError it holds two entries. The same text may serve
        /// several kinds, but twice within one kind makes ToDictionary throw, and Of then stays
        /// unusable for that kind.
        /// </summary>
        public static readonly Dictionary<string, TError> Table =
            rows.Where(row => row.Error is TError).ToDictionary(row => row.Report, row => (TError)row.Error);

        /// <summary>
        /// Here nameof takes the field's own name, so these three fields must be called exactly as
        /// the enum members. An enum without one of them makes Parse throw.
        /// </summary>
        public static readonly TError Unknown = Enum.Parse<TError>(nameof(Unknown));
        public static readonly TError InternalError = Enum.Parse<TError>(nameof(InternalError));
        public static readonly TError PreconditionFailure = Enum.Parse<TError>(nameof(PreconditionFailure));
    }
}
