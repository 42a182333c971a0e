namespace Pictaro.Backend.Actions;

/// <summary>
/// The actions on secure records. An accepted one answers the record's new token; a refused or repeated one leaves the token as
/// it was, which is how a player whose answer got lost tells whether the action has landed.
/// </summary>
public sealed class ActionCalls(ServerContext server)
{
    public void Map(Routes routes)
    {
        foreach (var (name, action) in TurnActions.All.Concat(StoreActions.All).Concat(EventActions.All))
            routes.Put("/px-lambda:{alias}/" + name, call => Run(call, action));
    }

    async Task Run(Call call, Action<PlayerAction> action)
    {
        var player = call.Caller.Player;
        var payload = (await call.Json()).Member("payload");
        var parameters = payload is null ? [] : RecordCalls.DecodeText(payload.Value.Text("value") ?? "").Split(',');
        try
        {
            var (cas, rewards) = await server.Database.Change(db =>
            {
                var work = new PlayerAction(db, server, player, parameters);
                action(work);
                return (SecureRecords.Write(db, player, work.Record), work.Rewards);
            });
            var answer = Outcome.Answer(player, RecordKeeper.Secure, new Outcome { Cas = cas }.ToJson());
            if (rewards.Count > 0)
            {
                var won = new JsonObject();
                foreach (var (name, amount) in rewards)
                    won[name] = amount;
                answer = new JsonObject { ["rewards"] = won, ["data"] = answer };
            }
            await call.AnswerEncoded(answer);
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
}
