/*
 * Keeps contacts as JSON texts by player and channel, and beside them what the player has said
 * about mails. The routes write through Keep, and the ones with a player in their path let in only
 * that player. Contact, HasBlocked and WelcomesMails take an open connection, so that Messages can
 * ask them in the midst of its own change. Whenever the opt-outs change, the marketing mark in
 * people is worked out anew from them.
 */
namespace Pictaro.Backend.Services;

/// <summary>Where a player can be reached, and whether mails are welcome.</summary>
sealed class Messaging(ServerContext server)
{
    public const string App = "/messaging/v1/app/{app}/channel/";

    /// <summary>What a player has said of mails lies among his contacts, under these names.</summary>
    const string OptOuts = "optouts", Backoff = "backoff";

    const long BackoffSeconds = 30 * 86400;

    const int LongestBlockList = 256 * 1024;

    public void Map(Routes routes)
    {
        foreach (var channel in new[] { "pn", "email" })
            routes.Put(App + channel + "/id/{player}", call => SaveContact(call, channel));
        routes.Post(App + "email/consent", AskForConsent);
        // The row holds one address, so putting off a second one makes the first count as not put
        // off.
        routes.Post(App + "email/address/{address}/backoff", call => Change(call, db => Keep(
            db, call.Caller.Player, Backoff,
            new() { ["email"] = call.Route("address"), ["until"] = server.Clock.Now + BackoffSeconds })));
        routes.Post(App + "email/id/{player}/optouts", SaveOptOuts);
        routes.Get(App + "email/id/{player}/optouts", call =>
        {
            var player = Himself(call);
            var (everywhere, here) = server.Database.Read(db => OptOutsOf(db, player));
            return Tell(call, new()
            {
                ["global"] = new JsonObject { ["opt_out"] = everywhere },
                ["apps"] = new JsonArray(new JsonObject { ["app_id"] = call.Route("app"), ["opt_out"] = here }),
            });
        });
    }

    public static JsonElement? Contact(Connection db, long player, string channel) =>
        db.First("SELECT text FROM contacts WHERE player = $1 AND channel = $2",
            row => row.GetString(0), player, channel) is { } text
            ? JsonText.TryParse(text)
            : null;

    /// <summary>
    /// Only the player's game writes this list, and it may be damaged. Whoever has blocked thousands is told nothing by
    /// anybody: everybody waits while a list is read.
    /// </summary>
    public static bool HasBlocked(Connection db, long player, long other)
    {
        // The database measures the list and hands over an empty text for one of more than 262,144
        // bytes, so that a huge value is never loaded.
        var (isLong, list) = db.First("""
            SELECT octet_length(value) > $2, iif(octet_length(value) > $2, '', value)
            FROM records WHERE owner = $1 AND name = 'blockList'
            """, row => (row.GetBoolean(0), row.GetString(1)), player, LongestBlockList);
        // A list that is too long blocks everybody; one that can't be read as an array blocks
        // nobody.
        return isLong || Payload.TryRead(list ?? "") is { ValueKind: JsonValueKind.Array } entries
            && entries.EnumerateArray().Any(entry => entry.Number("playerId") == other);
    }

    /// <summary>
    /// Both must be 0. A player who has said nothing has (0, 1), and so is not welcome to mails.
    /// </summary>
    public static bool WelcomesMails(Connection db, long player) => OptOutsOf(db, player) == (0, 0);

    /// <summary>Whoever has never agreed gets no mails from the game.</summary>
    static (long Everywhere, long Here) OptOutsOf(Connection db, long player)
    {
        var said = Contact(db, player, OptOuts);
        return (said?.Number("global") ?? 0, said?.Number("app") ?? 1);
    }

    async Task AskForConsent(Call call)
    {
        var player = call.Caller.Player;
        var address = (await call.Json()).Text("email");
        var (known, backoff) = server.Database.Read(db => (Contact(db, player, "email"), Contact(db, player, Backoff)));
        var wasAsked = known is { } contact && contact.Text("email") == address;
        // Without a backoff there is no "until", and a comparison with null is false, so nothing
        // is put off.
        var isPutOff = backoff?.Text("email") == address && backoff?.Number("until") > server.Clock.Now;
        await Tell(call, new() { ["ask_consent"] = !wasAsked && !isPutOff });
    }

    static async Task SaveContact(Call call, string channel)
    {
        var player = Himself(call);
        var json = await call.Json();
        var contact = new JsonObject();
        // Only these four are stored. An "opt_out" sent along goes to the opt-outs instead.
        foreach (var member in json.EnumerateObject()
            .Where(member => member.Name is "email" or "locale" or "platform" or "product_id"))
            contact[member.Name] = JsonNode.Parse(member.Value.GetRawText());
        await Change(call, db =>
        {
            // The contact goes first, because OptOut reads the address back from it to find the
            // person.
            Keep(db, player, channel, contact);
            if (channel == "email" && json.Number("opt_out") is { } optedOut)
                OptOut(db, player, null, optedOut);
        });
    }

    static async Task SaveOptOuts(Call call)
    {
        var player = Himself(call);
        var json = await call.Json();
        // If the app is named more than once, the last entry counts.
        var here = json.Items("apps").LastOrDefault(app => app.Text("app_id") == call.Route("app")).Number("opt_out");
        await Change(call, db => OptOut(db, player, json.Member("global")?.Number("opt_out"), here));
    }

    /// <summary>What is not named stays as it was.</summary>
    static void OptOut(Connection db, long player, long? everywhere, long? here)
    {
        // Read before Keep, which replaces the whole text. From (0, 1), an app value of 0 with no
        // global one gives (0, 0), and mails are welcome.
        var before = OptOutsOf(db, player);
        Keep(db, player, OptOuts,
            new() { ["global"] = everywhere ?? before.Everywhere, ["app"] = here ?? before.Here });
        // WelcomesMails reads what Keep has just written, so this must come after it. The mark
        // changes only if the person's address is the one in the contact.
        db.Run(
            "UPDATE people SET marketing = $1 WHERE id = (SELECT person FROM accounts WHERE player = $2) AND email = $3",
            WelcomesMails(db, player), player, Contact(db, player, "email")?.Text("email") ?? "");
    }

    /// <summary>
    /// Nothing is merged with the old text: a caller must hand over all that is to remain.
    /// </summary>
    static void Keep(Connection db, long player, string channel, JsonObject contact) =>
        db.Run("INSERT OR REPLACE INTO contacts VALUES ($1, $2, $3)", player, channel, JsonText.Of(contact));

    /// <summary>
    /// Gives the player's number, or throws when the path names somebody else, so callers use it
    /// before they read or write.
    /// </summary>
    static long Himself(Call call) => call.RouteNumber("player") == call.Caller.Player
        ? call.Caller.Player
        : throw Refusal.Denied("Contacts are a matter for their own player.");

    /// <summary>
    /// Status 0 goes out only after the work is through; if that throws, it is not sent.
    /// </summary>
    static async Task Change(Call call, Action<Connection> work)
    {
        await call.Note(db =>
        {
            work(db);
            return true;
        });
        await call.Answer(new JsonObject { ["status"] = 0 });
    }

    static Task Tell(Call call, JsonObject data) => call.Answer(new JsonObject { ["status"] = 0, ["data"] = data });
}
