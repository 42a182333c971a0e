/*
 * Opens, joins, leaves, edits, deletes and lists conversations for the player in caller, as the
 * request in json asks. Most methods here get a conversation by Open with the right they need,
 * change the object, hand it to Tables.Store, tell others by Tell and answer with Show. Create and
 * Join both come to Begin where there is none yet, and Join, Subscribe and an accepted invitation
 * end in Enter. Refusals are thrown before anything is stored.
 */
namespace Pictaro.Backend.Talk;

sealed partial class ChatCall
{
    const long UsualLifetime = 30 * 24 * 60 * 60;
    const int LargestPage = 50;

    /// <summary>
    /// Without filters this is an element of the kind Undefined. Number, Items and Member are
    /// called on it all the same, so they have to bear that.
    /// </summary>
    JsonElement Filters => json.Member("filters") ?? default;

    /// <summary>
    /// In seconds. A ttl that is missing, zero or negative gives the usual 30 days, which are
    /// 2592000.
    /// </summary>
    long Lifetime => json.Number("ttl") is > 0 and var asked ? asked : UsualLifetime;

    JsonObject Create()
    {
        var id = json.Text("id") is null ? Guid.NewGuid().ToString("N") : Id;
        // Asked before the search, so that a stranger gets the same denial whether or not the
        // conversation exists; the 409 below would give it away. With the id 5_block_7 player 5
        // passes and all others are denied.
        if (IsAnothersBlock(id))
            throw Denied("read");
        return Tables.Find(id) is null
            ? Begin(id)
            : throw new Refusal(409, "conversation.error.objectExists", "The Conversation exists already.");
    }

    JsonObject Join()
    {
        if (Tables.Find(Id) is null)
            return Begin(Id);
        var conversation = Open("read");
        // Joining can lengthen the lifetime but not shorten it: one of 30 days stays so when a day
        // is asked for.
        conversation.Lifetime = Math.Max(conversation.Lifetime, Lifetime);
        // Without this right the subscribers named in the request are passed over, and the caller
        // still joins.
        if (May(conversation, "grant"))
            AddSubscribers(conversation);
        return Enter(conversation);
    }

    JsonObject Subscribe() => Enter(Open("read"));

    JsonObject Begin(string id)
    {
        var conversation = new Conversation
        {
            Id = id,
            Creator = caller,
            Created = now,
            Access = json.Text("accessType") is "public" or "moderated" ? json.Text("accessType")! : "private",
            Audience = json.Text("audience"),
            Lifetime = Lifetime,
            Meta = Meta,
            Subscribers = { [caller] = now },
        };
        // Join comes here without having asked about the block. The right to read is tested on the
        // new object, before the row that may lie under this id is deleted.
        if (IsAnothersBlock(id) || !May(conversation, "read"))
            throw Denied("read");
        AddSubscribers(conversation);
        // Keys that are not numbers are skipped, and a right counts when its flag is true: {"7":
        // {"read": true, "write": false}} gives player 7 just "read". A player with no true flag
        // gets an empty list.
        if (json.Member("permissions") is { ValueKind: JsonValueKind.Object } permissions)
            foreach (var player in permissions.EnumerateObject())
                if (long.TryParse(player.Name, out var holder))
                    conversation.Rights[holder] = Array.FindAll(["read", "write", "delete", "grant", "revoke"],
                        right => player.Value.Flag(right) == true);
        Tables.Delete(id); // one that has run out may still lie there
        Tables.Store(conversation);
        Tell(conversation, "create");
        return Show(conversation);
    }

    /// <summary>
    /// A conversation by which one player tells another of a block is named after both, so anybody could guess it:
    /// only the first of the two may open it, and nobody else learns whether it is there.
    /// </summary>
    bool IsAnothersBlock(string id) => id.Split('_') is [var first, "block" or "unBlock", _] && first != $"{caller}";

    /// <summary>
    /// Players who are subscribed keep their time, and blocked ones are left out silently. One who
    /// ignores the caller makes the whole request fail; as the callers store afterwards, those
    /// added before him are not saved either.
    /// </summary>
    void AddSubscribers(Conversation conversation)
    {
        foreach (var player in Players("subscribers").Except(conversation.Subscribers.Keys)
            .Except(conversation.Blocked).ToList())
        {
            if (Tables.Ignores(player, caller))
                throw new Refusal(403, "conversation.error.userIgnored", "One of the players ignores the caller.");
            conversation.Subscribers[player] = now;
        }
    }

