/*
 * Gathers the options of the longer requests and writes them into a ConversationRequest. Callers
 * fill an object through its constructor and init properties, and Write then runs one chain of
 * calls that adds the fields and checks. Values pass through Wire first, which turns empty texts,
 * lists and objects into null so that WithAny leaves the field out. A default therefore often
 * means that the service is told nothing, but the access type, lifetime and paging are written
 * even when nobody has set them.
 */
namespace Corvane.Social.Conversations;

/// <summary>What one of the longer requests is made of. Each kind checks and writes itself.</summary>
public abstract class ConversationParameters
{
    /// <summary>
    /// Goes out in seconds: 30 days are written as a "ttl" of 2592000.
    /// </summary>
    private protected static readonly TimeSpan usualLife = TimeSpan.FromDays(30);

    /// <summary>The player for whom the application speaks. A player who speaks for himself names nobody.</summary>
    public Pid? AppAuthTarget { get; init; }
    public bool IgnorePermissionChecks { get; init; }

    internal abstract ConversationRequest Write(ConversationRequest request);
}

public sealed class CreateParameters : ConversationParameters
{
    /// <summary>Without one the service picks it.</summary>
    public string? ConversationId { get; init; }
    public JsonObject? MetaData { get; init; }
    public AccessType AccessType { get; init; }
    public TimeSpan TimeToLive { get; init; } = usualLife;
    /// <summary>
    /// Unspecified is written as null, so the field is left out. OneToMany goes out as "1:Many",
    /// which ConversationReaders also accepts when it reads an answer.
    /// </summary>
    public Audience Audience { get; init; }
    /// <summary>
    /// An empty list is the same as null here: the field is left out.
    /// </summary>
    public IReadOnlyList<Pid>? Subscribers { get; init; }
    public IReadOnlyDictionary<Pid, Permission>? Permissions { get; init; }

    internal override ConversationRequest Write(ConversationRequest request) => request
        .WithAny("id", Wire.Text(ConversationId))
        .WithAny("meta", MetaData)
        .With("accessType", Wire.Name(AccessType))
        .With("ttl", TimeToLive.TotalSeconds)
        .WithAny("audience", Audience switch { Audience.OneToOne => "1:1", Audience.OneToMany => "1:Many", _ => null })
        .WithAny("subscribers", Wire.Ids(Subscribers))
        .WithAny("permissions", Wire.Object(Permissions?.Select(WriteRights) ?? []))
        .For(AppAuthTarget, IgnorePermissionChecks);

    /// <summary>
    /// Read | Write for player p becomes "p": {"read": true, "write": true}. A player with no
    /// rights gives null and is dropped by Wire.Object; when no player is left, the whole
    /// "permissions" field goes too.
    /// </summary>
    static (string, object?) WriteRights(KeyValuePair<Pid, Permission> player) =>
        (player.Key.ToString(), Wire.Names(player.Value)?.ToDictionary(right => (string)right!, _ => (object?)true));
}

/// <summary>A conversation that does not exist is created.</summary>
public sealed class JoinParameters(string conversationId) : ConversationParameters
{
    public string ConversationId => conversationId;
    public JsonObject? MetaData { get; init; }
    public AccessType AccessType { get; init; }
    public TimeSpan TimeToLive { get; init; } = usualLife;
    public IReadOnlyList<Pid>? Subscribers { get; init; }
    /// <summary>
    /// With no flag set, "attrs" is left out of the filters. When the ids and the range are missing
    /// as well, "filters" itself is left out.
    /// </summary>
    public JoinFilter JoinAttributes { get; init; }
    public IReadOnlyList<Pid>? FilterPids { get; init; }
    /// <summary>
    /// A range without bounds or limit still counts as given: ToJson makes an empty object, which
    /// is not null, so "range" is kept.
    /// </summary>
    public Range? FilterRange { get; init; }
    public string? RetentionPolicy { get; init; }

    internal override ConversationRequest Write(ConversationRequest request) => request
        .About(ConversationId, "parameters.conversationId")
        .WithAny("meta", MetaData)
        .With("accessType", Wire.Name(AccessType))
        .With("ttl", TimeToLive.TotalSeconds)
        .WithAny("subscribers", Wire.Ids(Subscribers))
        .WithAny("filters", Wire.Object(
            ("attrs", Wire.Names(JoinAttributes)), ("cvids", Wire.Ids(FilterPids)), ("range", FilterRange?.ToJson())))
        .For(AppAuthTarget)
        .WithAny("retentionPolicy", Wire.Text(RetentionPolicy))
        .Unchecked(IgnorePermissionChecks);
}

public sealed class GetParameters(string? conversationId) : ConversationParameters
{
    public string? ConversationId => conversationId;
    public ConversationFilter FilterAttributes { get; init; }
    public IReadOnlyList<Pid>? FilterPids { get; init; }
    public Range? FilterRange { get; init; }

    internal override ConversationRequest Write(ConversationRequest request) => Write(request, ConversationId);

    /// <summary>
    /// Lets a caller put something other than ConversationId under "ids" while the target, filters
    /// and flag are written in the same way.
    /// </summary>
    internal ConversationRequest Write(ConversationRequest request, object? ids) => request
        .With("ids", ids)
        .For(AppAuthTarget)
        .WithAny("filters", Wire.Object(
            ("cvids", Wire.Ids(FilterPids)), ("range", FilterRange?.ToJson()), ("attrs", Wire.Names(FilterAttributes))))
        .Unchecked(IgnorePermissionChecks);
}

