/*
 * Plays against a running server over its API and checks the sums that purchases, turns, art book
 * tiers and solo wins leave in a player's wallet. The fixture writes its own small content folder,
 * so that the prices in it account for the numbers the tests expect. Each test signs up its own
 * players but shares the server, its clock and its folder with the others, so a test can rely on
 * no particular time of day. Some tests move the folder away or rewrite a file in it while the
 * server runs, and put back what they changed.
 */
namespace Backend.Tests;

/// <summary>A server whose shop, art book and solo mode are open, with few and round prices.</summary>
public sealed class OpenServer : RunningServer
{
    /// <summary>
    /// Set by an initializer, which C# runs before the base constructor, so ContentFolder has its
    /// value even if the base class asks for it that early.
    /// </summary>
    readonly string content = Directory.CreateTempSubdirectory("pictaro-content-").FullName;

    public OpenServer()
    {
        Directory.CreateDirectory(Path.Combine(content, "data"));
        Directory.CreateDirectory(Path.Combine(content, "profanity"));
        // The names contain "data/", so that folder has to exist before the loop writes. Some
        // entries are there to be refused or skipped: "unlisted" has no price and no listing,
        // "gold" is not available for purchase, and "sold_out" stands in the loot box but among no
        // colour packs.
        foreach (var (name, text) in new Dictionary<string, string>
        {
            ["experiments.json"] = Only("""
                {"px_new_level_curve":{"on":true,"variables":{"max_level":9,"guess_success_reward_xp":3,
                  "level_curve":{"levels":[{"id":2,"score":90},{"id":2,"score":30}]}}},
                 "new_px_art_book_onoff":{"on":true,"variant":"1","variables":{"startTimestamp":0,"level":1}},
                 "new_px_art_book_category_selection_price":{"on":true,"variables":{"categoryPricing":[
                  {"categoryID":2,"actual_price_1day":15},{"categoryID":2,"actual_price_5day":60}]}},
                 "new_px_art_book_frames":{"on":true,"variables":{"frameGrantInfo":{"first_frame":1}}},
                 "new_px_vqm_event_onoff":{"on":true,"variables":{"startTime":1,"duration":9000000000,"unlockLevel":1}}}
                """),
            ["data/bots.json"] = "[]",
            ["data/levels.json"] =
                """{"drawing_reward_xp":{"easy":4,"hard":6},"levels":[{"id":1,"score":0},{"id":2,"score":30,"rewards":{"grant":["paints"]}}]}""",
            ["data/lootboxes.json"] = """
                {"boxes":[{"id":"paints","rewards":[{"product":"Colors","amount":1,"product_code":"gold"},{"product":"Colors","amount":1,"product_code":"sold_out"}]}]}
                """,
            ["data/store.json"] = """
                {"products":{"coin":[{"enabled":true,"ID":"coins_1","price":10,"quantity":30}],"bomb":[{"enabled":true,"ID":"bombs_1","price":25,"quantity":2},
                 {"enabled":true,"ID":"starter","price":5,"quantity":1},{"enabled":true,"ID":"unlisted","quantity":9}],
                 "colorpack":[{"enabled":true,"ID":"pastel","price":40,"UnlockLevel":5,"earlyUnlockPrice":50,"colors":["#FFAABB","00FF0080"],"expiryDuration":2}],"combo":[]},
                 "store_listings":[{"title":"All","listings":[{"ID":"coins_1"},{"ID":"bombs_1"},{"ID":"starter","isRepurchaseable":false},{"ID":"pastel"}]}]}
                """,
            ["data/event-colors.json"] = """{"eventsColorPacks":[{"QUEST_EVENT":[{"enabled":true,"ID":"gold","colors":["#FFD700"],"expiryDuration":30,"availableForPurchase":0}]}],"store_listings":[{"title":"Colors","listings":[{"ID":"gold"}]}]}""",
            ["data/artbook.json"] = """
                [{"ID":1,"name":"animals","actual_price_1day":10,"discounted_price_1day":5,"actual_price_5day":40,"discounted_price_5day":20,
                  "tiers":[{"ID":1,"coins":7,"bombs":1,"credits":5},{"ID":2,"coins":9,"credits":10,"badge":"animals_gold"}]},
                 {"ID":2,"name":"food","actual_price_1day":99,"discounted_price_1day":5,"actual_price_5day":60,"discounted_price_5day":20,"tiers":[{"ID":1,"credits":99}]}]
                """,
            ["data/solo.json"] = """
                {"words_upper_cap":3,"word_hint_Coins_ask":20,"drawing_guide_Coins_ask":10,"frame_icon":"solo_frame","star_reward":[{"product":"Coins","amount":2},{"product":"SoloStars","amount":5}],
                 "free_mode_reward":[{"product":"Coins","amount":1}],"milestones":[{"id":0,"target":10,"rewards":[{"product":"Coins","amount":50}]}]}
                """,
        })
            File.WriteAllText(Path.Combine(content, name), text);
    }

