namespace Pictaro.Backend.Services;

/// <summary>
/// The pages on which players see, take along and delete what is kept of them, and say whether it may be sold.
/// A player is let in by the PIN that the game shows.
/// </summary>
sealed class PrivacyPortal(ServerContext server)
{
    /// <summary>
    /// What is kept of a player beside his profile and his records. Proofs of who he is stay here: whoever got hold of
    /// the file could play in his name.
    /// </summary>
    static readonly Dictionary<string, string> Kept = new()
    {
        ["identity"] = """
            SELECT name, picture FROM social_identities
            WHERE id = (SELECT social FROM people JOIN accounts ON person = id WHERE player = $1)
                OR id IN (SELECT identity FROM former_identities WHERE player = $1)
            """,
        ["contacts"] = "SELECT channel, text FROM contacts WHERE player = $1",
        ["notices"] = "SELECT sender, text FROM pushes WHERE player = $1",
        ["messages"] = "SELECT conversation, at, text, meta FROM chat_messages WHERE sender = $1",
        ["chat"] = "SELECT text FROM chat_settings WHERE player = $1",
        ["reports"] = "SELECT at, text FROM reports WHERE reporter = $1",
        ["notes"] = "SELECT game, last, number FROM steps WHERE player = $1",
        ["log"] = "SELECT at, kind, text FROM events WHERE player = $1",
    };

    public void Map(Routes routes)
    {
        routes.Get("/portal", call => server.Pages.Show(call, "portal"));
        routes.Post("/portal/state", call => Enter(call, (db, player, _) => State(db, player)));
        routes.Post("/portal/data", TellAll);
        routes.Post("/portal/sale", call => Enter(call, (db, player, json) =>
        {
            db.Run("UPDATE accounts SET data_sale = $1 WHERE player = $2",
                json.Flag("allowed") == true ? "OptedIn" : "OptedOut", player);
            return State(db, player);
        }));
        routes.Post("/portal/deletion", call => Enter(call, Delete));
    }

    async Task Enter(Call call, Func<Connection, long, JsonElement, JsonObject> work)
    {
        var json = await call.Json();
        var player = json.Number("player") ?? 0;
        var answer = await call.ChangeInAnyCase(db =>
            IsIn(db, player, json) ? work(db, player, json) : null);
        if ((string?)answer?["status"] == "delete")
            server.SignOut(player);
        await call.Answer(answer ?? throw NotIn());
    }

    bool IsIn(Connection db, long player, JsonElement json) =>
        Compliance.IsPin(db, player, json.Text("pin") ?? "", server.Clock.Now);

    static Refusal NotIn() =>
        Refusal.Denied("The PIN is not right, or it has run out. The game shows a new one.");

    static JsonObject State(Connection db, long player) =>
        db.First("SELECT status, coalesce(data_sale, '') FROM accounts WHERE player = $1",
            row => new JsonObject { ["status"] = row.GetString(0), ["sale"] = row.GetString(1) }, player)!;

    async Task TellAll(Call call)
    {
        var json = await call.Json();
        var player = json.Number("player") ?? 0;
        if (!server.Database.Read(db => IsIn(db, player, json)))
            throw NotIn();
        await call.WaitToLookBack();
        await call.Answer(server.Database.Read(db => Data(db, player)));
    }

    static JsonObject Data(Connection db, long player)
    {
        var records = new JsonObject();
        // Also the games that others have begun with him.
        var stored = db.All("SELECT name, value FROM records WHERE owner = $1 OR second = $1 ORDER BY name",
            row => (row.GetString(0), row.GetString(1)), player);
        foreach (var (name, value) in stored)
            records[name] = Payload.TryRead(value) is { } record ? JsonNode.Parse(record.GetRawText()) : value;
        var profile = db.First("SELECT text FROM documents WHERE player = $1", row => row.GetString(0), player);
        var data = new JsonObject
        {
            ["player"] = player,
            ["email"] = Accounts.PersonOf(db, player)?.Email,
            ["profile"] = profile is null ? null : JsonNode.Parse(profile),
            ["records"] = records,
        };
        foreach (var (name, query) in Kept)
            data[name] = new JsonArray([.. db.All(query, ReadRow, player)]);
        return data;
    }

    /// <summary>Each value under the name of its column.</summary>
    static JsonObject ReadRow(Microsoft.Data.Sqlite.SqliteDataReader row) => new(
        Enumerable.Range(0, row.FieldCount).Select(column => KeyValuePair.Create(
            row.GetName(column), row[column] is long number ? (JsonNode)number : row[column] as string)));

    /// <summary>A deletion is asked for, taken back, or carried out when it has been asked for.</summary>
    JsonObject Delete(Connection db, long player, JsonElement json)
    {
        var status = json.Text("step") switch
        {
            "ask" => "pending_delete",
            "keep" => "live",
            "confirm" when (string?)State(db, player)["status"] == "pending_delete" => "delete",
            _ => throw Refusal.BadRequest("There is no such step."),
        };
        db.Run("UPDATE accounts SET status = $1, status_at = $2 WHERE player = $3", status, server.Clock.Now, player);
        var state = State(db, player);
        if (status == "delete")
            server.Erase(db, player);
        return state;
    }
}
