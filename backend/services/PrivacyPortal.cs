namespace Pictaro.Backend.Services;

/// <summary>
/// The pages on which players see, take along and delete what is kept of them, and say whether it may be sold.
/// A player is let in by the PIN that the game shows.
/// </summary>
sealed class PrivacyPortal(ServerContext server)
{
    /// <summary>
    /// What is kept of a player beside his profile and his records. Proofs of who he is stay here: whoever got hold of
    /// the file could play in his name. What may fill the memory names its rows first, and then each by itself.
    /// </summary>
    static readonly Dictionary<string, (string Query, string? Row)> Kept = new()
    {
        ["identity"] = ("""
            SELECT name, picture FROM social_identities
            WHERE id = (SELECT social FROM people JOIN accounts ON person = id WHERE player = $1)
                OR id IN (SELECT identity FROM former_identities WHERE player = $1)
            """, null),
        ["contacts"] = ("SELECT channel, text FROM contacts WHERE player = $1", null),
        ["notices"] = ("SELECT sender, text FROM pushes WHERE player = $1", null),
        ["messages"] = ("SELECT rowid FROM chat_messages WHERE sender = $1",
            "SELECT conversation, at, text, meta FROM chat_messages WHERE rowid = $1"),
        ["chat"] = ("SELECT text FROM chat_settings WHERE player = $1", null),
        ["reports"] = ("SELECT id FROM reports WHERE reporter = $1", "SELECT at, text FROM reports WHERE id = $1"),
        ["notes"] = ("SELECT game, last, number FROM steps WHERE player = $1", null),
        ["log"] = ("SELECT id FROM events WHERE player = $1", "SELECT at, kind, text FROM events WHERE id = $1"),
    };

    public void Map(Routes routes)
    {
        routes.Get("/portal", call => server.Pages.Show(call, "portal"));
        routes.Post("/portal/state", call => Enter(call, (db, player, _) => State(db, player)));
        routes.Post("/portal/entry", call => Enter(call, TradePin));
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

    /// <summary>With his name: a family's browser may still show the page that somebody else has opened.</summary>
    JsonObject State(Connection db, long player) =>
        db.First("SELECT status, coalesce(data_sale, '') FROM accounts WHERE player = $1", row => new JsonObject
        {
            ["status"] = row.GetString(0),
            ["sale"] = row.GetString(1),
            ["name"] = server.Documents.Find(player)?.ShownName ?? "",
        }, player)!;

    /// <summary>
    /// The browser's history keeps the address by which the game has opened the page, for everybody at that computer. So
    /// the PIN in it counts once, and the page goes on with one that stands nowhere.
    /// </summary>
    JsonObject TradePin(Connection db, long player, JsonElement json)
    {
        Compliance.TakeBack(db, player, json.Text("pin")!);
        var state = State(db, player);
        state["pin"] = Compliance.IssuePin(db, player, server.Clock.Now);
        return state;
    }

    async Task TellAll(Call call)
    {
        var json = await call.Json();
        var player = json.Number("player") ?? 0;
        if (!server.Database.Read(db => IsIn(db, player, json)))
            throw NotIn();
        await call.AnswerInPieces(Data(player));
    }

    IEnumerable<byte[]> Data(long player)
    {
        yield return Piece(JsonText.Of(server.Database.Read(db => Profile(db, player)))[..^1] + ",\"records\":{");
        var separator = "";
        // Also the games that others have begun with him.
        foreach (var record in server.Database.ReadEach(
            "SELECT rowid FROM records WHERE owner = $1 OR second = $1 ORDER BY name",
            "SELECT name, value FROM records WHERE rowid = $1", ReadRecord, player))
            yield return record;
        yield return Piece("}");
        foreach (var (name, (query, row)) in Kept)
        {
            yield return Piece($",{JsonText.Of(name)}:");
            var rows = row is null
                ? server.Database.Read(db => db.All(query, ReadRow, player))
                : server.Database.ReadEach(query, row, ReadRow, player);
            foreach (var piece in JsonText.Pieces(rows))
                yield return piece;
        }
        yield return Piece("}");

        byte[] ReadRecord(Microsoft.Data.Sqlite.SqliteDataReader row)
        {
            var name = Piece($"{separator}{JsonText.Of(row.GetString(0))}:");
            separator = ",";
            var value = row.GetString(1);
            return [.. name, .. Payload.TryRead(value) is { } json ? Piece(json.GetRawText()) : JsonText.Bytes(value)];
        }

        static byte[] Piece(string text) => Encoding.UTF8.GetBytes(text);
    }

    static JsonObject Profile(Connection db, long player)
    {
        var profile = db.First("SELECT text FROM documents WHERE player = $1", row => row.GetString(0), player);
        return new JsonObject
        {
            ["player"] = player,
            ["email"] = Accounts.PersonOf(db, player)?.Email,
            ["profile"] = profile is null ? null : JsonNode.Parse(profile),
        };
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
        if (status == "pending_delete")
            server.Documents.WithdrawGames(db, player);
        if (status == "delete")
            server.Erase(db, player);
        return state;
    }
}