    protected override string ContentFolder => content;

    /// <summary>The file that says what riddles earn.</summary>
    public string Prizes
    {
        get => File.ReadAllText(Path.Combine(content, "data/solo.json"));
        // Replaces the whole file under the running server, so whoever sets it has to write the
        // old text back for the tests that follow.
        set => File.WriteAllText(Path.Combine(content, "data/solo.json"), value);
    }

    /// <summary>As somebody does who makes room for an update while the game is open.</summary>
    public async Task<T> WithoutContent<T>(Func<Task<T>> play)
    {
        // Renaming takes away all files at once and keeps them intact for the way back. Calls
        // can't be nested, since the second would find no folder to move.
        Directory.Move(content, content + "-away");
        try
        {
            // The await is needed: returning the bare task would run the finally block, and bring
            // the folder back, before the request had been answered.
            return await play();
        }
        finally
        {
            // Runs after a failed request as well, or else the other tests of the class would go
            // on without content.
            Directory.Move(content + "-away", content);
        }
    }

    public override async ValueTask DisposeAsync()
    {
        // The server is shut down first, so that it no longer uses the folder when that is
        // deleted.
        await base.DisposeAsync();
        Directory.Delete(content, recursive: true);
    }
}

public class EconomyTests(OpenServer server) : IClassFixture<OpenServer>
{
    const int StartCoins = 100;

    /// <summary>
    /// Walks one player through purchases in a fixed order. The order matters, as the second
    /// "pastel" and the second "starter" are refused only because the first was bought.
    /// </summary>
    [Fact]
    public async Task What_is_bought_is_paid()
    {
        var player = await server.SignUp();
        var coins = StartCoins;
        // The last number is the net change in coins: "coins_1" costs 10 and brings 30, hence 20.
        // "pastel" costs its early price of 50, since a new player is below level 5. The coins run
        // 100, 75, 95, 95, 45, 45, 40 and stay there, so a refusal must cost nothing.
        foreach (var (action, product, status, change) in new[]
        {
            ("on_purchase/bombs", "bombs_1", 200, -25), ("on_purchase/coins", "coins_1", 200, 20),
            ("on_purchase/coins", "bombs_1", 422, 0),
            ("on_purchase/color_packs", "pastel", 200, -50), ("on_purchase/color_packs", "pastel", 422, 0),
            ("on_purchase/bombs", "starter", 200, -5), ("on_purchase/bombs", "starter", 422, 0),
            ("on_purchase/bombs", "unlisted", 422, 0), ("on_purchase/color_packs", "gold", 422, 0),
        })
        {
            // Action and product stand on both sides only so that a failure names the row it
            // happened in.
            Assert.Equal((action, product, status), (action, product, (await player.Act(action, product, "0")).Status));
            Assert.Equal(coins += change, (int)(await player.Wallet())["Coins"]!);
        }
        var wallet = await player.Wallet();
        // The purchases bring 2 + 1 bombs, so 5 of the 8 are those a new player starts with.
        Assert.Equal(8, (int)wallet["Bombs"]!);
        var expiry = (long)wallet["PurchasedProductExpiryTimestamps"]!["pastel"]![0]!;
        // A colour without an alpha part gets FF appended, so "#FFAABB" becomes "FFAABBFF", while
        // "00FF0080" keeps its own. Both expire together with their pack.
        Assert.Equal([("FFAABBFF", expiry), ("00FF0080", expiry)],
            wallet["ColorsData"]!.AsObject().Select(color => (color.Key, (long)color.Value!)));
        // An expiryDuration of 2 means two days. The minute of slack is for the time that passes
        // between the purchase and this check.
        Assert.InRange(expiry - await server.Now(),
            2 * 86400 - 60, 2 * 86400);

        // Whoever has had the colours early pays no more than others for them.
        await server.Pass(2 * 86400);
        // The pack has run out by now and can be bought again, this time for the regular 40
        // instead of 50, which takes the coins from 40 to 0.
        player = await player.SignedInAgain();
        Assert.Equal(200, (await player.Act("on_purchase/color_packs", "pastel", "0")).Status);
        Assert.Equal(coins - 40, (int)(await player.Wallet())["Coins"]!);
    }

