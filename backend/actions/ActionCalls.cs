namespace Pictaro.Backend.Actions;

/// <summary>
/// The actions on secure records. An accepted one answers the record's new token; a refused or repeated one leaves the token as
/// it was, which is how a player whose answer got lost tells whether the action has landed.
/// </summary>
sealed class ActionCalls(ServerContext server)
{
    public void Map(Routes routes)
    {
        foreach (var (name, action) in TurnActions.All.Concat(StoreActions.All).Concat(EventActions.All))
            routes.Put("/px-lambda:{alias}/" + name, call => Run(call, name, action));
    }

    async Task Run(Call call, string name, Action<PlayerAction> action)
    {
        var player = call.Caller.Player;
        var parameters = (await call.Json()).Member("payload") is { } payload ? Payload.Decode(payload).Split(',') : [];
        var game = parameters.FirstOrDefault() ?? "";
        try
        {
            await call.AnswerEncoded(await call.Change(db =>
            {
                var work = new PlayerAction(db, server, player, parameters);
                action(work);
                var cas = SecureRecords.Write(db, player, work.Record);
                var answer = Answer(player, cas, work.Rewards);
                Step.Answered(db, player, game, name, cas, JsonText.Of(answer));
                return answer;
            }));
        }
        catch (InvalidAction refused)
        {
            server.Journal.Write($"{call.Http.Request.Path} of {player} refused: {refused.Message}");
            await call.Answer("[Error]: Invalid blob update requested", status: 422);
        }
        catch (DuplicateAction)
        {
            if (server.Database.Read(db => Step.FirstAnswer(db, player, game, name)) is { } first)
                call.Http.Response.Headers["first-answer"] = Payload.Write(first);
            // Plain text on purpose: an object would be read as an ordinary answer.
            await call.Answer("[Error]: Duplicate update requested", status: 202);
        }
    }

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
