/*
 * Plays games between newly signed-up players through the server's actions and checks what the
 * steps answer and pay. A test begins a game, sends actions with Act, stores turns with Store
 * where the game has to move on, and then reads the wallet for coins, experience, level or bombs.
 * Status 200 marks a step that was taken, 202 one that is accepted but pays nothing more, and 422
 * one that is refused. The tests share one running server, so they sign up their own players and
 * measure against those.
 */
namespace Backend.Tests;

public class ActionTests(RunningServer server) : IClassFixture<RunningServer>
{
    const long Bot = 7;

    static async Task<string> StartGame(Player player, long other) => (await PlayedGame.Begin(player, other)).Id;

    /// <summary>
    /// "a" has created the game and "b" is the other. A letter after them is an action (draw, guess, quit, watch), with
    /// the status that it gets if not 200; "a1" and the like store the game as his turn at that streak, and "a9x" is
    /// refused.
    /// </summary>
    [Theory]
    [InlineData("person", "ad b1 bg b2 bd a2 aw ag a3 ad b3 bw bq b1 bd a1 ag", 15, 10)]
    [InlineData("person", "ad b1 bg b2 bd a2 aw ag a3 ad b3 bw bg b4 bd a4 aw ag a5 ad b5 bw", 15, 15)]
    [InlineData("person", "ad ad202 b1 bg bg202 bq202 bd a2 aw aw202", 5, 5)]
    [InlineData("person", "ag422 aw422 bd422 b1 bg422 bd422 a1 ad ag422 aw422 bg422 b1 bd422 bw422", 0, 0)]
    [InlineData("person", "a649x ad b2x b1 bg b3x b2 bd a3x a2 aw", 5, 5)]
    [InlineData("person", "ad b1 bq bq202 bg bg202 b2 bd a2 aw ag", 10, 5)]
    [InlineData("nobody", "a649x ad ag422 aw422", 0, 0)]
    [InlineData("himself", "ad422 a650x aw422", 0, 0)]
    [InlineData("copy", "bg b2 bd a2 aw", 5, 5)]
    [InlineData("bot", "ad b1 aw422 a2 aw ag a3 ad a4 aw aq a1 ad", 10, 0)]
    [InlineData("bot", "ag a2 ad a3 aw", 10, 0)]
    [InlineData("bot", "aw422 ag a2 aw422 ad a3 aw aw202", 10, 0)]
    public async Task Only_a_step_that_follows_from_the_last_is_paid(string against, string steps,
        int coinsOfA, int coinsOfB)
    {
        var (a, b) = (await server.SignUp(), await server.SignUp());
        var game = await (against switch
        {
            "person" => PlayedGame.Begin(a, b.Id),
            "himself" => PlayedGame.Begin(a, a.Id),
            "bot" => PlayedGame.Begin(a, Bot, type: 1),
            _ => PlayedGame.Begin(a, 0, type: 2, seat: against == "copy" ? 2 : 1),
        });
        // The copy was begun by a at seat 2 with no opponent named, and b takes the free place.
        // Its steps therefore open with b's guess.
        if (against == "copy") await game.Take(b);
        // Coins from level boxes are counted apart, so that Won can take them off and leave what
        // the steps themselves have paid.
        var boxes = new Dictionary<Player, int> { [a] = 0, [b] = 0 };
        foreach (var step in steps.Split(' '))
        {
            var player = step[0] == 'a' ? a : b;
            // A digit makes the step a store: "b2" stores b's turn at streak 2 and must succeed,
            // while "a649x" tries a's turn at 649 and must be refused.
            if (char.IsDigit(step[1]))
            {
                var isStored = await game.Store(player == a ? 1 : 2, int.Parse(step[1..].TrimEnd('x')));
                Assert.Equal((step, step[^1] != 'x'), (step, isStored));
                continue;
            }
            var action = step[1] switch
            {
                'd' => "on_draw",
                'g' => "on_guess",
                'q' => "on_give_up",
                _ => "on_playback",
            };
            var answer = await player.Act(action, game.Id, a.Id, b.Id, 5, 0, 2);
            // Two letters mean 200, and anything after them is the status: "ag" expects 200,
            // "ag422" expects 422. The step stands in both tuples so that a failure names it.
            Assert.Equal((step, step.Length > 2 ? int.Parse(step[2..]) : 200), (step, answer.Status));
            if (answer.Status == 200) boxes[player] += (int?)answer.Json["rewards"]?["Coins"] ?? 0;
        }
        // The totals fit five coins for a guess and five for watching at streak 2 or 3. In the
        // first row a has aw, ag and ag, which makes 15, and b has bg and bw, which makes 10. In
        // the second row the watches at 4 and 5 add nothing, so both stay at 15.
        Assert.Equal((coinsOfA, coinsOfB), (await Won(a), await Won(b)));

        // A new player starts with 100 coins, which are no winnings.
        async Task<int> Won(Player player) => (int)(await player.Wallet())["Coins"]! - 100 - boxes[player];
    }

