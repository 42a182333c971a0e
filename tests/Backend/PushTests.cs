namespace Backend.Tests;

public sealed class PushTests(RunningServer server) : IClassFixture<RunningServer>
{
    const string Channel = "messaging/v1/app/5002714/channel/pn/";

    [Fact]
    public async Task A_push_waits_in_its_receivers_language_until_he_has_it()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        await ann.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{ann.Id}},"playerName":"Ann: \"{0}\""}""");
        Assert.Equal(404, await Push("new_px_pn_nudge"));
        await ben.Send("PUT", Channel + "id/" + ben.Id, """{"platform":"GCM","locale":"de-AT"}""");
        Assert.Equal(404, await Push("no_such_experiment"));

        // Whoever nudges twice is heard once.
        Assert.Equal(200, await Push("new_px_pn_nudge"));
        Assert.Equal(200, await Push("new_px_pn_nudge"));
        await ann.Call("POST", $"push_notification/app/5002714/userId/{ben.Id}/userName/Somebody/templateId/2");
        Assert.Empty(await Collect(ann, long.MaxValue));
        var waiting = await Collect(ben, 0);
        Assert.Equal(["Ann: \"{0}\" wartet auf dich.", "Errätst du es?"], waiting.Select(push => push.Text));
        Assert.Equal(waiting, await Collect(ben, 0));
        Assert.Equal(waiting[1..], await Collect(ben, waiting[0].Number));

        async Task<int> Push(string experiment) =>
            (await ann.Call("POST", $"push_notification/app/5002714/userId/{ben.Id}",
            $$$"""{"params":{"username":"Mallory"},"experiment":{"assignments":[{"experiment":"{{{experiment}}}"}]}}""")).Status;
    }

    static async Task<(long Number, string Text)[]> Collect(Player player, long received)
    {
        var answer = await player.Send("POST", Channel + "collect", $$"""{"received":{{received}}}""");
        return [.. answer.Json["data"]!.AsArray().Select(push => ((long)push!["number"]!, (string)push["text"]!))];
    }
}
