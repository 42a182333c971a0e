namespace Pictaro.Backend.Records;

/// <summary>The game's way to its records. One function serves them all; the rest of the path says which.</summary>
sealed class RecordCalls(ServerContext server)
{
    const string Blob = "/px-lambda:{alias}/blob/";

    /// <summary>A thousand games as they usually are. It lies in the memory several times over.</summary>
    const int LargestAnswer = 4 * 1024 * 1024;

    /// <summary>The records of which each player has one, by the word in the path.</summary>
    static readonly Dictionary<string, string> Own = new()
    {
        ["playerBlob"] = "user",
        ["securePlayerBlob"] = RecordKeeper.Secure,
        ["gameListBlob"] = RecordKeeper.GameList,
        ["eventListBlob"] = "eventsList",
        ["inboxBlob"] = RecordKeeper.Inbox,
    };

    public void Map(Routes routes)
    {
        foreach (var (word, name) in Own)
            routes.Get(Blob + word, call => Read(call, call.Caller.Player, name));
        routes.Put(Blob + "playerBlob", call => SaveOwn(call, "user", value => value));
        routes.Put(Blob + "eventListBlob", SaveEvents);
        routes.Put(Blob + "gameListBlob", call => SaveOwn(call, RecordKeeper.GameList, WithoutOwner));
        routes.Put(Blob + "inboxBlob", AppendToInbox);
        routes.Delete(Blob + "inboxBlob", Delete);

        Keyed("gameBlob", "gameId", "GameId", null);
        Keyed("drawingBlob", "drawingKey", "DrawingKey", "DrawingData");
        Keyed("guessingBlob", "guessingKey", "GuessingKey", "GuessingData");
        routes.Post(Blob + "multiGameBlob", ReadMany);

        void Keyed(string word, string key, string nameMember, string? trackMember)
        {
            var one = $"{Blob}{word}/{key}/{{name}}/ownerId/{{owner}}";
            routes.Get(one, call => Read(call, call.RouteNumber("owner"), call.Route("name")));
            // A record that a read finds missing is created under the path of that read.
            foreach (var path in new[] { Blob + word, one })
                routes.Put(path, call => SaveKeyed(call, nameMember, trackMember));
            routes.Delete(Blob + word, Delete);
        }
    }

    Task Read(Call call, long owner, string name)
    {
        var caller = call.Caller.Player;
        var outcome = server.Database.Read(db => server.Records.Read(db, caller, owner, name));
        var entry = outcome.ToJson(call.Query("cas-only") == "1", call.QueryNumber("if-cas-differ"));
        return call.AnswerEncoded(Outcome.Answer(owner, name, entry));
    }

    async Task SaveOwn(Call call, string name, Func<string, string?> clean)
    {
        var caller = call.Caller.Player;
        var payload = await Payload.WithRecord(call);
        var value = clean(Payload.Value(payload));
        await Save(call, caller, name, value, payload);
    }

    async Task SaveEvents(Call call)
    {
        var caller = call.Caller.Player;
        var payload = await Payload.WithRecord(call);
        await call.Note(db => server.Catalogue.Quest.Admit(db, caller, server.Clock.Now));
        await Save(call, caller, "eventsList", Payload.Value(payload), payload);
    }

    async Task SaveKeyed(Call call, string nameMember, string? trackMember)
    {
        _ = call.Caller;
        var payload = await Payload.WithRecord(call);
        var value = Payload.Value(payload);
        if (Payload.TryRead(value) is not { } record || record.Number("Creator") is not { } owner
            || record.Text(nameMember) is not { Length: > 0 } name)
            throw Refusal.BadRequest("The record names no owner or no key.");
        // Of a drawing or a guess only the track is kept: that is what its readers ask for.
        await Save(call, owner, name, trackMember is null ? value : record.Text(trackMember) ?? "", payload);
    }

