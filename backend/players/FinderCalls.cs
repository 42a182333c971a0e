/*
 * Answers the index calls on the players' documents: confirming settings and mapping, searching,
 * and reading, saving or deleting one document. Every handler is wrapped by InIndex, which reads
 * the caller and checks the index name first. PlayerDocuments and PlayerCalls do the work, while
 * the methods here choose the version to compare and turn what is missing or outdated into a 404
 * or 409.
 */
namespace Pictaro.Backend.Players;

/// <summary>
/// The general search calls. The server knows the settings and the mapping of one index, that of the players'
/// documents, and both bear its name: asking for them again changes nothing, and no others are to be had.
/// </summary>
sealed class FinderCalls(ServerContext server, PlayerCalls players)
{
    const string Index = "player_data";

    public void Map(Routes routes)
    {
        const string index = "/finder/app/{app}/index/{index}", document = index + "/id/{player}";
        routes.Put(index, InIndex(call => Confirm(call, "settingsId")));
        routes.Put(index + "/mapping", InIndex(call => Confirm(call, "mappingId")));
        routes.Get(index + "/mapping", InIndex(call => Tell(call, Mapping())));
        // Search has already put its matches under "data", so Tell would nest them twice.
        routes.Post(index + "/search", InIndex(async call => await call.Answer(await players.Search(call))));
        routes.Get(document, InIndex(call => Tell(call, players.ToJson(Find(call)))));
        routes.Put(document, InIndex(Save));
        routes.Delete(document, InIndex(Delete));
    }

    static Func<Call, Task> InIndex(Func<Call, Task> handler) => call =>
    {
        _ = call.Caller;
        return call.Route("index") == Index ? handler(call) : throw Missing("There is no such index.");
    };

    static async Task Confirm(Call call, string member)
    {
        if ((await call.Json()).Text(member) != Index)
            throw Missing($"The server knows no such \"{member}\".");
        await Tell(call, Mapping());
    }

    /// <summary>Without a version it replaces whatever is there.</summary>
    async Task Save(Call call)
    {
        var player = call.RouteNumber("player");
        // When no version is sent, the one in memory is taken, and the save succeeds unless
        // another comes between. With 7 stored, 6 gives null and so the 409. A player's first
        // document has null here and becomes version 1.
        var version = call.QueryNumber("version") ?? server.Documents.Find(player)?.Version;
        var saved = await server.Documents.Save(call, player, await call.Json(), version);
        await Tell(call, players.ToJson(saved ?? throw Conflict()));
    }

    async Task Delete(Call call)
    {
        if (call.RouteNumber("player") != call.Caller.Player)
            throw Refusal.Denied("A document is deleted by its own player.");
        await Tell(call, await call.Change(db =>
        {
            // Taken before the removal, since the answer shows what was deleted. A missing
            // document or another version throws before anything is removed.
            var found = Find(call);
            server.Documents.Remove(db, found.Player);
            return players.ToJson(found);
        }));
    }

    PlayerDocument Find(Call call)
    {
        var found = server.Documents.Find(call.RouteNumber("player"))
            ?? throw Missing("There is no such player document.");
        return (call.QueryNumber("version") ?? found.Version) == found.Version ? found : throw Conflict();
    }

    /// <summary>
    /// Built anew for each answer: a JsonNode can have only one parent, and Tell puts it into an
    /// object.
    /// </summary>
    static JsonObject Mapping() =>
        new(PlayerDocuments.Mapping.Select(entry => KeyValuePair.Create(entry.Field, (JsonNode?)entry.Kind)));

    static Task Tell(Call call, JsonNode data) => call.Answer(new JsonObject { ["data"] = data });

    static Refusal Missing(string message) => new(404, "NotFound", message);

    static Refusal Conflict() => new(409, "service.conflict", PlayerCalls.Conflict);
}
