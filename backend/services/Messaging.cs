namespace Pictaro.Backend.Services;

/// <summary>Where a player can be reached, and whether mails are welcome.</summary>
sealed class Messaging(ServerContext server)
{
    const string App = "/messaging/v1/app/{app}/channel/";

    public void Map(Routes routes)
    {
        foreach (var channel in new[] { "pn", "email" })
            routes.Put(App + channel + "/id/{player}", call => SaveContact(call, channel));
        routes.Post(App + "email/consent", async call =>
        {
            var player = call.Caller.Player;
            var address = (await call.Json()).Text("email");
            var known = server.Database.Read(db => db.First("SELECT text FROM contacts WHERE player = $1 AND channel = 'email'", row => row.GetString(0), player));
            var asked = known is not null && JsonText.TryParse(known)?.Text("email") == address;
            await call.Answer(new JsonObject { ["status"] = 0, ["data"] = new JsonObject { ["ask_consent"] = !asked } });
        });
    }

    async Task SaveContact(Call call, string channel)
    {
        var player = call.Caller.Player;
        if (call.RouteNumber("player") != player)
            throw Refusal.Denied("A contact is saved by its own player.");
        var json = await call.Json();
        var contact = new JsonObject();
        foreach (var member in json.EnumerateObject().Where(member => member.Name is "email" or "locale" or "opt_out" or "platform" or "product_id"))
            contact[member.Name] = JsonNode.Parse(member.Value.GetRawText());
        await call.Change(db =>
        {
            db.Run("INSERT OR REPLACE INTO contacts VALUES ($1, $2, $3)", player, channel, JsonText.Of(contact));
            if (channel == "email" && json.Number("opt_out") is { } optedOut)
                db.Run("UPDATE people SET marketing = $1 WHERE id = (SELECT person FROM accounts WHERE player = $2) AND email = $3",
                    optedOut == 0, player, json.Text("email") ?? "");
            return true;
        });
        await call.Answer(new JsonObject { ["status"] = 0 });
    }
}
