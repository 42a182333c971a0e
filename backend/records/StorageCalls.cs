/*
 * Maps the HTTP storage routes for each storage kind and turns each request into work on one
 * record or many. A single-record call takes caller, owner and name from Target. Reads run in
 * Database.Read, while writes pass through Change, which runs the given work inside call.Change
 * and answers with its outcome. The calls for many records let RecordCalls.ForEach run the same
 * work for each wanted record within one database call. Bodies are read before the database work
 * starts, since that work is synchronous.
 */
namespace Pictaro.Backend.Records;

/// <summary>
/// The general storage calls. They reach the same records as the game's own function, by the same rules.
/// </summary>
sealed class StorageCalls(ServerContext server)
{
    /// <summary>
    /// Limits the records of one AddToMany call, not its values: 200 records pass, 201 are refused
    /// before anything is written.
    /// </summary>
    const int MostAdditions = 200;

    public void Map(Routes routes)
    {
        // The kind "blob" gives "/storage/v1/app/{app}/blob/{name}/user/{owner}" for one record
        // and ".../blobs/users/get" for many.
        foreach (var kind in StorageKind.All)
        {
            var root = "/storage/v1/app/{app}/" + kind.Segment;
            var one = root + "/{name}/user/{owner}";
            routes.Get(one, call => Read(call, kind));
            routes.Post(one, call => Create(call, kind));
            // Save gets no kind because only kinds without a prefix come to it, so the name from
            // the route is already the name of the record.
            routes.Put(one, call => kind.Grows ? Add(call, kind) : Save(call));
            // RecordKeeper knows nothing of kinds, so the prefix has to be put before the name
            // here. Without it, deleting a list would aim at the plain text of the same name.
            routes.Delete(one, call => Change(call, (db, caller, owner, name) =>
                server.Records.Delete(db, caller, owner, kind.Prefix + name, call.Query("cas"))));
            routes.Post(root + "s/users/get", call => ReadMany(call, kind));
            routes.Post(root + "/{name}/users/get", call => ReadMany(call, kind));
            if (kind.Grows)
                routes.Post(root + "/{name}/users/put", call => AddToMany(call, kind));
        }
    }

    Task Read(Call call, StorageKind kind)
    {
        var (caller, owner, name) = Target(call);
        var outcome = server.Database.Read(db => kind.Read(server.Records, db, caller, owner, name));
        return call.Answer(
            Outcome.Answer(owner, name, outcome.ToJson(IsForTokens(call), call.QueryNumber("if-cas-differ"))));
    }

    async Task Create(Call call, StorageKind kind)
    {
        var payload = await Payload.WithRecord(call);
        await Change(call, (db, caller, owner, name) =>
            kind.Create(server.Records, db, caller, owner, name, Payload.Value(payload), Life(payload)));
    }

    async Task Save(Call call)
    {
        var payload = await Payload.WithRecord(call);
        await Change(call, (db, caller, owner, name) => server.Records.Save(
            db, caller, owner, name, Payload.Value(payload), payload.Text("cas") ?? "", Life(payload),
            MayCreate(payload)));
    }

    async Task Add(Call call, StorageKind kind)
    {
        var payload = await Payload.WithRecord(call);
        await Change(
            call, (db, caller, owner, name) => Add(db, kind, caller, owner, name, Payload.Value(payload), payload));
    }

    /// <summary>Every list gets all the texts. Every counter gets its own number, or else the last one.</summary>
    async Task AddToMany(Call call, StorageKind kind)
    {
        var caller = call.Caller.Player;
        var payload = await Payload.Of(call);
        var wanted = RecordCalls.Wanted(payload, call.Route("name"));
        // A value without text becomes "" and keeps its place, so the values after it still meet
        // their own counters.
        var values = payload.Items("values").Select(value => value.AsText() ?? "").ToList();
        if (values.Count == 0 || wanted.Count > MostAdditions)
            throw Refusal.BadRequest("The request names no values, or too many records.");
        var place = 0;
        await call.Answer(await call.Change(db => RecordCalls.ForEach(wanted, (owner, name) =>
        {
            // With the values 1 and 5 and three counters, the counters get 1, 5 and 5. A list gets
            // the texts joined in their order, so "a" and "b" add "ab".
            var value = kind.IsCounter ? values[Math.Min(place++, values.Count - 1)] : string.Concat(values);
            return Add(db, kind, caller, owner, name, value, payload);
        })));
    }

    Outcome Add(
        Connection db, StorageKind kind, long caller, long owner, string name, string value, JsonElement payload)
    {
        var outcome = kind.Add(db, server.Clock.Now, caller, owner, name, value, Life(payload), MayCreate(payload));
        // The new count is told only on request. The token and the size stay in the answer either
        // way.
        return payload.Flag("return-blob") == true ? outcome : outcome with { Count = null };
    }

    async Task ReadMany(Call call, StorageKind kind)
    {
        var caller = call.Caller.Player;
        var wanted = RecordCalls.Wanted(await Payload.Of(call), call.Route("name"));
        await call.WaitToLookBack();
        var deletes = call.Query("delete-on-get") == "true";
        // Deleting writes, so that variant needs a change. A plain read does without one.
        await call.Answer(deletes ? await call.Change(ReadAll) : server.Database.Read(ReadAll));

        JsonObject ReadAll(Connection db) => RecordCalls.ForEach(wanted, (owner, name) =>
        {
            var outcome = kind.Read(server.Records, db, caller, owner, name);
            // A reason means that the read failed, so nothing is deleted and the caller gets that
            // reason.
            if (!deletes || outcome.Reason is not null)
                return outcome;
            // The real caller is checked here, although kind.Read lets anybody read a counter that
            // is not private. If the deletion fails, its outcome replaces the value that was read.
            var deleted = server.Records.Delete(db, caller, owner, kind.Prefix + name, "");
            return deleted.Reason is null ? outcome : deleted;
        }, IsForTokens(call));
    }

    static async Task Change(Call call, Func<Connection, long, long, string, Outcome> work)
    {
        var (caller, owner, name) = Target(call);
        var outcome = await call.Change(db => work(db, caller, owner, name));
        await call.Answer(Outcome.Answer(owner, name, outcome.ToJson()));
    }

    /// <summary>
    /// Seconds from now. With 0, kind.Add leaves the expiry of a stored record as it is, and a new
    /// record gets 0, which RecordTable takes as lasting forever.
    /// </summary>
    static long Life(JsonElement payload) => payload.Number("ttl") ?? 0;

    /// <summary>
    /// Only an explicit false forbids creation; a missing flag allows it.
    /// </summary>
    static bool MayCreate(JsonElement payload) => payload.Flag("create-on-null") != false;

    static bool IsForTokens(Call call) => call.Query("cas-only") == "1";

    static (long Caller, long Owner, string Name) Target(Call call) =>
        (call.Caller.Player, call.RouteNumber("owner"), call.Route("name"));
}
