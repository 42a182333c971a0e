/*
 * Turns the JSON of the service's answers into the records of this namespace, and holds the small
 * JSON helpers that ConversationNotifierBase uses as well. The public methods each read one kind
 * of answer and share the private ones below for times, players and nested objects. Nothing is
 * kept between calls. Whether a bad entry is skipped, becomes null or throws a FormatException
 * differs from place to place, so look at the helper before using it for another field.
 */
namespace Corvane.Social.Conversations;

/// <summary>Reads the service's answers. What is missing takes a default; what has a wrong shape throws.</summary>
public static class ConversationReaders
{
    /// <summary>The player is the one for whom the unread messages are counted.</summary>
    public static Conversation? CreateConversationFromJson(JsonObject? dict, Pid? player)
    {
        // A null object is reported by the check and gives null, not an exception.
        if (!Preconditions.NotNull(dict, "dict")) return null;
        var subscribers = new Dictionary<Pid, DateTime>();
        foreach (var (subscriber, since) in Times(dict.GetDictionaryOrDefault("subscribers")))
            subscribers.Add(subscriber, since);
        var messages = DictToMessages(dict.GetDictionary("messages", null)) ?? [];

        long unread = 0;
        // Stays at -1 until a count of another reader is found, which keeps "no count" apart from
        // a count of 0.
        long mostOfOthers = -1;
        // For player a, {"a": 3, "b": 5, "c": 2} gives 3 unread and 5 as the most among the
        // others. Without a player every reader is one of the others, and unread stays 0.
        foreach (var (reader, value) in dict.GetDictionaryOrDefault("unread"))
        {
            // Entries that are null or not a whole number are passed over.
            if (value is null || !StringUtil.TryParseInvariant(StringUtil.ToStringInvariant(value), out long count))
                continue;
            if (reader == player?.ToString()) unread = count;
            else mostOfOthers = Math.Max(mostOfOthers, count);
        }
        // With no count for anybody else, the id of the last message read above takes its place,
        // or 0 when there are no messages.
        if (mostOfOthers < 0) mostOfOthers = messages.LastOrDefault()?.MessageId ?? 0;

        return new(dict.GetString("conversationID", null), (Snid)dict.GetInt("snid", 0), dict.GetString("gameID", null),
            subscribers, dict.GetPid("creator"), dict.GetTime("creationTime"), dict.GetTime("modifiedTime"),
            unread, mostOfOthers, messages)
        {
            Meta = dict.GetDictionaryOrDefault("meta"),
        };
    }

    /// <summary>
    /// An entry that is not an object keeps its key and gets null, so the caller can still see that
    /// the id was in the answer.
    /// </summary>
    public static Dictionary<string, Conversation?> CreateConversationsFromJson(JsonObject json, Pid? player) =>
        json.ToDictionary(
            entry => entry.Key,
            entry => entry.Value is JsonObject conversation ? CreateConversationFromJson(conversation, player) : null);

    public static List<Message>? DictToMessages(JsonObject? dict)
    {
        // Null means that the answer had no messages object; an empty object gives an empty list.
        if (dict is null) return null;
        // The ids are the keys of the object. A key that is not a whole number is skipped, but a
        // numeric key whose value is not an object throws. The list keeps the order in which the
        // object gives its entries.
        var messages = new List<Message>();
        foreach (var (key, value) in dict)
            if (StringUtil.TryParseInvariant(key, out long id)) messages.Add(JsonToMessage(id, AsObject(value), 0));
        return messages;
    }

    public static Message JsonToMessage(long messageId, JsonObject json, double creationTimeDefault)
    {
        // Case does not matter. When the parse fails, the out value is still MessageHidden, the
        // first member, so it must only be used together with isHidden.
        var isHidden = Enum.TryParse(json.GetObject("visibility", null) as string, true, out MessageVisibility why);
        return new(messageId, json.GetPid("cvid"), json.GetTime("creationTime", creationTimeDefault),
            json.GetString("text", null), json.GetDictionaryOrDefault("meta"), isHidden ? why : null,
            json.GetString("language", null), json.GetTranslations(skipsNull: false));
    }