    /// <summary>
    /// Uses up the caller's invitation, if there is one. Whoever is subscribed already keeps his
    /// first time, and his coming is not told again. It is stored in either case, since the
    /// invitation may have gone.
    /// </summary>
    JsonObject Enter(Conversation conversation)
    {
        conversation.Invitations.Remove(caller);
        if (conversation.Subscribers.TryAdd(caller, now))
            Tell(conversation, "joinConversation");
        Tables.Store(conversation);
        return Show(conversation);
    }

    JsonObject Unsubscribe()
    {
        var conversation = Open("read");
        if (conversation.Remove(caller))
            Tell(conversation, "leaveConversation");
        Tables.Store(conversation);
        return Show(conversation);
    }

    JsonObject EditMeta()
    {
        var conversation = Open("write");
        conversation.Meta = Meta;
        Tables.Store(conversation);
        Tell(conversation, "editConversation", new() { ["meta"] = Meta });
        return Show(conversation);
    }

    JsonObject Remove()
    {
        var conversation = Open("delete");
        Tables.Delete(conversation.Id);
        // The row is gone, but the object still holds what Tell needs.
        Tell(conversation, "delete");
        return [];
    }

    /// <summary>One conversation for one id; for a list of ids each under its id.</summary>
    JsonObject Get() => json.Text("ids") is { } one
        ? Show(Open("read", one))
        : Keyed(json.Items("ids").Select(id => id.AsText() ?? "").Distinct().Take(LargestPage),
            id => id, id => Show(Open("read", id)));

    JsonObject ListSubscribed()
    {
        var size = (int)Math.Clamp(Filters.Number("pageSize") ?? 10, 0, LargestPage);
        // The bound keeps page * size within an int: 42949672 * 50 is 2147483600. Pages count from
        // 0, so page 2 of size 10 skips 20 conversations.
        var page = (int)Math.Clamp(Filters.Number("pageNumber") ?? 0, 0, int.MaxValue / LargestPage);
        // Naming can also bring conversations to which the caller is merely invited, as
        // ListInvitations relies on, so subscription is tested here. The query is lazy, and
        // Summarise runs for the chosen page alone.
        var subscribed = Tables.Naming(caller)
            .Where(conversation => conversation.Subscribers.ContainsKey(caller) && May(conversation, "read"));
        return new() { ["info"] = new JsonArray([.. subscribed.Skip(page * size).Take(size).Select(Summarise)]) };
    }

    JsonObject Summarise(Conversation conversation) => new()
    {
        ["convId"] = conversation.Id,
        ["creationTime"] = conversation.Created,
        ["modifiedTime"] = conversation.Modified,
        ["subscribers"] = Ids(conversation.Subscribers.Keys),
        ["meta"] = conversation.Meta?.DeepClone(),
        ["unreadMsgCount"] = Tables.CountUnread(conversation, caller),
        ["lastMessage"] = Tables.Messages(conversation.Id) is [.., var last] ? Show(conversation, last) : null,
    };

    /// <summary>Messages, and how many are unread, only for whoever asks for them.</summary>
    JsonObject Show(Conversation conversation)
    {
        var wanted = Filters.Items("attrs").Select(attribute => attribute.AsText()).ToList();
        // A JsonNode can have just one parent, so meta is cloned and the conversation keeps its
        // own.
        var shown = new JsonObject
        {
            ["conversationID"] = conversation.Id,
            ["creator"] = $"{conversation.Creator}",
            ["creationTime"] = conversation.Created,
            ["modifiedTime"] = conversation.Modified,
            ["audience"] = conversation.Audience,
            ["subscribers"] = Keyed(conversation.Subscribers, player => player.Key, player => player.Value),
            ["meta"] = conversation.Meta?.DeepClone(),
        };
        if (wanted.Contains("messages"))
            shown["messages"] = Keyed(
                Filtered(conversation), message => message.Number, message => Show(conversation, message));
        if (wanted.Contains("unread"))
            shown["unread"] = Keyed(
                conversation.Subscribers.Keys, id => id, id => Tables.CountUnread(conversation, id));
        return shown;
    }
}