    [Fact]
    public async Task What_is_bought_while_the_computer_has_lost_its_time_lasts_as_long_as_it_says()
    {
        // About 26 years in seconds, 819,936,000, which still fits an int.
        const int toThePast = 26 * 365 * 86400;
        var player = await server.SignUp();
        await server.SetBack(toThePast);
        Assert.Equal(200, (await player.Act("on_purchase/color_packs", "pastel", "0")).Status);
        // The clock is put right only after the purchase. An expiry counted from the wrong time
        // would now lie some 26 years back, far outside the range checked below.
        await server.Pass(toThePast);
        Assert.InRange((long)(await player.Wallet())["PurchasedProductExpiryTimestamps"]!["pastel"]![0]! - await server.Now(),
            2 * 86400 - 60, 2 * 86400);
    }

    [Fact]
    public async Task A_level_can_bring_colours_and_one_that_is_sold_out_does_not_fail_the_turn()
    {
        var (player, other) = (await server.SignUp(), await server.SignUp());
        Answer answer;
        // Plays whole games until a turn reaches the level that brings the loot box. The turns
        // before it must succeed too, but carry no rewards.
        do
        {
            var game = await PlayedGame.Begin(player, other.Id);
            answer = await player.Act("on_draw", game.Id, player.Id, other.Id, 6, 0, 3);
            Assert.Equal(200, answer.Status);
        }
        while (answer.Json["rewards"] == null);
        // The box holds "gold" and "sold_out". Just the first can be given, and the answer must
        // leave out the other rather than fail.
        Assert.Equal("""{"Colors:gold":1}""", answer.Json["rewards"]!.ToJsonString());
        Assert.Equal(["FFD700FF"], (await player.Wallet())["ColorsData"]!.AsObject().Select(color => color.Key));
    }

    [Fact]
    public async Task The_art_book_pays_a_tier_for_each_turn_that_completes_one()
    {
        var player = await server.SignUp();
        // The very first category is free for a day.
        Assert.Equal(200, (await player.Act("on_artbook_category_purchased", 1, 1)).Status);
        // The day costs 15 from the experiment's categoryPricing, not the 99 in artbook.json. With
        // the first category free, that leaves 85 coins.
        Assert.Equal(200, (await player.Act("on_artbook_category_purchased", 2, 1)).Status);
        Assert.Equal(200, (await player.Act("on_artbook_category_selected", 1)).Status);
        var coins = StartCoins - 15;
        Assert.Equal((coins, 1),
            ((int)(await player.Wallet())["Coins"]!, (int)(await player.Wallet())["SelectedArtBookCategoryID"]!));

        var id = (await PlayedGame.Begin(player, 7, type: 1)).Id;
        // A hard word earns 6 credits, a guessed one a fifth of that. The guess also brings the coins of its streak.
        foreach (var (action, credits, tier, won) in new[]
        {
            ("on_draw", 6, 1, 7),
            ("on_guess", 7, 1, 5),
            ("on_draw", 13, 2, 9),
        })
        {
            Assert.Equal(200, (await player.Act(action, id, player.Id, 7, 6, 1, 3)).Status);
            var wallet = await player.Wallet();
            // The progress is one text with commas, in which the third place holds the tier and
            // the fourth the credits.
            var progress = ((string)wallet["ArtBookProgress"]!["c-1"]!).Split(',');
            Assert.Equal((tier.ToString(), credits.ToString(), coins += won),
                (progress[2], progress[3], (int)wallet["Coins"]!));
        }
        // The badge belongs to tier 2 and has no duration in the data, which shows as -1. The
        // frame comes from the experiment's frameGrantInfo, not from artbook.json.
        var earned = await player.Wallet();
        Assert.Equal("""{"ART_BOOK":{"animals":[{"badgeIcon":"animals_gold","badgeDuration":-1}]}}""",
            earned["Badges"]!.ToJsonString());
        Assert.Equal("first_frame", (string)earned["Frames"]!["ART_BOOK"]![0]!["frameIcon"]!);

        // One second more than the day that was had for free. Having selected the category before
        // doesn't keep it selectable.
        await server.Send("POST", "clock/advance/86401");
        var renewed = await player.SignedInAgain();
        Assert.Equal(422, (await renewed.Act("on_artbook_category_selected", 1)).Status);
    }