    /// <summary>
    /// Takes the first message of the answer, or null when there is none.
    /// </summary>
    public static Message? CreateMessageFromJson(JsonObject json) =>
        DictToMessages(json.GetDictionary("messages", null))?.FirstOrDefault();

    public static SubscribedConversation CreateSubscribedConversationFromJson(object? element)
    {
        var json = AsObject(element);
        // A conversation without a last message still gets a Message, with id 0 and the
        // conversation's own modification time.
        var last = json.GetDictionaryOrDefault("lastMessage");
        return new(json.GetString("convId", null), json.GetTime("creationTime"), json.GetTime("modifiedTime"),
            json.GetInt("unreadMsgCount", -1),
            JsonToMessage(last.GetLong("messageID", 0), last, json.GetDouble("modifiedTime", 0)),
            json.GetDictionary("meta", null),
            json.GetListOrDefault<string>("subscribers").ConvertAll(id => new Pid(id)));
    }

    public static Dictionary<string, SubscribedConversation> CreateSubscribedConversationsFromJson(JsonObject json)
    {
        var summaries = new Dictionary<string, SubscribedConversation>();
        // Setting by index lets a later summary with the same id replace the earlier one, where
        // Add would throw. A missing id is filed under the empty text.
        foreach (var summary in json.GetList("info", []).Select(CreateSubscribedConversationFromJson))
            summaries[summary.ConversationId ?? ""] = summary;
        return summaries;
    }

    /// <summary>
    /// The id that the caller passes is used only when the answer does not name the conversation.
    /// </summary>
    public static InviteData CreateInviteDataFromJson(JsonObject json, string? conversationId) => new(
        GetPidSet(json, "invitedCVIDs"), GetPidSet(json, "failedInvites"), GetPidSet(json, "blockedByUsers"),
        GetPidSet(json, "blockedUsers"), GetPidSet(json, "existingInvites"), GetPidSet(json, "subscribedUsers"),
        json.GetString("conversationID", conversationId), json.GetTimeOrNow("timestamp"));

    public static CancelInviteData CreateCancelInviteDataFromJson(JsonObject json, string? conversationId) => new(
        GetPidSet(json, "cancelledInvites"), GetPidSet(json, "failedInvites"), GetPidSet(json, "unavailableInvites"),
        json.GetString("conversationID", conversationId), json.GetTimeOrNow("timestamp"));

    public static EditConversationData CreateEditConversationDataFromJson(JsonObject json)
    {
        // Lowering the case first lets "1:Many", as CreateParameters writes it, match "1:many".
        // Anything else, or nothing, is Unspecified.
        var audience = json.GetString("audience", "").ToLowerInvariant() switch
        {
            "1:1" => Audience.OneToOne,
            "1:n" or "1:many" => Audience.OneToMany,
            _ => Audience.Unspecified,
        };
        return new(json.GetString("conversationID", null), audience,
            json.GetTimeOrNow("creationTime"), json.GetTimeOrNow("modifiedTime"));
    }

    /// <summary>
    /// A null in this list throws in AsText, while GetPids drops nulls.
    /// </summary>
    public static ConversationRemoveUsersData ConversationRemoveUsersDataFromJson(JsonObject dict) => new(
        dict.GetString("conversationID", null),
        dict.GetList("removedCVIDs", []).ConvertAll(id => new Pid(AsText(id))));

    public static List<IncomingInvitation> CreateIncomingInvitationsFromJson(JsonObject dict) =>
        Invitations(dict, (id, sender, time) => new IncomingInvitation(id, sender, time));

    public static List<OutgoingInvitation> CreateOutgoingInvitationsFromJson(JsonObject dict) =>
        Invitations(dict, (id, receiver, time) => new OutgoingInvitation(id, receiver, time));

    public static Dictionary<string, UserPreferences> GetUserPreferencesFromJson(JsonObject json) =>
        ReadObjects(json, preferences => new UserPreferences(
            GetUserPreferencesProperty(preferences, "ignoredUsers"),
            GetUserPreferencesProperty(preferences, "ignoredBy"),
            GetUserPreferencesProperty(preferences, "suspensions"), GetUserPreferencesProperty(preferences, "bans"),
            preferences.GetTimeOrNow("modifiedTime")));