    [Fact]
    public async Task A_drawing_that_moves_to_the_game_of_the_other_who_began_at_once_is_paid_once()
    {
        var (a, b) = (await server.SignUp(), await server.SignUp());
        var (ended, game) = (await PlayedGame.Begin(a, b.Id), await PlayedGame.Begin(b, a.Id));
        var first = await Draw(a, ended);
        await Draw(b, game);
        // The record's key is the id of the game's creator and the id of the game, joined by a
        // comma.
        await a.Call("DELETE", "blob/gameBlob",
            $$$"""{"payload":{"ttl":0,"cas":"","value":"{{{Player.Base64($"{a.Id},{ended.Id}")}}}"}}""");
        // Here b began the game, so 1 stands for b's turn and 2 for a's, the other way round than
        // in the theory above.
        await game.Store(2, 1);
        await Guess(a);
        // The drawing in the ended game has brought a his 4 points already, so this one must bring
        // none. After a full round his next drawing brings 4 again.
        var moved = await Draw(a, game);
        await game.Store(1, 2);
        await Guess(b);
        await Draw(b, game);
        await game.Store(2, 3);
        await Guess(a);
        Assert.Equal((4, 0, 4), (first, moved, await Draw(a, game)));

        async Task Guess(Player player) =>
            Assert.Equal(200, (await player.Act("on_guess", game.Id, b.Id, a.Id, 4, 0, 1)).Status);

        async Task<int> Draw(Player player, PlayedGame where)
        {
            // Experience comes from guesses too, so a drawing is measured by the difference it
            // makes and not by the total.
            var before = (int)(await player.Wallet())["XP"]!;
            Assert.Equal(200, (await player.Act("on_draw", where.Id, a.Id, b.Id, 4, 0, 1)).Status);
            return (int)(await player.Wallet())["XP"]! - before;
        }
    }

    [Fact]
    public async Task Experience_brings_levels_and_a_repeated_step_changes_nothing()
    {
        var player = await server.SignUp();
        var game = (await PlayedGame.Begin(player, Bot, type: 1)).Id;
        Task<Answer> Act(string action) => player.Act(action, game, player.Id, Bot, 5, 0, 2);

        // The cas stands for the state of the record. If it is the same after the duplicate,
        // nothing was written.
        var after = (await Act("on_draw")).Cas("secure_data", player.Id);
        Assert.Equal("[Error]: Duplicate update requested", (await Act("on_draw")).Text);
        Assert.Equal(after, (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id));
        await Act("on_guess");
        // Four points for the drawing and four for the guess. The next drawing makes 12, just
        // enough for the second level.
        Assert.Equal(8, (int)(await player.Wallet())["XP"]!);

        // The second level begins at 12 points, and brings what its box holds.
        Assert.Equal("""{"Coins":10,"Bombs":1}""", (await Act("on_draw")).Json["rewards"]!.ToJsonString());
        // 100 coins from the start, 5 for the guess and 10 from the box.
        Assert.Equal((2, 115), ((int)(await player.Wallet())["Level"]!, (int)(await player.Wallet())["Coins"]!));
    }

