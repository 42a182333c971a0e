/*
 * Follows a rewarded advertisement from its beginning over the signed claim to the action that
 * pays for it. Begin opens an advertisement for a surface, the server's clock is moved on by five
 * seconds, and "ads/claim" then signs what "ads/begin" had answered. Watch does all of this and
 * returns the four strings that the paying action takes. The tests move the clock of the server
 * they share, so they work with differences and not with fixed times.
 */
using System.Text.Json.Nodes;

namespace Backend.Tests;

public sealed class AdTests(RunningServer server) : IClassFixture<RunningServer>
{
    const string Coins = "on_rewarded_ad_watched/coin_pack";

    [Fact]
    public async Task A_claim_is_signed_only_for_an_advertisement_that_was_begun_and_has_had_its_time()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        server.Edit();
        // Without the edited start level a new player is not yet offered advertisements.
        Assert.Equal(409, (await Begin(player, "coin_pack")).Status);
        server.Edit(("ad_start_level", 1));
        Assert.Equal(400, (await Begin(player, "post_guess")).Status);
        Assert.Equal(
            400, (await player.Send("POST", "ads/claim", """{"impressionId":"1","surface":"coin_pack"}""")).Status);

        // The answer to the beginning is sent back unchanged as the body of the claim, so the text
        // is kept and not the parsed JSON.
        var begun = (await Begin(player, "coin_pack")).Text;
        Assert.Equal(425, (await player.Send("POST", "ads/claim", begun)).Status);
        await server.Pass(5);
        // The stranger tries first, and his failure must not use up the claim for the player.
        Assert.Equal(400, (await other.Send("POST", "ads/claim", begun)).Status);
        Assert.Equal(200, (await player.Send("POST", "ads/claim", begun)).Status);
        await server.Pass(7 * 86400);
        player = await player.SignedInAgain();
        Assert.Equal(410, (await player.Send("POST", "ads/claim", begun)).Status);

        // Nobody is to blame for a clock that is set right during the advertisement.
        begun = (await Begin(player, "coin_pack")).Text;
        await server.SetBack(3600);
        Assert.Equal(200, (await player.Send("POST", "ads/claim", begun)).Status);
    }

    [Fact]
    public async Task A_claim_pays_whoever_watched_at_its_place_in_time_and_once()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        server.Edit(("ad_start_level", 1));
        var before = (long)(await player.Wallet())["Coins"]!;
        // All three are watched before the first is paid, because after a payment Begin answers
        // 409 until the pause is over.
        var (claim, second, late) = (await Watch(player), await Watch(player), await Watch(player));

        Assert.Equal(422, (await other.Act(Coins, claim)).Status);
        Assert.Equal(422, (await player.Act("on_rewarded_ad_watched/bomb_pack", claim)).Status);
        // Here the signed beginning stands in the place of the claim too. In the next line both
        // halves are genuine but belong to different advertisements.
        Assert.Equal(422, (await player.Act(Coins, claim[0], claim[1], claim[0], claim[1])).Status);
        Assert.Equal(422, (await player.Act(Coins, claim[0], claim[1], second[2], second[3])).Status);
        Assert.Equal(200, (await player.Act(Coins, claim)).Status);
        Assert.Equal(202, (await player.Act(Coins, claim)).Status);

        // The pause holds for what was watched ahead too, and no claim keeps for ever.
        Assert.Equal(422, (await player.Act(Coins, second)).Status);
        Assert.Equal(409, (await Begin(player, "coin_pack")).Status);
        await server.Pass(7 * 86400);
        player = await player.SignedInAgain();
        Assert.Equal(422, (await player.Act(Coins, late)).Status);
        // Three advertisements were watched, but one claim was paid, with 20 coins.
        Assert.Equal(before + 20, (long)(await player.Wallet())["Coins"]!);

        // Nobody waits until a clock that was set back has caught up.
        await server.SetBack(3600);
        Assert.Equal(200, (await Begin(player, "coin_pack")).Status);
        await server.Pass(3600);
    }

    [Fact]
    public async Task Colours_that_run_out_during_the_film_for_them_last_longer_all_the_same()
    {
        const string action = "on_rewarded_ad_watched/color_pack_extension", colors = "color_pack_extension";
        var player = await server.SignUp();
        server.Edit(("ad_start_level", 1));
        Assert.Equal(200, (await player.Act("on_purchase/color_packs", "meadow", "0")).Status);
        // Three seconds before the colours run out. Watching takes five, so the first film begins
        // in time and ends too late, while the second begins when they are already gone.
        await server.Pass(14 * 86400 - 3);
        player = await player.SignedInAgain();
        var (claim, late) = (await Watch(player, colors), await Watch(player, colors));
        // The late one goes first: once a claim is paid, the pause alone could be the reason for a
        // refusal.
        Assert.Equal(422, (await player.Act(action, [.. late, "meadow"])).Status);
        Assert.Equal(200, (await player.Act(action, [.. claim, "meadow"])).Status);
        var expiry = (long)(await player.Wallet())["PurchasedProductExpiryTimestamps"]!["meadow"]![0]!;
        // The new expiry is two days from now, with a minute's allowance for the time the calls
        // take.
        Assert.InRange(expiry - await server.Now(), 2 * 86400 - 60, 2 * 86400);
    }

    static Task<Answer> Begin(Player player, string surface) =>
        player.Send("POST", "ads/begin", $$"""{"surface":"{{surface}}"}""");

    /// <summary>
    /// Returns payload, its signature, claim, its signature, in the order in which the action
    /// expects them.
    /// </summary>
    async Task<object[]> Watch(Player player, string surface = "coin_pack")
    {
        var begun = await Begin(player, surface);
        await server.Pass(5);
        var claim = await player.Send("POST", "ads/claim", begun.Text);
        return [.. Signed(begun.Json, "providerPayload"), .. Signed(claim.Json, "rewardClaim")];

        static string[] Signed(JsonNode json, string name) => [(string)json[name]!, (string)json[name + "Signature"]!];
    }
}
