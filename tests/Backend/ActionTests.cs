using System.Text.Json.Nodes;

namespace Backend.Tests;

public class ActionTests(RunningServer server) : IClassFixture<RunningServer>
{
    static async Task<string> StartGame(Player player, long other, int streak = 1)
    {
        var id = "game_" + Guid.NewGuid().ToString("N")[..24];
        await player.Save("gameBlob", Game(id, player.Id, other, streak));
        return id;
    }

    static string Game(string id, long creator, long other, int streak) =>
        $$"""{"Creator":{{creator}},"CurrentStreak":{{streak}},"GameId":"{{id}}","GameType":0,"Players":[{"PlayerId":{{creator}}},{"PlayerId":{{other}}}]}""";

    [Fact]
    public async Task Drawings_and_guesses_alternate_and_each_counts_once()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        var game = await StartGame(player, other.Id);
        Task<Answer> Draw() => player.Act("on_draw", game, player.Id, other.Id, 5, 0, 2);
        Task<Answer> Guess() => player.Act("on_guess", game, player.Id, other.Id, 5, 0, 2);
        async Task<long> Experience() => (await player.Wallet())["XP"]!.GetValue<long>();

        var before = (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id);
        var after = (await Draw()).Cas("secure_data", player.Id);
        Assert.NotEqual(before, after);
        Assert.Equal(5, await Experience());

        var again = await Draw();
        Assert.Equal((202, "[Error]: Duplicate update requested"), (again.Status, again.Text));
        Assert.Equal(after, (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id));

        var coins = (await player.Wallet())["Coins"]!.GetValue<long>();
        Assert.Equal(200, (await Guess()).Status);
        Assert.Equal(202, (await Guess()).Status);
        Assert.Equal(202, (await player.Act("on_give_up", game)).Status);
        Assert.Equal(8, await Experience());
        // The stored streak of 1 grows to 2 by this guess, which is a step of the coin curve.
        Assert.Equal(coins + 5, (await player.Wallet())["Coins"]!.GetValue<long>());

        // The second level begins at 12 points, and brings what its box holds.
        var levelUp = await Draw();
        Assert.Equal("""{"Coins":10,"Bombs":1}""", levelUp.Json["rewards"]!.ToJsonString());
        Assert.Equal((2, coins + 15), ((int)(await player.Wallet())["Level"]!, (long)(await player.Wallet())["Coins"]!));
    }

    [Fact]
    public async Task A_playback_is_paid_once_for_each_streak()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        var game = await StartGame(player, other.Id, streak: 3);
        var coins = (await player.Wallet())["Coins"]!.GetValue<long>();
        Assert.Equal(200, (await player.Act("on_playback", game, player.Id, other.Id)).Status);
        Assert.Equal(202, (await player.Act("on_playback", game, player.Id, other.Id)).Status);
        Assert.Equal(coins + 5, (await player.Wallet())["Coins"]!.GetValue<long>());
    }

    [Fact]
    public async Task What_the_rules_forbid_changes_nothing()
    {
        var (player, stranger) = (await server.SignUp(), await server.SignUp());
        var game = await StartGame(player, 7);
        var before = (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id);
        var refused = new[]
        {
            await stranger.Act("on_draw", game, player.Id, 7, 5, 0, 2),
            await player.Act("on_draw", "game_none", player.Id, 7, 5, 0, 2),
            await player.Act("on_draw", game, player.Id),
            await stranger.Act("on_give_up", game),
            await stranger.Act("on_game_delete", game, player.Id, 7),
            await player.Act("on_give_up", "game_none"),
            await player.Act("on_purchase/coins", "no such pack", 0),
            await player.Act("on_rewarded_ad_watched/quest_event_skip_task", "a", "b", "c", "d"),
        };
        Assert.All(refused, answer => Assert.Equal((422, "[Error]: Invalid blob update requested"), (answer.Status, answer.Text)));
        Assert.Equal(before, (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id));
        Assert.Equal(404, (await player.Save("securePlayerBlob", "{}", before)).Status);
    }

    [Fact]
    public async Task Deleting_a_game_pays_nothing_anew()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        var game = await StartGame(player, other.Id);
        Task<Answer> Delete(Player who) => who.Act("on_game_delete", game, player.Id, other.Id);
        Assert.Equal(200, (await player.Act("on_draw", game, player.Id, other.Id, 5, 0, 2)).Status);
        Assert.Equal(200, (await Delete(player)).Status);
        Assert.Equal(202, (await player.Act("on_draw", game, player.Id, other.Id, 5, 0, 2)).Status);

        await player.Call("DELETE", "blob/gameBlob", $$$"""{"payload":{"ttl":0,"cas":"","value":"{{{Player.Base64($"{player.Id},{game}")}}}"}}""");
        // Whoever comes second finds the game gone and gets rid of it all the same.
        Assert.Equal((200, 422), ((await Delete(other)).Status, (await other.Act("on_give_up", game)).Status));
    }

    [Fact]
    public async Task Bombs_are_used_and_bought_in_order()
    {
        var player = await server.SignUp();
        for (var bombs = 5; bombs > 0; bombs--)
            Assert.Equal(200, (await player.Act("on_bomb_consumed")).Status);
        Assert.Equal(422, (await player.Act("on_bomb_consumed")).Status);
        // Of 100 coins the first bomb takes 20, the second 30 and the third 40.
        foreach (var (status, coins) in new[] { (200, 80), (200, 50), (200, 10), (422, 10) })
        {
            Assert.Equal(status, (await player.Act("on_zero_bomb_purchase", 0)).Status);
            Assert.Equal(coins, (int)(await player.Wallet())["Coins"]!);
        }
        Assert.Equal(3, (int)(await player.Wallet())["Bombs"]!);
    }
}
