/*
 * Answers two requests about conversations, join and message, and refuses other operations with
 * 404. Both read the JSON body first, then load the row, check the caller against the game or the
 * stored participants, and store it again within one call.Change. What is stored is who takes
 * part, the times and a running message number; the text of a message is never written. Publishing
 * and answering come after the change, from the conversation that Store returns, so a refused or
 * failed change tells nobody anything.
 */
namespace Pictaro.Backend.Talk;

/// <summary>
/// Conversations carry signals between the players of a game: a message goes to whoever of them is connected and is not kept.
/// </summary>
sealed class Conversations(ServerContext server)
{
    /// <summary>
    /// In seconds, 2,592,000 of them; Store adds it to the clock's time.
    /// </summary>
    const long DefaultLifetime = 30 * 24 * 60 * 60;
    /// <summary>
    /// Bounds the ids taken from one join request, counted before duplicates fall away.
    /// </summary>
    const int MostSubscribers = 100;
    /// <summary>
    /// Counts the characters of the text and of the raw JSON of meta together.
    /// </summary>
    const int LongestMessage = 16 * 1024;

    /// <summary>
    /// Copies made by "with" share the same Subscribers dictionary, so adding to it changes them
    /// all. LastMessage is 0 until the first message.
    /// </summary>
    sealed record Conversation(string Id, long Creator, Dictionary<long, long> Subscribers, long Created, long Modified, long Lifetime, long LastMessage)
    {
        /// <summary>
        /// The creator is asked for separately because Join does not add him to Subscribers by
        /// itself.
        /// </summary>
        public bool Has(long player) => player == Creator || Subscribers.ContainsKey(player);
    }

    public void Map(Routes routes)
    {
        routes.Post("/conversation/join", Join);
        routes.Post("/conversation/message", Message);
        routes.Post("/conversation/{operation}", _ => throw NotThere());
    }

    static Refusal NotThere() => new(404, "conversation.error.objectDoesNotExist", "The Conversation does not exist.");

    static Refusal Denied(string right) =>
        new(403, "conversation.error.accessDenied", $"Access Denied. The actor cvid does not have the '{right}' permission.");

    async Task Join(Call call)
    {
        var caller = call.Caller.Player;
        var json = await call.Json();
        var id = Id(json);
        if (!MayOpen(id, caller))
            throw Denied("read");
        // What is not a number becomes 0 and is dropped along with the negative ids.
        var invited = json.Items("subscribers").Select(player => player.AsNumber() ?? 0).Where(player => player > 0).Take(MostSubscribers).ToList();
        // A ttl that is missing, zero or negative gives the default. The result also replaces the
        // lifetime of an existing conversation: one stored with 3600 gets 2,592,000 from a join
        // without ttl.
        var lifetime = json.Number("ttl") is > 0 and var asked ? asked : DefaultLifetime;
        var joined = await call.Change(db =>
        {
            var now = server.Clock.Now;
            // The caller becomes the creator of a new conversation and so passes the check below,
            // unless the id names a game in which he does not play. Nothing is written before
            // Store.
            var conversation = Load(db, id) ?? new Conversation(id, caller, [], now, now, lifetime, 0);
            if (!MayTakePart(db, conversation, caller))
                throw Denied("read");
            // TryAdd keeps the time at which somebody first joined.
            foreach (var player in invited)
                conversation.Subscribers.TryAdd(player, now);
            return Store(db, conversation with { Lifetime = lifetime });
        });
        await call.Answer(ToJson(joined));
    }