    [Fact]
    public async Task Levels_that_were_reached_before_they_were_open_are_paid_when_they_open()
    {
        server.Edit(("max_level", 2));
        var player = await server.SignUp();
        var game = (await PlayedGame.Begin(player, Bot, type: 1)).Id;
        // Five rounds of 8 points make 40. That is enough for the third level, but the edited
        // maximum holds the player at 2.
        for (var turn = 0; turn < 5; turn++)
        {
            await player.Act("on_draw", game, player.Id, Bot, 5, 0, 2);
            await player.Act("on_guess", game, player.Id, Bot, 5, 0, 2);
        }
        Assert.Equal((40, 2), ((int)(await player.Wallet())["XP"]!, (int)(await player.Wallet())["Level"]!));
        server.Edit();
        await player.Act("on_level_curve_change");
        // The tuple is read from left to right: the level is 3 before on_max_level_change is sent,
        // and that call then pays the 10 coins. Sent once more, it pays none.
        Assert.Equal((3, 10), (
            (int)(await player.Wallet())["Level"]!,
            (int?)(await player.Act("on_max_level_change")).Json["rewards"]?["Coins"]));
        Assert.Null((await player.Act("on_max_level_change")).Json["rewards"]?["Coins"]);
    }

    [Fact]
    public async Task What_the_rules_forbid_changes_nothing()
    {
        var (player, stranger) = (await server.SignUp(), await server.SignUp());
        var game = await StartGame(player, 7);
        var before = (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id);
        // Strangers, unknown games, missing arguments, an unknown pack and an invented claim all
        // get the same answer, so the text does not tell which rule was broken.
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
        Assert.All(refused,
            answer => Assert.Equal((422, "[Error]: Invalid blob update requested"), (answer.Status, answer.Text)));
        Assert.Equal(before, (await player.Call("GET", "blob/securePlayerBlob")).Cas("secure_data", player.Id));
        // Even with the current cas the player cannot save this record himself; it changes through
        // actions.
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
        // The deletion does not forget that this drawing was paid, so the same step gets 202 and
        // not 200.
        Assert.Equal(202, (await player.Act("on_draw", game, player.Id, other.Id, 5, 0, 2)).Status);

        await player.Call("DELETE", "blob/gameBlob",
            $$$"""{"payload":{"ttl":0,"cas":"","value":"{{{Player.Base64($"{player.Id},{game}")}}}"}}""");
        // Whoever comes second finds the game gone and gets rid of it all the same.
        Assert.Equal((200, 422), ((await Delete(other)).Status, (await other.Act("on_give_up", game)).Status));
    }

    [Fact]
    public async Task Bombs_are_used_and_bought_in_order()
    {
        var player = await server.SignUp();
        // A new player has five bombs, so the sixth use is refused.
        for (var bombs = 5; bombs > 0; bombs--)
            Assert.Equal(200, (await player.Act("on_bomb_consumed")).Status);
        Assert.Equal(422, (await player.Act("on_bomb_consumed")).Status);
        // The first bomb takes 20 coins, the second 30 and the third 40. Giving up begins anew.
        var game = await PlayedGame.Begin(player, Bot, type: 1);
        // From 100 coins: 100 - 20 = 80, 80 - 30 = 50, then giving up costs nothing and sets the
        // price back to 20, so 50 - 20 = 30 and 30 - 30 = 0. The last purchase would take 40 and
        // is refused.
        foreach (var (action, status, coins) in new[]
        {
            ("on_zero_bomb_purchase", 200, 80), ("on_zero_bomb_purchase", 200, 50), ("on_give_up", 200, 50),
            ("on_zero_bomb_purchase", 200, 30), ("on_zero_bomb_purchase", 200, 0), ("on_zero_bomb_purchase", 422, 0),
        })
        {
            Assert.Equal(status, (await player.Act(action, game.Id)).Status);
            Assert.Equal(coins, (int)(await player.Wallet())["Coins"]!);
        }
        // All five bombs were used up before, so these are the four purchases that went through.
        Assert.Equal(4, (int)(await player.Wallet())["Bombs"]!);
    }
}
