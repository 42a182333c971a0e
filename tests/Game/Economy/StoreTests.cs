/*
 * Tests how the store reads its catalogue and whether its prices suit the coins that play brings
 * in. The first tests feed small documents to the shared StoreManager and look at the linked
 * listings. The last one loads the shipped loot boxes, levels and products, simulates many players
 * and compares their coins with the prices. Its bounds are a check on game balance, so a change to
 * prices, streak rewards or level boxes can fail it without any code being wrong.
 */
using Pictaro.Economy;
using Pictaro.Turns;

namespace Game.Tests.Economy;

public sealed class StoreTests : IDisposable
{
    /// <summary>
    /// Some entries lead nowhere on purpose: "off" is disabled, "gone" does not exist, and the
    /// discount of 150 percent is out of range.
    /// </summary>
    const string Catalogue = """
        {"products": {
          "coin": [{"enabled": true, "ID": "purse", "price": 120.0, "quantity": 9, "earlyUnlockPrice": 5}],
          "bomb": [{"enabled": true, "ID": "purse"}, {"enabled": false, "ID": "off"}, {"enabled": true, "ID": "bag"}],
          "colorpack": [{"enabled": true, "ID": "paints", "colors": ["FF0000"]}],
          "combo": [{"enabled": true, "ID": "all", "component_IDs": ["purse", "gone", "paints"]}]},
         "store_listings": [{"title": "Coins", "listings": [
           {"ID": "purse", "discount": {"percentage": 150}}, {"ID": "off"},
           {"ID": "paints", "isRepurchaseable": true}, {"ID": "all", "w2e": true}]}]}
        """;

    readonly HeadlessHost host = Stage.Open();

    static StoreManager Store => StoreManager.Instance;
    static IReadOnlyList<ProductListing> Listings => Store.ProductListingSections.Single().ProductListings;

    public void Dispose() => host.Dispose();

    [Fact]
    public async Task Listings_are_linked_to_what_the_catalogue_has()
    {
        Store.ParseJsonContents(Catalogue);
        Assert.Equal(["purse", "paints", "all"], Listings.Select(listing => listing.ProductID));
        // The price 120.0 is accepted because it is whole, and the impossible discount counts as
        // none.
        Assert.Equal((StoreProductType.COIN, 120, 0),
            (Listings[0].Product.type, Store.GetPrice(Listings[0].Product), Listings[0].Discount.Percentage));
        Assert.False(Listings[1].Product.IsRePurchaseable || Listings[2].AdsEnabled);

        // This document has no products, so the listing can only be linked to those of the one
        // before. The combo leaves out its missing part.
        Store.ParseJsonContents("""{"store_listings": [{"title": "Bombs", "listings": [{"ID": "all"}]}]}""");
        Assert.Equal(["purse", "paints"], ((ComboProduct)Listings.Single().Product)
            .componentProducts.Select(part => part.ID));
        Assert.Equal(StoreManager.PurchaseStatus.FAIL, await Store.PurchaseAsync(0, "all"));
    }

    /// <summary>
    /// The first document is sound JSON, but its price is not whole. It must be refused as a whole,
    /// or purse would lose its price of 120.
    /// </summary>
    [Theory]
    [InlineData("""{"products": {"coin": [{"enabled": true, "ID": "purse", "price": 12.5}]}}""")]
    [InlineData("""{"products": {}, "store_listings": [{"listings": []}]}""")]
    [InlineData("""{"products": {"coin": [""")]
    [InlineData("[]")]
    public void A_damaged_document_leaves_the_last_good_one(string damaged)
    {
        Store.ParseJsonContents(Catalogue);
        Store.ParseJsonContents(damaged);
        Assert.Equal((3, 120), (Listings.Count, Store.GetProduct("purse")!.Price));
    }

    /// <summary>
    /// Players who watch no film, pick any word and guess four of five, as their opponents do. Only streaks and levels
    /// count: not the coins that they begin with, nor the art book or the events.
    /// </summary>
    [Fact]
    public void Ordinary_play_affords_a_bomb_every_few_turns_colors_within_twenty_and_not_everything_in_four_weeks()
    {
        // Four weeks at 20 turns a day make 560 turns, the length of each career.
        const int players = 200, turns = 100, turnsInFourWeeks = 28 * 20, guessExperience = 3;
        LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        Store.Initialize();
        var products = Store.ProductListingSections.SelectMany(section => section.ProductListings, (_, listing) =>
            listing.Product).ToList();
        var colors = products.OfType<ColorProduct>().Min(Store.GetPrice);
        // Packs expire, so keeping one for 28 days means buying it again: a price of 100 for 7
        // days costs 400.
        var allColors = products.OfType<ColorProduct>().Sum(pack => Store.GetPrice(pack) * 28 / pack.expiryDuration);
        // The dearest single bomb counts. The cast keeps the division from dropping fractions.
        var bomb = products.OfType<StoreProduct>().Max(pack => (double)pack.Price / pack.Quantity);

        // The fixed seed makes the averages the same on each run, which the bounds below rely on.
        var dice = new Random(1);
        // The sequence of coins never ends by itself; Take limits it, and ToList plays it once and
        // keeps the sums.
        var careers = Enumerable.Range(0, players).Select(_ => CoinsAfterEachTurn().Take(turnsInFourWeeks).ToList()).ToList();
        var turnsToColors = careers.Average(coins => coins.FindIndex(sum => sum >= colors) + 1);
        // A bomb of 30 coins and 1000 coins after 100 turns would give 30 * 100 / 1000, one bomb
        // every 3 turns.
        var turnsToBomb = bomb * turns / careers.Average(coins => coins[turns - 1]);
        // Art book, quest and riddles bring as much again.
        var shareOfColors = 2 * careers.Average(coins => coins[^1]) / allColors;
        Console.WriteLine($"Colours after {turnsToColors:0.0} turns, a bomb every {turnsToBomb:0.0}, "
            + $"{shareOfColors:0%} of all colours in four weeks.");
        Assert.InRange(turnsToColors, 8, 20);
        Assert.InRange(turnsToBomb, 2, 5);
        Assert.InRange(shareOfColors, 0.6, 1.1);

        IEnumerable<int> CoinsAfterEachTurn()
        {
            var (coins, experience, level, streak) = (0, 0, 1, 1);
            while (true)
            {
                foreach (var isOwnGuess in new[] { false, true })
                {
                    // Four of five guesses lengthen the streak; a miss sets it back to 1, not to
                    // 0.
                    streak = dice.Next(5) > 0 ? streak + 1 : 1;
                    coins += RewardManager.Instance.CoinsToGrantForStreak(streak);
                    // After a miss the streak is 1 and after a hit at least 2, so this test means
                    // that the player's own guess was right.
                    if (isOwnGuess && streak > 1) experience += guessExperience;
                }
                experience += dice.Next(4, 7);
                // One turn may pass several levels. ++level goes through them one by one, so no
                // box in between is missed, and only its coins are counted.
                while (level < WordLevelManager.Instance.GetLevelForXP(experience).ID)
                    coins += LootBoxManager.Instance.GetLootBox($"level_{++level}")!.Rewards
                        .Where(reward => reward.CurrencyType == Pictaro.Records.CurrencyType.Coins)
                        .Sum(reward => reward.Quantity);
                yield return coins;
            }
        }
    }
}
