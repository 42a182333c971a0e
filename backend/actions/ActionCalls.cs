namespace Pictaro.Backend.Actions;

/// <summary>
/// The actions on secure records. An accepted one answers the record's new token. One that comes again under the same
/// id is answered as it was the first time, and changes nothing.
/// </summary>
sealed class ActionCalls(ServerContext server)
{
    public void Map(Routes routes)
    {
        foreach (var (name, action) in TurnActions.All.Concat(StoreActions.All).Concat(ConnectActions.All)
            .Concat(AdPlace.Actions).Concat(EventActions.All))
            routes.Put("/px-lambda:{alias}/" + name, call => Run(call, action));
    }

    async Task Run(Call call, Action<PlayerAction> action)
    {
        var player = call.Caller.Player;
        var parameters = (await call.Json()).Member("payload") is { } payload ? Payload.Decode(payload).Split(',') : [];
        var (id, seenPrice, seenWallet) = (Answers.IdOf(call), Seen(call, "Price"), Seen(call, "Wallet"));
        try
        {
            await call.AnswerEncoded(await call.Change(db =>
            {
                if (Answers.Find(db, player, id) is { } first)
                    return first;
                if (seenWallet is { } seen && seen != SecureRecords.VersionOf(db, player))
                    throw new InvalidAction("The player has spent or won something since he agreed.");
                var work = new PlayerAction(db, server, player, parameters);
                work.Record.SeenPrice = seenPrice;
                action(work);
                var cas = SecureRecords.Write(db, player, work.Record);
                var answer = Answer(player, cas, work.Rewards);
                Answers.Keep(db, player, id, answer, work.Now);
                return answer;
            }));
        }
        catch (OtherPrice changed)
        {
            await call.Answer(new JsonObject { ["price"] = changed.Coins }, status: 402);
        }
        catch (InvalidAction refused)
        {
            server.Journal.Write($"{call.Http.Request.Path} of {player} refused: {refused.Message}");
            await call.Answer("[Error]: Invalid blob update requested", status: 422);
        }
        catch (DuplicateAction)
        {
            // Plain text on purpose: an object would be read as an ordinary answer.
            await call.Answer("[Error]: Duplicate update requested", status: 202);
        }
    }

    /// <summary>
    /// What stood before the player when he agreed to pay: the price, and the version of his wallet. It can take hours
    /// until a game that was cut off asks again, and he may have bought the same at another computer. Older games do not
    /// say it.
    /// </summary>
    static long? Seen(Call call, string what) => call.Http.Request.Headers[what].ToString() is not { Length: > 0 } text
        ? null
        : long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var number)
            ? number
            : throw Refusal.BadRequest($"\"{what}\" is no number.");

    static JsonObject Answer(long player, long cas, Dictionary<string, int> rewards)
    {
        var answer = Outcome.Answer(player, RecordKeeper.Secure, new Outcome { Cas = cas }.ToJson());
        if (rewards.Count == 0)
            return answer;
        var won = new JsonObject();
        foreach (var (currency, amount) in rewards)
            won[currency] = amount;
        return new JsonObject { ["rewards"] = won, ["data"] = answer };
    }
}