    async Task Save(Call call, long owner, string name, string? value, JsonElement payload)
    {
        var caller = call.Caller.Player;
        var outcome = value is null
            ? Outcome.Malformed
            : await Change(call, owner, name, db => server.Records.Save(
                db, caller, owner, name, value, payload.Text("cas") ?? "", payload.Number("ttl") ?? 0));
        await call.AnswerEncoded(Outcome.Answer(owner, name, outcome.ToJson()));
    }

    /// <summary>The list comes with its owner as first element, which its readers would take for a game.</summary>
    static string? WithoutOwner(string value) =>
        Payload.TryRead(value) is { ValueKind: JsonValueKind.Array } list
            ? Payload.Write($"[{string.Join(',', list.EnumerateArray().Where(entry => entry.Member("Owner") is null).Select(entry => entry.GetRawText()))}]")
            : null;

    async Task AppendToInbox(Call call)
    {
        var caller = call.Caller.Player;
        var payload = await Payload.Of(call);
        if (Payload.TryRead(Payload.Value(payload)) is not { } inbox || inbox.Number("Creator") is not { } recipient)
            throw Refusal.BadRequest("The commands name no inbox.");
        var outcome = await call.Change(
            db => server.Records.Append(db, caller, recipient, inbox.Text("Commands") ?? "", call.Share));
        await call.AnswerEncoded(Outcome.Answer(recipient, RecordKeeper.Inbox, outcome.ToJson()));
    }

    async Task Delete(Call call)
    {
        var caller = call.Caller.Player;
        var payload = await Payload.Of(call);
        var named = Payload.Decode(payload).Split(',', 2);
        if (named.Length != 2
            || !long.TryParse(named[0], NumberStyles.None, CultureInfo.InvariantCulture, out var owner))
            throw Refusal.BadRequest("The request names no record.");
        var outcome = await Change(call, owner, named[1],
            db => server.Records.Delete(db, caller, owner, named[1], payload.Text("cas") ?? ""));
        await call.AnswerEncoded(Outcome.Answer(owner, named[1], outcome.ToJson()));
    }

    /// <summary>Whoever is suspended goes on keeping what is his alone. An older game could not begin otherwise.</summary>
    static Task<Outcome> Change(Call call, long owner, string name, Func<Connection, Outcome> work) =>
        owner == call.Caller.Player && !RecordKeeper.IsOpen(name) ? call.Note(work) : call.Change(work);

    async Task ReadMany(Call call)
    {
        var caller = call.Caller.Player;
        var wanted = Wanted(await Payload.Of(call));
        await call.WaitToLookBack();
        var room = LargestAnswer;
        await call.AnswerEncoded(server.Database.Read(db => ForEach(wanted, (owner, name) =>
        {
            var outcome = room < 0 ? Outcome.Full : server.Records.Read(db, caller, owner, name);
            room -= outcome.Value?.Length ?? 0;
            // The first ones come all the same, or too many games from others would keep a player from his own.
            return room < 0 ? Outcome.Full : outcome;
        })));
    }

    /// <summary>The records that a request names: each by itself, or all by one name.</summary>
    internal static List<(long Owner, string Name)> Wanted(JsonElement payload, string name = "")
    {
        var owners = payload.Items("ids").Select(id => id.AsNumber() ?? 0);
        return name.Length > 0
            ? [.. owners.Select(owner => (owner, name))]
            : [.. owners.Zip(payload.Items("blob-names").Select(each => each.AsText() ?? ""))];
    }

    /// <summary>An entry for every record asked for, also for one that is missing.</summary>
    internal static JsonObject ForEach(
        IEnumerable<(long Owner, string Name)> wanted, Func<long, string, Outcome> work, bool onlyToken = false)
    {
        var size = 0;
        return Outcome.Answer(wanted.Select(record =>
        {
            var outcome = work(record.Owner, record.Name);
            if ((size += outcome.Value?.Length ?? 0) > LargestAnswer)
                throw new Refusal(413, "service.tooLarge", "These are too many records for one answer.");
            return (record.Owner, record.Name, outcome.ToJson(onlyToken));
        }));
    }
}
