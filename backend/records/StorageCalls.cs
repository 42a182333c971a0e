namespace Pictaro.Backend.Records;

/// <summary>The general storage calls. They reach the same records as the game's own function, by the same rules.</summary>
sealed class StorageCalls(ServerContext server)
{
    public void Map(Routes routes)
    {
        foreach (var segment in new[] { "blob", "privateBlob" })
        {
            var one = $"/storage/v1/app/{{app}}/{segment}/{{name}}/user/{{owner}}";
            routes.Get(one, call => call.Answer(RecordCalls.Find(call, call.RouteNumber("owner"), call.Route("name"))));
            routes.Post(one, call => Save(call, create: true));
            routes.Put(one, call => Save(call, create: false));
            routes.Delete(one, Delete);
        }
        routes.Post("/storage/v1/app/{app}/blobs/users/get", async call =>
        {
            var caller = call.Caller.Player;
            await call.Answer(RecordCalls.ReadMany(server, caller, await Payload.Of(call)));
        });
    }

    async Task Save(Call call, bool create)
    {
        var (caller, owner, name) = Target(call);
        var payload = await Payload.Of(call);
        var outcome = await call.Change(db => server.Records.Save(
            db, caller, owner, name, Payload.Value(payload), create ? "" : payload.Text("cas") ?? "", payload.Number("ttl") ?? 0,
            create || payload.Flag("create-on-null") != false));
        await call.Answer(Outcome.Answer(owner, name, outcome.ToJson()));
    }

    async Task Delete(Call call)
    {
        var (caller, owner, name) = Target(call);
        var outcome = await call.Change(db => server.Records.Delete(db, caller, owner, name, call.Query("cas")));
        await call.Answer(Outcome.Answer(owner, name, outcome.ToJson()));
    }

    static (long Caller, long Owner, string Name) Target(Call call) => (call.Caller.Player, call.RouteNumber("owner"), call.Route("name"));
}
