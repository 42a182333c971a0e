/*
 * Reads, saves and searches the players' documents under one route, and lends Search and ToJson to
 * FinderCalls. Search sends address queries to FindByAddress and the others to PlayerQueries. Save
 * leaves the rules to PlayerDocuments.Save, whose null means that another version is current.
 */
namespace Pictaro.Backend.Players;

/// <summary>Search documents.</summary>
sealed class PlayerCalls(ServerContext server)
{
    public const string Conflict = "Concurrent modification detected";

    public void Map(Routes routes)
    {
        const string document = "/px-lambda:{alias}/blob/finderDoc";
        routes.Put(document, Save);
        routes.Get(document + "/ownerId/{player}/version/{version}", call =>
        {
            _ = call.Caller;
            var found = server.Documents.Find(call.RouteNumber("player"))
                ?? throw new Refusal(404, "NotFound", "There is no such player document.");
            return call.AnswerEncoded(new JsonObject { ["data"] = ToJson(found) });
        });
        routes.Post(document, async call => await call.AnswerEncoded(await Search(call)));
    }

    public async Task<JsonObject> Search(Call call)
    {
        _ = call.Caller;
        var json = await call.Json();
        var (query, parameters) = (json.Text("queryId") ?? "", json.Member("params") ?? default);
        var found = query == "find-player-by-emailID"
            ? FindByAddress(parameters.Text("emailID") ?? "")
            : PlayerQueries.Run(server, query, parameters);
        return new JsonObject { ["data"] = new JsonObject { ["matches"] = new JsonArray([.. found.Select(ToJson)]) } };
    }

    /// <summary>
    /// Addresses stand in no document. Only a whole one finds its owner, and only when he has proved it. Some are called
    /// by theirs: wherever a name and a password are asked for, they type it.
    /// </summary>
    IEnumerable<PlayerDocument> FindByAddress(string address)
    {
        var owners = server.Database.Read(db => db.All(
            "SELECT player FROM accounts JOIN people ON person = id WHERE email = $1 AND verified = 1",
            row => row.GetInt64(0), address));
        // OfType drops an owner without a document, and the answer may then be empty: names are
        // tried only when no account has proved the address.
        return owners.Count > 0
            ? owners.Select(server.Documents.Find).OfType<PlayerDocument>()
            : server.Documents.Called(server.Social.Cut(address));
    }

    async Task Save(Call call)
    {
        var caller = call.Caller.Player;
        var json = await call.Json();
        // Without a playerID the caller's own document is meant. A missing version goes on as
        // null, which fits only where nothing is stored yet.
        var saved = await server.Documents.Save(call, json.Number("playerID") ?? caller, json, json.Number("version"));
        if (saved is not null)
            await call.AnswerEncoded(new JsonObject { ["data"] = ToJson(saved) });
        else
            await call.Answer(Payload.Write(JsonText.Of(new JsonObject { ["error_data"] = new JsonObject { ["message"] = Conflict } })), status: 409);
    }

    /// <summary>A time in the future counts as none here as well.</summary>
    public JsonNode ToJson(PlayerDocument document)
    {
        // Parsed anew from the text, so that the changes below stay out of the document in memory.
        var json = JsonNode.Parse(document.Json.GetRawText())!.AsObject();
        // At a clock of 1000, a time of 1200 becomes 0 and 900 stays. A missing one is null, which
        // is never greater, so it is not added.
        foreach (var time in PlayerDocuments.NumberFields.Where(PlayerDocuments.IsTime))
            if (document.Json.Real(time) > server.Clock.Now)
                json[time] = 0;
        // Set last, so that both win over members of the same name in the stored text.
        json["playerID"] = document.Player;
        json["_version"] = document.Version;
        return json;
    }
}