public sealed class GetSubscribedConversationsParameters : ConversationParameters
{
    public SubscribersFilter FilterAttributes { get; init; }
    /// <summary>
    /// Page number and size are plain numbers and never null, so both are sent even at 0, and
    /// "filters" is never empty.
    /// </summary>
    public int PageNumber { get; init; }
    public int PageSize { get; init; } = 10;

    internal override ConversationRequest Write(ConversationRequest request) => request
        .With("filters", Wire.Object(
            ("attrs", Wire.Names(FilterAttributes)), ("pageNumber", PageNumber), ("pageSize", PageSize),
            ("size", ConversationService.GET_SUBSCRIBER_MAX_COUNT)))
        .For(AppAuthTarget, IgnorePermissionChecks);
}

/// <summary>Two are equal when they put the same metadata, in the same order, into the same conversation.</summary>
public abstract class MetaParameters(string conversationId) : ConversationParameters
{
    public string ConversationId => conversationId;
    public JsonObject? MetaData { get; init; }

    /// <summary>
    /// The exact type must match, so a message never equals an edit of metadata. The options of the
    /// heirs and of the base take no part.
    /// </summary>
    public override bool Equals(object? obj) =>
        obj is MetaParameters other && other.GetType() == GetType() && other.ConversationId == ConversationId
        && CollectionsUtil.SequenceEqual(MetaData, other.MetaData);

    /// <summary>
    /// Built from the id alone. Equal objects have equal ids, so this agrees with Equals, and later
    /// changes inside the metadata do not move the object within a hash table.
    /// </summary>
    public override int GetHashCode() => ConversationId?.GetHashCode() ?? 0;
}

public sealed class MessageParameters(string conversationId, string? text, string? profanityFilterLanguage)
    : MetaParameters(conversationId)
{
    /// <summary>
    /// The codes that may be sent. The comparison minds case, so "EN" is not found.
    /// </summary>
    static readonly HashSet<string?> profanityFilterLanguages =
    [
        "ar", "da", "de", "en", "es", "fr", "id", "it", "ja", "ko", "ms", "nl", "no", "pl", "pt", "ru", "sv", "th",
        "tr", "zh", "all",
    ];

    public string? Text => text;
    public string? ProfanityFilterLanguage => profanityFilterLanguage;
    public bool IgnoreSuspendedChecks { get; init; }

    /// <summary>
    /// Both written forms of Chinese share one filter: "zh-chs" becomes "zh", which is in the set
    /// above.
    /// </summary>
    string? FilterCode => ProfanityFilterLanguage is "zh-chs" or "zh-cht" ? "zh" : ProfanityFilterLanguage;

    /// <summary>
    /// A language outside the set is not an error: "xx" is written as null and the field is left
    /// out. The message itself still goes into the request.
    /// </summary>
    internal override ConversationRequest Write(ConversationRequest request) => request
        .Showing(ConversationFilter.Messages)
        .About(ConversationId, "parameters")
        .WithAny("text", Text)
        .WithAny("profanityFilterLocales", profanityFilterLanguages.Contains(FilterCode) ? FilterCode : null)
        .WithAny("meta", MetaData)
        .For(AppAuthTarget, IgnorePermissionChecks)
        .WithFlag("ignoreSuspendedChecks", IgnoreSuspendedChecks);
}

public sealed class EditMetaParameters(string conversationId) : MetaParameters(conversationId)
{
    internal override ConversationRequest Write(ConversationRequest request) => request
        .About(ConversationId, "parameters.ConversationId")
        .With("meta", MetaData)
        .For(AppAuthTarget, IgnorePermissionChecks);
}

public sealed class ReportMessageParameters(string conversationId, long messageId) : ConversationParameters
{
    public string ConversationId => conversationId;
    public long MessageId => messageId;
    /// <summary>
    /// At least one must be set, or the check in Write fails. Nudity | Spam is sent as the bit
    /// numbers 1 and 5.
    /// </summary>
    public ReportCategoryCode CategoryCodes { get; init; }
    public string? Reason { get; init; }

    /// <summary>
    /// A failed check does not cut the chain short by itself: unless something throws, the later
    /// steps still run and their arguments are still worked out. Whatever is added here must
    /// therefore bear a null id.
    /// </summary>
    internal override ConversationRequest Write(ConversationRequest request) => request
        .Check(Preconditions.NotNull(ConversationId, "conversationId"))
        .With("id", ConversationId)
        .AboutMessage(MessageId)
        .Check(Preconditions.True(CategoryCodes != 0, "CategoryCodes must be set."))
        .WithAny("categoryCodes", Wire.Bits(CategoryCodes))
        .WithAny("reason", Wire.Text(Reason))
        .For(AppAuthTarget, IgnorePermissionChecks);
}

public sealed class ReportUsersParameters(string conversationId) : ConversationParameters
{
    public string ConversationId => conversationId;
    public IReadOnlyList<Pid>? OffensivePids { get; init; }
    /// <summary>
    /// With none set, Wire.Bits gives null and "categoryCodes" is left out.
    /// </summary>
    public ReportCategoryCode CategoryCodes { get; init; }
    public string? Reason { get; init; }

    internal override ConversationRequest Write(ConversationRequest request) => request
        .Check(Preconditions.NotNull(ConversationId, "conversationId"))
        .With("id", ConversationId)
        .Against(OffensivePids)
        .WithAny("categoryCodes", Wire.Bits(CategoryCodes))
        .WithAny("reason", Wire.Text(Reason))
        .For(AppAuthTarget, IgnorePermissionChecks);
}