    [Fact]
    public async Task Solo_wins_lead_to_milestones_and_end_with_the_day()
    {
        var player = await server.SignUp();
        // Free mode is refused to a new player, yet accepted below once the wins have reached the
        // milestone.
        Assert.Equal(422, (await player.Act("on_solo_freemode_win")).Status);
        // Each win brings 5 stars, so the second reaches the milestone's target of 10 and adds its
        // 50 coins and the frame.
        string[] rewards =
        [
            """{"Coins_star":2,"SoloStars_star":5}""",
            """{"Coins_star":2,"SoloStars_star":5,"Coins_milestone":50,"frame_icon":1}""",
        ];
        foreach (var expected in rewards)
            Assert.Equal(expected, (await player.Act("on_solo_normalmode_win")).Json["rewards"]!.ToJsonString());
        // The words of three days of a player who travels can fall on one of the server's.
        for (var win = 3; win <= 3 * 3; win++)
            Assert.Equal("""{"Coins_free":1}""",
                (await player.Act("on_solo_freemode_win")).Json["rewards"]!.ToJsonString());
        // Deleting the solo game must not give the day's wins back, so the tenth is still refused.
        await player.Act("on_game_delete", "solo", player.Id, 0);
        Assert.Equal(422, (await player.Act("on_solo_freemode_win")).Status);
        Assert.Equal(200, (await player.Act("on_solo_hint_reveal")).Status);
        // Two wins of 2, the milestone's 50 and seven free wins of 1 come in, and the hint takes
        // the 10 of drawing_guide_Coins_ask, which makes 151.
        Assert.Equal(StartCoins + 2 + 2 + 50 + 7 - 10, (int)(await player.Wallet())["Coins"]!);

        // A day has its wins once, however often the clock is set on and back.
        await server.Pass(86400);
        player = await player.SignedInAgain();
        Assert.Equal(200, (await player.Act("on_solo_freemode_win")).Status);
        // Back on the day whose wins are used up, the new day's win must not have wiped that
        // count.
        await server.SetBack(86400);
        Assert.Equal(422, (await player.Act("on_solo_freemode_win")).Status);
    }

    [Fact]
    public async Task What_is_won_while_the_games_folder_is_emptied_is_paid()
    {
        var player = await server.SignUp();
        await player.Act("on_solo_normalmode_win");
        // The first win leaves the player at 5 stars, so this one has to pay the milestone while
        // solo.json can't be read.
        var second = await server.WithoutContent(() => player.Act("on_solo_normalmode_win"));
        Assert.Equal(50, (int)second.Json["rewards"]!["Coins_milestone"]!);
    }

    [Fact]
    public async Task What_is_won_first_after_the_games_folder_was_deleted_is_paid()
    {
        var player = await server.SignUp();
        // No solo win is asked for between the restart and the move, so the prize can't be one
        // that an earlier win made the server read.
        await server.Restart();
        await Task.Delay(1000, TestContext.Current.CancellationToken);
        player = await player.SignedInAgain();
        var win = await server.WithoutContent(() => player.Act("on_solo_normalmode_win"));
        Assert.Equal(2, (int)win.Json["rewards"]!["Coins_star"]!);
    }

    [Fact]
    public async Task A_new_prize_is_paid_as_soon_as_an_update_has_written_its_file()
    {
        var old = server.Prizes;
        var updated = old.Replace("\"amount\":2}", "\"amount\":3}");
        // Cutting off the last 9 characters leaves JSON that breaks off in the middle, like a file
        // still being written, and the old prize of 2 must hold. The last row restores the file
        // for the other tests.
        foreach (var (written, paid) in new[] { (old, 2), (updated[..^9], 2), (updated, 3), (old, 2) })
        {
            server.Prizes = written;
            // A fresh player each time keeps earlier stars and the daily cap out of the result.
            var win = await (await server.SignUp()).Act("on_solo_normalmode_win");
            Assert.Equal(paid, (int)win.Json["rewards"]!["Coins_star"]!);
        }
    }

    [Fact]
    public async Task A_name_that_is_chosen_while_the_games_folder_is_emptied_can_be_had_afterwards()
    {
        var player = await server.SignUp();
        // The failed try must leave nothing behind that would stop the same request, with the same
        // name, from succeeding once the folder is back.
        Assert.Equal(500, (await server.WithoutContent(Choose)).Status);
        Assert.Equal(200, (await Choose()).Status);

        Task<Answer> Choose() => player.Call("PUT", "blob/finderDoc", """{"playerName":"Mia"}""");
    }
}
