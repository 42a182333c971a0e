namespace Pictaro.Backend.Talk;

/// <summary>
/// One request to the chat service. The caller always acts for himself and with his own rights: nobody signs in here
/// as the application, which alone could act for another or skip a check.
/// </summary>
sealed partial class ChatCall(ServerContext server, Connection db, long caller, JsonElement json)
{
    const int LargestRequest = 4 * 1024;
    const int MostPlayers = 100;

    /// <summary>They change nothing, and are answered beside those who do.</summary>
    static readonly Dictionary<string, Func<ChatCall, JsonNode>> Questions = new()
    {
        ["get"] = call => call.Get(),
        ["getSubscribedConversations"] = call => call.ListSubscribed(),
        ["getIncomingPendingInvites"] = call => call.ListInvitations(areIncoming: true),
        ["getOutgoingPendingInvites"] = call => call.ListInvitations(areIncoming: false),
        ["getUserPreferences"] = call => call.GetPreferences(),
        ["listSupportedLanguages"] = call => call.ListLanguages(),
        ["getUserLanguage"] = call => call.ShowSettings(),
        ["getUserTranslationStatus"] = call => call.ShowSettings(),
    };

    /// <summary>They look through the conversations of everybody, and those may be tens of thousands.</summary>
    static readonly HashSet<string> LongQuestions =
        ["getSubscribedConversations", "getIncomingPendingInvites", "getOutgoingPendingInvites"];

    static readonly Dictionary<string, Func<ChatCall, JsonNode>> Changes = new()
    {
        ["create"] = call => call.Create(),
        ["join"] = call => call.Join(),
        ["subscribe"] = call => call.Subscribe(),
        ["unsubscribe"] = call => call.Unsubscribe(),
        ["editConversationMeta"] = call => call.EditMeta(),
        ["remove"] = call => call.Remove(),
        ["message"] = call => call.Post(),
        ["editMessage"] = call => call.EditMessage(),
        ["removeMessage"] = call => call.RemoveMessage(),
        ["reportMessage"] = call => call.ReportMessage(),
        ["markRead"] = call => call.MarkRead(),
        ["invite"] = call => call.Invite(),
        ["cancelInvite"] = call => call.CancelInvite(),
        ["accept"] = call => call.AnswerInvitation(accepts: true),
        ["decline"] = call => call.AnswerInvitation(accepts: false),
        ["hideUsers"] = call => call.Hide(hides: true),
        ["showUsers"] = call => call.Hide(hides: false),
        ["blockUsers"] = call => call.Block(blocks: true),
        ["unblockUsers"] = call => call.Block(blocks: false),
        ["ignoreUsers"] = call => call.Ignore(ignores: true),
        ["acknowledgeUsers"] = call => call.Ignore(ignores: false),
        ["removePlayers"] = call => call.RemovePlayers(),
        ["reportUsers"] = call => call.ReportUsers(),
        ["suspendUsers"] = _ => throw Denied("suspend"),
        ["reinstateUsers"] = _ => throw Denied("suspend"),
        ["setUserLanguage"] = call => call.SetLanguage(),
        ["setUserTranslationStatus"] = call => call.SetTranslation(),
    };

    readonly long now = server.Clock.Now;

    ChatTables Tables => field ??= new(db, now);

    string Id => json.Text("id") is { Length: > 0 and <= 200 } id ? id : throw BadInput("No conversation is named.");

    JsonNode? Meta => json.Member("meta") is { } meta ? JsonNode.Parse(meta.GetRawText()) : null;

    public static void Map(Routes routes) => routes.Post("/conversation/{operation}", async call =>
    {
        var caller = call.Caller.Player;
        var name = call.Route("operation");
        var question = Questions.GetValueOrDefault(name);
        var change = question is null ? Changes.GetValueOrDefault(name) ?? throw NotThere("Operation") : null;
        var json = await call.Json(LargestRequest);
        if ((json.Number("cvid") ?? caller) != caller)
            throw Denied("impersonate");
        if (LongQuestions.Contains(name))
            await call.WaitToLookBack();
        await call.Answer(question is null
            ? await call.Change(db => change!(new(call.Server, db, caller, json)))
            : call.Server.Database.Read(db => question(new(call.Server, db, caller, json))));
    });

    static Refusal NotThere(string what) =>
        new(404, "conversation.error.objectDoesNotExist", $"The {what} does not exist.");

    static Refusal BadInput(string message) => new(400, "conversation.error.badInput", message);

    static Refusal Denied(string right) =>
        new(403, "conversation.error.accessDenied",
            $"Access Denied. The actor cvid does not have the '{right}' permission.");

    /// <summary>The conversation that the request names, if the caller has this right in it.</summary>
    Conversation Open(string right, string? id = null)
    {
        var conversation = Tables.Find(id ?? Id)
            ?? throw (IsAnothersBlock(id ?? Id) ? Denied(right) : NotThere("Conversation"));
        return May(conversation, right) ? conversation : throw Denied(right);
    }

    /// <summary>
    /// A conversation named after a game is its two players' alike, whoever opened it: neither can shut the other out.
    /// When the game is gone they may still say so.
    /// </summary>
    bool May(Conversation conversation, string right) => server.Records.FindGame(db, conversation.Id) is { } game
        ? game.Has(caller) && right is ("read" or "write" or "grant")
        : conversation.Allows(caller, right);

    List<long> Players(string name) =>
        [.. json.Items(name).Select(player => player.AsNumber() ?? 0).Where(id => id > 0).Distinct().Take(MostPlayers)];

    /// <summary>
    /// Tells the other subscribers, or these players, once the change is stored. Who acted is never the body's word.
    /// </summary>
    void Tell(Conversation conversation, string type, JsonObject? more = null, IEnumerable<long>? listeners = null)
    {
        var news = new JsonObject
        {
            ["type"] = type,
            ["conversationID"] = conversation.Id,
            ["actor"] = $"{caller}",
            ["timestamp"] = now,
        };
        foreach (var (name, value) in more ?? [])
            news[name] = value?.DeepClone();
        var text = JsonText.Of(news);
        foreach (var player in (listeners ?? conversation.Subscribers.Keys).Where(player => player != caller))
            db.AfterCommit(() => server.Realtime.Publish(player, "conversation", text));
    }

    static JsonArray Ids(IEnumerable<long> players) => [.. players.Select(player => (JsonNode)$"{player}")];

    static JsonObject Keyed<T>(IEnumerable<T> items, Func<T, object> key, Func<T, JsonNode?> value) =>
        new(items.Select(item => KeyValuePair.Create($"{key(item)}", value(item))));
}