    public static Dictionary<string, TimeRange>? GetUserPreferencesProperty(JsonObject preferences, string name)
    {
        // A missing list gives null, an empty one an empty dictionary.
        if (preferences.GetDictionary(name, null) is not { } ranges) return null;
        return ReadObjects(ranges, range => new TimeRange(Bound(range, "beginTime"), Bound(range, "endTime")));

        // A bound that is missing or 0 becomes null, so that it is not mistaken for a real date.
        static DateTime? Bound(JsonObject range, string key) =>
            range.GetDouble(key, 0) == 0 ? null : range.GetTime(key);
    }

    public static HashSet<Pid> GetPidSet(JsonObject json, string key) => [.. json.GetPids(key)];

    /// <summary>
    /// OfType drops nulls before AsText could throw on them. Repeated ids are kept here and merged
    /// only by GetPidSet.
    /// </summary>
    internal static IEnumerable<Pid> GetPids(this JsonObject? json, string key) =>
        json.GetList(key, []).OfType<object>().Select(id => new Pid(AsText(id)));

    internal static DateTime GetTimeOrNow(this JsonObject? json, string key) =>
        json.GetTime(key, TimeUtil.CurrentTimestampDouble());

    /// <summary>
    /// {"de": "Hallo", "fr": null} gives one entry when nulls are skipped and throws when they are
    /// not. A missing or empty object gives null.
    /// </summary>
    internal static Dictionary<string, string>? GetTranslations(this JsonObject? json, bool skipsNull) =>
        json.GetDictionary("translations", null) is { Count: > 0 } texts
            ? texts.Where(text => !skipsNull || text.Value is not null)
                .ToDictionary(text => text.Key, text => AsText(text.Value))
            : null;

    static DateTime GetTime(this JsonObject? json, string key, double otherwise = 0) =>
        TimeUtil.TimestampToDateTime(json.GetDouble(key, otherwise));

    /// <summary>
    /// A missing or empty id gives default(Pid), not a Pid made of an empty text.
    /// </summary>
    static Pid GetPid(this JsonObject? json, string key) =>
        json.GetString(key, "") is { Length: > 0 } id ? new(id) : default;

    /// <summary>
    /// Flattens two levels, conversation id and then player, into one list: {"c1": {"p": 1, "q":
    /// 2}, "c2": {"p": 3}} gives three invitations. Whether the player is the sender or the
    /// receiver is up to the make function.
    /// </summary>
    static List<T> Invitations<T>(JsonObject dict, Func<string, Pid, DateTime, T> make) =>
    [
        .. from conversation in ReadObjects(dict.GetDictionaryOrDefault("pendingInvites"), Times)
           from invitation in conversation.Value
           select make(conversation.Key, invitation.Player, invitation.Time),
    ];

    static List<(Pid Player, DateTime Time)> Times(JsonObject byPlayer)
    {
        var times = new List<(Pid, DateTime)>();
        byPlayer.SafeForEach<double>((id, seconds) => times.Add((new(id), TimeUtil.TimestampToDateTime(seconds))));
        return times;
    }

    /// <summary>
    /// Entries that are not objects are dropped first, so AsObject does not throw here.
    /// </summary>
    static Dictionary<string, T> ReadObjects<T>(JsonObject json, Func<JsonObject, T> read) => json
        .Where(entry => entry.Value is JsonObject)
        .ToDictionary(entry => entry.Key, entry => read(AsObject(entry.Value)));

    static JsonObject AsObject(object? value) =>
        value as JsonObject ?? throw new FormatException("An object is missing.");

    /// <summary>
    /// Numbers are accepted as well as texts and are written without regard to the local culture;
    /// only null throws.
    /// </summary>
    static string AsText(object? value) =>
        StringUtil.ToStringInvariant(value ?? throw new FormatException("A text is missing."));
}