    /// <summary>
    /// A conversation by which one player tells another of a block is named after both, so anybody could guess it: only the first
    /// of the two may open it.
    /// </summary>
    static bool MayOpen(string id, long caller)
    {
        // "12_block_34" has three parts, so only player 12 passes; an id of another shape passes
        // here and is left to MayTakePart.
        var parts = id.Split('_');
        return parts.Length != 3 || parts[1] is not ("block" or "unBlock") || parts[0] == caller.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>A conversation named after a game is its players', whoever opened it. When the game is gone they may still say so.</summary>
    bool MayTakePart(Connection db, Conversation conversation, long player) =>
        server.Records.FindGame(db, conversation.Id)?.Has(player) ?? conversation.Has(player);

    async Task Message(Call call)
    {
        var caller = call.Caller.Player;
        var json = await call.Json();
        var id = Id(json);
        var text = json.Text("text") ?? "";
        // Kept as text and parsed anew for each use, since a JsonNode can have only one parent.
        var meta = json.Member("meta")?.GetRawText() ?? "{}";
        if (text.Length + meta.Length > LongestMessage)
            throw new Refusal(400, "conversation.error.badInput", "The message is too long.");
        var conversation = await call.Change(db =>
        {
            // A message never opens a conversation; it must have been joined before and not have
            // expired.
            var found = Load(db, id) ?? throw NotThere();
            if (!MayTakePart(db, found, caller))
                throw Denied("write");
            return Store(db, found with { LastMessage = found.LastMessage + 1 });
        });

        // The creator may be missing from the subscribers or be among them, hence Append and then
        // Distinct. The sender gets his copy as the answer instead.
        foreach (var player in conversation.Subscribers.Keys.Append(conversation.Creator).Distinct().Where(player => player != caller))
            server.Realtime.Publish(player, "conversation", new JsonObject
            {
                ["type"] = "message",
                ["conversationID"] = id,
                ["actor"] = caller.ToString(CultureInfo.InvariantCulture),
                ["messageID"] = conversation.LastMessage,
                ["timestamp"] = conversation.Modified,
                ["text"] = text,
                ["meta"] = JsonNode.Parse(meta),
            });
        var message = new JsonObject
        {
            ["cvid"] = caller.ToString(CultureInfo.InvariantCulture),
            ["creationTime"] = conversation.Modified,
            ["text"] = text,
            ["meta"] = JsonNode.Parse(meta),
        };
        await call.Answer(new JsonObject
        {
            ["messages"] = new JsonObject { [conversation.LastMessage.ToString(CultureInfo.InvariantCulture)] = message },
        });
    }

    static string Id(JsonElement json) =>
        json.Text("id") is { Length: > 0 and <= 200 } id ? id : throw new Refusal(400, "conversation.error.badInput", "No conversation is named.");

    /// <summary>
    /// A row whose time has come, expires equal to now included, counts as missing. Join then
    /// starts anew with the caller as creator, and Store replaces the old row.
    /// </summary>
    Conversation? Load(Connection db, string id) =>
        db.First("SELECT creator, subscribers, created, modified, lifetime, last_message FROM conversations WHERE id = $1 AND expires > $2",
            row => new Conversation(id, row.GetInt64(0), JsonSerializer.Deserialize<Dictionary<long, long>>(row.GetString(1))!,
                row.GetInt64(2), row.GetInt64(3), row.GetInt64(4), row.GetInt64(5)), id, server.Clock.Now);

    /// <summary>Every use makes a conversation last anew, so a game that is played never falls silent.</summary>
    Conversation Store(Connection db, Conversation conversation)
    {
        var now = server.Clock.Now;
        // The values go by position, so their order must match the table's columns. The sixth is
        // the expiry: a lifetime of 3600 stored at 1000 gives 4600.
        db.Run("INSERT OR REPLACE INTO conversations VALUES ($1, $2, $3, $4, $5, $6, $7, $8)", conversation.Id, conversation.Creator,
            JsonSerializer.Serialize(conversation.Subscribers), conversation.Created, now, now + conversation.Lifetime,
            conversation.Lifetime, conversation.LastMessage);
        // Hands back the time just stored, which Message uses as the timestamp.
        return conversation with { Modified = now };
    }

    static JsonObject ToJson(Conversation conversation)
    {
        var subscribers = new JsonObject();
        foreach (var (player, since) in conversation.Subscribers)
            subscribers[player.ToString(CultureInfo.InvariantCulture)] = since;
        // Player ids go out as strings, times as numbers. Meta and messages are empty because
        // neither is stored.
        return new JsonObject
        {
            ["conversationID"] = conversation.Id,
            ["creator"] = conversation.Creator.ToString(CultureInfo.InvariantCulture),
            ["creationTime"] = conversation.Created,
            ["modifiedTime"] = conversation.Modified,
            ["subscribers"] = subscribers,
            ["meta"] = new JsonObject(),
            ["messages"] = new JsonObject(),
        };
    }
}
