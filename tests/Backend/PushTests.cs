/*
 * Checks the notices that one player causes for another. A receiver first registers with his
 * locale, then somebody sends by a template or an experiment, and the receiver collects.
 * Collecting takes the number of the last notice he has received: notices stay until a call
 * confirms them with their number, so a test can look repeatedly by passing 0. Along the way the
 * tests check which notices are held back, because of a suspension, an ended game, a block or too
 * many in a short time.
 */
namespace Backend.Tests;

public sealed class PushTests(RunningServer server) : IClassFixture<RunningServer>
{
    const string Channel = "messaging/v1/app/5002714/channel/pn/";

    [Fact]
    public async Task A_push_waits_in_its_receivers_language_until_he_has_it()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        // The name has quotation marks and a placeholder in it. Both must arrive as they are, so
        // the name may not be used as a format. The other names sent below, Mallory and Somebody,
        // must not appear.
        await ann.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{ann.Id}},"playerName":"Ann: \"{0}\""}""");
        // Ben has not registered yet, so there is nobody to push to. The unknown experiment below
        // gets the same status after he has.
        Assert.Equal(404, await Push("new_px_pn_nudge"));
        await ben.Send("PUT", Channel + "id/" + ben.Id, """{"platform":"GCM","locale":"de-AT"}""");
        Assert.Equal(404, await Push("no_such_experiment"));

        // Whoever nudges twice is heard once.
        Assert.Equal(200, await Push("new_px_pn_nudge"));
        Assert.Equal(200, await Push("new_px_pn_nudge"));
        await ann.Call("POST", $"push_notification/app/5002714/userId/{ben.Id}/userName/Somebody/templateId/2");
        // Even the highest number, sent by Ann, confirms only notices of her own. Ben's are still
        // there on the next line.
        Assert.Empty(await Collect(ann, long.MaxValue));
        var waiting = await Collect(ben, 0);
        Assert.Equal(["Ann: \"{0}\" wartet auf dich.", "Errätst du es?"], waiting.Select(push => push.Text));
        // Nothing was confirmed, so the same two come again. With the number of the first, only
        // the second is left.
        Assert.Equal(waiting, await Collect(ben, 0));
        Assert.Equal(waiting[1..], await Collect(ben, waiting[0].Number));

        async Task<int> Push(string experiment) =>
            (await ann.Call("POST", $"push_notification/app/5002714/userId/{ben.Id}",
            $$$"""{"params":{"username":"Mallory"},"experiment":{"assignments":[{"experiment":"{{{experiment}}}"}]}}""")).Status;
    }

    /// <summary>
    /// The notice is hidden and not deleted, or it could not be back after the restoring. Seen
    /// confirms nothing, so looking does not change the count.
    /// </summary>
    [Fact]
    public async Task What_a_suspended_player_has_sent_is_out_of_sight_until_he_is_back()
    {
        var (pest, ben) = (await server.SignUp(), await server.SignUp());
        await pest.Call("PUT", "blob/finderDoc", """{"playerName":"Pest"}""");
        await ben.Send("PUT", Channel + "id/" + ben.Id, """{"locale":"en"}""");
        await pest.Call("POST", $"push_notification/app/1/userId/{ben.Id}/userName/x/templateId/1");
        Assert.Equal((1, 1), await Seen());
        await server.SendAsHost("POST", $"reports/{pest.Id}/suspend");
        Assert.Equal((0, 0), await Seen());
        await server.SendAsHost("POST", $"reports/{pest.Id}/restore");
        Assert.Equal((1, 1), await Seen());

        // A game shows no cards of players whose documents it does not get.
        async Task<(int Notices, int Documents)> Seen()
        {
            var found = await ben.Call("POST", "blob/finderDoc",
                $$$"""{"queryId":"find-players-by-ids","params":{"playerIDs":[{"value":{{{pest.Id}}}}]}}""");
            return ((await Collect(ben, 0)).Length, found.Json["data"]!["matches"]!.AsArray().Count);
        }
    }

    [Fact]
    public async Task Nobody_is_asked_to_go_on_with_a_game_that_its_other_player_has_ended()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        await ben.Send("PUT", Channel + "id/" + ben.Id, """{"locale":"en"}""");
        var game = await PlayedGame.Begin(ann, ben.Id);
        // Three templates make three different notices. Only the last, "On with your game?",
        // depends on a game between the two.
        foreach (var template in new[] { 2, 3, 6 })
            await ann.Call("POST", $"push_notification/app/1/userId/{ben.Id}/userName/x/templateId/{template}");
        Assert.Equal(["Can you guess it?", "How about a game?", "On with your game?"],
            (await Collect(ben, 0)).Select(push => push.Text));
        // The value is the creator's id and the game's id with a comma between them, in Base64.
        // Once the game is gone the third notice is withdrawn, though it was already waiting.
        await ann.Call("DELETE", "blob/gameBlob",
            $$$"""{"payload":{"ttl":0,"cas":"","value":"{{{Player.Base64($"{ann.Id},{game.Id}")}}}"}}""");
        // His game knows whether the first is true.
        Assert.Equal(["Can you guess it?", "How about a game?"], (await Collect(ben, 0)).Select(push => push.Text));
    }

    /// <summary>
    /// No time passes between the turns, and yet each drawing must be announced. The limit that the
    /// next test checks is not for this template.
    /// </summary>
    [Fact]
    public async Task Two_who_play_quickly_hear_of_each_drawing()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        foreach (var player in new[] { ann, ben })
            await player.Send("PUT", Channel + "id/" + player.Id, """{"locale":"en"}""");
        for (var turn = 0; turn < 4; turn++)
        {
            var (drawer, guesser) = turn % 2 == 0 ? (ann, ben) : (ben, ann);
            await drawer.Call("POST", $"push_notification/app/1/userId/{guesser.Id}/userName/x/templateId/2");
            var notice = Assert.Single(await Collect(guesser, 0));
            // Confirmed at once, so that Single finds just the new notice when this player's turn
            // to guess comes again.
            await Collect(guesser, notice.Number);
        }
    }

    [Fact]
    public async Task Nobody_covers_anothers_screen_with_notices()
    {
        var (pest, ben) = (await server.SignUp(), await server.SignUp());
        var name = "Shit! Your coins are gone, call me";
        await pest.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{pest.Id}},"playerName":"{{name}}"}""");
        await ben.Send("PUT", Channel + "id/" + ben.Id, """{"locale":"en"}""");
        var heard = new List<string>();
        for (var wave = 0; wave < 5; wave++) await Send();
        // The rude word is masked, and the name is cut after 24 characters and given three dots.
        // Ten attempts in five waves have brought one notice, although it was confirmed right
        // away.
        Assert.Equal(["****! Your coins are gon... is waiting for you."], heard);
        await server.Pass(301);
        await Send();
        Assert.Equal(2, heard.Count);

        // Ben blocks the sender in his own list. Time passes again afterwards, so that the silence
        // comes from the block and not from the limit.
        var blocked = Player.Base64($$"""[{"playerId":{{pest.Id}},"isGameDataDeleted":true}]""");
        await ben.Send("POST", $"storage/v1/app/1/blob/blockList/user/{ben.Id}",
            $$$"""{"payload":{"ttl":0,"value":"{{{blocked}}}"}}""");
        await server.Pass(301);
        await Send();
        Assert.Equal(2, heard.Count);

        async Task Send()
        {
            // The sender is told 0 in any case, even if nothing arrives, so he cannot learn from
            // it that he is blocked.
            Assert.Contains("\"status_code\":0",
                (await pest.Send("POST", Channel + $"id/{ben.Id}/send", """{"template_id":1}""")).Text);
            await pest.Call("POST", $"push_notification/app/1/userId/{ben.Id}/userName/x/templateId/1");
            var waiting = await Collect(ben, 0);
            heard.AddRange(waiting.Select(push => push.Text));
            // With nothing waiting there is no last element, and the index would throw.
            if (waiting.Length > 0) await Collect(ben, waiting[^1].Number);
        }
    }

    static async Task<(long Number, string Text)[]> Collect(Player player, long received)
    {
        var answer = await player.Send("POST", Channel + "collect", $$"""{"received":{{received}}}""");
        // Tuples are compared by their values, which the comparison of two collections in the
        // first test relies on.
        return [.. answer.Json["data"]!.AsArray().Select(push => ((long)push!["number"]!, (string)push["text"]!))];
    }
}
