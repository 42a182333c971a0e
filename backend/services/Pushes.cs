using Pictaro.Backend.Players;

namespace Pictaro.Backend.Services;

/// <summary>
/// Notices from one player to another. Each waits here until its receiver's game has taken it. What they can say
/// stands in content/data/pushes.json; a sender chooses one of those templates, by its number or by an experiment.
/// </summary>
sealed class Pushes(ServerContext server)
{
    /// <summary>Seconds after which a notice is of no use any more.</summary>
    const long Lifetime = 7 * 86400;

    /// <summary>Somebody who has been away gets the latest ones.</summary>
    const int MostDelivered = 10;

    /// <summary>
    /// A notice covers a part of the screen, so the same again is left out for so long. One that comes in answer to the
    /// receiver's own is news: two who play at the same time may take a minute for both their turns.
    /// </summary>
    const long SecondsBetween = 120;

    /// <summary>
    /// From one other computer to one player in that time. A guest with many accounts would otherwise cover the top of
    /// the player's screen for good; and a class behind one address has many turns to speak of.
    /// </summary>
    const int MostGreetings = 3, MostTurns = 6;

    readonly Pauses<(long Sender, long Receiver, long Template)> pauses = new(server.Clock, SecondsBetween);
    readonly Pauses<(long Computer, long Receiver)> greetings = new(server.Clock, SecondsBetween, MostGreetings);
    readonly Pauses<(long Computer, long Receiver)> turns = new(server.Clock, SecondsBetween, MostTurns);

    public void Map(Routes routes)
    {
        const string push = "/px-lambda:{alias}/push_notification/app/{app}/userId/{player}";
        routes.Post(push, async call =>
        {
            var assignment = (await call.Json()).Member("experiment")?.Items("assignments").FirstOrDefault();
            await Send(call, server.Experiments.Current.Number(assignment?.Text("experiment") ?? "", "template_id", 0));
        });
        routes.Post(push + "/userName/{name}/templateId/{template}", call => Send(call, call.RouteNumber("template")));
        routes.Post("/messaging/v1/app/{app}/channel/pn/collect", Collect);
    }

    async Task Send(Call call, long templateId)
    {
        var (sender, receiver) = (call.Caller.Player, call.RouteNumber("player"));
        await call.Change(db =>
        {
            var contact = Messaging.Contact(db, receiver, "pn")
                ?? throw Refusal.NotFound("This player takes no notices.");
            var notice = Word(sender, templateId, contact.Text("locale"))
                ?? throw Refusal.NotFound("There is no such notice, or it is switched off.");
            Leave(db, call, receiver, templateId, notice);
            return true;
        });
        await call.AnswerEncoded(new JsonObject());
    }

    /// <summary>
    /// The sender's name is the one in his document, whatever he claims. None without such a template.
    /// </summary>
    public Notice? Word(long sender, long templateId, string? locale)
    {
        if (Find(templateId.ToString(CultureInfo.InvariantCulture)) is not { } template) return null;
        var language = server.Pages.FirstKnown([locale ?? ""]);
        var name = NameOf(sender, language);
        return new(Part("title"), Part("text"), template.Flag("isOfTurn") == true,
            template.Flag("isOfDrawing") == true, template.Flag("isOfGame") == true);

        string Part(string part) => In(language, template.Member(part)).Replace("{username}", name);
    }

    static string In(string language, JsonElement? texts) => texts?.Text(language) ?? texts?.Text("en") ?? "";

    /// <summary>As it stands on the cards, but no longer than the notice has room for.</summary>
    string NameOf(long player, string language)
    {
        if (server.Documents.Find(player) is not { IsNameless: false } document)
            return In(language, Find("nameless")).Replace("{number}", $"{player % 10_000:0000}");
        var name = PlayerNames.OnOneLine(document.ShownName);
        // Nobody who has a longer one chose it in the game.
        var cut = server.Social.Cut(name);
        return cut == name ? name : cut + "...";
    }

    /// <summary>
    /// A notice replaces the sender's last one of its kind. One that comes too soon after it, or from somebody whom the
    /// receiver has blocked, is left out, and the sender does not learn of it. The extra data is for the receiver's
    /// game, which also gets the sender and a key by which it reports a click.
    /// </summary>
    public void Leave(
        Connection db, Call call, long receiver, long templateId, Notice notice, JsonElement? extra = null)
    {
        var sender = call.Caller.Player;
        pauses.Forget((receiver, sender, templateId));
        if (Messaging.HasBlocked(db, receiver, sender) || !pauses.Begin((sender, receiver, templateId))
            || call.Share is { } computer
            && !(notice.IsOfTurn ? turns : greetings).Begin((computer.Number, receiver)))
            return;
        var data = new JsonObject();
        if (extra is { ValueKind: JsonValueKind.Object } given)
            foreach (var member in given.EnumerateObject()) data[member.Name] = member.Value.AsText();
        data["sendkey"] = Guid.NewGuid().ToString("N");
        data["sender"] = sender.ToString(CultureInfo.InvariantCulture);
        if (notice.IsOfTurn) data["isOfTurn"] = "true";
        if (notice.IsOfDrawing) data["isOfDrawing"] = "true";
        if (notice.IsOfGame) data["isOfGame"] = "true";
        var text = JsonText.Of(new JsonObject { ["title"] = notice.Title, ["text"] = notice.Text, ["data"] = data });
        db.Run(
            "INSERT OR REPLACE INTO pushes (player, sender, template, expires, text) VALUES ($1, $2, $3, $4, $5)",
            receiver, sender, templateId, server.Clock.Now + Lifetime, text);
        db.AfterCommit(() => server.Realtime.Publish(receiver, "push", "{}"));
    }

    /// <summary>
    /// Forgets the notices up to the number that the game has received, and answers with those after it.
    /// </summary>
    async Task Collect(Call call)
    {
        var player = call.Caller.Player;
        if ((await call.Json()).Number("received") is > 0 and var received)
            await call.Change(db =>
            {
                db.Run("DELETE FROM pushes WHERE player = $1 AND number <= $2", player, received);
                return true;
            });
        var waiting = server.Database.Read(db => db.All(
            "SELECT number, text, sender FROM pushes WHERE player = $1 AND expires > $2 ORDER BY number", row =>
            {
                var notice = JsonNode.Parse(row.GetString(1))!;
                notice["number"] = row.GetInt64(0);
                return (Notice: notice, Sender: row.GetInt64(2));
            }, player, server.Clock.Now))
            .Where(push => !server.Documents.IsSuspended(push.Sender)).Select(push => push.Notice);
        await call.Answer(new JsonObject { ["data"] = new JsonArray([.. waiting.TakeLast(MostDelivered)]) });
    }

    JsonElement? Find(string template)
    {
        var path = Path.Combine(server.ContentFolder, "data", "pushes.json");
        if (!File.Exists(path)) return null;
        return JsonText.TryParse(File.ReadAllText(path))?.Member(template);
    }
}

/// <summary>In the receiver's language.</summary>
/// <param name="IsOfTurn">It says that he is to play, and is out of date when he has.</param>
/// <param name="IsOfDrawing">It speaks of a drawing, and is out of date when he has guessed that.</param>
/// <param name="IsOfGame">It asks him to go on with their game, and goes with it.</param>
sealed record Notice(string Title, string Text, bool IsOfTurn, bool IsOfDrawing, bool IsOfGame);
