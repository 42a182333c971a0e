/*
 * Sends a template to one player or to a batch, and answers each message with a status code. Both
 * routes end in Send, which checks that the receiver can be reached, that the template exists and
 * that the extra data is not too long, before it leaves a push or sends a mail. A batch is worked
 * off within a single Change.
 */
namespace Pictaro.Backend.Services;

/// <summary>
/// Sends the templates of the notices by a channel: "pn" to whoever takes pushes, "a2u" into anybody's game, "email" to
/// whoever has agreed to mails. No word of a sender's own gets into them.
/// </summary>
sealed class Messages(ServerContext server, Pushes pushes)
{
    const int LargestBatch = 50;

    /// <summary>Of the extra data of a push, in characters.</summary>
    const int LargestExtra = 4096;

    /// <summary>Mails share their box with the codes for signing in, which they must not push out.</summary>
    const long SecondsBetweenMails = 3600;

    const int NotFound = 407, Throttled = 4047;

    /// <summary>
    /// Counted by receiver, so mails from different senders share one pause.
    /// </summary>
    readonly Pauses<long> mailPauses = new(server.Clock, SecondsBetweenMails);

    public void Map(Routes routes)
    {
        foreach (var channel in new[] { "pn", "email", "a2u" })
        {
            routes.Post(Messaging.App + channel + "/id/{player}/send", async call =>
            {
                var message = await call.Json();
                await call.Answer(
                    await call.Change(db => Send(db, call, channel, call.RouteNumber("player"), message)));
            });
            routes.Post(Messaging.App + channel + "/batchsend", async call =>
            {
                var messages = await call.JsonList();
                // Checked before the first message is worked on, so nothing of a batch that is too
                // large goes out.
                if (messages.Count > LargestBatch)
                    throw Refusal.BadRequest("These are too many messages.");
                // A Failure takes its message's place in the list and the rest goes on, but a
                // Refusal thrown in Send ends the whole batch.
                var sent = await call.Change(db =>
                    messages.ConvertAll(message => Send(db, call, channel, message.Number("cvid") ?? 0, message)));
                await call.Answer(new JsonObject { ["data"] = new JsonArray([.. sent]) });
            });
        }
    }

    JsonObject Send(Connection db, Call call, string channel, long receiver, JsonElement message)
    {
        var sender = call.Caller.Player;
        // For "a2u" the push contact is read too, though only its locale is of use there.
        var contact = Messaging.Contact(db, receiver, channel == "email" ? "email" : "pn");
        var isReached = channel switch
        {
            "email" => contact?.Text("email") is not null && Messaging.WelcomesMails(db, receiver),
            "pn" => contact is not null,
            _ => Accounts.Exists(db, receiver),
        };
        if (!isReached)
            return Failure(NotFound, "This player is not to be reached in this way.");
        var template = message.Number("template_id") ?? 0;
        if (pushes.Word(sender, template, message.Text("locale") ?? contact?.Text("locale")) is not { } notice)
            return Failure(NotFound, "There is no such template.");
        var extra = message.Member("extra");
        if (extra?.GetRawText().Length > LargestExtra)
            throw Refusal.BadRequest("This is too much extra data.");

        if (channel != "email")
            pushes.Leave(db, call, receiver, template, notice, extra);
        else if (!Messaging.HasBlocked(db, receiver, sender))
        {
            // Comes after the other checks, so that a mail which fails them doesn't use up the
            // receiver's hour.
            if (!mailPauses.Begin(receiver))
                return Failure(Throttled, "This player has just had a mail.");
            // Neither can be null: for this channel isReached has asked for a contact with an
            // address.
            server.Mailbox.Send(contact!.Value.Text("email")!, notice.Title, notice.Text);
        }
        // Also the answer when the receiver has blocked the sender, who thus can't tell the
        // difference.
        return new JsonObject { ["status_code"] = 0 };
    }

    static JsonObject Failure(int code, string message) => new()
    {
        ["status_code"] = code,
        ["error"] = new JsonObject { ["code"] = code, ["message"] = message },
    };
}
